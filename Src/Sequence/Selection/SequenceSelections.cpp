/*
 * Relates a selection to the sequence its items come from: which of them are on locked tracks,
 * which transitions belong to the chosen clips, and which ties hold between them.
 * SyncSelectionLinksAndGroups throws away the ties of the selection and rebuilds them from those
 * of the sequence, each cut down to its selected items by the two helpers. The methods that take a
 * selection change it in place, while CopySelection leaves the given one alone.
 */
#include <unordered_set>

#include "Sequence/ClipTrack.h"
#include "Sequence/Sequence.h"

// What a sequence does to selections of its items.
namespace BE {

namespace {

using Items = TrackItemGroup::Items;

Items GetSelected(const TrackItemGroup& inGroup, const TrackItemSelection& inSelection)
{
    return inGroup.GetItemsIf([&](const ITrackItemRef& item) { return bool(inSelection.FindItem(item)); });
}

void SelectPartOfLink(const Link& inLink, TrackItemSelection& ioSelection)
{
    // One item alone ties nothing. Of a link of three clips with two selected, the selection gets
    // a new link of those two.
    if (const Items items = GetSelected(inLink, ioSelection); items.size() >= 2)
        ioSelection.MergeLink(Link::Create(items));
}

void SelectPartOfGroup(const PersistentGroup& inGroup, TrackItemSelection& ioSelection)
{
    const PersistentGroupRef part = PersistentGroup::Create();
    part->AddItems(GetSelected(inGroup, ioSelection));
    if (part->GetItemCount() < 2) return;
    for (const LinkRef& link : inGroup.GetLinks())
        if (const Items items = GetSelected(*link, ioSelection); items.size() >= 2)
            part->MergeLink(Link::Create(items));

    // One linked clip is no group.
    const LinkRef link = part->FindLink(part->GetFirstTrackItem());
    // If all three items of the part are in one link, the link says everything. With a linked pair
    // and a third clip the counts are 2 and 3, and the group is kept.
    if (link && link->GetItemCount() == part->GetItemCount())
        ioSelection.MergeLink(link);
    else
        ioSelection.MergeGroup(part);
}

} // namespace

bool Sequence::IsOnLockedTrack(const ITrackItemRef& inItem) const
{
    // An item outside the tracks counts as not locked, and the test spares it the lookup of a
    // track.
    return !IsUnattached(inItem) && GetTrackOf(TrackItemInfo(inItem))->IsLocked();
}

bool Sequence::HasLostClips(const ITrackItemRef& inItem) const
{
    const TransitionTrackItemRef transition(inItem);
    return transition && transition->IsInTrack() && GetTrackOf(TrackItemInfo(inItem))->HasLostClips(*transition);
}

void Sequence::RemoveLockedItems(const ITrackItemSelectionRef& inSelection) const
{
    TrackItemSelectionRef(inSelection)->RemoveItemsIf(std::bind_front(&Sequence::IsOnLockedTrack, this));
}

void Sequence::AddTransitionsToSelection(const ITrackItemSelectionRef& inSelection) const
{
    const TrackItemSelectionRef selection(inSelection);
    struct Sides {
        bool isOutgoingSelected = false, isIncomingSelected = false;
    };
    std::map<TransitionTrackItemRef, Sides> transitions;
    for (const ITrackItemRef& item : selection->GetTrackItems()) {
        const ClipTrackItemRef clip(item);
        // A clip comes in at its head and goes out at its tail. With a transition between two
        // selected clips, the first sets the outgoing side and the second the incoming side of the
        // same entry.
        if (clip && clip->GetHead()) transitions[clip->GetHead()].isIncomingSelected = true;
        if (clip && clip->GetTail()) transitions[clip->GetTail()].isOutgoingSelected = true;
    }

    Items missing;
    // A side without a clip counts as selected, so a transition at the edge of a gap needs just
    // its one neighbour. Between two clips it needs both.
    for (const auto& [transition, sides] : transitions)
        if ((sides.isOutgoingSelected || !transition->HasOutgoingClip()) &&
            (sides.isIncomingSelected || !transition->HasIncomingClip()) && !selection->FindItem(transition) &&
            !HasLostClips(transition))
            missing.push_back(transition);
    selection->AddItems(missing);
}

void Sequence::SyncSelectionLinksAndGroups(const ITrackItemSelectionRef& inSelection) const
{
    KEL_REQUIRE(inSelection != NULL);
    const TrackItemSelectionRef selection(inSelection);
    selection->ClearGroups();
    selection->ClearLinks();

    // Each selected member leads to the same link or group, so those already handled are
    // remembered by address. A group of ten selected clips is thus merged once and not ten times.
    std::unordered_set<const ItemHolder*> seen;
    for (const ITrackItemRef& item : selection->GetTrackItems()) {
        const ClipTrackItemRef clip(item);
        if (!clip) continue;
        const PersistentGroupRef group = clip->IsGrouped() ? FindGroup(item) : nullptr;
        if (group && seen.insert(group.Get()).second) SelectPartOfGroup(*group, *selection);
        const LinkRef link = clip->IsLinked() ? FindLink(item) : nullptr;
        if (link && seen.insert(link.Get()).second) SelectPartOfLink(*link, *selection);
    }
}

TrackItemSelectionRef Sequence::CopySelection(const ITrackItemSelectionRef& inSelection, bool inKeepLockedItems) const
{
    KEL_REQUIRE(inSelection != NULL);
    const TrackItemSelectionRef selectionImpl(inSelection);
    KEL_REQUIRE(selectionImpl != NULL);
    const TrackItemSelectionRef copy = selectionImpl->CreateCopy();
    if (!inKeepLockedItems) RemoveLockedItems(copy);
    return copy;
}

IActionRef Sequence::CreateRemoveUnattachedItemsAction(bool inExecuteForward, bool inExecuteBackward)
{
    return mSelection->CreateRemoveUnattachedItemsAction(inExecuteForward, inExecuteBackward);
}

} // namespace BE
