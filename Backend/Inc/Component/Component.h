#pragma once
#include "BE/Component/IComponent.h"
#include "Component/IComponentPrivate.h"
#include "Core/Node.h"

namespace BE {

// The base of every effect. Its parameters are its child nodes.
class Component : public IComponent, public IComponentPrivate, public Node {
    ORX_PART(Component, IComponent, IComponentPrivate, Component, Node)
    ORX_INTERFACE_ID(Component, "14024382-4a9c-40b6-af6f-39c403871a2f")
public:
    using Time = kelmediatypes::TickTime;
    using ParamList = std::vector<IComponentParamRef>;

    Component() : Node("Component") {}
    ~Component() override;

    kelcore::UTF16String GetDisplayName() const override { return mDisplayName; }
    void AssignDisplayName(const kelcore::UTF16String& inName) { mDisplayName = inName; }
    ORX::UInt32 GetID() const override { return mID; }
    void SetID(ORX::UInt32 inID) override { mID = inID; }
    IActionRef CreateSetIDAction(ORX::UInt32 inID) override;

    std::size_t GetParamCount() const override { return mParams.size(); }
    void GetParams(ParamList& outParams) const override { outParams = mParams; }
    IComponentParamRef GetParam(std::size_t inIndex) const override;
    std::size_t GetParamIndex(const IComponentParamRef& inParam) const override;
    const ParamList& GetParamVector() const { return mParams; } // its own
    ParamList GetAllParams() const;                             // with dormant ones, and those of a child
    void AddParam(const IComponentParamRef& inParam);
    void ReplaceParam(std::size_t inIndex, const IComponentParamRef& inParam);
    void ClearParams() { Component::SetParams({}); }
    void SetParams(const ParamList& inParams) override;
    void LayDormantBehind(std::size_t inCount); // all but the first ones
    void NotifyParamChanged(const IComponentParamRef& inParam) override;

    bool IsBypassed() const override { return mIsBypassed; }
    void SetBypass(bool inIsBypassed);
    IActionRef CreateSetBypassAction(bool inIsBypassed) override;
    bool IsIntrinsic() const override { return mIsIntrinsic; }
    void SetIntrinsic(bool inIsIntrinsic) override { mIsIntrinsic = inIsIntrinsic; }

    // Whether all that a user or the host can have done to it shows in its values and keyframes.
    virtual bool HasOnlyValues();

    bool QueryFilterFlag(ORX::UInt32) const override { return false; }
    ORX::UInt32 GetPresetCount() const override { return 0; }
    ORX::UInt32 GetPreset() const override { return 0; }
    void SetPreset(ORX::UInt32) override {}
    std::vector<kelcore::UTF16String> GetPresetNames() const override { return {}; }
    IActionRef CreateApplyPresetAction(const Time&, ORX::UInt32, bool) override { return {}; }

    IActionRef TransformKeyframes(const MF::ITimeTransformRef& inFromTimeTransform,
                                  const MF::ITimeTransformRef& inToTimeTransform) override;
    IActionRef CreateOffsetKeyframesAction(const Time& inOffset) override;

    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;

    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override;
    void OnChildMessage(const ORX::Message& inMessage) override;
    void SerializePart(Archive& outer) override;

protected:
    // For the Clone of a concrete class: all but the ID, with a copy of every parameter.
    void CopyFrom(const Component& inSource);

private:
    ORX::UInt32 mID = 0;
    kelcore::UTF16String mDisplayName;
    bool mIsBypassed = false;
    bool mIsIntrinsic = false;
    ParamList mParams;
    // What only another version of the plug-in has. Nobody sees them, but they follow every edit of the whole effect,
    // and files keep them behind the others.
    ParamList mDormantParams;
};
using ComponentRef = ORX::InterfaceRef<Component>;

} // namespace BE
