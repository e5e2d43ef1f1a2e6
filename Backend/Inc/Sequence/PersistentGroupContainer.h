#pragma once
#include "Sequence/PersistentGroup.h"

namespace BE {

// The links and the groups of a sequence or of a selection. Groups are kept as links are.
class PersistentGroupContainer : public LinkContainer {
    ORX_OBJECT(PersistentGroupContainer, LinkContainer, PersistentGroupContainer)
    ORX_INTERFACE_ID(PersistentGroupContainer, "ca268c3a-2e5a-4a2f-b28d-522f4d6f1fc1")

    std::size_t GetGroupCount() const { return mGroups.GetCount(); }
    void GetGroups(std::vector<PersistentGroupRef>& outGroups) const { outGroups = GetGroups(); }
    std::vector<PersistentGroupRef> GetGroups() const { return mGroups.GetSorted<PersistentGroup>(); }
    PersistentGroupRef FindGroup(const ITrackItemRef& inItem) const;
    using LinkContainer::FindLink;
    LinkRef FindLink(const ITrackItemRef& inItem, bool inSearchGroups) const;

    void AddGroup(const PersistentGroupRef& inGroup);
    void RemoveGroup(const PersistentGroupRef& inGroup);
    void MergeGroup(const PersistentGroupRef& inGroup); // with its links
    void ClearGroups() { mGroups.Clear(); }
    void RemoveFromGroups(const ITrackItemRef& inItem); // and from their links
    void RemoveFromGroupsIf(const TrackItemFilter& inFilter);
    void RemoveUnattachedGroups();

    // Links and groups alike. Sorting and cleaning up visit only those whose items were touched since the last time.
    virtual void Sort();
    void RemoveUnattached();
    void CopyFrom(const PersistentGroupContainer& inSource);
    void RemapItems(const TrackItemGroup& inCounterparts);

    IActionRef CreateAddGroupAction(const PersistentGroupRef& inGroup);
    IActionRef CreateRemoveGroupAction(const PersistentGroupRef& inGroup);
    IActionRef CreateRemoveUnattachedGroupsAction();
    virtual IActionRef CreateRemoveUnattachedAction();
    IActionRef CreateSortGroupsAction(bool inExecuteForward, bool inExecuteBackward);
    HolderList& GetGroupList() { return mGroups; }

    void SerializePart(Archive& outer);

protected:
    ITrackItemRef FindOriginal(const ITrackItemRef& inItem) const override;

private:
    HolderList mGroups;
    std::vector<PersistentGroupRef> mGroupsRead;
};
using PersistentGroupContainerRef = ORX::InterfaceRef<PersistentGroupContainer>;

} // namespace BE
