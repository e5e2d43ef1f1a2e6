/*
 * Renders a clip or a whole mix block by block, moves one control to 0.1 on the way, writes the
 * recorded automation into the document and checks when the keyframes hold that value. The fixture
 * rides the control and reads the keyframes back; the tests build the sound and work out the times
 * to expect. Those times belong to whatever owns the control, so speed, direction and in-point of
 * a clip change them. The written keyframes are undone after each mode, so that the next one meets
 * the same document.
 */
#include "AR/AudioRendererFactory.h"
#include "BE/Clip/IChildClip.h"
#include "BE/Component/IAudioComponentParamPrivate.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Sequence/TrackItemFactory.h"
#include "Component/AudioSend.h"
#include "MF/Control.h"
#include "Sequence/Audio/Mixes.h"
#include "Sequence/AudioTrackImpl.h"
#include "Sequence/ClipTrackItem.h"
#include "Support/AudioEffects.h"

namespace BE::Test {
namespace {

using kelmediatypes::FrameRate;
using kelmediatypes::TickTime;

constexpr UInt32 kBlock = 500;
// The touch comes at frame 4000, before the ninth block, and the sound stops at 20000, after
// forty. Both are whole numbers of blocks, which the loop in Ride relies on.
constexpr SInt64 kTouched = 8 * kBlock, kStopped = 40 * kBlock;
constexpr UInt32 kModes[] = {kAutomationMode_Latch, kAutomationMode_Touch, kAutomationMode_Write};

class AutomationInMix : public testing::Test {
protected:
    // Takes hold of a control while the sound plays, and moves it to 0.1.
    void Ride(const ORX::ORXUnknownRef& inSound, const IComponentParamRef& inParam, UInt32 inMode, SInt64 inStart = 0,
              SInt64 inTouched = kTouched)
    {
        IAudioComponentParamPrivateRef(inParam)->SetAutomationMode(inMode);
        AR::IAudioRenderContextRef context;
        AR::AudioRendererFactory::CreateAudioRenderContext(kBlock, true, false, {}, AtFrame(kStopped), 0, {}, {}, {},
                                                           false, false, false, false, context);
        AR::IAudioGeneratorRef player;
        ASSERT_GE(IAudioRenderableRef(inSound)->CreateRenderer(context, player), 0);
        context->FinishBuild();
        AR::IAudioTrackRenderableItemRef(player)->Place({}, AtFrame(kStopped), {}, kStudioRate);
        player->Prepare();
        AR::AudioBuffer block;
        block.Init(2, kBlock);
        // The touch is found by equality, so inTouched must lie a whole number of blocks after
        // inStart and before kStopped, or the control never moves. The value is set between two
        // calls of Render: with the defaults eight blocks play untouched, and the block from 4000
        // is the first to be rendered after the move.
        for (SInt64 frame = inStart; frame < kStopped; frame += kBlock) {
            if (frame == inTouched) MF::IControlRef(inParam)->SetControlValue(MF::ParamValue<float>(0.1f));
            player->Render(AtFrame(frame), block);
        }
        // The recording is written as one compound action while the player has yet to be finished,
        // so a single Undo takes all its keyframes back.
        const ICompoundActionRef write = CreateCompoundAction();
        IComponentParamEditorRef(inParam)->WriteAutomation(write, kelmediatypes::kTime_Min, kelmediatypes::kTime_Max);
        mStudio.Do(IActionRef(write));
        player->Finish();
    }

    // What its keyframes come to: "0.5 0.1@0.25-0.75 0.5", in seconds.
    struct Level {
        float value;
        double start, end;
    };
    // Joins neighbouring keyframes of equal value into one level, from the time of the first to
    // that of the last. Keyframes of 0.5 at 0, 0.1 at 0.25, 0.1 at 0.75 and 0.5 at 1 give three
    // levels, the middle one from 0.25 to 0.75. A value that comes back later opens a new level,
    // since only the last one is compared.
    static std::vector<Level> LevelsOf(const IComponentParamRef& inParam)
    {
        const auto keyframes =
            IComponentParamPrivateRef(inParam)->GetKeyframeVector(kelmediatypes::kTime_Min, kelmediatypes::kTime_Max);
        std::vector<Level> levels;
        for (std::size_t i = 0; i < keyframes->GetCount(); ++i) {
            // The cast is unchecked, so this works for float parameters only.
            const auto& keyframe = static_cast<const MF::Keyframe<float>&>(keyframes->GetKeyframe(i));
            const double time = keyframe.GetPosition().ToSeconds();
            if (levels.empty() || levels.back().value != keyframe.GetValue())
                levels.push_back({keyframe.GetValue(), time, time});
            levels.back().end = time;
        }
        return levels;
    }

