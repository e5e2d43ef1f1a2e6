// Random edits of sound, each run played twice: with all the previews that it has ever rendered, and without any. For a
// longer search:
//
//     VELMORA_RANDOM_SEED=7 VELMORA_RANDOM_EDITS=10000 SequenceTests --gtest_filter='RandomSound.*'
#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Sequence/SequenceFactory.h"
#include "BE/Sequence/TrackFactory.h"
#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "BE/Video/IVideoPreviewCompileSettings.h"
#include "Sequence/Audio/Mixes.h"
#include "Sequence/AudioTrackGroup.h"
#include "Sequence/Random/RandomEdits.h"
#include "Support/AudioEffects.h"

namespace BE::Test {
namespace {

using namespace kelmediatypes;
using Deprecated::IMediaRef;

// Short runs keep the story of a failure short, and the number of edits asked for is divided by
// this to get the number of runs.
constexpr UInt32 kEditsPerRun = 20;

// One run of random edits on a small document of its own. All its choices come from the seed, so
// two runs with the same seed plan the same edits and listen at the same places, and differ only
// in whether old previews are kept.
class SoundRun {
public:
    SoundRun(UInt32 inSeed, bool inKeepsPreviews) : mDice(inSeed), mKeepsPreviews(inKeepsPreviews)
    {
        // The first draw of the run decides the frame rate of both sequences and of the video of
        // all files.
        const FrameRate rate = mDice.Of({kFrameRate_VideoPAL, kFrameRate_VideoNTSC});
        mRoom.painter.SetRates(rate, kStudioRate);
        mRoom.sequence = AddSequence(rate);
        mRoom.nested = AddSequence(rate);
        for (const FrameRate& soundRate : {kStudioRate, kFrameRate_Audio44100, kStudioRate}) AddFile(rate, soundRate);
        // The comparison picks the source: false is file 0, laid at time zero, and true is file 1,
        // laid at frame 8, halfway through the 16 frames of the first. The third file stays in the
        // list of sources without being laid here.
        for (const TickTime& start : {TickTime(), TickTime(8, rate)})
            Do(mRoom.nested->CreateAddItemsActionWithoutTargets(Select(mRoom.sources[start != kTime_Zero], rate), start,
                                                                0, 0, false, false, false, kMediaType_Video));
        // The nested sequence has to be the last source, since the main sequence is filled from
        // the back of this list.
        mRoom.sources.push_back(MasterClipFactory::CreateMasterClip(ISequenceRef(mRoom.nested), mStudio.sourceFactory));
        for (const IMasterClipRef& source : mRoom.sources) {
            mStudio.document->Add(INodePrivateRef(source));
            mRoom.painter.NameFixture(ITrackItemGroupRef(Select(source, rate)));
        }
        for (int track = 0; track < 2; ++track)
            Do(mRoom.sequence->CreateAddItemsActionWithoutTargets(Select(mRoom.sources.back(), rate), {}, 0, track,
                                                                  false, false, false, kMediaType_Video));
        for (const ClipTrackItemRef& item : GetItems()) {
            Do(ISequenceContentRef(item->GetClip()->GetContent())->CreateSetIsMulticamAction(true));
            mStudio.AddEffect(item, ORX::NewInstance<EchoFilter>(1000u)); // runs on over a razor cut
        }
        for (const SequenceRef& sequence : {mRoom.sequence, mRoom.nested})
            mStudio.AddEffect(TrackOf(sequence, 0), ORX::NewInstance<EchoFilter>(5000u));
        // Building the scene went through undoable actions too. Without this, GoBack could take
        // the scene itself apart.
        mStudio.document->ClearUndoStack();
    }

    // Answers what is heard after each edit.
    std::vector<Samples> Play()
    {
        std::vector<Samples> heard;
        for (UInt32 edit = 0; edit < kEditsPerRun; ++edit) {
            // Each edit and the listening after it have dice of their own, so the count of numbers
            // that one edit draws does not shift what later edits draw.
            Dice dice(mDice.Seed());
            if (dice.OneIn(5))
                GoBack(dice.From(1, 3));
            else
                Edit(dice);
            // What the edit has posted is delivered before listening, so that the sound is judged
            // after the reactions to it.
            ORX::Messaging::DeliverPosted();
            heard.push_back(Hear(dice));
        }
        return heard;
    }
    const std::string& GetStory() const { return mStory; }

private:
    // Makes a sequence with two video and two audio tracks. It joins the document before its
    // tracks are appended, as these are added by actions on the document.
    SequenceRef AddSequence(const FrameRate& inRate)
    {
        const SequenceRef sequence(
            SequenceFactory::CreateSequence(u"Mix", inRate, {0, 0, 720, 480}, kPixelAspectRatio_Square, {}, kStudioRate,
                                            kAudioChannelType_Stereo, mStudio.sourceFactory, nullptr, false));
        mStudio.document->Add(sequence);
        for (int track = 0; track < 2; ++track) {
            Do(sequence->CreateAppendClipTrackAction(TrackFactory::CreateVideoClipTrack(inRate)));
            Do(sequence->CreateAppendClipTrackAction(MakeTrack()));
        }
        Do(sequence->CreateSetInUseAction(true));
        return sequence;
    }
    IClipTrackRef MakeTrack() const
    {
        return TrackFactory::CreateAudioClipTrack(kAudioChannelType_Stereo, kStudioRate, mStudio.sourceFactory);
    }

