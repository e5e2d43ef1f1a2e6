#include "Bins.h"

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Project/IClipProjectItem.h"
#include "Clips.h"
#include "Steps.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

void DeleteFromBin(Document& ioDocument, const IMasterClipRef& inFootage)
{
    const IProjectItemRef item(inFootage->GetOwner());
    if (!item || !item->GetParent()) return;
    const IProjectItemSelectionRef items(ORX::CreateClassInstanceRef(kProjectItemSelectionClassID));
    items->AddItem(item);
    ioDocument.Do(ioDocument.GetProject()->CreateDeleteProjectItemsAction(items, /*delete the cuts*/ false));
}

void BringBack(Document& ioDocument, const ITrackItemRef& inCut)
{
    const IMasterClipRef footage = FootageOf(inCut);
    if (!footage) return;
    const IProjectItemRef root = ioDocument.GetProject()->GetRootItem();
    for (IProjectItemRef item(footage->GetOwner()); item; item = item->GetParent())
        if (item == root) return; // its bin can be deleted, too
    ioDocument.AddItem(ProjectItemFactory::CreateClipProjectItem(footage), root);
}

IProjectItemRef FindSequenceItem(const IProjectItemRef& inBin, const UTF16String& inName)
{
    std::vector<IProjectItemRef> items;
    if (const IProjectItemContainerRef bin{inBin}) bin->GetItems(items);
    for (const IProjectItemRef& item : items) {
        if (const IClipProjectItemRef clip{item};
            clip && item->GetName() == inName && MasterClipUtils::GetSequence(clip->GetMasterClip()))
            return item;
        if (const IProjectItemRef found = FindSequenceItem(item, inName)) return found;
    }
    return nullptr;
}
