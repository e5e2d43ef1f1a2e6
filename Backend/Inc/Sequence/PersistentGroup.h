#pragma once
#include "Sequence/LinkContainer.h"

namespace BE {

// Clip items that the user has grouped. The links among them are the group's, and travel with it.
class PersistentGroup final : public ItemHolder, public LinkContainer, public Stored<PersistentGroup> {
    ORX_OBJECT(PersistentGroup, ItemHolder, PersistentGroup, LinkContainer, StoredObject)
    ORX_INTERFACE_ID(PersistentGroup, "e85e90b1-2dc8-403d-b22f-5b3d91942976")
    static constexpr StoredClass kClass{kPersistentGroupClassID, "PersistentGroup", 1};

    PersistentGroup() : ItemHolder(Role::kGroup), LinkContainer(this) {}
    static ORX::InterfaceRef<PersistentGroup> Create() { return ORX::NewInstance<PersistentGroup>(); }
    static ORX::InterfaceRef<PersistentGroup> Clone(const PersistentGroup& inSource); // of the same items

    using Node::GetSelfReference;

    // All of these reach the links, too.
    void Sort() override;
    void RemoveUnattached();
    void RemapItems(const TrackItemGroup& inCounterparts);
    IActionRef CreateRemoveUnattachedAction() override;

    void Serialize(Archive& ar) override;

protected:
    ITrackItemRef FindOriginal(const ITrackItemRef& inItem) const override { return FindItem(inItem); }
};
using PersistentGroupRef = ORX::InterfaceRef<PersistentGroup>;

} // namespace BE
