#pragma once
#include <optional>
#include <utility>
#include <vector>

#include "BE/Component/AutomationMode.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

// The values of a control in blocks that follow one another.
template <class T>
struct AutomationPass {
    kelmediatypes::TickTime start;
    std::optional<kelmediatypes::TickTime>
        end; // the block in which a fader was back on the curve; else the one after the last
    std::vector<T> values;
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

    // One block. Without a curve the control follows nothing, and is still recorded.
    Outcome Step(const Time& inTime, T inControl, const std::optional<Curve>& inCurve);

    void NoteControl(T inControl) { mLastValue = inControl; } // a change that is not the user's touch
    void NoteRelease(float inSecondsBackToCurve);

    Passes TakePasses() { return std::exchange(mPasses, {}); }
    void EndLatch(T inControl); // recording goes on only while the control is held, or in write mode

    Time GetBlockDuration() const { return mBlock; }
    bool IsOff() const { return mState == kOff; }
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
    T Advance(const Time& inTime, T inControl, const std::optional<Curve>& inCurve);
    bool BeginReturn(T inControl);
    bool Return(T& ioControl, const std::optional<Curve>& inCurve);
    void Record(const Time& inTime, T inValue);
    void RecordLast(const Time& inTime, T inValue);

    State mState;
    const ORX::UInt32 mBlockFrames;
    const kelmediatypes::FrameRate mRate;
    const Time mBlock;
    T mLastValue, mReleaseValue{};
    float mRampWeight = 0.0f, mRampStep = 1.0f;
    bool mIsReleased = false;
    Passes mPasses;
};

extern template class AutomationRecorder<float>;
extern template class AutomationRecorder<bool>;

} // namespace BE
