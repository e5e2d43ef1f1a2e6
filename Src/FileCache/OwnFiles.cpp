// Which files the engine deletes: those that were made for it since it started, as soon as nobody needs them.
//
//     NoteMade -> ClaimFile, by each project that plays it    -> PurgeContext, when that closes   -> deleted
//                 TagFile, by each save that names it          -> CommitTag of a save that does not
//
// Whatever was on the disk before is the user's, whoever names it.
#include <algorithm>
#include <filesystem>
#include <limits>

#include "BE/Core/BackendLock.h"
#include "BE/Media/IMedia.h"
#include "Core/Node.h"
#include "Core/ScratchDisks.h"
#include "FileCache/FileCache.h"
#include "ORX/Files.h"
#include "kelcore/Text.h"

namespace BE {

using kelcore::UTF16String;

constexpr ORX::UInt32 kTagWhileRead = 0; // of a project, under its context, until all of it is there
constexpr ORX::UInt32 kTagOnceRead = std::numeric_limits<ORX::UInt32>::max(); // under its path, however often it is

// The file need not exist yet.
UTF16String FileCache::GetLocation(const UTF16String& inFilePath)
{
    std::error_code error;
    const auto path = std::filesystem::absolute(ORX::NativePath(inFilePath), error);
    const auto location = error ? path : std::filesystem::weakly_canonical(path, error);
    return error ? inFilePath : kelcore::utility::UTF8to16(location.string());
}

// The system is not to be asked for each clip of a film.
const UTF16String& FileCache::GetKnownLocation(const UTF16String& inFilePath)
{
    UTF16String& location = mLocations[ORX::PathUtils::ToAbsolutePath(inFilePath)];
    if (location.empty()) location = GetLocation(inFilePath);
    return location;
}

bool FileCache::IsSameFile(const UTF16String& inFilePath, const UTF16String& inOtherPath)
{
    if (inFilePath == inOtherPath) return true;
    const ORX::CriticalSectionLock lock(mLock);
    return GetKnownLocation(inFilePath) == GetKnownLocation(inOtherPath);
}

// Whose it is

bool FileCache::IsNew(const UTF16String& inFilePath) const
{
    const ORX::UInt64 time = ORX::File::GetLastModificationTime(inFilePath);
    return time == 0 || time >= mStartTime; // it may still have to be written
}

void FileCache::NoteMade(const UTF16String& inFilePath)
{
    const ORX::CriticalSectionLock lock(mLock);
    if (!inFilePath.empty() && IsNew(inFilePath)) mMadeFiles.insert(GetKnownLocation(inFilePath));
}

void FileCache::NoteProxy(const UTF16String& inFilePath)
{
    const ORX::CriticalSectionLock lock(mLock);
    const UTF16String location = GetKnownLocation(inFilePath);
    if (mMadeFiles.contains(location)) return;
    const bool isMade = IsNew(inFilePath) && LiesAmong(kScratchDiskFolder_Proxy, location);
    (isMade ? mMadeFiles : mUsersFiles).insert(location);
    if (isMade) GetNeededFile(inFilePath); // by a clip that may never come into a project
}

void FileCache::NoteFootage(const UTF16String& inFilePath)
{
    if (inFilePath.empty()) return;
    const ORX::CriticalSectionLock lock(mLock);
    mUsersFiles.insert(GetKnownLocation(inFilePath));
}

// Another disk may have come in the place of the one with the file.
bool FileCache::IsOwn(const UTF16String& inLocation) const
{
    return mMadeFiles.contains(inLocation) && !mUsersFiles.contains(inLocation) && IsNew(inLocation);
}

// A project may name any file as its preview. A link is the user's, though it may lead to one.
bool FileCache::IsPreviewOrProxy(const UTF16String& inFilePath, const IFileOwnerRef& inOwner) const
{
    const UTF16String location = GetLocation(inFilePath);
    if (mUsersFiles.contains(location) || std::filesystem::is_symlink(ORX::NativePath(inFilePath))) return false;
    if (mMadeFiles.contains(location)) return true;
    const Deprecated::IMediaRef media(inOwner);
    return !(media && media->IsOffline()) &&
           (LiesAmong(kScratchDiskFolder_PreviewVideo, location) || LiesAmong(kScratchDiskFolder_Proxy, location));
}

ORX::Result FileCache::DeleteOwnFile(const UTF16String& inFilePath, const IFileOwnerRef& inOwner)
{
    const ORX::CriticalSectionLock backendLock(GetBackendLock()), lock(mLock);
    if (IsPreviewOrProxy(inFilePath, inOwner)) return DeleteFileFor(inOwner, inFilePath);
    return ORX::PathUtils::ExistsOnDisk(inFilePath) ? ORX::kResult_Failure : ORX::kResult_Success;
}

// Who needs it

FileCache::NeededFile& FileCache::GetNeededFile(const UTF16String& inFilePath)
{
    return mNeededFiles.try_emplace(GetKnownLocation(inFilePath), ORX::PathUtils::ToAbsolutePath(inFilePath))
        .first->second;
}

void FileCache::NeededFile::AddClaim(const ORX::ConstString& inContextKey, const ORX::ORXUnknownRef& inOwner)
{
    claims.push_back(inContextKey);
    if (const ORX::IWeakReferenceCapableRef owner{inOwner}) owners.push_back(owner->GetWeakReference());
}

void FileCache::NeededFile::RemoveClaim(const ORX::ConstString& inContextKey)
{
    if (const auto claim = std::ranges::find(claims, inContextKey); claim != claims.end()) claims.erase(claim);
    saves.erase({inContextKey, kTagWhileRead}); // of a clone, which was read from no file
}

bool FileCache::NeededFile::IsClaimedBy(const ORX::ConstString& inContextKey) const
{
    return std::ranges::find(claims, inContextKey) != claims.end();
}

void FileCache::NeededFile::CollectOwners(Owners& ioOwners) const
{
    for (const ORX::WeakReference& reference : owners)
        if (const IFileOwnerRef owner{ORX::LockedWeakReference(reference)}) ioOwners.push_back(owner);
}

void FileCache::AddContextFile(const ORX::ConstString& inContextKey, const UTF16String& inFilePath,
                               const ORX::ORXUnknownRef& inOwner)
{
    KEL_REQUIRE(!inContextKey.empty());
    KEL_REQUIRE(!inFilePath.empty());
    KEL_REQUIRE(inOwner != NULL);
    KEL_REQUIRE(ORX::IWeakReferenceCapableRef(inOwner) != NULL);
    const ORX::CriticalSectionLock lock(mLock);
    NoteMade(inFilePath);
    GetNeededFile(inFilePath).AddClaim(inContextKey, inOwner);
}

void FileCache::ClaimFile(const ORX::ConstString& inContextKey, const UTF16String& inFilePath,
                          const IFileOwnerRef& inOwner)
{
    if (inFilePath.empty()) return;
    const ORX::CriticalSectionLock lock(mLock);
    NeededFile& file = GetNeededFile(inFilePath);
    if (!file.IsClaimedBy(inContextKey)) file.AddClaim(inContextKey, inOwner);
}

ORX::ConstString FileCache::FindOtherClaimant(const UTF16String& inFilePath, const ContextKeys& inKeys)
{
    const ORX::CriticalSectionLock lock(mLock);
    const auto file = mNeededFiles.find(GetKnownLocation(inFilePath));
    if (file == mNeededFiles.end()) return {};
    const auto claim = std::ranges::find_if(file->second.claims, [&](const ORX::ConstString& key) {
        return !key.empty() && std::ranges::find(inKeys, key) == inKeys.end();
    });
    return claim == file->second.claims.end() ? ORX::ConstString() : *claim;
}

std::size_t FileCache::CountProjects(const UTF16String& inPath)
{
    const ORX::CriticalSectionLock lock(mLock);
    const auto count = mProjectCounts.find(inPath);
    return count == mProjectCounts.end() ? 0 : count->second;
}

void FileCache::MoveProject(const UTF16String& inOldPath, const UTF16String& inNewPath)
{
    if (inOldPath == inNewPath) return;
    const ORX::CriticalSectionLock lock(mLock);
    if (!inNewPath.empty()) ++mProjectCounts[inNewPath];
    if (inOldPath.empty()) return;
    const bool isLast = --mProjectCounts[inOldPath] == 0;
    if (isLast) mProjectCounts.erase(inOldPath);
    if (inNewPath.empty()) return;
    for (auto& [location, file] : mNeededFiles) {
        if (!file.IsClaimedBy(inOldPath)) continue;
        if (isLast) std::erase(file.claims, ORX::ConstString(inOldPath));
        file.claims.emplace_back(inNewPath);
    }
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
    const auto file = mNeededFiles.find(GetKnownLocation(inFilePath));
    if (file != mNeededFiles.end()) file->second.saves.insert({inContextKey, inTag});
}

void FileCache::NameInSave(const Save& inSave, const UTF16String& inFilePath)
{
    if (!inFilePath.empty()) TagFile(inSave.first, inFilePath, inSave.second);
}

void FileCache::NoteNamed(const ORX::ConstString& inContextKey, const UTF16String& inFilePath)
{
    if (inFilePath.empty()) return;
    const ORX::CriticalSectionLock lock(mLock);
    GetNeededFile(inFilePath).saves.insert({inContextKey, kTagWhileRead});
}

void FileCache::TagNamedFiles(const ORX::ConstString& inContextKey, const ORX::ConstString& inSavedKey)
{
    const ORX::CriticalSectionLock lock(mLock);
    for (auto& [location, file] : mNeededFiles)
        if (file.saves.erase({inContextKey, kTagWhileRead}) > 0) file.saves.insert({inSavedKey, kTagOnceRead});
}

// The saves before it are no longer there.
void FileCache::CommitTag(const ORX::ConstString& inContextKey, ORX::UInt32 inTag)
{
    KEL_REQUIRE(!inContextKey.empty());
    KEL_REQUIRE(inTag > 0);
    const ORX::CriticalSectionLock lock(mLock);
    for (auto& [location, file] : mNeededFiles)
        std::erase_if(file.saves, [&](const Save& save) { return save.first == inContextKey && save.second != inTag; });
}

// Nobody knows how far the host's save came, so what either names stays.
void FileCache::RevertTag(const ORX::ConstString& inContextKey, ORX::UInt32 inTag)
{
    KEL_REQUIRE(!inContextKey.empty());
    KEL_REQUIRE(inTag > 0);
}

void FileCache::CancelTag(const ORX::ConstString& inContextKey, ORX::UInt32 inTag)
{
    const ORX::CriticalSectionLock lock(mLock);
    for (auto& [location, file] : mNeededFiles) file.saves.erase({inContextKey, inTag});
}

// Letting go

FileCache::Owners FileCache::GetContextOwners(const ORX::ConstString& inContextKey)
{
    Owners owners;
    const ORX::CriticalSectionLock lock(mLock);
    for (auto& [location, file] : mNeededFiles)
        if (file.IsClaimedBy(inContextKey)) file.CollectOwners(owners);
    return owners;
}

// A clip outside all projects, as on a clipboard.
bool FileCache::IsPlayedOutsideProjects(const UTF16String& inLocation)
{
    Owners owners = GetOwners(inLocation);
    if (const auto others = mOtherSpellings.find(inLocation); others != mOtherSpellings.end())
        for (const UTF16String& path : others->second) std::ranges::copy(GetOwners(path), std::back_inserter(owners));
    mNeededFiles.at(inLocation).CollectOwners(owners);
    return std::ranges::any_of(owners, [](const IFileOwnerRef& owner) {
        const auto* const media = dynamic_cast<const Node*>(INodePrivateRef(owner).Get());
        return media && std::ranges::any_of(media->GetParents(), [](const Node* clip) { return !clip->GetRoot(); });
    });
}

void FileCache::PurgeContext(const ORX::ConstString& inContextKey)
{
    KEL_REQUIRE(!inContextKey.empty());
    const ORX::CriticalSectionLock backendLock(GetBackendLock()), lock(mLock);
    std::vector<UTF16String> unneeded; // a copy, because owners register files while they are called
    for (auto& [location, file] : mNeededFiles) {
        file.RemoveClaim(inContextKey);
        if (!file.IsNeeded()) unneeded.push_back(location);
    }
    for (const UTF16String& location : unneeded) DeleteUnneeded(location);
}

void FileCache::PurgeAllContexts()
{
    const ORX::CriticalSectionLock backendLock(GetBackendLock()), lock(mLock);
    for (auto& [location, file] : mNeededFiles) file.claims.clear();
    for (const UTF16String& location : CopyPaths(mNeededFiles)) DeleteUnneeded(location);
}

void FileCache::DeleteUnneeded(const UTF16String& inFilePath)
{
    const ORX::CriticalSectionLock backendLock(GetBackendLock()), lock(mLock);
    const UTF16String location = GetKnownLocation(inFilePath);
    const auto found = mNeededFiles.find(location);
    if (found == mNeededFiles.end() || found->second.IsNeeded()) return;
    if (IsOwn(location) && IsPlayedOutsideProjects(location)) return; // the last such clip asks again
    const NeededFile file = std::move(mNeededFiles.extract(found).mapped());
    if (!IsOwn(location)) return;
    mMadeFiles.erase(location);
    if (GetLocation(file.path) != location) { // a link leads elsewhere by now, and the owners go by that
        ORX::File::Delete(location);
        return;
    }
    Owners owners;
    file.CollectOwners(owners);
    DeleteFromDisk(file.path, owners);
}

} // namespace BE
