#pragma once
#include "BE/Core/ITree.h"
#include "BE/Export.h"

namespace BE::TreeFactory {

// A tree with an empty root bin of this name.
BE_EXPORT ITreeRef CreateTree(const kelcore::UTF16String& inName);

// On failure the result is negative and outTree stays as it was.
BE_EXPORT ORX::Result LoadTree(const kelcore::UTF16String& inFilePath, ITreeRef& outTree);

} // namespace BE::TreeFactory
