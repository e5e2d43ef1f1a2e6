#pragma once
#include "BE/Component/IComponentParamEditor.h"

namespace BE {

// The undoable edits of a parameter of any type. A parameter derives from this; the edits reach it through its other
// interfaces.
class KeyframedParamEditor : public IComponentParamEditor {
    ORX_PART(KeyframedParamEditor, IComponentParamEditor)
public:
    IActionRef CreateSetTimeVaryingAction(bool inIsTimeVarying) override;
    IActionRef CreateSetLockedAction(bool inIsLocked) override;
    IActionRef CreateSetValueAction(const MF::KeyframeBase& inKeyframe, bool inFlag) override;

    IActionRef CreateAddKeyframeAction(const SharedKeyframe& inKeyframe) override;
    IActionRef CreateAddKeyframeAction(const MF::KeyframeBase& inKeyframe) override;
    IActionRef CreateAddKeyframeVectorAction(const MF::KeyframeVectorBase& inKeyframeVector) override;
    IActionRef CreateRemoveKeyframeAction(const Time& inTime) override;
    IActionRef CreateRemoveKeyframeRangeAction(const Time& inStart, const Time& inEnd) override;
    IActionRef CreateUpdateKeyframeAction(const SharedKeyframe& inKeyframe, bool inDataLockFlag) override;
    IActionRef CreateUpdateKeyframeAction(const MF::KeyframeBase& inKeyframe, bool inDataLockFlag) override;
    IActionRef CreateMoveKeyframeAction(const MF::KeyframeBase& inKeyframe, const Time& inNewTime,
                                        double inValueChange) override;
    IActionRef CreateMoveSegmentAction(const Time& inTime, double inValueChange) override;
    IActionRef CreateRippleAction(const Time& inPosition, const Time& inAmount) override;
    IActionRef CreateKeyframeAtTimeAction(const Time& inTime) override;

    IActionRef TransformKeyframes(const MF::ITimeTransformRef& inFromTimeTransform,
                                  const MF::ITimeTransformRef& inToTimeTransform) override;
    IActionRef CreateOffsetKeyframesAction(const Time& inOffset) override;

    void WriteAutomation(const ORX::InterfaceRef<ICompoundAction>&, const Time&, const Time&) override {}
    void FlushAutomation(const Time&, const Time&) override {}

protected:
    // Whether edits of keyframes leave the data lock with its holder.
    virtual bool KeepsDataLock() const { return false; }

    // Every edit of keyframes passes here, for a family that has more to do around it.
    virtual IActionRef Enclose(const IActionRef& inEdit) { return inEdit; }

private:
    template <class Edit> IActionRef CreateEdit(const Edit& inEdit, bool inDataLockFlag)
    {
        return Enclose(CreateAction(inEdit, inDataLockFlag));
    }
};

} // namespace BE
