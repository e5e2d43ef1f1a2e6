#include "Component/Audio/AudioTest.h"
#include "Component/AudioComponentChain.h"
#include "Component/AudioFader.h"
#include "Component/AudioSend.h"
#include "Component/DefaultPanProcessor.h"
#include "Core/PostProcessContext.h"
#include "Support/AudioEffects.h"
#include "Support/LoadSupport.h"
#include "Support/TestProgress.h"

namespace BE::Test {
namespace {

using kelmediatypes::TickTime;
using Assignment = std::vector<ORX::UInt32>;

// "Volume 0.00 dB, Mute false"
std::string DescribeParams(const ORX::ORXUnknownRef& inComponent)
{
    std::vector<IComponentParamRef> params;
    IComponentRef(inComponent)->GetParams(params);
    kelcore::UTF16String text;
    for (const IComponentParamRef& param : params) {
        const MF::IControlRef control(param);
        text += (text.empty() ? u"" : u", ") + param->GetName() + u' ' + control->GetControlValueText();
        if (!control->GetUnitsText().empty()) text += u' ' + control->GetUnitsText();
        if (param->IsInverted()) text += u" inverted";
    }
    return ORX::MakeStdString(text);
}

// "Effect2: The A | Track | Meter | Send 1"
std::string Describe(const IComponentChainRef& inChain)
{
    kelcore::UTF16String text;
    for (std::size_t i = 0; i < inChain->GetComponentCount(); ++i) {
        const IComponentRef component = inChain->GetComponent(i);
        text += (i > 0 ? u" | " : u"") + (IAudioMeterRef(component) ? u"Meter" : component->GetDisplayName());
    }
    return ORX::MakeStdString(text);
}

std::vector<IComponentRef> CopiesOf(const ORX::ORXUnknownRef& inComponent)
{
    const DocumentText document(inComponent);
    return {IComponentRef(inComponent)->Clone(), IComponentRef(document.Load(false)),
            IComponentRef(document.Load(true))};
}

IComponentRef Effect(const AR::IAudioFilterRef& inFilter)
{
    return ComponentFactory::CreateAudioFilterComponent(inFilter, kStereo, kRate);
}
IComponentRef Delay(ORX::UInt32 inFrames) { return Effect(ORX::NewInstance<DelayFilter>(inFrames)); }
IComponentRef Meter() { return IComponentRef(ORX::CreateClassInstanceRef(kAudioMeterClassID)); }

AudioSendRef Send(MF::AudioChannelType inType, MF::AudioChannelType inTargetType, ORX::SInt32 inIndex = 0)
{
    const AudioSendRef send = AudioSend::Create(inIndex, 40 + inIndex);
    send->SetFrameRate(kRate);
    send->SetChannelType(inType);
    send->SetTargetChannelType(inTargetType);
    return send;
}

// Has one plug-in, or none.
struct AudioLoadSupport final : HostLoadSupport {
    AR::IAudioFilterRef CreateAudioFilter(const ORX::ImmutableString&, MF::AudioChannelType,
                                          const kelmediatypes::FrameRate&) override
    {
        ++askedCount;
        return plugin;
    }

    AR::IAudioFilterRef plugin;
    int askedCount = 0;
};

struct AudioComponentTests : AudioTest {
    AudioComponentTests() { ComponentFactory::RegisterIntrinsicAudioFilterFactory(mFactory); }
    ~AudioComponentTests() override { ComponentFactory::RegisterIntrinsicAudioFilterFactory(nullptr); }

    AudioComponentChainRef Chain(const std::vector<IComponentRef>& inComponents)
    {
        const AudioComponentChainRef chain = AudioComponentChain::Create(kStereo, kRate);
        for (const IComponentRef& component : inComponents) chain->AppendComponentPrimitive(component, false);
        return Adopt(chain);
    }
    IComponentRef Volume(MF::AudioChannelType inType = kStereo) const
    {
        IComponentRef volume;
        mFactory->CreateDefaultVolumeComponent(volume, inType, kRate);
        return volume;
    }
    void PostLoad(const ORX::ORXUnknownRef& inObject) const
    {
        PostProcessContext context;
        if (const IComponentChainPrivateRef chain{inObject}) return chain->PostLoad(mHost, context);
        IComponentPrivateRef(inObject)->PostLoad(mHost, context);
    }

