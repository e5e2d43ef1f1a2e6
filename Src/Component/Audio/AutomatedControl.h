#pragma once
#include "Component/Audio/AutomationRecorder.h"
#include "Component/KeyframeBounds.h"
#include "MF/ParamValue.h"

namespace BE {

// While a thread hands a value to a control, or tells of it, a release that this causes sends no second message.
class ControlAnnouncement {
public:
    ControlAnnouncement() { ++sDepth; }
    ~ControlAnnouncement() { --sDepth; }
    static bool IsUnderWay() { return sDepth > 0; }

private:
    static inline thread_local int sDepth = 0;
};

// The control of an audio parameter: what the user holds, playback moves and a recording listens to. Any thread may use
// it. It calls nobody under its lock but the box, which the host may have brought.
template <class T>
class AutomatedControl {
public:
    using Box = MF::ParamValue<T>;
    using Bounds = KeyframeBounds<T>;
    using Recorder = AutomationRecorder<T>;
    using Passes = typename Recorder::Passes;

    explicit AutomatedControl(ORX::ObjectPtr<Box> inBox) : mBox(std::move(inBox)) {}

    ORX::ObjectPtr<Box> GetBox() const;
    T GetValue() const { return GetBox()->GetValue(); }
    void SetBox(const ORX::ObjectPtr<Box>& inBox, bool inKeepsValue);

    enum class Cause { kEdit, kUser }; // only the user's moves start a recording
    void SetValue(T inValue, Cause inCause);
    void Release(float inSecondsBackToCurve);

    // Between these two a render plays it. Several may: the first one gives the mode, the last one ends the recording.
    void Prepare(ORX::UInt32 inMode, bool inIsReadOnly, ORX::UInt32 inBlockFrames,
                 const kelmediatypes::FrameRate& inRate);
    std::optional<bool> Finish(); // only the last one gets an answer: whether a message was postponed
    bool PostponeMessage();       // to the end of the render; false when there is none
    bool IsPlayed() const;

    // One block; without an end, one of the usual length. The bounds, as they were last known, clamp its value.
    typename Recorder::Outcome Play(AutomationBlock inBlock, const std::optional<typename Recorder::Curve>& inCurve,
                                    const Bounds* inBounds);
    bool IsOff() const;
    bool IsFollowing() const;     // its curve
    bool IsMoving() const;        // in a way that the curve does not tell
    bool SetsStaticValue() const; // rather than go back to it

    bool IsWriting() const;
    Passes TakePasses();
    Passes FlushPasses(); // ends a latch as well

private:
    struct Render {
        Recorder recorder;
        Bounds bounds = {};
        ORX::UInt32 users = 0;
        bool hasPostponedMessage = false;
    };

    // Recursive, because a box of the host may tell the control that it was set.
    mutable ORX::CriticalSection mLock;
    ORX::ObjectPtr<Box> mBox;
    std::unique_ptr<Render> mRender;
};

extern template class AutomatedControl<float>;
extern template class AutomatedControl<bool>;

} // namespace BE
