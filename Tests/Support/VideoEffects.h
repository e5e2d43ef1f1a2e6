/*
 * Stands in for the video plug-ins of a host. A ParamDefinition holds the type of a parameter and
 * functions that write its default and bounds, and a TestFilter answers the host's questions from
 * a table of them. EffectLoadSupport makes filters by match name, while IntrinsicEffects wraps
 * fixed tables in components, which AddStockEffects appends to the chain of a clip. Clones of a
 * filter share one table, but each has its own state.
 */
#pragma once
#include <functional>
#include <limits>
#include <map>
#include <string>

#include "BE/Component/ComponentFactory.h"
#include "BE/Component/ControlTypes.h"
#include "BE/Component/IComponentChainEditor.h"
#include "BE/Component/IComponentOwner.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Project/IProject.h"
#include "BE/Sequence/IClipTrackItem.h"
#include "BE/Utils/PluginDependencyRegistry.h"
#include "Sequence/Sequence.h"
#include "Support/HostFailure.h"
#include "Support/LoadSupport.h"
#include "Support/Projects.h"

// Video effects of a host: plug-ins made of tables, the load support that knows them, and the effects of every clip.
namespace BE::Test {

using FillValue = std::function<void(MF::ParamValueBase&)>;

// Packs a typed value into a function without a type, so that parameters of different types fit
// one table. The value is copied into the function and outlives the argument.
template <class T>
FillValue Fill(const T& inValue)
{
    return [=](MF::ParamValueBase& outValue) {
        // The cast below is unchecked, so a caller that brings a value object of another type has
        // to be stopped here.
        KEL_REQUIRE(outValue.GetType() == MF::ParamType<T>::kCode);
        static_cast<MF::ParamValue<T>&>(outValue).SetValue(inValue);
    };
}

// How a plug-in defines a parameter.
struct ParamDefinition {
    ORX::UInt32 type;
    // Each writes into a value object that the caller has made with the right type.
    FillValue value, lower, upper;
    ORX::SInt32 id = -1;
    ORX::UInt32 controlType = 2;
};

template <class T>
ParamDefinition Define(const T& inValue, ORX::SInt32 inID = -1, ORX::UInt32 inControlType = 2)
{
    // Leaves the caller's object as it came, so bounds of points, texts and binary data are
    // whatever the caller had in them.
    const FillValue unbounded = [](MF::ParamValueBase&) {};
    ParamDefinition definition{MF::ParamType<T>::kCode, Fill(inValue), unbounded, unbounded, inID, inControlType};
    if constexpr (std::is_arithmetic_v<T>) {
        // For floating types min() is the smallest positive number, so lowest() is needed to let
        // negative values in. A bool gets false and true.
        definition.lower = Fill(std::numeric_limits<T>::lowest());
        definition.upper = Fill(std::numeric_limits<T>::max());
    }
    return definition;
}

// Remembers what it is told. It holds neither its clip nor its sequence, since these hold it. Binary values are numbers
// to it, of a byte each.
class TestFilter final : public IVideoFilter, public IParamOwner, public Utils::PluginDependencyRegistry {
    ORX_BROKERED_OBJECT(TestFilter, IVideoFilter, IParamOwner, Utils::PluginDependencyRegistry, TestFilter)
    ORX_INTERFACE_ID(TestFilter, "b5d9e02a-61fe-43f9-b09c-4abafa2627b0")
    using Definitions = std::vector<ParamDefinition>;
    // Copies the table once to the heap. The other constructor takes a table that is shared
    // already, which is how Clone passes its own on.
    TestFilter(const std::string& inMatchName, const Definitions& inDefinitions)
        : TestFilter(ORX::ImmutableString::CreateDynamic(inMatchName), std::make_shared<Definitions>(inDefinitions))
    {}
    TestFilter(const ORX::ImmutableString& inMatchName, const std::shared_ptr<const Definitions>& inDefinitions)
        : matchName(inMatchName), definitions(*inDefinitions), mDefinitions(inDefinitions)
    {}

