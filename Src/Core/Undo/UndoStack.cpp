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
    mEntries.splice(mEntries.end(), ioEntry);
    Entries dropped;
    while (mEntries.size() > mMaxDepth) dropped.splice(dropped.end(), mEntries, mEntries.begin());
    mBackCount = ORX::UInt32(mEntries.size());
}

std::vector<UndoEntry> UndoStack::GetBackEntries(ORX::UInt32 inCount) const
{
    const auto next = std::make_reverse_iterator(std::next(mEntries.begin(), mBackCount));
    return {next, std::next(next, inCount)};
}

std::vector<UndoEntry> UndoStack::GetForwardEntries(ORX::UInt32 inCount) const
{
    const auto next = std::next(mEntries.begin(), mBackCount);
    return {next, std::next(next, inCount)};
}

IUndoStackRef CreateFreeUndoStack() { return ORX::NewInstance<UndoStack>(); }

} // namespace BE
