#include "BE/Core/TreeItemFactory.h"

#include "Core/Tree/BinTreeItem.h"

namespace BE {

template <class Item>
static ITreeItemRef CreateItem(const ISerializeableRef& inData, const kelcore::UTF16String& inName, bool inPersistent,
                               bool inLocked)
{
    const auto item = ORX::NewInstance<Item>();
    item->Init(inData, inName, inPersistent, inLocked);
    return item;
}

ITreeItemRef TreeItemFactory::CreateDataTreeItem(const kelcore::UTF16String& inName, const ISerializeableRef& inData,
                                                 bool inPersistent, bool inLocked)
{
    return CreateItem<TreeItem>(inData, inName, inPersistent, inLocked);
}

ITreeItemRef TreeItemFactory::CreateBinTreeItem(const kelcore::UTF16String& inName, const ISerializeableRef& inData,
                                                bool inPersistent, bool inLocked)
{
    return CreateItem<BinTreeItem>(inData, inName, inPersistent, inLocked);
}

} // namespace BE
