#pragma once
#include "Project/Item/Bin.h"

// What puts items into bins and takes them out. However many they are, each bin changes in one step.
namespace BE {

// ( a b )  ->  ( a b x y )
struct AddItemsToBinAction {
    ProjectItems mItems;
    BinRef mBin;

    void Do() const { mBin->AppendItems(mItems); }
    void Undo() const { mBin->TakeItems(mItems); }
};

// ( a x b ) ( y c )  ->  ( a b ) ( c ), and undo puts each back between the same neighbours.
struct DeleteItemsFromBinsAction {
    ProjectItems mItems;

    void Commit(ITransaction& transaction) const;
};

// ( a x b ) ( c )  ->  ( a b ) ( c x )
struct MoveItemsToBinAction {
    ProjectItems mItems;
    BinRef mBin;

    void Commit(ITransaction& transaction) const
    {
        transaction.AddAction(DeleteItemsFromBinsAction{mItems});
        transaction.AddAction(AddItemsToBinAction{mItems, mBin});
    }
};

} // namespace BE
