/*
 * Checks that audio previews are rendered, found again, replaced and stored without changing what
 * a sequence sounds like. The tests build sequences from plans, lock tracks so that their sound
 * may come from files, render what is pending, and compare the samples with a live render or with
 * the reference of a plan. The fixture shares one studio with its preview cache and source files,
 * so order matters: files are rendered before they are listened to, and deleted before a live
 * render serves as the measure. Tests of loading write a sequence to text, empty the cache and
 * open the text again.
 */
#include <thread>

#include "AR/AudioChannelMix.h"
#include "AR/AudioWaveform.h"
#include "Audio/AudioPreview.h"
#include "Audio/SourceAudioGenerator.h"
#include "BE/Backend.h"
#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Project/IProject.h"
#include "BE/Project/IProjectSettings.h"
#include "BE/Sequence/ISequencePrivate.h"
#include "BE/Sequence/TrackFactory.h"
#include "BE/Sequence/TrackMessages.h"
#include "Core/PostProcessContext.h"
#include "Core/PreProcessContext.h"
#include "MF/Control.h"
#include "ORX/ClassFactory.h"
#include "Sequence/Audio/Mixes.h"
#include "Sequence/AudioTrackGroup.h"
#include "Support/AudioEffects.h"
#include "Support/DocumentTexts.h"
#include "Support/LoadSupport.h"
#include "Support/TemporaryFolder.h"
#include "Support/TestProgress.h"

namespace BE::Test {
namespace {

using kelcore::UTF16String;

// Played in reverse, so it needs a file of its own. Its 800 frames start 300 frames before the end
// of the media and run back from there.
const ClipPlan kBackwards{.start = 100, .end = 900, .in = 300, .sound = Noise(7), .isBackwards = true};

class AudioPreviews : public testing::Test {
protected:
    static AudioTrackGroupRef GroupOf(const ISequenceRef& inSequence) { return AudioTrackGroupRef(MixOf(inSequence)); }
    static AudioClipTrackItemRef ClipOf(const ISequenceRef& inSequence, ORX::UInt64 inTrack, SInt64 inFrame = 200)
    {
        return AudioClipTrackItemRef(ClipTrackRef(TrackOf(inSequence, inTrack))->FindClipAt(AtFrame(inFrame)));
    }
    static NestedSequences Gather(const ORX::ORXUnknownRef& inRenderable)
    {
        NestedSequences nested;
        IAudioRenderableRef(inRenderable)->GatherSequenceReferences(nested);
        return nested;
    }
    static UInt32 Count(const ISequenceRef& inSequence, PreviewMode inMode = kPreviewMode_All)
    {
        CountedSequences counted;
        return GroupOf(inSequence)->CountPendingPreviews(inMode, Gather(MixOf(inSequence)), counted);
    }
    static void Render(const ISequenceRef& inSequence, PreviewMode inMode = kPreviewMode_All)
    {
        GroupOf(inSequence)->RenderPendingPreviews(inMode, Gather(MixOf(inSequence)), nullptr);
    }
    // Comes back empty while a clip in the mix needs a file that is missing, as the first test
    // expects of it.
    static Samples Heard(const ISequenceRef& inSequence) { return Listen(MixOf(inSequence), {}, kLength); }
    static std::string PlayedFromPreviews(const ISequenceRef& inSequence)
    {
        std::string text;
        for (const AudioTrackImplRef& track : GroupOf(inSequence)->GetAllTracks())
            text += track->PlaysFromPreview() ? 'P' : '-';
        return text;
    }

    // An x for each track that is to be locked: the clip tracks, the submixes, the master track.
    ISequenceRef Lock(const ISequenceRef& inSequence, std::string_view inLocks = "xxxxxxxx")
    {
        // Every track is set, locked or not, so a second call also takes locks away. The length of
        // the text is not checked: it needs a character for each track, which limits the default
        // to eight tracks and "----" to four.
        for (std::size_t index = 0; const AudioTrackImplRef& track : GroupOf(inSequence)->GetAllTracks())
            mStudio.Do(track->GetTrack().CreateSetLockedAction(inLocks[index++] == 'x'));
        return inSequence;
    }

    // Renders all previews, edits, and compares what is heard with those that are still found to new ones.
    using Edit = std::function<void(const ISequenceRef&)>;
    void ExpectToHear(const char* inName, const MixPlan& inPlan, const Edit& inEdit)
    {
        ExpectToHear(inName, mStudio.Build(inPlan), inEdit);
    }
    void ExpectToHear(const char* inName, const ISequenceRef& sequence, const Edit& inEdit)
    {
        // Everything is locked and rendered first, so that each track that can have a file has one
        // when the edit comes.
        Render(Lock(sequence));
        const Samples before = Heard(sequence);
        inEdit(Lock(sequence, "----"));
        // Renders only what counts as pending. A file that wrongly still passes for current is
        // left alone here, and then shows as a difference from the live sound.
        Render(Lock(sequence));
        const Samples withPreviews = Heard(sequence);

        // With all files gone, nothing old can get into the sound to compare with.
        mStudio.previews->DeleteAllPreviewFiles();
        const Samples live = mStudio.Hear(sequence, 0, kLength);
        // The edit has to be audible, or else the next check would also pass with a file that was
        // never replaced.
        EXPECT_FALSE(AreAlike(before, live)) << inName;
        EXPECT_TRUE(AreAlike(withPreviews, live)) << inName;
    }

    void SetSpeed(const AudioClipTrackItemRef& inItem, double inSpeed, bool inKeepsPitch = false)
    {
        // Both are set at each call, so leaving out the last argument switches the keeping of
        // pitch off again.
        mStudio.Do(inItem->GetClip()->CreateSetPlaybackSpeedAction(inSpeed));
        mStudio.Do(inItem->GetClip()->CreateSetMaintainAudioPitchAction(inKeepsPitch));
    }

