#pragma once
#include "BE/DVD/IDVDMenuItem.h"
#include "BE/DVD/IDVDPrivate.h"
#include "BE/DVD/IRetireClass.h"

namespace BE {

class Archive;

// What texts, images and buttons share. Its fields count only while there is no data.
class DVDMenuItem : public IDVDMenuItem, public IRetireClass, public IDVDPrivate {
    ORX_PART(DVDMenuItem, IDVDMenuItem, IRetireClass, DVDMenuItem)
    ORX_INTERFACE_ID(DVDMenuItem, "9b5cb3f2-8404-44fd-9380-78aa79f37f0c")

    void AttachToMenu(const IDVDMenuRef& inMenu) override;
    void Initialize(const IInternalDataRef& inData, const IDVDMenuRef& inMenu) override;
    ORX::UInt32 GetItemType() const override { return kDVDItemType_Image; }
    IDVDMenuItemRef Clone() const override;
    ORX::ParamRect GetBounds() const override { return mData->GetBounds(); }
    void SetInternalData(const IInternalDataRef& inData) override;
    IInternalDataRef GetInternalData() const override { return mData; }
    void CopyAttributesFrom(const IDVDMenuItemRef& inSource, ORX::UInt32 inMode) override;
    void SetParentMenu(const IDVDMenuRef& inMenu) override;
    IDVDMenuRef GetParentMenu() const override;
    ORX::ORXUnknownRef GetSelfReference() override { return IDVDMenuItemRef(this); }
    ORX::WeakReference GetWeakReference() const override { return {}; }
    void SerializeItemIn(DataReader& inReader) override;
    void SerializeItemOut(DataWriter& inWriter) override;

    void Retire() override;
    void Unretire() override;

    void PreProcess(PreProcessContext& ioContext) override;
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const ORX::InterfaceRef<IProjectLoadSupport>& inLoadSupport, PostProcessContext& ioContext) override;

protected:
    virtual kelcore::utility::Guid GetItemClassID() const = 0;
    virtual IInternalDataRef CreateData(IProjectLoadSupport& inLoadSupport) const; // empty when the host cannot
    virtual void FillData();                                                       // with what was read

    static bool CopiesText(ORX::UInt32 inMode);
    void SerializeItem(Archive& ar);
    void SerializeText(Archive& ar, DVDTextRecordPtr& ioRecord, const ORX::InterfaceRef<IDVDText>& inText);

    IInternalDataRef mData;
    ORX::UInt32 mMenuItemInfo = 0; // tells the host which part of the template it is
    bool mIsRetired = false;

private:
    ORX::ParamRect mBounds;
    ORX::WeakReference mMenu;
};

// An item that a host makes by its class ID. It is not stored.
class PlainDVDMenuItem final : public DVDMenuItem {
    ORX_BROKERED_OBJECT(PlainDVDMenuItem, DVDMenuItem)
    kelcore::utility::Guid GetItemClassID() const override;
};

} // namespace BE
