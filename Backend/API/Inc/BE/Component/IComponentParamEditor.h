#pragma once
#include "BE/Component/IComponentParam.h"
#include "BE/Core/Action.h"
#include "MF/TimeTransform.h"

namespace BE {

struct ICompoundAction;

// The edits of a parameter. A creator changes nothing; the action that it returns does, with undo.
//
// While the user drags a slider, call SetCurrentValue. When he lets go, set the old value in the same way, and execute
// one action with the new value: an undo leads to the value that the action finds. A parameter with keyframes does not
// show this value. Give the new keyframe to a Clone of it, and draw with that, until he lets go.
struct IComponentParamEditor : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IComponentParamEditor, "9A90493D-8728-45A5-8992-7076B68B6698")
    using Time = kelmediatypes::TickTime;
    using SharedKeyframe = ORX::ObjectPtr<MF::KeyframeBase>;

    // Switching off deletes the keyframes. What is left is the static value, not the one that the user sees. An audio
    // parameter then records no keyframes either, and the last move of a hand becomes its value, without undo. To
    // delete its automation, remove the keyframes.
    virtual IActionRef CreateSetTimeVaryingAction(bool inIsTimeVarying) = 0;
    virtual IActionRef CreateSetLockedAction(bool inIsLocked) = 0;
    // Sets the static value to that of the keyframe. The flag is the caller's own and changes nothing.
    virtual IActionRef CreateSetValueAction(const MF::KeyframeBase& inKeyframe, bool inFlag) = 0;

    // A shared keyframe is kept, any other one copied. One keyframe replaces what lies at its place. Of a vector, those
    // whose place is taken are left out.
    virtual IActionRef CreateAddKeyframeAction(const SharedKeyframe& inKeyframe) = 0;
    virtual IActionRef CreateAddKeyframeAction(const MF::KeyframeBase& inKeyframe) = 0;
    virtual IActionRef CreateAddKeyframeVectorAction(const MF::KeyframeVectorBase& inKeyframeVector) = 0;
    virtual IActionRef CreateRemoveKeyframeAction(const Time& inTime) = 0;
    // Both ends included. The end has to be later than the start.
    virtual IActionRef CreateRemoveKeyframeRangeAction(const Time& inStart, const Time& inEnd) = 0;
    // Replaces the keyframe at the position of the new one, which takes over its exact place.
    virtual IActionRef CreateUpdateKeyframeAction(const SharedKeyframe& inKeyframe, bool inDataLockFlag) = 0;
    virtual IActionRef CreateUpdateKeyframeAction(const MF::KeyframeBase& inKeyframe, bool inDataLockFlag) = 0;
    virtual IActionRef CreateMoveKeyframeAction(const MF::KeyframeBase& inKeyframe, const Time& inNewTime,
                                                double inValueChange) = 0;
    // Moves the keyframes on both sides of the time up or down.
    virtual IActionRef CreateMoveSegmentAction(const Time& inTime, double inValueChange) = 0;
    // Shifts what lies from the position on.
    virtual IActionRef CreateRippleAction(const Time& inPosition, const Time& inAmount) = 0;
    // Brings back, when it is executed later, what stands at the time now.
    virtual IActionRef CreateKeyframeAtTimeAction(const Time& inTime) = 0;

    // Sets the static value at once, without undo.
    virtual void SetCurrentValue(const MF::ParamValueBase& inValue) = 0;

    // Moves every keyframe from one time line to another.
    virtual IActionRef TransformKeyframes(const MF::ITimeTransformRef& inFromTimeTransform,
                                          const MF::ITimeTransformRef& inToTimeTransform) = 0;
    virtual IActionRef CreateOffsetKeyframesAction(const Time& inOffset) = 0;

    // The range of the control, at once and without undo. It clamps nothing.
    virtual void SetRangeUpperBound(const MF::ParamValueBase& inUpperBound) = 0;
    virtual void SetRangeLowerBound(const MF::ParamValueBase& inLowerBound) = 0;

    // Audio parameters alone: makes keyframes of the moves that were recorded between the two times, and forgets all
    // others. So pass the whole sequence: where nothing was recorded, the curve stays as it is. In a loop the last
    // round that has recorded wins. You may call it while the sound plays on, and again later.
    //
    // After the end of a recording the old value comes back, unless IAudioComponentParamEditor has been told otherwise.
    // A touch ends when the hand lets go, and the other modes with the last block that was played. Stop the playback
    // before an undo of this, or the level changes from the beginning on.
    virtual void WriteAutomation(const ORX::InterfaceRef<ICompoundAction>& ioAction, const Time& inStart,
                                 const Time& inEnd) = 0;
    // Ends a latch early, and keeps the moves made so far. Call it when the playhead jumps: it would go on there.
    virtual void FlushAutomation(const Time& inStart, const Time& inEnd) = 0;
};
using IComponentParamEditorRef = ORX::InterfaceRef<IComponentParamEditor>;

} // namespace BE
