#pragma once
#include <list>

#include "BE/Core/IUndoStack.h"
#include "Core/Transaction.h"

namespace BE {

struct UndoEntry {
    TransactionRef transaction;
    bool revokedDataLock; // undo and redo do as the execution did
    ORX::ORXUnknownRef undoInfo;
    std::size_t changeCount = 0; // that came before it
};

class UndoStack final : public IUndoStack {
    ORX_OBJECT(UndoStack, IUndoStack)
public:
    using Entries = std::list<UndoEntry>;

    UndoStack(); // with the depth from the registry, or 32

    bool CanGoBack() const override { return mBackCount != 0; }
    ORX::UInt32 GetBackCount() const override { return mBackCount; }
    bool CanGoForward() const override { return GetForwardCount() != 0; }
    ORX::UInt32 GetForwardCount() const override { return ORX::UInt32(mEntries.size()) - mBackCount; }
    void Clear() override;
    void ClearForward() override;
    void SetMaxUndoDepth(ORX::UInt32 inDepth) override { mMaxDepth = inDepth; }
    ORX::UInt32 GetMaxUndoDepth() const override { return mMaxDepth; }
    std::vector<ORX::ORXUnknownRef> GetUndoInfos() const override;
    ORX::UInt32 GetCurrentIndex() const override { return CanGoForward() ? mBackCount : kNoRedo; }
    ORX::ORXUnknownRef GetSelfReference() override { return this; }

    // Takes over a list of one entry, which needs no memory, and drops what could have been redone.
    void Push(Entries&& ioEntry) noexcept;

    // Takes in a change that has just been made and has no entry of its own. Undo and redo of the present entries take
    // it back, do their steps, and make it again: these were made for the document as it was before.
    void AddChange(const IUndoableRef& inChange);

    // The next entries that undo or redo would meet, in that order. There have to be that many.
    std::vector<UndoEntry> GetBackEntries(ORX::UInt32 inCount) const;
    std::vector<UndoEntry> GetForwardEntries(ORX::UInt32 inCount) const;

    // Past one of them, unless the stack has been cleared meanwhile.
    void MoveBack() { mBackCount -= CanGoBack(); }
    void MoveForward() { mBackCount += CanGoForward(); }

private:
    template <class Place> std::vector<UndoEntry> GetEntries(Place inNext, ORX::UInt32 inCount) const;
    void DropUselessChanges();

    Entries mEntries;                 // oldest first
    std::list<IUndoableRef> mChanges; // those since the oldest entry
    std::size_t mDroppedChangeCount = 0;
    ORX::UInt32 mBackCount = 0; // the position
    ORX::UInt32 mMaxDepth = 32;
};
using UndoStackRef = ORX::InterfaceRef<UndoStack>;

} // namespace BE
