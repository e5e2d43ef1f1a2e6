#include "Core/CoreRegistration.h"

#include "Core/ClassIDs.h"
#include "Core/CompoundAction.h"
#include "Core/ExecutorChangeIndex.h"
#include "Core/MessagePoolers.h"
#include "Core/Preferences.h"
#include "Core/PropertyActions.h"
#include "Core/PropertyMap.h"
#include "Core/Tree/BinTreeItem.h"
#include "Core/Tree/Tree.h"
#include "Core/Tree/TreeItemSelection.h"
#include "Core/UndoStack.h"
#include "ORX/ClassFactory.h"

void BE::RegisterCoreClasses()
{
    using namespace ORX::ClassFactory;
    RegisterORXClass(kBinTreeItemClassID, "kBinTreeItemClassID", "BinTreeItem", CreateObject<BinTreeItem>);
    RegisterORXClass(kCompoundActionClassID, "kCompoundActionClassID", "CompoundAction", CreateObject<CompoundAction>);
    RegisterORXClass(kPreferencesClassID, "kPreferencesClassID", "Preferences", CreateObject<Preferences>);
    RegisterORXClass(kPropertyActionsClassID, "kPropertyActionsClassID", "PropertyActions",
                     CreateObject<PropertyActions>);
    RegisterORXClass(kPropertyMapClassID, "kPropertyMapClassID", "PropertyMap", CreateObject<PropertyMap>);
    RegisterORXClass(kTreeClassID, "kTreeClassID", "Tree", CreateObject<Tree>);
    RegisterORXClass(kTreeItemClassID, "kTreeItemClassID", "TreeItem", CreateObject<TreeItem>);
    RegisterORXClass(kTreeItemSelectionClassID, "kTreeItemSelectionClassID", "TreeItemSelection",
                     CreateObject<TreeItemSelection>);
    RegisterORXClass(kUndoStackClassID, "kUndoStackClassID", "UndoStack", CreateObject<UndoStack>);
}

void BE::RegisterCorePoolers()
{
    AddPooler<SimpleMessagePooler<ChangeIndexChangedMessage>>();
    AddPooler<VectorMessagePooler<PropertyChangedMessage, PropertiesChangedMessage>>();
}
