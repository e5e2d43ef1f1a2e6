/*
 * Builds small render graphs with the factory and listens to them. Sources compute their samples
 * from the frame number, so each expected value can be worked out by hand. The fixture wraps the
 * stages from clip through track to mix, and Hear pulls blocks out of the last one by calling
 * Render with a time. Graphs share the fixture's context, which also collects errors, and their
 * tracks share one mute switch. The waveform test at the end works without the fixture and needs
 * Initialize and Shutdown around the queue.
 */
#include <cmath>
#include <future>
#include <gtest/gtest.h>
#include <numbers>
#include <numeric>

#include "AR/AudioRenderer.h"
#include "AR/AudioRendererFactory.h"
#include "AR/AudioWaveform.h"

namespace {

using namespace AR;
using namespace kelmediatypes;
using Factory = AudioRendererFactory;
using ORX::SInt64;
using ORX::UInt32;
using Sound = std::function<double(double inFrame)>;

constexpr FrameRate kRate = kFrameRate_Audio48000;
constexpr auto kMono = MF::kAudioChannelType_Mono, kStereo = MF::kAudioChannelType_Stereo;
constexpr TickTime At(SInt64 inFrame) { return {inFrame, kRate}; }

// Takes a frame position that may lie between two frames, so the same function serves as source
// and as the exact answer for a retimed clip.
Sound Sine(double inHertz, const FrameRate& inRate = kRate)
{
    return [=](double n) { return std::sin(2 * std::numbers::pi * inHertz * n / inRate.GetValue()); };
}
double Count(double n) { return n; }

// Each further channel is 1000 higher.
class Source final : public IBufferedAudioSource {
    ORX_OBJECT(Source, IBufferedAudioSource)
public:
    explicit Source(Sound inSound, ORX::Result inResult = 0) : mSound(std::move(inSound)), mResult(inResult) {}
    // Fills the buffer even when it reports a failure. If a failed read is heard as silence, the
    // renderer has dropped the samples.
    ORX::Result Read(SInt64 inFirst, AudioBuffer& outBuffer) override
    {
        for (UInt32 channel = 0; channel < outBuffer.GetChannelCount(); ++channel)
            for (UInt32 i = 0; i < outBuffer.GetFrameCount(); ++i)
                outBuffer.GetChannel(channel)[i] = float(mSound(double(inFirst + i)) + 1000 * channel);
        return mResult;
    }

private:
    const Sound mSound;
    const ORX::Result mResult;
};

// Has one value, and writes down what is asked of it.
class Param final : public IRenderableAudioComponentParam {
    ORX_OBJECT(Param, IRenderableAudioComponentParam)
public:
    // The copy is a new Param with a log of its own, so the log of the original shows just what
    // was done to the original.
    void CloneForRender(IRenderableAudioComponentParamRef& outParam, bool) override
    {
        log += "copy ";
        outParam = ORX::NewInstance<Param>();
    }
    void PrepareRender(UInt32, const FrameRate&, bool) override { log += "prepare "; }
    void GetRenderKeyframe(const TickTime& inTime, MF::KeyframeCacheBase*, MF::KeyframeBase* outKeyframe) override
    {
        // Written before the check below can throw, so a failed request is in the log too.
        log += std::to_string(inTime.ToFrame64(kRate)) + ' ';
        KEL_REQUIRE(!isBroken);
        // The keyframe handed in must hold a float, since the cast checks nothing.
        static_cast<MF::Keyframe<float>*>(outKeyframe)->SetValue(0.5f);
    }
    // No change is ever announced, yet the value is asked for once per block, as the log in the
    // test of live parameters shows.
    void GetNextChangeTime(TickTime& outTime, const TickTime&, MF::KeyframeCacheBase*) override { outTime = kTime_Max; }
    bool IsWritingAutomation() override { return false; }
    void SetCurrentValueObject(const ORX::ObjectPtr<MF::ParamValueBase>&, bool) override {}
    void EndRender() override { log += "end"; }

