#pragma once
#include "BE/Clip/IMasterClip.h"
#include "BE/Export.h"
#include "BE/Project/IProjectItem.h"

// A new item lies in no bin until an action adds it.
namespace BE::ProjectItemFactory {

BE_EXPORT IProjectItemRef CreateBinProjectItem(const kelcore::UTF16String& inName);
BE_EXPORT IProjectItemRef CreateClipProjectItem(const IMasterClipRef& inMasterClip);
BE_EXPORT IProjectItemRef CreateFileProjectItem(const kelcore::UTF16String& inFullPath); // named by what follows "\"

} // namespace BE::ProjectItemFactory
