#pragma once
#include "BE/DVD/IDVDMenu.h"
#include "BE/Sequence/ISequence.h"

namespace BE {

// Tells the listeners of the sequence's video track group, when it has one.
void NotifyDVDMenuChanged(const ISequenceRef& inSequence, const IDVDMenuRef& inDVDMenu);

// Where a menu, or an item of it, is found in a sequence. It holds none of them: each call looks for its target anew,
// and does nothing when that is gone.
class DVDMenuItemPlace {
public:
    DVDMenuItemPlace(const ISequenceRef& inSequence, DVDMenuType inMenuType, ORX::UInt32 inMenuIndex,
                     ORX::UInt32 inItemIndex = 0);

    void WithMenu(const std::function<void(IDVDMenu&)>& inFunction) const;
    void WithItem(const std::function<void(IDVDMenuItem&)>& inFunction) const;
    void WithText(const std::function<void(IDVDText&)>& inFunction) const; // of a text item or a button

    // For the functions given to those three.
    IDVDMenuDataRef GetMenuData() const { return FindMenu()->GetInternalData(); }
    void WhileSelected(const std::function<void()>& inFunction) const; // puts the selection back on every way out

    void Notify() const;

private:
    ISequenceRef FindSequence() const { return ISequenceRef(ORX::LockedWeakReference(mSequence)); }
    IDVDMenuRef FindMenu() const;
    IDVDMenuItemRef FindItem() const;

    ORX::WeakReference mSequence;
    DVDMenuType mMenuType;
    ORX::UInt32 mMenuIndex, mItemIndex;
};

} // namespace BE
