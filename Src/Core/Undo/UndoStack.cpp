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
    mBackCount = 0;
    ClearForward();
}

// Entries leave the list before they are released: what they hold may ask the stack about itself.
void UndoStack::ClearForward()
{
    Entries dropped;
    dropped.splice(dropped.end(), mEntries, std::next(mEntries.begin(), mBackCount), mEntries.end());
    DropUselessChanges();
}

void UndoStack::AddChange(const IUndoableRef& inChange)
{
    if (!mEntries.empty()) mChanges.push_back(inChange);
}

void UndoStack::DropUselessChanges()
{
    const std::size_t count = mEntries.empty() ? mChanges.size() : mEntries.front().changeCount - mDroppedChangeCount;
    std::list<IUndoableRef> dropped;
    dropped.splice(dropped.end(), mChanges, mChanges.begin(), std::next(mChanges.begin(), count));
    mDroppedChangeCount += count;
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
    ioEntry.front().changeCount = mDroppedChangeCount + mChanges.size();
    mEntries.splice(mEntries.end(), ioEntry);
    Entries dropped;
    while (mEntries.size() > mMaxDepth) dropped.splice(dropped.end(), mEntries, mEntries.begin());
    mBackCount = ORX::UInt32(mEntries.size());
    DropUselessChanges();
}

template <class Place>
std::vector<UndoEntry> UndoStack::GetEntries(Place inNext, ORX::UInt32 inCount) const
{
    std::vector<UndoEntry> entries(inNext, std::next(inNext, inCount));
    for (UndoEntry& entry : entries) {
        const auto later = std::next(mChanges.begin(), entry.changeCount - mDroppedChangeCount);
        if (later != mChanges.end()) entry.transaction = entry.transaction->WithoutChanges({later, mChanges.end()});
    }
    return entries;
}

std::vector<UndoEntry> UndoStack::GetBackEntries(ORX::UInt32 inCount) const
{
    return GetEntries(std::make_reverse_iterator(std::next(mEntries.begin(), mBackCount)), inCount);
}

std::vector<UndoEntry> UndoStack::GetForwardEntries(ORX::UInt32 inCount) const
{
    return GetEntries(std::next(mEntries.begin(), mBackCount), inCount);
}

IUndoStackRef CreateFreeUndoStack() { return ORX::NewInstance<UndoStack>(); }

} // namespace BE
