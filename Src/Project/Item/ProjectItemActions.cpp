/*
 * Makes the actions that rename or delete an item, and answers whether it can be deleted.
 */
#include "Project/Item/ProjectItemActions.h"

#include "Project/Item/BinEdits.h"

namespace BE {

namespace {

using RenameItemAction = SetAction<&ProjectItem::GetName, &ProjectItem::SetName>;

} // namespace

IActionRef ProjectItemActions::CreateRenameItemAction(const kelcore::UTF16String& inNewName)
{
    return CreateAction(RenameItemAction{&mItem, inNewName});
}

// outWhyNot is written only on refusal. An item held with a null parent, as by OrphanItem, is
// refused.
bool ProjectItemActions::QueryDeleteItem(ORX::UInt32& outWhyNot) const
{
    if (mItem.GetParent()) return true;
    outWhyNot = kCannotDeleteAProjectItemNotInAContainer;
    return false;
}

IActionRef ProjectItemActions::CreateDeleteItemAction() { return CreateAction(DeleteItemsFromBinsAction{{&mItem}}); }

} // namespace BE
