#include "Core/TreeClasses.h"

#include "Core/BinTreeItem.h"
#include "Core/Tree.h"
#include "Core/TreeItemSelection.h"
#include "ORX/ClassFactory.h"

void BE::RegisterTreeClasses()
{
    using namespace ORX::ClassFactory;
    RegisterORXClass(kTreeClassID, "kTreeClassID", "Tree", CreateObject<Tree>);
    RegisterORXClass(kTreeItemClassID, "kTreeItemClassID", "TreeItem", CreateObject<TreeItem>);
    RegisterORXClass(kBinTreeItemClassID, "kBinTreeItemClassID", "BinTreeItem", CreateObject<BinTreeItem>);
    RegisterORXClass(kTreeItemSelectionClassID, "kTreeItemSelectionClassID", "TreeItemSelection", CreateObject<TreeItemSelection>);
}
