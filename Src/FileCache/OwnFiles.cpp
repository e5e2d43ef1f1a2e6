// The files that the engine may delete: who holds them, and when they go.
#include <algorithm>
#include <filesystem>

#include "BE/Core/BackendLock.h"
#include "Core/Node.h"
#include "Core/ScratchDisks.h"
#include "FileCache/FileCache.h"
#include "ORX/Files.h"
#include "kelcore/Text.h"

namespace BE {

using kelcore::UTF16String;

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
    UTF16String& location = mLocations[inFilePath];
    if (location.empty()) location = GetLocation(inFilePath);
    return location;
}

bool FileCache::IsSameFile(const UTF16String& inFilePath, const UTF16String& inOtherPath)
{
    if (inFilePath == inOtherPath) return true;
    const ORX::CriticalSectionLock lock(mLock);
    return GetKnownLocation(inFilePath) == GetKnownLocation(inOtherPath);
}

// Deciding

void FileCache::NoteFootage(const UTF16String& inFilePath)
{
    if (inFilePath.empty()) return;
    const ORX::CriticalSectionLock lock(mLock);
    mFootage.insert(GetKnownLocation(inFilePath));
}

// A link among the user's files is the user's, though it may lead to a preview.
bool FileCache::IsOwnFile(const UTF16String& inFilePath)
{
    const UTF16String location = GetLocation(inFilePath);
    if (mFootage.contains(location) || std::filesystem::is_symlink(ORX::NativePath(inFilePath))) return false;
    const auto file = mContextFiles.find(location);
    return LiesAmongPreviewsOrProxies(location) || (file != mContextFiles.end() && file->second.isHandedOver);
}

ORX::Result FileCache::DeleteOwnFile(const UTF16String& inFilePath, const IFileOwnerRef& inOwner)
{
    const ORX::CriticalSectionLock backendLock(GetBackendLock()), lock(mLock);
    return IsOwnFile(inFilePath) ? DeleteFileFor(inOwner, inFilePath) : ORX::kResult_Success;
}

template <class Predicate>
bool FileCache::IsPlayedBy(const UTF16String& inLocation, Predicate inIsMeant)
{
    Owners owners = GetOwners(inLocation);
    if (const auto others = mOtherSpellings.find(inLocation); others != mOtherSpellings.end())
        for (const UTF16String& path : others->second) std::ranges::copy(GetOwners(path), std::back_inserter(owners));
    if (const auto file = mContextFiles.find(inLocation); file != mContextFiles.end())
        file->second.CollectOwners(owners);
    return std::ranges::any_of(owners, [&](const IFileOwnerRef& owner) {
        const auto* const media = dynamic_cast<const Node*>(INodePrivateRef(owner).Get());
        return media && std::ranges::any_of(media->GetParents(), inIsMeant);
    });
}

// A project's hold on files

FileCache::ContextFile& FileCache::GetContextFile(const UTF16String& inFilePath)
{
    return mContextFiles.try_emplace(GetKnownLocation(inFilePath), inFilePath).first->second;
}

void FileCache::NoteHandedOver(const UTF16String& inFilePath)
{
    if (inFilePath.empty()) return;
    const ORX::CriticalSectionLock lock(mLock);
    ContextFile& file = GetContextFile(inFilePath);
    if (file.FindClaim() && !file.isDeleted) return;
    file.path = inFilePath;
    file.isHandedOver = true;
    file.isDeleted = false;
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
    NoteHandedOver(inFilePath);
    GetContextFile(inFilePath).entries.push_back(std::move(entry));
}

void FileCache::ClaimFile(const ORX::ConstString& inContextKey, const UTF16String& inFilePath,
                          const IFileOwnerRef& inOwner)
{
    if (inFilePath.empty()) return;
    const ORX::IWeakReferenceCapableRef owner(inOwner);
    const ORX::CriticalSectionLock lock(mLock);
    ContextFile& file = GetContextFile(inFilePath);
    if (!inContextKey.empty() && !file.FindEntry(inContextKey))
        file.entries.push_back({inContextKey, owner ? owner->GetWeakReference() : nullptr});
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
    for (auto& [location, file] : mContextFiles) {
        const auto old = file.FindUntagged(inOldPath); // what the old file names stays with that
        if (old == file.entries.end()) continue;
        const ORX::WeakReference owner = old->owner;
        if (isLast) file.entries.erase(old);
        if (ContextEntry* const ofSave = file.FindEntry(inNewPath))
            ofSave->isOfSave = false;
        else
            file.entries.push_back({inNewPath, owner});
    }
}

