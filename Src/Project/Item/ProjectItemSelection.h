/*
 * Declares a selection with two AddItem functions of the same signature, one from each interface.
 * Called through IProjectItemSelection it refuses an item that is there already; called through
 * the container it lists the item again. SelectionFace sends the first on to Select, so that the
 * two can differ in one class. Both end in SelectedItems::Append.
 */
#pragma once
#include "BE/Core/ClassIDs.h"
#include "BE/Project/IProjectItemSelection.h"
#include "Project/Item/ItemList.h"

namespace BE {

// A selection as a container, whose AddItem takes an item that is there already.
class SelectedItems : public ItemList {
public:
    void AddItem(const IProjectItemRef& inItem) override { Append(inItem); }

protected:
    void Append(const IProjectItemRef& inItem);
    bool Holds(const IProjectItemRef& inItem) const { return mListed.contains(inItem.Get()); }
    void Remove(const IProjectItemRef& inItem);

private:
    // A multiset, because an item may be listed twice: after one removal Holds must still answer
    // true. The pointers are not counted; the references in mItems keep the items alive.
    std::unordered_multiset<const IProjectItem*> mListed;
};

// Keeps the other AddItem apart.
class SelectionFace : public IProjectItemSelection {
public:
    void AddItem(const IProjectItemRef& inItem) override { Select(inItem); }

private:
    virtual void Select(const IProjectItemRef& inItem) = 0;
};

class ProjectItemSelection final : public SelectionFace, public SelectedItems {
    ORX_OBJECT(ProjectItemSelection, IProjectItemSelection, ItemList)
public:
    void AddItems(const ProjectItems& inItems) override;
    void RemoveItem(const IProjectItemRef& inItem) override { Remove(inItem); }
    IProjectItemSelectionRef CreateSortedSelection(const Comparator& inComparator, bool inDescending,
                                                   const ExpandPredicate& inExpand) const override;
    IProjectItemSelectionRef Clone() const override;
    ORX::ORXUnknownRef GetSelfReference() override { return IProjectItemSelectionRef(this); }

private:
    void Select(const IProjectItemRef& inItem) override;
    void AppendSorted(const ProjectItems& inItems, const Comparator& inComparator, bool inDescending,
                      const ExpandPredicate& inExpand);
};

} // namespace BE
