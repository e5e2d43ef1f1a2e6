#include "FileCache/FileCache.h"

#include <algorithm>

#include "BE/Backend.h"
#include "BE/Core/BackendLock.h"
#include "BE/Core/INotification.h"
#include "BE/Media/Relinking.h"
#include "Core/MessagePool.h"
#include "Core/Steps.h"
#include "ORX/Files.h"

namespace BE {

using kelcore::UTF16String;

namespace {

// One that throws has failed, and the others still get their turn.
template <class Question>
ORX::Result Ask(Question inQuestion)
{
    ORX::Result result = ORX::kResult_Failure;
    TryStep([&] { result = inQuestion(); });
    return result;
}

void Refresh(const std::vector<IFileOwnerRef>& inOwners, const UTF16String& inFilePath, bool& ioHasFailed)
{
    for (const IFileOwnerRef& owner : inOwners) {
        const ORX::Result result = Ask([&] { return owner->RefreshFromFile(inFilePath); });
        if (!ORX::ResultSucceeded(result) && result != kResult_MediaUnreadable) ioHasFailed = true;
    }
}

} // namespace

FileCacheRef FileCache::Get() { return FileCacheRef(GetBackend()->GetFileCache()); }

FileCache::FileEntry& FileCache::GetFileEntry(const UTF16String& inFilePath, const UTF16String& inFileKey)
{
    const auto [entry, isNew] = mFiles.try_emplace(inFilePath);
    if (!isNew) return entry->second;
    entry->second.key = inFileKey.empty() ? kelcore::utility::Guid::CreateUnique().AsString() : inFileKey;
    if (const UTF16String& location = GetKnownLocation(inFilePath); location != inFilePath)
        mOtherSpellings[location].insert(inFilePath);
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
    FileEntry& file = GetFileEntry(inFilePath, {});
    file.owners.push_back(std::move(owner));
    file.hadOwner = true;
}

UTF16String FileCache::GetFileKey(const UTF16String& inFilePath)
{
    const ORX::CriticalSectionLock lock(mLock);
    const auto file = mFiles.find(inFilePath);
    return file == mFiles.end() ? UTF16String() : file->second.key;
}

void FileCache::ForgetFilesOfClosedProjects()
{
    std::vector<ORX::ORXUnknownRef> living; // go after the lock
    const auto isGone = [&](const ORX::WeakReference& owner) {
        return !living.emplace_back(ORX::LockedWeakReference(owner));
    };
    const ORX::CriticalSectionLock lock(mLock);
    for (auto& [location, file] : mNeededFiles) std::erase_if(file.owners, isGone);
    for (auto& [path, file] : mFiles) std::erase_if(file.owners, isGone);
    std::erase_if(mFiles, [](const auto& file) { return file.second.hadOwner && file.second.owners.empty(); });
}

void FileCache::ClearRegisteredFiles()
{
    const ORX::CriticalSectionLock lock(mLock);
    mFiles.clear();
    mOtherSpellings.clear();
}

FileCache::Owners FileCache::GetOwners(const UTF16String& inFilePath)
{
    Owners owners;
    const ORX::CriticalSectionLock lock(mLock);
    const auto file = mFiles.find(inFilePath);
    if (file == mFiles.end()) return owners;
    std::erase_if(file->second.owners, [&](const ORX::WeakReference& reference) {
        const IFileOwnerRef owner(ORX::LockedWeakReference(reference));
        if (owner) owners.push_back(owner);
        return !owner;
    });
    return owners;
}

// With those in contexts, but nobody for a file that has no key.
FileCache::Owners FileCache::GetOwnersOfAllKinds(const UTF16String& inFilePath)
{
    const ORX::CriticalSectionLock lock(mLock);
    if (!mFiles.contains(inFilePath)) return {};
    Owners owners = GetOwners(inFilePath);
    if (const auto file = mNeededFiles.find(GetKnownLocation(inFilePath)); file != mNeededFiles.end())
        file->second.CollectOwners(owners);
    return owners;
}

void FileCache::ReleaseFile(const UTF16String& inFilePath)
{
    for (const IFileOwnerRef& owner : GetOwnersOfAllKinds(inFilePath)) TryStep([&] { owner->ReleaseFile(inFilePath); });
}

void FileCache::ReleaseAllFiles()
{
    for (const auto& paths : {CopyPaths(mFiles), CopyPaths(mNeededFiles)})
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
    for (const UTF16String& path : CopyPaths(mFiles)) {
        bool hasFailed = false;
        RefreshFile(path, hasFailed);
        if (hasFailed) ioFailedPaths.push_back(path);
    }
}

ORX::Result FileCache::DeleteFile(const UTF16String& inFilePath) { return DeleteFileFor(nullptr, inFilePath); }

// The one that wants it is asked first. It need not be registered: previews of sound are not.
ORX::Result FileCache::DeleteFileFor(const IFileOwnerRef& inOwner, const UTF16String& inFilePath)
{
    const UTF16String path = inFilePath; // the caller's may be that of an owner that forgets it
    const UTF16String location = GetLocation(path);
    const ORX::CriticalSectionLock backendLock(GetBackendLock()), lock(mLock);
    ReleaseFile(path);
    Owners owners = GetOwners(path);
    std::erase(owners, inOwner);
    if (inOwner) owners.insert(owners.begin(), inOwner);
    const ORX::Result result = DeleteFromDisk(path, owners);
    if (!ORX::ResultSucceeded(result)) return result;

    bool hasFailed = false;
    RefreshFile(path, hasFailed);
    mFiles.erase(path);
    mMadeFiles.erase(location); // the host may make it again, for all who need it
    mUsersFiles.erase(location);
    return result;
}

ORX::Result FileCache::DeleteFromDisk(const UTF16String& inFilePath, const Owners& inOwners)
{
    for (const IFileOwnerRef& owner : inOwners) {
        const ORX::Result result = Ask([&] { return owner->DeleteFile(inFilePath); });
        if (ORX::ResultSucceeded(result)) return result;
    }
    const ORX::Result result = ORX::File::Delete(inFilePath);
    return result == ORX::kResult_FileNotFound || result == ORX::kResult_PathNotFound ? ORX::kResult_Success : result;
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

} // namespace BE
