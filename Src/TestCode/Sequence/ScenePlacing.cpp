// The edits of a scene that add and move clips and transitions.
#include "TestCode/Sequence/SequenceTestUtils.h"
#include "TestCode/Sequence/Stage.h"

namespace BE {

namespace {

using kelmediatypes::TickTime;

Edit Add(Stage& ioStage, const ITrackItemSelectionRef& inItems, double inOffset, const AddOptions& inOptions,
         bool inInsert)
{
    // The items become the scene's selection before the edit is performed, so a later Move or Trim
    // acts on what was added here.
    if (inOptions.select) ioStage.UseSelection(inItems);
    return ioStage.Perform(inInsert ? "Insert" : "Overwrite", [&] {
        return ioStage.GetEditor()->CreateAddItemsAction(
            inItems, TickTime(inOffset), inOptions.videoTracks, inOptions.audioTracks, ReadTargets(inOptions.targets),
            inInsert, inOptions.atFirstItem, inOptions.lockOthers, ToMediaType(inOptions.grid));
    });
}

// Copying the expanded selection leaves the scene's own selection in use; only the edit or query
// at hand works with the copy.
ITrackItemSelectionRef GetItemsToMove(const Stage& inStage, const MoveOptions& inOptions)
{
    return inOptions.expand ? inStage.GetEditor()->CopyExpandedSelection(inStage.GetSelection())
                            : inStage.GetSelection();
}

// Both queries are passed as a pointer of QueryAddItems' type, so QueryMoveItems has to keep the
// same signature. The answer pairs the name of the result with the feedback group that the query
// fills in. Neither ripple nor lockOthers is handed on, so they make no difference to a query.
Stage::Answer AskLanding(const Stage& inStage, decltype(&ISequenceEditor::QueryAddItems) inQuery,
                         const ITrackItemSelectionRef& inItems, double inOffset, const MoveOptions& inOptions)
{
    ITrackItemGroupRef feedback;
    const SequenceResult result = std::invoke(
        inQuery, *inStage.GetEditor(), inItems, TickTime(inOffset), inOptions.videoTracks, inOptions.audioTracks,
        inOptions.insert, inOptions.atFirstItem, ToMediaType(inOptions.grid), true, nullptr, &feedback);
    return {ToText(result), feedback};
}

// The media type comes from the track's name, but the item knows nothing of the index, which
// callers pass to the editor separately.
ITransitionTrackItemRef MakeTransition(const TrackName& inTrack, const TransitionOptions& inOptions)
{
    return SequenceTestUtils::CreateTestTransitionItem(inTrack.mediaType, TickTime(inOptions.duration),
                                                       inOptions.alignment);
}

} // namespace

kelcore::utility::Guid ToMediaType(Grid inGrid)
{
    // The grid is told to the editor as a media type: video for frames, audio for samples, and any
    // for none.
    return inGrid == Grid::kFrames ? kMediaType_Video : inGrid == Grid::kSamples ? kMediaType_Audio : kMediaType_Any;
}

Edit Scene::Overwrite(const Clips& inClips, double inOffset, AddOptions inOptions)
{
    // The clips are made before Perform starts, so an exception from making them is not taken for
    // a refusal of the edit.
    return Add(*mStage, mStage->Make(inClips), inOffset, inOptions, false);
}

Edit Scene::Insert(const Clips& inClips, double inOffset, AddOptions inOptions)
{
    return Add(*mStage, mStage->Make(inClips), inOffset, inOptions, true);
}

Edit Scene::InsertGap(double inStart, double inEnd)
{
    return mStage->Perform("InsertGap", [&] {
        // The gap is opened on all tracks, and its times keep to frames, as there are no options
        // to say otherwise.
        return mStage->GetEditor()->CreateInsertActionForTargets(
            TickTime(inStart), TickTime(inEnd), SequenceTestUtils::CreateAllTracksMap(), kMediaType_Video);
    });
}

Edit Scene::Paste(double inOffset, AddOptions inOptions)
{
    // The copies are taken before Add can replace the selection, so with the select option the old
    // selection is what gets pasted. A paste overwrites; it does not insert.
    return Add(*mStage, GetItemsToMove(*mStage, {.expand = true})->DeepClone(), inOffset, inOptions, false);
}

Query Scene::QueryAdd(const Clips& inClips, double inOffset, MoveOptions inOptions)
{
    return mStage->Ask("QueryAdd", [&] {
        return AskLanding(*mStage, &ISequenceEditor::QueryAddItems, mStage->Build(inClips), inOffset, inOptions);
    });
}

Edit Scene::Move(double inOffset, MoveOptions inOptions)
{
    return mStage->Perform("Move", [&] {
        // The items are fetched inside the function, so an exception from expanding the selection
        // counts as one of the edit itself.
        return mStage->GetEditor()->CreateMoveItemsAction(GetItemsToMove(*mStage, inOptions), TickTime(inOffset),
                                                          inOptions.videoTracks, inOptions.audioTracks,
                                                          inOptions.insert, inOptions.atFirstItem, inOptions.ripple,
                                                          inOptions.lockOthers, ToMediaType(inOptions.grid));
    });
}

Query Scene::QueryMove(double inOffset, MoveOptions inOptions)
{
    return mStage->Ask("QueryMove", [&] {
        return AskLanding(*mStage, &ISequenceEditor::QueryMoveItems, GetItemsToMove(*mStage, inOptions), inOffset,
                          inOptions);
    });
}

Edit Scene::AddTransition(std::string_view inTrack, double inTime, TransitionOptions inOptions)
{
    // Only the first name is used. If the text gives none, at() throws here, outside Perform, and
    // the row fails instead of seeing a refused edit.
    const TrackName track = ReadTrackNames(inTrack).at(0);
    return mStage->Perform("AddTransition", [&] {
        return mStage->GetEditor()->CreateAddTransitionAction(MakeTransition(track, inOptions), track.index,
                                                              TickTime(inTime), inOptions.oneSided,
                                                              ToMediaType(inOptions.grid));
    });
}

Query Scene::QueryAddTransition(std::string_view inTrack, double inTime, TransitionOptions inOptions)
{
    const TrackName track = ReadTrackNames(inTrack).at(0);
    return mStage->Ask("QueryAddTransition", [&] {
        ITrackItemGroupRef feedback;
        // Unlike the edit, the query is given the track's media type next to its index as well as
        // the item. A new transition is made for each call, so asking first and adding afterwards
        // does not share one.
        const SequenceResult result = mStage->GetEditor()->QueryAddTransition(
            MakeTransition(track, inOptions), track.mediaType, track.index, TickTime(inTime), inOptions.oneSided,
            ToMediaType(inOptions.grid), &feedback);
        return Stage::Answer{ToText(result), feedback};
    });
}

} // namespace BE
