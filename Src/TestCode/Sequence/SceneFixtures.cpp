// The time lines that scenarios begin with. Each is built by the editor, and compared with what it was to become.
#include <algorithm>

#include "Sequence/ClipTrackItem.h"
#include "TestCode/Sequence/SequenceTestUtils.h"
#include "TestCode/Sequence/Stage.h"

namespace BE {

namespace {

using namespace SequenceTestUtils;

// The chosen video rate goes to the sequence and to its video tracks alike, while audio tracks run
// at 48000 in either case.
ISequenceRef CreateEmptySequence(const EmptyTracks& inTracks)
{
    const FrameRate videoRate =
        inTracks.isNTSC ? kelmediatypes::kFrameRate_VideoNTSC : kelmediatypes::kFrameRate_Video30;
    const ISequenceRef sequence = CreateSequence(videoRate);
    const ISequenceEditorRef editor(sequence);
    CreateClipTracks(editor, kMediaType_Video, inTracks.videoTracks, videoRate);
    CreateClipTracks(editor, kMediaType_Audio, inTracks.audioTracks, kelmediatypes::kFrameRate_Audio48000);
    return sequence;
}

// Runs of clips, with a hole as long as one clip between them.
struct Pattern {
    // Two runs of three clips of one second give clips from 0 to 3, a hole from 3 to 4, and clips
    // from 4 to 7.
    int tracks, runs;
    Clips run;
    double transitionDuration = 0; // at every cut
};

// Makes each fixture twice, once in the sequence through the editor and once as the text that it
// should give, and Build compares the two. The picture and the links pile up as runs are added, so
// a builder is good for one Build.
class FixtureBuilder {
public:
    FixtureBuilder(Stage& ioStage, const Pattern& inPattern)
        : mStage(ioStage), mPattern(inPattern), mSequence(CreateEmptySequence({inPattern.tracks, inPattern.tracks})),
          mClipLength(inPattern.run.duration), mTransitionLength(inPattern.transitionDuration)
    {}

    Scene& Build(Where inWhere)
    {
        for (ORX::UInt64 track = 0; track < ORX::UInt64(mPattern.tracks); ++track)
            for (int run = 0; run < mPattern.runs; ++run) AddRun(track, mClipLength * ((mPattern.run.count + 1) * run));
        // The stage gets the sequence only when it is complete. The steps before went through
        // Execute and not through Perform, so they are not edits of the scenario.
        Scene& scene = mStage.Begin(mSequence);
        const Stage::State& state = mStage.GetState();
        Stage::Report("the fixture", Compare(mPicture, state.picture), inWhere);
        // Compare takes a missing track for an empty one, so the number of tracks needs a check of
        // its own.
        ORX_CHECK(state.picture.size() == std::size_t(2 * mPattern.tracks));
        // The links were noted track by track, but are compared in order of their starts. The sort
        // is stable, so links that start together stay in the order of their tracks: va0 at 0, va1
        // at 0, va0 at 1, va1 at 1.
        std::ranges::stable_sort(mLinks, {}, &decltype(mLinks)::value_type::first);
        const bool isLinked = std::ranges::equal(mLinks, state.links, {}, &decltype(mLinks)::value_type::second);
        Stage::Report("the fixture", isLinked && state.groups.empty() ? "" : " is not made of linked pairs", inWhere);
        return scene;
    }

private:
    std::string Print(const TickTime& inTime) const { return mStage.GetPainter().Print(inTime); }
    // Index 0 is the start of the run and index count is its end, so a run of three clips has four
    // cuts.
    TickTime GetCut(const TickTime& inStart, int inIndex) const { return inStart + mClipLength * inIndex; }

    void AddRun(ORX::UInt64 inTrack, const TickTime& inStart)
    {
        const ISequenceEditorRef editor(mSequence);
        const ITrackItemSelectionRef clips = mStage.MakeFixture(mPattern.run);
        Execute(editor->CreateAddItemsActionWithoutTargets(clips, inStart, ORX::SInt64(inTrack), ORX::SInt64(inTrack),
                                                           false, false, false, kMediaType_Video));
        for (const Guid& mediaType : {kMediaType_Video, kMediaType_Audio}) {
            // The clips have to be on the track before this, as the transitions are placed at
            // their cuts. Both ends of the run count as cuts, hence the <=.
            for (int cut = 0; mPattern.transitionDuration != 0 && cut <= mPattern.run.count; ++cut)
                Execute(editor->CreateAddTransitionAction(CreateTestTransitionItem(mediaType, mTransitionLength, 0.5f),
                                                          inTrack, GetCut(inStart, cut), false, kMediaType_Video));
            Draw({mediaType, inTrack}, inStart, *ITrackItemGroupRef(clips));
        }
    }

