#include "Video/VideoPreviewCache.h"

#include <algorithm>
#include <set>
#include <span>
#include <unordered_set>

#include "BE/Core/ICompoundAction.h"
#include "BE/Core/IExecutor.h"
#include "FileCache/FileCache.h"

namespace BE {

using Deprecated::IMediaRef;
using kelcore::utility::Guid;
using kelmediatypes::FieldType;
using kelmediatypes::TickTime;

namespace {

// Answers whether it is new.
template <class Entry> bool Replace(std::vector<Entry>& ioEntries, const Entry& inEntry)
{
    const auto isSame = [&](const Entry& each) { return each.IsSameAs(inEntry); };
    const bool isNew = std::erase_if(ioEntries, isSame) == 0;
    ioEntries.push_back(inEntry);
    return isNew;
}

// Moves the entries of that name to the end of a list.
template <class Map>
void TakeNamed(Map& ioMap, const ORX::ConstString& inName, typename Map::mapped_type& ioTaken)
{
    const auto isNamed = [&](const auto& entry) { return entry.name == inName; };
    for (auto& [key, entries] : ioMap) {
        std::ranges::copy_if(entries, std::back_inserter(ioTaken), isNamed);
        std::erase_if(entries, isNamed);
    }
    std::erase_if(ioMap, [](const auto& entries) { return entries.second.empty(); });
}

bool IsUsable(const IMediaRef& inMedia, bool inIncludeAll)
{
    if (inMedia->IsOffline()) return false;
    if (inIncludeAll) return true;
    const Deprecated::IMediaLoggingInfoRef logging(inMedia->GetMediaInfo());
    return logging && logging->GetLoggingFlag();
}

void AppendUsable(const std::vector<VideoPreviewCache::PreviewEntry>& inEntries, bool inIncludeAll,
                  std::vector<MF::PreviewRecord>& ioRecords)
{
    for (const VideoPreviewCache::PreviewEntry& entry : inEntries)
        if (IsUsable(entry.media, inIncludeAll)) ioRecords.push_back(entry.GetRecord());
    std::ranges::sort(ioRecords, {}, [](const MF::PreviewRecord& r) { return std::pair(r.start, r.end); });
}

ORX::Result DeleteFileOf(const IMediaRef& inMedia)
{
    const kelcore::UTF16String path = inMedia->GetFilePath();
    return path.empty() ? ORX::kResult_Success : FileCache::Get()->DeleteOwnFile(path, IFileOwnerRef(inMedia));
}

} // namespace

VideoPreviewCache::Render VideoPreviewCache::GetRender(const MF::PreviewRecord& inRecord)
{
    return {inRecord.key, inRecord.start, inRecord.end, IMediaRef(inRecord.media)->GetFilePath()};
}

void VideoPreviewCache::AddPreview(const Guid& inKey, const TickTime& inStartTime, const TickTime& inEndTime,
                                   const IMediaRef& inPreviewMedia, const ORX::ConstString& inName)
{
    KEL_REQUIRE(inPreviewMedia != NULL);
    KEL_REQUIRE(inStartTime < inEndTime);
    FileCache::Get()->NoteMade(inPreviewMedia->GetFilePath());
    Store({inKey, inStartTime, inEndTime, inPreviewMedia, inName});
}

void VideoPreviewCache::Store(PreviewEntry inEntry)
{
    const std::lock_guard lock(mLock);
    if (const auto known = mFieldTypes.find(inEntry.name); !inEntry.fieldType && known != mFieldTypes.end())
        inEntry.fieldType = known->second;
    if (Replace(mByKey[inEntry.key], inEntry)) ++mCount;
    Replace(mByMedia[inEntry.media.Get()], inEntry);
}

// Without a name all of them, and else those that the project may play.
template <class Map>
VideoPreviewCache::Entries VideoPreviewCache::CopyOf(const Map& inMap, const typename Map::key_type& inKey,
                                                     const ORX::ConstString& inName)
{
    Entries entries;
    const std::lock_guard lock(mLock);
    if (const auto found = inMap.find(inKey); found != inMap.end())
        std::ranges::copy_if(found->second, std::back_inserter(entries),
                             [&](const PreviewEntry& entry) { return CanPlay(inName, entry); });
    return entries;
}

void VideoPreviewCache::GetPreviewsForMedia(const IMediaRef& inMedia, std::vector<MF::PreviewRecord>& outRecords)
{
    outRecords.clear();
    for (const PreviewEntry& entry : CopyOf(mByMedia, inMedia.Get())) outRecords.push_back(entry.GetRecord());
}

std::vector<MF::PreviewRecord> VideoPreviewCache::GetPlayablePreviews(const ORX::ConstString& inName,
                                                                      const IMediaRef& inMedia)
{
    std::vector<MF::PreviewRecord> records;
    for (const PreviewEntry& entry : CopyOf(mByMedia, inMedia.Get(), inName))
        if (!entry.isCovered) records.push_back(entry.GetRecord());
    return records;
}

void VideoPreviewCache::GetPreviews(const Guid& inKey, bool inIncludeAll, std::vector<MF::PreviewRecord>& ioRecords)
{
    AppendUsable(CopyOf(mByKey, inKey), inIncludeAll, ioRecords);
}

bool VideoPreviewCache::HasPreviews(const Guid& inKey)
{
    const std::lock_guard lock(mLock);
    return mByKey.contains(inKey);
}

VideoPreviewCache::Entries VideoPreviewCache::GetAll()
{
    Entries all;
    const std::lock_guard lock(mLock);
    for (const auto& [key, entries] : mByKey) all.insert(all.end(), entries.begin(), entries.end());
    return all;
}

// Each once.
std::vector<IMediaRef> VideoPreviewCache::GetAllMedia()
{
    std::vector<IMediaRef> media;
    std::unordered_set<const Deprecated::IMedia*> seen;
    for (const PreviewEntry& entry : GetAll())
        if (seen.insert(entry.media.Get()).second) media.push_back(entry.media);
    return media;
}

// Here and below, what is forgotten is declared before the lock, so that it goes after it.
void VideoPreviewCache::ForgetAll()
{
    EntriesByKey byKey;
    EntriesByMedia byMedia;
    const std::lock_guard lock(mLock);
    byKey.swap(mByKey);
    byMedia.swap(mByMedia);
    mCount = 0;
    ++mRemovalCount;
}

void VideoPreviewCache::TakeAllOffline()
{
    const std::vector<IMediaRef> media = GetAllMedia();
    const ICompoundActionRef action = CreateCompoundAction();
    for (const IMediaRef& one : media) action->AddAction(one->CreateSetOfflineAction(kMediaOffline_UserRequest));
    if (!media.empty()) IExecutorRef(media.back())->ExecuteActionWithoutUndo(IActionRef(action), true, false);
    ForgetAll();
}

TransactionRef VideoPreviewCache::TakeOffline(const std::vector<ORX::ConstString>& inNames)
{
    Entries entries;
    for (const ORX::ConstString& name : inNames)
        std::ranges::move(TakePreviewsNamed(name), std::back_inserter(entries));
    const auto bringBack = [=, this] {
        for (const PreviewEntry& entry : entries) // the file cache forgets the key of a file that it deletes
            if (!FileCache::Get()->GetFileKey(entry.media->GetFilePath()).empty()) Store(entry);
        ++mRemovalCount;
    };
    const TransactionRef steps = ORX::NewInstance<Transaction>();
    steps->Run([&] {
        steps->AddUndoable([] {}, bringBack);
        for (const PreviewEntry& entry : entries)
            if (!entry.media->IsOffline())
                steps->AddAction(entry.media->CreateSetOfflineAction(kMediaOffline_UserRequest));
    });
    return steps;
}

ORX::Result VideoPreviewCache::DeleteAllPreviewFiles()
{
    const std::vector<IMediaRef> media = GetAllMedia();
    ForgetAll();
    ORX::Result lastFailure = ORX::kResult_Success;
    for (const IMediaRef& one : media)
        if (const ORX::Result result = DeleteFileOf(one); result < 0) lastFailure = result;
    return lastFailure;
}

// Those that lie under it go with it, or an older render would come up.
ORX::Result VideoPreviewCache::RemovePreviewMedia(const IMediaRef& inMedia)
{
    EntriesByMedia::node_type own;
    Entries removed;
    {
        const std::lock_guard lock(mLock);
        own = mByMedia.extract(inMedia.Get());
        if (!own) return ORX::kResult_Success;
        for (const PreviewEntry& entry : own.mapped()) TakeOverlapping(entry, removed);
        ++mRemovalCount;
    }
    return DeleteFileOf(inMedia);
}

void VideoPreviewCache::TakeOverlapping(const PreviewEntry& inEntry, Entries& ioTaken)
{
    const auto ofKey = mByKey.find(inEntry.key);
    if (ofKey == mByKey.end()) return;
    const auto overlaps = [&](const PreviewEntry& each) {
        return each.start < inEntry.end && inEntry.start < each.end && CanPlay(inEntry.name, each);
    };
    const auto first = ioTaken.size();
    std::ranges::copy_if(ofKey->second, std::back_inserter(ioTaken), overlaps);
    mCount -= std::erase_if(ofKey->second, overlaps);
    if (ofKey->second.empty()) mByKey.erase(ofKey);

    for (const PreviewEntry& taken : std::span(ioTaken).subspan(first))
        if (const auto ofMedia = mByMedia.find(taken.media.Get()); ofMedia != mByMedia.end())
            for (PreviewEntry& each : ofMedia->second) each.isCovered |= each.IsSameAs(taken);
}

VideoPreviewCache::Entries VideoPreviewCache::TakePreviewsNamed(const ORX::ConstString& inName)
{
    Entries named, covered;
    std::vector<EntriesByMedia::node_type> ofSameMedia;
    const std::lock_guard lock(mLock);
    TakeNamed(mByKey, inName, named);
    mCount -= named.size();
    if (!named.empty()) ++mRemovalCount;
    for (const PreviewEntry& entry : named) ofSameMedia.push_back(mByMedia.extract(entry.media.Get()));
    TakeNamed(mByMedia, inName, covered);
    return named;
}

void VideoPreviewCache::RemovePreviewsNamed(const ORX::ConstString& inName) { TakePreviewsNamed(inName); }

void VideoPreviewCache::SetFieldType(const ORX::ConstString& inName, FieldType inFieldType)
{
    const std::lock_guard lock(mLock);
    const auto [known, isNew] = mFieldTypes.try_emplace(inName, inFieldType);
    if (std::exchange(known->second, inFieldType) != inFieldType) ++mRemovalCount;
}

void VideoPreviewCache::ForgetFieldType(const ORX::ConstString& inName)
{
    const std::lock_guard lock(mLock);
    mFieldTypes.erase(inName);
}

// A host may give a project another format for what it renders next. Those that are there stay in play.
bool VideoPreviewCache::CanPlay(const ORX::ConstString& inName, const PreviewEntry& inEntry) const
{
    const auto own = mFieldTypes.find(inName);
    return inEntry.name == inName || !inEntry.fieldType || own == mFieldTypes.end() || own->second == inEntry.fieldType;
}

// Another project takes them over, unless it has read the same render itself, as a film and its backup do.
void VideoPreviewCache::CloseProject(const std::vector<ORX::ConstString>& inNames)
{
    Entries closed;
    for (const ORX::ConstString& name : inNames) std::ranges::move(TakePreviewsNamed(name), std::back_inserter(closed));
    if (closed.empty()) return;
    const auto findHeir = [&](const PreviewEntry& entry) {
        std::vector<ORX::ConstString> excluded = inNames; // and the projects of another field type
        {
            const std::lock_guard lock(mLock);
            for (const auto& [name, fieldType] : mFieldTypes)
                if (!CanPlay(name, entry)) excluded.push_back(name);
        }
        return FileCache::Get()->FindOtherClaimant(entry.media->GetFilePath(), excluded);
    };
    std::set<std::pair<ORX::ConstString, Render>> known;
    for (const PreviewEntry& entry : GetAll()) known.emplace(entry.name, GetRender(entry.GetRecord()));
    for (PreviewEntry& entry : closed) {
        entry.name = findHeir(entry);
        if (!entry.name.empty() && known.emplace(entry.name, GetRender(entry.GetRecord())).second) Store(entry);
    }
}

void VideoPreviewCache::GetPreviewsFor(const ORX::ConstString& inName, const Guid& inKey, bool inIncludeAll,
                                       std::vector<MF::PreviewRecord>& ioRecords)
{
    const Entries entries = CopyOf(mByKey, inKey, inName);
    AppendUsable(entries, inIncludeAll, ioRecords);
    if (ioRecords.empty()) return;
    for (const PreviewEntry& entry : entries)
        if (entry.name != inName)
            FileCache::Get()->ClaimFile(inName, entry.media->GetFilePath(), IFileOwnerRef(entry.media));
}

} // namespace BE