    std::string log;
    bool isBroken = false;
};

class RenderGraph : public testing::Test {
protected:
    RenderGraph()
    {
        Factory::CreateAudioRenderContext(64, true, false, {}, {}, 0, {}, {}, {}, false, false, false, false, mContext);
    }

    // Puts the context in front of the arguments and the result behind them, as the factory
    // functions want it. A bare pair of braces cannot be deduced for the pack, so callers spell
    // out types such as AudioProcessors(). A negative result fails the test but does not stop it.
    template <class Create, class... Args>
    IAudioGeneratorRef Make(Create inCreate, const Args&... inArgs) const
    {
        IAudioGeneratorRef generator;
        EXPECT_GE(inCreate(mContext, inArgs..., generator), 0);
        return generator;
    }
    IAudioGeneratorRef Play(const Sound& inSound, const FrameRate& inRate = kRate, double inSpeed = 1) const
    {
        return Make(Factory::CreateAudioSourceRenderer, inRate, ORX::NewInstance<Source>(inSound), kMono, kAllChannels,
                    inSpeed, nullptr);
    }
    IAudioGeneratorRef Retime(const IAudioGeneratorRef& inClip, const MF::ITimeTransformRef& inTransform,
                              bool inKeepsPitch = false) const
    {
        return Make(Factory::CreateTimeAlteredAudioClipTrackItemRenderer, kRate, inClip, AudioProcessors(), 1.0, false,
                    inKeepsPitch, inTransform, kTime_Zero, kTime_Zero, 1.0, kTime_Zero, kTime_Zero);
    }
    static MF::ITimeTransformRef Speed(double inSpeed)
    {
        // Time 0 is mapped to source frame 5000. That leaves room for clips that run backwards: at
        // speed -7.5 the first 600 frames still read positions above 400.
        return MF::CreateTimeTransform(At(5000), inSpeed, kTime_Min, kTime_Max);
    }

    // The item covers frames 0 to 1000, with silence before and after it, so the list spans all
    // time without a gap. An item may ignore Place, as Recorder does.
    IAudioGeneratorRef Track(const IAudioGeneratorRef& inItem, const AudioProcessors& inProcessors = {},
                             MF::AudioChannelType inLayout = kMono) const
    {
        const IAudioTrackRenderableItemRef item(inItem);
        item->Place(At(0), At(1000), At(0), kRate);
        IAudioPanProcessorRef panner;
        Factory::CreateAudioPanProcessorRenderer(mContext, kRate, kPan_Mono, {}, panner);
        const std::vector items{CreateSilentAudioTrackRenderableItem(kTime_Min, At(0), kRate), item,
                                CreateSilentAudioTrackRenderableItem(At(1000), kTime_Max, kRate)};
        return Make(Factory::CreateAudioClipTrackRenderer, kRate, items, nullptr, mMutedBySolo, inProcessors, panner,
                    inLayout);
    }
    IAudioGeneratorRef Mix(const IAudioGeneratorRef& inTrack) const
    {
        // The owner is the key under which CreateAudioTrackGroupRendererViaCloning later finds
        // this mix.
        return Make(Factory::CreateAudioTrackGroupRenderer, kRate, AudioGenerators{inTrack},
                    std::vector<std::vector<DelayDependency>>(), std::vector<TickTime>(), kMono, mOwner);
    }
    IAudioProcessorRef Fader(const IRenderableAudioComponentParamRef& inVolume) const
    {
        IAudioProcessorRef fader;
        Factory::CreateAudioFaderRenderer(mContext, kRate, {inVolume}, fader);
        return fader;
    }

