#include <fstream>
#include <gtest/gtest.h>
#include <random>

#include "BE/Backend.h"
#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/ClassIDs.h"
#include "BE/Project/IProject.h"
#include "BE/Project/IProjectSettings.h"
#include "BE/Sequence/ISequencePrivate.h"
#include "Core/PostProcessContext.h"
#include "ORX/ClassFactory.h"
#include "Sequence/Audio/Mixes.h"
#include "Sequence/Audio/Overlay.h"
#include "Sequence/AudioClipTrackItem.h"
#include "Sequence/AudioTrackGroup.h"
#include "Support/AudioEffects.h"
#include "Support/Documents.h"
#include "Support/LoadSupport.h"
#include "Support/RandomRuns.h"
#include "Support/TemporaryFolder.h"

namespace {

using namespace BE;
using namespace BE::Test;
using kelmediatypes::TickTime;

class MixTest : public testing::Test {
protected:
    ISequenceRef Reload(const ORX::ORXUnknownRef& inRead)
    {
        struct Host : HostLoadSupport {
            AR::IAudioFilterRef CreateAudioFilter(const ORX::ImmutableString& inName, MF::AudioChannelType,
                                                  const kelmediatypes::FrameRate&) override
            {
                return ORX::NewInstance<VolumeFilter>(inName.c_str());
            }
        };
        const auto host = ORX::NewInstance<Host>();
        host->sourceFactory = mStudio.sourceFactory;
        mProject = GetBackend()->CreateProject(
            u"Mix", IProjectSettingsRef(ORX::CreateClassInstanceRef(kProjectSettingsClassID)));
        mStudio.document->Add(INodePrivateRef(inRead)); // or it would not hear of its media coming online
        PostProcessContext context(nullptr, mProject);
        ISequencePrivateRef(inRead)->PostLoadWithSupport(host, context);
        return ISequenceRef(inRead);
    }

    Studio mStudio;
    IProjectRef mProject;
};

TEST_F(MixTest, SoundsLikeThePlainReference)
{
    std::vector<ClipPlan> mutedMiddle = kThreeClips;
    mutedMiddle[1].isMuted = true;
    const std::vector<SendPlan> sends = {{0, true, 0.5f}, {1, false, 0.25f}, {0, false, 1.0f}};
    const struct {
        const char* name;
        double tolerance;
        MixPlan plan;
    } cases[] = {
        {"nothing", kExactly, {}},
        {"gaps, gain and mute",
         kExactly,
         {{{.clips = {{7, 100, 0, Noise(1)},
                      {130, 131, 5, Noise(2), nullptr, 0.5f},
                      {131, 900, 47231, Noise(3), nullptr, 2}},
            .volume = 0.5f},
           {.clips = mutedMiddle},
           Playing(4, {.isMuted = true})}}},
        {"backwards", kExactly, {{{.clips = {{.start = 3, .end = 1100, .sound = Noise(1), .isBackwards = true}}}}}},
        {"fades",
         kNearly,
         {.tracks = {{.clips = {{.start = 77, .end = 1100, .in = 200, .sound = Noise(1), .volume = kSwell}},
                      .volume = kSwell,
                      .pan = {kSwell}}},
          .master = {.volume = {{0, 1.0f}, {1200, 0.0f}}}}},
        {"transitions",
         kNearly,
         {{{.clips = kThreeClips, .transitions = {{0, 0, 100}, {300, 400, 450}, {1111, 1200, 1200}}}}}},
        {"a transition over a whole clip", kNearly, {{{.clips = kThreeClips, .transitions = {{400, 800, 800}}}}}},
        {"a transition out of a muted clip", kNearly, {{{.clips = mutedMiddle, .transitions = {{400, 800, 900}}}}}},
        {"sends and submixes",
         kExactly,
         {{Playing(1, {.volume = 0.5f, .sends = sends}), Playing(2, {.output = 1})},
          {{.volume = 0.25f, .isMuted = true}, {.volume = 2.0f, .output = 0}}}},
        {"solo",
         kExactly,
         {{Playing(1, {.sends = sends}), Playing(2, {.sends = sends, .isSolo = true})}, {{}, {.isSolo = true}}}},
        {"all at once", kNearly, kRichMix},
    };
    for (const auto& [name, tolerance, plan] : cases)
        EXPECT_TRUE(AreAlike(mStudio.Hear(mStudio.Build(plan), 0, kLength), Reference(plan), tolerance)) << name;
}

TEST_F(MixTest, PansFromEveryLayoutToEveryOther)
{
    for (const auto from : {kAudioChannelType_Mono, kAudioChannelType_Stereo, kAudioChannelType_51})
        for (const auto to :
             {kAudioChannelType_Mono, kAudioChannelType_Stereo, kAudioChannelType_51, kAudioChannelType_16}) {
            const MixPlan plan{
                .tracks = {Playing(1, {.layout = from, .pan = {kSwell, {{0, 1.0f}, {900, 0.0f}}, 0.75f}})},
                .master = {.layout = to}};
            EXPECT_TRUE(AreAlike(mStudio.Hear(mStudio.Build(plan), 0, kLength), Reference(plan), kNearly))
                << from << " to " << to;
        }
}

class RandomMix {
public:
    explicit RandomMix(UInt32 inSeed) : mRandom(inSeed) {}

