#include "DVD/DVDTextItem.h"

#include "DVD/TextAttributes.h"

namespace BE {

void DVDTextItem::CopyAttributesFrom(const IDVDMenuItemRef& inSource, ORX::UInt32 inMode)
{
    if (inSource && CopiesText(inMode) && inSource->GetInternalData()->CanCopyText())
        GetTextData()->SetText(IDVDTextItemRef(inSource)->GetText());
    DVDMenuItem::CopyAttributesFrom(inSource, inMode);
}

void DVDTextItem::FillData()
{
    if (mRecord) PushRecord(*mRecord, *GetTextData());
    DVDMenuItem::FillData();
}

void DVDTextItem::Serialize(Archive& ar)
{
    if (ar.Version() != kClass.version) return;
    SerializeItem(ar);
    SerializeText(ar, mRecord, GetTextData());
}

} // namespace BE