ORX::ConstString FileCache::FindClaimant(const UTF16String& inFilePath)
{
    const ORX::CriticalSectionLock lock(mLock);
    const auto file = mContextFiles.find(GetKnownLocation(inFilePath));
    const ContextEntry* const claim = file == mContextFiles.end() ? nullptr : file->second.FindClaim();
    return claim ? claim->contextKey : ORX::ConstString();
}

FileCache::ContextEntry* FileCache::ContextFile::FindEntry(const ORX::ConstString& inContextKey)
{
    const auto entry = std::ranges::find(entries, inContextKey, &ContextEntry::contextKey);
    return entry == entries.end() ? nullptr : &*entry;
}

std::vector<FileCache::ContextEntry>::iterator
FileCache::ContextFile::FindUntagged(const ORX::ConstString& inContextKey)
{
    return std::ranges::find_if(entries, [&](const ContextEntry& each) {
        return each.tag == kNoTag && !each.isOfSave && each.contextKey == inContextKey;
    });
}

const FileCache::ContextEntry* FileCache::ContextFile::FindClaim() const
{
    const auto claim = std::ranges::find_if(entries, &ContextEntry::IsClaim);
    return claim == entries.end() ? nullptr : &*claim;
}

void FileCache::ContextFile::CollectOwners(Owners& ioOwners) const
{
    for (const ContextEntry& entry : entries)
        if (const IFileOwnerRef owner{ORX::LockedWeakReference(entry.owner)}) ioOwners.push_back(owner);
}

ORX::UInt32 FileCache::CreateTag()
{
    const ORX::CriticalSectionLock lock(mLock);
    return mNextTag++;
}

void FileCache::ContextFile::Tag(const ORX::ConstString& inContextKey, ORX::UInt32 inTag)
{
    ContextEntry* const entry = FindEntry(inContextKey);
    if (!entry) // a save under a new name: a purge of the old one must leave the file
        entries.push_back({inContextKey, entries.front().owner, inTag, kNoTag, true});
    else if (entry->tag != inTag)
        entry->previousTag = std::exchange(entry->tag, inTag);
}

void FileCache::TagFile(const ORX::ConstString& inContextKey, const UTF16String& inFilePath, ORX::UInt32 inTag)
{
    KEL_REQUIRE(!inContextKey.empty());
    KEL_REQUIRE(!inFilePath.empty());
    KEL_REQUIRE(inTag > 0);
    const ORX::CriticalSectionLock lock(mLock);
    const auto file = mContextFiles.find(GetKnownLocation(inFilePath));
    if (file != mContextFiles.end() && !file->second.entries.empty()) file->second.Tag(inContextKey, inTag);
}

void FileCache::TagClaimedFiles(const ORX::ConstString& inContextKey, const ORX::ConstString& inSavedKey)
{
    const ORX::CriticalSectionLock lock(mLock);
    const ORX::UInt32 tag = CreateTag();
    for (auto& [location, file] : mContextFiles)
        if (file.FindEntry(inContextKey)) file.Tag(inSavedKey, tag);
}

void FileCache::CommitTag(const ORX::ConstString& inContextKey, ORX::UInt32 inTag)
{
    KEL_REQUIRE(!inContextKey.empty());
    KEL_REQUIRE(inTag > 0);
    const ORX::CriticalSectionLock lock(mLock);
    for (auto& [location, file] : mContextFiles) {
        ContextEntry* const entry = file.FindEntry(inContextKey);
        if (!entry) continue;
        if (entry->tag != inTag) entry->tag = kNoTag;
        entry->previousTag = kNoTag;
    }
}

