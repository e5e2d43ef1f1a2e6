#pragma once
#include "BE/Component/IVideoFilterComponent.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Core/MediaTypes.h"
#include "Component/Component.h"
#include "Component/ComponentChain.h"
#include "Core/Stored.h"

// An effect without a plug-in that remembers what it is told, and a chain of such effects.
namespace BE::Test {

struct TestEffect final : Component, IVideoFilterComponent, Stored<TestEffect> {
    ORX_OBJECT(TestEffect, IVideoFilterComponent, StoredObject, Component, TestEffect)
    ORX_INTERFACE_ID(TestEffect, "2c1c1b0e-7b7c-4f8e-8a5d-0b1f6e6b0a01")
    static constexpr StoredClass kClass{kelcore::utility::Guid("2c1c1b0e-7b7c-4f8e-8a5d-0b1f6e6b0a02"), "TestEffect", 1};

    explicit TestEffect(const kelcore::UTF16String& inName = {}, bool inIsIntrinsic = false)
    {
        AssignDisplayName(inName);
        SetIntrinsic(inIsIntrinsic);
    }

    kelcore::utility::Guid GetMediaType() const override { return kMediaType_Video; }
    bool IsOffline() const override { return true; }
    IComponentRef Clone() override
    {
        const auto copy = ORX::NewInstance<TestEffect>();
        copy->CopyFrom(*this);
        return copy;
    }
    void Serialize(Archive& ar) override { SerializePart(ar); }

    IVideoFilterRef GetVideoFilter() const override { return {}; }
    ORX::ImmutableString GetMatchName() const override { return ORX::ImmutableString::CreateDynamic(GetDisplayName()); }
    ORX::SInt32 GetVideoFilterType() const override { return 0; }
    void GetParamLightCopies(std::vector<IComponentParamRef>&) override {}
    void SetSequence(const ISequenceRef& inSequence) { sequence = inSequence; }
    ISequenceRef GetSequence() const override { return sequence; }
    IActionRef CreateSetSequenceAction(const ISequenceRef& inSequence) override
    {
        return CreateAction(SetAction<&TestEffect::GetSequence, &TestEffect::SetSequence>{this, inSequence});
    }
    IActionRef CreateSetClipTrackItemAction(const IClipTrackItemRef&) override { return IActionRef(CreateCompoundAction()); }
    void SetPrivateData(const MF::BinaryData&) override {}
    void SetParams(const ParamList& inParams) override { Component::SetParams(inParams); }

    ISequenceRef sequence;
};
using TestEffectRef = ORX::InterfaceRef<TestEffect>;

struct TestChain final : ComponentChain, Stored<TestChain> {
    ORX_OBJECT(TestChain, StoredObject, ComponentChain, TestChain)
    ORX_INTERFACE_ID(TestChain, "2c1c1b0e-7b7c-4f8e-8a5d-0b1f6e6b0a03")
    static constexpr StoredClass kClass{kelcore::utility::Guid("2c1c1b0e-7b7c-4f8e-8a5d-0b1f6e6b0a04"), "TestChain", 1};

    IComponentChainRef Clone() override
    {
        const auto copy = ORX::NewInstance<TestChain>();
        copy->CopyFrom(*this);
        return copy;
    }
    void Serialize(Archive& ar) override { SerializePart(ar, ar.IsWriting() ? leftOut : ComponentList()); }

    ComponentList leftOut;                                          // of the record
};
using TestChainRef = ORX::InterfaceRef<TestChain>;

// The names of the effects with their IDs: "Blur:1 Glow:2".
inline std::string Describe(const IComponentChainRef& inChain)
{
    std::string text;
    for (std::size_t i = 0; i < inChain->GetComponentCount(); ++i) {
        const IComponentRef component = inChain->GetComponent(i);
        if (i > 0) text += ' ';
        text += ORX::MakeStdString(component->GetDisplayName()) + ':' + std::to_string(component->GetID());
    }
    return text;
}

} // namespace BE::Test
