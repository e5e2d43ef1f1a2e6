/*
 * Sends samples through faders, panners, sends, filters and meters and checks what comes out. A
 * Sound is a list of channels: Fill puts it into an AudioBuffer, a renderer works on it, and
 * SoundOf takes it out again. Player does this for a component that works in place, block after
 * block with a running time, and Pan does it once for a panner, which has separate buffers for
 * input and output. The last two tests compare the results with those of sox, and run playback and
 * edits on two threads.
 */
#include <fstream>
#include <gmock/gmock.h>
#include <random>
#include <thread>

#include "AR/AudioChannelMix.h"
#include "BE/Core/ICompoundAction.h"
#include "Component/Audio/AudioTest.h"
#include "Component/AudioComponentChain.h"
#include "Component/AudioFader.h"
#include "Component/AudioPanProcessor.h"
#include "Component/AudioSend.h"
#include "Support/AudioEffects.h"
#include "Support/TemporaryFolder.h"

// Real samples through real components.
namespace BE::Test {
namespace {

using kelmediatypes::kTime_Max, kelmediatypes::kTime_Min;
using kelmediatypes::TickTime;
using Samples = std::vector<float>;
using Sound = std::vector<Samples>; // by channel

constexpr float kHalfPower = 0.707107f;

auto IsNear(const Samples& inExpected) { return testing::Pointwise(testing::FloatNear(1e-6f), inExpected); }

void Fill(AR::AudioBuffer& outBuffer, const Sound& inSound)
{
    // Takes the frame count from the first channel, so there must be one and the others must be as
    // long. A channel of zeros is left as Init made it instead of being written, so silence
    // reaches the components as the buffer itself presents it.
    outBuffer.Init(ORX::UInt32(inSound.size()), ORX::UInt32(inSound[0].size()));
    for (ORX::UInt32 channel = 0; channel < inSound.size(); ++channel)
        if (std::ranges::any_of(inSound[channel], std::identity()))
            std::ranges::copy(inSound[channel], outBuffer.GetChannel(channel));
}

Sound SoundOf(const AR::AudioBuffer& inBuffer)
{
    Sound sound;
    for (ORX::UInt32 channel = 0; channel < inBuffer.GetChannelCount(); ++channel)
        sound.emplace_back(inBuffer.GetChannel(channel), inBuffer.GetChannel(channel) + inBuffer.GetFrameCount());
    return sound;
}

Sound Noise(std::size_t inChannels, std::size_t inFrames)
{
    // The seed is fixed, so calls of the same size give the same noise. Samples lie between -0.25
    // and 0.25, which keeps the loudest mix below in range: 0.25 * (1 + 0.707 + 0.5 + 0.707) is
    // 0.73.
    std::mt19937 random(1);
    Sound sound(inChannels, Samples(inFrames));
    for (Samples& samples : sound)
        std::ranges::generate(samples, [&] { return float(random() % 2001) / 4000 - 0.25f; });
    return sound;
}

template <class Ref>
Ref Configured(const Ref& inComponent, MF::AudioChannelType inType = kMono)
{
    const IAudioComponentConfigRef config(inComponent);
    config->SetFrameRate(kRate);
    config->SetChannelType(inType);
    return inComponent;
}

IAudioMeterRef Meter(MF::AudioChannelType inType = kMono)
{
    const IAudioMeterRef meter(Configured(ORX::CreateClassInstanceRef(kAudioMeterClassID), inType));
    meter->SetEnabled(true);
    return meter;
}

// Plays block after block through one component.
class Player {
public:
    // Creates and prepares a renderer of its own, which the destructor finishes, so one Player is
    // one whole render. Two Players on one component are two renders of it.
    Player(const ORX::ORXUnknownRef& inComponent, ORX::UInt32 inBlockFrames, bool inIsIsolated = false)
        : mContext(MakeContext(inBlockFrames, inIsIsolated))
    {
        EXPECT_GE(IAudioProcessorRef(inComponent)->CreateRenderer(mContext, mProcessor), 0);
        mProcessor->Prepare();
    }
    ~Player() { mProcessor->Finish(); }

