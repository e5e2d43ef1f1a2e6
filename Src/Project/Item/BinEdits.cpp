#include "Project/Item/BinEdits.h"

#include <unordered_map>

namespace BE {

namespace {

struct TakeItemsOut {
    BinRef mBin;
    ProjectItems mItems;
    Bin::Places mPlaces;

    void Do()
    {
        for (const IProjectItemRef& item : mItems)
            if (item->GetParent().Get() != mBin.Get()) throw exProjectItemNotInThisContainer();
        mPlaces = mBin->TakeItems(mItems);
    }
    void Undo() const { mBin->InsertItems(mPlaces); }
};

} // namespace

void DeleteItemsFromBinsAction::Commit(ITransaction& transaction) const
{
    std::vector<TakeItemsOut> steps;
    std::unordered_map<const IProjectItem*, std::size_t> stepOfBin;
    for (const IProjectItemRef& item : mItems) {
        ORX::UInt32 whyNot = 0;
        if (!IProjectItemActionsRef(item)->QueryDeleteItem(whyNot)) throw exProjectItemNotInAContainer();
        const IProjectItemRef bin = item->GetParent();
        const auto [entry, isNew] = stepOfBin.try_emplace(bin.Get(), steps.size());
        if (isNew) steps.push_back({BinRef(bin), {}, {}});
        steps[entry->second].mItems.push_back(item);
    }
    for (TakeItemsOut& step : steps) transaction.AddUndoable(std::move(step));
}

} // namespace BE
