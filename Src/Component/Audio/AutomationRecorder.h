#pragma once
#include <optional>
#include <utility>
#include <vector>

#include "BE/Component/AutomationMode.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

// What one block plays: a span in the parameter's own time, which the speed of a clip stretches or turns round, and how
// long that is heard.
struct AutomationBlock {
    kelmediatypes::TickTime start, end, duration;
};

// Whether one block ends where another begins, as far as the rounding of a speed leaves them alike.
constexpr bool Adjoin(const kelmediatypes::TickTime& inEnd, const kelmediatypes::TickTime& inStart)
{
    constexpr kelmediatypes::TickTime kRounding{0.00001};
    return inEnd - inStart <= kRounding && inStart - inEnd <= kRounding;
}

// The values of a control in blocks that follow one another. Resting takes no memory.
template <class T>
struct AutomationPass {
    using Time = kelmediatypes::TickTime;

    // Blocks of one length with one value.
    struct Stretch {
        Time start, block;
        ORX::SInt64 count;
        T value;

        Time GetEnd() const { return start + block * count; }
        Time GetLastBlock() const { return GetEnd() - block; }
    };

    std::vector<Stretch> stretches; // at least one
    bool isBackOnCurve = false;     // in the last block, which ends the pass

    Time GetStart() const { return stretches.front().start; }
    Time GetEnd() const { return isBackOnCurve ? stretches.back().GetLastBlock() : stretches.back().GetEnd(); }
};

// Decides, block by block, whether a control follows its curve or the user, and records what the mode asks for. It
// knows no parameter and has no lock.
template <class T>
class AutomationRecorder {
public:
    using Time = kelmediatypes::TickTime;
    using Passes = std::vector<AutomationPass<T>>;

    struct Curve {
        T value;
        bool hasKeyframes;
    };
    struct Outcome {
        T control;
        bool isNewStaticValue;
    };

    AutomationRecorder(ORX::UInt32 inMode, bool inIsReadOnly, ORX::UInt32 inBlockFrames,
                       const kelmediatypes::FrameRate& inRate, T inControl);

    AutomationBlock GetBlockAt(const Time& inTime) const { return {inTime, inTime + mBlock, mBlock}; } // at speed 1

    // Without a curve the control follows nothing, and is still recorded.
    Outcome Step(const AutomationBlock& inBlock, T inControl, const std::optional<Curve>& inCurve);

    void NoteControl(T inControl) { mLastValue = inControl; } // a change that is not the user's touch
    void NoteRelease(float inSecondsBackToCurve);

    Passes TakePasses() { return std::exchange(mPasses, {}); }
    void EndLatch(T inControl); // recording goes on only while the control is held, or in write mode

    bool IsOff() const { return mState == kOff; }
    bool IsFollowing() const; // its curve
    bool LeavesControlAlone() const { return mState == kOff || mState == kStaticEdit; }
    bool IsWriting() const;
    bool IsMoving(T inControl) const; // in a way that the curve does not tell

private:
    // clang-format off
    enum State {
        kOff,
        kStaticEdit, kFollowing, kTouched, kReturning,               // read
        kLatchIdle, kLatchWriting,                                   // latch
        kTouchIdle, kTouchWriting, kTouchReturning, kTouchFollowing, // touch
        kWriteArmed, kWriting                                        // write
    };
    // clang-format on

    static State GetFirstState(ORX::UInt32 inMode, bool inIsReadOnly);
    T Advance(const AutomationBlock& inBlock, T inControl, const std::optional<Curve>& inCurve);
    bool BeginReturn(T inControl);
    bool Return(const Time& inDuration, T& ioControl, const std::optional<Curve>& inCurve);
    void Record(const AutomationBlock& inBlock, T inValue);

    State mState;
    const kelmediatypes::FrameRate mRate;
    const Time mBlock;
    T mLastValue, mReleaseValue{};
    Time mReturnDuration;
    float mReturnWeight = 0.0f;
    bool mIsReleased = false;
    Passes mPasses;
};

extern template class AutomationRecorder<float>;
extern template class AutomationRecorder<bool>;

} // namespace BE