    // Its sound follows the preferences of the importer.
    void AddFile(const FrameRate& inRate, const FrameRate& inSoundRate)
    {
        // The sound has to ask the media for its preferences, but the media can be made only with
        // the sound. This shared slot breaks the circle: it is null, which divides by 1, until the
        // finished media is put in. It holds a plain pointer, so the sound does not keep its own
        // media alive; mFiles does.
        const auto media = std::make_shared<Deprecated::IMedia*>();
        // The count of files is read before this one is added, so the three files get noises 0, 1
        // and 2 and can be told apart by ear. Preferences of size 2 divide the samples by 3.
        const Sound sound = [=, plain = Noise(UInt32(mFiles.size()))](SInt64 inFrame, UInt32 inChannel) {
            return plain(inFrame, inChannel) / float(1 + (*media ? (*media)->GetImporterPrefs().size() : 0));
        };
        mFiles.push_back(MakeMedia({.duration = TickTime(16, inRate),
                                    .video = VideoFormat{.rate = inRate},
                                    .audio = AudioFormat{.rate = inSoundRate, .sound = sound}}));
        *media = mFiles.back().Get();
        mRoom.sources.push_back(MasterClipFactory::CreateMasterClip({mFiles.back()}, {}));
    }
    static ITrackItemSelectionRef Select(const IMasterClipRef& inSource, const FrameRate& inRate)
    {
        return TrackItemSelectionFactory::CreateSelection(inSource, inRate, nullptr, false);
    }

    void Do(const IActionRef& inAction) const { mStudio.Do(inAction); }

    // Finds the clips on the audio tracks of the main sequence, read afresh on every call since
    // edits add and remove them. Clips inside the nested sequence are not among them.
    std::vector<ClipTrackItemRef> GetItems() const
    {
        std::vector<ClipTrackItemRef> items;
        for (const ClipTrackRef& track : GetAllTracks(*mRoom.sequence))
            for (TrackItem* const item : track->GetClipItemTrack().GetStoredItems())
                if (track->GetMediaType() == kMediaType_Audio) items.emplace_back(&ClipTrack::AsClip(item));
        return items;
    }

    // Undoes up to inCount steps and stops early at the state after the set-up. With one step
    // left, a count of 3 tells and does a single undo.
    void GoBack(int inCount)
    {
        for (; inCount > 0 && mStudio.document->CanUndo(); --inCount) {
            mStory += "\n  undo";
            mStudio.document->Undo();
        }
    }

    // Half of the edits come from the general planner, a sixth change a file and a third change a
    // clip. A plan without a create function is dropped and leaves no line in the story.
    void Edit(Dice& ioDice)
    {
        PlannedEdit edit;
        if (ioDice.OneIn(2))
            edit = PlanEdit(mRoom, ChooseEditKind(ioDice, false), ioDice);
        else
            edit = ioDice.OneIn(3) ? ChangeFile(ioDice) : ChangeClip(ioDice);
        if (!edit.create) return;
        // The text is written before the action is made, so an edit that throws while being
        // created is told as well. A refusal is part of the story, and both runs must refuse the
        // same edits.
        mStory += "\n  " + edit.text;
        try {
            if (const IActionRef action = edit.create()) Do(action);
        } catch (const std::exception&) {
            mStory += ", refused";
        }
    }

    // The dice are thrown while planning, and the returned function only uses what was drawn. It
    // holds the media by value because it runs after this method has returned.
    PlannedEdit ChangeFile(Dice& ioDice)
    {
        const IMediaRef media = ioDice.Of(mFiles);
        switch (ioDice.From(1, 4)) {
        case 1:
            return {"link a file to another one", [=] {
                        return media->CreateSetMediaInfoAction(
                            MakeMediaInfo({.duration = media->GetDuration(), .audio = AudioFormat{.sound = Noise(9)}}),
                            kStudioRate);
                    }};
        case 2: {
            // The size alone matters to the sound from AddFile: sizes 0, 1 and 2 leave it whole,
            // halve it or cut it to a third.
            const MF::BinaryData prefs(ORX::UInt32(ioDice.From(0, 2)));
            return {"importer preferences", [=] { return media->CreateSetImporterPrefsAction(prefs); }};
        }
        case 3: {
            const FrameRate rate = ioDice.Of({kStudioRate, kFrameRate_Audio96000});
            return {"sample rate",
                    [=] { return media->GetStream(kMediaType_Audio)->CreateOverrideFrameRateAction(true, rate); }};
        }
        default: return {"offline", [=] { return media->CreateSetOfflineAction(kMediaOffline_UserRequest); }};
        }
    }

