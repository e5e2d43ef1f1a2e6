#include "Component/FilterPreset.h"

#include "BE/Component/IComponentParamPrivate.h"
#include "Component/ComponentRegistration.h"
#include "Component/KeyframeListParam.h"
#include "Component/VideoComponentParamClasses.h"
#include "Support/DocumentTest.h"
#include "Support/Documents.h"
#include "Support/VideoEffects.h"

namespace {

using namespace BE;
using namespace BE::Test;
using kelmediatypes::TickTime;

struct TestClip final : IClip {
    ORX_OBJECT(TestClip, IClip)
public:
    double GetPlaybackSpeed() const override { return 0.5; }
    Time GetNativeInPoint() const override { return Time(3.0); }
    Time GetNativeOutPoint() const override { return Time(9.0); }

    kelcore::utility::Guid GetClipID() const override { return {}; }
    kelcore::utility::Guid GetMediaType() const override { return {}; }
    kelmediatypes::FrameRate GetFrameRate() const override { return {}; }
    IActionRef CreateSetPlaybackSpeedAction(double) override { return {}; }
    bool GetPlayBackwards() const override { return {}; }
    IActionRef CreateSetPlayBackwardsAction(bool) override { return {}; }
    bool GetMaintainAudioPitch() const override { return {}; }
    IActionRef CreateSetMaintainAudioPitchAction(bool) override { return {}; }
    ITimeRemappingRef GetTimeRemapping() const override { return {}; }
    bool IsInPointSet() const override { return {}; }
    Time GetInPoint() const override { return {}; }
    bool IsOutPointSet() const override { return {}; }
    Time GetOutPoint() const override { return {}; }
    IActionRef CreateSetInPointAction(const Time&) override { return {}; }
    IActionRef CreateClearInPointAction() override { return {}; }
    IActionRef CreateSetOutPointAction(const Time&) override { return {}; }
    IActionRef CreateClearOutPointAction() override { return {}; }
    Time GetDuration() const override { return {}; }
    Time GetSourceDuration() const override { return {}; }
    Time GetCurrentSourceDuration() const override { return {}; }
    Time GetNativeSourceDuration() const override { return {}; }
    IContentRef GetContent() const override { return {}; }
    bool IsInUse() const override { return {}; }
    IActionRef CreateSetInUseAction(bool) override { return {}; }
    MF::ITimeTransformRef GetTimeTransform() const override { return {}; }
    ORX::InterfaceRef<IClip> Clone() override { return {}; }
    ORX::InterfaceRef<IClip> CloneWithContentFlag() override { return {}; }
    void NotifyClipChanged() override {}
};

struct FilterPresetTests : DocumentTest {
    FilterPresetTests()
    {
        RegisterComponentClasses();
        mHost->plugins["QX.Blur"] = {Define(1.0f), Define(2.0f)};
        mEffect = ComponentFactory::CreateVideoFilterComponent(
            mHost->CreateVideoFilter(ORX::ImmutableString::CreateStatic("QX.Blur")));
    }
    void AddKeyframe(std::size_t inParam, double inSeconds) const
    {
        const IComponentParamPrivateRef param(mEffect->GetParam(inParam));
        param->SetTimeVarying(true, false);
        param->AddKeyframe(MakeKeyframe<float>(inSeconds, 1), false);
    }
    IFilterPresetRef CreatePreset(ORX::UInt32 inType = kFilterPresetType_Scale) const
    {
        return FilterPresetFactory::CreatePreset(ORX::NewInstance<TestClip>(), mEffect, inType, u"soft");
    }

    const ORX::InterfaceRef<EffectLoadSupport> mHost = ORX::NewInstance<EffectLoadSupport>();
    IComponentRef mEffect;
};

TEST_F(FilterPresetTests, KeepsACopyOfTheEffect)
{
    const IFilterPresetRef still = CreatePreset();
    AddKeyframe(0, 2);
    AddKeyframe(1, 1);
    AddKeyframe(1, 5);
    const IFilterPresetRef preset = CreatePreset(), copy = preset->Clone();
    AddKeyframe(0, 8);
    for (const IFilterPresetRef& each : {preset, copy}) {
        EXPECT_EQ(each->GetFirstKeyframeTime(), TickTime(1.0));
        EXPECT_EQ(each->GetLastKeyframeTime(), TickTime(5.0));
    }
    EXPECT_NE(preset->GetComponent(), copy->GetComponent());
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
    EXPECT_THROW(preset->CreateSetTypeAction(3), kelcore::config::Error);
    EXPECT_THROW(CreatePreset(3), kelcore::config::Error);
}

// The first form had no speed.
TEST_F(FilterPresetTests, IsReadInBothForms)
{
    AddKeyframe(0, 2);
    const auto tree = Write(CreatePreset(kFilterPresetType_AnchorToInPoint));
    for (const ORX::UInt32 version : {2, 1, 0}) {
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
        EXPECT_EQ(preset->GetSpeed(), version == 1 ? 1.0 : 0.5);
        EXPECT_EQ(preset->GetLastKeyframeTime(), TickTime(2.0));

        EXPECT_TRUE(preset->GetComponent()->IsOffline());
        preset->PostLoad(mHost);
        EXPECT_FALSE(preset->GetComponent()->IsOffline());
    }
}

} // namespace