    Sound Play(const Sound& inSound)
    {
        AR::AudioBuffer buffer;
        Fill(buffer, inSound);
        mProcessor->Process(mTime, buffer);
        // The time goes on by what was played, so the blocks join without a gap and keyframes are
        // met at their own times.
        mTime.AddFrames(buffer.GetFrameCount(), kRate);
        return SoundOf(buffer);
    }
    void PlayUntil(double inSeconds, const Sound& inSound)
    {
        while (mTime < TickTime(inSeconds)) Play(inSound);
    }
    ORX::Result GetError() const { return mContext->GetError(); }

private:
    const AR::IAudioRenderContextRef mContext;
    AR::IAudioProcessorRef mProcessor;
    TickTime mTime;
};

Sound Pan(const IAudioPanProcessorRef& inPanner, const Sound& inSound)
{
    AR::AudioBuffer in, out;
    Fill(in, inSound);
    out.Init(AR::ChannelCountOf(inPanner->GetOutputChannelType()), in.GetFrameCount());
    AR::IAudioPanProcessorRef renderer;
    Configured(inPanner, inPanner->GetInputChannelType())->CreateRenderer(MakeContext(in.GetFrameCount()), renderer);
    renderer->Prepare();
    renderer->Process({}, in, out);
    renderer->Finish();
    return SoundOf(out);
}

// One frame in, one frame out.
Samples PanFrame(const IAudioPanProcessorRef& inPanner, const Samples& inFrame)
{
    Sound sound;
    for (const float sample : inFrame) sound.push_back({sample});
    Samples frame;
    for (const Samples& samples : Pan(inPanner, sound)) frame.push_back(samples[0]);
    return frame;
}

IAudioPanProcessorRef Panner(MF::AudioChannelType inInput, MF::AudioChannelType inOutput, const Samples& inValues = {})
{
    const IAudioPanProcessorRef panner = CreatePanProcessor(inInput, inOutput);
    for (std::size_t i = 0; i < inValues.size(); ++i) SetStatic(IComponentRef(panner)->GetParam(i), inValues[i]);
    return panner;
}

struct SoundTests : AudioTest {
    // The mixdown type is set for the whole program and outlasts a test; 2 is what the comparison
    // with sox counts on.
    ~SoundTests() override { AR::AudioChannelMix::Set51MixdownType(2); }
};

TEST_F(SoundTests, AFaderGlidesToItsGain)
{
    const IComponentRef fader = Configured(AudioFader::Create(2.0f));
    Player player(fader, 4);
    const Sound ones{Samples(4, 1.0f)};
    EXPECT_EQ(player.Play(ones), ones);
    // Switches mute on. The gain goes from 1 to 0 over the four frames of the next block, 0.25 a
    // frame, instead of jumping.
    MoveControl(fader->GetParam(1), true);
    EXPECT_THAT(player.Play(ones)[0], IsNear({0.75f, 0.5f, 0.25f, 0.0f}));
}

TEST_F(SoundTests, PannersHaveTheirGains)
{
    const float h = kHalfPower;
    // Mono to stereo keeps the power: at 0.25 the gains are the cosine and sine of 22.5 degrees,
    // and in the middle both are 0.707107. A stereo source is balanced instead: at 0.25 the left
    // stays 1 and the right falls to 0.5. Mono to 5.1 in the default place gives 0.5 + 0.25 + 0.25
    // = 1 in power.
    const struct {
        MF::AudioChannelType in, out;
        Samples values, frame, expected;
    } kCases[] = {
        {kMono, kStereo, {0.0f}, {1}, {1, 0}},
        {kMono, kStereo, {0.25f}, {1}, {0.923880f, 0.382683f}},
        {kMono, kStereo, {}, {1}, {h, h}},
        {kStereo, kStereo, {0.25f}, {1, 1}, {1, 0.5f}},
        {kStereo, kStereo, {}, {1, 1}, {1, 1}},
        {kStereo, kMono, {}, {1, 0.5f}, {0.75f}},
        {kMono, k51, {}, {1}, {0, 0, h, 0, 0.5f, 0.5f}},
        {kStereo, k51, {}, {1, 0}, {h, 0, 0, 0, h, 0}},
        {kStereo, k51, {}, {0, 1}, {0, h, 0, 0, 0, h}},
        {kMono, kMono, {}, {0.5f}, {0.5f}},
    };
    for (const auto& each : kCases)
        EXPECT_THAT(PanFrame(Panner(each.in, each.out, each.values), each.frame), IsNear(each.expected))
            << &each - kCases;

    for (const float x : {0.0f, 0.3f, 0.5f, 1.0f})
        for (const float y : {0.0f, 0.6f, 1.0f}) {
            float power = 0;
            for (const float gain : PanFrame(Panner(kMono, k51, {x, y}), {1})) power += gain * gain;
            EXPECT_NEAR(power, 1.0f, 1e-6f) << x << ' ' << y;
        }

    // The left output gets 0.5 plus 0.707107 * 0.25 in type 0; type 1 adds 0.707107 * 0.0625, and
    // type 2 half of the fourth channel's 0.125. The two ones in the frame belong to the right
    // side and would show at once if they leaked.
    const float front = 0.5f + h * 0.25f, withSurround = front + h * 0.0625f;
    for (const auto& [type, left] : {std::pair{0, front}, {1, withSurround}, {2, withSurround + 0.5f * 0.125f}}) {
        AR::AudioChannelMix::Set51MixdownType(type);
        EXPECT_NEAR(PanFrame(Panner(k51, kStereo), {0.5f, 1, 0.25f, 0.125f, 0.0625f, 1})[0], left, 1e-6f) << type;
    }

    const IAudioPanProcessorRef direct = Panner(kStereo, k16);
    // Output 3 gets the first input channel. 20 is beyond the sixteen outputs, so the second input
    // goes nowhere.
    mDocument->ExecuteAction(IDirectAudioPanProcessorRef(direct)->CreateSetChannelAssignAction({3, 20}));
    Samples expected(16);
    expected[3] = 0.5f;
    EXPECT_EQ(PanFrame(direct, {0.5f, 1}), expected);
}

// What a send keeps is seen only by an inlet.
TEST_F(SoundTests, ASendFeedsItsTargetAndLeavesTheTrackAlone)
{
    using Factory = AR::AudioRendererFactory;
    struct Ones final : AudioFilter {
        Ones() : AudioFilter("Ones") {}
        void Process(const TickTime&, AR::AudioBuffer& ioBuffer, const Samples&) override
        {
            std::fill_n(ioBuffer.GetChannel(0), ioBuffer.GetFrameCount(), 1.0f);
        }
    };
    const AudioSendRef send = Configured(AudioSend::Create(0, 1));
    SetStatic(send->GetParam(0), 0.5f);
    const Sound noise = Noise(1, 4);
    EXPECT_EQ(Player(send, 4).Play(noise), noise);

    const AR::IAudioRenderContextRef context = MakeContext(4);
    AR::AudioProcessors processors(2);
    Factory::CreateAudioFilterRenderer(context, kRate, ORX::NewInstance<Ones>(), {}, processors[0]);
    send->CreateRenderer(context, processors[1]);
    const auto through = [&](AR::PanProcessorType inType) {
        AR::IAudioPanProcessorRef panner;
        Factory::CreateAudioPanProcessorRenderer(context, kRate, inType, {}, panner);
        return panner;
    };
    const auto heard = std::make_shared<ORX::AtomicValue>(0);
    AR::IAudioGeneratorRef track, inlet, submix, mix;
    Factory::CreateAudioClipTrackRenderer(context, kRate, {}, mDocument, heard, processors, through(AR::kPan_Mono),
                                          kMono, track);
    Factory::CreateAudioTrackInletRenderer(context, kRate, {send}, kStereo, inlet);
    Factory::CreateAudioMixTrackRenderer(context, kRate, inlet, mBackend, heard, {}, through(AR::kPan_Stereo), kStereo,
                                         submix);
    Factory::CreateAudioTrackGroupRenderer(context, kRate, {track, submix}, {}, {}, kStereo, nullptr, mix);
    context->FinishBuild();

    AR::AudioBuffer buffer;
    buffer.Init(2, 4);
    mix->Prepare();
    mix->Render({}, buffer);
    mix->Finish();
    // This is 1 from the filter * 0.5 from the send * the half-power gain 0.707107. The ones of
    // the track itself do not show in this sum.
    for (const Samples& samples : SoundOf(buffer)) EXPECT_THAT(samples, IsNear(Samples(4, 0.353553f)));
}

TEST_F(SoundTests, AFilterIsAsLateBypassedAndAnEchoOutlastsTheSound)
{
    // Sends a single 1 as the very first sample through four blocks of 64 and notes where anything
    // but zero comes out. Frame 100 is sample 36 of the second block, so the delay has to be
    // carried across the edge of a block. Parameter 0 is the bypass.
    const auto findImpulse = [](const AR::IAudioFilterRef& inFilter, bool inIsBypassed) {
        const IComponentRef effect = ComponentFactory::CreateAudioFilterComponent(inFilter, kMono, kRate);
        SetStatic(effect->GetParam(0), inIsBypassed);
        Player player(effect, 64);
        std::map<int, float> found;
        for (int block = 0; block < 4; ++block) {
            Sound sound{Samples(64)};
            sound[0][0] = block == 0;
            sound = player.Play(sound);
            for (int i = 0; i < 64; ++i)
                if (sound[0][i] != 0) found[block * 64 + i] = sound[0][i];
        }
        return found;
    };
    using Found = std::map<int, float>;
    EXPECT_EQ(findImpulse(ORX::NewInstance<DelayFilter>(100), false), (Found{{100, 1}}));
    // A bypassed filter that delays must still delay, or the sound would slip in time when the
    // bypass is switched.
    EXPECT_EQ(findImpulse(ORX::NewInstance<DelayFilter>(100), true), (Found{{100, 1}}));
    EXPECT_EQ(findImpulse(ORX::NewInstance<EchoFilter>(100), false), (Found{{0, 1}, {100, 0.5f}}));
    EXPECT_EQ(findImpulse(ORX::NewInstance<EchoFilter>(100), true), (Found{{0, 1}}));
}

TEST_F(SoundTests, AnIsolatedRenderSkipsANeutralVolumeAndHasItsOwnPlugIn)
{
    const IComponentRef volume =
        ComponentFactory::CreateAudioFilterComponent(ORX::NewInstance<VolumeFilter>(), kMono, kRate);
    AR::IAudioProcessorRef renderer;
    // A volume that changes nothing is left out of an isolated render, and CreateRenderer says so
    // by its result. The live render below still takes it in.
    EXPECT_EQ(IAudioProcessorRef(volume)->CreateRenderer(MakeContext(1, true), renderer), AR::kResult_TakesNoPart);
    EXPECT_EQ(Player(volume, 1).Play({{0.5f}}), Sound{{0.5f}});
    SetStatic(volume->GetParam(1), 0.25f);
    EXPECT_EQ(Player(volume, 1, true).Play({{0.5f}}), Sound{{0.25f}});

    const IComponentRef delay =
        ComponentFactory::CreateAudioFilterComponent(ORX::NewInstance<DelayFilter>(1), kMono, kRate);
    // Both delay by one frame. With a shared plug-in the last block would bring out the isolated
    // 0.25 instead of the live 0.5.
    Player live(delay, 1), isolated(delay, 1, true);
    live.Play({{0.5f}});
    isolated.Play({{0.25f}});
    EXPECT_EQ(live.Play({{0.0f}}), Sound{{0.5f}});
}

TEST_F(SoundTests, AnIsolatedRenderNeitherHearsNorMovesTheDesk)
{
    const IComponentRef fader = Configured(AudioFader::Create(2.0f));
    const IComponentParamRef volume = fader->GetParam(0);
    IComponentParamPrivateRef(volume)->AddKeyframe(MakeKeyframe(0, 0.0f), false);
    IComponentParamPrivateRef(volume)->AddKeyframe(MakeKeyframe(0.1, 2.0f), false);
    IAudioComponentConfigRef(fader)->SetAutomationMode(kAutomationMode_Write);
    const Sound noise = Noise(1, 512);

    std::vector<Sound> undisturbed;
    {
        Player player(fader, 512, true);
        for (int block = 0; block < 12; ++block) undisturbed.push_back(player.Play(noise));
    }
    EXPECT_EQ(ControlOf<float>(volume), 1.0f);
    // A block lasts 10.67 ms, so the twelfth starts at 117 ms, after the curve has reached 2 at
    // 0.1 seconds.
    EXPECT_EQ(undisturbed.back()[0][7], 2 * noise[0][7]);

    Player player(fader, 512, true);
    for (const Sound& expected : undisturbed) {
        // Each round shifts the curve by 10 ms and switches mute on, yet the sound stays that of
        // the undisturbed run: the isolated render holds to the state it was created from.
        IComponentParamPrivateRef(volume)->OffsetKeyframes(TickTime(0.01));
        SetStatic(fader->GetParam(1), true);
        EXPECT_EQ(player.Play(noise), expected);
    }
    EXPECT_FALSE(AR::IRenderableAudioComponentParamRef(volume)->IsWritingAutomation());

    const IAudioMeterRef meter = Meter();
    Player(meter, 512, true).Play(noise);
    EXPECT_EQ(meter->GetMaxPeak(0), 0.0f);
}

TEST_F(SoundTests, ACurveThatNobodyKnowsKeepsTheLastGainAndIsReported)
{
    const IComponentRef fader = Configured(AudioFader::Create(2.0f));
    IComponentParamPrivateRef(fader->GetParam(0))
        ->AddKeyframe(MakeKeyframe(0, 0.5f, MF::kInterpolation_SpeedRamp), false);
    IComponentParamPrivateRef(fader->GetParam(0))->AddKeyframe(MakeKeyframe(1, 2.0f), false);
    Player player(fader, 1);
    // The renderer is created without complaint; the failure shows in the context's error. Both
    // blocks keep the 0.5 of the first keyframe, so the fallback lasts.
    for (int block = 0; block < 2; ++block) EXPECT_EQ(player.Play({{1.0f}}), Sound{{0.5f}});
    EXPECT_LT(player.GetError(), 0);
}

TEST_F(SoundTests, AMeterHoldsItsPeakForThreeSeconds)
{
    // Digital silence is tried beside a quiet sound, as a meter that skipped silent blocks would
    // not let its level or peak fall.
    for (const float quiet : {0.1f, 0.0f}) {
        const IAudioMeterRef meter = Meter();
        Player player(meter, 1024);
        player.Play({Samples(1024, -0.9f)});
        // At 2.9 seconds the level has long followed the quiet sound while the peak still shows
        // the 0.9 of the first block, taken from -0.9 without its sign. By 3.1 it has let go. The
        // maximum has no hold time and stays at 20 * log10(0.9) = -0.915 dB until Reset.
        player.PlayUntil(2.9, {Samples(1024, quiet)});
        EXPECT_EQ(meter->GetLevel(0), quiet);
        EXPECT_EQ(meter->GetPeak(0), 0.9f);
        player.PlayUntil(3.1, {Samples(1024, quiet)});
        EXPECT_EQ(meter->GetPeak(0), quiet);
        EXPECT_NEAR(meter->GetMaxPeakDB(0), -0.915f, 0.001f);
        EXPECT_EQ(meter->GetMaxPeak(1) + meter->GetPeak(16), 0.0f);

        meter->Reset();
        EXPECT_EQ(meter->GetMaxPeak(0), 0.0f);
        player.Play({Samples(1024, quiet)});
        EXPECT_EQ(meter->GetMaxPeak(0), quiet);
        meter->SetEnabled(false);
        player.Play({Samples(1024, 1.0f)});
        EXPECT_EQ(meter->GetMaxPeak(0), quiet);
    }
}

TEST_F(SoundTests, APeakDoesNotFlickerWhenSilenceBegins)
{
    const IAudioMeterRef meter = Meter();
    const AR::IAudioMeterSetterRef setter(meter);
    setter->Prepare(TickTime(0.05));
    for (int interval = 0; interval < 20; ++interval) {
        AR::AudioBuffer block;
        Fill(block, {Samples(480, interval == 0 ? 0.9f : 0.0f)});
        setter->ProcessBuffer(block);
        // With 50 ms of render-ahead and blocks of 10 ms, the first block shows up with the fifth,
        // index 4. From then on the silence behind it must not push its peak out.
        EXPECT_EQ(meter->GetPeak(0), interval < 4 ? 0.0f : 0.9f) << interval;
    }
}

TEST_F(SoundTests, AMeterShowsALevelWhenItIsHeard)
{
    // One-frame buffers make the count exact. 0.01 seconds are 480 frames at 48 kHz; a
    // render-ahead of 0.035 needs four intervals, since three would be too early, and 0.05 needs
    // five.
    const struct {
        kelmediatypes::FrameRate rate;
        double interval, renderAhead;
        int framesUntilShown;
    } kCases[] = {
        {kRate, 0.01, 0.0, 480},      {kRate, 0.01, 0.01, 480}, {kRate, 0.01, 0.035, 4 * 480},
        {kRate, 0.01, 0.05, 5 * 480}, {kRate, 0.0002, 0.0, 4},  {kelmediatypes::kFrameRate_Audio44100, 0.01, 0.0, 432},
    };
    for (const auto& each : kCases) {
        const IAudioMeterRef meter = Meter();
        IAudioComponentConfigRef(meter)->SetFrameRate(each.rate);
        meter->SetMeterInterval(TickTime(each.interval));
        const AR::IAudioMeterSetterRef setter(meter);
        setter->Prepare(TickTime(each.renderAhead));
        AR::AudioBuffer frame;
        Fill(frame, {{0.5f}});
        int count = 0;
        for (; meter->GetLevel(0) == 0 && count < 10000; ++count) setter->ProcessBuffer(frame);
        EXPECT_EQ(count, each.framesUntilShown);
    }

    const IAudioMeterRef meter = Meter();
    for (const double seconds : {0.0001, 3.0})
        EXPECT_THROW(meter->SetMeterInterval(TickTime(seconds)), eIllegalTimeValue);
    EXPECT_THROW(meter->SetPeakHoldTime(TickTime(0.1)), eIllegalTimeValue);
    // With an interval of 1 second, a hold of 0.9 would be shorter than one interval and is
    // refused, while an equal 1.0 is allowed.
    meter->SetMeterInterval(TickTime(1.0));
    EXPECT_THROW(meter->SetPeakHoldTime(TickTime(0.9)), eIllegalTimeValue);
    EXPECT_NO_THROW(meter->SetPeakHoldTime(TickTime(1.0)));
}

// Runs raw floats through sox, and keeps what it says.
struct Sox {
    Sound Run(const Sound& inSound, std::size_t inOutChannels, const std::string& inEffect)
    {
        const std::string path = ORX::NativePath(folder.GetPath()) + '/';
        {
            // Samples are interleaved, frame by frame, as sox expects raw data. The block around
            // the stream closes the file before sox opens it.
            std::ofstream in(path + "in", std::ios::binary);
            for (std::size_t i = 0; i < inSound[0].size(); ++i)
                for (const Samples& samples : inSound)
                    in.write(reinterpret_cast<const char*>(&samples[i]), sizeof(float));
        }
        // -D switches dither off, which would add noise to the comparison. The redirection keeps
        // the error stream, where stats prints its figures.
        const std::string command = "cd '" + path + "' && sox -D -t f32 -r 48000 -c " + std::to_string(inSound.size()) +
                                    " in -t f32 out " + inEffect + " 2> said";
        EXPECT_EQ(std::system(command.c_str()), 0);
        std::ifstream words(path + "said"), out(path + "out", std::ios::binary);
        std::getline(words, said, '\0');
        Sound sound(inOutChannels, Samples(inSound[0].size()));
        for (std::size_t i = 0; i < inSound[0].size(); ++i)
            for (Samples& samples : sound) out.read(reinterpret_cast<char*>(&samples[i]), sizeof(float));
        return sound;
    }

