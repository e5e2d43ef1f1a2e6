#pragma once
#include "BE/Core/ITreeEditor.h"
#include "Core/Tree/BinTreeItem.h"

namespace BE {

// | a b |  ->  | a b c |, or where the order of a sorted bin wants it. The item must be in no bin.
struct TreeAddItemAction {
    ITreeItemRef mItem;
    BinTreeItemRef mBin;

    void Do() const;
    void Undo() const { mBin->RemoveItem(mItem); }
};

// | a b c |  ->  | a c |, and undo puts the item back between the same neighbours, unless they were sorted since.
struct TreeRemoveItemAction {
    ITreeItemRef mItem;
    BinTreeItemRef mBin;
    std::size_t mPosition = 0, mSortCount = 0;

    void Do()
    {
        mPosition = mBin->RemoveItem(mItem);
        mSortCount = mBin->GetSortCount();
    }
    void Undo() const
    {
        if (mBin->GetSortCount() == mSortCount)
            mBin->InsertItem(mItem, mPosition);
        else
            mBin->AddItem(mItem);
    }
};

// Adds copies of the source's items to the target. The flags are those of the copies.
struct TreeMergeTreeAction {
    ITreeRef mSource, mTarget;
    bool mLocked, mPersistent;

    void Commit(ITransaction& transaction) const;
};

} // namespace BE
