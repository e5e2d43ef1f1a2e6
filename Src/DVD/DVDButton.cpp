/*
 * Implements a menu button whose live state sits in its data object, while mValues and mRecord
 * hold what was read or saved last. Loading takes two steps: Serialize fills those copies from the
 * file, then CreateData and FillData make the data object and pass the copies on to it. Saving
 * goes the other way, asking the data first and writing the copies afterwards.
 */
#include "DVD/DVDButton.h"

#include <optional>

#include "BE/Host/ProjectLoadSupport.h"
#include "Core/StorageResults.h"
#include "DVD/StoredValues.h"
#include "DVD/TextAttributes.h"

namespace BE {

ButtonLink::ButtonLink(LinkType inType, LinkSubType inSubType, const IDVDLinkableItemRef& inItem)
    : type(inType), subType(inSubType)
{
    // Kept as a weak reference, so a link does not keep its item alive; GetLinkedItem locks it
    // anew on each call.
    if (const ORX::IWeakReferenceCapableRef item{inItem}) mItem = item->GetWeakReference();
}

IDVDLinkableItemRef ButtonLink::GetLinkedItem() const { return IDVDLinkableItemRef(ORX::LockedWeakReference(mItem)); }

static void SerializeRecord(Archive& ar, ButtonZFInfo& ioInfo)
{
    ar.Value("TextLayerID", ioInfo.textLayer);
    ar.Value("ThumbnailLayerID", ioInfo.thumbnailLayer);
    ar.Value("SubPictureLayerID", ioInfo.subPictureLayer);
    ORX::UInt64 count = ar.IsWriting() ? ioInfo.imageLayers.size() : 0;
    ar.Value("ImageLayersCount", count);
    // A count of 3 whose third layer cannot be read gives a list of two.
    for (ORX::UInt32 index = 0; index < count; ++index) {
        ORX::UInt32 layer = ar.IsWriting() ? ioInfo.imageLayers[index] : 0;
        if (!ar.Value(CreateKeyWithIndex(Key("ImageLayer"), index), layer)) return; // whatever the count says
        if (ar.IsReading()) ioInfo.imageLayers.push_back(layer);
    }
}

void ButtonZFInfo::SerializeInFromObject(const Object& inElement) { SerializeWith(inElement, *this); }
void ButtonZFInfo::SerializeIn(ORX::UInt32, DataReader& inReader) { SerializeWith(inReader, *this); }
void ButtonZFInfo::SerializeOut(DataWriter& inWriter) const { SerializeWith(inWriter, *this); }

void DVDButton::Initialize(const IInternalDataRef& inData, const IDVDMenuRef& inMenu, const ButtonLink& inLink)
{
    // The link is stored in the data, so the data has to be taken over first.
    Initialize(inData, inMenu);
    GetButtonData()->SetLink(inLink);
}

ORX::UInt32 DVDButton::GetItemType() const
{
    // The host's codes. The first row that fits counts.
    static constexpr std::nullopt_t kAny = std::nullopt;
    static constexpr struct {
        std::optional<ORX::UInt32> linkType, linkSubType;
        ORX::UInt32 itemType;
    } kItemTypes[] = {{1, 4, 6}, {1, 5, 5}, {1, 6, 7}, {1, 7, 8}, {1, kAny, 4}, {kAny, 0, 3}};

    const ButtonLink link = GetLink();
    // Type 1 with sub type 5 gives 5, and type 1 with sub type 9 falls to the fifth row and gives
    // 4. Type 1 with sub type 0 also gives 4, because that row stands before the one for sub type
    // 0; type 2 with sub type 0 gives 3.
    for (const auto& [linkType, linkSubType, itemType] : kItemTypes)
        if (linkType.value_or(link.type) == link.type && linkSubType.value_or(link.subType) == link.subType)
            return itemType;
    return kDVDItemType_FirstButton;
}

IDVDMenuItemRef DVDButton::Clone() const
{
    const IDVDMenuItemRef clone = DVDMenuItem::Clone();
    IDVDButtonDataRef(clone->GetInternalData())->SetLink(GetLink());
    return clone;
}

void DVDButton::CopyAttributesFrom(const IDVDMenuItemRef& inSource, ORX::UInt32 inMode)
{
    // A source that is null or has no button data ends the whole copy, the base class's part
    // included.
    const IDVDButtonDataRef source(inSource ? inSource->GetInternalData() : nullptr);
    if (!source) return;
    if (CopiesText(inMode) && inSource->GetInternalData()->CanCopyText() && source->HasText())
        GetButtonData()->SetText(IDVDButtonRef(inSource)->GetText());
    DVDMenuItem::CopyAttributesFrom(inSource, inMode);
}

// The data of a button is told twice, and hosts may count on that.
void DVDButton::Retire()
{
    if (const IRetireClassRef data{mData}) data->Retire();
    DVDMenuItem::Retire();
}

void DVDButton::Unretire()
{
    const IRetireClassRef data(mData);
    // Unless the button is retired and its data can be told, not even the base class is called.
    if (!mIsRetired || !data) return;
    DVDMenuItem::Unretire();
    data->Unretire();
}

// A button of a form that could not be read has no kind, and would be given the data of a text.
IInternalDataRef DVDButton::CreateData(IProjectLoadSupport& inLoadSupport) const
{
    if (mValues.itemType < kDVDItemType_FirstButton) return {};
    return inLoadSupport.CreateItemData(mMenuItemInfo, mValues.itemType);
}

void DVDButton::FillData()
{
    const IDVDButtonDataRef data = GetButtonData();
    data->SetLayerInfo(mValues.layers);
    data->SetOrderInfo(mValues.order);
    data->SetLink(mValues.link);
    if (mRecord && data->HasText()) PushRecord(*mRecord, *data);
    DVDMenuItem::FillData();
    // Comes last, when the button's values, the text and the base class's part are in.
    data->CompleteLoad();
}

// Menus link to each other, so the item is never held: a load that fails half way would leave a ring.
static void SerializeLinkedItem(Archive& ar, ButtonLink& ioLink)
{
    if (ar.IsWriting()) {
        IDVDLinkableItemRef item = ioLink.GetLinkedItem();
        return ar.Ref("ButtonLinkedItem", item);
    }
    ar.ReadRef("ButtonLinkedItem", &ioLink, [](void* field, const ORX::ORXUnknownRef& item) {
        ButtonLink& link = *static_cast<ButtonLink*>(field);
        // Type and sub type are carried over from the link as it stands; only the item is
        // replaced.
        link = {link.type, link.subType, IDVDLinkableItemRef(item)};
    });
}

void DVDButton::Values::Serialize(Archive& ar)
{
    ar.Value("ButtonType", itemType);
    SerializeUnsignedCode(ar, "ButtonLinkType", link.type);
    SerializeUnsignedCode(ar, "ButtonLinkSubType", link.subType);
    SerializeLinkedItem(ar, link);
    SerializeRecord(ar, layers);
    ar.Value("ButtonOrderLeftIndex", order.left);
    ar.Value("ButtonOrderRightIndex", order.right);
    ar.Value("ButtonOrderTopIndex", order.top);
    ar.Value("ButtonOrderDownIndex", order.down);
}

void DVDButton::Serialize(Archive& ar)
{
    // Any other version is passed over, and the copies keep what they held.
    if (ar.Version() != kClass.version) return;
    SerializeItem(ar);
    SerializeText(ar, mRecord, GetButtonData());
    // The four answers are gathered before mValues changes, so one that throws leaves the old
    // values whole. Without data, those read last are written again.
    if (ar.IsWriting() && mData)
        TryToAsk([&] { mValues = {GetItemType(), GetLink(), GetLayerInfo(), GetOrderInfo()}; });
    mValues.Serialize(ar);
}

} // namespace BE