    using Samples = std::vector<float>;
    // Renders block after block and returns one channel. The last block is shortened: 100 frames
    // in blocks of 64 are asked for as 64 and 36.
    static Samples Hear(const IAudioGeneratorRef& inGenerator, SInt64 inFirst, SInt64 inCount, UInt32 inBlock = 64,
                        UInt32 inChannel = 0)
    {
        Samples samples;
        AudioBuffer block;
        // Has two channels even for mono, so that a test can ask for the second one and see that
        // it stays empty.
        block.Init(2, inBlock);
        for (SInt64 done = 0; done < inCount; done += inBlock) {
            block.SetFrameCount(UInt32(std::min<SInt64>(inBlock, inCount - done)));
            inGenerator->Render(At(inFirst + done), block);
            samples.insert(samples.end(), block.GetChannel(inChannel),
                           block.GetChannel(inChannel) + block.GetFrameCount());
        }
        return samples;
    }

    IAudioRenderContextRef mContext;
    // Read while rendering, so a test can mute a finished track by writing to it.
    const SharedValue mMutedBySolo = std::make_shared<ORX::AtomicValue>(0);
    const ORX::ORXUnknownRef mOwner = ORX::NewInstance<Param>();
};

// A clip that gets steadily faster.
class SpeedCurve final : public MF::ITimeTransform {
    ORX_OBJECT(SpeedCurve, MF::ITimeTransform)
public:
    // The speed is the slope 1/2 + n / 4000, thus one half at frame 0 and about 0.97 at frame
    // 1900.
    static double Map(double n) { return n / 2 + n * n / 8000; }
    // Of all methods only this one follows the curve. The others give constants or hand the time
    // back.
    TickTime MapTime(const TickTime& inTime, bool) override { return At(1) * Map(inTime / At(1)); }
    TickTime GetLowerBound(const TickTime&) override { return kTime_Min; }
    TickTime GetUpperBound(const TickTime&) override { return kTime_Max; }
    TickTime UnmapTime(const TickTime& inTime, bool) override { return inTime; }
    double GetSpeedAtTime(const TickTime&) override { return 1; }
};

// Each case names the source position that output frame n should show, and the heard samples are
// compared with the exact sine there. Listening starts at -100 to cover times before zero.
TEST_F(RenderGraph, ASineStaysPureAndInPhaseAtAnySpeedAndRate)
{
    // 10 to the power of -90 / 20 is about 3.2e-5, for a tone of amplitude 1.
    constexpr double kMinus90dB = 3.2e-5;
    const Sound sine = Sine(1000);
    const FrameRate other = kFrameRate_Audio44100;
    const IAudioGeneratorRef placed = Play(Sine(1000, other), other);
    // The source runs at 44100 but is placed at 48000. A 1000 Hz tone stays one in either rate, so
    // the position is simply the frame number.
    IAudioTrackRenderableItemRef(placed)->Place({}, At(9000), {}, kRate);
    const struct {
        const char* name;
        IAudioGeneratorRef generator;
        Sound position;
        double tolerance = kMinus90dB;
    } cases[] = {
        {"twice", Retime(Play(sine), Speed(2)), [](double n) { return 5000 + 2 * n; }},
        {"half", Retime(Play(sine), Speed(0.5)), [](double n) { return 5000 + n / 2; }},
        {"odd", Retime(Play(sine), Speed(1.37)), [](double n) { return 5000 + 1.37 * n; }},
        {"backwards", Retime(Play(sine), Speed(-1)), [](double n) { return 4999 - n; }, 1e-7},
        {"fast backwards", Retime(Play(sine), Speed(-7.5)), [](double n) { return 4999 - 7.5 * n; }},
        {"a curve", Retime(Play(sine), ORX::NewInstance<SpeedCurve>()), SpeedCurve::Map, 0.005},
        {"a faster source", Play(sine, kRate, 1.37), [](double n) { return 1.37 * n; }},
        {"a content",
         Make(Factory::CreateAudioContentRenderer, other, kRate, Play(Sine(1000, other), other), false, kTime_Invalid,
              kTime_Invalid, nullptr),
         Count},
        {"placed at another rate", placed, Count},
    };
    for (const auto& [name, generator, position, tolerance] : cases) {
        const Samples heard = Hear(generator, -100, 2000);
        double worst = 0;
        for (std::size_t i = 0; i < heard.size(); ++i)
            worst = std::max(worst, std::abs(heard[i] - sine(position(double(i) - 100))));
        EXPECT_LT(worst, tolerance) << name;
        // A jump to frame 333 in blocks of 7 must give the very same samples as the long run,
        // where that frame is at index 333 + 100 = 433.
        EXPECT_EQ(Hear(generator, 333, 50, 7), Samples(heard.begin() + 433, heard.begin() + 483)) << name;
    }
}

// Changes the speed while the pitch stays, and looks at three things: the number of periods, the
// evenness of the level, and whether a jump into the middle gives the same samples as playing up
// to it.
TEST_F(RenderGraph, KeptPitchKeepsTheLevelAndSurvivesASeek)
{
    // 480 frames last 10 ms, one whole period of the lowest tone, so the power of a window does
    // not depend on where in the period it starts. The window must divide the total, here 288000 /
    // 480 = 600, or the loop below would step past the end.
    constexpr SInt64 kSeconds = 6, kWindow = 480;
    for (const double speed : {25.0 / 24, 2.0, 0.5, -1.37})
        for (const double hertz : {100.0, 440.0, 1000.0, 5000.0}) {
            const IAudioGeneratorRef item = Retime(Play(Sine(hertz)), Speed(speed), true);
            const Samples heard = Hear(item, 0, kSeconds * 48000, 1000);
            double periods = 0, quietest = 1, loudest = 0;
            // Counts the upward crossings of zero, one per period. 100 Hz has 600 of them in six
            // seconds, so the tolerance of 0.002 allows about one to be missed at the ends.
            for (std::size_t i = 1; i < heard.size(); ++i) periods += heard[i - 1] < 0 && heard[i] >= 0;
            for (auto window = heard.begin(); window != heard.end(); window += kWindow) {
                const double power = std::inner_product(window, window + kWindow, window, 0.0) / kWindow;
                quietest = std::min(quietest, power);
                loudest = std::max(loudest, power);
            }
            EXPECT_NEAR(periods / kSeconds / hertz, 1, 0.002) << hertz << " Hz at " << speed;
            // Half a decibel is a ratio of about 1.12 between the loudest and the quietest window,
            // which catches dips where pieces of sound are joined.
            EXPECT_LT(10 * std::log10(loudest / quietest), 0.5) << hertz << " Hz at " << speed;
            EXPECT_EQ(Hear(item, 140000, 100), Samples(heard.begin() + 140000, heard.begin() + 140100)) << speed;
        }
}

TEST_F(RenderGraph, ContentsAndClipsChooseTheirFramesAndChannels)
{
    const auto stereo = [&](ORX::SInt32 inChannel) {
        return Make(Factory::CreateAudioSourceRenderer, kRate, ORX::NewInstance<Source>(Count), kStereo, inChannel, 1.0,
                    nullptr);
    };
    // Frame 5 of channel 1 is 5 + 1000. One chosen channel comes out as the first, and the second
    // stays silent even though the source is stereo.
    EXPECT_EQ(Hear(stereo(1), 5, 1), Samples{1005});
    EXPECT_EQ(Hear(stereo(1), 5, 1, 64, 1), Samples{0});

    const auto bounded =
        Make(Factory::CreateAudioContentRenderer, kRate, kRate, Play(Count), true, At(10), At(12), nullptr);
    // The content starts at source frame 10 and ends before 12: output frames 0 and 1 give 10 and
    // 11, with silence on both sides.
    EXPECT_EQ(Hear(bounded, -1, 4), (Samples{0, 10, 11, 0}));

    // Each pair is an output channel and the source channel it takes. With the offset of 100 and
    // the gain of 0.5, frame -2 reads source frame 98, so output 0 is (98 + 1000) / 2 = 549.
    const AudioGeneratorMap channels{{stereo(kAllChannels), {{0, 1}}}, {Play(Count), {{1, 5}}}};
    const auto clip = Make(Factory::CreateAudioClipRenderer, kRate, channels, kStereo, At(100), 0.5f);
    EXPECT_EQ(Hear(clip, -2, 1), Samples{549});
    EXPECT_EQ(Hear(clip, -2, 1, 64, 1), Samples{49}); // a channel that is not there reads the first

    const IAudioGeneratorRef file = Play(Count);
    IAudioItemOffsetRef(file)->SetOffset(At(-30));
    // The offset of -30 makes track frame 70 read source frame 100. A mono sound in the middle of
    // a stereo track has the gain 0.7071 on either side.
    EXPECT_NEAR(Hear(Track(file, {}, kStereo), 70, 1, 64, 1)[0], 70.71, 0.01); // mono stands in the middle
}

// The track is built once, and the camera and the mute are changed between two calls of Hear. A
// camera number below zero or past the last camera gives silence.
TEST_F(RenderGraph, CamerasAndSoloSwitchAtTheNextBlock)
{
    const SharedValue selected = std::make_shared<ORX::AtomicValue>(0);
    const AudioGenerators cameras{Play(Count), Play([](double n) { return -n; })};
    const auto track = Track(Make(Factory::CreateAudioContentMulticamRenderer, kRate, kRate, cameras, selected, false,
                                  kTime_Zero, kTime_Zero));
    for (const auto& [camera, isMuted, sample] :
         {std::tuple(0, 0, 7.0f), {1, 0, -7.0f}, {1, 1, 0.0f}, {2, 0, 0.0f}, {-1, 0, 0.0f}}) {
        *selected = camera;
        *mMutedBySolo = isMuted;
        EXPECT_EQ(Hear(track, 7, 1), Samples{sample});
    }
}

// Covers a parameter that throws, a source that fails, and arguments from which no renderer can be
// made.
TEST_F(RenderGraph, WhatCannotBeReadIsNoted)
{
    const auto volume = ORX::NewInstance<Param>();
    const auto track = Track(Play(Count), {Fader(volume)});
    // Lets the fader read its volume once while that still works. The next block then falls back
    // on this value: 64 * 0.5 = 32.
    Hear(track, 0, 64);
    volume->isBroken = true;
    EXPECT_EQ(Hear(track, 64, 1), Samples{32});
    EXPECT_EQ(mContext->GetError(), ORX::kResult_Failure);

    // Replaces the context, because the old one already holds an error and the first error noted
    // is the one that stays.
    Factory::CreateAudioRenderContext(64, true, false, {}, {}, 0, {}, {}, {}, true, false, false, false, mContext);
    const auto lost = ORX::NewInstance<Source>(Count, ORX::kResult_FileNotFound);
    EXPECT_EQ(Hear(Make(Factory::CreateAudioSourceRenderer, kRate, lost, kMono, kAllChannels, 1.0, nullptr), 5, 1),
              Samples{0});
    // A later error must not displace the one from the failed read.
    mContext->NoteError(ORX::kResult_Failure);
    EXPECT_EQ(mContext->GetError(), ORX::kResult_FileNotFound);

    IAudioGeneratorRef none;
    for (const auto& [rate, layout, speed] : {std::tuple(kFrameRate_Zero, kMono, 1.0),
                                              {kRate, MF::AudioChannelType(9), 1.0},
                                              {kRate, kMono, 0.0},
                                              {kRate, kMono, NAN}})
        EXPECT_EQ(Factory::CreateAudioSourceRenderer(mContext, rate, lost, layout, kAllChannels, speed, {}, none),
                  ORX::kResult_Failure);
}

// The first fader to use a parameter gets the parameter itself, and a mix that contains it cannot
// be cloned. The second fader gets a copy, which makes its mix one that can. After FinishBuild
// cloning is over.
TEST_F(RenderGraph, ALiveParameterServesOneRendererAndOnlyCopiesAreCloned)
{
    const auto volume = ORX::NewInstance<Param>();
    IAudioGeneratorRef clone;
    const auto live = Mix(Track(Play(Count), {Fader(volume)}));
    EXPECT_LT(Factory::CreateAudioTrackGroupRendererViaCloning(mContext, kRate, mOwner, clone), 0);
    const auto copy = Mix(Track(Play(Count), {Fader(volume)}));
    ASSERT_GE(Factory::CreateAudioTrackGroupRendererViaCloning(mContext, kRate, mOwner, clone), 0);
    mContext->FinishBuild();
    IAudioGeneratorRef late;
    EXPECT_LT(Factory::CreateAudioTrackGroupRendererViaCloning(mContext, kRate, mOwner, late), 0);

    // Prepare comes before the first block and Finish after the last. The last of 192 frames from
    // 10 on is 201, and half of that is 100.5.
    for (const IAudioGeneratorRef& mix : {live, copy, clone}) {
        mix->Prepare();
        EXPECT_EQ(Hear(mix, 10, 192).back(), 100.5f);
        mix->Finish();
    }
    // Only the live mix prepares, asks and ends this parameter, once per block of 64 frames. The
    // other two mixes work on copies, which write to their own logs.
    EXPECT_EQ(volume->log, "copy prepare 10 74 138 end");
}

// Stands in for a recording that lies at frames 100 to 200 whatever Place says, and notes the
// start and length of each block asked of it.
class Recorder final : public IAudioGenerator, public IAudioTrackRenderableItem, public IAudioRecordCompletion {
    ORX_OBJECT(Recorder, IAudioGenerator, IAudioTrackRenderableItem, IAudioRecordCompletion)
public:
    IAudioGeneratorRef CloneGenerator() override { return {}; }
    bool IsSilent() override { return false; }
    void Prepare() override {}
    void Finish() override {}
    void Render(const TickTime& inTime, AudioBuffer& outBuffer) override
    {
        blocks.emplace_back(inTime.ToFrame64(kRate), outBuffer.GetFrameCount());
    }
    void Place(const TickTime&, const TickTime&, const TickTime&, const FrameRate&) override {}
    TickTime GetStart() override { return At(100); }
    TickTime GetEnd() override { return At(200); }
    TickTime GetOrigin() override { return {}; }
    UInt32 GetFrameCount() override { return 100; }
    // Adds one empty record, enough for the test to see that the call came through the mix and the
    // track.
    void Complete(std::vector<IAudioRecordRef>& ioRecords) override { ioRecords.emplace_back(); }

