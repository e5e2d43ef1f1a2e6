/*
 * Stands in for video effects and their chain where a test needs no plug-in. The effect keeps the
 * sequence and the clip item it is given, while private data is dropped and no light copies are
 * handed out. Both classes are stored under class IDs of their own, so RegisterTestClasses has to
 * run before a reader can create them again. NewEffect and NewChain build the objects, and
 * Describe turns a chain into text that a test can compare.
 */
#pragma once
#include "BE/Component/IVideoFilterComponent.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Sequence/IClipTrackItem.h"
#include "Component/Component.h"
#include "Component/ComponentChain.h"
#include "Component/IVideoFilterComponentPrivate.h"
#include "Core/Stored.h"
#include "ORX/ClassFactory.h"

// An effect without a plug-in that remembers what it is told, and a chain of such effects.
namespace BE::Test {

struct TestEffect final : Component, IVideoFilterComponent, IVideoFilterComponentPrivate, Stored<TestEffect> {
    ORX_OBJECT(TestEffect, IVideoFilterComponent, IVideoFilterComponentPrivate, StoredObject, Component, TestEffect)
    ORX_INTERFACE_ID(TestEffect, "2c1c1b0e-7b7c-4f8e-8a5d-0b1f6e6b0a01")
    static constexpr StoredClass kClass{kelcore::utility::Guid("2c1c1b0e-7b7c-4f8e-8a5d-0b1f6e6b0a02"), "TestEffect",
                                        1};

    explicit TestEffect(const kelcore::UTF16String& inName = {}, bool inIsIntrinsic = false)
    {
        AssignDisplayName(inName);
        SetIntrinsic(inIsIntrinsic);
    }

    kelcore::utility::Guid GetMediaType() const override { return kMediaType_Video; }
    // There is no filter behind the effect, so it reports itself as offline, in line with the
    // empty reference from GetVideoFilter.
    bool IsOffline() const override { return true; }
    IComponentRef Clone() override
    {
        const auto copy = ORX::NewInstance<TestEffect>();
        copy->CopyFrom(*this);
        return copy;
    }
    void Serialize(Archive& ar) override { SerializePart(ar); }

    IVideoFilterRef GetVideoFilter() const override { return {}; }
    // The display name doubles as the match name, so a test sets both with one string.
    ORX::ImmutableString GetMatchName() const override { return ORX::ImmutableString::CreateDynamic(GetDisplayName()); }
    ORX::SInt32 GetVideoFilterType() const override { return 0; }
    void GetParamLightCopies(std::vector<IComponentParamRef>&) override {}
    void SetSequence(const ISequenceRef& inSequence) { sequence = inSequence; }
    ISequenceRef GetSequence() const override { return sequence; }
    IActionRef CreateSetSequenceAction(const ISequenceRef& inSequence) override
    {
        // The action gets the getter along with the setter, so it can read the present value as
        // well as write the new one.
        return CreateAction(SetAction<&TestEffect::GetSequence, &TestEffect::SetSequence>{this, inSequence});
    }
    void SetClipTrackItem(const IClipTrackItemRef& inItem) override { clipTrackItem = inItem; }
    IClipTrackItemRef GetClipTrackItem() const { return clipTrackItem; }
    IActionRef CreateSetClipTrackItemAction(const IClipTrackItemRef& inItem) override
    {
        return CreateAction(SetAction<&TestEffect::GetClipTrackItem, &TestEffect::SetClipTrackItem>{this, inItem});
    }
    void SetPrivateData(const MF::BinaryData&) override {}
    // Qualified, because a plain SetParams would call this override again without end.
    void SetParams(const ParamList& inParams) override { Component::SetParams(inParams); }

    ISequenceRef sequence;
    IClipTrackItemRef clipTrackItem;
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
    // A test fills leftOut before it writes the chain. Reading passes an empty list, so what is
    // missing from a record is decided by the writer alone.
    void Serialize(Archive& ar) override { SerializePart(ar, ar.IsWriting() ? leftOut : ComponentList()); }

    ComponentList leftOut; // of the record
};
using TestChainRef = ORX::InterfaceRef<TestChain>;

inline void RegisterTestClasses()
{
    using namespace ORX::ClassFactory;
    // The ID is taken from kClass, so the registration and the description of the class cannot
    // drift apart.
    RegisterORXClass(TestEffect::kClass.id, "", "TestEffect", CreateObject<TestEffect>);
    RegisterORXClass(TestChain::kClass.id, "", "TestChain", CreateObject<TestChain>);
}

inline IComponentRef NewEffect(const kelcore::UTF16String& inName, bool inIsIntrinsic = false)
{
    return ORX::NewInstance<TestEffect>(inName, inIsIntrinsic);
}

inline TestChainRef NewChain(const std::vector<IComponentRef>& inComponents)
{
    const auto chain = ORX::NewInstance<TestChain>();
    for (const IComponentRef& component : inComponents) chain->AppendComponentPrimitive(component, false);
    return chain;
}

// The names of the effects with their IDs: "Blur:1 Glow:2".
inline std::string Describe(const IComponentChainRef& inChain)
{
    std::string text;
    for (std::size_t i = 0; i < inChain->GetComponentCount(); ++i) {
        const IComponentRef component = inChain->GetComponent(i);
        // The separator goes in front of each effect but the first, so an empty chain gives an
        // empty string.
        if (i > 0) text += ' ';
        text += ORX::MakeStdString(component->GetDisplayName()) + ':' + std::to_string(component->GetID());
    }
    return text;
}

} // namespace BE::Test
