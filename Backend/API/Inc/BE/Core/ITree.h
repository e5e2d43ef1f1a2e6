#pragma once
#include "BE/Core/ITreeItemSelection.h"

namespace BE {

// A tree of bins and items that a host builds and keeps in a file of its own. It also answers ITreeEditor.
struct ITree : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITree, "63505d2c-b3b1-4ff9-9c2f-f2b65c52a5ad")
    virtual ORX::Result Save(const kelcore::UTF16String& inFilePath) = 0;
    virtual ITreeItemRef GetRootBin() const = 0;
    virtual ITreeItemSelectionRef GetSelection() const = 0;

    // The first item with exactly this tree path, or none.
    virtual ITreeItemRef FindItem(const kelcore::UTF16String& inPath) const = 0;
};
using ITreeRef = ORX::InterfaceRef<ITree>;

} // namespace BE