    MixPlan Make()
    {
        MixPlan mix;
        const int submixes = int(Pick(0, 2));
        for (int index = 0; index < submixes; ++index) mix.submixes.push_back(MakeStrip(index + 1, submixes));
        for (SInt64 count = Pick(1, 3); count > 0; --count) AddItems(mix.tracks.emplace_back(MakeStrip(0, submixes)));
        return mix;
    }

private:
    SInt64 Pick(SInt64 inLeast, SInt64 inMost) { return inLeast + SInt64(mRandom() % UInt32(inMost - inLeast + 1)); }
    Curve PickCurve()
    {
        return Pick(0, 1) ? Curve(float(Pick(0, 4)) / 4) : Curve{{Pick(0, 500), 1.0f}, {Pick(600, 1200), 0.25f}};
    }

    TrackPlan MakeStrip(int inFirstTarget, int inSubmixes)
    {
        const auto pickTarget = [&] {
            const int target = int(Pick(inFirstTarget, inSubmixes));
            return target == inSubmixes ? kToMaster : target;
        };
        TrackPlan track{MF::AudioChannelType(Pick(0, 2)),
                        {},
                        {},
                        PickCurve(),
                        {PickCurve()},
                        {},
                        pickTarget(),
                        !Pick(0, 7),
                        !Pick(0, 7)};
        for (SInt64 count = Pick(0, 2); count > 0; --count) track.sends.push_back({pickTarget(), !Pick(0, 1), 0.5f});
        return track;
    }

    void AddItems(TrackPlan& ioTrack)
    {
        std::vector<ClipPlan>& clips = ioTrack.clips;
        for (SInt64 start = Pick(0, 1) * 70; start < kLength; start = clips.back().end + !Pick(0, 2) * Pick(1, 90)) {
            clips.push_back({start,
                             start + Pick(1, 300),
                             Pick(0, 400),
                             Noise(UInt32(mRandom())),
                             nullptr,
                             0.5f,
                             {},
                             !Pick(0, 4),
                             !Pick(0, 4)});
            if (!Pick(0, 2)) clips.back().volume = PickCurve();
        }

        SInt64 free = 0;
        const auto cover = [&](SInt64 inFrom, SInt64 inCut, SInt64 inTo) { // often as far as there is room
            const SInt64 start = Pick(0, 1) ? std::max(free, inFrom) : Pick(std::max(free, inFrom), inCut);
            const SInt64 end = Pick(0, 1) ? inTo : Pick(inCut, inTo);
            if (start == end || !Pick(0, 2)) return;
            ioTrack.transitions.push_back({start, inCut, end});
            free = end;
        };
        for (auto clip = clips.begin(); clip != clips.end(); ++clip) {
            if (clip == clips.begin() || clip[-1].end != clip->start) cover(clip->start, clip->start, clip->end);
            cover(clip->start, clip->end,
                  clip + 1 != clips.end() && clip[1].start == clip->end ? clip[1].end : clip->end);
        }
    }

