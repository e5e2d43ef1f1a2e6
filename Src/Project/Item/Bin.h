#pragma once
#include "Project/Item/ItemList.h"
#include "Project/Item/ProjectItem.h"

namespace BE {

// An item that holds items: what a bin and the root bin share. It passes their messages up and the passes down.
class Bin : public ProjectItem, public ItemList, public IProjectItemContainerActions {
    ORX_PART(Bin, ProjectItem, ItemList, IProjectItemContainerActions, Bin)
    ORX_INTERFACE_ID(Bin, "b39e57a2-0f6d-4c18-95e4-7ad1c8620f3b")

    struct Place {
        std::size_t position;
        IProjectItemRef item;
    };
    using Places = std::vector<Place>; // by rising position

    using ProjectItem::ProjectItem;
    ~Bin() override;

    void AddItem(const IProjectItemRef& inItem) override { AppendItems({inItem}); }
    void RemoveItem(const IProjectItemRef& inItem) override { TakeItems({inItem}); }

    // Each makes one pass over the list and sends one message. Items that cannot come in are refused before any does.
    void AppendItems(const ProjectItems& inItems);
    void InsertItems(const Places& inPlaces);
    Places TakeItems(const ProjectItems& inItems); // passes over those that are elsewhere

    bool QueryAddItem(const IProjectItemRef& inItem, ORX::UInt32& outWhyNot) override;
    IActionRef CreateAddItemAction(const IProjectItemRef& inItem) override;
    bool QueryAddItems(const ORX::ORXUnknownRef& inItems, ORX::UInt32& outWhyNot) override;
    IActionRef CreateAddItemsAction(const ORX::ORXUnknownRef& inItems) override;
    bool QueryMoveItem(const IProjectItemRef& inItem, ORX::UInt32& outWhyNot) override;
    IActionRef CreateMoveItemAction(const IProjectItemRef& inItem) override;
    bool QueryMoveItems(const ORX::ORXUnknownRef& inItems, ORX::UInt32& outWhyNot) override;
    IActionRef CreateMoveItemsAction(const ORX::ORXUnknownRef& inItems) override;

    void PreProcess(PreProcessContext& ioContext) override;
    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override;

protected:
    void SerializeBin(Archive& ar);

    // With the name and copies of the items, but without the properties.
    template <class Kind>
    IProjectItemRef CloneAs() const
    {
        const auto copy = ORX::NewInstance<Kind>(GetName());
        CloneItemsInto(*copy);
        return copy;
    }

private:
    void PostProcessContents(PostProcessContext& ioContext) override;
    void PostLoadContents(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void OnChildMessage(const ORX::Message& inMessage) override;

    bool QueryTakeIn(const IProjectItemRef& inItem, ORX::UInt32& outWhyNot);
    void RequireFree(const Places& inPlaces);
    void AdoptReadItems();
};
using BinRef = ORX::InterfaceRef<Bin>;

} // namespace BE
