#pragma once
#include "ORX/Types.h"
#include "kelcore/String.h"

namespace BE {

// Makes the folder and those above it when they are missing. Succeeds when files can be written into it.
ORX::Result PrepareWritableFolder(const kelcore::UTF16String& inPath);

} // namespace BE