    // The value of the added keyframe is a source time in seconds: 600 and 300 make the clip reach
    // source frame 300 only at its frame 600.
    void BendTime(const AudioClipTrackItemRef& inItem, SInt64 inFrame, SInt64 inSourceFrame)
    {
        const ITimeRemappingRef curve = inItem->GetClip()->GetTimeRemapping();
        curve->InitDefaultKeyframes(inItem->GetDuration());
        MF::Keyframe<double> keyframe;
        keyframe.SetPosition(AtFrame(inFrame));
        keyframe.SetTemporalInterpolationMode(MF::kInterpolation_Time);
        keyframe.SetValue(AtFrame(inSourceFrame).ToSeconds());
        mStudio.Do(IComponentParamEditorRef(curve->GetSpeedParam())->CreateAddKeyframeAction(keyframe));
    }

    // A clip, its track, a submix and two cameras have a file each.
    ISequenceRef BuildWithFivePreviews()
    {
        const ISequenceRef sequence = mStudio.Build({{{.clips = {kBackwards}, .output = 0}, Playing(2)}, {{}}});
        // The second track and the master stay unlocked and get no file; the locked first track
        // and submix get theirs, along with the reversed clip.
        Render(Lock(sequence, "x-x-"));
        for (const ORX::UInt64 camera : {0, 1}) MixOf(sequence)->RenderMulticamPreview(camera, nullptr);
        return sequence;
    }

    // As after a new start of the host: the files are there, and the cache is empty.
    ISequenceRef Open(const std::string& inText, UInt32 inLoadMode, Road inRoad = Road::kValueTree)
    {
        // Empties the cache but leaves the files, which the source factory shared below still
        // knows.
        mStudio.previews->RemoveContext(kContext);
        const auto host = ORX::NewInstance<HostLoadSupport>();
        host->sourceFactory = mStudio.sourceFactory;
        host->loadMode = inLoadMode;
        const ISequenceRef sequence(FromXML(inText, inRoad));
        mStudio.document->Add(INodePrivateRef(sequence));
        PostProcessContext context(nullptr, mProject);
        ISequencePrivateRef(sequence)->PostLoadWithSupport(host, context);
        return sequence;
    }

