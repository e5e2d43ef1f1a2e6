#include "Core/TreeClasses.h"

#include "BinTreeItem.h"
#include "ORX/ClassFactory.h"
#include "Tree.h"
#include "TreeItemSelection.h"

void BE::RegisterTreeClasses()
{
    using namespace ORX::ClassFactory;
    RegisterORXClass(kTreeClassID, "kTreeClassID", "Tree", CreateObject<Tree>);
    RegisterORXClass(kTreeItemClassID, "kTreeItemClassID", "TreeItem", CreateObject<TreeItem>);
    RegisterORXClass(kBinTreeItemClassID, "kBinTreeItemClassID", "BinTreeItem", CreateObject<BinTreeItem>);
    RegisterORXClass(kTreeItemSelectionClassID, "kTreeItemSelectionClassID", "TreeItemSelection", CreateObject<TreeItemSelection>);
}
