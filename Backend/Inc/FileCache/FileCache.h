#pragma once
#include <map>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "BE/FileCache/IFileCache.h"
#include "ORX/Sharing.h"

namespace BE {

// Owners are asked to release and to refresh without the lock. While a file is deleted the lock is held, so that nobody
// takes the file up half-way; its owners may call back on the same thread. What they tell needs the backend lock, under
// which edits register files, so that one is taken first.
class FileCache final : public IFileCache {
    ORX_OBJECT(FileCache, IFileCache, FileCache)
    ORX_INTERFACE_ID(FileCache, "8baf41c1-9561-4a23-bcbe-5e5e8fbcdf86")
    static ORX::InterfaceRef<FileCache> Get(); // the backend's

    void RegisterFile(const UTF16String& inFilePath, const UTF16String& inFileKey, UTF16String& outFileKey) override;
    void AddFileOwner(const UTF16String& inFilePath, const ORX::ORXUnknownRef& inFileOwner) override;
    void ReleaseFile(const UTF16String& inFilePath) override;
    void ReleaseAllFiles() override;
    void RefreshFile(const UTF16String& inFilePath, bool& ioHasFailed) override;
    void RefreshFiles(std::vector<UTF16String>& ioFailedPaths) override;
    ORX::Result DeleteFile(const UTF16String& inFilePath) override;
    ORX::Result DeleteFileWithKey(const UTF16String& inFileKey) override;
    ORX::Result DeleteFileWithKey(const UTF16String& inFileKey, const UTF16String& inFilePath) override;
    UTF16String GetFileKey(const UTF16String& inFilePath) override;
    void ClearRegisteredFiles() override;

    void AddContextFile(const ORX::ConstString& inContextKey, const UTF16String& inFilePath,
                        const ORX::ORXUnknownRef& inOwner) override;
    ORX::UInt32 CreateTag() override;
    void TagFile(const ORX::ConstString& inContextKey, const UTF16String& inFilePath, ORX::UInt32 inTag) override;
    void CommitTag(const ORX::ConstString& inContextKey, ORX::UInt32 inTag) override;
    void RevertTag(const ORX::ConstString& inContextKey, ORX::UInt32 inTag) override;
    void PurgeContext(const ORX::ConstString& inContextKey) override;

    IFileCacheRef GetSelf() override { return this; }

    // The next project with their footage brings keys of its own, by which it knows its previews.
    void ForgetFilesOfClosedProjects();

    static UTF16String GetLocation(const UTF16String& inFilePath); // the same for all spellings of a path
    bool IsSameFile(const UTF16String& inFilePath, const UTF16String& inOtherPath);

    // The engine deletes previews and proxies, and nothing else. It knows them by this: the host has handed the file
    // over in this process, or it lies in a folder for them. A path that was only read from a project may be any.
    void NoteHandedOver(const UTF16String& inFilePath); // too late for one that a project has named before
    // A clip of a project has it as its source. From then on it is the user's, wherever it comes from.
    void NoteFootage(const UTF16String& inFilePath);

    // A project plays a preview or a proxy, wherever it has it from. Its context lets go of all when it is purged.
    void ClaimFile(const ORX::ConstString& inContextKey, const UTF16String& inFilePath, const IFileOwnerRef& inOwner);
    std::vector<IFileOwnerRef> GetContextOwners(const ORX::ConstString& inContextKey);
    // Before that, when no clip plays it any more. Without a context: when the last clip outside all projects has gone.
    void ReleaseClaim(const ORX::ConstString& inContextKey, const UTF16String& inFilePath);
    // A host files under the path of a project what it adds by itself. Several may be open at one path, and new ones
    // share a name, so only the last of them purges that context; a project that moves takes it along.
    void MoveProject(const UTF16String& inOldPath, const UTF16String& inNewPath); // empty: opened or closed
    std::size_t CountProjects(const UTF16String& inPath);
    ORX::ConstString FindClaimant(const UTF16String& inFilePath); // an open project; empty for none
    // What a project that was just read plays is what its file names.
    void TagClaimedFiles(const ORX::ConstString& inContextKey, const ORX::ConstString& inSavedKey);
    void CancelTag(const ORX::ConstString& inContextKey, ORX::UInt32 inTag); // nothing was saved

