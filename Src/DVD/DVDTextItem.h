#pragma once
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "DVD/DVDMenuItem.h"

namespace BE {

class DVDTextItem final : public IDVDTextItem, public DVDMenuItem, public Stored<DVDTextItem> {
    ORX_OBJECT(DVDTextItem, IDVDTextItem, StoredObject, DVDTextItem, IDVDPrivate, DVDMenuItem)
    ORX_INTERFACE_ID(DVDTextItem, "1f78721d-cb46-42bf-9008-a8c434694dc0")
    static constexpr StoredClass kClass{kDVDTextItemClassID, "DVDTextItem", 1};

    ORX::UInt32 GetTextValue() const override { return GetTextData()->GetTextValue(); }
    kelcore::UTF16String GetText() const override { return GetTextData()->GetText(); }

    ORX::UInt32 GetItemType() const override { return kDVDItemType_Text; }
    void CopyAttributesFrom(const IDVDMenuItemRef& inSource, ORX::UInt32 inMode) override;
    void Serialize(Archive& ar) override;

private:
    kelcore::utility::Guid GetItemClassID() const override { return kClass.id; }
    void FillData() override;
    IDVDTextDataRef GetTextData() const { return IDVDTextDataRef(mData); }

    DVDTextRecordPtr mRecord; // as it was read
};

} // namespace BE
