/*
 * Moves the changes made without undo back and forth, so that each entry of a replay meets the
 * document state it was made for.
 */
#include "Core/Undo/LaterChanges.h"

#include <algorithm>
#include <ranges>

namespace BE {

LaterChanges::LaterChanges(const UndoStack& inStack, const std::vector<UndoEntry>& inEntries)
    : mFirst(std::ranges::min(inEntries, {}, &UndoEntry::changeCount).changeCount),
      mChanges(inStack.GetChangesSince(mFirst)), mMadeCount(mChanges.size())
{}

void LaterChanges::GoTo(const UndoEntry& inEntry) { GoTo(inEntry.changeCount); }

void LaterChanges::GoTo(std::size_t inChangeCount)
{
    // With mFirst 5 and three changes made, an entry with count 6 gives 1, so the changes at 1 and
    // 2 are undone.
    const std::size_t count = inChangeCount - mFirst;
    const auto between = [&](std::size_t from, std::size_t to) {
        return std::ranges::subrange(mChanges.begin() + from, mChanges.begin() + to);
    };
    if (count < mMadeCount)
        UndoSteps(between(count, mMadeCount));
    else
        DoSteps(between(mMadeCount, count));
    mMadeCount = count;
}

} // namespace BE
