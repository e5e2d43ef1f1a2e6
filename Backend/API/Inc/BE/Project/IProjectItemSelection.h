#pragma once
#include <vector>

#include "BE/Project/IProjectItem.h"

namespace BE {

// The items that an edit concerns. It owns none of them. Made by kProjectItemSelectionClassID, and read through
// IProjectItemContainer, which it answers too.
struct IProjectItemSelection : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IProjectItemSelection, "82b5f6d0-1c94-47ea-b368-f09d7a25c4e1")

    struct Comparator {
        virtual bool operator()(const IProjectItemRef& inFirst, const IProjectItemRef& inSecond) const = 0; // "before"
    protected:
        ~Comparator() = default;
    };
    struct ExpandPredicate {
        virtual bool operator()(const IProjectItemRef& inBin) const = 0;
    protected:
        ~ExpandPredicate() = default;
    };

    virtual void AddItem(const IProjectItemRef& inItem) = 0;                // throws exItemAlreadyInSelection
    virtual void AddItems(const std::vector<IProjectItemRef>& inItems) = 0; // whether they are there or not
    virtual void RemoveItem(const IProjectItemRef& inItem) = 0;

    // The rows of a list view: the items in order, each expanded bin followed by what it holds.
    virtual ORX::InterfaceRef<IProjectItemSelection>
    CreateSortedSelection(const Comparator& inComparator, bool inDescending, const ExpandPredicate& inExpand) const = 0;

    virtual ORX::InterfaceRef<IProjectItemSelection> Clone() const = 0; // of copies of the items
    virtual ORX::ORXUnknownRef GetSelfReference() = 0;
};
using IProjectItemSelectionRef = ORX::InterfaceRef<IProjectItemSelection>;

struct exItemAlreadyInSelection : ORX::Exception {
    exItemAlreadyInSelection() noexcept : Exception("BE: An item cannot be added to an item selection more than once.")
    {}
};

} // namespace BE
