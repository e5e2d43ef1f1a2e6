// The creators for tracks, removals, links and selections.
#include "Sequence/SequenceEditor.h"

#include "BE/Clip/IMasterClip.h"
#include "Core/CompoundAction.h"
#include "Sequence/Action/LinkActions.h"
#include "Sequence/Action/RemoveActions.h"
#include "Sequence/Action/SequenceStateActions.h"
#include "Sequence/Action/SequenceTrackActions.h"
#include "Sequence/TrackWalk.h"

namespace BE {

// The cast has no run-time check. It holds only as long as a SequenceEditor exists solely as a
// base of a Sequence; on a free-standing one the behaviour would be undefined. The creators below
// reach the sequence through it to name the target of their actions.
SequenceRef SequenceEditor::GetSequence() { return static_cast<Sequence*>(this); }

IActionRef SequenceEditor::CreateAddTrackGroupAction(const ITrackGroupRef& inTrackGroup)
{
    return CreateAction(SequenceAddTrackGroupAction{GetSequence(), inTrackGroup});
}

IActionRef SequenceEditor::CreateAppendClipTrackAction(const IClipTrackRef& inTrack)
{
    KEL_REQUIRE(inTrack != NULL);
    return CreateAction(SequenceAppendClipTrackAction{GetSequence(), inTrack});
}

IActionRef SequenceEditor::CreateInsertClipTrackAction(const IClipTrackRef& inTrack, ORX::UInt64 inIndex)
{
    KEL_REQUIRE(inTrack != NULL);
    return CreateAction(SequenceInsertClipTrackAction{GetSequence(), inTrack, inIndex});
}

// The track is named by media type and index, not by reference as in the append and insert
// creators, so there is no pointer to require here.
IActionRef SequenceEditor::CreateRemoveClipTrackAction(const Guid& inMediaType, ORX::UInt64 inIndex)
{
    return CreateAction(SequenceRemoveClipTrackAction{GetSequence(), inMediaType, inIndex});
}

// Hands over to the Sequence overload with kDropLockedItems, so locked items stay out of the
// removal. The last argument has no effect: the overload takes it as an unnamed parameter.
IActionRef SequenceEditor::CreateRemoveItemsAction(const ITrackItemSelectionRef& inSelection, bool inRipple,
                                                   ORX::UInt64 inUnused)
{
    return GetSequence()->CreateRemoveItemsAction(inSelection, inRipple, inUnused, kDropLockedItems);
}

// Builds two actions in a fixed order: the removal, then a sweep for items that are no longer
// attached. The sweep has to come second, since it is the removal that can leave such items
// behind.
IActionRef Sequence::CreateRemoveItemsAction(const ITrackItemSelectionRef& inSelection, bool inRipple, ORX::UInt64,
                                             bool inKeepLockedItems)
{
    KEL_REQUIRE(inSelection != NULL);
    // The action needs the implementation class, so the reference is converted and tested again.
    // The first test catches a null argument, the second a selection of some other class.
    const TrackItemSelectionRef groupImpl(inSelection);
    KEL_REQUIRE(groupImpl != NULL);
    // Counts the selection as it was given, before CopySelection filters it. Three items that are
    // all locked pass this test, although the copy may then hold none of them.
    KEL_REQUIRE(groupImpl->GetItemCount() > 0);
    const SequenceRemoveItemsAction removal{this, CopySelection(inSelection, inKeepLockedItems), inRipple, nullptr};
    return ComposeActions({CreateAction(removal), CreateRemoveUnattachedItemsAction(true, false)});
}

// Wraps the one clip in a list. A list of one is in order by itself, so the sorting that the
// overload below does isn't needed here.
IActionRef Sequence::CreateDeleteChildClipsAction(const IMasterClipRef& inMasterClip, const Guid& inMediaType,
                                                  bool inRipple)
{
    KEL_REQUIRE(inMasterClip != NULL);
    return CreateAction(DeleteChildClipsAction{this, {inMasterClip}, inMediaType, inRipple});
}

// The form for many clips covers all media types and doesn't ripple. An empty list is accepted and
// gives an action without clips.
IActionRef Sequence::CreateDeleteChildClipsAction(const std::vector<IMasterClipRef>& inMasterClips)
{
    for (const IMasterClipRef& inMasterClip : inMasterClips) KEL_REQUIRE(inMasterClip != NULL);
    DeleteChildClipsAction deletion{this, inMasterClips, kMediaType_Any, false};
    // The action is to hold its clips in std::less order, so keep that for any new way of filling
    // mMasterClips. The sort works on the action's own list and leaves the caller's vector as it
    // was; a list already in order is only scanned. Duplicates stay in.
    if (!std::ranges::is_sorted(deletion.mMasterClips, std::less<>()))
        std::ranges::sort(deletion.mMasterClips, std::less<>());
    return CreateAction(deletion);
}

IActionRef SequenceEditor::CreateLinkAction(const ITrackItemSelectionRef& inSelection)
{
    KEL_REQUIRE(inSelection != NULL);
    return GetSequence()->CreateLinkItemsAction(ITrackItemGroupRef(inSelection));
}

IActionRef SequenceEditor::CreateUnlinkAction(const ITrackItemGroupRef& inLink)
{
    KEL_REQUIRE(inLink != NULL);
    const LinkRef linkImpl(inLink);
    KEL_REQUIRE(linkImpl != NULL);
    // A link ties at least two items together, so a link of one is refused here, while
    // CreateUngroupAction accepts a group of one.
    KEL_REQUIRE(linkImpl->GetItemCount() >= 2);
    return CreateAction(SequenceUnlinkItemsAction{GetSequence(), linkImpl});
}

IActionRef SequenceEditor::CreateGroupAction(const ITrackItemSelectionRef& inSelection)
{
    KEL_REQUIRE(inSelection != NULL);
    return GetSequence()->CreateGroupItemsAction(ITrackItemGroupRef(inSelection));
}

IActionRef SequenceEditor::CreateUngroupAction(const ITrackItemGroupRef& inGroup)
{
    KEL_REQUIRE(inGroup != NULL);
    // The converted reference serves only for the tests; the action receives the interface
    // reference that came in.
    const TrackItemGroupRef groupImpl(inGroup);
    KEL_REQUIRE(groupImpl != NULL);
    KEL_REQUIRE(groupImpl->GetItemCount() >= 1);
    return CreateAction(SequenceUngroupItemsAction{GetSequence(), inGroup});
}

// Works on a copy, so the caller's selection keeps its locked items. Slip and slide get their
// items from here.
ITrackItemSelectionRef SequenceEditor::CopyEditableSelection(const ITrackItemSelectionRef& inSelection)
{
    return GetSequence()->CopySelection(inSelection, kDropLockedItems);
}

// Rebuilds the transitions from the selected clips instead of trusting the selection. A transition
// picked without its clips drops out, and one that was missed beside a selected clip comes in.
// Unattached transitions stay, because no clip could bring them back.
ITrackItemSelectionRef SequenceEditor::CopyExpandedSelection(const ITrackItemSelectionRef& inSelection)
{
    const SequenceRef sequence = GetSequence();
    const TrackItemSelectionRef copy = sequence->CopySelection(inSelection, kDropLockedItems);
    // A transition travels with its clips, whether it was selected or not.
    copy->RemoveItemsIf(
        [](const ITrackItemRef& item) { return item->GetType() == kTrackItemType_Transition && !IsUnattached(item); });
    sequence->AddTransitionsToSelection(copy);
    // Comes last, so that links and groups are matched against the final set, with the transitions
    // already in it.
    sequence->SyncSelectionLinksAndGroups(copy);
    return copy;
}

// Reduces the selection to one edit point per track. With A, B and C selected on a track, the head
// side gives A and the tail side gives C. Any side other than head counts as tail, so callers have
// to check the side first.
ITrackItemSelectionRef SequenceEditor::NormalizeTrimSelection(const ITrackItemSelectionRef& inSelection,
                                                              SequenceTrimType inSide)
{
    KEL_REQUIRE(inSelection != NULL);
    const SequenceRef sequence = GetSequence();
    const auto editPoints = ORX::NewInstance<TrackItemSelection>();
    ForEachTrack(*sequence, *TrackItemGroupRef(inSelection), [&](ClipTrack&, const ClipItems& clips) {
        // Taking front() or back() relies on ForEachTrack passing no empty list, and on the clips
        // being in time order.
        editPoints->AddItem(inSide == kSequenceTrimType_Head ? clips.front() : clips.back());
    });
    // Locked clips go after the choice, not before it. If A is locked in the example above, its
    // track yields no head edit point; B doesn't take its place. The result can therefore be
    // empty.
    sequence->RemoveLockedItems(editPoints);
    return editPoints;
}

ITrackItemSelectionRef SequenceEditor::NormalizeSelection(const ITrackItemSelectionRef& inSelection,
                                                          SequenceTrimType inSide)
{
    return NormalizeTrimSelection(inSelection, inSide);
}

IActionRef SequenceEditor::CreateAddDVDLayoutTreeAction(const IDVDLayoutTreeRef& inDVDLayoutTree)
{
    KEL_REQUIRE(inDVDLayoutTree != NULL);
    return CreateAction(SequenceAddDVDLayoutTreeAction{GetSequence(), inDVDLayoutTree});
}

} // namespace BE