    const IIntrinsicAudioFilterFactoryRef mFactory = ORX::NewInstance<IntrinsicAudioEffects>();
    const ORX::InterfaceRef<AudioLoadSupport> mHost = ORX::NewInstance<AudioLoadSupport>();
};

TEST_F(AudioComponentTests, AFaderShowsDecibels)
{
    const IComponentRef fader = AudioFader::Create(2.0f);
    const std::pair<float, std::string> kTexts[] = {
        {0.0f, "-oo"}, {1.0f, "0.00"}, {5.0f, "+6.02"}, {1.0001f, "+0.00"}, {0.5f, "-6.02"}};
    for (const auto& [gain, text] : kTexts) {
        SetStatic(fader->GetParam(0), gain);
        EXPECT_EQ(DescribeParams(fader), "Volume " + text + " dB, Mute false");
    }
    for (const IComponentRef& copy : CopiesOf(fader)) {
        EXPECT_EQ(DescribeParams(copy), DescribeParams(fader));
        EXPECT_EQ(HashOf(copy), HashOf(fader));
        SetStatic(copy->GetParam(1), true);
        EXPECT_NE(HashOf(copy), HashOf(fader));
    }
}

TEST_F(AudioComponentTests, EveryPannerIsFoundAndComesBack)
{
    const struct {
        MF::AudioChannelType in, out;
        const char* className;
        ORX::UInt32 type;
        const char* params;
    } kCases[] = {
        {kMono, kMono, "Default", 0, ""},
        {k51, k51, "Default", 2, ""},
        {kStereo, kStereo, "StereoToStereo", 4, "Balance 0.00 inverted"},
        {kMono, kStereo, "MonoToStereo", 5, "Pan 0.00 inverted"},
        {kStereo, kMono, "StereoToMono", 6, ""},
        {kMono, k51, "MonoTo51", 7, "Left-Right 0.00 inverted, Front-Rear 0.00 inverted, Center 100.00 %, LFE -oo dB"},
        {kStereo, k51, "StereoTo51", 8,
         "Left-Right 0.00 inverted, Front-Rear 0.00 inverted, Center 0.00 %, LFE -oo dB"},
        {k51, kMono, "S51ToMono", 9, ""},
        {k51, kStereo, "S51ToStereo", 10, ""},
        {kMono, k16, "MonoTo16Channel", 11, ""},
        {kStereo, k16, "StereoTo16Channel", 12, ""},
        {k51, k16, "S51To16Channel", 13, ""},
    };
    for (const auto& each : kCases) {
        SCOPED_TRACE(each.className);
        const IAudioPanProcessorRef original = CreatePanProcessor(each.in, each.out);
        EXPECT_EQ(DescribeParams(original), each.params);
        if (*each.params) {
            SetStatic(IComponentRef(original)->GetParam(0), 0.75f);
            EXPECT_NE(DescribeParams(original).find(" +50.00 "), std::string::npos);
        }
        for (const IComponentRef& copy : CopiesOf(original)) {
            const IAudioPanProcessorRef panner(copy);
            EXPECT_EQ(ISerializeableRef(copy)->GetClassName().View(), each.className + std::string("PanProcessor"));
            EXPECT_EQ(panner->GetInputChannelType(), each.in);
            EXPECT_EQ(panner->GetOutputChannelType(), each.out);
            EXPECT_EQ(panner->GetPanProcessorType(), each.type);
            EXPECT_EQ(DescribeParams(copy), DescribeParams(original));
        }
    }
    for (const auto& [in, out] : {std::pair{k16, k16},
                                  {k16, kStereo},
                                  {kMono, MF::AudioChannelType(7)},
                                  {MF::kAudioChannelType_None, MF::kAudioChannelType_None}})
        EXPECT_FALSE(CreatePanProcessor(in, out));
}

TEST_F(AudioComponentTests, AnOldPassThroughPannerWaitsForItsLayouts)
{
    const auto tree = Write(DefaultPanProcessor::Create(k51));
    RecordOf(*tree, 1).version = 1;
    AR::IAudioPanProcessorRef renderer;
    EXPECT_THROW(IAudioPanProcessorRef(Read(*tree))->CreateRenderer(MakeContext(4), renderer), kelcore::config::Error);
}

TEST_F(AudioComponentTests, ChannelsAreAssignedWithUndoAndNeverTwice)
{
    const IDirectAudioPanProcessorRef panner(Adopt(CreatePanProcessor(kStereo, k16)));
    const ORX::HashValue hash = HashOf(panner);
    mDocument->ExecuteAction(panner->CreateSetChannelAssignAction({3, 20}));
    EXPECT_EQ(TakeMessageCount(), 1);
    EXPECT_NE(HashOf(panner), hash);

    for (const Assignment& bad : {Assignment{3, 3}, Assignment{5}, Assignment{}})
        EXPECT_THROW(mDocument->ExecuteAction(panner->CreateSetChannelAssignAction(bad)), kelcore::config::Error);
    for (const IComponentRef& copy : CopiesOf(panner))
        EXPECT_EQ(IDirectAudioPanProcessorRef(copy)->GetChannelAssignment(), (Assignment{3, 20}));
    mDocument->Undo();
    EXPECT_EQ(panner->GetChannelAssignment(), (Assignment{0, 1}));
}

TEST_F(AudioComponentTests, SpoiltFilesDoNoHarm)
{
    const IAudioPanProcessorRef direct = CreatePanProcessor(kStereo, k16);
    for (const bool isStreamed : {false, true}) {
        SCOPED_TRACE(isStreamed);
        EXPECT_FALSE(DocumentText(direct).Set("NumInputChannels", "4000000000").Load(isStreamed));
        EXPECT_FALSE(DocumentText(direct).Set("AssignedChannel1", "0").Load(isStreamed));
        EXPECT_FALSE(DocumentText(ORX::NewInstance<AudioFader>()).Load(isStreamed));

        const ORX::ORXUnknownRef meter = DocumentText(Meter()).Set("NumChannels", "4000000000").Load(isStreamed);
        EXPECT_NE(Print(*Write(meter)).find("NumChannels = 16\n"), std::string::npos);

        DocumentText circle(Send(kMono, kStereo));
        const AudioSendRef send(circle.Replace("<Panner ObjectRef=\"4\"", "<Panner ObjectRef=\"1\"").Load(isStreamed));
        EXPECT_EQ(send->GetParamCount(), 2u);
    }
}

TEST_F(AudioComponentTests, ASendHasThePannerOfItsLayouts)
{
    EXPECT_EQ(DescribeParams(Send(kStereo, kStereo)), "Volume -oo dB, Mute false, Balance 0.00 inverted");
    EXPECT_FALSE(Send(kMono, kMono)->GetPanner());
    EXPECT_THROW(Send(k16, k16), ORX::NullInterfaceException);

    const AudioSendRef send = Send(kMono, k51, 4);
    send->SetPreroll(7);
    SetStatic(send->GetParam(5), 0.25f);
    for (const IComponentRef& copy : CopiesOf(send)) {
        EXPECT_EQ(Print(*Write(copy)), Print(*Write(send)));
        EXPECT_EQ(copy->GetDisplayName(), u"Send 5");
        EXPECT_EQ(DescribeParams(copy), DescribeParams(send));

        Adopt(copy);
        SetStatic(copy->GetParam(2), 1.0f);
        EXPECT_EQ(TakeMessageCount(), 1);
        EXPECT_NE(HashOf(copy), HashOf(send));
    }
}

TEST_F(AudioComponentTests, WhatConcernsASendReachesItsPanner)
{
    const IComponentRef send = Send(kStereo, kStereo);
    const IComponentParamRef balance = send->GetParam(2);
    EXPECT_EQ(send->GetParamIndex(balance), 2u);
    const AudioComponentChainRef chain = Chain({send});
    chain->SetAutomationMode(kAutomationMode_Touch);
    EXPECT_EQ(IAudioComponentParamPrivateRef(balance)->GetAutomationMode(), kAutomationMode_Touch);

    IComponentParamPrivateRef(balance)->AddKeyframe(MakeKeyframe(1, 0.0f), false);
    const auto line = [](double inRate) {
        return MF::CreateTimeTransform({}, inRate, kelmediatypes::kTime_Min, kelmediatypes::kTime_Max);
    };
    mDocument->ExecuteAction(chain->CreateRippleAction({}, TickTime(1.0)));
    mDocument->ExecuteAction(chain->CreateOffsetKeyframesAction(TickTime(3.0)));
    mDocument->ExecuteAction(send->TransformKeyframes(line(1), line(2)));
    EXPECT_TRUE(balance->HasKeyframeAt(TickTime(10.0)));
}

TEST_F(AudioComponentTests, AFilterShowsAndKeepsItsPlugIn)
{
    const auto plugin = ORX::NewInstance<AudioFilter>("Internal Balance", std::vector{0.25f, 0.5f});
    {
        const IComponentRef effect = Effect(plugin);
        EXPECT_EQ(DescribeParams(effect), "Bypass false, Knob 0 0.250000000000 % inverted, Knob 1 0.500000000000 %");
        EXPECT_EQ(plugin->controls.at(1), effect->GetParam(2));
        EXPECT_EQ(effect->GetPresetNames(), (std::vector<kelcore::UTF16String>{u"Preset 0", u"Preset 1"}));

        const ORX::HashValue hash = HashOf(effect);
        plugin->opaqueData = {1, 2, 3};
        EXPECT_NE(HashOf(effect), hash);
        SetStatic(effect->GetParam(2), 0.75f);
        for (const IComponentRef& copy : CopiesOf(effect)) {
            mHost->plugin = plugin->Clone();
            PostLoad(copy);
            const auto& bound = dynamic_cast<AudioFilter&>(*IAudioFilterComponentRef(copy)->GetFilter());
            EXPECT_EQ(bound.opaqueData, plugin->opaqueData);
            EXPECT_EQ(bound.controls.at(1), copy->GetParam(2));
            EXPECT_EQ(DescribeParams(copy), DescribeParams(effect));
        }
        EXPECT_EQ(mHost->askedCount, 2); // a clone has its plug-in
    }
    EXPECT_TRUE(plugin->controls.empty());
}

TEST_F(AudioComponentTests, AFilterStaysOfflineWithoutAPlugInThatFits)
{
    const auto plugin = ORX::NewInstance<AudioFilter>("1095781937 DeNoiser1", std::vector{0.25f});
    const IComponentRef effect = Effect(plugin);
    ComponentRef(effect)->AddParam(ComponentRef(effect)->GetParam(0)->Clone()); // no plug-in has a switch there
    plugin->opaqueData = {1, 2, 3};
    effect->SetPreset(3);

    for (const AR::IAudioFilterRef& installed : std::vector<AR::IAudioFilterRef>{
             nullptr, ORX::NewInstance<AudioFilter>(plugin->matchName, std::vector{0.0f, 0.0f})}) {
        const IComponentRef loaded(DocumentText(effect).Replace("DeNoiser", "Denoiser").Load(false));
        mHost->plugin = installed;
        PostLoad(loaded);
        EXPECT_TRUE(loaded->IsOffline());
        EXPECT_EQ(std::exchange(mHost->status->lines, {}), std::vector<std::string>{": 200C0161 1095781937 DeNoiser1"});
        EXPECT_EQ(Print(*Write(loaded)), Print(*Write(effect)));
        AR::IAudioProcessorRef renderer;
        EXPECT_EQ(IAudioProcessorRef(loaded)->CreateRenderer(MakeContext(4), renderer), AR::kResult_TakesNoPart);
    }
}

TEST_F(AudioComponentTests, AFilterFollowsTheVersionsOfItsPlugIn)
{
    const IComponentRef effect = Effect(ORX::NewInstance<AudioFilter>("Hum", std::vector{1.0f, 1.0f}));
    SetStatic(effect->GetParam(2), 0.75f);
    const auto openWith = [&](const IComponentRef& inEffect, const std::vector<float>& inKnobs) {
        const IComponentRef loaded(DocumentText(inEffect).Load(true));
        const auto plugin = ORX::NewInstance<AudioFilter>("Hum", inKnobs);
        mHost->plugin = plugin;
        PostLoad(loaded);
        EXPECT_EQ(plugin->controls.size(), inKnobs.size());
        return loaded;
    };
    const IComponentRef newer = openWith(openWith(effect, {0.5f}), {0.5f, 0.5f, 0.25f});
    EXPECT_EQ(DescribeParams(newer),
              "Bypass false, Knob 0 1.000000000000 %, Knob 1 0.750000000000 %, Knob 2 0.250000000000 %");
    EXPECT_EQ(DescribeParams(newer->Clone()), DescribeParams(newer));
}

// An older version may have no data of its own.
TEST_F(AudioComponentTests, AFilterKeepsTheDataThatItsPlugInLacks)
{
    struct OlderFilter final : AudioFilter {
        using AudioFilter::AudioFilter;
        void SetOpaqueData(const MF::BinaryData&) override {}
    };
    const auto openWith = [&](const IComponentRef& inEffect, const AR::IAudioFilterRef& inPlugin) {
        const IComponentRef loaded(DocumentText(inEffect).Load(true));
        mHost->plugin = inPlugin;
        PostLoad(loaded);
        return loaded;
    };
    const auto plugin = ORX::NewInstance<AudioFilter>("Hum"), found = ORX::NewInstance<AudioFilter>("Hum"),
               last = ORX::NewInstance<AudioFilter>("Hum");
    const IComponentRef effect = Effect(plugin);
    plugin->opaqueData = {1, 2, 3};
    const IComponentRef newer = openWith(openWith(effect, ORX::NewInstance<OlderFilter>("Hum")), found);
    EXPECT_EQ(std::exchange(found->opaqueData, {}), (MF::BinaryData{1, 2, 3}));
    openWith(newer, last);
    EXPECT_TRUE(last->opaqueData.empty()); // as the plug-in wished
}

TEST_F(AudioComponentTests, AFilterThatWasMadeOfflineIsNamedByItsPlugIn)
{
    const IComponentRef effect = ComponentFactory::CreateOfflineAudioFilterComponent(
        Key("Hum"), kMono, kRate, {{MF::ParamType<bool>::kCode}, {5}});
    SetStatic(effect->GetParam(1), 3.0f);
    for (const IComponentRef& copy : CopiesOf(effect)) {
        mHost->plugin = ORX::NewInstance<AudioFilter>("Hum", std::vector{0.25f});
        PostLoad(copy);
        EXPECT_EQ(DescribeParams(copy), "Bypass false, Knob 0 3.000000000000 %");
        EXPECT_EQ(ControlOf<float>(copy->GetParam(1)), 1.0f);
    }
}

TEST_F(AudioComponentTests, APresetSetsValuesOrKeyframes)
{
    const IComponentRef effect = Effect(ORX::NewInstance<AudioFilter>("Hum", std::vector{1.0f, 1.0f}));
    const IComponentParamRef plain = effect->GetParam(1), animated = effect->GetParam(2);
    IComponentParamPrivateRef(animated)->AddKeyframe(MakeKeyframe(2, 1.0f), false);

    mDocument->ExecuteAction(effect->CreateApplyPresetAction(TickTime(2.0), 1, false));
    EXPECT_TRUE(plain->HasNoKeyframes());
    EXPECT_EQ(StaticValueOf<float>(plain), 0.25f);
    EXPECT_EQ(KeyframesOf<float>(animated).at(0).GetValue(), 0.25f);
    mDocument->Undo();
    EXPECT_EQ(ControlOf<float>(plain), 1.0f);

    mDocument->ExecuteAction(effect->CreateApplyPresetAction(TickTime(3.0), 1, true));
    EXPECT_TRUE(plain->HasKeyframeAt(TickTime(3.0)));
    EXPECT_EQ(KeyframesOf<float>(animated).size(), 2u);
}

TEST_F(AudioComponentTests, SendsKnowTheDelayAroundThem)
{
    const AudioSendRef first = Send(kStereo, kStereo, 0), second = Send(kStereo, kStereo, 1);
    const AudioComponentChainRef chain = Chain({Delay(100), first, Delay(50), second});
    mDocument->ExecuteAction(chain->GetComponent(2)->CreateSetBypassAction(true));

    std::vector<IAudioProcessorRef> processors;
    chain->GetAudioProcessors(processors);
    EXPECT_EQ(processors.size(), 3u);
    std::vector<AR::DelayDependency> delays;
    chain->GetSendDelays(delays);
    ASSERT_EQ(delays.size(), 2u);
    EXPECT_EQ(std::tuple(delays[0].mTargetTrackID, delays[0].mOffset, delays[1].mOffset), std::tuple(40, 50, 0));

    const auto prerolls = [&] { return std::pair(first->GetPreroll(), second->GetPreroll()); };
    mDocument->ExecuteAction(chain->CreateInsertAction(Delay(512), 0));
    EXPECT_EQ(prerolls(), std::pair(612u, 662u));
    mDocument->Undo();
    EXPECT_EQ(prerolls(), std::pair(100u, 150u));

    const IComponentChainRef loaded(Read(*Write(Chain({Volume(), Delay(100), Send(kStereo, kStereo)}))));
    mHost->plugin = ORX::NewInstance<DelayFilter>(30);
    PostLoad(loaded);
    EXPECT_EQ(AudioSendRef(loaded->GetComponent(2))->GetPreroll(), 30u);
}

TEST_F(AudioComponentTests, APlugInThatFailsCanComeAndGo)
{
    struct FailingFilter final : AudioFilter {
        using AudioFilter::AudioFilter;
        ORX::UInt32 GetDelay() override { throw std::runtime_error("No delay."); }
        void Detach() override { throw std::runtime_error("No farewell."); }
    };
    const AudioComponentChainRef chain = Chain({Delay(1)});
    mDocument->ExecuteAction(chain->CreateAppendAction(Effect(ORX::NewInstance<FailingFilter>("Failing"))));
    mDocument->ExecuteAction(chain->CreateRemoveAction(0));
    EXPECT_EQ(Describe(chain), "The Failing");
    mDocument->Undo(2);
    EXPECT_EQ(Describe(chain), "The Delay");
    mDocument->ClearRedo(); // the last to hold the plug-in
}

TEST_F(AudioComponentTests, AChainTakesInOnlyWhatItCanPlay)
{
    const AudioComponentChainRef chain = Chain({});
    chain->SetAutomationMode(kAutomationMode_Latch);
    EXPECT_THROW(mDocument->ExecuteAction(chain->CreateAppendAction(IComponentRef(CreatePanProcessor(kMono, kStereo)))),
                 ORX::NullInterfaceException);
    mDocument->ExecuteAction(chain->CreateAppendAction(Meter()));
    mDocument->ExecuteAction(chain->CreateInsertAction(AudioFader::Create(1.0f), 0));
    EXPECT_EQ(Describe(chain), "Track | Meter");

    const IAudioComponentChainRef loaded(Read(*Write(chain)));
    PostLoad(loaded);
    for (const IAudioComponentChainRef& each :
         {IAudioComponentChainRef(chain), IAudioComponentChainRef(chain->Clone()), loaded}) {
        IComponentRef fader;
        IAudioMeterRef meter;
        each->GetFader(fader);
        each->GetMeter(meter);
        EXPECT_EQ(meter->GetChannelType(), kStereo);
        EXPECT_EQ(IAudioComponentConfigRef(fader)->GetFrameRate(), kRate);
        EXPECT_EQ(IAudioComponentParamPrivateRef(fader->GetParam(1))->GetAutomationMode(), kAutomationMode_Latch);
    }
}

TEST_F(AudioComponentTests, FiltersStandByTheirSlots)
{
    const AudioComponentChainRef chain = Chain({AudioFader::Create(2.0f), Meter(), Send(kStereo, kStereo)});
    const struct {
        ORX::SInt32 slot;
        const char* name;
        bool isPreFader;
        const char* expected;
    } kSteps[] = {
        {2, "A", true, "Effect3: The A | Track | Meter | Send 1"},
        {1, "B", true, "Effect2: The B | Effect3: The A | Track | Meter | Send 1"},
        {0, "C", false, "Effect2: The B | Effect3: The A | Track | Meter | Effect1: The C | Send 1"},
        {1, "D", true, "Effect2: The D | Effect3: The A | Track | Meter | Effect1: The C | Send 1"},
        {2, nullptr, true, "Effect2: The D | Track | Meter | Effect1: The C | Send 1"},
        {0, "E", true, "Effect1: The E | Effect2: The D | Track | Meter | Send 1"},
        {1, "F", false, "Effect1: The E | Track | Meter | Send 1 | Effect2: The F"},
    };
    IActionRef action;
    for (const auto& step : kSteps) {
        if (step.name)
            chain->CreateSetIntrinsicFilterAction(action, step.slot, ORX::NewInstance<AudioFilter>(step.name),
                                                  step.isPreFader);
        else
            chain->CreateRemoveIntrinsicFilterAction(action, step.slot);
        mDocument->ExecuteAction(action);
        EXPECT_EQ(Describe(chain), step.expected);
    }
    chain->CreateRemoveIntrinsicFilterAction(action, 4);
    EXPECT_ANY_THROW(mDocument->ExecuteAction(action));
    EXPECT_THROW(chain->CreateRemoveIntrinsicFilterAction(action, 5), kelcore::config::Error);
}

TEST_F(AudioComponentTests, OnlyAnUntouchedVolumeIsLeftOutOfFiles)
{
    const IComponentRef louder = Volume(), animated = Volume(), bypassed = Volume(), added = Volume();
    SetStatic(louder->GetParam(1), 0.6f);
    IComponentParamPrivateRef(animated->GetParam(1))->AddKeyframe(MakeKeyframe(1, 0.5f), false);
    SetStatic(bypassed->GetParam(0), true);
    added->SetIntrinsic(false);
    const IComponentRef switchedOff = Volume(), longer = Volume(), constant = Volume();
    ComponentRef(switchedOff)->SetBypass(true);
    IComponentParamPrivateRef(constant->GetParam(1))->SetTimeVarying(false, false);
    ComponentRef(longer)->AddParam(Volume()->GetParam(1));
    const IComponentRef bare = Effect(ORX::NewInstance<AudioFilter>("Internal Volume Stereo")),
                        fader = AudioFader::Create(1.0f);
    bare->SetIntrinsic(true);
    fader->SetIntrinsic(true);
    for (const IComponentRef& first : {louder, animated, bypassed, added, switchedOff, longer, constant, bare, fader})
        EXPECT_EQ(DocumentText(Chain({first})).text.find("DefaultVol"), std::string::npos);

    const DocumentText document(Chain({Volume(), AudioFader::Create(1.0f)}));
    EXPECT_EQ(document.text.find("Internal Volume"), std::string::npos);
    for (const bool isStreamed : {false, true}) {
        const IComponentChainRef loaded(document.Load(isStreamed));
        EXPECT_EQ(Describe(loaded), "The Internal Volume Stereo | Track");
        EXPECT_EQ(loaded->GetComponent(0)->GetID(), 3u);
    }

    // A day without the host's maker, and a clip that is cut on that day.
    ComponentFactory::RegisterIntrinsicAudioFilterFactory(nullptr);
    const IComponentChainRef waiting(document.Load(false));
    EXPECT_EQ(Describe(waiting), "Track");
    const DocumentText saved(waiting->Clone());
    ComponentFactory::RegisterIntrinsicAudioFilterFactory(mFactory);
    EXPECT_EQ(Describe(IComponentChainRef(saved.Load(false))), "The Internal Volume Stereo | Track");
    waiting->InsertComponentPrimitive(louder->Clone(), 0, false); // the user's own
    EXPECT_EQ(IComponentChainRef(DocumentText(waiting).Load(false))->GetComponentCount(), 2u);
}

// It has another name there.
TEST_F(AudioComponentTests, TheVolumeIsPastedOntoSoundOfAnotherLayout)
{
    const AudioComponentChainRef chain = Chain({Volume(), Delay(1)});
    const auto transform = MF::CreateTimeTransform({}, 1.0, kelmediatypes::kTime_Min, kelmediatypes::kTime_Max);
    for (const MF::AudioChannelType layout : {kMono, k51, kStereo}) {
        const IComponentRef volume = Volume(layout);
        const float level = 0.1f * float(layout + 1);
        IComponentParamPrivateRef(volume->GetParam(1))->AddKeyframe(MakeKeyframe(1, level), false);
        mDocument->ExecuteAction(chain->CreatePasteFiltersAction({volume}, transform, transform, nullptr, nullptr));
        ASSERT_EQ(chain->GetComponentCount(), 2u);
        EXPECT_EQ(KeyframesOf<float>(chain->GetComponent(0)->GetParam(1)).at(0).GetValue(), level);
    }
}

TEST_F(AudioComponentTests, ACancelledSaveLeavesTheVolumeInItsChain)
{
    const AudioComponentChainRef chain = Chain({Volume(), AudioFader::Create(1.0f)});
    ValueTree tree;
    EXPECT_THROW(
        DataWriterImpl(tree, ORX::NewInstance<TestProgress>(2)).WriteObjectRef(kRootKey, ISerializeableRef(chain)),
        exOperationCanceled);
    EXPECT_EQ(Describe(chain), "The Internal Volume Stereo | Track");
}

} // namespace
} // namespace BE::Test
