#pragma once
#include "BE/Core/Action.h"
#include "BE/Core/Serializeable.h"

namespace BE {

enum TreeItemType : ORX::UInt32 {
    kTreeItemType_Data = 1,
    kTreeItemType_Bin = 2,
};

// An entry of a tree that a host builds: a bin, or an item that stands for an object of the host.
struct ITreeItem : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITreeItem, "1ff02d13-971a-4887-9d6c-a3354c6aaaab")
    virtual TreeItemType GetType() const = 0;
    virtual ISerializeableRef GetData() const = 0; // the host's object; may be empty
    virtual kelcore::UTF16String GetName() const = 0;

    // The names from the top bin down, with "\" after that of each bin: "Root\Titles\Credits", but "Root\Titles\".
    virtual kelcore::UTF16String GetTreePath() const = 0;
    virtual ORX::InterfaceRef<ITreeItem> GetParent() const = 0; // the bin that holds it; empty when none does

    // For a bin, whether the other item lies anywhere below it; for another item, whether it is the same.
    virtual bool Contains(const ORX::InterfaceRef<ITreeItem>& inItem) const = 0;

    virtual bool IsSelected() const = 0; // in any selection
    virtual bool IsLocked() const = 0;
    virtual bool IsPersistent() const = 0; // saved with its bin

    // A copy in no bin, with copies of all items below it. Copies share the host's object and stay selected.
    virtual ORX::InterfaceRef<ITreeItem> Clone() const = 0;
    virtual IActionRef CreateSetNameAction(const kelcore::UTF16String& inName) = 0;
};
using ITreeItemRef = ORX::InterfaceRef<ITreeItem>;

} // namespace BE
