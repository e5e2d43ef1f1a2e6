#pragma once
#include "BE/Sequence/ITrackItemGroup.h"

namespace BE {

// The items that an edit works on, with the links and groups among them. It changes at once, without undo, and is read
// as an ITrackItemGroup. Its links and groups are its own: those that it is given are neither kept nor changed.
// Its items know of them, so another thread than the one that edits changes or drops it under the backend lock only.
struct ITrackItemSelection : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITrackItemSelection, "7b85004f-14b0-482d-aa16-33b24b3b096c")

    virtual void AddItem(const ITrackItemRef& inItem) = 0; // without its partners; added twice, it is held twice
    virtual void AddItems(const std::vector<ITrackItemRef>& inItems) = 0;
    virtual void RemoveItem(const ITrackItemRef& inItem) = 0; // from the links and groups, too

    // Adding selects the items that are missing; removing deselects all of them. An empty reference throws.
    virtual void AddLink(const ITrackItemGroupRef& inLink) = 0;
    virtual void RemoveLink(const ITrackItemGroupRef& inLink) = 0;
    virtual ITrackItemGroupRef FindLink(const ITrackItemRef& inItem, bool inSearchGroups) const = 0;
    virtual void AddGroup(const ITrackItemGroupRef& inGroup) = 0;
    virtual void RemoveGroup(const ITrackItemGroupRef& inGroup) = 0;
    virtual ITrackItemGroupRef FindGroup(const ITrackItemRef& inItem) const = 0;

    virtual void Clear() = 0;
    virtual ORX::InterfaceRef<ITrackItemSelection> Clone() const = 0;     // of the same items
    virtual ORX::InterfaceRef<ITrackItemSelection> DeepClone() const = 0; // of copies of the items

    // Drops what lies on no track when it is done, when it is undone, or both. Nothing ever comes back.
    virtual IActionRef CreateRemoveUnattachedItemsAction(bool inExecuteForward, bool inExecuteBackward) = 0;
};
using ITrackItemSelectionRef = ORX::InterfaceRef<ITrackItemSelection>;

} // namespace BE
