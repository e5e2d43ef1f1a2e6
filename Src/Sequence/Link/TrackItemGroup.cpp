/*
 * Holds items in the vector mTrackItems, ordered by start and then by key, so that a place can be
 * found by binary search. Adding and removing keep that order, but an item that moves while it is
 * held can break it until Sort runs. Items that come from an archive are also unsorted at first.
 * Whatever way an item enters or leaves, OnItemAdded or OnItemRemoved is called for it. The other
 * methods filter and measure the items, match transitions with clips, and wrap edits in actions.
 */
#include "Sequence/TrackItemGroup.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <unordered_set>

#include "BE/Core/MediaTypes.h"
#include "Core/Archive.h"
#include "Sequence/Action/GroupActions.h"
#include "Sequence/ClipTrackItem.h"

namespace BE {

namespace {

using Guid = kelcore::utility::Guid;

void CheckType(TrackItemType inTrackItemType)
{
    KEL_REQUIRE(inTrackItemType == kTrackItemType_Clip || inTrackItemType == kTrackItemType_Transition);
}

void CheckMediaType(const Guid& inMediaType)
{
    KEL_REQUIRE(inMediaType == kMediaType_Video || inMediaType == kMediaType_Audio);
}

bool IsOnTrack(const ITrackItem& inItem, const Guid& inMediaType, ORX::UInt64 inTrackIndex)
{
    return inItem.GetTrackIndex() == inTrackIndex && inItem.GetMediaType() == inMediaType;
}

// The least and the greatest track index of a media type.
std::pair<ORX::UInt64, ORX::UInt64> GetTrackSpan(const TrackItemGroup& inGroup, const Guid& inMediaType)
{
    CheckMediaType(inMediaType);
    KEL_REQUIRE_AS(inGroup.GetItemCount() != 0, "!mTrackItems.empty()");
    KEL_REQUIRE_AS(inGroup.ContainsMediaType(inMediaType), "ContainsMediaType(inMediaType)");
    // The checks above guarantee a matching item, so these start values are not what is returned.
    ORX::UInt64 least = ~ORX::UInt64(0), greatest = 0;
    for (const ITrackItemRef& item : inGroup.GetTrackItems()) {
        if (item->GetMediaType() != inMediaType) continue;
        least = std::min(least, item->GetTrackIndex());
        greatest = std::max(greatest, item->GetTrackIndex());
    }
    return {least, greatest};
}

// Often a few items come to thousands. Each finds its place by a search, for a plain merge would ask every item that it
// passes for its start.
template <class Order>
void MergeTail(TrackItemGroup::Items& ioItems, TrackItemGroup::Items::iterator inTail, Order inOrder)
{
    // The tail is moved out first, which frees its slots at the end for the items that have to
    // shift.
    TrackItemGroup::Items tail(std::make_move_iterator(inTail), std::make_move_iterator(ioItems.end()));
    auto unmoved = inTail, merged = ioItems.end();
    // Works from the back. With starts 10, 20, 30 and a tail of 15, 25, first 30 shifts and 25
    // goes in before it, then 20 shifts and 15 goes in. The search stops at unmoved, since the
    // slots behind it may have been moved from.
    for (ITrackItemRef& item : tail | std::views::reverse) {
        // An upper bound puts a new item behind held ones that compare equal, as AddItem does.
        const auto place = std::upper_bound(ioItems.begin(), unmoved, item, inOrder);
        merged = std::move_backward(place, std::exchange(unmoved, place), merged);
        *--merged = std::move(item);
    }
}

} // namespace

bool IsUnattached(const ITrackItemRef& inItem) { return !TrackItemRef(inItem)->IsInTrack(); }

std::vector<ITrackItemRef> GetDistinctItems(const std::vector<ITrackItemRef>& inItems)
{
    std::vector<ITrackItemRef> distinct;
    std::unordered_set<const ITrackItem*> seen(inItems.size());
    for (const ITrackItemRef& item : inItems)
        if (seen.insert(item.Get()).second) distinct.push_back(item);
    return distinct;
}

auto TrackItemGroup::GetItemsIf(const TrackItemFilter& inFilter) const -> Items
{
    Items items;
    // Passing the filter by reference keeps the algorithm from copying it.
    std::ranges::copy_if(mTrackItems, std::back_inserter(items), std::cref(inFilter));
    return items;
}

void TrackItemGroup::GetItemsOnTrack(TrackItemType inTrackItemType, const Guid& inMediaType, ORX::UInt64 inTrackIndex,
                                     Items& outItems) const
{
    CheckType(inTrackItemType);
    CheckMediaType(inMediaType);
    // The result replaces whatever outItems held, as in the other getters of this kind.
    outItems = GetItemsIf(
        [&](auto& item) { return IsOnTrack(*item, inMediaType, inTrackIndex) && GetKind(*item) == inTrackItemType; });
}

void TrackItemGroup::GetItemsOfType(TrackItemType inTrackItemType, const Guid& inMediaType, Items& outItems) const
{
    CheckType(inTrackItemType);
    CheckMediaType(inMediaType);
    outItems = GetItemsIf(
        [&](auto& item) { return item->GetMediaType() == inMediaType && GetKind(*item) == inTrackItemType; });
}

void TrackItemGroup::GetItemsOnTrack(const Guid& inMediaType, ORX::UInt64 inTrackIndex, Items& outItems) const
{
    CheckMediaType(inMediaType);
    outItems = GetItemsIf([&](auto& item) { return IsOnTrack(*item, inMediaType, inTrackIndex); });
}

void TrackItemGroup::GetItemsOfType(TrackItemType inTrackItemType, Items& outItems) const
{
    CheckType(inTrackItemType);
    outItems = GetItemsIf([&](auto& item) { return GetKind(*item) == inTrackItemType; });
}

void TrackItemGroup::GetItemsOfMediaType(const Guid& inMediaType, Items& outItems) const
{
    CheckMediaType(inMediaType);
    outItems = GetItemsIf([&](auto& item) { return item->GetMediaType() == inMediaType; });
}

bool TrackItemGroup::Precedes(const ITrackItemRef& a, const ITrackItemRef& b) const
{
    const Time startOfA = a->GetStart(), startOfB = b->GetStart();
    // The keys are built and compared only if the starts are equal.
    return startOfA != startOfB ? startOfA < startOfB : KeyOf(*a) < KeyOf(*b);
}

// Finds the item at exactly this place, or the end if there is none. It relies on the list being
// sorted.
auto TrackItemGroup::Find(const Key& inKey) const -> Items::const_iterator
{
    const auto isBefore = [&](const ITrackItemRef& item) {
        const Time start = item->GetStart();
        return start != inKey.first.start ? start < inKey.first.start : KeyOf(*item) < inKey;
    };
    if (mTrackItems.empty() || isBefore(mTrackItems.back())) return mTrackItems.end(); // items mostly come in order
    // The last item is known not to lie before the key, so it can be left out of the search. The
    // result is then an item even if the search runs to its end, and can be dereferenced below.
    const auto found = std::partition_point(mTrackItems.begin(), mTrackItems.end() - 1, isBefore);
    return KeyOf(**found) == inKey ? found : mTrackItems.end();
}

auto TrackItemGroup::FindItemIterator(TrackItemType inTrackItemType, const Guid& inMediaType, ORX::UInt64 inTrackIndex,
                                      const Time& inPosition) const -> Items::const_iterator
{
    return Find({{GetTypeOfKind(inTrackItemType), inMediaType, inTrackIndex, inPosition}, inTrackItemType});
}

// During an edit two items may share a place, and one may not be where the order has it.
auto TrackItemGroup::Locate(const ITrackItemRef& inItem) const -> Items::const_iterator
{
    const auto atItsPlace = FindItemIterator(inItem);
    // First choice is the very item at its sorted place, then the same object anywhere in the list
    // by a linear search, and last another item that shares the place.
    if (atItsPlace != mTrackItems.end() && atItsPlace->Get() == inItem.Get()) return atItsPlace;
    const auto itself = std::ranges::find(mTrackItems, inItem.Get(), &ITrackItemRef::Get);
    return itself != mTrackItems.end() ? itself : atItsPlace;
}

ITrackItemRef TrackItemGroup::FindItem(TrackItemType inTrackItemType, const Guid& inMediaType, ORX::UInt64 inTrackIndex,
                                       const Time& inPosition) const
{
    CheckType(inTrackItemType);
    CheckMediaType(inMediaType);
    KEL_REQUIRE(inPosition >= kelmediatypes::kTime_Zero);
    const auto found = FindItemIterator(inTrackItemType, inMediaType, inTrackIndex, inPosition);
    // Null means that nothing begins at this place; an item that merely spans the position is not
    // found.
    return found == mTrackItems.end() ? nullptr : *found;
}

// Searches by place and not by identity, so the result may be another object than the one passed
// in. FindHeldItem prefers the object itself.
ITrackItemRef TrackItemGroup::FindItem(const ITrackItemRef& inTrackItem) const
{
    KEL_REQUIRE(inTrackItem != NULL);
    const auto found = FindItemIterator(inTrackItem);
    return found == mTrackItems.end() ? nullptr : *found;
}

ITrackItemRef TrackItemGroup::FindItemIf(const ITrackItemRef& inItem, const TrackItemFilter& inFilter) const
{
    const ITrackItemRef found = FindItem(inItem);
    return found && inFilter(found) ? found : nullptr;
}

ITrackItemRef TrackItemGroup::FindHeldItem(const ITrackItemRef& inItem) const
{
    const auto found = Locate(inItem);
    return found == mTrackItems.end() ? nullptr : *found;
}

const ITrackItemRef& TrackItemGroup::GetFirstTrackItem() const
{
    KEL_REQUIRE(!mTrackItems.empty());
    // The reference points into the list, so it must not be kept across a change of the list.
    return mTrackItems.front();
}

auto TrackItemGroup::GetEnd() const -> Time
{
    Time end;
    for (const ITrackItemRef& item : mTrackItems) end = std::max(end, item->GetEnd());
    return end;
}

ORX::UInt64 TrackItemGroup::GetMinTrackIndex() const
{
    ORX::UInt64 minIndex = 0x7FFFFFFF;
    for (const ITrackItemRef& item : mTrackItems) minIndex = std::min(minIndex, item->GetTrackIndex());
    // The start value doubles as the mark for no result, so an empty group fails here.
    KEL_ENSURE(minIndex != 0x7FFFFFFF);
    return minIndex;
}

ORX::UInt64 TrackItemGroup::GetMinTrackIndex(const Guid& inMediaType) const
{
    return GetTrackSpan(*this, inMediaType).first;
}
ORX::UInt64 TrackItemGroup::GetMaxTrackIndex(const Guid& inMediaType) const
{
    return GetTrackSpan(*this, inMediaType).second;
}

bool TrackItemGroup::AnyItemMatches(const TrackItemFilter& inFilter) const
{
    return std::ranges::any_of(mTrackItems, std::cref(inFilter));
}

bool TrackItemGroup::ContainsMediaType(const Guid& inMediaType) const
{
    CheckMediaType(inMediaType);
    return AnyItemMatches([&](auto& item) { return item->GetMediaType() == inMediaType; });
}

bool TrackItemGroup::ContainsItemType(TrackItemType inType) const
{
    KEL_REQUIRE(inType == kTrackItemType_Clip || inType == kTrackItemType_Transition);
    return AnyItemMatches([&](auto& item) { return GetKind(*item) == inType; });
}

bool TrackItemGroup::ContainsTrack(ORX::UInt64 inTrackIndex, const Guid& inMediaType) const
{
    // The media type is not checked here as elsewhere, because kMediaType_Any is allowed and
    // matches items of either type.
    return AnyItemMatches([&](auto& item) {
        return item->GetTrackIndex() == inTrackIndex &&
               (inMediaType == kMediaType_Any || item->GetMediaType() == inMediaType);
    });
}

ORX::UInt32 TrackItemGroup::GetAttachedItemCount() const
{
    return ORX::UInt32(mTrackItems.size() - std::ranges::count_if(mTrackItems, IsUnattached));
}

void TrackItemGroup::GetRegroupingInfo(std::vector<TrackItemInfo>& outRegroupingInfo) const
{
    // The places are appended, so the caller has to pass an empty list.
    KEL_REQUIRE(outRegroupingInfo.empty());
    for (const ITrackItemRef& item : mTrackItems) outRegroupingInfo.emplace_back(item);
}

void TrackItemGroup::GetCoverage(const TrackItemFilter& inFilter, std::vector<CoverageRange>& outRanges) const
{
    // Sums the changes in order of time. Clips from 0 to 10 and from 5 to 15 give 0 to 5 with
    // count 1, 5 to 10 with count 2 and 10 to 15 with count 1.
    std::map<Time, ORX::SInt32> changes; // of the count
    for (const ITrackItemRef& item : mTrackItems) {
        if (!inFilter(item) || item->GetType() != kTrackItemType_Clip) continue;
        ++changes[item->GetStart()];
        --changes[item->GetEnd()];
    }
    outRanges.clear();
    Time start;
    ORX::SInt32 count = 0;
    for (const auto& [time, change] : changes) {
        // Closes the range before this time with the count that held until now. Gaps have count 0
        // and give no range, while clips that meet at 10 still give two ranges, since the time
        // stays in the map.
        if (count > 0) outRanges.push_back({start, time, ORX::UInt32(count)});
        start = time;
        count += change;
    }
}

ITrackItemRef TrackItemGroup::FindClipOfTransition(const ITrackItemRef& inTransition,
                                                   Time (ITrackItem::*inEdge)() const) const
{
    KEL_REQUIRE(inTransition->GetType() == kTrackItemType_Transition);
    // A cut at one end of the transition has to be met exactly; any other may lie anywhere in it.
    const Time alignment = TransitionTrackItemRef(inTransition)->GetAlignment();
    const bool isAtStart = alignment == kelmediatypes::kTime_Zero,
               isAtEnd = !isAtStart && alignment == inTransition->GetDuration();
    // For a transition from 40 to 60, alignment 0 accepts an edge at 40 only, alignment 20 at 60
    // only, and alignment 10 anywhere from 40 to 60.
    const Time earliest = isAtEnd ? inTransition->GetEnd() : inTransition->GetStart();
    const Time latest = isAtStart ? inTransition->GetStart() : inTransition->GetEnd();
    for (const ITrackItemRef& item : mTrackItems) {
        // The caller chooses the edge: the end for the outgoing clip, the start for the incoming
        // one. The first clip in list order that fits is returned.
        const Time edge = std::invoke(inEdge, *item);
        if (edge >= earliest && edge <= latest && item->GetType() == kTrackItemType_Clip &&
            IsOnTrack(*item, inTransition->GetMediaType(), inTransition->GetTrackIndex()))
            return item;
    }
    return nullptr;
}

ITrackItemRef TrackItemGroup::FindTransitionOutgoingItem(const ITrackItemRef& inTransition) const
{
    return FindClipOfTransition(inTransition, &ITrackItem::GetEnd);
}
ITrackItemRef TrackItemGroup::FindTransitionIncomingItem(const ITrackItemRef& inTransition) const
{
    return FindClipOfTransition(inTransition, &ITrackItem::GetStart);
}

void TrackItemGroup::DetachTransitionsOutside(const Time& inStart, const Time& inEnd)
{
    const auto drop = [this](const ITrackItemRef& transition) {
        // The transition may not be in this group, or may be gone already if two clips refer to
        // it, and RemoveItem fails on a missing item.
        if (FindItem(transition)) RemoveItem(transition);
    };
    // Runs over a copy, because drop changes mTrackItems.
    for (const ITrackItemRef& item : Items(mTrackItems)) {
        const ClipTrackItemRef clip(item);
        if (!clip) continue;
        // Both the clip and its head transition must begin before inStart. With inStart at 100, a
        // clip at 90 whose head begins at 85 loses it. The tail is treated alike at inEnd.
        if (const auto head = clip->GetHead(); head && clip->GetStart() < inStart && head->GetStart() < inStart) {
            clip->SetHeadTransition(nullptr);
            drop(head);
        }
        if (const auto tail = clip->GetTail(); tail && clip->GetEnd() > inEnd && tail->GetEnd() > inEnd) {
            clip->SetTailTransition(nullptr);
            drop(tail);
        }
    }
}

void TrackItemGroup::CheckNewItem(const ITrackItemRef& inItem) const
{
    KEL_REQUIRE(inItem != NULL);
    KEL_REQUIRE(inItem->GetType() != kTrackItemType_Empty);
}

void TrackItemGroup::AddItem(const ITrackItemRef& inItem)
{
    CheckNewItem(inItem);
    // An item that does not precede the last one is appended without a search. Otherwise it goes
    // behind those that compare equal, so equal items stay in the order of their adding.
    const bool isLast = mTrackItems.empty() || !Precedes(inItem, mTrackItems.back());
    const auto place =
        isLast ? mTrackItems.end() : std::upper_bound(mTrackItems.begin(), mTrackItems.end(), inItem, GetOrder());
    OnItemAdded(*mTrackItems.insert(place, inItem));
}

void TrackItemGroup::AddItems(const Items& inItems)
{
    // The whole input is checked before the list changes, so a bad item does not leave half of the
    // others added.
    for (const ITrackItemRef& item : inItems) CheckNewItem(item);
    // inItems must not be mTrackItems itself, since a vector cannot insert a range of its own
    // elements.
    const auto added = mTrackItems.insert(mTrackItems.end(), inItems.begin(), inItems.end());
    if (!std::is_sorted(added, mTrackItems.end(), GetOrder())) std::stable_sort(added, mTrackItems.end(), GetOrder());
    // Both parts are sorted by now, so a merge is needed only if the first new item precedes the
    // last old one. The tests before it guard added[-1] and *added against an empty side.
    if (added != mTrackItems.begin() && added != mTrackItems.end() && Precedes(*added, added[-1]))
        MergeTail(mTrackItems, added, GetOrder());
    // The calls start once the list is complete, and follow the order of inItems, not the sorted
    // one.
    for (const ITrackItemRef& item : inItems) OnItemAdded(item);
}

void TrackItemGroup::AddMissingItems(const TrackItemGroup& inSource)
{
    // An item is missing if nothing here has its place, so one whose place is taken by another
    // object is skipped. The filter finishes before anything is added, so two source items that
    // share a place both come in.
    AddItems(inSource.GetItemsIf([this](const ITrackItemRef& item) { return !FindItem(item); }));
}

void TrackItemGroup::RemoveItem(const ITrackItemRef& inItem)
{
    KEL_REQUIRE(inItem != NULL);
    const auto found = Locate(inItem);
    KEL_REQUIRE_AS(found != mTrackItems.end(), GetMissingItemText());
    // Locate may have settled for another item at the same place, so the one really removed is
    // reported. This reference also keeps it alive past the erase.
    const ITrackItemRef removed = *found;
    mTrackItems.erase(found);
    OnItemRemoved(removed);
}

void TrackItemGroup::RemoveItemsIf(const TrackItemFilter& inFilter)
{
    // Up to kept lie the items that stay, from kept to next the emptied slots, and from next on
    // the items not yet asked about. Until the erase the list contains nulls, so the filter and
    // OnItemRemoved must not search this group.
    auto kept = mTrackItems.begin(), next = kept;
    try {
        for (; next != mTrackItems.end(); ++next) {
            if (inFilter(*next))
                OnItemRemoved(std::exchange(*next, nullptr));
            else
                std::iter_swap(kept++, next);
        }
    } catch (...) {
        // If the filter throws, only the gap is closed: items already removed stay out, and those
        // not yet asked about remain.
        mTrackItems.erase(kept, next);
        throw;
    }
    mTrackItems.erase(kept, next);
}

void TrackItemGroup::RemoveAllItems()
{
    // The list is emptied first, so OnItemRemoved already sees a group without items.
    for (const ITrackItemRef& item : std::exchange(mTrackItems, {})) OnItemRemoved(item);
}

void TrackItemGroup::CopyFrom(const TrackItemGroup& inSource)
{
    CopyPersistentProperties(inSource);
    // The items are shared with the source and not duplicated.
    AddItems(inSource.mTrackItems);
}

void TrackItemGroup::RemapItems(const TrackItemGroup& inCounterparts)
{
    Items counterparts = mTrackItems;
    // Counterparts are looked up by place. One that is missing is null and fails the check here,
    // before this group has given up its own items.
    for (ITrackItemRef& item : counterparts) CheckNewItem(item = inCounterparts.FindItem(item));
    RemoveAllItems();
    AddItems(counterparts);
}

void TrackItemGroup::Sort()
{
    // A stable sort leaves items that compare equal in their present order.
    if (!std::ranges::is_sorted(mTrackItems, GetOrder()))
        std::stable_sort(mTrackItems.begin(), mTrackItems.end(), GetOrder());
}

IActionRef TrackItemGroup::CreateAddItemAction(const ITrackItemRef& inTrackItem)
{
    KEL_REQUIRE(inTrackItem != NULL);
    // Only null is ruled out here; the item's type is checked by AddItem.
    return CreateAction(GroupAddItemAction{this, inTrackItem});
}

IActionRef TrackItemGroup::CreateRemoveItemAction(const ITrackItemRef& inTrackItem)
{
    KEL_REQUIRE(inTrackItem != NULL);
    return CreateAction(GroupRemoveItemAction{this, inTrackItem});
}

IActionRef TrackItemGroup::CreateRemoveUnattachedAction()
{
    return CreateAction(GroupRemoveUnattachedItemsAction{this});
}

IActionRef TrackItemGroup::CreateSortAction(bool inExecuteForward, bool inExecuteBackward)
{
    return CreateAction(GroupSortItemsAction{this, inExecuteForward, inExecuteBackward});
}

void TrackItemGroup::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("TrackItemGroup", 1);
    Node::SerializePart(ar);
    // Items that are read wait in mItemsRead, and TakeItemsRead moves them into the list in the
    // AfterRead callback.
    ar.Items("TrackItems", "TrackItem", ar.IsWriting() ? mTrackItems : mItemsRead);
    ar.AfterRead([this] { TakeItemsRead(); });
}

bool TrackItemGroup::CanHold(const ITrackItemRef& inItem) const
{
    // The same conditions as in CheckNewItem, but as an answer, so that reading skips an
    // unsuitable item instead of failing on it.
    return inItem && inItem->GetType() != kTrackItemType_Empty;
}

// In the order of the file: an item may not have been given its track yet.
void TrackItemGroup::TakeItemsRead()
{
    for (const ITrackItemRef& item : std::exchange(mItemsRead, {})) {
        if (!CanHold(item)) continue;
        // Appends without looking for the sorted place, so searches by place can miss items until
        // Sort has run.
        mTrackItems.push_back(item);
        OnItemAdded(item);
    }
}

} // namespace BE
