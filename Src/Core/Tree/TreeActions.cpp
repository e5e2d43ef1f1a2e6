#include "Core/Tree/TreeActions.h"

#include <unordered_map>

#include "kelcore/Text.h"

namespace BE {

using kelcore::UTF16String;

void TreeAddItemAction::Do() const
{
    if (mBin->Contains(mItem)) throw exCantAddItemToItemItContains();
    mBin->AddItem(mItem);
}

namespace {

// One merge. Each item of the source asks for its path in the target, so these are collected once.
class TreeMerger {
public:
    TreeMerger(const TreeMergeTreeAction& inAction, ITransaction& transaction)
        : mAction(inAction), mEditor(inAction.mTarget), mTransaction(transaction)
    {
        AddPaths(mAction.mTarget->GetRootBin(), {});
    }

    // Both bins have the same path.
    void MergeItems(const BinTreeItemRef& inSource, const BinTreeItemRef& inTarget, const UTF16String& inPath)
    {
        for (const ITreeItemRef& item : inSource->GetItems()) {
            if (const BinTreeItemRef bin{item})
                MergeBin(bin, inTarget, inPath);
            else
                AddCopyOfData(item, inTarget, inPath);
        }
    }

private:
    struct TakenPath {
        BinTreeItemRef bin;     // empty for a data item
        ORX::UInt32 suffix = 0; // the last one that was tried to get a free path
    };

    void AddPaths(const ITreeItemRef& inItem, const UTF16String& inPathOfBin)
    {
        const BinTreeItemRef bin(inItem);
        const UTF16String path = inPathOfBin + inItem->GetName() + (bin ? u"\\" : u"");
        mPaths.try_emplace(path, TakenPath{bin});
        if (!bin) return;
        for (const ITreeItemRef& item : bin->GetItems()) AddPaths(item, path);
    }

    void MergeBin(const BinTreeItemRef& inBin, const BinTreeItemRef& inTarget, const UTF16String& inPathOfTarget)
    {
        const UTF16String path = inPathOfTarget + inBin->GetName() + u'\\';
        if (const auto taken = mPaths.find(path); taken != mPaths.end() && taken->second.bin)
            return MergeItems(inBin, taken->second.bin, path);

        const BinTreeItemRef copy(inBin->Clone());
        copy->SetPersistentRecursive(mAction.mPersistent);
        copy->SetLockedRecursive(mAction.mLocked);
        Add(ITreeItemRef(copy), inTarget, inPathOfTarget);
    }

    void AddCopyOfData(const ITreeItemRef& inItem, const BinTreeItemRef& inTarget, const UTF16String& inPathOfTarget)
    {
        const TreeItemBaseRef copy(inItem->Clone());
        copy->SetName(MakeUniqueName(inItem->GetName(), inPathOfTarget));
        copy->SetPersistent(mAction.mPersistent);
        copy->SetLocked(mAction.mLocked);
        Add(copy, inTarget, inPathOfTarget);
    }

    void Add(const ITreeItemRef& inCopy, const BinTreeItemRef& inTarget, const UTF16String& inPathOfTarget)
    {
        mTransaction.AddAction(mEditor->CreateAddItemAction(inCopy, inTarget));
        AddPaths(inCopy, inPathOfTarget);
    }

    // "a", "a_1", "a_2" and so on.
    UTF16String MakeUniqueName(const UTF16String& inName, const UTF16String& inPathOfTarget)
    {
        const auto taken = mPaths.find(inPathOfTarget + inName);
        if (taken == mPaths.end()) return inName;
        for (;;) {
            const UTF16String name = inName + u'_' + kelcore::utility::NumberToString(++taken->second.suffix);
            if (!mPaths.contains(inPathOfTarget + name)) return name;
        }
    }

    const TreeMergeTreeAction& mAction;
    const ITreeEditorRef mEditor;
    ITransaction& mTransaction;
    std::unordered_map<UTF16String, TakenPath> mPaths; // of all items in the target
};

} // namespace

void TreeMergeTreeAction::Commit(ITransaction& transaction) const
{
    const ITreeItemRef source = mSource->GetRootBin(), target = mTarget->GetRootBin();
    TreeMerger(*this, transaction).MergeItems(BinTreeItemRef(source), BinTreeItemRef(target), target->GetTreePath());
}

} // namespace BE
