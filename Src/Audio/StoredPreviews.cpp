/*
 * Remembers preview items so that a save keeps those still needed but missing from its list. The
 * Add methods collect them, and PrepareForSave picks the needed ones and remembers the save.
 * AppendMissing has to come after that, since it puts the picked items into the list and names
 * their files in that save.
 */
#include "Audio/StoredPreviews.h"

#include <algorithm>

#include "FileCache/FileCache.h"
#include "FileCache/PreviewCache.h"

namespace BE {

void StoredPreviews::ForgetDeleted()
{
    const ORX::UInt64 count = PreviewCache::GetDeletionCount();
    // The count does not tell which files went, so a change drops all items. When it goes from 2
    // to 3, the 3 is kept and the next call drops nothing.
    if (std::exchange(mDeletionCount, count) != count) mItems.clear();
}

void StoredPreviews::Add(const AudioSourceItemRef& inItem)
{
    ForgetDeleted();
    if (inItem->GetFilePath().empty()) return; // as it may be in a damaged project
    // The newest item with a preview ID takes the place of an earlier one.
    std::erase_if(mItems, [&](const auto& known) { return known->GetPreviewID() == inItem->GetPreviewID(); });
    mItems.push_back(inItem);
}

void StoredPreviews::AddNamed(const AudioSourceItemRef& inItem, const ORX::ConstString& inContextKey)
{
    FileCache::Get()->NoteNamed(inContextKey, inItem->GetFilePath());
    Add(inItem);
}

// What was rendered while a part was missing is of no use once that is back.
void StoredPreviews::AddRendered(const AudioSourceItemRef& inItem, const INodeRef& inOwner)
{
    if (inItem && !IncompleteNodes().IsIncomplete(inOwner)) Add(inItem);
}

void StoredPreviews::PrepareForSave(PreProcessContext& ioContext, const INodeRef& inOwner,
                                    const std::function<Names()>& inFindNames)
{
    ForgetDeleted();
    mNeeded.clear();
    mSave = ioContext.GetSave();
    const Names names = mItems.empty() ? Names() : inFindNames();
    for (const AudioSourceItemRef& item : mItems)
        if (names.contains(item->GetPreviewID()) || ioContext.IsIncomplete(inOwner)) mNeeded.push_back(item);
}

void StoredPreviews::AppendMissing(Items& ioItems)
{
    for (const AudioSourceItemRef& item : ioItems) Add(item);
    // The exchange empties mNeeded, so a second call appends nothing more until the next
    // PrepareForSave.
    for (const AudioSourceItemRef& item : std::exchange(mNeeded, {})) {
        if (std::ranges::find(ioItems, item->GetPreviewID(), &AudioSourceItem::GetPreviewID) != ioItems.end()) continue;
        ioItems.push_back(item);
        FileCache::Get()->NameInSave(mSave, item->GetFilePath());
    }
}

} // namespace BE
