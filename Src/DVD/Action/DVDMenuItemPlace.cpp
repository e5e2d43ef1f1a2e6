/*
 * Finds a menu or one of its items by position each time it is needed, and hands it to a function
 * given by the caller. The way goes from the weakly held sequence to its layout tree, on to the
 * menu and then to the item, and a step that finds nothing makes the rest null. The With functions
 * send no message themselves; Notify does that when it is called.
 */
#include "DVD/Action/DVDMenuItemPlace.h"

#include "BE/Core/ChangeMessages.h"
#include "BE/Core/MediaTypes.h"
#include "BE/DVD/DVDMessages.h"
#include "BE/DVD/IDVDButton.h"
#include "BE/DVD/IDVDLayoutTree.h"
#include "BE/Sequence/ITrackGroup.h"

namespace BE {

void NotifyDVDMenuChanged(const ISequenceRef& inSequence, const IDVDMenuRef& inDVDMenu)
{
    KEL_REQUIRE(inSequence != NULL);
    KEL_REQUIRE(inDVDMenu != NULL);
    if (const ITrackGroupRef group = inSequence->GetTrackGroup(kMediaType_Video))
        SendFrom(group, DVDLayoutTreeChangedMessage(inDVDMenu));
}

DVDMenuItemPlace::DVDMenuItemPlace(const ISequenceRef& inSequence, DVDMenuType inMenuType, ORX::UInt32 inMenuIndex,
                                   ORX::UInt32 inItemIndex)
    : mSequence(inSequence ? ORX::IWeakReferenceCapableRef(inSequence)->GetWeakReference() : nullptr),
      mMenuType(inMenuType), mMenuIndex(inMenuIndex), mItemIndex(inItemIndex)
{}

IDVDMenuRef DVDMenuItemPlace::FindMenu() const
{
    const ISequenceRef sequence = FindSequence();
    const IDVDLayoutTreeRef tree = sequence ? sequence->GetDVDLayoutTree() : nullptr;
    // The index counts menus of this type alone. In a tree with menus of types A, B and B, index 1
    // with type B means the third.
    return tree ? tree->GetMenu(mMenuIndex, mMenuType) : nullptr;
}

IDVDMenuItemRef DVDMenuItemPlace::FindItem() const
{
    const IDVDMenuRef menu = FindMenu();
    return menu ? menu->GetItem(mItemIndex) : nullptr;
}

void DVDMenuItemPlace::WithMenu(const std::function<void(IDVDMenu&)>& inFunction) const
{
    if (const IDVDMenuRef menu = FindMenu()) inFunction(*menu);
}

void DVDMenuItemPlace::WithItem(const std::function<void(IDVDMenuItem&)>& inFunction) const
{
    if (const IDVDMenuItemRef item = FindItem()) inFunction(*item);
}

void DVDMenuItemPlace::WithText(const std::function<void(IDVDText&)>& inFunction) const
{
    const IDVDMenuItemRef item = FindItem();
    if (IDVDTextItemRef(item))
        inFunction(*IDVDTextDataRef(item->GetInternalData()));
    else if (IDVDButtonRef(item))
        inFunction(*IDVDButtonDataRef(item->GetInternalData()));
}

void DVDMenuItemPlace::WhileSelected(const std::function<void()>& inFunction) const
{
    const IDVDMenuDataRef data = GetMenuData();
    const IDVDMenuItemRef item = FindItem(), earlier = data->GetSelectedItem();
    // With no earlier selection there is nothing to go back to, so the item itself is deselected.
    const auto putBack = [&] { earlier ? data->SelectItem(earlier) : data->DeselectItem(item); };
    data->SelectItem(item);
    try {
        inFunction();
    } catch (...) {
        // An exception goes on to the caller, but only after the selection is back.
        putBack();
        throw;
    }
    putBack();
}

void DVDMenuItemPlace::Notify() const
{
    if (const IDVDMenuRef menu = FindMenu()) NotifyDVDMenuChanged(FindSequence(), menu);
}

} // namespace BE
