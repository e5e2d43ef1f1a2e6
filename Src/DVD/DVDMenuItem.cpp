#include "DVD/DVDMenuItem.h"

#include "BE/DVD/IDVDMenu.h"
#include "BE/Host/ProjectLoadSupport.h"
#include "Core/Archive.h"
#include "Core/ClassIDs.h"
#include "Core/PostProcessContext.h"
#include "Core/PreProcessContext.h"
#include "Core/StorageResults.h"
#include "DVD/TextAttributes.h"
#include "ORX/ClassFactory.h"

namespace BE {

kelcore::utility::Guid PlainDVDMenuItem::GetItemClassID() const { return kDVDMenuItemClassID; }

void DVDMenuItem::AttachToMenu(const IDVDMenuRef& inMenu)
{
    KEL_REQUIRE(inMenu != NULL);
    if (const ORX::IWeakReferenceCapableRef menu{inMenu}) mMenu = menu->GetWeakReference();
}

void DVDMenuItem::SetParentMenu(const IDVDMenuRef& inMenu)
{
    AttachToMenu(inMenu);
    mData->SetParentMenu(inMenu);
}

IDVDMenuRef DVDMenuItem::GetParentMenu() const { return IDVDMenuRef(ORX::LockedWeakReference(mMenu)); }

void DVDMenuItem::Initialize(const IInternalDataRef& inData, const IDVDMenuRef& inMenu)
{
    mData = inData;
    SetParentMenu(inMenu);
    mBounds = mData->GetBounds();
}

void DVDMenuItem::SetInternalData(const IInternalDataRef& inData)
{
    mData = inData;
    mData->SetParentMenu(GetParentMenu());
    mBounds = mData->GetBounds();
}

IDVDMenuItemRef DVDMenuItem::Clone() const
{
    const IInternalDataRef data = mData->Clone();
    const IDVDMenuItemRef clone(ORX::CreateClassInstanceRef(GetItemClassID()));
    clone->Initialize(data, GetParentMenu());
    return clone;
}

bool DVDMenuItem::CopiesText(ORX::UInt32 inMode)
{
    return inMode == kDVDCopyMode_Default || inMode == kDVDCopyMode_Text || inMode == kDVDCopyMode_TextAndBounds;
}

void DVDMenuItem::CopyAttributesFrom(const IDVDMenuItemRef& inSource, ORX::UInt32 inMode)
{
    if (inSource && (inMode == kDVDCopyMode_Bounds || inMode == kDVDCopyMode_TextAndBounds))
        mData->SetBounds(inSource->GetInternalData()->GetBounds());
}

void DVDMenuItem::Retire()
{
    const IRetireClassRef data(mData);
    if (!data) return;
    data->Retire();
    mIsRetired = true;
}

void DVDMenuItem::Unretire()
{
    const IRetireClassRef data(mData);
    if (!mIsRetired || !data) return;
    data->Unretire();
    mIsRetired = false;
}

void DVDMenuItem::PreProcess(PreProcessContext& ioContext) { ioContext.MarkVisited(GetSelfReference()); }

void DVDMenuItem::PostProcess(PostProcessContext& ioContext) { ioContext.MarkVisited(GetSelfReference()); }

void DVDMenuItem::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    if (ioContext.MarkVisitedAndStep(GetSelfReference())) return;
    const auto restore = [&] {
        mData = CreateData(*inLoadSupport);
        if (!mData) return;
        mData->Initialize(mMenuItemInfo, GetParentMenu());
        FillData();
    };
    if (!TryToAsk(restore)) mData = nullptr; // the next save writes what was read
}

IInternalDataRef DVDMenuItem::CreateData(IProjectLoadSupport& inLoadSupport) const
{
    return inLoadSupport.CreateItemData(mMenuItemInfo, GetItemType());
}

void DVDMenuItem::FillData() { mData->SetBounds(mBounds); }

void DVDMenuItem::SerializeItem(Archive& ar)
{
    if (ar.IsWriting() && mData)
        TryToAsk([&] {
            mMenuItemInfo = mData->GetMenuItemInfo();
            mBounds = mData->GetBounds();
        });
    if (ar.IsReading()) mBounds = {};
    ar.Value("MenuItemInfo", mMenuItemInfo);
    ar.Value("ItemBounds", mBounds);
}

// Writes the record of the data, or the last one that is known.
void DVDMenuItem::SerializeText(Archive& ar, DVDTextRecordPtr& ioRecord, const ORX::InterfaceRef<IDVDText>& inText)
{
    if (ar.IsReading()) ioRecord = std::make_shared<DVDTextRecord>();
    if (ar.IsWriting() && mData)
        TryToAsk([&] {
            const DVDTextRecordPtr record = inText->GetTextRecord();
            ioRecord = record ? std::make_shared<DVDTextRecord>(*record) : nullptr;
        });
    if (ioRecord) SerializeRecord(ar, *ioRecord);
}

void DVDMenuItem::SerializeItemIn(DataReader& inReader)
{
    Archive ar(inReader, 0);
    SerializeItem(ar);
}

void DVDMenuItem::SerializeItemOut(DataWriter& inWriter)
{
    Archive ar(inWriter, 0);
    SerializeItem(ar);
}

} // namespace BE
