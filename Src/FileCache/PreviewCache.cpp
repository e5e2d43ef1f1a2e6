#include "FileCache/PreviewCache.h"

#include <algorithm>

#include "BE/FileCache/IFileOwner.h"
#include "BE/Host/AudioPreview.h"
#include "BE/Media/MediaMessages.h"

namespace BE {

PreviewCache::PreviewCache() : mStationName(ORX::StationRegistry::RegisterUniqueStation()) {}
PreviewCache::~PreviewCache() { ORX::StationRegistry::DisposeStation(mStationName); }

PreviewCache::Sources& PreviewCache::GetSources(const UTF16String& inOuterKey, const ORX::ConstString& inContextKey)
{
    const auto [entry, isNew] = mEntries.try_emplace(inOuterKey);
    if (isNew) entry->second.contextKey = inContextKey;
    return entry->second.sources;
}

std::vector<ORX::ORXUnknownRef> PreviewCache::CopyAllSources()
{
    std::vector<ORX::ORXUnknownRef> sources;
    const std::lock_guard lock(mLock);
    for (const auto& [outerKey, entry] : mEntries)
        for (const auto& [innerKey, source] : entry.sources) sources.push_back(source);
    return sources;
}

PreviewCache::Entries PreviewCache::TakeEntries()
{
    const std::lock_guard lock(mLock);
    return std::exchange(mEntries, {});
}

ORX::UInt64 PreviewCache::GetItemCount()
{
    return std::ranges::count_if(CopyAllSources(), [](const ORX::ORXUnknownRef& source) {
        const IAudioPreviewSourceRef preview(source);
        return !preview || preview->IsComplete(false);
    });
}

void PreviewCache::AddItem(const UTF16String& inOuterKey, const UTF16String& inInnerKey,
                           const ORX::ConstString& inContextKey, const ORX::ORXUnknownRef& inSource)
{
    const std::lock_guard lock(mLock);
    GetSources(inOuterKey, inContextKey).try_emplace(inInnerKey, inSource);
}

void PreviewCache::FindItem(ORX::ORXUnknownRef& outSource, const UTF16String& inOuterKey, const UTF16String& inInnerKey,
                            const ORX::ConstString& inContextKey)
{
    outSource = nullptr;
    if (inContextKey.empty()) return;
    const std::lock_guard lock(mLock);
    const Sources& sources = GetSources(inOuterKey, inContextKey);
    if (const auto found = sources.find(inInnerKey); found != sources.end()) outSource = found->second;
}

bool PreviewCache::HasItems(const UTF16String& inOuterKey)
{
    const std::lock_guard lock(mLock);
    const auto entry = mEntries.find(inOuterKey);
    return entry != mEntries.end() && !entry->second.sources.empty();
}

void PreviewCache::RemoveEntry(const UTF16String& inOuterKey)
{
    Entries::node_type removed; // goes after the lock
    const std::lock_guard lock(mLock);
    removed = mEntries.extract(inOuterKey);
}

void PreviewCache::RemoveContext(const ORX::ConstString& inContextKey)
{
    Entries removed; // goes after the lock
    const std::lock_guard lock(mLock);
    for (auto next = mEntries.begin(); next != mEntries.end();)
        if (const auto entry = next++; entry->second.contextKey == inContextKey)
            removed.insert(mEntries.extract(entry));
}

void PreviewCache::DeleteAllPreviewFiles()
{
    for (const auto& [outerKey, entry] : TakeEntries())
        for (const auto& [innerKey, source] : entry.sources)
            if (const IFileOwnerRef owner{source}) owner->DeleteFile({});
    ORX::StationUtils::BroadcastMessage(mStationName, AllPreviewFilesDeletedMessage());
}

} // namespace BE
