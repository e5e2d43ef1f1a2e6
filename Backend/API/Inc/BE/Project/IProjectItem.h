#pragma once
#include "BE/Core/Action.h"
#include "kelcore/String.h"

namespace BE {

enum ProjectItemType : ORX::UInt32 {
    kProjectItemType_Clip = 1,
    kProjectItemType_Bin = 2,
    kProjectItemType_Root = 3,
    kProjectItemType_File = 4,
};

// An entry in the tree of a project's bins.
struct IProjectItem : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IProjectItem, "8ad855f1-390f-4905-a51f-34c25a1491de")
    virtual ProjectItemType GetType() const = 0;
    virtual kelcore::UTF16String GetName() const = 0;
    virtual kelcore::UTF16String GetPath() const = 0;              // "\Film\Bin\Shot", from the root bin down
    virtual ORX::InterfaceRef<IProjectItem> GetParent() const = 0; // the bin that holds it; empty when none does
    // Whether the other one is this item or lies anywhere below it.
    virtual bool Contains(const ORX::InterfaceRef<IProjectItem>& inItem) const = 0;
    virtual ORX::InterfaceRef<IProjectItem> Clone() = 0;
};
using IProjectItemRef = ORX::InterfaceRef<IProjectItem>;

// Why a query refuses an edit of items.
inline constexpr ORX::UInt32 kCannotDeleteAProjectItemNotInAContainer = 1;
inline constexpr ORX::UInt32 kCannotMoveAProjectItemNotInAContainer = 1;
inline constexpr ORX::UInt32 kCannotAddAProjectItemAlreadyInAContainer = 2;
inline constexpr ORX::UInt32 kCannotAddAProjectItemToItself = 3;
inline constexpr ORX::UInt32 kCannotAddAProjectItemToAnItemItContains = 4;

// The edits of every item but the root bin. A query writes its reason only when it refuses.
struct IProjectItemActions : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IProjectItemActions, "5d74a114-9ccd-41be-8f47-20de9f51d417")
    virtual bool QueryRenameItem(const kelcore::UTF16String& inNewName, ORX::UInt32& outWhyNot) const = 0;
    virtual IActionRef CreateRenameItemAction(const kelcore::UTF16String& inNewName) = 0;
    virtual bool QueryDeleteItem(ORX::UInt32& outWhyNot) const = 0;
    virtual IActionRef CreateDeleteItemAction() = 0;
};
using IProjectItemActionsRef = ORX::InterfaceRef<IProjectItemActions>;

struct exProjectItemNotInAContainer : ORX::Exception {
    exProjectItemNotInAContainer() noexcept
        : Exception("BE: ProjectItem can't be deleted because it's not in a container")
    {}
};
struct exProjectItemNotInThisContainer : ORX::Exception {
    exProjectItemNotInThisContainer() noexcept
        : Exception("BE: ProjectItem can't be deleted because it's no longer in the container it was in when the "
                    "action was created.")
    {}
};

} // namespace BE
