/*
 * Declares a menu button that answers most questions by passing them to its data object.
 * GetButtonData casts the general item data on each call, so the getters need data that is present
 * and belongs to a button. Only loading and saving use the copies kept in the button itself.
 */
#pragma once
#include "BE/DVD/IDVDButton.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "DVD/DVDMenuItem.h"

namespace BE {

class DVDButton final : public IDVDButton, public DVDMenuItem, public Stored<DVDButton> {
    ORX_OBJECT(DVDButton, IDVDButton, StoredObject, DVDButton, IDVDPrivate, DVDMenuItem)
    ORX_INTERFACE_ID(DVDButton, "11be3657-fa99-463b-979e-8b5909e54d8b")
    static constexpr StoredClass kClass{kDVDButtonClassID, "DVDButton", 1};

    using DVDMenuItem::Initialize;
    void Initialize(const IInternalDataRef& inData, const IDVDMenuRef& inMenu, const ButtonLink& inLink) override;
    ButtonLink GetLink() const override { return GetButtonData()->GetLink(); }
    ButtonZFInfo GetLayerInfo() const override { return GetButtonData()->GetLayerInfo(); }
    ButtonOrderInfo GetOrderInfo() const override { return GetButtonData()->GetOrderInfo(); }
    ORX::UInt32 GetTextValue() const override { return GetButtonData()->GetTextValue(); }
    kelcore::UTF16String GetText() const override { return GetButtonData()->GetText(); }
    ORX::UInt32 GetButtonValue1() const override { return GetButtonData()->GetButtonValue1(); }
    ORX::UInt32 GetButtonValue2() const override { return GetButtonData()->GetButtonValue2(); }
    ORX::UInt32 GetButtonValue3() const override { return GetButtonData()->GetButtonValue3(); }

    ORX::UInt32 GetItemType() const override;
    IDVDMenuItemRef Clone() const override;
    void CopyAttributesFrom(const IDVDMenuItemRef& inSource, ORX::UInt32 inMode) override;
    void Retire() override;
    void Unretire() override;
    void Serialize(Archive& ar) override;

private:
    // What the file stores for a button beyond the shared item part and the text, in one group so
    // that saving can replace it as a whole.
    struct Values {
        // Stays 0 until a form is read or saved; CreateData compares it with the first button code
        // before it asks for data.
        ORX::UInt32 itemType = 0;
        ButtonLink link;
        ButtonZFInfo layers;
        ButtonOrderInfo order;

        void Serialize(Archive& ar);
    };

    kelcore::utility::Guid GetItemClassID() const override { return kClass.id; }
    IInternalDataRef CreateData(IProjectLoadSupport& inLoadSupport) const override;
    void FillData() override;
    // Gives a null reference when the item has no data or data of another kind.
    IDVDButtonDataRef GetButtonData() const { return IDVDButtonDataRef(mData); }

    // As they were read or saved last.
    DVDTextRecordPtr mRecord;
    Values mValues;
};

} // namespace BE
