#pragma once
#include "ORX/Unknown.h"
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
    virtual kelcore::UTF16String GetPath() const = 0; // the names from the top bin down, with "\" between them
    virtual ORX::InterfaceRef<IProjectItem> GetParent() const = 0; // the bin that holds it; empty when none does
    // Whether the other one is this item or lies anywhere below it.
    virtual bool Contains(const ORX::InterfaceRef<IProjectItem>& inItem) const = 0;
    virtual ORX::InterfaceRef<IProjectItem> Clone() = 0;
};
using IProjectItemRef = ORX::InterfaceRef<IProjectItem>;

} // namespace BE
