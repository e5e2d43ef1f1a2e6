#pragma once
#include "ORX/Unknown.h"

namespace BE {

// The item that stands for a file which is no media.
struct IFileProjectItem : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IFileProjectItem, "7A42D16E-F6B2-4645-B899-2016A4EAA3F4")
    virtual kelcore::UTF16String GetFullPath() const = 0;
    virtual void SetFullPath(const kelcore::UTF16String& inFullPath) = 0; // at once; the name stays
};
using IFileProjectItemRef = ORX::InterfaceRef<IFileProjectItem>;

} // namespace BE