    ORX::ImmutableString GetMatchName() override { return matchName; }
    kelcore::UTF16String GetDisplayName() override { return u"Test " + ORX::MakeString(matchName.View()); }
    ORX::SInt32 GetVideoFilterType() override
    {
        // The prefix of the match name alone decides the type, so "QX.All Types" is of the QX type
        // and a name with none of the three prefixes gets 0.
        if (matchName.View().starts_with("KT.")) return kVideoFilterType_KT;
        if (matchName.View().starts_with("QX.")) return kVideoFilterType_QX;
        return matchName.View().starts_with("ZF.") ? kVideoFilterType_ZF : 0;
    }
    bool QueryFilterFlag(ORX::UInt32 inFlag) override { return inFlag == kFilterFlag_UnboundedMedia; }

    ORX::UInt32 GetParamCount() override { return ORX::UInt32(definitions.size()); }
    // An index past the table throws std::out_of_range here and in the other methods that use
    // at().
    ORX::UInt32 GetParamType(ORX::UInt32 i) override { return definitions.at(i).type; }
    void GetParamBounds(ORX::UInt32 i, MF::ParamValueBase& outLower, MF::ParamValueBase& outUpper) override
    {
        definitions.at(i).lower(outLower);
        definitions.at(i).upper(outUpper);
    }
    void GetParamRange(ORX::UInt32 i, MF::ParamValueBase& outLower, MF::ParamValueBase& outUpper) override
    {
        // The range offered to a user is the same as the hard bounds.
        GetParamBounds(i, outLower, outUpper);
    }
    void GetParamDefaultValue(ORX::UInt32 i, MF::ParamValueBase& outValue) override
    {
        definitions.at(i).value(outValue);
    }
    kelcore::UTF16String GetParamName(ORX::UInt32 i) override
    {
        return ORX::MakeString("Parameter " + std::to_string(i + 1));
    }
    ORX::UInt32 GetParamControlType(ORX::UInt32 i) override { return definitions.at(i).controlType; }
    ORX::UInt32 GetParamControlSubType(ORX::UInt32) override { return 7; }
    bool GetParamDiscontinuous(ORX::UInt32) override { return false; }
    ORX::SInt32 GetParamID(ORX::UInt32 i) override { return definitions.at(i).id; }
    void SetParams(const std::vector<IComponentParamRef>& inParams) override { params = inParams; }
    ORX::ORXUnknownRef GetParamOwner(ORX::UInt32) override { return IVideoFilterRef(this); }

    ORX::Result InterpolateArbitraryData(const MF::BinaryData& inFirst, const MF::BinaryData& inSecond, double inRatio,
                                         MF::BinaryData& outValue) override
    {
        // Only the first byte counts, and the fraction is cut off: from 10 to 20 at 0.25 gives
        // 12.5, stored as 12. An empty value on either side throws.
        outValue = {ORX::UInt8(inFirst.at(0) + (inSecond.at(0) - inFirst.at(0)) * inRatio)};
        return ORX::kResult_Success;
    }

    // A clone has the name and the table only. Private data, parameters, sequence and clip item
    // start out empty and have to be set by whoever clones.
    IVideoFilterRef Clone() override { return ORX::NewInstance<TestFilter>(matchName, mDefinitions); }
    ISequenceRef GetSequence() const { return ISequenceRef(LockedWeakReference(mSequence)); }
    void SetSequence(const ISequenceRef& inSequence) override { mSequence = WeakReferenceTo(inSequence); }
    IClipTrackItemRef GetClipTrackItem() override { return IClipTrackItemRef(LockedWeakReference(mClipTrackItem)); }
    void SetClipTrackItem(const IClipTrackItemRef& inItem) override { mClipTrackItem = WeakReferenceTo(inItem); }
    void GetPrivateData(MF::BinaryData& outData) override
    {
        // Comes before the copy, so a failure that leaves the method here leaves outData
        // untouched.
        HostFailure::Strike();
        outData = privateData;
    }
    void SetPrivateData(const MF::BinaryData& inData) override { privateData = inData; }

