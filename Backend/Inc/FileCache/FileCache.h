#pragma once
#include <map>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "BE/FileCache/IFileCache.h"
#include "ORX/Files.h"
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

    // The engine deletes what was made for it since it started, and only when nobody needs that any more. Whatever was
    // on the disk before is the user's, whoever names it.
    void NoteMade(const UTF16String& inFilePath);    // by the host, as a preview or as conformed sound
    void NoteProxy(const UTF16String& inFilePath);   // by the host, or the user attaches what he has
    void NoteFootage(const UTF16String& inFilePath); // of a clip: the user's from now on, wherever it comes from

    // Needed by an open project, which plays it, until its context is purged. What is rendered outside all projects, as
    // for a copy of a sequence, has an empty one, and goes with the engine ...
    void ClaimFile(const ORX::ConstString& inContextKey, const UTF16String& inFilePath, const IFileOwnerRef& inOwner);
    void PurgeAllContexts();
    std::vector<IFileOwnerRef> GetContextOwners(const ORX::ConstString& inContextKey);
    using ContextKeys = std::vector<ORX::ConstString>;                                            // of one project
    ORX::ConstString FindOtherClaimant(const UTF16String& inFilePath, const ContextKeys& inKeys); // empty for none
    // ... by the saves that name it ...
    void NoteNamed(const ORX::ConstString& inContextKey, const UTF16String& inFilePath); // while that one is read
    void TagNamedFiles(const ORX::ConstString& inContextKey, const ORX::ConstString& inSavedKey);
    using Save = std::pair<ORX::ConstString, ORX::UInt32>;                   // the file that is written, and its tag
    void NameInSave(const Save& inSave, const UTF16String& inFilePath);      // which may be lost, or never was
    void CancelTag(const ORX::ConstString& inContextKey, ORX::UInt32 inTag); // nothing was saved
    // ... and by clips outside all projects. The last of them calls this.
    void DeleteUnneeded(const UTF16String& inFilePath);

    // A host files under the path of a project what it adds by itself. Several may be open at one path, and new ones
    // share a name, so only the last of them purges that context; a project that moves takes it along.
    void MoveProject(const UTF16String& inOldPath, const UTF16String& inNewPath); // empty: opened or closed
    std::size_t CountProjects(const UTF16String& inPath);

    // The user wants a preview or a proxy deleted, also one of an earlier day, and though it is played. Fails for any
    // other file, which stays.
    ORX::Result DeleteOwnFile(const UTF16String& inFilePath, const IFileOwnerRef& inOwner);

private:
    struct FileEntry {
        UTF16String key;
        bool hadOwner = false;
        std::vector<ORX::WeakReference> owners;
    };
    using Owners = std::vector<IFileOwnerRef>;

    struct NeededFile {
        explicit NeededFile(const UTF16String& inPath) : path(inPath) {}
        void AddClaim(const ORX::ConstString& inContextKey, const ORX::ORXUnknownRef& inOwner);
        void RemoveClaim(const ORX::ConstString& inContextKey); // one, if there are several
        bool IsClaimedBy(const ORX::ConstString& inContextKey) const;
        bool IsNeeded() const { return !claims.empty() || !saves.empty(); }
        void CollectOwners(Owners& ioOwners) const;

        UTF16String path; // as it was spelt first
        std::vector<ORX::ConstString> claims;
        std::set<Save> saves;
        std::vector<ORX::WeakReference> owners;
    };

    // All that follows is called under the lock.
    const UTF16String& GetKnownLocation(const UTF16String& inFilePath);
    FileEntry& GetFileEntry(const UTF16String& inFilePath, const UTF16String& inFileKey);
    Owners GetOwners(const UTF16String& inFilePath);
    Owners GetOwnersOfAllKinds(const UTF16String& inFilePath);
    ORX::Result DeleteFileFor(const IFileOwnerRef& inOwner, const UTF16String& inFilePath);
    ORX::Result DeleteFromDisk(const UTF16String& inFilePath, const Owners& inOwners);

    bool IsNew(const UTF16String& inFilePath) const;
    bool IsOwn(const UTF16String& inLocation) const;
    bool IsPreviewOrProxy(const UTF16String& inFilePath, const IFileOwnerRef& inOwner) const;
    NeededFile& GetNeededFile(const UTF16String& inFilePath);
    bool IsPlayedOutsideProjects(const UTF16String& inLocation);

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
    const ORX::UInt64 mStartTime = ORX::File::GetCurrentTime();
    std::unordered_set<UTF16String> mMadeFiles, mUsersFiles; // locations, since the start
    std::map<UTF16String, NeededFile> mNeededFiles;          // by location
    std::unordered_map<UTF16String, UTF16String> mLocations; // by all spellings that were asked for
    std::map<UTF16String, std::size_t> mProjectCounts;       // by path
    ORX::UInt32 mNextTag = 1;
};
using FileCacheRef = ORX::InterfaceRef<FileCache>;

} // namespace BE
