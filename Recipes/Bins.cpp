#include "Bins.h"

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Project/IClipProjectItem.h"
#include "Clips.h"

using kelcore::UTF16String;
using namespace BE;

namespace {

IProjectItemSelectionRef Select(const IProjectItemRef& inItem)
{
    const IProjectItemSelectionRef selection(ORX::CreateClassInstanceRef(kProjectItemSelectionClassID));
    selection->AddItem(inItem);
    return selection;
}

} // namespace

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

IActionRef AddToBin(const IProjectRef& inProject, const IProjectItemRef& inItem, const IProjectItemRef& inBin)
{
    return inProject->CreateAddProjectItemsAction(Select(inItem), inBin);
}

IActionRef DeleteFromBin(const IProjectRef& inProject, const IMasterClipRef& inFootage)
{
    const IProjectItemRef item(inFootage->GetOwner());
    if (!item || !item->GetParent()) return nullptr;
    return inProject->CreateDeleteProjectItemsAction(Select(item), /*delete the cuts*/ false);
}

IActionRef BringBack(const IProjectRef& inProject, const ITrackItemRef& inCut)
{
    const IMasterClipRef footage = FootageOf(inCut);
    if (!footage) return nullptr;
    const IProjectItemRef root = inProject->GetRootItem();
    for (IProjectItemRef item(footage->GetOwner()); item; item = item->GetParent())
        if (item == root) return nullptr; // its bin can be deleted, too
    return AddToBin(inProject, ProjectItemFactory::CreateClipProjectItem(footage), root);
}
