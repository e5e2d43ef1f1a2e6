/*
 * Keeps the done and the undone entries in one list, with mForward at the first undone entry and
 * mBackCount counting those before it. Changes without undo are kept beside the list as long as an
 * older entry remains, and the changeCount of an entry tells how many had come before it. Whatever
 * drops entries also calls DropUselessChanges afterwards, so that the two stay in step.
 */
#include "Core/UndoStack.h"

#include "ORX/Registry.h"

namespace BE {

UndoStack::UndoStack()
{
    ORX::RegistryKey settings;
    if (ORX::ResultSucceeded(settings.Open(ORX::GetRegistrySettingsKey())))
        settings.GetUInt32Value("UndoStackDepth", mMaxDepth);
}

void UndoStack::Clear()
{
    mForward = mEntries.begin();
    mBackCount = 0;
    ClearForward();
}

// Entries leave the list before they are released: what they hold may ask the stack about itself.
void UndoStack::ClearForward()
{
    Entries dropped;
    dropped.splice(dropped.end(), mEntries, std::exchange(mForward, mEntries.end()), mEntries.end());
    DropUselessChanges();
}

void UndoStack::AddChange(const IUndoableRef& inChange)
{
    // Without entries there is nothing that could later be replayed across the change, so it is
    // not kept.
    if (!mEntries.empty()) mChanges.push_back(inChange);
}

std::vector<IUndoableRef> UndoStack::GetChangesSince(std::size_t inChangeCount) const
{
    // With 3 changes dropped and 4 kept, a count of 5 skips 2 and returns the last 2.
    return {mChanges.begin() + (inChangeCount - mDroppedChangeCount), mChanges.end()};
}

void UndoStack::DropUselessChanges()
{
    // The front entry is the oldest and has the smallest count, so no entry can ask for the
    // changes before it.
    const std::size_t needed = mEntries.empty() ? GetChangeCount() : mEntries.front().changeCount;
    while (mDroppedChangeCount < needed) {
        const IUndoableRef dropped = std::move(mChanges.front());
        mChanges.pop_front();
        ++mDroppedChangeCount;
    }
}

std::vector<ORX::ORXUnknownRef> UndoStack::GetUndoInfos() const
{
    std::vector<ORX::ORXUnknownRef> infos;
    for (const UndoEntry& entry : mEntries) infos.push_back(entry.undoInfo);
    return infos;
}

void UndoStack::Push(Entries&& ioEntry) noexcept
{
    ClearForward();
    ioEntry.front().changeCount = GetChangeCount();
    mEntries.splice(mEntries.end(), ioEntry);
    Entries dropped;
    while (mEntries.size() > mMaxDepth) dropped.splice(dropped.end(), mEntries, mEntries.begin());
    // ClearForward has left mForward at the end, so everything in the list counts as done.
    mBackCount = ORX::UInt32(mEntries.size());
    DropUselessChanges();
}

std::vector<UndoEntry> UndoStack::GetBackEntries(ORX::UInt32 inCount) const
{
    // Newest first: with E1 and E2 done, a count of 2 gives E2, then E1.
    const auto next = std::make_reverse_iterator(Entries::const_iterator(mForward));
    return {next, std::next(next, inCount)};
}

std::vector<UndoEntry> UndoStack::GetForwardEntries(ORX::UInt32 inCount) const
{
    return {mForward, std::next(mForward, inCount)};
}

void UndoStack::MoveBack()
{
    if (!CanGoBack()) return;
    --mForward;
    --mBackCount;
}

void UndoStack::MoveForward()
{
    if (!CanGoForward()) return;
    ++mForward;
    ++mBackCount;
}

IUndoStackRef CreateFreeUndoStack() { return ORX::NewInstance<UndoStack>(); }

} // namespace BE
