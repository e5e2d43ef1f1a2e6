/*
 * Keeps the clips and transitions of one track in two rows, mClips and mTransitions, and reports
 * their changes. Queries pick a row by item type and read it under mLock. Edits start as action
 * objects made by the Create methods, while AddItem, RemoveItem and ShiftItems change the rows,
 * and send messages after the lock is released. Messages from the items come back through
 * OnChildMessage, which turns them into changed time ranges of the track. An item in a row is also
 * a child node of the track, so the two must be kept in step.
 */
#include "Sequence/ClipTrack.h"

#include "BE/Sequence/ITrackItemGroup.h"
#include "BE/Sequence/TrackMessages.h"
#include "Core/TimeSpan.h"
#include "Sequence/Action/ClipTrackActions.h"
#include "Sequence/Action/TrackRangeActions.h"

namespace BE {

using kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;
using Lock = ORX::CriticalSectionLock;

namespace {

// Rejects null and any type but clip and transition. Empty items stand for gaps and so can't be
// added or removed.
void CheckItem(const ITrackItemRef& inItem)
{
    KEL_REQUIRE(inItem != NULL);
    KEL_REQUIRE(inItem->GetType() == kTrackItemType_Clip || inItem->GetType() == kTrackItemType_Transition);
    KEL_REQUIRE_AS(TrackItemRef(inItem) != NULL,
                   "ClipTrackItemRef(inItem) != NULL || TransitionTrackItemRef(inItem) != NULL");
}

// Covers everything from the earliest start to the latest end, gaps included: items at 10 to 20
// and 40 to 50 give 10 to 50. An empty list leaves the span empty, which callers test before
// sending.
TimeSpan SpanOf(const ClipTrack::ItemList& inItems)
{
    TimeSpan span;
    for (const ITrackItemRef& item : inItems) span.Widen(item->GetStart(), item->GetEnd());
    return span;
}

struct SetClipTrackInUseAction : SetAction<&ClipTrack::IsInUse, &ClipTrack::SetInUse> {
    void Commit(ITransaction& transaction) const
    {
        // The track's own flag is changed first; then each clip behind a clip item gets its action
        // in the same transaction, so track and clips change together. Transitions have no part in
        // this.
        SetAction::Commit(transaction);
        for (TrackItem* const item : mObject->GetClipItemTrack().GetStoredItems())
            transaction.AddAction(ClipTrack::AsClip(item).GetClip()->CreateSetInUseAction(mNewValue));
    }
};

} // namespace

ClipTrack::ClipTrack(const kelcore::utility::Guid& inMediaType, const char* inNodeName)
    : Track(inMediaType, inNodeName), mClips(inMediaType, kTrackItemType_Clip),
      mTransitions(inMediaType, kTrackItemType_Transition)
{}

// An item can outlive the track if something else refers to it, so its tie to this parent is cut
// here.
ClipTrack::~ClipTrack()
{
    for (const TrackItemTrack* row : {&mClips, &mTransitions})
        for (TrackItem* const item : row->GetStoredItems()) RemoveChild(item);
}

// No other thread knows the copy yet, and copying an item takes the backend lock, so this takes no lock of a track.
void ClipTrack::CopyFrom(const ClipTrack& inSource)
{
    Track::CopyFrom(inSource);
    mClips.CopyFrom(inSource.mClips);
    mTransitions.CopyFrom(inSource.mTransitions);
    // The copied items need this track as their parent, so this follows once both rows are filled.
    AdoptItems();
}

// After a copy, the clips still name the transitions of the source track. Each head and tail is
// replaced by its counterpart in inCopiedItems, and a clip without a transition at an end is left
// alone there.
void ClipTrack::RemapCopiedItems(const ITrackItemGroupRef& inCopiedItems, const ISequenceRef&)
{
    const auto copyOf = [&](const ITrackItemRef& inItem) {
        return ITransitionTrackItemRef(inCopiedItems->FindItem(inItem));
    };
    for (TrackItem* const item : mClips.GetStoredItems()) {
        ClipTrackItem& clip = AsClip(item);
        if (const TransitionTrackItemRef head = clip.GetHead()) clip.SetHeadTransition(copyOf(head));
        if (const TransitionTrackItemRef tail = clip.GetTail()) clip.SetTailTransition(copyOf(tail));
    }
}

// Makes the stored items children of the track without sending a change message from here. Needed
// wherever the rows are filled as a whole, by a copy or a read, and not through AddItem.
void ClipTrack::AdoptItems()
{
    for (const TrackItemTrack* row : {&mClips, &mTransitions})
        for (TrackItem* const item : row->GetStoredItems()) AddChild(item, false);
}

// Choosing a row needs no lock, since both are members for the track's whole life. Reading what
// the row holds does, and that is left to the caller.
const TrackItemTrack& ClipTrack::GetRow(TrackItemType inItemType) const
{
    KEL_REQUIRE(inItemType == kTrackItemType_Clip || inItemType == kTrackItemType_Transition);
    return inItemType == kTrackItemType_Clip ? mClips : mTransitions;
}

TrackItemTrack& ClipTrack::GetRowOf(const ITrackItemRef& inItem)
{
    CheckItem(inItem);
    return inItem->GetType() == kTrackItemType_Clip ? mClips : mTransitions;
}

TickTime ClipTrack::GetEnd() const
{
    const Lock lock(mLock);
    // A transition may reach past the last clip: with a clip ending at 100 and a transition from
    // 95 to 105, the track ends at 105.
    return std::max(mClips.GetEnd(), mTransitions.GetEnd());
}

ORX::UInt32 ClipTrack::GetItemCount(TrackItemType inItemType) const
{
    const Lock lock(mLock);
    return ORX::UInt32(GetRow(inItemType).GetStoredItems().size());
}

void ClipTrack::GetItems(TrackItemType inItemType, ItemList& outItems) const
{
    const Lock lock(mLock);
    GetRow(inItemType).GetItems(outItems);
}

void ClipTrack::GetItemsInRange(TrackItemType inItemType, const Time& inStart, const Time& inEnd,
                                ItemList& outItems) const
{
    const Lock lock(mLock);
    GetRow(inItemType).GetItemsInRange(inStart, inEnd, outItems);
}

void ClipTrack::GetItemsInRangeWithGaps(TrackItemType inItemType, const Time& inStart, const Time& inEnd,
                                        ItemList& outItems) const
{
    const Lock lock(mLock);
    GetRow(inItemType).GetItemsInRangeWithGaps(inStart, inEnd, outItems);
}

ITrackItemRef ClipTrack::GetItemAt(TrackItemType inItemType, const Time& inTime) const
{
    const Lock lock(mLock);
    return GetRow(inItemType).GetItemAt(inTime);
}

ITrackItemRef ClipTrack::GetPreviousItem(TrackItemType inItemType, const ITrackItemRef& inTrackItem) const
{
    const TrackItemTrack& row = GetRow(inItemType);
    // An empty item fits either row, so a caller can step on from a gap.
    KEL_REQUIRE(inTrackItem->GetType() == kTrackItemType_Empty || inTrackItem->GetType() == inItemType);
    const Lock lock(mLock);
    return row.GetPreviousItem(inTrackItem);
}

ITrackItemRef ClipTrack::GetNextItem(TrackItemType inItemType, const ITrackItemRef& inTrackItem) const
{
    const TrackItemTrack& row = GetRow(inItemType);
    KEL_REQUIRE(inTrackItem->GetType() == kTrackItemType_Empty || inTrackItem->GetType() == inItemType);
    // An item that reaches the greatest track time has nothing after it, so asking for its
    // successor breaks the precondition.
    KEL_REQUIRE(inTrackItem->GetEnd() != kTrackTime_Max);
    const Lock lock(mLock);
    return row.GetNextItem(inTrackItem);
}

bool ClipTrack::IsRangeFree(TrackItemType inItemType, const Time& inStart, const Time& inEnd) const
{
    const Lock lock(mLock);
    return GetRow(inItemType).IsRangeFree(inStart, inEnd);
}

// Appends to the list and doesn't clear it: first the clips, then the transitions.
void ClipTrack::CollectItems(ItemList& ioItems) const
{
    const Lock lock(mLock);
    mClips.CollectItems(ioItems);
    mTransitions.CollectItems(ioItems);
}

ClipTrackItemRef ClipTrack::FindClipAt(const Time& inTime) const
{
    const Lock lock(mLock);
    // Times before zero give null without a search. The cast needs no type check, because GetRowOf
    // sends nothing but clips to this row, and a null item stays null.
    return inTime < kTime_Zero ? nullptr : static_cast<ClipTrackItem*>(mClips.FindAt(inTime).item);
}

ClipTrackItemRef ClipTrack::FindClipEndingAt(const Time& inTime) const
{
    const Lock lock(mLock);
    TrackItem* const item = mClips.FindBefore(inTime).item;
    // The end must match exactly: with clips at 0 to 50 and 60 to 80, time 50 gives the first clip
    // and time 55 gives none.
    return item && item->GetEnd() == inTime ? &AsClip(item) : nullptr;
}

TransitionTrackItemRef ClipTrack::FindTransitionAt(const Time& inTime) const
{
    const Lock lock(mLock);
    return inTime < kTime_Zero ? nullptr : static_cast<TransitionTrackItem*>(mTransitions.FindAt(inTime).item);
}

bool ClipTrack::IsInOrder(const TrackItem& inItem) const
{
    const Lock lock(mLock);
    return GetRow(inItem.GetType()).IsInOrder(inItem);
}

// Compares addresses, so another item that FindStored matches doesn't count as held.
// Sequence::UntieStrayItems uses this to find links to clips that a track has lost.
bool ClipTrack::Holds(const TrackItem& inItem) const
{
    const Lock lock(mLock);
    return (inItem.GetType() == kTrackItemType_Clip ? mClips : mTransitions).FindStored(inItem) == &inItem;
}

// The item is checked when the action is made, not when it runs. Making the action leaves the
// track unchanged.
IActionRef ClipTrack::CreateAddItemAction(const IClipTrackRef& inClipTrack, const ITrackItemRef& inItem)
{
    CheckItem(inItem);
    return CreateAction(ClipTrackAddItemAction{ClipTrackRef(inClipTrack), inItem});
}

IActionRef ClipTrack::CreateRemoveItemAction(const IClipTrackRef& inClipTrack, const ITrackItemRef& inItem)
{
    CheckItem(inItem);
    return CreateAction(ClipTrackRemoveItemAction{ClipTrackRef(inClipTrack), inItem});
}

IActionRef ClipTrack::CreateOverwriteItemAction(const IClipTrackRef& inClipTrack, const ITrackItemRef& inItem)
{
    return CreateAction(ClipTrackOverwriteItemAction{ClipTrackRef(inClipTrack), inItem});
}

IActionRef ClipTrack::CreateRazorAction(const Time& inPosition)
{
    return CreateAction(ClipTrackRazorAction{this, inPosition});
}

IActionRef ClipTrack::CreateRippleAction(const Time& inPosition, const Time& inOffset, bool inIsStrict)
{
    return CreateAction(ClipTrackRippleAction{this, inPosition, inOffset, inIsStrict});
}

IActionRef ClipTrack::CreateLiftAction(const Time& inStart, const Time& inEnd)
{
    return CreateAction(ClipTrackLiftAction{this, inStart, inEnd});
}

IActionRef ClipTrack::CreateSetInUseAction(bool inIsInUse)
{
    return CreateAction(SetClipTrackInUseAction{{this, inIsInUse}});
}

void ClipTrack::AddItem(const ITrackItemRef& inItem)
{
    TrackItemTrack& row = GetRowOf(inItem);
    {
        // The lock covers the change of the row and nothing more. Parent link, messages and
        // OnItemsChanged follow after its release, so no receiver runs while the row is locked.
        const Lock lock(mLock);
        row.AddItem(inItem);
    }
    AddChild(TrackItemRef(inItem), false);
    SendChangedMessages(inItem->GetStart(), inItem->GetEnd());
    OnItemsChanged();
}

void ClipTrack::RemoveItem(const ITrackItemRef& inItem)
{
    TrackItemTrack& row = GetRowOf(inItem);
    // Keeps the item alive once the row has let go of it, since its start and end are still needed
    // for the message.
    TrackItemRef removed;
    {
        const Lock lock(mLock);
        // An item that isn't in the row is ignored without a message. The test shares the lock
        // with the removal, so no other thread can take the item out in between.
        if (!row.FindStored(*TrackItemRef(inItem))) return;
        removed = row.RemoveItem(inItem);
    }
    RemoveChild(removed);
    SendChangedMessages(removed->GetStart(), removed->GetEnd());
    OnItemsChanged();
}

// Moves everything from the two given items onwards by one offset. Both lists are gathered before
// anything moves, as the search would otherwise run over rows that are partly shifted.
void ClipTrack::ShiftItems(const TrackItemRef& inFirstClip, const TrackItemRef& inFirstTransition, const Time& inOffset)
{
    const Items clips = mClips.GetItemsFrom(inFirstClip);
    const Items transitions = mTransitions.GetItemsFrom(inFirstTransition);
    std::vector<TrackItemRef> listenedTo;
    {
        const Lock lock(mLock);
        for (const Items& items : {transitions, clips})
            for (TrackItem* const item : items) {
                item->Shift(inOffset);
                // Items without a station get no message of their own. The others are held by
                // reference until theirs is sent, after the lock is released and OnItemsShifted
                // has dealt with the track.
                if (item->HasStation()) listenedTo.emplace_back(item);
            }
    }
    OnItemsShifted(clips, transitions);
    for (const TrackItemRef& item : listenedTo) item->SendChangedMessage();
}

void ClipTrack::SetIndex(ORX::UInt64 inIndex)
{
    // The rows hold the index as well, so all three must be set together.
    Track::SetIndex(inIndex);
    const Lock lock(mLock);
    mClips.SetIndex(inIndex);
    mTransitions.SetIndex(inIndex);
}

// To the transitions that play a clip at either end beyond its cut.
void ClipTrack::ExpandChangedRange(Time& ioStart, Time& ioEnd) const
{
    const Lock lock(mLock);
    // For a clip at 100 to 200 with a head transition at 90 to 110 and a tail transition at 190 to
    // 215, the range 100 to 200 becomes 90 to 215. The range can grow but never shrink.
    TrackItem* const first = ioStart >= kTime_Zero ? mClips.FindAt(ioStart).item : nullptr;
    // The end is exclusive, so the last clip is sought one tick earlier: an end of 200 looks at
    // 199, where a search at 200 could find the next clip. An end at or before zero has no such
    // tick on the track.
    TrackItem* const last = ioEnd > kTime_Zero ? mClips.FindAt(ioEnd - Time::TicksToTime(1)).item : nullptr;
    if (const auto head = first ? AsClip(first).GetHead() : nullptr) ioStart = std::min(ioStart, head->GetStart());
    if (const auto tail = last ? AsClip(last).GetTail() : nullptr) ioEnd = std::max(ioEnd, tail->GetEnd());
}

void ClipTrack::NotifyItemChanged(const ITrackItemRef& inItem)
{
    // Copies of the item's times, because ExpandChangedRange writes to its arguments. It locks and
    // unlocks by itself, so the message goes out unlocked.
    Time start = inItem->GetStart(), end = inItem->GetEnd();
    ExpandChangedRange(start, end);
    SendChangedMessages(start, end);
}

void ClipTrack::NotifyItemInfoChanged(const ITrackItemRef& inItem)
{
    Time start = inItem->GetStart(), end = inItem->GetEnd();
    ExpandChangedRange(start, end);
    SendInfoChangedMessage(start, end);
}

void ClipTrack::NotifyItemsChanged(const ItemList& inItems)
{
    TimeSpan span = SpanOf(inItems);
    // An empty list has no range to report. Otherwise one message covers the whole span, widened
    // at its outer ends alone.
    if (span.IsEmpty()) return;
    ExpandChangedRange(span.start, span.end);
    SendChangedMessages(span.start, span.end);
}

void ClipTrack::NotifyItemsInfoChanged(const ItemList& inItems)
{
    // Sends the span as it is, without widening it to transitions.
    if (const TimeSpan span = SpanOf(inItems); !span.IsEmpty()) SendInfoChangedMessage(span.start, span.end);
}

// Sorts item messages by their effect: a changed or muted item alters the track's content and is
// sent on as a change, while info, link, group and lock messages are sent on as a change of info.
// Other types are ignored.
void ClipTrack::OnChildMessage(const ORX::Message& inMessage)
{
    if (const auto* changed = ORX::MessageAs<TrackItemChangedMessage>(inMessage))
        NotifyItemChanged(changed->subject);
    else if (const auto* info = ORX::MessageAs<TrackItemInfoChangedMessage>(inMessage))
        NotifyItemInfoChanged(info->subject);
    else if (const auto* link = ORX::MessageAs<TrackItemLinkStatusChangedMessage>(inMessage))
        NotifyItemInfoChanged(link->subject);
    else if (const auto* group = ORX::MessageAs<TrackItemGroupStatusChangedMessage>(inMessage))
        NotifyItemInfoChanged(group->subject);
    else if (const auto* locked = ORX::MessageAs<TrackItemsLockChangedMessage>(inMessage))
        NotifyItemsInfoChanged(locked->subjects);
    else if (const auto* muted = ORX::MessageAs<TrackItemsMuteChangedMessage>(inMessage))
        NotifyItemsChanged(muted->subjects);
}

// Appends clips, then transitions, after whatever the list already holds.
void ClipTrack::GetChildren(bool, NodeList& ioChildren) const
{
    for (const Items& items : {mClips.GetStoredItems(), mTransitions.GetStoredItems()})
        ioChildren.insert(ioChildren.end(), items.begin(), items.end());
}

void ClipTrack::PreProcess(PreProcessContext& ioContext)
{
    mClips.PreProcess(ioContext);
    mTransitions.PreProcess(ioContext);
}

void ClipTrack::PostProcess(PostProcessContext& ioContext)
{
    mClips.PostProcess(ioContext);
    mTransitions.PostProcess(ioContext);
}

void ClipTrack::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    // Sets the field directly, as Sequence::PostLoad does for its own, so loading needs no action
    // or transaction for it.
    mIsInUse = true;
    mClips.PostLoad(inLoadSupport, ioContext);
    mTransitions.PostLoad(inLoadSupport, ioContext);
}

// Wraps the data in a part of its own with its own version, inside which the base class writes its
// part first. The order of calls is the same for reading and writing.
void ClipTrack::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("ClipTrack", 2);
    Track::SerializePart(ar);
    mClips.Serialize(ar, "ClipItems", mLock);
    mTransitions.Serialize(ar, "TransitionItems", mLock);
    // Waits for the end of the read, since the rows have no complete items to adopt before that.
    ar.AfterRead([this] { AdoptItems(); });
}

} // namespace BE
