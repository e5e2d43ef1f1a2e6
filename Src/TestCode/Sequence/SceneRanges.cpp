// The edits of a scene that cut, remove, link and group.
#include "TestCode/Sequence/SequenceTestUtils.h"
#include "TestCode/Sequence/Stage.h"

namespace BE {

namespace {

using kelmediatypes::TickTime;

// With no track named, the edit is aimed at the map of all tracks; otherwise ReadTargets parses
// the string, so a caller has to name each track it wants touched.
TrackTargets Targets(std::string_view inTracks)
{
    return inTracks.empty() ? SequenceTestUtils::CreateAllTracksMap() : ReadTargets(inTracks);
}

// The comparison is exact, so only kEndOfTime itself maps to kTrackTime_Max; any other number is
// taken as seconds.
TickTime End(double inSeconds) { return inSeconds == kEndOfTime ? kTrackTime_Max : TickTime(inSeconds); }

} // namespace

Edit Scene::Razor(double inPosition, std::string_view inTracks)
{
    // The lambda refers to the parameters by reference, so Perform has to run it before this
    // method returns. The same holds for the other edits here.
    return mStage->Perform("Razor", [&] {
        return mStage->GetEditor()->CreateRazorActionForTargets(TickTime(inPosition), Targets(inTracks),
                                                                kMediaType_Video);
    });
}

Edit Scene::Lift(double inStart, double inEnd, std::string_view inTracks)
{
    // Lift leaves a hole and moves nothing: on three one-second clips, Lift(1, 2) gives "0 A 1 - 2
    // C 3".
    return mStage->Perform("Lift", [&] {
        return mStage->GetEditor()->CreateLiftActionForTargets(TickTime(inStart), End(inEnd), Targets(inTracks));
    });
}

Edit Scene::Extract(double inStart, double inEnd, std::string_view inTracks)
{
    // Extract closes the gap: the same range on the same clips gives "0 A 1 C 2", with C moved
    // from 2 to 1.
    return mStage->Perform("Extract", [&] {
        return mStage->GetEditor()->CreateExtractActionForTargets(TickTime(inStart), End(inEnd), Targets(inTracks));
    });
}

Edit Scene::RazorTrack(std::string_view inTrack, double inPosition, RazorOptions inOptions)
{
    // Just the first name counts, even if the string names more tracks. It is read before Perform,
    // so a bad name fails outside the edit.
    const TrackName track = ReadTrackNames(inTrack).at(0);
    return mStage->Perform("RazorTrack", [&] {
        // With linked set, the cut reaches the partner on the other kind of track too; the group
        // suite razors v0 and expects audio to be split as well.
        return mStage->GetEditor()->CreateRazorTrackAction(track.mediaType, track.index, TickTime(inPosition),
                                                           inOptions.linked, kMediaType_Any);
    });
}

Edit Scene::LiftTrack(std::string_view inTrack, double inStart, double inEnd)
{
    const TrackName track = ReadTrackNames(inTrack).at(0);
    return mStage->Perform("LiftTrack", [&] {
        return mStage->GetEditor()->CreateLiftTrackAction(track.mediaType, track.index, TickTime(inStart), End(inEnd));
    });
}

Edit Scene::ExtractTrack(std::string_view inTrack, double inStart, double inEnd)
{
    const TrackName track = ReadTrackNames(inTrack).at(0);
    return mStage->Perform("ExtractTrack", [&] {
        return mStage->GetEditor()->CreateExtractTrackAction(track.mediaType, track.index, TickTime(inStart),
                                                             End(inEnd));
    });
}

Edit Scene::Remove(RemoveOptions inOptions)
{
    return mStage->Perform("Remove", [&] {
        // The sequence's current selection is what goes, so a Select has to come first. With
        // ripple set, later clips move up to close the gap.
        return mStage->GetEditor()->CreateRemoveItemsAction(mStage->GetSelection(), inOptions.ripple);
    });
}

Scene& Scene::LinkItems(std::string_view inItems, Where inWhere)
{
    const ITrackItemSelectionRef items = mStage->Pick(inItems, inWhere);
    // Gives checks the edit and hands back the scene, which lets tests chain several links or
    // groups.
    return mStage->Perform("Link", [&] { return mStage->GetEditor()->CreateLinkAction(items); }).Gives("", inWhere);
}

Scene& Scene::UnlinkItem(std::string_view inItem, Where inWhere)
{
    // The link has to be found before the edit. With false, GetLink answers NULL for an item that
    // sits in a group, so this suits clips that are linked but not grouped.
    const ITrackItemGroupRef link = mStage->GetSequence()->GetLink(mStage->FindItem(inItem, inWhere), false);
    return mStage->Perform("Unlink", [&] { return mStage->GetEditor()->CreateUnlinkAction(link); }).Gives("", inWhere);
}

Scene& Scene::GroupItems(std::string_view inItems, Where inWhere)
{
    const ITrackItemSelectionRef items = mStage->Pick(inItems, inWhere);
    return mStage->Perform("Group", [&] { return mStage->GetEditor()->CreateGroupAction(items); }).Gives("", inWhere);
}

Scene& Scene::UngroupItems(std::string_view inItems, Where inWhere)
{
    // The picked selection also answers the group interface, and the ungroup action takes that
    // form.
    const ITrackItemGroupRef items(mStage->Pick(inItems, inWhere));
    return mStage->Perform("Ungroup", [&] { return mStage->GetEditor()->CreateUngroupAction(items); })
        .Gives("", inWhere);
}

} // namespace BE
