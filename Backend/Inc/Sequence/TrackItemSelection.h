/*
 * Keeps track items together with the links and groups that tie them, in one object with two
 * stores: the items in TrackItemGroup, the links and groups in PersistentGroupContainer. A change
 * made through the selection covers both where needed, while the same call through a base may
 * reach only one.
 */
#pragma once
#include "BE/Sequence/ITrackItemSelection.h"
#include "Sequence/PersistentGroupContainer.h"

namespace BE {

// The functions of the interface hide those of the bases, which change the items alone, or the links and groups alone.
// Reach those through a reference to the base.
class TrackItemSelection final : public ITrackItemSelection, public PersistentGroupContainer, public TrackItemGroup {
    ORX_OBJECT(TrackItemSelection, ITrackItemSelection, TrackItemGroup, TrackItemSelection, PersistentGroupContainer)
    ORX_INTERFACE_ID(TrackItemSelection, "ebef2f67-7607-4fa5-b9f5-a2d2716ea976")

    void AddItem(const ITrackItemRef& inItem) override { TrackItemGroup::AddItem(inItem); }
    // The function of the base is not virtual and so cannot fill the place in the interface by
    // itself; hence the forwarding.
    void AddItems(const Items& inItems) override { TrackItemGroup::AddItems(inItems); }
    void RemoveItem(const ITrackItemRef& inItem) override;
    void AddLink(const ITrackItemGroupRef& inLink) override;
    void RemoveLink(const ITrackItemGroupRef& inLink) override;
    ITrackItemGroupRef FindLink(const ITrackItemRef& inItem, bool inSearchGroups) const override;
    void AddGroup(const ITrackItemGroupRef& inGroup) override;
    void RemoveGroup(const ITrackItemGroupRef& inGroup) override;
    ITrackItemGroupRef FindGroup(const ITrackItemRef& inItem) const override;
    void Clear() override;
    ITrackItemSelectionRef Clone() const override { return CreateCopy(); }
    ITrackItemSelectionRef DeepClone() const override;
    IActionRef CreateRemoveUnattachedItemsAction(bool inExecuteForward, bool inExecuteBackward) override;

    using Node::GetSelfReference;
    ORX::InterfaceRef<TrackItemSelection> CreateCopy() const;

    // Items, links and groups alike.
    void RemoveItemsIf(const TrackItemFilter& inFilter);
    // The inherited one would call the RemoveItemsIf of the base, and so pass over links and
    // groups.
    void RemoveUnattachedItems();
    // Virtual in the base, so unlike RemoveItemsIf it runs in full through a TrackItemGroup
    // reference too.
    void Sort() override;
    IActionRef CreateRemoveUnattachedAction() override;

protected:
    void CheckNewItem(const ITrackItemRef& inItem) const override;
    ITrackItemRef FindOriginal(const ITrackItemRef& inItem) const override { return FindItem(inItem); }

private:
    void RemoveHeldItems(const TrackItemGroup& inGroup);
};
using TrackItemSelectionRef = ORX::InterfaceRef<TrackItemSelection>;

} // namespace BE