    std::mt19937 mRandom;
};

TEST_F(MixTest, RandomSequencesSoundLikeThePlainReference)
{
    for (UInt32 seed = 0; seed < 25; ++seed) {
        const MixPlan plan = RandomMix(seed).Make();
        EXPECT_TRUE(
            AreAlike(mStudio.Hear(mStudio.Build(plan), 0, kLength, {.blockFrames = 100}), Reference(plan), kNearly))
            << seed;
    }
}

TEST_F(MixTest, BlocksAndSeeksChangeNoSample)
{
    const ISequenceRef sequence = mStudio.Build(kRichMix);
    mStudio.AddEffect(TrackOf(sequence, 0), ORX::NewInstance<DelayFilter>(150));
    const Samples whole = mStudio.Hear(sequence, 0, kLength);
    for (const UInt32 frames : {1, 64, 1000, 4096})
        EXPECT_TRUE(AreAlike(mStudio.Hear(sequence, 0, kLength, {.blockFrames = frames}), whole)) << frames;

    AR::IAudioRenderContextRef context;
    AR::AudioRendererFactory::CreateAudioRenderContext(64, false, false, {}, {}, 0, {}, {}, {}, true, false, false,
                                                       true, context);
    AR::IAudioGeneratorRef generator;
    ASSERT_GE(IAudioRenderableRef(MixOf(sequence))->CreateRenderer(context, generator), 0);
    generator->Prepare();
    AR::AudioBuffer block;
    block.Init(2, 64);
    for (const SInt64 first : {1100, 333, 0, 470, 471, 790, 390, 900, 20}) {
        generator->Render(AtFrame(first), block);
        EXPECT_TRUE(std::equal(block.GetChannel(1), block.GetChannel(1) + 64, whole[1].begin() + first)) << first;
    }
    generator->Finish();
}

// The clips start, and are cut, where frames of video begin. One of 29.97 takes 1601.6 samples.
TEST_F(MixTest, ARazorCutCannotBeHeardAndAnExportSoundsLikePlayback)
{
    using namespace kelmediatypes;
    constexpr SInt64 kEnd = 7000;
    const MixPlan inner{{{.clips = {{0, 3 * kEnd, 0, Noise(3)}}}}};
    const auto nested = MasterClipFactory::CreateMasterClip(mStudio.Build(inner), mStudio.sourceFactory);
    std::vector<std::pair<std::string, IMasterClipRef>> sources{{"a sequence", nested}};
    for (const FrameRate rate :
         {kFrameRate_Audio32000, kFrameRate_Audio44100, kFrameRate_Audio48000, kFrameRate_Audio96000})
        sources.emplace_back(std::to_string(int(rate.GetValue())),
                             mStudio.MakeFootage({.rate = rate, .sound = Noise(1)}));
    const struct {
        const char* name;
        double speed;
        bool isBackwards, keepsPitch;
    } timings[] = {{"as it is", 1, false, false},
                   {"1.37", 1.37, false, false},
                   {"backwards", 1, true, false},
                   {"1.37 backwards", 1.37, true, false},
                   {"1.37 at its pitch", 1.37, false, true}};

    for (const auto& [sourceName, source] : sources)
        for (const FrameRate video : {kFrameRate_VideoPAL, kFrameRate_VideoNTSC})
            for (const auto& [name, speed, isBackwards, keepsPitch] : timings) {
                const ISequenceRef sequence = mStudio.Build({{{}}});
                const TrackRef track(TrackOf(sequence, 0));
                const IClipRef clip = ClipTrackItemRef(mStudio.AddClip(track, source,
                                                                       {.start = 0,
                                                                        .end = kEnd,
                                                                        .in = 77,
                                                                        .volume = Curve{{0, 0.0f}, {kEnd, 1.0f}},
                                                                        .isBackwards = isBackwards}))
                                          ->GetClip();
                mStudio.Do(clip->CreateSetPlaybackSpeedAction(speed));
                mStudio.Do(clip->CreateSetMaintainAudioPitchAction(keepsPitch));
                mStudio.Do(track->CreateRippleAction({}, TickTime(1, video), false));
                const Samples whole = mStudio.Hear(sequence, 0, kEnd);
                for (const SInt64 frame : {2, 3}) mStudio.Do(track->CreateRazorAction(TickTime(frame, video)));
                for (const bool isLive : {false, true})
                    EXPECT_TRUE(AreAlike(mStudio.Hear(sequence, 0, kEnd, {.isRealtimeSpeed = isLive}), whole, kNearly))
                        << sourceName << " at " << video.GetValue() << ", " << name << (isLive ? ", live" : "");
            }
}

// Each half has effects of its own, and so has each sequence within it. None must start anew in the middle of the
// sound.
TEST_F(MixTest, AnEchoRunsOnOverARazorCut)
{
    const MixPlan scene{{{.clips = {{0, 20000, 0, Noise(1)}}}}}, film{{{.clips = {{0, 20000, 0, {}, &scene}}}}};
    const auto footage = [&](const kelmediatypes::FrameRate& inRate) {
        return mStudio.MakeFootage({.rate = inRate, .sound = Noise(1)});
    };
    const auto nested = [&](const MixPlan& inPlan) {
        return MasterClipFactory::CreateMasterClip(mStudio.Build(inPlan), mStudio.sourceFactory);
    };
    const auto clipIn = [](const ORX::ORXUnknownRef& inItem) { return ClipAt(InnerOf(inItem), 0, 0); };
    const auto video = kelmediatypes::kFrameRate_VideoNTSC;
    using Place = std::function<ORX::ORXUnknownRef(const ITrackItemRef&)>;
    const Place itself = [](const auto& item) { return item; };
    const struct {
        const char* name;
        IMasterClipRef source;
        Place place;
    } cases[] = {
        {"a clip", footage(kStudioRate), itself},
        {"a clip at 44.1 kHz", footage(kelmediatypes::kFrameRate_Audio44100), itself},
        {"a track of a scene", nested(scene), [](const auto& item) { return TrackOf(InnerOf(item), 0); }},
        {"the mix of a scene", nested(scene), [](const auto& item) { return MixOf(InnerOf(item))->GetMasterTrack(); }},
        {"a clip in a scene", nested(scene), clipIn},
        {"a scene in a scene", nested(film), [&](const auto& item) { return TrackOf(InnerOf(clipIn(item)), 0); }},
    };
    for (const auto& [name, source, place] : cases)
        for (const double speed : {1.0, 1.37}) {
            const ISequenceRef sequence = mStudio.Build({{{}}});
            const TrackRef track(TrackOf(sequence, 0));
            const ITrackItemRef item =
                mStudio.AddClip(track, source, {0, 7000, /*in, at either speed a whole frame*/ 137});
            mStudio.Do(ClipTrackItemRef(item)->GetClip()->CreateSetPlaybackSpeedAction(speed));
            mStudio.AddEffect(place(item), ORX::NewInstance<EchoFilter>(1000u));
            mStudio.Do(track->CreateRippleAction({}, TickTime(1, video), false));
            const auto hear = [&](bool isLive) { // also from where the echo has less to repeat
                const Playback playback{.isIsolated = !isLive, .isRealtimeSpeed = isLive};
                Samples heard = mStudio.Hear(sequence, 0, 6000, playback);
                std::ranges::move(mStudio.Hear(sequence, 2500, 8500, playback), std::back_inserter(heard));
                return heard;
            };
            const Samples whole = hear(false), wholeLive = hear(true);
            for (const SInt64 frame : {2, 3}) mStudio.Do(track->CreateRazorAction(TickTime(frame, video)));
            for (const bool isLive : {false, true})
                EXPECT_TRUE(AreAlike(hear(isLive), isLive ? wholeLive : whole, kNearly))
                    << name << " at " << speed << (isLive ? ", live" : "");
        }
}

// Playback has no time to make up for so much at the cut. The source goes on before the clip, which must not be heard.
TEST_F(MixTest, ALongEchoRunsOnOverARazorCut)
{
    for (const auto& rate : {kStudioRate, kelmediatypes::kFrameRate_Audio44100}) { // the latter from a preview
        const ISequenceRef sequence = mStudio.Build({{{}}});
        const auto source = mStudio.MakeFootage({.rate = rate, .sound = Noise(1)});
        mStudio.AddEffect(mStudio.AddClip(TrackOf(sequence, 0), source, {9000, 40000, 15000}),
                          ORX::NewInstance<EchoFilter>(20000));
        mStudio.AddTransition(TrackOf(sequence, 0), {8500, 9000, 10000}); // is heard before the clip starts
        const Samples whole = mStudio.Hear(sequence, 0, 35000);
        for (const SInt64 cut : {24000, 30000})
            mStudio.Do(TrackRef(TrackOf(sequence, 0))->CreateRazorAction(AtFrame(cut)));
        for (const bool isLive : {false, true})
            EXPECT_TRUE(AreAlike(mStudio.Hear(sequence, 0, 35000, {.isRealtimeSpeed = isLive}), whole, kNearly))
                << rate.GetValue() << (isLive ? ", live" : "");
    }
}

TEST_F(MixTest, CopiesAndUndoChangeNoSample)
{
    const ISequenceRef sequence = mStudio.Build(kRichMix);
    const Samples whole = mStudio.Hear(sequence, 0, kLength);
    EXPECT_TRUE(AreAlike(mStudio.Hear(sequence->CreateCopy(), 0, kLength), whole));

    const IAudioTrackGroupRef mix = MixOf(sequence);
    for (const IActionRef& edit :
         {mix->CreateRemoveSubMixTrackAction(0), ITrackGroupRef(mix)->CreateRemoveClipTrackAction(0),
          mix->CreateAssignAudioTrackAction(TrackOf(sequence, 0), mix->GetSubMixTrack(0)->GetID()),
          mix->CreateAssignSendAction(TrackOf(sequence, 0), 1, kAudioTrackID_None, false),
          TrackOf(sequence, 1)->CreateSetAutomationModeAction(kAutomationMode_Off),
          TrackRef(TrackOf(sequence, 2))->CreateLiftAction(AtFrame(100), AtFrame(900))}) {
        mStudio.Do(edit);
        EXPECT_FALSE(AreAlike(mStudio.Hear(sequence, 0, kLength), whole));
        mStudio.document->Undo();
        EXPECT_TRUE(AreAlike(mStudio.Hear(sequence, 0, kLength), whole));
    }
}

// Where keyframes are not heard, the faders stand elsewhere.
TEST_F(MixTest, ACopyPlaysInTheAutomationModesOfItsSource)
{
    const Curve swell{{0, 1.0f}, {640, 0.5f}, {1152, 0.75f}};
    const ISequenceRef sequence = mStudio.Build(
        {{Playing(1, {.volume = swell, .pan = {swell}, .output = 0})}, {{.volume = swell}}, {.volume = swell}});
    const auto getTracks = [](const ISequenceRef& inSequence) {
        return AudioTrackGroupRef(MixOf(inSequence))->GetAllTracks();
    };
    for (const AudioTrackImplRef& track : getTracks(sequence)) {
        mStudio.Do(track->CreateSetAutomationModeAction(kAutomationMode_Off));
        const Samples whole = mStudio.Hear(sequence, 0, kLength);
        const ISequenceRef copy = sequence->CreateCopy();
        const auto file = BE::Test::Write(copy);
        for (const ISequenceRef& each : {copy, Reload(Read(*file)), Reload(StreamLoader().Read(*file))}) {
            ASSERT_TRUE(std::ranges::equal(getTracks(each), getTracks(sequence), {}, &AudioTrackImpl::GetAutomationMode,
                                           &AudioTrackImpl::GetAutomationMode));
            EXPECT_TRUE(DeliverUntil([&] { return AreAlike(mStudio.Hear(each, 0, kLength), whole); }));
        }
    }
}

TEST_F(MixTest, SavingAndLoadingChangeNoSample)
{
    const ISequenceRef sequence = mStudio.Build(kRichMix);
    const Samples whole = mStudio.Hear(sequence, 0, kLength);
    const auto file = BE::Test::Write(sequence);
    for (const ORX::ORXUnknownRef& read : {Read(*file), StreamLoader().Read(*file)}) {
        const ISequenceRef loaded = Reload(read);
        EXPECT_TRUE(DeliverUntil([&] { return AreAlike(mStudio.Hear(loaded, 0, kLength), whole); }));
    }
}

TEST_F(MixTest, AChannelOfANestedSequenceIsSilencedAtOnce)
{
    const MixPlan inner{{Playing(1)}};
    const ISequenceRef film = mStudio.Build({{{.clips = {{0, kLength, 0, {}, &inner}}}}});
    Samples expected = mStudio.Hear(film, 0, kLength);
    std::ranges::fill(expected[1], 0.0f);
    mStudio.Do(IAudioClipRef(ClipTrackItemRef(ClipAt(film, 0, 0))->GetClip())
                   ->CreateAssignSecondaryContentAction(nullptr, /*of no content*/ 1, 1));
    EXPECT_TRUE(AreAlike(mStudio.Hear(film, 0, kLength), expected));
}

// Where uses of a nested sequence play at once, each needs controls of its own: one the live ones, the others copies.
// The live ones change hands when their first owner begins or ends, which an echo must not tell.
TEST_F(MixTest, LiveControlsChangeHandsUnheard)
{
    const MixPlan inner{{{.clips = {{0, 40000, 0, Noise(1)}}, .volume = 0.5f}}};
    const ISequenceRef film = mStudio.Build({{{.clips = {{20000, 24000, 77, {}, &inner}}},
                                              {.clips = {{0, 38000, 0, {}, &inner}}},
                                              {.clips = {{10000, 36000, 100, {}, &inner}}}}});
    const ISequenceRef scene = InnerOf(ClipAt(film, 0, 20000));
    mStudio.AddEffect(TrackOf(scene, 0), ORX::NewInstance<EchoFilter>(1000));
    for (const SInt64 start : {0, /*soon before a change*/ 19500})
        EXPECT_TRUE(AreAlike(mStudio.Hear(film, start, 38000, {.blockFrames = 500, .isIsolated = false}),
                             mStudio.Hear(film, start, 38000)))
            << start;

    const Samples whole = mStudio.Hear(film, 0, 38000);
    const MF::IControlRef fader(MixOf(scene)->GetMasterTrack()->GetFader()->GetParam(0));
    SInt64 played = 0;
    float last = 0;
    Play(MixOf(film), {}, 38000, {.blockFrames = 500, .isIsolated = false}, [&](const AR::AudioBuffer& inBlock) {
        if ((played += 500) == 25000) fader->SetControlValue(MF::ParamValue<float>(0.25f));
        last = inBlock.GetChannel(0)[499];
    });
    EXPECT_EQ(last, whole[0].back() / 4);
}

TEST_F(MixTest, PlaybackSoundsLikeAnExportWhileNothingMoves)
{
    const MixPlan inner{{Playing(1, {.volume = 0.5f})}};
    MixPlan plan;
    for (SInt64 start = 0; start < 400; start += 100)
        plan.tracks.push_back({.clips = {{start, start + 700, 0, {}, &inner}}});
    EXPECT_TRUE(AreAlike(mStudio.Hear(mStudio.Build(plan), 0, kLength, {.blockFrames = 64, .isIsolated = false}),
                         Reference(plan)));
}

TEST_F(MixTest, KeyframesOfFadersAreHeardAtTheSameTimeInPlaybackAndInAnExport)
{
    const Curve swell{{0, 1.0f}, {640, 0.5f}, {1152, 0.75f}};
    const ISequenceRef sequence =
        mStudio.Build({{Playing(1, {.volume = swell, .sends = {{0, false, 0.5f}}}), Playing(2, {.pan = {swell}})},
                       {{.volume = swell}}});
    constexpr double kBend = 0.0005; // a block of playback is one straight line
    EXPECT_TRUE(AreAlike(mStudio.Hear(sequence, 0, kLength, {.blockFrames = 64, .isIsolated = false}),
                         mStudio.Hear(sequence, 0, kLength), kBend));
}

// A host that plays the film moves a control of the scene that is heard. With cameras the user soon takes the second
// one.
TEST_F(MixTest, AFaderOfANestedSequenceIsHeardInEachOfItsPieces)
{
    const std::vector<ClipPlan> clips[] = {{{0, 2 * kLength, 0, Noise(1)}}, {{0, 2 * kLength, 0, Noise(2)}}};
    const MixPlan inner{{{.clips = clips[0]}, {.clips = clips[1]}}};
    for (const bool isMulticam : {false, true}) {
        const ISequenceRef film = mStudio.Build({{{.clips = {{0, kLength, 77, {}, &inner}}}, {}}});
        const IAudioTrackRef track = TrackOf(film, 0);
        const ISequenceContentRef scene(ClipTrackItemRef(ClipAt(film, 0, 0))->GetClip()->GetContent());
        mStudio.Do(scene->CreateSetIsMulticamAction(isMulticam));
        const MF::IControlRef fader(MixOf(scene->GetSequence())->GetMasterTrack()->GetFader()->GetParam(0));
        const auto ride = [&](std::size_t inMoved) {
            Samples heard(2);
            fader->SetControlValue(MF::ParamValue<float>(1.0f));
            mStudio.Do(scene->CreateSelectTrackIndexAction(0));
            Play(MixOf(film), {}, kLength, {.blockFrames = 100, .isIsolated = false}, [&](const auto& inBlock) {
                if (heard[0].empty()) mStudio.Do(scene->CreateSelectTrackIndexAction(1));
                for (const UInt32 channel : {0, 1})
                    std::copy_n(inBlock.GetChannel(channel), 100, std::back_inserter(heard[channel]));
                if (heard[0].size() == inMoved) fader->SetControlValue(MF::ParamValue<float>(0.25f));
            });
            return heard;
        };
        constexpr std::size_t kMoves[] = {100, 500, 900};
        std::vector<Samples> whole;
        for (const std::size_t moved : kMoves) whole.push_back(ride(moved));
        EXPECT_FALSE(AreAlike(whole[0], whole[1]));
        for (const SInt64 cut : {350, 800}) mStudio.Do(TrackRef(track)->CreateRazorAction(AtFrame(cut)));
        for (std::size_t i = 0; i < std::size(kMoves); ++i)
            EXPECT_TRUE(AreAlike(ride(kMoves[i]), whole[i])) << kMoves[i] << (isMulticam ? ", camera" : "");

        // While two pieces play at once, the second one has copies. It gets the controls when the first one ends.
        mStudio.AddTransition(track, {300, 350, 420});
        const Samples crossed = ride(500);
        for (const UInt32 channel : {0, 1})
            EXPECT_TRUE(
                std::equal(crossed[channel].begin() + 500, crossed[channel].end(), whole[1][channel].begin() + 500));
    }
}

TEST_F(MixTest, AllPathsMeetInOneFrameWhateverTheirDelays)
{
    const std::vector<ClipPlan> click = {{100, 1000, 0, Impulse(5)}};
    const ISequenceRef sequence = mStudio.Build(
        {{{.clips = click, .sends = {{0, true, 1}, {1, false, 1}}}, {.clips = click, .output = 1}, {.clips = click}},
         {{}, {.output = 0}}});
    const auto delay = [&](const ORX::ORXUnknownRef& inOwner, UInt32 inFrames, std::size_t inPlace = 0) {
        return mStudio.AddEffect(inOwner, ORX::NewInstance<DelayFilter>(inFrames), inPlace);
    };
    const IAudioTrackGroupRef mix = MixOf(sequence);
    delay(TrackOf(sequence, 0), 30, 1); // between its sends
    delay(IClipTrackRef(TrackOf(sequence, 1))->GetItemAt(kTrackItemType_Clip, AtFrame(100)), 333);
    delay(mix->GetSubMixTrack(0), 70);
    delay(mix->GetSubMixTrack(1), 200);
    delay(mix->GetMasterTrack(), 11);
    mStudio.Do(delay(TrackOf(sequence, 2), 500)->CreateSetBypassAction(true));

    const float height = Impulse(0)(0, 0);
    const auto expectClick = [&](const ORX::ORXUnknownRef& inRenderable, SInt64 inFirst, float inCopies) {
        Samples expected(2, std::vector<float>(kLength));
        for (auto& channel : expected) channel[std::size_t(105 - inFirst)] = inCopies * height;
        EXPECT_TRUE(AreAlike(Listen(inRenderable, AtFrame(inFirst), kLength, {.blockFrames = 64}), expected))
            << inCopies;
    };
    expectClick(mix, 0, 5);
    expectClick(mix, 105, 5);
    expectClick(CreateMixTrackSourceAudioGenerator(mix, mix->GetSubMixTrack(1)), 0, 2);
    expectClick(TrackOf(sequence, 0), 103, 1);
}

// Its sound goes in before it is heard, also while it is off.
TEST_F(MixTest, AnEffectWithADelayIsSwitchedWhereItIsHeard)
{
    struct Doubler final : DelayFilter {
        Doubler() : DelayFilter("Doubler", {}, 150) {}
        AR::IAudioFilterRef Clone() override { return ORX::NewInstance<Doubler>(); }
        float Mix(float, float inLate, const std::vector<float>&) const override { return 2 * inLate; }
    };
    constexpr SInt64 kOn = 320, kOff = 640;
    const ISequenceRef sequence = mStudio.Build({{Playing(1)}});
    Samples expected = mStudio.Hear(sequence, 0, kLength);
    for (auto& channel : expected)
        for (std::size_t n = kOn; n < kOff; ++n) channel[n] *= 2;
    const IAudioTrackRef track = TrackOf(sequence, 0);
    const IComponentParamRef bypass = mStudio.AddEffect(track, ORX::NewInstance<Doubler>())->GetParam(0);
    mStudio.AddEffect(track, ORX::NewInstance<DelayFilter>(70));

    const IComponentParamEditorRef editor(bypass);
    editor->SetCurrentValue(MF::ParamValue<bool>(true));
    Samples heard(2);
    Play(MixOf(sequence), {}, kLength, {.blockFrames = 80, .isIsolated = false}, [&](const AR::AudioBuffer& inBlock) {
        for (const UInt32 channel : {0, 1})
            std::copy_n(inBlock.GetChannel(channel), 80, std::back_inserter(heard[channel]));
        if (heard[0].size() == kOn) MF::IControlRef(bypass)->SetControlValue(MF::ParamValue<bool>(false));
        if (heard[0].size() == kOff) MF::IControlRef(bypass)->SetControlValue(MF::ParamValue<bool>(true));
    });
    EXPECT_TRUE(AreAlike(heard, expected)) << "by hand";

    mStudio.Do(editor->CreateSetTimeVaryingAction(true));
    for (const SInt64 frame : {SInt64(0), kOn, kOff}) {
        MF::Keyframe<bool> keyframe;
        keyframe.SetPosition(AtFrame(frame));
        keyframe.SetValue(frame != kOn);
        mStudio.Do(editor->CreateAddKeyframeAction(keyframe));
    }
    for (const SInt64 start : {0, 240, 400, 720}) {
        Samples rest = expected;
        for (auto& channel : rest) channel.erase(channel.begin(), channel.begin() + start);
        for (const Playback& playback : {Playback{.blockFrames = 80, .isIsolated = false}, {.blockFrames = 7}, {}})
            EXPECT_TRUE(AreAlike(mStudio.Hear(sequence, start, kLength, playback), rest))
                << "from " << start << " on, in blocks of " << playback.blockFrames;
    }
}

TEST_F(MixTest, AnEffectRunsOnFromAClipIntoItsTransition)
{
    const ISequenceRef sequence =
        mStudio.Build({{{.clips = {{0, 400, 0, Impulse(150)}}, .transitions = {{200, 400, 400}}}}});
    mStudio.AddEffect(IClipTrackRef(TrackOf(sequence, 0))->GetItemAt(kTrackItemType_Clip, {}),
                      ORX::NewInstance<EchoFilter>(150));
    const Samples heard = mStudio.Hear(sequence, 0, 400, {.blockFrames = 64});
    EXPECT_EQ(heard.at(0)[300], heard[0][150] / 4);
}

TEST_F(MixTest, TheStemOfASubmixHoldsWhatLaterOnesFeedIntoIt)
{
    const MixPlan dialogue{{Playing(1, {.sends = {{2, false, 0.5f}}, .output = 0})},
                           {{}, {.output = 0}, {.volume = 0.5f, .output = 1}}};
    MixPlan film = dialogue;
    film.tracks.push_back(Playing(2));
    film.tracks.push_back(Playing(3, {.output = 3}));
    film.submixes.push_back({});
    const ISequenceRef sequence = mStudio.Build(film);
    const IAudioTrackGroupRef mix = MixOf(sequence);
    EXPECT_TRUE(AreAlike(mStudio.Hear(sequence, 0, kLength), Reference(film)));
    EXPECT_TRUE(AreAlike(Listen(CreateMixTrackSourceAudioGenerator(mix, mix->GetSubMixTrack(0)), {}, kLength),
                         Reference(dialogue)));
}

TEST_F(MixTest, ACircleOfOutputsIsSilentWhereItCloses)
{
    const MixPlan straight{{Playing(1, {.output = 0})}, {{.output = 1}, {}}};
    MixPlan circle = straight;
    circle.submixes[1].sends = {{0, false, 1}, {1, true, 1}};
    EXPECT_TRUE(AreAlike(mStudio.Hear(mStudio.Build(circle), 0, kLength), Reference(straight)));
}

TEST_F(MixTest, ACameraIsOneTrackThroughTheMix)
{
    const MixPlan plan{.tracks = {Playing(1), Playing(2)}, .master = {.volume = 0.5f}};
    const ISequenceRef sequence = mStudio.Build(plan);
    const ISequenceRef outer = mStudio.Build({{{}, {}}});
    const IMasterClipRef footage = MasterClipFactory::CreateMasterClip(sequence, mStudio.sourceFactory);
    mStudio.AddClip(TrackOf(outer, 0), footage, {0, 1100});
    const ISequenceContentRef cameras(
        ClipTrackItemRef(mStudio.AddClip(TrackOf(outer, 1), footage, {0, 1100}))->GetClip()->GetContent());
    mStudio.Do(cameras->CreateSetIsMulticamAction(true));
    mStudio.Do(cameras->CreateSelectTrackIndexAction(1));

    MixPlan expected = plan;
    expected.tracks.push_back(Playing(2));
    EXPECT_TRUE(AreAlike(mStudio.Hear(outer, 0, kLength), Reference(expected)));
    EXPECT_TRUE(AreAlike(mStudio.Hear(sequence, 0, kLength), Reference(plan)));
}

TEST_F(MixTest, AFailedCameraLeavesNoTrackSilenced)
{
    const MixPlan plan{{Playing(1), Playing(2)}};
    const ISequenceRef sequence = mStudio.Build(plan);
    const AudioTrackImplRef master(MixOf(sequence)->GetMasterTrack());
    const IAudioPanProcessorRef panner = master->GetPanProcessor();
    AR::IAudioRenderContextRef context;
    AR::AudioRendererFactory::CreateAudioRenderContext(64, false, false, {}, {}, 0, {}, {}, {}, true, false, false,
                                                       true, context);
    AR::IAudioGeneratorRef generator;

    master->SetPanner(nullptr);
    EXPECT_THROW(MixOf(sequence)->CreateMulticamRenderer(context, 0, generator), ORX::NullInterfaceException);
    master->SetPanner(panner);
    EXPECT_FALSE(context->IsCloningDisabled());
    EXPECT_TRUE(AreAlike(mStudio.Hear(sequence, 0, kLength), Reference(plan)));
}

// The speed of a clip takes in the ratio of the rates, and must not be applied on top of the conversion.
TEST_F(MixTest, FootageOfAnotherRateKeepsItsPitchAndPhase)
{
    const auto rate = kelmediatypes::kFrameRate_Audio44100;
    const ISequenceRef sequence = mStudio.Build({{{}}});
    mStudio.AddClip(TrackOf(sequence, 0), mStudio.MakeFootage({.rate = rate, .sound = Sine(1000, 0.5f, rate)}),
                    {0, kLength, 480});
    const MixPlan expected{{{.clips = {{0, kLength, 480, Sine(1000)}}}}};
    EXPECT_TRUE(AreAlike(mStudio.Hear(sequence, 0, kLength, {.isRealtimeSpeed = true}), Reference(expected), 2e-5));
}

TEST_F(MixTest, AnExportKeepsTheSpeedCurveThatItBeganWith)
{
    const ISequenceRef sequence = mStudio.Build({{{.clips = {{0, kLength, 0, Noise(1)}}}}});
    const ITimeRemappingRef curve =
        ClipTrackItemRef(IClipTrackRef(TrackOf(sequence, 0))->GetItemAt(kTrackItemType_Clip, {}))
            ->GetClip()
            ->GetTimeRemapping();
    curve->InitDefaultKeyframes(AtFrame(kLength));
    const auto bend = [&](SInt64 inFrame, SInt64 inSourceFrame) {
        MF::Keyframe<double> keyframe;
        keyframe.SetPosition(AtFrame(inFrame));
        keyframe.SetTemporalInterpolationMode(MF::kInterpolation_Time);
        keyframe.SetValue(AtFrame(inSourceFrame).ToSeconds());
        mStudio.Do(IComponentParamEditorRef(curve->GetSpeedParam())->CreateAddKeyframeAction(keyframe));
    };
    bend(300, 100);
    const Samples whole = mStudio.Hear(sequence, 0, kLength);
    for (const bool isIsolated : {true, false}) {
        Samples heard(2);
        Play(MixOf(sequence), {}, kLength, {.blockFrames = 100, .isIsolated = isIsolated},
             [&](const AR::AudioBuffer& inBlock) {
                 for (const UInt32 channel : {0, 1})
                     std::copy_n(inBlock.GetChannel(channel), 100, std::back_inserter(heard[channel]));
                 if (heard[0].size() == 400) bend(800, 500);
             });
        EXPECT_TRUE(AreAlike(heard, whole));
        mStudio.document->Undo();
    }
}

// Ramps may leave the points of a clip, turn back, and hold a frame.
TEST_F(MixTest, ThePeakOfAClipIsThatOfWhatItPlays)
{
    for (UInt32 seed = 0; seed < 60; ++seed) {
        Dice dice(seed);
        const auto choose = [&] { return dice.From(0, int(Studio::kMediaFrames)); };
        const SInt64 loudest = choose(), in = dice.From(0, 20000), length = dice.From(1000, 28000);
        const Sound swell = [=](SInt64 inFrame, UInt32) { return 1 - float(std::abs(inFrame - loudest)) / 48000; };
        const ISequenceRef sequence =
            mStudio.Build({{{.clips = {{.start = 0, .end = length, .in = in, .sound = swell}}}}});
        const AudioClipTrackItemRef item(ClipAt(sequence, 0, 0));
        const IClipRef clip = item->GetClip();
        IAudioClipRef(clip)->ComputePeakAmplitude(nullptr); // the edits have to end this one
        SInt64 sourceFrame = choose();
        for (int count = dice.From(0, 4); count > 0; --count) {
            if (!dice.OneIn(3)) sourceFrame = choose();
            MF::Keyframe<double> keyframe;
            keyframe.SetPosition(AtFrame(choose()));
            keyframe.SetTemporalInterpolationMode(MF::kInterpolation_Time);
            keyframe.SetValue(AtFrame(sourceFrame).ToSeconds());
            mStudio.Do(
                IComponentParamEditorRef(clip->GetTimeRemapping()->GetSpeedParam())->CreateAddKeyframeAction(keyframe));
        }
        if (dice.OneIn(2)) mStudio.Do(clip->CreateSetPlayBackwardsAction(true));
        if (dice.OneIn(2)) mStudio.Do(item->CreateSetPlaybackSpeedAction(dice.From(1, 8) * 0.3));

        const Samples samples = Listen(item, {}, ORX::UInt64(length));
        EXPECT_NEAR(IAudioClipRef(clip)->ComputePeakAmplitude(nullptr), std::ranges::max(samples.at(0)), 0.01)
            << "seed " << seed;
    }
}

TEST_F(MixTest, AWaveFileEndsWithTheSamplesOfTheMix)
{
    const TemporaryFolder folder;
    const MixPlan plan{{Playing(1)}};
    const kelcore::UTF16String path = folder / u"mix.wav";
    ASSERT_GE(RenderToWave(MixOf(mStudio.Build(plan)), {}, AtFrame(kLength), kStudioRate, path), 0);

    std::ifstream file(ORX::NativePath(path), std::ios::binary);
    file.seekg(-kLength * 2 * SInt64(sizeof(float)), std::ios::end);
    Samples stored(2, std::vector<float>(kLength));
    for (std::size_t n = 0; n < kLength; ++n)
        for (auto& channel : stored) file.read(reinterpret_cast<char*>(&channel[n]), sizeof(float));
    EXPECT_TRUE(AreAlike(stored, Reference(plan)));
}

TEST(Overlay, CutsSplitsAndDropsWhatLiesUnderneath)
{
    using Edges = std::vector<std::pair<SInt64, SInt64>>;
    const SInt64 kEnd = kelmediatypes::kTime_Max.GetTicks();
    const struct {
        Edges base, top, result;
    } cases[] = {
        {{{0, 9}}, {{2, 3}, {3, 4}, {6, 7}}, {{0, 2}, {2, 3}, {3, 4}, {4, 6}, {6, 7}, {7, 9}}},
        {{{0, 4}, {4, 5}, {7, 9}}, {{3, 8}}, {{0, 3}, {3, 8}, {8, 9}}},
        {{{2, 4}}, {{0, 1}, {2, 4}, {6, 7}}, {{0, 1}, {2, 4}, {6, 7}}},
        {{{0, 4}, {6, kEnd}}, {{2, kEnd}}, {{0, 2}, {2, kEnd}}},
    };
    const auto toSpans = [](const Edges& inEdges) {
        std::vector<AudioSpan> spans;
        for (const auto& [start, end] : inEdges)
            spans.push_back({TickTime::TicksToTime(start), TickTime::TicksToTime(end), {}});
        return spans;
    };
    for (const auto& [base, top, result] : cases) {
        Edges edges;
        for (const AudioSpan& span : Overlay(toSpans(base), toSpans(top)))
            edges.emplace_back(span.start.GetTicks(), span.end.GetTicks());
        EXPECT_EQ(edges, result);
    }
}

} // namespace
