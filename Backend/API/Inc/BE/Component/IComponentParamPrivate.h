#pragma once
#include <set>

#include "BE/Component/IComponentParam.h"

namespace BE {

struct IProjectLoadSupport;
class PostProcessContext;

inline constexpr ORX::SInt32 kInvalidParameterID = -1;

// Changes a parameter at once, without undo: for undo steps, loaders and the component that owns it. What a reader can
// see is announced with a ParamChangedMessage. To put a keyframe beyond kTime_Min or kTime_Max breaks the contract.
struct IComponentParamPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IComponentParamPrivate, "79C305B3-2625-44CA-99AB-43AAAC8FFAC3")
    using Time = kelmediatypes::TickTime;
    using SharedKeyframeVector = ORX::ObjectPtr<MF::KeyframeVectorBase>;
    using SharedKeyframeRange = ORX::ObjectPtr<MF::KeyframeRangeBase>;

    virtual SharedKeyframeVector GetKeyframeVector(const Time& inStart, const Time& inEnd) const = 0;
    virtual void ReplaceKeyframes(const SharedKeyframeVector& inKeyframeVector) = 0;
    // Takes out the keyframes at the positions of the first and adds the second, in one change and unclamped.
    virtual void ExchangeKeyframes(const MF::KeyframeVectorBase& inOld, const SharedKeyframeVector& inNew) = 0;
    virtual void SetTimeVarying(bool inIsTimeVarying, bool inNotify) = 0;
    virtual void SetLocked(bool inIsLocked) = 0;
    virtual void SetDiscontinuousInterpolate(bool inIsDiscontinuous) = 0;
    virtual void SetValue(const MF::KeyframeBase& inKeyframe) = 0;     // its value becomes the static value
    virtual void RestoreValue(const MF::KeyframeBase& inKeyframe) = 0; // the same, though the bounds no longer allow it

    virtual void AddKeyframe(const MF::KeyframeBase& inKeyframe, bool inNotify) = 0;
    virtual void AddKeyframeVector(const SharedKeyframeVector& inKeyframeVector) = 0;
    virtual void AddKeyframeRange(const SharedKeyframeRange& inKeyframeRange) = 0;
    virtual void RemoveKeyframe(const Time& inTime) = 0;
    virtual void RemoveKeyframeVector(const MF::KeyframeVectorBase& inKeyframeVector) = 0; // those at its positions
    virtual void RemoveKeyframeRange(const Time& inStartTime, const Time& inEndTime) = 0;  // both ends included
    virtual void UpdateKeyframe(const MF::KeyframeBase& inKeyframe) = 0;
    virtual void MoveKeyframe(const MF::KeyframeBase& inKeyframe, const Time& inNewTime) = 0;
    virtual void OffsetKeyframes(const Time& inOffset) = 0;

    virtual void SetParameterControlType(ORX::UInt32 inType) = 0;
    virtual void SetControlSubType(ORX::UInt32 inSubType) = 0;
    virtual void SetUnitsString(const ORX::ImmutableString& inUnits) = 0;
    virtual void LockRange() = 0;
    virtual void SetUpperBound(const MF::ParamValueBase& inUpperBound) = 0;
    virtual void SetLowerBound(const MF::ParamValueBase& inLowerBound) = 0;

    // Audio: the object that holds the value which is shown and played. It may take over the present value.
    virtual void SetCurrentValueObject(const ORX::ObjectPtr<MF::ParamValueBase>& inParamValue, bool inKeepValue) = 0;
    virtual ORX::ObjectPtr<MF::ParamValueBase> GetCurrentValue() const = 0;

    virtual IComponentParamRef GetComponentParam() = 0;           // the light copy
    virtual void SetOwner(const ORX::ORXUnknownRef& inOwner) = 0; // who blends two binary values
    virtual void CollectTrackReference(std::set<ORX::UInt64>& ioTracks) const = 0;
    virtual void SetInverted(bool inIsInverted) = 0;

    // The two passes after a load.
    virtual void NotifyComponent(PostProcessContext& ioContext) = 0;
    virtual void AttachToComponent(const ORX::InterfaceRef<IProjectLoadSupport>& inLoadSupport,
                                   PostProcessContext& ioContext) = 0;

    virtual ORX::SInt32 GetParameterID() const = 0; // the plug-in's own
    virtual void SetParameterID(ORX::SInt32 inID) = 0;
    virtual void SetName(const ORX::ImmutableString& inName, bool inNotify) = 0;
};
using IComponentParamPrivateRef = ORX::InterfaceRef<IComponentParamPrivate>;

} // namespace BE
