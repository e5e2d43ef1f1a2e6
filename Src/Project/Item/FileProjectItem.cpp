/*
 * Builds and stores an item that stands for a file path.
 */
#include "Project/Item/FileProjectItem.h"

namespace BE {

// Without a backslash rfind gives npos, and npos + 1 is 0, so the whole text becomes the name.
FileProjectItem::FileProjectItem(const kelcore::UTF16String& inFullPath)
    : ProjectItem(inFullPath.substr(inFullPath.rfind(u'\\') + 1)), ProjectItemActions(AsItem()), mFullPath(inFullPath)
{}

void FileProjectItem::Serialize(Archive& ar)
{
    ar.Value("FullPath", mFullPath);
    ProjectItem::SerializePart(ar);
}

} // namespace BE