    PlannedEdit ChangeClip(Dice& ioDice)
    {
        // Earlier edits may have removed all clips. The empty plan makes Edit do nothing then.
        const std::vector<ClipTrackItemRef> items = GetItems();
        if (items.empty()) return {};
        const IClipRef clip = ioDice.Of(items)->GetClip();
        // Empty for a clip of a file, which limits the throw below to the four edits that suit any
        // clip. The other four need a nested sequence.
        const ISequenceContentRef nested(clip->GetContent());
        // Drawn once for whichever edit follows. It indexes the three speeds, so it must stay
        // within 0 to 2; as a gain it gives 1, 1/2 or 1/3.
        const int number = ioDice.From(0, 2);
        switch (ioDice.From(1, nested ? 8 : 4)) {
        case 1:
            return {"speed", [=] { return clip->CreateSetPlaybackSpeedAction(std::array{0.7, 1.0, 1.37}[number]); }};
        case 2: return {"pitch", [=] { return clip->CreateSetMaintainAudioPitchAction(number == 0); }};
        case 3: return {"direction", [=] { return clip->CreateSetPlayBackwardsAction(number > 0); }};
        case 4: return {"gain", [=] { return IAudioClipRef(clip)->CreateSetGainAction(1 / float(1 + number)); }};
        case 5: return {"cameras", [=] { return nested->CreateSetIsMulticamAction(number > 0); }};
        case 6: return {"select a camera", [=] { return nested->CreateSelectTrackIndexAction(number); }};
        case 7:
            // The new track is made when the action is created, and inserting it at 0 moves each
            // camera up by one index.
            return {"insert an empty track before the cameras", [=, this] {
                        return ITrackGroupRef(MixOf(mRoom.nested))->CreateInsertClipTrackAction(MakeTrack(), 0);
                    }};
        default:
            return {
                "mute a camera", [=, this] {
                    // 0 unmutes track 0, 1 mutes track 1 and 2 mutes track 0.
                    return TrackRef(TrackOf(mRoom.nested, ORX::UInt64(number % 2)))->CreateSetMutedAction(number > 0);
                }};
        }
    }

    // Renders what is pending and listens to a random stretch of the mix. Previews are deleted
    // first in the run without them, so there nothing rendered after an earlier edit can be heard.
    // The dice are used alike in both runs.
    Samples Hear(Dice& ioDice)
    {
        if (!mKeepsPreviews) mStudio.previews->DeleteAllPreviewFiles();
        const IAudioRenderableRef mix(MixOf(mRoom.sequence));
        // The first pass renders in a mode chosen at random, so previews of different kinds pile
        // up over a run; the second asks for all of them. The nested sequences are gathered anew
        // for each pass.
        for (const PreviewMode mode :
             {ioDice.Of({kPreviewMode_Costly, kPreviewMode_WithinCostly, kPreviewMode_All}), kPreviewMode_All}) {
            NestedSequences nested;
            mix->GatherSequenceReferences(nested);
            mix->RenderPendingPreviews(mode, nested, nullptr);
        }
        return Listen(mix, AtFrame(ioDice.From(0, 20000)), 10000);
    }

    Dice mDice;
    // The one thing in which the two runs of a seed differ.
    const bool mKeepsPreviews;
    Studio mStudio;
    std::vector<IMediaRef> mFiles;
    CuttingRoom mRoom;
    std::string mStory;
};

// A preview that is reused although an edit has changed its sound makes the two runs differ. Each
// seed is played by two separate SoundRun objects, and their sound is compared edit by edit.
TEST(RandomSound, IsTheSameWithAllOldPreviewsAndWithoutAny)
{
    const auto play = [](UInt32 inSeed, bool inKeepsPreviews) {
        SoundRun run(inSeed, inKeepsPreviews);
        std::vector<Samples> heard = run.Play();
        return std::pair(std::move(heard), run.GetStory());
    };
    const UInt32 firstSeed = GetSetting("VELMORA_RANDOM_SEED", 1);
    // The division drops the rest: 119 edits give 5 runs, and fewer than 20 give none. With seed 7
    // and 10000 edits, the seeds 7 to 506 are played.
    const UInt32 runs = GetSetting("VELMORA_RANDOM_EDITS", 100) / kEditsPerRun;
    for (UInt32 seed = firstSeed; seed < firstSeed + runs; ++seed) {
        const auto [withPreviews, story] = play(seed, true);
        const auto [without, sameStory] = play(seed, false);
        // Comparing sound by index makes sense only if both runs did the same, so the stories are
        // compared first.
        ASSERT_EQ(story, sameStory);
        for (std::size_t edit = 0; edit < without.size(); ++edit)
            ASSERT_TRUE(AreAlike(withPreviews[edit], without[edit], 1e-5))
                << "seed " << seed << ", edit " << edit << story;
    }
}

} // namespace
} // namespace BE::Test