    const TemporaryFolder folder;
    std::string said;
};

TEST_F(SoundTests, AnotherProgramAgrees)
{
    if (std::system("command -v sox > /dev/null") != 0) GTEST_SKIP() << "sox is not installed";
    Sox sox;
    const Sound mono = Noise(1, 480), surround = Noise(6, 480);

    const IComponentRef fader = Configured(AudioFader::Create(2.0f));
    SetStatic(fader->GetParam(0), 1.7f);
    EXPECT_THAT(Player(fader, 480).Play(mono)[0], IsNear(sox.Run(mono, 1, "vol 1.7")[0]));

    const Sound ours = Pan(Panner(k51, kStereo), surround);
    // Inputs 1 and 2 carry no volume of their own; -m keeps sox from scaling them down by the
    // number of channels mixed.
    const Sound theirs =
        sox.Run(surround, 2, "remix -m 1,3v0.70710678,4v0.5,5v0.70710678 2,3v0.70710678,4v0.5,6v0.70710678");
    for (const int channel : {0, 1}) EXPECT_THAT(ours[channel], IsNear(theirs[channel]));

    const IAudioMeterRef meter = Meter();
    Player(meter, 480).Play({ours[0]});
    sox.Run({ours[0]}, 1, "stats");
    const std::string kLabel = "Pk lev dB";
    // stats prints two decimals, so its figure may be off by 0.005, which the 0.006 allows for.
    EXPECT_NEAR(meter->GetPeakDB(0), std::stof(sox.said.substr(sox.said.find(kLabel) + kLabel.size())), 0.006f);
}

// For the thread sanitizer. Without it, it still shows that no recording outlives its undo.
TEST_F(SoundTests, TheDeskIsWorkedWhileItPlays)
{
    const AudioComponentChainRef chain = Adopt(AudioComponentChain::Create(kMono, kRate));
    const IComponentRef fader = AudioFader::Create(2.0f);
    const IAudioMeterRef meter = Meter();
    chain->AppendComponentPrimitive(fader, false);
    chain->AppendComponentPrimitive(IComponentRef(meter), false);
    chain->SetAutomationMode(kAutomationMode_Touch);
    const IComponentParamRef volume = fader->GetParam(0);
    const IComponentParamEditorRef editor(volume);

    std::atomic<int> blockCount = 0;
    std::jthread playback([&](const std::stop_token& inStop) {
        while (!inStop.stop_requested()) {
            Player faded(fader, 512), metered(meter, 512);
            for (int block = 0; block < 200; ++block, ++blockCount) metered.Play(faded.Play({Samples(512, 0.25f)}));
        }
    });
    for (int round = 0; round < 100; ++round) {
        mDocument->ExecuteAction(editor->CreateAddKeyframeAction(MakeKeyframe(round % 3, 0.5f)));
        Write(chain);
        mDocument->Undo();
        MoveControl(volume, float(round % 8) / 4);
        MoveControl(fader->GetParam(1), round % 2 == 0);
        // Waits for three more blocks, so that the moves are played before the flush.
        for (const int until = blockCount + 3; blockCount < until;) std::this_thread::yield();
        editor->FlushAutomation(kTime_Min, kTime_Max);
        MF::IControlRef(volume)->CommitControlValue();
        // The input is 0.25 and the slider goes up to 2, so no level can be above 0.5.
        EXPECT_LE(meter->GetLevel(0), 0.5f);
        if (round % 10 == 0) meter->Reset();

        const ICompoundActionRef recording = CreateCompoundAction();
        editor->WriteAutomation(recording, kTime_Min, kTime_Max);
        mDocument->ExecuteAction(IActionRef(recording));
        // With this Undo and the one above, a round leaves no edit in place, so the curve has to
        // be empty at the end.
        mDocument->Undo();
        ORX::Messaging::DeliverPosted();
    }
    // The last render must have ended before the check, as a parameter in an open render does not
    // report being without keyframes.
    playback.request_stop();
    playback.join();
    EXPECT_TRUE(volume->HasNoKeyframes());
}

} // namespace
} // namespace BE::Test
