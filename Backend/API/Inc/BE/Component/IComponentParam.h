#pragma once
#include <string>
#include <vector>

#include "BE/Component/BinaryKeyframeInfo.h"
#include "BE/Core/ChangeMessages.h"
#include "MF/KeyframeContainers.h"
#include "MF/ParamValue.h"
#include "ORX/Strings.h"

namespace BE {

// A keyframe this close to a time, the distance itself included, lies at that time.
inline constexpr kelmediatypes::TickTime kMinKeyframeDistance{1, kelmediatypes::kFrameRate_Audio96000};

// A parameter of an effect. While it is time varying its value follows the keyframes, otherwise it is the static value,
// which the start keyframe holds. The keyframes of a clip's effects lie in the time of its media.
// Every keyframe, value, vector and range that goes in or out has the parameter's type.
// All of this may be called from any thread.
struct IComponentParam : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IComponentParam, "EFD7C118-774B-4B42-BB40-DA7A0D016A1F")
    using Time = kelmediatypes::TickTime;

    virtual kelcore::UTF16String GetName() const = 0;
    virtual ORX::UInt32 GetType() const = 0; // MF::ParamType
    virtual bool IsTimeVarying() const = 0;
    virtual bool IsLocked() const = 0;   // refuses changes of value and keyframes
    virtual bool IsInverted() const = 0; // some audio parameters; ignore it
    virtual bool IsArbitraryDataType() const = 0;

    virtual bool HasNoKeyframes() const = 0;
    virtual bool HasKeyframeAt(const Time& inTime) const = 0;
    virtual bool FindNearestKeyframe(const Time& inTime, const Time& inTolerance, Time& outTime) const = 0;
    // Moves on from the keyframe at the time, or from the time itself. kTime_Invalid when there is none.
    virtual void GetPreviousKeyframeTime(Time& ioTime) const = 0;
    virtual void GetNextKeyframeTime(Time& ioTime) const = 0;
    // The keyframes from start to end, both included.
    virtual void GetKeyframeTimes(const Time& inStart, const Time& inEnd, std::vector<Time>& outTimes) const = 0;
    virtual void GetKeyframeList(const Time& inStart, const Time& inEnd, MF::KeyframeRangeBase& outRange) const = 0;

    virtual ORX::InterfaceRef<IComponentParam> Clone() = 0;
    // Keeps the present values for a renderer. It may be the parameter itself.
    virtual ORX::InterfaceRef<IComponentParam> GetLightCopy() = 0;

    // The value at a time. The cache, which may be null, receives the keyframes around it. Like GetKeyframeList it
    // can throw for animated MF::BinaryData while the plug-in is missing (IComponent::IsOffline).
    virtual void GetValueAtTime(const Time& inTime, MF::KeyframeCacheBase* ioCache,
                                MF::KeyframeBase* outKeyframe) const = 0;

    virtual ORX::UInt32 GetParameterControlType() const = 0;
    virtual ORX::UInt32 GetControlSubType() const = 0;

    // The stored keyframe at a time, or a default one.
    virtual ORX::ObjectPtr<MF::KeyframeBase> GetKeyframeRefAtTime(const Time& inTime) const = 0;
    virtual void GetKeyframeAtTime(const Time& inTime, MF::KeyframeBase& outKeyframe) const = 0;
    virtual ORX::ObjectPtr<MF::KeyframeBase> GetStartKeyframe() const = 0;

    // Whether to offer the mode to the user. Never offer one that is for time remapping only, whatever this answers. In
    // a video effect, a parameter that is a number has modes only if its control type is 1, 2, 3, 5, 6 or 8.
    virtual bool IsInterpolationModeSupported(ORX::UInt32 inMode) const = 0;
    virtual void ApplyBinaryKeyframeInfo(const BinaryKeyframeInfo& inInfo) = 0;
    virtual void SetName(const ORX::ImmutableString& inName) = 0;
    // Value units per second, but not on the curves of kInterpolation_EaseOut, EaseIn and EaseInOut.
    virtual double GetSpeedAtTime(const Time& inTime) const = 0;
    virtual void SetLightCopyIsSelf(bool inIsSelf) = 0;
    virtual std::string GetDebugString() const = 0;
};
using IComponentParamRef = ORX::InterfaceRef<IComponentParam>;

// A value, a keyframe or a setting of the parameter changed.
struct ParamChangedMessage : ChangeMessage<ParamChangedMessage, IComponentParamRef> {
    using Base::Base;
};

} // namespace BE
