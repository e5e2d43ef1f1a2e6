#pragma once
#include <deque>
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

    // Takes in a change that has just been made and has no entry of its own: see LaterChanges.
    void AddChange(const IUndoableRef& inChange);
    std::vector<IUndoableRef> GetChangesSince(std::size_t inChangeCount) const; // of one of the entries

    // The next entries that undo or redo would meet, in that order. There have to be that many.
    std::vector<UndoEntry> GetBackEntries(ORX::UInt32 inCount) const;
    std::vector<UndoEntry> GetForwardEntries(ORX::UInt32 inCount) const;

    // Past one of them, unless the stack has been cleared meanwhile.
    void MoveBack();
    void MoveForward();

private:
    std::size_t GetChangeCount() const { return mDroppedChangeCount + mChanges.size(); }
    void DropUselessChanges();

    Entries mEntries;                            // oldest first
    Entries::iterator mForward = mEntries.end(); // the first that can be redone
    ORX::UInt32 mBackCount = 0;                  // of those before it
    std::deque<IUndoableRef> mChanges;           // those since the oldest entry
    std::size_t mDroppedChangeCount = 0;
    ORX::UInt32 mMaxDepth = 32;
};
using UndoStackRef = ORX::InterfaceRef<UndoStack>;

} // namespace BE
