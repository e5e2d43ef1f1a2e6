/*
 * Defines the image item of a menu, which stores nothing beyond the shared item part and leaves
 * its reading and writing to SerializeItem.
 */
#pragma once
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "DVD/DVDMenuItem.h"

namespace BE {

class DVDImageItem final : public IDVDImageItem, public DVDMenuItem, public Stored<DVDImageItem> {
    ORX_OBJECT(DVDImageItem, IDVDImageItem, StoredObject, DVDImageItem, IDVDPrivate, DVDMenuItem)
    ORX_INTERFACE_ID(DVDImageItem, "a68f5393-41a7-4be6-838c-439e9c1b166d")
    static constexpr StoredClass kClass{kDVDImageItemClassID, "DVDImageItem", 1};

    void Serialize(Archive& ar) override
    {
        // With any other version the item keeps the state it had.
        if (ar.Version() == kClass.version) SerializeItem(ar);
    }

private:
    kelcore::utility::Guid GetItemClassID() const override { return kClass.id; }
};

} // namespace BE
