#include "Audio/StoredPreviews.h"

#include <algorithm>

#include "Core/PreProcessContext.h"
#include "FileCache/FileCache.h"

namespace BE {

void StoredPreviews::PrepareForSave(const PreProcessContext& inContext)
{
    mIsPrepared = true;
    if (!inContext.HasMissingMedia()) mItems.clear();
    std::erase_if(mItems, [](const auto& item) { return !ORX::PathUtils::ExistsOnDisk(item->GetFilePath()); });
    for (const AudioSourceItemRef& item : mItems)
        FileCache::Get()->TagFile(inContext.GetName(), item->GetFilePath(), inContext.GetNumber());
}

void StoredPreviews::AppendMissing(std::vector<AudioSourceItemRef>& ioItems)
{
    if (!std::exchange(mIsPrepared, false) || mItems.empty()) return;
    const auto getPlace = [](const AudioSourceItemRef& item) {
        return std::tuple(item->GetTrackID(), item->GetStart(), item->GetPreviewID());
    };
    ioItems.insert(ioItems.end(), mItems.begin(), mItems.end());
    std::ranges::stable_sort(ioItems, {}, getPlace);
    const auto known = std::ranges::unique(ioItems, {}, getPlace);
    ioItems.erase(known.begin(), known.end());
}

} // namespace BE