    const ORX::ImmutableString matchName;
    // Bound to the constructor's argument and not to mDefinitions, which is declared later and so
    // is not yet initialized at that point. It stays valid because mDefinitions keeps the same
    // table alive.
    const Definitions& definitions;
    std::vector<IComponentParamRef> params;
    MF::BinaryData privateData;

private:
    static ORX::WeakReference WeakReferenceTo(const ORX::ORXUnknownRef& inObject)
    {
        // A null object gives an empty reference, so passing null to the setters detaches the
        // filter.
        return inObject ? ORX::IWeakReferenceCapableRef(inObject)->GetWeakReference() : nullptr;
    }
    const std::shared_ptr<const Definitions> mDefinitions; // shared by clones, as a plug-in's tables are
    ORX::WeakReference mSequence, mClipTrackItem;
};
using TestFilterRef = ORX::InterfaceRef<TestFilter>;

// Has the plug-ins that are in its table.
class EffectLoadSupport final : public HostLoadSupport {
public:
    IVideoFilterRef CreateVideoFilter(const ORX::ImmutableString& inMatchName) override
    {
        // An unknown name gives null rather than a filter without parameters. Tests fill the table
        // before they load.
        const auto found = plugins.find(std::string(inMatchName.View()));
        return found == plugins.end() ? nullptr
                                      : IVideoFilterRef(ORX::NewInstance<TestFilter>(found->first, found->second));
    }
    IProjectRef GetProject() override { return project; }

    std::map<std::string, std::vector<ParamDefinition>> plugins;
    const IProjectRef project = MakeProject(u"Holidays");
};

// Makes Motion and Opacity as they are before a user touches them.
class IntrinsicEffects final : public IIntrinsicVideoFilterFactory {
    ORX_OBJECT(IntrinsicEffects, IIntrinsicVideoFilterFactory)
public:
    IComponentRef CreateMotionComponent() override
    {
        HostFailure::Strike();
        return CreateMotion();
    }
    IComponentRef CreateOpacityComponent() override
    {
        HostFailure::Strike();
        return CreateOpacity();
    }

    // The static makers skip HostFailure::Strike, so tests can build stock effects without
    // touching the failure count that the factory methods above take part in.
    static IComponentRef CreateMotion()
    {
        const ORX::ParamPoint<double> middle{0.5, 0.5};
        // Parameters are found by position, so the order of this table is part of what it defines.
        // All keep the default ID of -1.
        return Create("QX.VRLK Motion", {Define(middle), Define(100.0f), Define(100.0f), Define(true), Define(0.0f),
                                         Define(middle), Define(0.0f)});
    }
    static IComponentRef CreateOpacity()
    {
        return Create("QX.VRLK Opacity", {Define(100.0f), Define(ORX::SInt32(18))});
    }

private:
    static IComponentRef Create(const std::string& inMatchName, const std::vector<ParamDefinition>& inDefinitions)
    {
        const IComponentRef effect =
            ComponentFactory::CreateVideoFilterComponent(ORX::NewInstance<TestFilter>(inMatchName, inDefinitions));
        // Set before the component is handed out, so no caller sees it as an ordinary effect.
        effect->SetIntrinsic(true);
        return effect;
    }
};

// As a host gives them to each new clip.
inline void AddStockEffects(const IClipTrackItemRef& inItem)
{
    const IComponentRef opacity = IntrinsicEffects::CreateOpacity();
    // Opacity alone is made time-varying, on its first parameter and before it joins the chain.
    // Neither this nor the appending below leaves a step to undo.
    ExecuteActionWithoutUndoOrNotification(
        IComponentParamEditorRef(opacity->GetParam(0))->CreateSetTimeVaryingAction(true));
    const IComponentChainEditorRef chain(IComponentOwnerRef(inItem)->GetComponentChain());
    // The order in the list is the order in the chain: Opacity first, then Motion.
    for (const IComponentRef& effect : {opacity, IntrinsicEffects::CreateMotion()})
        ExecuteActionWithoutUndoOrNotification(chain->CreateAppendAction(effect));
}

// Its first parameter is binary.
inline IVideoFilterRef MakeFilterOfAllTypes()
{
    // The IDs run from 1 to 9, one above the index, so a mix-up of ID and index shows. The values
    // are hard on a round trip: 0.1f and 1.0 / 7 have no exact binary form, and ~UInt64(5) is too
    // large for a signed number.
    return ORX::NewInstance<TestFilter>("QX.All Types",
                                        TestFilter::Definitions{Define(MF::BinaryData{9}, 1, kControlType_Arbitrary),
                                                                Define(ORX::SInt32(-2), 2), Define(ORX::UInt32(3), 3),
                                                                Define(ORX::SInt64(-4), 4), Define(~ORX::UInt64(5), 5),
                                                                Define(0.1f, 6), Define(1.0 / 7, 7), Define(true, 8),
                                                                Define(kelcore::UTF16String(u"Nine"), 9)});
}

} // namespace BE::Test
