#include "FileCache/PreviewCache.h"

#include <algorithm>
#include <ranges>

#include "BE/FileCache/IFileOwner.h"
#include "BE/Host/AudioPreview.h"
#include "BE/Media/MediaMessages.h"
#include "FileCache/FileCache.h"

namespace BE {

namespace {

ORX::Result DeleteFileOf(const IFileOwnerRef& inOwner)
{
    const IAudioPreviewSourceRef preview(inOwner);
    return preview ? FileCache::Get()->DeleteOwnFile(preview->GetFilePath(), inOwner) : inOwner->DeleteFile({});
}

bool IsRendered(const ORX::ORXUnknownRef& inSource)
{
    const IAudioPreviewSourceRef preview(inSource);
    return !preview || preview->IsComplete(false);
}

} // namespace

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
        for (const auto& [innerKey, source] : entry.sources) sources.push_back(source.object);
    return sources;
}

PreviewCache::Entries PreviewCache::TakeEntries()
{
    const std::lock_guard lock(mLock);
    return std::exchange(mEntries, {});
}

ORX::UInt64 PreviewCache::GetItemCount() { return std::ranges::count_if(CopyAllSources(), IsRendered); }

void PreviewCache::AddItem(const UTF16String& inOuterKey, const UTF16String& inInnerKey,
                           const ORX::ConstString& inContextKey, const ORX::ORXUnknownRef& inSource)
{
    if (const IAudioPreviewSourceRef preview{inSource}) FileCache::Get()->NoteMade(preview->GetFilePath());
    Store(inOuterKey, inInnerKey, inContextKey, inSource);
}

void PreviewCache::Store(const UTF16String& inOuterKey, const UTF16String& inInnerKey,
                         const ORX::ConstString& inContextKey, const ORX::ORXUnknownRef& inSource)
{
    if (FindSource(inOuterKey, inInnerKey, inContextKey)) return;
    const std::lock_guard lock(mLock);
    GetSources(inOuterKey, inContextKey).emplace(inInnerKey, Source{inSource, {inContextKey}});
}

// The host may have to look at its disk, so it is asked only where that decides something.
std::optional<PreviewCache::Found> PreviewCache::FindSource(const UTF16String& inOuterKey,
                                                            const UTF16String& inInnerKey,
                                                            const ORX::ConstString& inContextKey)
{
    std::vector<Source> sources;
    {
        const std::lock_guard lock(mLock);
        const auto [first, last] = GetSources(inOuterKey, inContextKey).equal_range(inInnerKey);
        std::ranges::copy(std::ranges::subrange(first, last) | std::views::values, std::back_inserter(sources));
    }
    const auto isOwn = [&](const Source& source) { return source.users.front() == inContextKey; };
    const auto isRendered = [](const Source& source) { return source.users.size() > 1 || IsRendered(source.object); };
    if (sources.size() == 1 && isOwn(sources.front())) return Found{sources.front().object, false};
    auto found = std::ranges::find_if(sources, isRendered);
    if (found != sources.end()) return Found{found->object, true};
    found = std::ranges::find_if(sources, isOwn);
    return found == sources.end() ? std::nullopt : std::optional(Found{found->object, false});
}

void PreviewCache::FindItem(ORX::ORXUnknownRef& outSource, const UTF16String& inOuterKey, const UTF16String& inInnerKey,
                            const ORX::ConstString& inContextKey)
{
    outSource = nullptr;
    if (inContextKey.empty()) return;
    const std::optional<Found> found = FindSource(inOuterKey, inInnerKey, inContextKey);
    if (!found) return;
    outSource = found->object;
    if (found->isForAll) Share(inOuterKey, inInnerKey, inContextKey, outSource);
}

// Also with those who still had to render it: it takes the place of theirs, and is there when its project is closed.
void PreviewCache::Share(const UTF16String& inOuterKey, const UTF16String& inInnerKey,
                         const ORX::ConstString& inContextKey, const ORX::ORXUnknownRef& inSource)
{
    std::vector<ORX::ConstString> newUsers;
    Sources replaced; // go after the lock
    {
        const std::lock_guard lock(mLock);
        Sources& sources = GetSources(inOuterKey, inContextKey);
        const auto [first, last] = sources.equal_range(inInnerKey);
        const auto found = std::find_if(first, last, [&](const auto& each) { return each.second.object == inSource; });
        if (found == last) return; // deleted meanwhile
        for (auto next = first; next != last;)
            if (const auto each = next++; each != found) replaced.insert(sources.extract(each));
        const auto add = [&](const ORX::ConstString& user) {
            if (std::ranges::count(found->second.users, user)) return;
            found->second.users.push_back(user);
            newUsers.push_back(user);
        };
        add(inContextKey);
        for (const auto& [innerKey, source] : replaced) std::ranges::for_each(source.users, add);
    }
    if (const IAudioPreviewSourceRef preview{inSource})
        for (const ORX::ConstString& user : newUsers)
            FileCache::Get()->ClaimFile(user, preview->GetFilePath(), IFileOwnerRef(preview));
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

// With what it alone has used in the entries of others, where nobody would render it again once its file is gone.
PreviewCache::Entries PreviewCache::TakeContext(const ORX::ConstString& inContextKey)
{
    Entries taken;
    const std::lock_guard lock(mLock);
    for (auto next = mEntries.begin(); next != mEntries.end();) {
        const auto entry = next++;
        if (entry->second.contextKey == inContextKey) {
            taken.insert(mEntries.extract(entry));
            continue;
        }
        Sources& sources = entry->second.sources;
        for (auto& [innerKey, source] : sources) {
            std::erase(source.users, inContextKey);
            if (source.users.empty()) taken[entry->first].sources.emplace(innerKey, source);
        }
        std::erase_if(sources, [](const auto& source) { return source.second.users.empty(); });
    }
    return taken;
}

void PreviewCache::RemoveContext(const ORX::ConstString& inContextKey) { TakeContext(inContextKey); }

// One that is still to be rendered would keep the closed project.
void PreviewCache::CloseContexts(const std::vector<ORX::ConstString>& inKeys)
{
    Entries closed;
    for (const ORX::ConstString& key : inKeys)
        for (auto& [outerKey, entry] : TakeContext(key)) closed[outerKey].sources.merge(entry.sources);
    for (const auto& [outerKey, entry] : closed)
        for (const auto& [innerKey, source] : entry.sources) {
            const IAudioPreviewSourceRef preview(source.object);
            if (!preview || !preview->IsComplete(false)) continue;
            const ORX::ConstString user = FileCache::Get()->FindOtherClaimant(preview->GetFilePath(), inKeys);
            if (!user.empty()) Store(outerKey, innerKey, user, preview);
        }
}

ORX::Result PreviewCache::DeleteFiles()
{
    ++sDeletionCount;
    ORX::Result result = ORX::kResult_Success;
    for (const auto& [outerKey, entry] : TakeEntries())
        for (const auto& [innerKey, source] : entry.sources)
            if (const IFileOwnerRef owner{source.object})
                if (const ORX::Result failure = DeleteFileOf(owner); failure < 0) result = failure;
    ORX::StationUtils::BroadcastMessage(mStationName, AllPreviewFilesDeletedMessage());
    return result;
}

} // namespace BE