template <class Change>
void FileCache::ForEachTagged(const ORX::ConstString& inContextKey, ORX::UInt32 inTag, Change inChange)
{
    KEL_REQUIRE(!inContextKey.empty());
    KEL_REQUIRE(inTag > 0);
    const ORX::CriticalSectionLock lock(mLock);
    for (auto& [location, file] : mContextFiles) {
        const auto entry = std::ranges::find_if(file.entries, [&](const ContextEntry& each) {
            return each.tag == inTag && each.contextKey == inContextKey;
        });
        if (entry != file.entries.end()) inChange(*entry);
    }
}

// A file that had no tag keeps the new one: nobody knows how far the host's save came.
void FileCache::RevertTag(const ORX::ConstString& inContextKey, ORX::UInt32 inTag)
{
    ForEachTagged(inContextKey, inTag, [](ContextEntry& entry) {
        if (entry.previousTag != kNoTag) entry.tag = std::exchange(entry.previousTag, kNoTag);
    });
}

void FileCache::CancelTag(const ORX::ConstString& inContextKey, ORX::UInt32 inTag)
{
    ForEachTagged(inContextKey, inTag,
                  [](ContextEntry& entry) { entry.tag = std::exchange(entry.previousTag, kNoTag); });
}

// Letting go

FileCache::Owners FileCache::GetContextOwners(const ORX::ConstString& inContextKey)
{
    Owners owners;
    const ORX::CriticalSectionLock lock(mLock);
    for (auto& [location, file] : mContextFiles)
        if (file.FindEntry(inContextKey)) file.CollectOwners(owners);
    return owners;
}

void FileCache::PurgeContext(const ORX::ConstString& inContextKey)
{
    KEL_REQUIRE(!inContextKey.empty());
    const ORX::CriticalSectionLock backendLock(GetBackendLock()), lock(mLock);
    for (const UTF16String& location : CopyPaths(mContextFiles)) PurgeFile(location, inContextKey);
}

void FileCache::ReleaseClaim(const ORX::ConstString& inContextKey, const UTF16String& inFilePath)
{
    const ORX::CriticalSectionLock backendLock(GetBackendLock()), lock(mLock);
    const UTF16String location = GetKnownLocation(inFilePath);
    const auto isAny = [](const Node*) { return true; };
    if (inContextKey.empty() || !IsPlayedBy(location, isAny)) PurgeFile(location, inContextKey);
}

// Only what this process has made: nobody knows which projects name another file.
void FileCache::PurgeFile(const UTF16String& inLocation, const ORX::ConstString& inContextKey)
{
    const auto found = mContextFiles.find(inLocation);
    if (found == mContextFiles.end() || found->second.entries.empty()) return;
    std::vector<ContextEntry>& entries = found->second.entries;
    const auto purged = found->second.FindUntagged(inContextKey);
    const bool isFound = purged != entries.end();
    if (std::ranges::count_if(entries, &ContextEntry::HoldsFile) > (isFound && purged->HoldsFile())) {
        if (isFound) entries.erase(purged);
        return;
    }

    const bool isDeleted = found->second.isHandedOver && !mFootage.contains(inLocation);
    const auto isOutsideProjects = [](const Node* clip) { return !clip->GetRoot(); }; // as on a clipboard
    if (isDeleted && IsPlayedBy(inLocation, isOutsideProjects)) {
        if (isFound) purged->contextKey = {}; // the last such clip releases it
        return;
    }
    Owners owners;
    found->second.CollectOwners(owners);
    const ContextFile unused = std::move(mContextFiles.extract(found).mapped());
    if (isDeleted) DeleteFromDisk(unused.path, owners);
}

// The host may render it again. Then a save that names it needs it, and so does a project that has played it.
void FileCache::ForgetDeletedFile(const UTF16String& inLocation)
{
    mFootage.erase(inLocation);
    const auto found = mContextFiles.find(inLocation);
    if (found == mContextFiles.end()) return;
    found->second.isHandedOver = false;
    found->second.isDeleted = true;
    std::erase_if(found->second.entries, [](const ContextEntry& entry) { return !entry.HoldsFile(); });
    if (found->second.entries.empty()) mContextFiles.erase(found);
}

} // namespace BE
