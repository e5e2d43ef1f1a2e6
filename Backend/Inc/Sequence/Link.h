#pragma once
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "Sequence/ItemHolder.h"

namespace BE {

// Clip items that edits treat as one, as a rule the picture of a clip and its sound.
class Link final : public ItemHolder, public Stored<Link> {
    ORX_OBJECT(Link, ItemHolder, Link, StoredObject)
    ORX_INTERFACE_ID(Link, "19a383ce-4011-476d-bcfb-fd911ad9ead4")
    static constexpr StoredClass kClass{kLinkClassID, "Link", 1};

    Link() : ItemHolder(Role::kLink) {}
    static ORX::InterfaceRef<Link> Create(const Items& inItems = {});
    static ORX::InterfaceRef<Link> CreateCopy(const TrackItemGroup& inSource); // of the same items

    void Serialize(Archive& ar) override { TrackItemGroup::SerializePart(ar); }
};
using LinkRef = ORX::InterfaceRef<Link>;

} // namespace BE
