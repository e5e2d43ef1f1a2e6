#pragma once
#include "ORX/Unknown.h"
#include "kelcore/String.h"

namespace BE {

// Whoever has a file open. An owner that is given to the file cache also answers ORX::IWeakReferenceCapable.
struct IFileOwner : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IFileOwner, "89fa00b4-630b-4e42-afd6-1d0171a9c259")
    virtual void ReleaseFile(const kelcore::UTF16String& inFilePath) = 0;
    virtual ORX::Result RefreshFromFile(const kelcore::UTF16String& inFilePath) = 0;
    virtual ORX::Result DeleteFile(const kelcore::UTF16String& inFilePath) = 0; // negative: the file is still there
};
using IFileOwnerRef = ORX::InterfaceRef<IFileOwner>;

} // namespace BE
