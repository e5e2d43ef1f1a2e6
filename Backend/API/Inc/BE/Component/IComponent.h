#pragma once
#include "BE/Component/IComponentParam.h"
#include "BE/Core/Action.h"
#include "MF/TimeTransform.h"

namespace BE {

// An effect with its parameters. The chain that takes it in gives it an ID; 0 means that it has none.
struct IComponent : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IComponent, "be996767-c460-4745-9ff1-81587374079d")
    using Time = kelmediatypes::TickTime;

    virtual kelcore::UTF16String GetDisplayName() const = 0;
    virtual ORX::UInt32 GetID() const = 0;
    virtual kelcore::utility::Guid GetMediaType() const = 0;

    virtual std::size_t GetParamCount() const = 0;
    virtual void GetParams(std::vector<IComponentParamRef>& outParams) const = 0;
    virtual IComponentParamRef GetParam(std::size_t inIndex) const = 0;
    virtual std::size_t GetParamIndex(const IComponentParamRef& inParam) const = 0; // all ones when it is not there

    virtual bool IsOffline() const = 0; // its plug-in is missing
    virtual bool IsBypassed() const = 0;
    virtual IActionRef CreateSetBypassAction(bool inIsBypassed) = 0;
    virtual bool IsIntrinsic() const = 0;              // every chain of its kind has it; no user added it
    virtual void SetIntrinsic(bool inIsIntrinsic) = 0; // at once, without undo

    // For effects with a plug-in; the others have neither flags nor presets.
    virtual bool QueryFilterFlag(ORX::UInt32 inFlag) const = 0;
    virtual ORX::UInt32 GetPresetCount() const = 0;
    virtual ORX::UInt32 GetPreset() const = 0;
    virtual void SetPreset(ORX::UInt32 inPreset) = 0;
    virtual std::vector<kelcore::UTF16String> GetPresetNames() const = 0;
    virtual IActionRef CreateApplyPresetAction(const Time& inTime, ORX::UInt32 inPreset, bool inAlwaysAddKeyframes) = 0;

    // Moves every keyframe from one time line to another.
    virtual IActionRef TransformKeyframes(const MF::ITimeTransformRef& inFromTimeTransform,
                                          const MF::ITimeTransformRef& inToTimeTransform) = 0;

    // An independent copy, which has no ID yet.
    virtual ORX::InterfaceRef<IComponent> Clone() = 0;

    // At once, without undo.
    virtual void NotifyParamChanged(const IComponentParamRef& inParam) = 0;
    virtual void SetParams(const std::vector<IComponentParamRef>& inParams) = 0;
};
using IComponentRef = ORX::InterfaceRef<IComponent>;

struct ComponentChangedMessage : ChangeMessage<ComponentChangedMessage, IComponentRef> {
    using Base::Base;
};

// Parameters of a component changed. Listeners hear of all of them at once, in the plural message.
struct ComponentParamChangedMessage : ChangeMessage<ComponentParamChangedMessage, IComponentParamRef> {
    ComponentParamChangedMessage(IComponentRef inComponent, IComponentParamRef inParam)
        : ChangeMessage(std::move(inParam)), component(std::move(inComponent))
    {}
    IComponentRef component;
};
struct ComponentParamsChangedMessage
    : PluralChangeMessage<ComponentParamsChangedMessage, ComponentParamChangedMessage> {
    explicit ComponentParamsChangedMessage(const ComponentParamChangedMessage& inFirst)
        : PluralChangeMessage(inFirst), component(inFirst.component)
    {}
    IComponentRef component;
};

} // namespace BE
