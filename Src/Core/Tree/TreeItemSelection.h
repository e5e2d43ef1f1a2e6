#pragma once
#include "BE/Core/ITreeItemSelection.h"

namespace BE {

// Not stored: a tree that is read has an empty one.
class TreeItemSelection final : public ITreeItemSelection {
    ORX_OBJECT(TreeItemSelection, ITreeItemSelection)
public:
    void GetItems(std::vector<ITreeItemRef>& outItems) const override { outItems = mItems; }
    ORX::UInt64 GetItemCount() const override { return mItems.size(); }
    void AddItem(const ITreeItemRef& inItem) override;
    void RemoveItem(const ITreeItemRef& inItem) override;
    bool Contains(const ITreeItemRef& inItem) const override;
    void Clear() override;
    ORX::ORXUnknownRef GetSelfReference() override { return this; }

private:
    std::vector<ITreeItemRef> mItems;
};

} // namespace BE