    std::vector<std::pair<SInt64, UInt32>> blocks;
};

class SlowEffect final : public IAudioProcessor {
    ORX_OBJECT(SlowEffect, IAudioProcessor)
public:
    void Prepare() override {}
    void Process(const TickTime&, AudioBuffer&) override {}
    // A delay for which a track might read its items ahead, and which must not be applied to a
    // recording.
    UInt32 GetDelay() override { return 50; }
    void Reset() override {}
    void Finish() override {}
};

TEST_F(RenderGraph, ARecordingIsNeverAskedAheadOfTime)
{
    const auto recorder = ORX::NewInstance<Recorder>();
    const auto mix = Mix(Track(recorder, {ORX::NewInstance<SlowEffect>()}));
    Hear(mix, 0, 256);
    // Heard in blocks of 64, the recording is asked for its own part of each: 100 to 127, 128 to
    // 191 and 192 to 199, together 100 frames. Read 50 frames ahead, the block at 0 would already
    // have reached it.
    EXPECT_EQ(recorder->blocks, (decltype(recorder->blocks){{100, 28}, {128, 64}, {192, 8}}));
    std::vector<IAudioRecordRef> records;
    IAudioRecordCompletionRef(mix)->Complete(records);
    EXPECT_EQ(records.size(), 1u);
}

// Is not ready until its sound has been fetched, or throws.
class Waveforms final : public IAudioWaveformGenerator,
                        public IAsyncAudioSource,
                        public IAudioWaveformWaitableGateHolder {
    ORX_OBJECT(Waveforms, IAudioWaveformGenerator, IAsyncAudioSource, IAudioWaveformWaitableGateHolder)
public:
    Waveforms(bool inThrows, ORX::Result inFetched) : mThrows(inThrows), mFetched(inFetched) {}
    // The object is generator and gate holder of its own request, so the calls of a request all
    // come back here. It needs a counted reference to the object, which is why the tests create it
    // with NewInstance.
    ORX::IThreadedQueueRequestRef CreateRequest()
    {
        return AudioWaveformRequest::CreateAudioWaveformRequest(this, {}, At(1), 4, buffer, this);
    }

    void CreateWaveformBuffer(IAudioWaveformBufferRef&, ORX::UInt64, ORX::UInt64) override {}
    void RequestWaveform(const TickTime&, const TickTime&, const IAudioWaveformBufferRef&) override {}
    void RequestWaveform(const TickTime&, const TickTime&, const IAudioWaveformBufferRef&,
                         const IAudioWaveformWaitableGateHolderRef&) override
    {}
    void Reserved() override {}
    ORX::Result GenerateWaveform(const TickTime&, const TickTime&, ORX::UInt64 inEntryCount,
                                 const IAudioWaveformBufferRef& inBuffer, bool,
                                 const IAudioWaveformWaitableGateHolderRef& inGate, TickTime&) override
    {
        // Throws before the gate is touched, so opening it is then up to the request.
        KEL_REQUIRE(!mThrows);
        if (!mIsFetched) {
            // Starts the fetch and hands over a fresh request to be notified when it is done. On
            // success that one comes back to this method, finds the sound fetched and fills the
            // buffer.
            AudioPrefetch::PrefetchAudio(this, {}, 1, false, IAudioPrefetchNotifyRef(CreateRequest()));
            return kResult_WaveformNotReady;
        }
        inBuffer->SetFilledCount(inEntryCount);
        inGate->Open();
        return 0;
    }
    ORX::Result Prefetch(const TickTime&, ORX::UInt64) override
    {
        // Set before returning, so that the request notified afterwards sees it. After a failure
        // it stays false.
        mIsFetched = ORX::ResultSucceeded(mFetched);
        return mFetched;
    }
    // A promise takes its value once, so opening the gate twice would throw.
    void Open() override { opened.set_value(); }

    const IAudioWaveformBufferRef buffer = AudioWaveformQueue::CreateAudioWaveformBuffer();
    std::promise<void> opened;

private:
    const bool mThrows;
    const ORX::Result mFetched;
    bool mIsFetched = false;
};

// A caller waiting for a waveform must be let go in each case: when the generator throws, when the
// fetch fails and when it succeeds. The buffer then tells which it was, as it is either abandoned
// or has samples.
TEST(WaveformRequest, OpensItsGateWhetherItsSoundCanBeFetchedOrNot)
{
    Initialize();
    for (const auto& [throws, fetched] : {std::pair{true, 0}, {false, ORX::kResult_Failure}, {false, 0}}) {
        const bool isAbandoned = throws || !ORX::ResultSucceeded(fetched);
        const auto waveforms = ORX::NewInstance<Waveforms>(throws, fetched);
        const std::future opened = waveforms->opened.get_future();
        AudioWaveformQueue::GetQueue()->QueueRequest(waveforms->CreateRequest());
        // Waits without a limit, so a gate that stays shut shows as a test that hangs. Only after
        // it may the buffer be looked at, since another thread works on it until then.
        opened.wait();
        EXPECT_EQ(waveforms->buffer->IsAbandoned(), isAbandoned);
        EXPECT_EQ(waveforms->buffer->HasSamples(), !isAbandoned);
    }
    Shutdown();

    const auto late = ORX::NewInstance<Waveforms>(false, 0);
    // Runs on this thread after the shutdown, when nothing can be fetched any more. The request
    // has to give up its buffer and not leave it pending.
    late->CreateRequest()->Process();
    EXPECT_TRUE(late->buffer->IsAbandoned());
}

} // namespace
