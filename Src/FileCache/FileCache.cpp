#include "FileCache/FileCache.h"

#include <algorithm>

#include "BE/Core/BackendLock.h"
#include "BE/Core/INotification.h"
#include "BE/Media/Relinking.h"
#include "Core/MessagePool.h"
#include "ORX/Files.h"

namespace BE {

using kelcore::UTF16String;

namespace {

// Appends the owners that are alive, and forgets the others.
template <class Entry, class Projection = std::identity>
void CollectOwners(std::vector<Entry>& ioEntries, std::vector<IFileOwnerRef>& ioOwners, Projection inOwnerOf = {})
{
    std::erase_if(ioEntries, [&](const Entry& entry) {
        const IFileOwnerRef owner(ORX::LockedWeakReference(std::invoke(inOwnerOf, entry)));
        if (owner) ioOwners.push_back(owner);
        return !owner;
    });
}

// A copy, because owners register files while they are called.
template <class Registry>
std::vector<UTF16String> CopyPaths(const Registry& inRegistry, ORX::CriticalSection& inLock)
{
    const ORX::CriticalSectionLock lock(inLock);
    std::vector<UTF16String> paths;
    paths.reserve(inRegistry.size());
    for (const auto& [path, entry] : inRegistry) paths.push_back(path);
    return paths;
}

void Refresh(const std::vector<IFileOwnerRef>& inOwners, const UTF16String& inFilePath, bool& ioHasFailed)
{
    for (const IFileOwnerRef& owner : inOwners) {
        const ORX::Result result = owner->RefreshFromFile(inFilePath);
        if (!ORX::ResultSucceeded(result) && result != kResult_MediaUnreadable) ioHasFailed = true;
    }
}

ORX::Result DeleteFromDisk(const std::vector<IFileOwnerRef>& inOwners, const UTF16String& inFilePath)
{
    for (const IFileOwnerRef& owner : inOwners)
        if (const ORX::Result result = owner->DeleteFile(inFilePath); ORX::ResultSucceeded(result)) return result;
    const ORX::Result result = ORX::File::Delete(inFilePath);
    return result == ORX::kResult_FileNotFound || result == ORX::kResult_PathNotFound ? ORX::kResult_Success : result;
}

} // namespace

FileCache::FileEntry& FileCache::GetFileEntry(const UTF16String& inFilePath, const UTF16String& inFileKey)
{
    const auto [entry, isNew] = mFiles.try_emplace(inFilePath);
    if (isNew) entry->second.key = inFileKey.empty() ? kelcore::utility::Guid::CreateUnique().AsString() : inFileKey;
    return entry->second;
}

void FileCache::RegisterFile(const UTF16String& inFilePath, const UTF16String& inFileKey, UTF16String& outFileKey)
{
    KEL_REQUIRE(!inFilePath.empty());
    const ORX::CriticalSectionLock lock(mLock);
    outFileKey = GetFileEntry(inFilePath, inFileKey).key;
}

void FileCache::AddFileOwner(const UTF16String& inFilePath, const ORX::ORXUnknownRef& inFileOwner)
{
    KEL_REQUIRE(!inFilePath.empty());
    KEL_REQUIRE(inFileOwner != NULL);
    KEL_REQUIRE(ORX::IWeakReferenceCapableRef(inFileOwner) != NULL);
    ORX::WeakReference owner = ORX::IWeakReferenceCapableRef(inFileOwner)->GetWeakReference();
    const ORX::CriticalSectionLock lock(mLock);
    GetFileEntry(inFilePath, {}).owners.push_back(std::move(owner));
}

UTF16String FileCache::GetFileKey(const UTF16String& inFilePath)
{
    const ORX::CriticalSectionLock lock(mLock);
    const auto file = mFiles.find(inFilePath);
    return file == mFiles.end() ? UTF16String() : file->second.key;
}

void FileCache::ClearRegisteredFiles()
{
    const ORX::CriticalSectionLock lock(mLock);
    mFiles.clear();
}

FileCache::Owners FileCache::GetOwners(const UTF16String& inFilePath)
{
    Owners owners;
    const ORX::CriticalSectionLock lock(mLock);
    if (const auto file = mFiles.find(inFilePath); file != mFiles.end()) CollectOwners(file->second.owners, owners);
    return owners;
}

// With those in contexts, but nobody for a file that has no key.
FileCache::Owners FileCache::GetOwnersOfAllKinds(const UTF16String& inFilePath)
{
    const ORX::CriticalSectionLock lock(mLock);
    if (!mFiles.contains(inFilePath)) return {};
    Owners owners = GetOwners(inFilePath);
    if (const auto file = mContextFiles.find(inFilePath); file != mContextFiles.end()) {
        CollectOwners(file->second, owners, &ContextEntry::owner);
        if (file->second.empty()) mContextFiles.erase(file);
    }
    return owners;
}

void FileCache::ReleaseFile(const UTF16String& inFilePath)
{
    for (const IFileOwnerRef& owner : GetOwnersOfAllKinds(inFilePath)) owner->ReleaseFile(inFilePath);
}

void FileCache::ReleaseAllFiles()
{
    for (const auto& paths : {CopyPaths(mFiles, mLock), CopyPaths(mContextFiles, mLock)})
        for (const UTF16String& path : paths) ReleaseFile(path);
}

void FileCache::RefreshFile(const UTF16String& inFilePath, bool& ioHasFailed)
{
    const Owners owners = GetOwners(inFilePath);
    const auto isNode = [](const IFileOwnerRef& owner) { return bool(INotificationRef(owner)); };
    if (NotificationImpl::GetCurrentMessagePipe() || std::ranges::none_of(owners, isNode))
        return Refresh(owners, inFilePath, ioHasFailed);

    MessagePool pool; // what they tell goes out once, when all are done
    const InstalledMessagePipe installed(pool);
    Refresh(owners, inFilePath, ioHasFailed);
    pool.Broadcast();
}

void FileCache::RefreshFiles(std::vector<UTF16String>& ioFailedPaths)
{
    for (const UTF16String& path : CopyPaths(mFiles, mLock)) {
        bool hasFailed = false;
        RefreshFile(path, hasFailed);
        if (hasFailed) ioFailedPaths.push_back(path);
    }
}

ORX::Result FileCache::DeleteFile(const UTF16String& inFilePath)
{
    const UTF16String path = inFilePath; // the caller's may be that of an owner that forgets it
    const ORX::CriticalSectionLock backendLock(GetBackendLock()), lock(mLock);
    ReleaseFile(path);
    const ORX::Result result = DeleteFromDisk(GetOwners(path), path);
    if (!ORX::ResultSucceeded(result)) return result;

    bool hasFailed = false;
    RefreshFile(path, hasFailed);
    mFiles.erase(path);
    mContextFiles.erase(path);
    return result;
}

ORX::Result FileCache::DeleteFileWithKey(const UTF16String& inFileKey)
{
    const ORX::CriticalSectionLock backendLock(GetBackendLock()), lock(mLock);
    const auto hasKey = [&](const auto& file) { return file.second.key == inFileKey; };
    const auto file = std::ranges::find_if(mFiles, hasKey);
    if (file == mFiles.end()) return 0;
    return std::any_of(std::next(file), mFiles.end(), hasKey) ? ORX::kResult_Failure : DeleteFile(file->first);
}

ORX::Result FileCache::DeleteFileWithKey(const UTF16String& inFileKey, const UTF16String& inFilePath)
{
    const ORX::CriticalSectionLock backendLock(GetBackendLock()), lock(mLock);
    return !inFileKey.empty() && GetFileKey(inFilePath) == inFileKey ? DeleteFile(inFilePath) : 0;
}

void FileCache::AddContextFile(const ORX::ConstString& inContextKey, const UTF16String& inFilePath,
                               const ORX::ORXUnknownRef& inOwner)
{
    KEL_REQUIRE(!inContextKey.empty());
    KEL_REQUIRE(!inFilePath.empty());
    KEL_REQUIRE(inOwner != NULL);
    KEL_REQUIRE(ORX::IWeakReferenceCapableRef(inOwner) != NULL);
    ContextEntry entry{inContextKey, ORX::IWeakReferenceCapableRef(inOwner)->GetWeakReference()};
    const ORX::CriticalSectionLock lock(mLock);
    mContextFiles[inFilePath].push_back(std::move(entry));
}

ORX::UInt32 FileCache::CreateTag()
{
    const ORX::CriticalSectionLock lock(mLock);
    return mNextTag++;
}

void FileCache::TagFile(const ORX::ConstString& inContextKey, const UTF16String& inFilePath, ORX::UInt32 inTag)
{
    KEL_REQUIRE(!inContextKey.empty());
    KEL_REQUIRE(!inFilePath.empty());
    KEL_REQUIRE(inTag > 0);
    const ORX::CriticalSectionLock lock(mLock);
    const auto file = mContextFiles.find(inFilePath);
    if (file == mContextFiles.end()) return;

    std::vector<ContextEntry>& entries = file->second;
    const auto entry = std::ranges::find(entries, inContextKey, &ContextEntry::contextKey);
    if (entry == entries.end()) // saved under a new name: a purge of the old one must leave the file
        entries.push_back({inContextKey, entries.front().owner, inTag});
    else if (entry->tag != inTag)
        entry->previousTag = std::exchange(entry->tag, inTag);
}

void FileCache::CommitTag(const ORX::ConstString& inContextKey, ORX::UInt32 inTag)
{
    KEL_REQUIRE(!inContextKey.empty());
    KEL_REQUIRE(inTag > 0);
    const ORX::CriticalSectionLock lock(mLock);
    for (auto& [path, entries] : mContextFiles) {
        const auto entry = std::ranges::find(entries, inContextKey, &ContextEntry::contextKey);
        if (entry == entries.end()) continue;
        if (entry->tag != inTag) entry->tag = kNoTag;
        entry->previousTag = kNoTag;
    }
}

// A file that had no tag keeps the new one: nobody knows how far the save came.
void FileCache::RevertTag(const ORX::ConstString& inContextKey, ORX::UInt32 inTag)
{
    KEL_REQUIRE(!inContextKey.empty());
    KEL_REQUIRE(inTag > 0);
    const ORX::CriticalSectionLock lock(mLock);
    for (auto& [path, entries] : mContextFiles) {
        const auto entry = std::ranges::find_if(
            entries, [&](const ContextEntry& each) { return each.tag == inTag && each.contextKey == inContextKey; });
        if (entry != entries.end() && entry->previousTag != kNoTag)
            entry->tag = std::exchange(entry->previousTag, kNoTag);
    }
}

void FileCache::PurgeContext(const ORX::ConstString& inContextKey)
{
    KEL_REQUIRE(!inContextKey.empty());
    const ORX::CriticalSectionLock backendLock(GetBackendLock()), lock(mLock);
    for (const UTF16String& path : CopyPaths(mContextFiles, mLock)) PurgeFile(inContextKey, path);
}

void FileCache::PurgeFile(const ORX::ConstString& inContextKey, const UTF16String& inFilePath)
{
    const auto file = mContextFiles.find(inFilePath);
    if (file == mContextFiles.end()) return;
    std::vector<ContextEntry>& entries = file->second;
    const auto entry = std::ranges::find_if(
        entries, [&](const ContextEntry& each) { return each.tag == kNoTag && each.contextKey == inContextKey; });
    if (entry == entries.end()) return;
    if (entries.size() > 1) {
        entries.erase(entry);
        return;
    }

    Owners owners;
    CollectOwners(entries, owners, &ContextEntry::owner);
    mContextFiles.erase(file);
    DeleteFromDisk(owners, inFilePath);
}

} // namespace BE
