/*
 * Holds items that lie in no bin, under a root node with an executor of its own. AddItem and
 * RemoveItem keep mItems and the node tree in step, and then send a message about the change. The
 * items are attached with a null parent, so GetParent does not lead here and Holds has to look
 * among their parent nodes.
 */
#include "BE/Core/IBinTreeItem.h"
#include "BE/Project/IOrphanItem.h"
#include "BE/Project/ProjectMessages.h"
#include "Core/Executor.h"
#include "Project/Item/ItemList.h"
#include "Project/Item/ProjectItem.h"

namespace BE {

namespace {

class OrphanItem final : public IOrphanItem, public Node {
    ORX_OBJECT(OrphanItem, IOrphanItem, Node)
public:
    OrphanItem() : Node("OrphanItem")
    {
        AddChild(mExecutor, false);
        SetRoot(this);
    }

    ~OrphanItem() override
    {
        // The undo stack is emptied while the executor and the items are still attached to this
        // node.
        mExecutor->GetUndoStack()->Clear();
        RemoveChild(mExecutor);
        RemoveChildNodes(*this, mItems.begin(), mItems.end());
    }

    void AddItem(const IProjectItemRef& inItem) override
    {
        const ProjectItemRef item(inItem);
        // Both tests are needed: an item in a bin has a parent, while one that is held here has
        // none and shows only by its parent nodes.
        if (item->GetParent() || Holds(*item)) throw exCantAddItemAlreadyInContainer();
        mItems.push_back(inItem);
        item->Attach(*this, nullptr);
        SendMessage(ProjectStructureChangedMessage({{inItem, nullptr}}, {}));
    }

    void RemoveItem(const IProjectItemRef& inItem) override
    {
        const ProjectItemRef item(inItem);
        if (!Holds(*item)) return;
        // The local reference keeps the item alive past this erase, for Detach and for the
        // message.
        std::erase(mItems, item);
        item->Detach(*this, nullptr);
        SendMessage(ProjectStructureChangedMessage({}, {{item, nullptr}}));
    }

    void GetItems(ProjectItems& outItems) const override { outItems = mItems; }

    IExecutorRef GetExecutor() override { return mExecutor; }
    ORX::ConstString GetRootString() override { return u"orphans"; }

    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override
    {
        // The executor is left out when only owned children are asked for.
        if (!inOwnedOnly) ioChildren.emplace_back(mExecutor);
        for (const IProjectItemRef& item : mItems) ioChildren.emplace_back(item);
    }

private:
    bool Holds(const Node& inItem) const
    {
        const ParentList parents = inItem.GetParents();
        return std::find(parents.begin(), parents.end(), this) != parents.end();
    }

    const ORX::InterfaceRef<Executor> mExecutor = ORX::NewInstance<Executor>();
    ProjectItems mItems;
};

} // namespace

IOrphanItemRef OrphanItemFactory::CreateOrphanItem() { return ORX::NewInstance<OrphanItem>(); }

} // namespace BE