    // For the user, also when it is played. Success for a file that is none of the engine's, which stays.
    ORX::Result DeleteOwnFile(const UTF16String& inFilePath, const IFileOwnerRef& inOwner);

private:
    static constexpr ORX::UInt32 kNoTag = 0;

    struct FileEntry {
        UTF16String key;
        bool hadOwner = false;
        std::vector<ORX::WeakReference> owners;
    };
    using Owners = std::vector<IFileOwnerRef>;

    struct ContextEntry {
        ORX::ConstString contextKey;
        ORX::WeakReference owner;
        ORX::UInt32 tag = kNoTag, previousTag = kNoTag;
        bool isOfSave = false; // came with a tag, and means nothing without one

        bool IsClaim() const { return !isOfSave && !contextKey.empty(); }
        bool HoldsFile() const { return tag != kNoTag || IsClaim(); }
    };
    struct ContextFile {
        explicit ContextFile(const UTF16String& inPath) : path(inPath) {}
        ContextEntry* FindEntry(const ORX::ConstString& inContextKey); // the first
        std::vector<ContextEntry>::iterator FindUntagged(const ORX::ConstString& inContextKey);
        const ContextEntry* FindClaim() const; // the first of an open project
        void CollectOwners(Owners& ioOwners) const;
        void Tag(const ORX::ConstString& inContextKey, ORX::UInt32 inTag);

        UTF16String path; // as it was spelt by the host, or else first
        bool isHandedOver = false;
        bool isDeleted = false; // so the next one of that name is new to all who have claimed it
        std::vector<ContextEntry> entries;
    };

    // All that follows is called under the lock.
    const UTF16String& GetKnownLocation(const UTF16String& inFilePath);
    FileEntry& GetFileEntry(const UTF16String& inFilePath, const UTF16String& inFileKey);
    Owners GetOwners(const UTF16String& inFilePath);
    Owners GetOwnersOfAllKinds(const UTF16String& inFilePath);
    ORX::Result DeleteFileFor(const IFileOwnerRef& inOwner, const UTF16String& inFilePath);
    ORX::Result DeleteFromDisk(const UTF16String& inFilePath, const Owners& inOwners);

    ContextFile& GetContextFile(const UTF16String& inFilePath);
    bool IsOwnFile(const UTF16String& inFilePath);
    template <class Predicate>
    bool IsPlayedBy(const UTF16String& inLocation, Predicate inIsMeant); // a clip
    template <class Change>
    void ForEachTagged(const ORX::ConstString& inContextKey, ORX::UInt32 inTag, Change inChange);
    void PurgeFile(const UTF16String& inLocation, const ORX::ConstString& inContextKey);
    void ForgetDeletedFile(const UTF16String& inLocation);

    // A copy, because owners register files while they are called.
    template <class Registry> std::vector<UTF16String> CopyPaths(const Registry& inRegistry)
    {
        const ORX::CriticalSectionLock lock(mLock);
        std::vector<UTF16String> paths;
        paths.reserve(inRegistry.size());
        for (const auto& [path, entry] : inRegistry) paths.push_back(path);
        return paths;
    }

    ORX::CriticalSection mLock;
    std::map<UTF16String, FileEntry> mFiles;
    std::map<UTF16String, std::set<UTF16String>> mOtherSpellings; // of those files, by location
    std::map<UTF16String, ContextFile> mContextFiles;             // by location
    std::unordered_set<UTF16String> mFootage;                     // locations
    std::unordered_map<UTF16String, UTF16String> mLocations;      // by all spellings that were asked for
    std::map<UTF16String, std::size_t> mProjectCounts;            // by path
    ORX::UInt32 mNextTag = 1;
};
using FileCacheRef = ORX::InterfaceRef<FileCache>;

} // namespace BE