    // The same name has to be used to empty the cache, to tag a save and to purge, since each of
    // them works on one context.
    static constexpr const char16_t* kContext = u"Transient.AudioSourceCacheItem";
    Studio mStudio;
    const IProjectRef mProject =
        GetBackend()->CreateProject(u"Mix", IProjectSettingsRef(ORX::CreateClassInstanceRef(kProjectSettingsClassID)));
};

TEST_F(AudioPreviews, AreNeededForWhatCannotBePlayedAsItIs)
{
    // The last two columns are the numbers of files needed to play in real time and to export.
    // Speed 2 alone needs one for export only, going backwards or keeping the pitch at that speed
    // needs one for both, and a muted clip needs none.
    const struct {
        double speed;
        bool isBackwards, keepsPitch, isMuted;
        UInt32 forPlayback, forExport;
    } cases[] = {{1, false, true, false, 0, 0},
                 {2, false, false, false, 0, 1},
                 {2, false, true, false, 1, 1},
                 {1, true, false, false, 1, 1},
                 {2, true, true, true, 0, 0}};
    for (const auto& [speed, isBackwards, keepsPitch, isMuted, forPlayback, forExport] : cases) {
        const ISequenceRef sequence =
            mStudio.Build({{{.clips = {{.start = 0, .end = 900, .isMuted = isMuted, .isBackwards = isBackwards}}}}});
        SetSpeed(ClipOf(sequence, 0), speed, keepsPitch);
        EXPECT_EQ(TrackOf(sequence, 0)->IsPreviewPending(ClipOf(sequence, 0)), forPlayback == 1);
        EXPECT_EQ(Count(sequence, kPreviewMode_Costly), forPlayback);
        EXPECT_EQ(Count(sequence), forExport);
        // In real time a change of speed is done live, so only what playback itself needs may
        // leave the result empty.
        EXPECT_EQ(Listen(MixOf(sequence), {}, 900, {.isRealtimeSpeed = true}).empty(), forPlayback == 1);
        EXPECT_EQ(Heard(sequence).empty(), forExport == 1);

        Render(sequence);
        EXPECT_EQ(Count(sequence), 0u);
        EXPECT_FALSE(TrackOf(sequence, 0)->IsPreviewPending(ClipOf(sequence, 0)));
        EXPECT_FALSE(Heard(sequence).empty());
    }
}

TEST_F(AudioPreviews, PlayASineAtItsSpeedOrAtItsPitch)
{
    constexpr SInt64 kEnd = 12000;
    const auto expectPitch = [&](const ISequenceRef& inSequence) {
        // Leaves out 1200 frames at each end. The 9600 between them hold 200 periods of 48 frames,
        // which is 1000 Hz at 48000 frames a second. Each period has one upward crossing of zero,
        // and the tolerance of 2 allows for the edges.
        const std::vector<float> kept = mStudio.Hear(inSequence, 1200, 10800).at(0);
        int periods = 0;
        for (std::size_t n = 1; n < kept.size(); ++n) periods += kept[n - 1] < 0 && kept[n] >= 0;
        EXPECT_NEAR(periods, 200, 2);
    };
    for (const auto& rate : {kStudioRate, kelmediatypes::kFrameRate_Audio96000}) {
        const IMasterClipRef sine = mStudio.MakeFootage({.rate = rate, .sound = Sine(1000, 0.5f, rate)});
        for (const double speed : {2.0, 0.5, 1.37}) {
            SCOPED_TRACE(testing::Message() << rate.GetValue() << " at " << speed);
            const ISequenceRef sequence = mStudio.Build({{{}}});
            mStudio.AddClip(TrackOf(sequence, 0), sine, {0, kEnd});
            SetSpeed(ClipOf(sequence, 0), speed);
            // Listening starts at frame 2000, so the reference starts as far into its sine.
            // Without kept pitch, speed 1.37 turns 1000 Hz into 1370 Hz.
            const MixPlan expected{{{.clips = {{0, kLength, 2000, Sine(1000 * speed)}}}}};
            EXPECT_TRUE(AreAlike(mStudio.Hear(sequence, 2000, 2000 + kLength), Reference(expected), 2e-5));

            SetSpeed(ClipOf(sequence, 0), speed, true);
            expectPitch(sequence);
        }
        const ISequenceRef ramp = mStudio.Build({{{}}});
        mStudio.AddClip(TrackOf(ramp, 0), sine, {0, kEnd});
        SetSpeed(ClipOf(ramp, 0), 1, true);
        // The first 6000 frames of the clip now end at source frame 3000, so the speed varies
        // along the clip while the pitch has to stay.
        BendTime(ClipOf(ramp, 0), kEnd / 2, kEnd / 4);
        expectPitch(ramp);
    }
}

TEST_F(AudioPreviews, OfLockedTracksChangeNoSample)
{
    const TrackPlan panned = Playing(3, {.layout = kAudioChannelType_Mono, .pan = {kSwell}});
    const TrackPlan toFirst = Playing(1, {.output = 0}), toSecond = Playing(2, {.output = 1});
    const std::vector<SendPlan> send = {{1, false, 0.5f}};
    // Both texts have a character for each clip track, each submix and the master. In x-xx the
    // open second track feeds the submix, so the submix and the master stay live though they are
    // locked, and only the first track plays from a file.
    const struct {
        const char* name;
        MixPlan plan;
        std::string_view locks, previewed;
    } cases[] = {
        {"all", {{panned, toFirst}, {{.layout = kAudioChannelType_51}}}, "xxxx", "PPPP"},
        {"a live track keeps its mixes live", {{panned, toFirst}, {{}}}, "x-xx", "P---"},
        {"muted", {{panned, Playing(1, {.isMuted = true})}}, "xxx", "P--"},
        {"sends", kRichMix, "xxxxxx", "-PPPP-"},
        {"solo", {{panned, Playing(1, {.isSolo = true})}}, "xxx", "-P-"},
        {"fed by a later submix", {{toFirst, toSecond}, {{}, {.output = 0}}}, "xxxxx", "PP-P-"},
        {"and passed on by a send",
         {{Playing(1, {.output = 2})}, {{.sends = send}, {}, {.output = 0}}},
         "xxxxx",
         "P--P-"},
        {"fed by a muted submix", {{toFirst}, {{.sends = send, .isMuted = true}, {}}}, "xxxx", "P---"},
    };
    for (const auto& [name, plan, locks, previewed] : cases) {
        const ISequenceRef sequence = mStudio.Build(plan);
        // Taken before any lock or file exists, as the measure for both comparisons below.
        const Samples live = mStudio.Hear(sequence, 0, kLength);
        EXPECT_TRUE(AreAlike(Heard(Lock(sequence, locks)), live)) << name;
        Render(sequence);
        EXPECT_EQ(Count(sequence), 0u) << name;
        EXPECT_EQ(PlayedFromPreviews(sequence), previewed) << name;
        EXPECT_TRUE(AreAlike(Heard(sequence), live)) << name;
    }
}

TEST_F(AudioPreviews, PlayInPlaceOfTheirTracksAndMeetThemInOneFrame)
{
    const auto reads = std::make_shared<int>();
    const Sound counted = [=](SInt64 inFrame, UInt32) { return ++*reads, inFrame == 5 ? 1.0f : 0.0f; };
    const ISequenceRef sequence = mStudio.Build(
        {{{.clips = {{100, 1000, 0, counted}}, .output = 0}, {.clips = {{100, 1000, 0, Impulse(5)}}}}, {{}}});
    // Delays of 170, 340, 510 and 680 frames for the two tracks, the submix and the master. They
    // have to be made up for on a live path as on one from a file, or the clicks would miss each
    // other.
    for (UInt32 delay = 0; const AudioTrackImplRef& track : GroupOf(sequence)->GetAllTracks())
        mStudio.AddEffect(track, ORX::NewInstance<DelayFilter>(delay += 170));
    Samples click(2, std::vector<float>(kLength));
    // Both clips start at 100 and click in their frame 5, so the clicks meet at 105 and add up to
    // 2.
    click[0][105] = click[1][105] = 2;

    // The first track is rendered before the counter is reset, so that every later render and
    // playback can take its file instead of reading the source.
    Render(Lock(sequence, "x---"));
    *reads = 0;
    for (const char* locks : {"x---", "x-x-", "xxxx"}) {
        Render(Lock(sequence, locks));
        EXPECT_TRUE(AreAlike(Heard(sequence), click)) << locks;
    }
    EXPECT_EQ(*reads, 0);
}

TEST_F(AudioPreviews, NeverOutliveAnAudibleEdit)
{
    // Turns a function that creates an action into an edit that performs it. The copy of inCreate
    // matters, since the edit runs after this call has returned.
    const auto does = [&](auto inCreate) -> Edit { return [=, this](const auto& s) { mStudio.Do(inCreate(s)); }; };
    const auto innerOf = [](const ISequenceRef& s) { return InnerOf(ClipOf(s, 1)); };
    const std::pair<const char*, Edit> edits[] = {
        {"mute of a clip", does([](auto s) { return ClipOf(s, 0)->CreateSetMutedAction(true); })},
        {"gain", does([](auto s) { return IAudioClipRef(ClipOf(s, 0)->GetClip())->CreateSetGainAction(0.5f); })},
        {"direction", does([](auto s) { return ClipOf(s, 0)->GetClip()->CreateSetPlayBackwardsAction(false); })},
        {"speed", [&](auto s) { SetSpeed(ClipOf(s, 0), 2); }},
        {"transition", [&](auto s) { mStudio.AddTransition(TrackOf(s, 0), {100, 100, 300}); }},
        {"mute of the half before",
         [&](auto s) {
             mStudio.AddEffect(ClipOf(s, 0), ORX::NewInstance<EchoFilter>(9));
             mStudio.Do(TrackRef(TrackOf(s, 0))->CreateRazorAction(AtFrame(500)));
             // Both halves get their files while the first is still audible; the mute is then the
             // only change after this render.
             Render(Lock(s));
             mStudio.Do(ClipOf(Lock(s, "----"), 0)->CreateSetMutedAction(true));
         }},
        {"effect of a clip", [&](auto s) { mStudio.AddEffect(ClipOf(s, 0), ORX::NewInstance<EchoFilter>(9)); }},
        {"parameters of an effect",
         [](auto s) {
             const IComponentRef volume = ClipOf(s, 0)->GetComponentChain()->GetComponent(0);
             // A constant copy takes the place of the swelling volume. It is put in directly,
             // without an action, so the change has to be noticed from the effect itself.
             const IComponentParamRef flat = volume->GetParam(1)->Clone();
             IComponentParamPrivateRef(flat)->SetTimeVarying(false, false);
             volume->SetParams({volume->GetParam(0), flat});
         }},
        {"channels of a clip",
         [](auto s) { IAudioClipRef(ClipOf(s, 0)->GetClip())->SetChannelType(MF::kAudioChannelType_Mono); }},
        {"another source",
         [&](auto s) { ClipOf(s, 0)->GetChildClip()->Retarget(mStudio.MakeFootage({.sound = Noise(8)}), {}); }},
        {"another clip", does([&](auto s) {
             const IMasterClipRef footage = mStudio.MakeFootage({.sound = Noise(8)});
             return ClipOf(s, 0)->CreateSetChildClipAction(footage->CreateAudioChildClip(0, kStudioRate));
         })},
        {"fade that slides",
         [&](auto s) {
             mStudio.AddTransition(TrackOf(s, 0), {100, 100, 300});
             Render(Lock(s));
             Lock(s, "----");
             const ITrackItemRef fade(ClipOf(s, 0)->GetHead());
             // The fade keeps its length of 200 frames and slides from 100 to 50, so its length
             // alone could not tell the two apart.
             mStudio.Do(fade->CreateSetStartAction(AtFrame(50)));
             mStudio.Do(fade->CreateSetEndAction(AtFrame(250)));
         }},
        {"ripple", does([](auto s) { return TrackRef(TrackOf(s, 0))->CreateRippleAction({}, AtFrame(9), false); })},
        {"fader", [&](auto s) { mStudio.Set(MixOf(s)->GetSubMixTrack(0)->GetFader()->GetParam(0), 0.25f); }},
        {"automation", does([](auto s) { return TrackOf(s, 0)->CreateSetAutomationModeAction(kAutomationMode_Off); })},
        {"fader that is moved while its keyframes are off",
         [&](auto s) {
             mStudio.Do(TrackOf(s, 0)->CreateSetAutomationModeAction(kAutomationMode_Off));
             // Rendered again with the keyframes off, so that the fader's own value is the only
             // thing that changes afterwards.
             Render(Lock(s));
             const MF::IControlRef fader(TrackOf(Lock(s, "----"), 0)->GetFader()->GetParam(0));
             fader->SetControlValue(MF::ParamValue<float>(0.5f));
             fader->CommitControlValue();
         }},
        {"output", does([](auto s) {
             return MixOf(s)->CreateAssignAudioTrackAction(TrackOf(s, 0), MixOf(s)->GetMasterTrack()->GetID());
         })},
        {"removed track", does([](auto s) { return GroupOf(s)->CreateRemoveClipTrackAction(1); })},
        {"solo", [](auto s) { MixOf(s)->SetTrackSolo(TrackOf(s, 1), true); }},
        {"nested mute", does([&](auto s) { return TrackRef(TrackOf(innerOf(s), 0))->CreateSetMutedAction(true); })},
        {"nested solo of an empty track",
         [&](auto s) { MixOf(innerOf(s))->SetTrackSolo(TrackOf(innerOf(s), 1), true); }},
        {"automation of a clip", [](auto s) { ClipOf(s, 0)->SetAutomationMode(kAutomationMode_Off); }},
        {"speed curve", [&](auto s) { BendTime(ClipOf(s, 1), 600, 300); }},
        {"nested solo while the track is removed",
         [&](auto s) {
             // Taken before the track goes, because there is no clip to find it by afterwards. The
             // solo is set while the nested sequence is out of the mix, and Undo then brings it
             // back changed.
             const ISequenceRef inner = innerOf(s);
             mStudio.Do(GroupOf(s)->CreateRemoveClipTrackAction(1));
             MixOf(inner)->SetTrackSolo(TrackOf(inner, 1), true);
             mStudio.document->Undo();
         }},
    };
    ClipPlan swelling = kBackwards;
    swelling.volume = kSwell;
    std::deque<MixPlan> inners;
    for (const auto& [name, edit] : edits) {
        // The empty second track is there to be soloed, which silences the first. A deque does not
        // move its elements as it grows, so the pointer in each outer plan stays valid and no two
        // edits share a nested plan.
        const MixPlan& inner = inners.emplace_back(MixPlan{{Playing(1), {}}});
        ExpectToHear(name,
                     {{{.clips = {swelling}, .volume = kSwell, .output = 0}, {.clips = {{0, 1100, 0, {}, &inner}}}},
                      {{.volume = 0.5f}}},
                     edit);
    }
}

// Neither edit changes what the host says of the state of the file.
TEST_F(AudioPreviews, NeverOutliveAnEditOfTheirMedia)
{
    using Deprecated::IMediaRef;
    const auto quiet = AudioFormat{.sound = Noise(8)};
    const std::pair<const char*, std::function<void(const IMediaRef&)>> edits[] = {
        {"another file",
         [&](const IMediaRef& media) {
             const auto info = MakeMediaInfo({.audio = quiet, .isGenerated = media->GetFileKey().empty()});
             mStudio.Do(media->CreateSetMediaInfoAction(info, kStudioRate));
         }},
        {"importer preferences",
         [&](const IMediaRef& media) {
             // The sound is swapped directly, and the new preferences are the only sign that the
             // media may sound different.
             InfoOf(media)->file.audio = quiet;
             mStudio.Do(media->CreateSetImporterPrefsAction({7}));
         }},
        {"sample rate",
         [&](const IMediaRef& media) {
             const auto sound = media->GetStream(kMediaType_Audio);
             mStudio.Do(sound->CreateOverrideFrameRateAction(true, kelmediatypes::kFrameRate_Audio96000));
         }},
    };
    for (const bool isKnownToTheCache : {true, false})
        for (const auto& [name, edit] : edits) {
            const ISequenceRef sequence = mStudio.Build({{{}}});
            const IMediaRef media =
                MakeMedia({.video = kNone, .audio = AudioFormat{.sound = Noise(7)}, .isGenerated = !isKnownToTheCache});
            mStudio.AddClip(TrackOf(sequence, 0), MasterClipFactory::CreateMasterClip({media}, {}), kBackwards);
            ExpectToHear(name, sequence, [&](const ISequenceRef&) { edit(media); });
        }
}

TEST_F(AudioPreviews, OfANestedSequenceFollowItsMutedSubmixWhichStillSounds)
{
    const MixPlan inner{{Playing(1, {.output = 0})}, {{.isMuted = true}}};
    // The plain mix has the same rule: a muted submix goes on feeding its output, so its fader
    // stays audible.
    ExpectToHear("fader", {{{.clips = {{0, 1100, 0, {}, &inner}}}}}, [&](const ISequenceRef& s) {
        mStudio.Set(MixOf(InnerOf(ClipOf(s, 0)))->GetSubMixTrack(0)->GetFader()->GetParam(0), 0.25f);
    });
}

TEST_F(AudioPreviews, OfATrackKeepTheEchoesBehindItsLastClipWhenTheSequenceGrows)
{
    // The clip ends at 700, and its echoes go on behind it, past the end of the sequence as it is
    // first rendered. Once the second track makes the sequence longer, that tail can be heard.
    const ISequenceRef sequence = mStudio.Build({{{.clips = {{0, 700, 0, Noise(1)}}}, {}}});
    mStudio.AddEffect(TrackOf(sequence, 0), ORX::NewInstance<EchoFilter>(400));
    ExpectToHear("longer", sequence, [&](const ISequenceRef&) {
        mStudio.AddClip(TrackOf(sequence, 1), mStudio.MakeFootage({.sound = Noise(2)}), {0, kLength});
    });
}

TEST_F(AudioPreviews, TellAFadeInFromAFadeOutOverAWholeClip)
{
    const MixPlan plan{{{.clips = {{100, 900, 0, Noise(1)}}, .transitions = {{100, 100, 900}}}}};
    ExpectToHear("fade", plan, [&](const ISequenceRef& s) {
        // Both fades cover frames 100 to 900, so only the cut tells them apart: at frame 300 the
        // one has a gain of 0.25 and the other 0.75. The old one is fetched first, as the clip no
        // longer leads to it once its head is cleared.
        const TransitionTrackItemRef fadeIn = ClipOf(s, 0)->GetHead();
        mStudio.Do(ClipTrackItem::CreateSetHeadTransitionAction(ClipOf(s, 0), nullptr));
        mStudio.Do(ClipTrack::CreateRemoveItemAction(IClipTrackRef(TrackOf(s, 0)), fadeIn));
        mStudio.AddTransition(TrackOf(s, 0), {100, 900, 900});
    });
}

TEST_F(AudioPreviews, FollowTheMixDownOfSurroundSound)
{
    ExpectToHear("mix-down", {{Playing(1, {.layout = kAudioChannelType_51})}},
                 [](const ISequenceRef&) { AR::AudioChannelMix::Set51MixdownType(AR::k51Mixdown_Front); });
    // The mix-down type is static and not part of the sequence, so it is put back for the tests
    // that follow.
    AR::AudioChannelMix::Set51MixdownType(AR::k51Mixdown_All);
}

TEST_F(AudioPreviews, FollowSoloAndCameras)
{
    const MixPlan both{{Playing(1), Playing(2)}}, second{{Playing(2)}};
    const ISequenceRef sequence = Lock(mStudio.Build(both));
    MixOf(sequence)->SetTrackSolo(TrackOf(sequence, 1), true);
    Render(sequence);
    MixOf(sequence)->SetTrackSolo(TrackOf(sequence, 1), false);
    // The files made during the solo must not be taken for the full mix.
    Render(sequence);
    EXPECT_TRUE(AreAlike(Heard(sequence), Reference(both)));

    MixOf(sequence)->RenderMulticamPreview(1, nullptr);
    IAudioPreviewSourceRef camera;
    MixOf(sequence)->GetMulticamPreviewSource(camera, 1);
    EXPECT_TRUE(AreAlike(Listen(SourceAudioGenerator::Create(camera), {}, kLength), Reference(second)));
    // The variable still holds the second camera, so asking for one without a file has to clear
    // it.
    MixOf(sequence)->GetMulticamPreviewSource(camera, 0);
    EXPECT_FALSE(camera);
    EXPECT_TRUE(AreAlike(Heard(sequence), Reference(both)));

    const ISequenceRef loaded = Open(ToXML(sequence), kLoadMode_KeepIDs);
    // Until the media are online, the loaded sequence has another identity than the saved one, and
    // its files could not be matched.
    ASSERT_TRUE(
        DeliverUntil([&] { return GetRenderIdentity(*GroupOf(loaded)) == GetRenderIdentity(*GroupOf(sequence)); }));
    MixOf(loaded)->GetMulticamPreviewSource(camera, 1);
    EXPECT_TRUE(camera);
}

TEST_F(AudioPreviews, OfACameraLeaveTheOtherTracksToWhoeverPlaysThemMeanwhile)
{
    const MixPlan both{{Playing(1), Playing(2)}};
    Samples meanwhile;
    ISequenceRef sequence;
    bool isPlaying = false;
    MixPlan watched = both;
    watched.tracks[0].clips[0].sound = [&, plain = Noise(1)](SInt64 inFrame, UInt32 inChannel) {
        // The first read during the render starts a playback of the whole mix; while Build runs,
        // sequence is still null and nothing starts. The temporary thread is joined at the end of
        // its statement, so the render stands still until the listener is done. The flag is set
        // first, because the listener reads this sound as well and must not start another thread.
        if (sequence && !std::exchange(isPlaying, true))
            std::jthread([&] { meanwhile = Listen(MixOf(sequence), {}, kLength); });
        return plain(inFrame, inChannel);
    };
    sequence = mStudio.Build(watched);
    MixOf(sequence)->RenderMulticamPreview(0, nullptr);
    EXPECT_TRUE(AreAlike(meanwhile, Reference(both)));
}

TEST_F(AudioPreviews, OfACameraStayWithItsTrackWhenAnEmptyOneIsInserted)
{
    const MixPlan cameras{{Playing(1), Playing(2)}};
    for (const bool isBackwards : {false, true}) {
        const ISequenceRef sequence =
            mStudio.Build({{{.clips = {{.start = 0, .end = 1100, .nested = &cameras, .isBackwards = isBackwards}}}}});
        const ISequenceContentRef content(ClipOf(sequence, 0)->GetClip()->GetContent());
        mStudio.Do(content->CreateSetIsMulticamAction(true));
        mStudio.Do(content->CreateSelectTrackIndexAction(1));
        // The selected index is 1 before and after, but the camera at it changes from the second
        // to the first, since the empty track moves both up by one. A file named by the index
        // alone would play the wrong camera.
        ExpectToHear(isBackwards ? "backwards" : "forwards", sequence, [&](const ISequenceRef&) {
            mStudio.Do(ITrackGroupRef(MixOf(content->GetSequence()))
                           ->CreateInsertClipTrackAction(
                               TrackFactory::CreateAudioClipTrack(kAudioChannelType_Stereo, kStudioRate, {}), 0));
            mStudio.Do(content->CreateSelectTrackIndexAction(1)); // the first camera
        });
    }
}

TEST_F(AudioPreviews, ThatAreMissingLeaveTheTrackInTheRenderOfItsSubmix)
{
    const MixPlan plan{{Playing(1, {.output = 0})}, {{}}};
    // Locked but not rendered, so the track has no file. The submix has to mix it live instead of
    // leaving a gap.
    const ISequenceRef sequence = Lock(mStudio.Build(plan));
    ToXML(sequence);
    const IAudioRenderableRef submix =
        CreateMixTrackSourceAudioGenerator(MixOf(sequence), MixOf(sequence)->GetSubMixTrack(0));
    EXPECT_TRUE(AreAlike(Listen(submix, {}, kLength), Reference(plan)));
}

TEST_F(AudioPreviews, OfAMulticamSourceAreOneForEachCamera)
{
    const MixPlan cameras{{Playing(1), Playing(2)}};
    const ISequenceRef sequence = mStudio.Build({{{.clips = {{0, 1100, 0, {}, &cameras}}}}});
    const ISequenceContentRef content(ClipOf(sequence, 0)->GetClip()->GetContent());
    mStudio.Do(content->CreateSetIsMulticamAction(true));
    // Both cameras count, not just the selected one, so that switching later finds a file ready.
    EXPECT_EQ(Count(sequence), 2u);
    Render(sequence);
    mStudio.Do(content->CreateSelectTrackIndexAction(1));
    EXPECT_EQ(Count(sequence), 0u);
    EXPECT_TRUE(AreAlike(Heard(sequence), Reference({{Playing(2)}})));
    EXPECT_TRUE(MixOf(content->GetSequence())->GetClipTrackWaveformSource(1));
}

// Playback changes a speed by itself, but the render of a preview does not.
TEST_F(AudioPreviews, ForPlaybackIncludeTheChangesOfSpeedThatGoIntoThem)
{
    for (const bool isBackwards : {true, false}) {
        static const MixPlan plans[] = {{{Playing(1)}}, {{Playing(1)}}};
        const ISequenceRef sequence = mStudio.Build(
            {{{.clips = {{.start = 0, .end = 900, .nested = &plans[isBackwards], .isBackwards = isBackwards}}}}});
        const ISequenceRef inner = ISequenceContentRef(ClipOf(sequence, 0)->GetClip()->GetContent())->GetSequence();
        SetSpeed(ClipOf(inner, 0), 2);
        for (int effects = 0; !isBackwards && effects < 15; ++effects) // makes it too costly to play live
            mStudio.AddEffect(ClipOf(inner, 0), ORX::NewInstance<AudioFilter>("Plain"));

        // A clip at speed 2 adds nothing to this count when it is played directly. Here it does,
        // because a file is rendered that contains it.
        EXPECT_EQ(Count(sequence, kPreviewMode_Costly), isBackwards ? 3u : 2u);
        Render(sequence, kPreviewMode_Costly);
        EXPECT_EQ(Count(sequence, kPreviewMode_Costly), 0u) << isBackwards;
    }
}

TEST_F(AudioPreviews, OfAReversedSequenceHaveItsEffectsAsTheySoundForwards)
{
    constexpr SInt64 kEnd = 20000;
    const MixPlan inner{{{.clips = {{0, kEnd, 0, Noise(1)}}}}};
    for (const PreviewMode mode : {kPreviewMode_All, kPreviewMode_Costly, kPreviewMode_WithinCostly}) {
        const ISequenceRef sequence =
            mStudio.Build({{{.clips = {{.start = 0, .end = kEnd, .nested = &inner, .isBackwards = true}}}}});
        const ISequenceRef nested = InnerOf(ClipOf(sequence, 0));
        // Echoes follow their sound when played forwards, so in the reversed sequence they have to
        // come before it.
        if (mode == kPreviewMode_All) mStudio.AddEffect(TrackOf(nested, 0), ORX::NewInstance<EchoFilter>(3000));
        Samples backwards = Listen(MixOf(nested), {}, kEnd);
        for (std::vector<float>& channel : backwards) std::ranges::reverse(channel);

        mStudio.previews->DeleteAllPreviewFiles();
        Render(sequence, mode);
        EXPECT_EQ(Count(sequence, mode), 0u) << mode;
        EXPECT_TRUE(AreAlike(Listen(MixOf(sequence), {}, kEnd), backwards)) << mode;
    }
}

TEST_F(AudioPreviews, WithinANestedSequenceAreCountedAndSoughtOnceForAllItsCuts)
{
    constexpr int kCount = 30, kPlenty = 100000;
    MixPlan inner{{{.clips = {{.start = 0, .end = 9, .isBackwards = true}}}}}, outer{{{}}};
    // Thirty cuts inside, and thirty clips outside that all play the start of the same nested
    // sequence, where the reversed clip lies.
    for (SInt64 start = 10; start <= 10 * kCount; start += 10) {
        inner.tracks[0].clips.push_back({start, start + 9});
        outer.tracks[0].clips.push_back({start, start + 9, 0, {}, &inner});
    }
    const ISequenceRef sequence = mStudio.Build(outer);
    EXPECT_EQ(Count(sequence), 2u);
    const auto progress = ORX::NewInstance<StopAfter>(kPlenty);
    GroupOf(sequence)->RenderPendingPreviews(kPreviewMode_All, Gather(MixOf(sequence)), progress);
    EXPECT_EQ(Count(sequence), 0u);
    // The progress counts down each time it is asked, from a number too large to run out. Looking
    // at every inner cut for every outer clip would take some 900 looks; the limit is 225.
    EXPECT_LT(kPlenty - progress->questions, kCount * kCount / 4);
}

// Each level plays the one below twice, so there are a thousand paths to the clip at the bottom.
TEST_F(AudioPreviews, AreNamedAfterACopyByOneLookAtEachNestedSequence)
{
    struct CountingFilter final : AudioFilter {
        CountingFilter() : AudioFilter("Counting") {}
        void AppendToRenderHash(AudioHashAccumulator&, bool inForce) override { forced += inForce; }
        int forced = 0;
    };
    std::vector<MixPlan> levels(11, {{{}}});
    levels[0].tracks[0].clips = {{0, 300}};
    for (std::size_t level = 1; level < levels.size(); ++level)
        levels[level].tracks[0].clips = {{0, 300, 0, {}, &levels[level - 1]}, {300, 600, 0, {}, &levels[level - 1]}};

    const ISequenceRef sequence = mStudio.Build(levels.back());
    // Any path leads to the same lowest sequence, so following the first clips is enough.
    ISequenceRef lowest = sequence;
    while (ISequenceContentRef(ClipOf(lowest, 0)->GetClip()->GetContent())) lowest = InnerOf(ClipOf(lowest, 0));
    const auto filter = ORX::NewInstance<CountingFilter>();
    mStudio.AddEffect(ClipOf(lowest, 0), filter);

    const UTF16String name = GetRenderIdentity(*IAudioRenderableRef(TrackOf(sequence, 0)));
    const TemporaryFolder folder;
    NestedSequences nested;
    EXPECT_GE(GroupOf(sequence)->CopyPreviewFiles(nested, folder.GetPath()), 0);
    EXPECT_EQ(GetRenderIdentity(*IAudioRenderableRef(TrackOf(sequence, 0))), name);
    // One forced look in all, although ten doublings make 1024 paths to this clip.
    EXPECT_EQ(filter->forced, 1);
}

TEST_F(AudioPreviews, AreAnnouncedOnceByTheirTrackUnlessStopped)
{
    const ISequenceRef sequence = mStudio.Build({{{.clips = {kBackwards}}, Playing(1)}});
    const auto parent = ORX::NewInstance<TestNode>();
    mStudio.document->Add(parent);
    for (const UInt32 index : {0, 1}) parent->Add(INodePrivateRef(TrackOf(sequence, index)));
    const auto told = std::make_shared<std::string>();
    // Writes down the index of the track in each message. The handler holds its own share of the
    // text, so it can be called as long as the node lives.
    parent->onChildMessage = [=](const ORX::Message& inMessage) {
        if (const auto* info = ORX::MessageAs<TrackInfoChangedMessage>(inMessage))
            *told += std::to_string(info->subject->GetIndex());
    };
    const auto takeTold = [&] {
        ORX::Messaging::DeliverPosted();
        std::ranges::sort(*told);
        return std::exchange(*told, {});
    };
    const IAudioRenderableRef track(TrackOf(sequence, 0));

    // Stopped early: no file may be left behind, and no message sent.
    GroupOf(sequence)->RenderPendingPreviews(kPreviewMode_All, {}, ORX::NewInstance<StopAfter>(1));
    EXPECT_EQ(takeTold(), "");
    EXPECT_TRUE(mStudio.sourceFactory->GetFiles().empty());
    track->RenderPendingPreviews(kPreviewMode_All, {}, nullptr);
    // The message is posted, not sent at once, so nothing has arrived before the delivery.
    EXPECT_EQ(*told, "");
    EXPECT_EQ(takeTold(), "0");
    Render(sequence);
    // Unlike the render by a single track, that of the group has delivered its messages before it
    // returns.
    EXPECT_EQ(told->size(), 2u);
    EXPECT_EQ(takeTold(), "01");
    mStudio.previews->DeleteAllPreviewFiles();
    EXPECT_EQ(takeTold(), "01");
    EXPECT_EQ(Count(sequence), 1u);
}

TEST_F(AudioPreviews, AreRenderedWhereverPlaybackWasFasterToAskForThem)
{
    const ISequenceRef sequence = mStudio.Build({{{.clips = {kBackwards}}}});
    // Plays the mix at the moment a file is being created, so playback asks for the same preview
    // in the middle of its render. That must not keep the render from finishing.
    mStudio.sourceFactory->whileCreating = [&] { Heard(sequence); };
    Render(sequence);
    EXPECT_EQ(Count(sequence), 0u);
}

TEST_F(AudioPreviews, ThatASaveNamesSurviveThePurge)
{
    const ISequenceRef sequence = BuildWithFivePreviews();
    const IFileCacheRef files = GetBackend()->GetFileCache();
    PreProcessContext context(kContext, files->CreateTag(), {});
    // Tags what the sequence uses under the number of this save. The purge then drops items
    // without that tag, so the tag has to be committed first.
    GroupOf(sequence)->PreProcess(context);
    files->CommitTag(kContext, context.GetNumber());
    files->PurgeContext(kContext);

    ORX::UInt64 bytes = 0;
    for (const UTF16String& path : mStudio.sourceFactory->GetFiles()) bytes += ReadWholeFile(path).size();
    NestedSequences nested;
    EXPECT_EQ(GroupOf(sequence)->GetPreviewFilesSize(nested), bytes);
    EXPECT_EQ(mStudio.sourceFactory->GetFiles().size(), 3u); // those of cameras are tagged by who plays them
}

TEST_F(AudioPreviews, PlayAgainAfterALoadOnceTheMediaAreOnline)
{
    const ISequenceRef sequence = BuildWithFivePreviews();
    const Samples whole = Heard(sequence);
    const std::string text = ToXML(sequence);
    for (const Road road : kBothRoads) {
        const ISequenceRef loaded = Open(text, kLoadMode_KeepIDs, road);
        ASSERT_TRUE(
            DeliverUntil([&] { return GetRenderIdentity(*GroupOf(loaded)) == GetRenderIdentity(*GroupOf(sequence)); }));
        // All five are taken up from the text, among them the two cameras that a render of pending
        // previews leaves out.
        EXPECT_EQ(mStudio.previews->GetItemCount(), 5u);
        EXPECT_EQ(Count(loaded), 0u);
        EXPECT_TRUE(AreAlike(Heard(loaded), whole));
        IAudioPreviewSourceRef camera;
        MixOf(loaded)->GetMulticamPreviewSource(camera, 1);
        EXPECT_TRUE(IsComplete(camera));
    }
    Open(text, kLoadMode_NewAudioIDs);
    EXPECT_EQ(mStudio.previews->GetItemCount(), 0u);
}

// Their files are taken up unseen, since media hash differently until they are online.
TEST_F(AudioPreviews, ThatAFileRemembersForAnotherSoundNeverPlay)
{
    std::string text = ToXML(BuildWithFivePreviews());
    const std::string_view backwards = "<PlayBackwards>true";
    // The text now tells of a clip that plays forwards, but still names the file of the reversed
    // sound. Each replacement removes its own match, so the search ends.
    for (auto at = text.find(backwards); at != std::string::npos; at = text.find(backwards))
        text.replace(at, backwards.size(), "<PlayBackwards>false");
    const ISequenceRef loaded = Open(text, kLoadMode_KeepIDs);
    ASSERT_FALSE(ClipOf(loaded, 0)->GetClip()->GetPlayBackwards());
    EXPECT_GT(mStudio.previews->GetItemCount(), 0u);

    const auto isOnline = [&](ORX::UInt64 inTrack) {
        // Media that are not online yet are heard as silence, so a sample other than zero shows
        // that they are ready.
        return Listen(ClipOf(loaded, inTrack), {}, 8).at(0) != std::vector<float>(8);
    };
    ASSERT_TRUE(DeliverUntil([&] { return isOnline(0) && isOnline(1); }));
    const Samples withPreviews = Heard(loaded);
    mStudio.previews->DeleteAllPreviewFiles();
    // Forwards the clip needs no file, so Heard gives the live sound once the files are deleted.
    EXPECT_TRUE(AreAlike(withPreviews, Heard(loaded)));
}

TEST_F(AudioPreviews, WhoseFilesAreGoneAreRenderedAnew)
{
    const ISequenceRef sequence = BuildWithFivePreviews();
    // Written before the files are deleted, so it still names them.
    const std::string text = ToXML(sequence);
    mStudio.previews->DeleteAllPreviewFiles();
    EXPECT_EQ(ToXML(sequence).find("<PreviewID>"), std::string::npos);

    const ISequenceRef loaded = Open(text, kLoadMode_KeepIDs);
    EXPECT_EQ(mStudio.previews->GetItemCount(), 0u);
    ASSERT_TRUE(
        DeliverUntil([&] { return GetRenderIdentity(*GroupOf(loaded)) == GetRenderIdentity(*GroupOf(sequence)); }));
    // The clip, its track and the submix; cameras are not counted as pending.
    EXPECT_EQ(Count(loaded), 3u);
    Render(loaded);
    EXPECT_EQ(Count(loaded), 0u);
}

TEST_F(AudioPreviews, AreCopiedWithACollectedProjectUpToTheFirstFailure)
{
    const ISequenceRef sequence = BuildWithFivePreviews();
    // In this mode nothing goes into the cache, yet the loaded sequence keeps the names of its
    // files, which the copy below works from.
    const ISequenceRef loaded = Open(ToXML(sequence), kLoadMode_KeepAudioPreviews);
    EXPECT_EQ(mStudio.previews->GetItemCount(), 0u);

    const TemporaryFolder folder;
    NestedSequences nested;
    EXPECT_GE(GroupOf(loaded)->CopyPreviewFiles(nested, folder.GetPath()), 0);
    const std::vector<UTF16String> copies = ORX::Directory(folder.GetPath()).GetContainedFilePaths();
    EXPECT_EQ(copies.size(), 5u);
    const std::string text = ToXML(loaded);
    for (const UTF16String& path : copies) EXPECT_NE(text.find(ORX::NativePath(path)), std::string::npos);

    const TemporaryFolder blocked; // for the file of the first track
    // A folder of that name stands in the way of the file, so writing it fails.
    ORX::Directory::CreateOnDisk(blocked / u"Preview2.wav", true);
    EXPECT_LT(GroupOf(loaded)->CopyPreviewFiles(nested, blocked.GetPath()), 0);
}

} // namespace
} // namespace BE::Test
