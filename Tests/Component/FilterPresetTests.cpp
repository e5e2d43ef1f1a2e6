/*
 * Checks that a filter preset keeps its own copy of an effect together with the in point, out
 * point and speed of a clip, and that it can be edited and read back from stored records. The
 * fixture registers a plugin with a host and makes an effect from it; each test then builds
 * presets from that effect and a fresh slow clip. Keyframes are added to the effect between
 * presets, so that a preset shows the state at the time it was made.
 */
#include "Component/FilterPreset.h"

#include "BE/Clip/MasterClipFactory.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "Clip/Clip.h"
#include "Component/ComponentRegistration.h"
#include "Component/TestKeyframes.h"
#include "Component/VideoComponentParamClasses.h"
#include "Support/DocumentTest.h"
#include "Support/Documents.h"
#include "Support/TestMedia.h"
#include "Support/VideoEffects.h"

namespace {

using namespace BE;
using namespace BE::Test;
using kelmediatypes::TickTime;

// The in point of 3 s, out point of 9 s and speed of 0.5 are what the reading test expects back
// from the preset. The speed differs from 1 so that a lost speed is noticed.
IClipRef CreateSlowClip()
{
    const ClipRef clip(MasterClipFactory::CreateMasterClip({MakeMedia()}, kelmediatypes::kTimeDisplay_25Timecode)
                           ->GetClip(kMediaType_Video, 0));
    clip->SetInPoint(TickTime(3.0));
    clip->SetOutPoint(TickTime(9.0));
    clip->SetPlaybackSpeed(0.5);
    return clip;
}

struct FilterPresetTests : DocumentTest {
    FilterPresetTests()
    {
        RegisterComponentClasses();
        // The plugin is entered before the effect is created, as the host is asked for it by name.
        // The tests put keyframes on parameters 0 and 1.
        mHost->plugins["QX.Blur"] = {Define(1.0f), Define(2.0f)};
        mEffect = ComponentFactory::CreateVideoFilterComponent(
            mHost->CreateVideoFilter(ORX::ImmutableString::CreateStatic("QX.Blur")));
    }
    void AddKeyframe(std::size_t inParam, double inSeconds) const
    {
        const IComponentParamPrivateRef param(mEffect->GetParam(inParam));
        // The parameter is made to vary over time before it gets the keyframe.
        param->SetTimeVarying(true, false);
        param->AddKeyframe(MakeKeyframe<float>(inSeconds, 1), false);
    }
    IFilterPresetRef CreatePreset(ORX::UInt32 inType = kFilterPresetType_Scale) const
    {
        return FilterPresetFactory::CreatePreset(CreateSlowClip(), mEffect, inType, u"soft");
    }

    const ORX::InterfaceRef<EffectLoadSupport> mHost = ORX::NewInstance<EffectLoadSupport>();
    IComponentRef mEffect;
};

TEST_F(FilterPresetTests, KeepsACopyOfTheEffect)
{
    // Made while the effect has no keyframes, for the expectations at the end.
    const IFilterPresetRef still = CreatePreset();
    AddKeyframe(0, 2);
    AddKeyframe(1, 1);
    AddKeyframe(1, 5);
    const IFilterPresetRef preset = CreatePreset(), copy = preset->Clone();
    // Comes after both presets were made. If they shared the parameters of the effect, their last
    // keyframe would be at 8 s.
    AddKeyframe(0, 8);
    for (const IFilterPresetRef& each : {preset, copy}) {
        // The times span all parameters: the first is the smaller of 2 and 1, the last the larger
        // of 2 and 5.
        EXPECT_EQ(each->GetFirstKeyframeTime(), TickTime(1.0));
        EXPECT_EQ(each->GetLastKeyframeTime(), TickTime(5.0));
    }
    EXPECT_NE(preset->GetComponent(), copy->GetComponent());
    // Without keyframes the span is the whole time range, not an empty one at zero.
    EXPECT_EQ(still->GetFirstKeyframeTime(), kelmediatypes::kTime_Min);
    EXPECT_EQ(still->GetLastKeyframeTime(), kelmediatypes::kTime_Max);
}

TEST_F(FilterPresetTests, TypeAndDescriptionAreEdited)
{
    const ORX::InterfaceRef<FilterPreset> preset(CreatePreset());
    CheckSetAction(*preset, &FilterPreset::CreateSetTypeAction, &FilterPreset::GetPresetType,
                   kFilterPresetType_AnchorToOutPoint);
    CheckSetAction(*preset, &FilterPreset::CreateSetDescriptionAction, &FilterPreset::GetDescription,
                   kelcore::UTF16String(u"hard"));
    // An unknown type is refused when the action is created, before anything is executed, and
    // likewise when a preset is created.
    EXPECT_THROW(preset->CreateSetTypeAction(3), kelcore::config::Error);
    EXPECT_THROW(CreatePreset(3), kelcore::config::Error);
}

// The first form had no speed.
TEST_F(FilterPresetTests, IsReadInBothForms)
{
    AddKeyframe(0, 2);
    const auto tree = Write(CreatePreset(kFilterPresetType_AnchorToInPoint));
    for (const ORX::UInt32 version : {2, 1, 0}) {
        // Only the version number of the stored record is changed; the same tree is read again in
        // each round.
        RecordOf(*tree, 1).version = version;
        if (version == 0) {
            EXPECT_THROW(Read(*tree), exIncomingObjectVersionTooOld);
            continue;
        }
        const IFilterPresetRef preset(Read(*tree));
        EXPECT_EQ(preset->GetPresetType(), kFilterPresetType_AnchorToInPoint);
        EXPECT_EQ(preset->GetMediaType(), mEffect->GetMediaType());
        EXPECT_EQ(preset->GetDescription(), u"soft");
        EXPECT_EQ(preset->GetFilterMatchName(), u"QX.Blur");
        EXPECT_EQ(preset->GetAnchorInPoint(), TickTime(3.0));
        EXPECT_EQ(preset->GetAnchorOutPoint(), TickTime(9.0));
        // Version 1 is read without a speed and gets 1.0, although the clip behind this tree ran
        // at 0.5.
        EXPECT_EQ(preset->GetSpeed(), version == 1 ? 1.0 : 0.5);
        EXPECT_EQ(preset->GetLastKeyframeTime(), TickTime(2.0));

        // Reading alone leaves the effect offline. PostLoad connects it to the host that knows the
        // plugin, so it has to follow before the effect can be used.
        EXPECT_TRUE(preset->GetComponent()->IsOffline());
        preset->PostLoad(mHost);
        EXPECT_FALSE(preset->GetComponent()->IsOffline());
    }
}

} // namespace
