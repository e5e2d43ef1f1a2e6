/*
 * Makes bin, clip and file items for callers that know only IProjectItem. Bins and files come
 * straight from their constructors, but clips go through ClipProjectItem::Create, because that
 * constructor takes a name and no clip.
 */
#include "BE/Project/ProjectItemFactory.h"

#include "Project/Item/BinProjectItem.h"
#include "Project/Item/ClipProjectItem.h"
#include "Project/Item/FileProjectItem.h"

namespace BE {

IProjectItemRef ProjectItemFactory::CreateBinProjectItem(const kelcore::UTF16String& inName)
{
    return ORX::NewInstance<BinProjectItem>(inName);
}

IProjectItemRef ProjectItemFactory::CreateClipProjectItem(const IMasterClipRef& inMasterClip)
{
    return ClipProjectItem::Create(inMasterClip);
}

IProjectItemRef ProjectItemFactory::CreateFileProjectItem(const kelcore::UTF16String& inFullPath)
{
    return ORX::NewInstance<FileProjectItem>(inFullPath);
}

} // namespace BE
