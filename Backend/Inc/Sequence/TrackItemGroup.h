#pragma once
#include <functional>

#include "BE/Sequence/ITrackItemGroup.h"
#include "BE/Sequence/TrackItemInfo.h"
#include "Core/Node.h"

namespace BE {

using TrackItemFilter = std::function<bool(const ITrackItemRef&)>;
inline bool AllTrackItems(const ITrackItemRef&) { return true; }
bool IsUnattached(const ITrackItemRef& inItem); // no track holds it

// Each object once, in their order. A selection may hold an item twice.
std::vector<ITrackItemRef> GetDistinctItems(const std::vector<ITrackItemRef>& inItems);

struct CoverageRange {
    kelmediatypes::TickTime start, end;
    ORX::UInt32 count; // of the clips that cover it
    bool operator==(const CoverageRange&) const = default;
};

// Items in the order of the time line: a scratch set by itself, and the base of links, groups and selections. An item
// that moves leaves it out of order until it is sorted. Till then it is not found by its place, but can be removed.
//
// The changes are not virtual. A selection has functions of the same names that do more, and these stay the plain ones.
class TrackItemGroup : public ITrackItemGroup, public NodeWithNoChildren {
    ORX_OBJECT(TrackItemGroup, ITrackItemGroup, TrackItemGroup, NodeWithNoChildren)
    ORX_INTERFACE_ID(TrackItemGroup, "fb1c1c8a-4978-4036-9465-5299fe9bbe44")

    TrackItemGroup() : NodeWithNoChildren("TrackItemGroup") {}

    std::size_t GetItemCount() const final { return mTrackItems.size(); }
    void GetItemsOnTrack(TrackItemType inTrackItemType, const Guid& inMediaType, ORX::UInt64 inTrackIndex,
                         Items& outItems) const final;
    void GetItemsOfType(TrackItemType inTrackItemType, const Guid& inMediaType, Items& outItems) const final;
    void GetItemsOnTrack(const Guid& inMediaType, ORX::UInt64 inTrackIndex, Items& outItems) const final;
    void GetItemsOfType(TrackItemType inTrackItemType, Items& outItems) const final;
    void GetItemsOfMediaType(const Guid& inMediaType, Items& outItems) const final;
    void GetItems(Items& outItems) const final { outItems = mTrackItems; }
    ITrackItemRef FindItem(TrackItemType inTrackItemType, const Guid& inMediaType, ORX::UInt64 inTrackIndex,
                           const Time& inPosition) const final;
    ITrackItemRef FindItem(const ITrackItemRef& inTrackItem) const final;
    Time GetStart() const final { return GetFirstTrackItem()->GetStart(); }
    Time GetEnd() const final;
    ORX::UInt64 GetMinTrackIndex(const Guid& inMediaType) const final;
    ORX::UInt64 GetMinTrackIndex() const final;
    ORX::UInt64 GetMaxTrackIndex(const Guid& inMediaType) const final;
    bool ContainsMediaType(const Guid& inMediaType) const final;
    bool ContainsItemType(TrackItemType inType) const final;
    bool ContainsTrack(ORX::UInt64 inTrackIndex, const Guid& inMediaType) const final;
    void DetachTransitionsOutside(const Time& inStart, const Time& inEnd) final;

    const Items& GetTrackItems() const { return mTrackItems; }
    const ITrackItemRef& GetFirstTrackItem() const;
    ORX::UInt32 GetAttachedItemCount() const;
    bool AnyItemMatches(const TrackItemFilter& inFilter) const;
    Items::const_iterator FindItemIterator(TrackItemType inTrackItemType, const Guid& inMediaType,
                                           ORX::UInt64 inTrackIndex, const Time& inPosition) const;
    Items::const_iterator FindItemIterator(const ITrackItemRef& inItem) const { return Find(KeyOf(*inItem)); }
    ITrackItemRef FindItemIf(const ITrackItemRef& inItem, const TrackItemFilter& inFilter) const;
    ITrackItemRef FindHeldItem(const ITrackItemRef& inItem) const; // the one that RemoveItem would take
    Items GetItemsIf(const TrackItemFilter& inFilter) const;
    void GetRegroupingInfo(std::vector<TrackItemInfo>& outRegroupingInfo) const;

    // What the clips cover, cut at every start and end:   |  A  |
    //                                                        | B |  |C|  ->  |1 |2 |1|  |1|
    void GetCoverage(const TrackItemFilter& inFilter, std::vector<CoverageRange>& outRanges) const;
    void GetCoverage(std::vector<CoverageRange>& outRanges) const { GetCoverage(AllTrackItems, outRanges); }

    // The clip of the group that a transition leads out of, or into; or an empty reference.
    ITrackItemRef FindTransitionOutgoingItem(const ITrackItemRef& inTransition) const;
    ITrackItemRef FindTransitionIncomingItem(const ITrackItemRef& inTransition) const;

    void AddItem(const ITrackItemRef& inItem);            // behind those at the same place
    void AddItems(const Items& inItems);                  // in one merge
    void AddMissingItems(const TrackItemGroup& inSource); // those at whose place it has none
    void RemoveItem(const ITrackItemRef& inItem);         // that very object, or else the first at its place
    void RemoveItemsIf(const TrackItemFilter& inFilter);  // in one pass; the filter must not look at this group
    void RemoveAllItems();
    void RemoveUnattachedItems() { RemoveItemsIf(IsUnattached); }
    void CopyFrom(const TrackItemGroup& inSource);
    void RemapItems(const TrackItemGroup& inCounterparts); // each item gives way to the one at its place there
    virtual void Sort();

    IActionRef CreateAddItemAction(const ITrackItemRef& inTrackItem);
    IActionRef CreateRemoveItemAction(const ITrackItemRef& inTrackItem);
    virtual IActionRef CreateRemoveUnattachedAction();
    IActionRef CreateSortAction(bool inExecuteForward, bool inExecuteBackward);

    void SerializePart(Archive& outer) override;
    void TakeItemsRead(); // for an owner that finishes its reading before the group does

protected:
    virtual void CheckNewItem(const ITrackItemRef& inItem) const;
    virtual bool CanHold(const ITrackItemRef& inItem) const; // of a file, which may be damaged
    virtual void OnItemAdded(const ITrackItemRef& /*inItem*/) {}
    virtual void OnItemRemoved(const ITrackItemRef& /*inItem*/) {}

    // What an item counts as when items are asked for by type, and the type of the items that count as one.
    virtual TrackItemType GetKind(const ITrackItem& inItem) const { return inItem.GetType(); }
    virtual TrackItemType GetTypeOfKind(TrackItemType inKind) const { return inKind; }
    virtual const char* GetMissingItemText() const { return "Trying to remove a non-existing item from a group"; }

private:
    using Key = std::pair<TrackItemInfo, TrackItemType>; // the kind decides among equal places
    Key KeyOf(const ITrackItem& inItem) const { return {TrackItemInfo(inItem), GetKind(inItem)}; }
    bool Precedes(const ITrackItemRef& a, const ITrackItemRef& b) const;
    auto GetOrder() const { return std::bind_front(&TrackItemGroup::Precedes, this); }
    Items::const_iterator Find(const Key& inKey) const;
    ITrackItemRef FindClipOfTransition(const ITrackItemRef& inTransition, Time (ITrackItem::*inEdge)() const) const;
    Items::const_iterator Locate(const ITrackItemRef& inItem) const;

    Items mTrackItems;
    Items mItemsRead;
};
using TrackItemGroupRef = ORX::InterfaceRef<TrackItemGroup>;

} // namespace BE