    // Rides the control once in each mode and expects 0.1 from inStart to inEnd, in seconds of the
    // time that the parameter's keyframes use, which need not be that of the sound being played.
    void ExpectHeld(const ORX::ORXUnknownRef& inSound, const IComponentParamRef& inParam, double inStart, double inEnd)
    {
        for (const UInt32 mode : kModes) {
            Ride(inSound, inParam, mode);
            const std::vector<Level> levels = LevelsOf(inParam);
            // The value can be looked up exactly because it is the same float constant that Ride
            // sets.
            const auto held = std::ranges::find(levels, 0.1f, &Level::value);
            ASSERT_NE(held, levels.end()) << mode;
            // At most one level before the hold, the hold itself and one after it. A dip or a step
            // within the hold would split it and raise the count.
            EXPECT_LE(levels.size(), 3u) << mode;
            EXPECT_NEAR(held->start, inStart, 0.05) << mode;
            EXPECT_NEAR(held->end, inEnd, 0.05) << mode;
            mStudio.document->Undo();
        }
    }

    // Googletest makes a new fixture for each test, so documents are not shared between tests,
    // only between the rides of one.
    Studio mStudio;
};

TEST_F(AutomationInMix, AHeldControlOfAClipIsLevelAtAnyRateAndSpeed)
{
    struct Speed {
        double speed;
        bool isBackwards = false, keepsPitch = false;
    };
    for (const FrameRate& rate : {kelmediatypes::kFrameRate_Audio32000, kelmediatypes::kFrameRate_Audio44100,
                                  kStudioRate, kelmediatypes::kFrameRate_Audio96000})
        for (const auto& [speed, isBackwards, keepsPitch] :
             {Speed{1}, Speed{1.37}, Speed{0.5}, Speed{1, true}, Speed{1.37, true}, Speed{1.37, false, true}}) {
            SCOPED_TRACE(testing::Message() << rate.GetValue() << " at " << speed << isBackwards << keepsPitch);
            const IChildClipRef child = mStudio.MakeFootage({.rate = rate})->CreateAudioChildClip(0, rate);
            mStudio.Do(child->GetClip()->CreateSetPlaybackSpeedAction(speed));
            mStudio.Do(child->GetClip()->CreateSetPlayBackwardsAction(isBackwards));
            mStudio.Do(child->GetClip()->CreateSetMaintainAudioPitchAction(keepsPitch));
            // The item is rendered by itself, with no sequence around it, so the times depend on
            // the clip alone.
            const ITrackItemRef item(
                TrackItemFactory::CreateClipTrackItem(child, kStudioRate, mStudio.sourceFactory, 0));
            const IComponentParamRef volume =
                mStudio.AddEffect(item, ORX::NewInstance<VolumeFilter>("Volume"))->GetParam(1);
            const double length = Studio::kMediaFrames / kStudioRate.GetValue();
            // Keyframes of an effect on a clip count in the time of its media: at speed 0.5, a
            // touch at frame 4000 of the timeline is expected at 2000.
            const double start = AtFrame(kTouched).ToSeconds() * speed, end = AtFrame(kStopped).ToSeconds() * speed;
            // Played backwards, the media is heard from its end, so the hold is mirrored: the stop
            // gives its earlier edge and the touch its later one.
            if (isBackwards)
                ExpectHeld(item, volume, length - end, length - start);
            else
                ExpectHeld(item, volume, start, end);
        }
}

// The transitions begin and end within blocks, and so do the pieces of the nested sequences. The effect of one hears
// again what lies before each cut. The other one is slow, and reads ahead beyond a cut that follows the touch at once.
TEST_F(AutomationInMix, AHeldControlIsLevelWhereverItIs)
{
    const std::vector<ClipPlan> clips = {{0, 9876, 1000}, {9876, 30000, 1000}};
    const std::vector<TransitionPlan> cuts = {{4321, 9876, 12345}};
    // The nested clip below starts at 333 and also plays from 333, so times within it equal those
    // outside, and its case needs no shift.
    const MixPlan inner{{{.clips = clips, .transitions = cuts, .volume = 0.5f}}}, slow = inner;
    const ISequenceRef sequence = mStudio.Build({{{.clips = clips,
                                                   .transitions = cuts,
                                                   .volume = 0.5f,
                                                   .pan = {0.5f},
                                                   .sends = {{0, false, 0.5f}},
                                                   .output = 0},
                                                  {.clips = {{333, 30000, 333, {}, &inner}}},
                                                  {.clips = {{0, 30000, 0, {}, &slow}}}},
                                                 {{.volume = 0.5f}}});
    const IAudioTrackGroupRef mix = MixOf(sequence);
    const AudioTrackImplRef track(TrackOf(sequence, 0));
    const ISequenceRef nested = InnerOf(ClipAt(sequence, 1, 333));
    const IComponentRef volume = mStudio.AddEffect(ClipAt(sequence, 0, 0), ORX::NewInstance<VolumeFilter>("Volume"));
    mStudio.AddEffect(ClipAt(sequence, 1, 333), ORX::NewInstance<EchoFilter>(1000));
    mStudio.Do(ClipTrackItemRef(ClipAt(sequence, 2, 0))->GetClip()->CreateSetPlaybackSpeedAction(0.5));
    // The cut falls at 5400, inside the block from 5000 and less than three blocks after the
    // touch.
    mStudio.Do(TrackRef(TrackOf(sequence, 2))->CreateRazorAction(AtFrame(kTouched + 1400)));
    for (const SInt64 cut : {4567, 12000}) mStudio.Do(TrackRef(TrackOf(sequence, 1))->CreateRazorAction(AtFrame(cut)));

    const double start = AtFrame(kTouched).ToSeconds(), end = AtFrame(kStopped).ToSeconds();
    // The clip plays from its frame 1000 and sounds until its transition ends at 12345, not just
    // to the cut at 9876. Its hold is therefore expected from 5000 to 13345 in its own time, and
    // ends before the sound stops.
    const double in = AtFrame(1000).ToSeconds(), clipEnd = AtFrame(12345).ToSeconds();
    // The parameters are fetched after the cuts, so the slow track is that of the piece which
    // begins at 0. At half speed its hold runs from 2000 to 10000.
    const struct {
        const char* name;
        IComponentParamRef param;
        double start, end;
    } cases[] = {
        {"track", track->GetFader()->GetParam(0), start, end},
        {"panner", IComponentRef(track->GetPanner())->GetParam(0), start, end},
        {"send", track->GetSends().at(0)->GetParam(0), start, end},
        {"panner of a send", track->GetSends().at(0)->GetParam(2), start, end},
        {"submix", mix->GetSubMixTrack(0)->GetFader()->GetParam(0), start, end},
        {"nested track", TrackOf(nested, 0)->GetFader()->GetParam(0), start, end},
        {"slow track", TrackOf(InnerOf(ClipAt(sequence, 2, 0)), 0)->GetFader()->GetParam(0), start / 2, end / 2},
        {"clip", volume->GetParam(1), start + in, clipEnd + in}};
    for (const auto& [name, param, from, to] : cases) {
        SCOPED_TRACE(name);
        ExpectHeld(mix, param, from, to);
    }
}

// The times expected are those of the touch and the stop as they stand, with nothing added for the
// delay of the effect.
TEST_F(AutomationInMix, AnEffectWithADelayIsRecordedWhereItWasHeard)
{
    struct LateFilter final : DelayFilter {
        LateFilter() : DelayFilter("Late", {0.5f}, 4000) {}
        // A clone starts from the constructor's values; nothing is copied from this instance here.
        AR::IAudioFilterRef Clone() override { return ORX::NewInstance<LateFilter>(); }
    };
    const ISequenceRef sequence = mStudio.Build({{Playing(1)}});
    const IComponentRef effect = mStudio.AddEffect(TrackOf(sequence, 0), ORX::NewInstance<LateFilter>());
    ExpectHeld(MixOf(sequence), effect->GetParam(1), AtFrame(kTouched).ToSeconds(), AtFrame(kStopped).ToSeconds());
}

// Effects with a delay are filled with what lies before the start.
TEST_F(AutomationInMix, NothingIsRecordedBeforeTheStart)
{
    const MixPlan plan{{Playing(1, {.volume = 0.5f}), Playing(2)}};
    const ISequenceRef sequence = mStudio.Build(plan);
    // The delay of 1507 frames is no whole number of blocks, so the filling does not end neatly on
    // one.
    for (const UInt32 track : {0, 1})
        mStudio.AddEffect(TrackOf(sequence, track), ORX::NewInstance<DelayFilter>(3 * kBlock + 7));
    const IComponentParamRef volume = TrackOf(sequence, 0)->GetFader()->GetParam(0);
    for (const UInt32 mode : kModes) {
        Ride(MixOf(sequence), volume, mode, kTouched, kTouched);
        // Level 0 is the volume before the touch and level 1 the hold. Playing starts at the touch
        // itself, so the tolerance is far tighter than in ExpectHeld: a keyframe from the filling
        // would lie earlier and fail.
        EXPECT_NEAR(LevelsOf(volume).at(1).start, AtFrame(kTouched).ToSeconds(), 1e-6) << mode;
        mStudio.document->Undo();
    }
}

} // namespace
} // namespace BE::Test
