#pragma once
#include "BE/Core/ITree.h"
#include "BE/Export.h"

namespace BE::TreeFactory {

// A tree with an empty root bin of this name.
BE_EXPORT ITreeRef CreateTree(const kelcore::UTF16String& inName);

// On failure the result is negative and outTree stays as it was. One preset that cannot be read is enough for that, so
// do not save a new tree over the file: the others would be lost.
BE_EXPORT ORX::Result LoadTree(const kelcore::UTF16String& inFilePath, ITreeRef& outTree);

} // namespace BE::TreeFactory