    void Draw(const TrackName& inTrack, const TickTime& inStart, const ITrackItemGroup& inClips)
    {
        std::vector<ITrackItemRef> clips;
        inClips.GetItemsOfMediaType(inTrack.mediaType, clips);
        ORX_CHECK(clips.size() == std::size_t(mPattern.run.count));
        Words& words = mPicture[inTrack];
        // Words are there already only if an earlier run was drawn, so the hole's "-" comes
        // between runs and never first.
        if (!words.empty()) words.push_back("-");
        for (int i = 0; i < mPattern.run.count; ++i) {
            // A picture shows only how an in point has changed.
            ORX_CHECK(ClipTrackItemRef(clips[i])->GetClip()->GetInPoint() == TickTime(mPattern.run.inPoint));
            const std::string letter = mStage.GetPainter().GetLetter(clips[i]);
            words.insert(words.end(), {DrawCut(inTrack, inStart, i), letter});
            // One entry stands for the whole pair, since "va0" means video and audio track 0
            // alike. Noting it for the audio as well would list each link twice.
            if (inTrack.mediaType == kMediaType_Audio) continue;
            const TickTime start = GetCut(inStart, i);
            mLinks.emplace_back(start, "va" + std::to_string(inTrack.index) + ": " + Print(start) + ' ' + letter + ' ' +
                                           Print(start + mClipLength));
        }
        words.push_back(DrawCut(inTrack, inStart, mPattern.run.count));
    }

    // No clip has media to spare, so sound fades in where pictures dissolve.
    std::string DrawCut(const TrackName& inTrack, const TickTime& inStart, int inIndex) const
    {
        const TickTime cut = GetCut(inStart, inIndex);
        if (mPattern.transitionDuration == 0) return Print(cut);
        // Tested before the media type, because a run ends in a tail on both. With clips of 3 and
        // transitions of 1, the video cuts read 0>1, 2.5<3>3.5, 5.5<6>6.5 and 8<9, and the audio
        // cuts 0>1, 3>4, 6>7 and 8<9.
        if (inIndex == mPattern.run.count) return Print(cut - mTransitionLength) + '<' + Print(cut);
        if (inIndex == 0 || inTrack.mediaType == kMediaType_Audio)
            return Print(cut) + '>' + Print(cut + mTransitionLength);
        return Print(cut - mTransitionLength / 2) + '<' + Print(cut) + '>' + Print(cut + mTransitionLength / 2);
    }

    Stage& mStage;
    const Pattern mPattern;
    const ISequenceRef mSequence;
    const TickTime mClipLength, mTransitionLength;
    Picture mPicture;
    std::vector<std::pair<TickTime, std::string>> mLinks; // by their starts
};

} // namespace

Scene& Scene::Empty(int inTracks, Where inWhere) { return Empty({inTracks, inTracks}, inWhere); }

Scene& Scene::Empty(EmptyTracks inTracks, Where inWhere)
{
    mStage->Begin(CreateEmptySequence(inTracks));
    // The empty picture below would match any number of empty tracks, so they are counted first.
    ORX_CHECK(mStage->GetState().picture.size() == std::size_t(inTracks.videoTracks + inTracks.audioTracks));
    return Shows("", inWhere);
}

Scene& Scene::Filled(int inTracks, int inClips, double inDuration, Where inWhere)
{
    return Trimmed(inTracks, inClips, inDuration, 0, inWhere);
}

Scene& Scene::Trimmed(int inTracks, int inClips, double inDuration, double inHandle, Where inWhere)
{
    // A single run has no hole, and the same handle is spare on both sides of each clip.
    return FixtureBuilder(*mStage, {inTracks, 1, {inClips, inDuration, inHandle, inHandle}}).Build(inWhere);
}

Scene& Scene::Trio(int inTracks, int inTrios, double inDuration, Where inWhere)
{
    return Transitions(inTracks, inTrios, inDuration, 0, inWhere);
}

Scene& Scene::Transitions(int inTracks, int inTrios, double inDuration, double inTransitionDuration, Where inWhere)
{
    // The last audio clip of a run carries a whole transition at its head and another at its tail,
    // so two of them have to fit into one clip. For a Trio the length is 0, and the check still
    // asks for a duration above zero.
    KEL_REQUIRE_AS(inTransitionDuration < inDuration / 2, "inTransitionDuration < (inItemDuration / ORX::SInt32(2))");
    return FixtureBuilder(*mStage, {inTracks, inTrios, NewClips(3, inDuration), inTransitionDuration}).Build(inWhere);
}

} // namespace BE
