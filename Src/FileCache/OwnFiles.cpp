// The files that the engine may delete: who holds them, and when they go.
#include <algorithm>
#include <filesystem>

#include "BE/Core/BackendLock.h"
#include "BE/Media/IMedia.h"
#include "Core/ScratchDisks.h"
#include "FileCache/FileCache.h"
#include "ORX/Files.h"
#include "kelcore/Text.h"

namespace BE {

using kelcore::UTF16String;

// The same for all spellings of a path. The file need not exist yet.
UTF16String FileCache::GetLocation(const UTF16String& inFilePath)
{
    std::error_code error;
    const auto path = std::filesystem::absolute(ORX::NativePath(inFilePath), error);
    const auto location = error ? path : std::filesystem::weakly_canonical(path, error);
    return error ? inFilePath : kelcore::utility::UTF8to16(location.string());
}

// Deciding

FileCache::Owners FileCache::GetOtherOwners(const UTF16String& inLocation, const IFileOwnerRef& inOwner)
{
    Owners owners = GetOwners(inLocation);
    if (const auto others = mOtherSpellings.find(inLocation); others != mOtherSpellings.end())
        for (const UTF16String& path : others->second) std::ranges::copy(GetOwners(path), std::back_inserter(owners));
    std::erase(owners, inOwner);
    return owners;
}

// It may lie among the previews: the user is free to import one.
bool FileCache::IsFootage(const UTF16String& inLocation, const IFileOwnerRef& inPreview)
{
    return std::ranges::any_of(GetOtherOwners(inLocation, inPreview), [](const IFileOwnerRef& owner) {
        const Deprecated::IMediaRef media(owner);
        return media && !media->IsProxy() && !media->IsLoadedAsPreview();
    });
}

bool FileCache::IsOwnFile(const UTF16String& inLocation, const IFileOwnerRef& inPreview)
{
    const auto file = mContextFiles.find(inLocation);
    const bool isHandedOver = file != mContextFiles.end() && file->second.isHandedOver;
    return (isHandedOver || LiesAmongPreviewsOrProxies(inLocation)) && !IsFootage(inLocation, inPreview);
}

ORX::Result FileCache::DeleteOwnFile(const UTF16String& inFilePath, const IFileOwnerRef& inOwner)
{
    const ORX::CriticalSectionLock backendLock(GetBackendLock()), lock(mLock);
    return IsOwnFile(GetLocation(inFilePath), inOwner) ? DeleteFileFor(inOwner, inFilePath) : ORX::kResult_Success;
}

// A project's hold on files

// Every clip of a film may play a proxy, and the system is not to be asked for each.
FileCache::ContextFile& FileCache::GetContextFile(const UTF16String& inFilePath, bool inIsHandedOver)
{
    UTF16String& location = mLocations[inFilePath];
    if (location.empty()) location = GetLocation(inFilePath);
    return mContextFiles.try_emplace(location, inFilePath, inIsHandedOver).first->second;
}

void FileCache::NoteHandedOver(const UTF16String& inFilePath)
{
    if (inFilePath.empty()) return;
    const ORX::CriticalSectionLock lock(mLock);
    GetContextFile(inFilePath, true);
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
    GetContextFile(inFilePath, true).entries.push_back(std::move(entry));
}

void FileCache::ClaimFile(const ORX::ConstString& inContextKey, const UTF16String& inFilePath,
                          const IFileOwnerRef& inOwner)
{
    if (inFilePath.empty()) return;
    const ORX::IWeakReferenceCapableRef owner(inOwner);
    const ORX::CriticalSectionLock lock(mLock);
    ContextFile& file = GetContextFile(inFilePath, false);
    if (!inContextKey.empty() && !file.FindEntry(inContextKey))
        file.entries.push_back({inContextKey, owner ? owner->GetWeakReference() : nullptr});
}

ORX::ConstString FileCache::FindClaimant(const UTF16String& inFilePath)
{
    const ORX::CriticalSectionLock lock(mLock);
    const auto file = mContextFiles.find(GetLocation(inFilePath));
    if (file == mContextFiles.end()) return {};
    const auto claim = std::ranges::find(file->second.entries, false, &ContextEntry::isOfSave);
    return claim == file->second.entries.end() ? ORX::ConstString() : claim->contextKey;
}

FileCache::ContextEntry* FileCache::ContextFile::FindEntry(const ORX::ConstString& inContextKey)
{
    const auto entry = std::ranges::find(entries, inContextKey, &ContextEntry::contextKey);
    return entry == entries.end() ? nullptr : &*entry;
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
    const auto file = mContextFiles.find(GetLocation(inFilePath));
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

// A file that had no tag keeps the new one: nobody knows how far the save came.
void FileCache::RevertTag(const ORX::ConstString& inContextKey, ORX::UInt32 inTag)
{
    KEL_REQUIRE(!inContextKey.empty());
    KEL_REQUIRE(inTag > 0);
    const ORX::CriticalSectionLock lock(mLock);
    for (auto& [location, file] : mContextFiles) {
        const auto entry = std::ranges::find_if(file.entries, [&](const ContextEntry& each) {
            return each.tag == inTag && each.contextKey == inContextKey;
        });
        if (entry != file.entries.end() && entry->previousTag != kNoTag)
            entry->tag = std::exchange(entry->previousTag, kNoTag);
    }
}

// Letting go

void FileCache::PurgeContext(const ORX::ConstString& inContextKey)
{
    KEL_REQUIRE(!inContextKey.empty());
    const ORX::CriticalSectionLock backendLock(GetBackendLock()), lock(mLock);
    for (const UTF16String& location : CopyPaths(mContextFiles)) PurgeFile(location, inContextKey);
}

void FileCache::ReleaseClaim(const ORX::ConstString& inContextKey, const UTF16String& inFilePath,
                             const IFileOwnerRef& inLastOwner)
{
    const UTF16String location = GetLocation(inFilePath);
    const ORX::CriticalSectionLock backendLock(GetBackendLock()), lock(mLock);
    if (GetOtherOwners(location, inLastOwner).empty()) PurgeFile(location, inContextKey);
}

// Only what this process has made: nobody knows which projects name another file.
void FileCache::PurgeFile(const UTF16String& inLocation, const ORX::ConstString& inContextKey)
{
    const auto found = mContextFiles.find(inLocation);
    if (found == mContextFiles.end() || found->second.entries.empty()) return;
    Owners owners;
    found->second.CollectOwners(owners);

    std::vector<ContextEntry>& entries = found->second.entries;
    const auto entry = std::ranges::find_if(
        entries, [&](const ContextEntry& each) { return each.tag == kNoTag && each.contextKey == inContextKey; });
    if (entry != entries.end()) entries.erase(entry);
    if (std::ranges::any_of(entries, &ContextEntry::HoldsFile)) return;

    const ContextFile unused = std::move(mContextFiles.extract(found).mapped());
    if (unused.isHandedOver && !IsFootage(inLocation, nullptr)) DeleteFromDisk(unused.path, owners);
}

} // namespace BE
