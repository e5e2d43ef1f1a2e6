#pragma once
#include "BE/Core/ITreeItem.h"
#include "BE/Export.h"

// Items that are in no bin yet. The data may be empty.
namespace BE::TreeItemFactory {

BE_EXPORT ITreeItemRef CreateDataTreeItem(const kelcore::UTF16String& inName, const ISerializeableRef& inData,
                                          bool inPersistent, bool inLocked);
BE_EXPORT ITreeItemRef CreateBinTreeItem(const kelcore::UTF16String& inName, const ISerializeableRef& inData,
                                         bool inPersistent, bool inLocked);

} // namespace BE::TreeItemFactory
