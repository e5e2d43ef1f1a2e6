#include "Project/Item/Bin.h"

#include <algorithm>

#include "BE/Core/IBinTreeItem.h"
#include "BE/Project/IClipProjectItem.h"
#include "BE/Project/ProjectMessages.h"
#include "Core/Archive.h"
#include "Project/Item/BinEdits.h"

namespace BE {

namespace {

bool Refuse(ORX::UInt32 inReason, ORX::UInt32& outWhyNot)
{
    outWhyNot = inReason;
    return false;
}

ProjectStructureChangedMessage::Placements ToPlacements(const Bin::Places& inPlaces, const IProjectItemRef& inBin)
{
    ProjectStructureChangedMessage::Placements placements;
    placements.reserve(inPlaces.size());
    for (const Bin::Place& place : inPlaces) placements.push_back({place.item, inBin});
    return placements;
}

} // namespace

// Selections, undo steps and the host may hold an item for longer.
Bin::~Bin()
{
    for (const IProjectItemRef& each : mItems)
        if (const ProjectItemRef item{each}) item->Detach(*this, this);
}

void Bin::AppendItems(const ProjectItems& inItems)
{
    Places places;
    places.reserve(inItems.size());
    for (const IProjectItemRef& item : inItems) places.push_back({mItems.size() + places.size(), item});
    InsertItems(places);
}

// Fills the list from its new end, so that nothing before the first place is touched.
void Bin::InsertItems(const Places& inPlaces)
{
    if (inPlaces.empty()) return;
    RequireFree(inPlaces);
    std::size_t unmoved = mItems.size();
    mItems.resize(unmoved + inPlaces.size());
    for (std::size_t left = inPlaces.size(); left > 0; --left) {
        const Place& place = inPlaces[left - 1];
        for (; unmoved > 0 && unmoved + left - 1 > place.position; --unmoved)
            mItems[unmoved + left - 1] = std::move(mItems[unmoved - 1]);
        mItems[unmoved + left - 1] = place.item;
    }
    for (const Place& place : inPlaces) ProjectItemRef(place.item)->Attach(*this, this);
    SendMessage(ProjectStructureChangedMessage(ToPlacements(inPlaces, this), {}));
}

// Searches from the end, where the undo of an addition finds its items.
Bin::Places Bin::TakeItems(const ProjectItems& inItems)
{
    ProjectItemSet leaving(inItems.size());
    for (const IProjectItemRef& item : inItems)
        if (item->GetParent().Get() == this) leaving.insert(item.Get());
    if (leaving.empty()) return {};

    Places places(leaving.size());
    for (std::size_t position = mItems.size(), left = places.size(); left > 0;)
        if (leaving.contains(mItems[--position].Get())) places[--left] = {position, std::move(mItems[position])};
    mItems.erase(std::remove(mItems.begin() + places.front().position, mItems.end(), nullptr), mItems.end());

    for (const Place& place : places) ProjectItemRef(place.item)->Detach(*this, this);
    SendMessage(ProjectStructureChangedMessage({}, ToPlacements(places, this)));
    return places;
}

void Bin::RequireFree(const Places& inPlaces)
{
    for (const Place& place : inPlaces) {
        const ProjectItemRef item(place.item);
        if (item->Contains(this)) throw exCantAddItemToItemItContains();
        if (item->GetParent()) throw exCantAddItemAlreadyInContainer();
    }
}

bool Bin::QueryTakeIn(const IProjectItemRef& inItem, ORX::UInt32& outWhyNot)
{
    if (inItem.Get() == this) return Refuse(kCannotAddAProjectItemToItself, outWhyNot);
    return !inItem->Contains(this) || Refuse(kCannotAddAProjectItemToAnItemItContains, outWhyNot);
}

bool Bin::QueryAddItem(const IProjectItemRef& inItem, ORX::UInt32& outWhyNot)
{
    return inItem->GetParent() ? Refuse(kCannotAddAProjectItemAlreadyInAContainer, outWhyNot)
                               : QueryTakeIn(inItem, outWhyNot);
}

bool Bin::QueryMoveItem(const IProjectItemRef& inItem, ORX::UInt32& outWhyNot)
{
    return inItem->GetParent() ? QueryTakeIn(inItem, outWhyNot)
                               : Refuse(kCannotMoveAProjectItemNotInAContainer, outWhyNot);
}

bool Bin::QueryAddItems(const ORX::ORXUnknownRef& inItems, ORX::UInt32& outWhyNot)
{
    return std::ranges::all_of(GetTopLevelItemsOf(inItems),
                               [&](const auto& item) { return QueryAddItem(item, outWhyNot); });
}

bool Bin::QueryMoveItems(const ORX::ORXUnknownRef& inItems, ORX::UInt32& outWhyNot)
{
    return std::ranges::all_of(GetItemsOf(inItems), [&](const auto& item) { return QueryMoveItem(item, outWhyNot); });
}

IActionRef Bin::CreateAddItemAction(const IProjectItemRef& inItem)
{
    return CreateAction(AddItemsToBinAction{{inItem}, this});
}

IActionRef Bin::CreateAddItemsAction(const ORX::ORXUnknownRef& inItems)
{
    return CreateAction(AddItemsToBinAction{GetTopLevelItemsOf(inItems), this});
}

IActionRef Bin::CreateMoveItemAction(const IProjectItemRef& inItem)
{
    return CreateAction(MoveItemsToBinAction{{inItem}, this});
}

IActionRef Bin::CreateMoveItemsAction(const ORX::ORXUnknownRef& inItems)
{
    return CreateAction(MoveItemsToBinAction{GetTopLevelItemsOf(inItems), this});
}

void Bin::PreProcess(PreProcessContext& ioContext)
{
    for (const IProjectItemRef& item : mItems) IProjectItemPrivateRef(item)->PreProcess(ioContext);
}

void Bin::PostProcessContents(PostProcessContext& ioContext)
{
    for (const IProjectItemRef& item : mItems) IProjectItemPrivateRef(item)->PostProcess(ioContext);
}

// The host is called on the way, and may edit the bin meanwhile.
void Bin::PostLoadContents(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    for (const IProjectItemRef& item : ProjectItems(mItems))
        IProjectItemPrivateRef(item)->PostLoad(inLoadSupport, ioContext);
}

void Bin::GetChildren(bool, NodeList& ioChildren) const
{
    for (const IProjectItemRef& item : mItems) ioChildren.emplace_back(item);
}

void Bin::OnChildMessage(const ORX::Message& inMessage)
{
    if (ORX::MessageAs<ProjectItemRenamedMessage>(inMessage) ||
        ORX::MessageAs<ProjectItemsClipChangedMessage>(inMessage) ||
        ORX::MessageAs<ProjectStructureChangedMessage>(inMessage) ||
        ORX::MessageAs<PropertiesChangedMessage>(inMessage))
        SendMessage(inMessage);
}

void Bin::SerializeBin(Archive& ar)
{
    ProjectItem::SerializePart(ar);
    Archive container = ar.Part("ProjectItemContainer", 1);
    container.Items("Items", "Item", mItems);
    container.AfterRead([this] { AdoptReadItems(); });
}

// An item that a damaged file lists twice stays where it came first.
void Bin::AdoptReadItems()
{
    for (IProjectItemRef& each : std::exchange(mItems, {})) {
        const ProjectItemRef item(each);
        const IClipProjectItemRef clip(item);
        if (!item || (clip && !clip->GetMasterClip())) continue; // a damaged file lacks them
        if (item->Contains(this)) throw exIllegalData(u"A bin lies in itself.");
        if (item->GetParent()) continue;
        item->Attach(*this, this);
        mItems.push_back(std::move(each));
    }
}

} // namespace BE
