#pragma once
#include <map>

#include "BE/FileCache/IFileCache.h"
#include "ORX/Sharing.h"

namespace BE {

// Owners are asked to release and to refresh without the lock. While a file is deleted the lock is held, so that nobody
// takes the file up half-way; its owners may call back on the same thread. What they tell needs the backend lock, under
// which edits register files, so that one is taken first.
class FileCache final : public IFileCache {
    ORX_OBJECT(FileCache, IFileCache, FileCache)
    ORX_INTERFACE_ID(FileCache, "8baf41c1-9561-4a23-bcbe-5e5e8fbcdf86")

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

private:
    static constexpr ORX::UInt32 kNoTag = 0;

    struct FileEntry {
        UTF16String key;
        std::vector<ORX::WeakReference> owners;
    };
    struct ContextEntry {
        ORX::ConstString contextKey;
        ORX::WeakReference owner;
        ORX::UInt32 tag = kNoTag, previousTag = kNoTag;
    };
    using Owners = std::vector<IFileOwnerRef>;

    FileEntry& GetFileEntry(const UTF16String& inFilePath, const UTF16String& inFileKey); // under the lock
    Owners GetOwners(const UTF16String& inFilePath);
    Owners GetOwnersOfAllKinds(const UTF16String& inFilePath);
    void PurgeFile(const ORX::ConstString& inContextKey, const UTF16String& inFilePath); // under the lock

    ORX::CriticalSection mLock;
    std::map<UTF16String, FileEntry> mFiles;
    std::map<UTF16String, std::vector<ContextEntry>> mContextFiles; // no list is empty
    ORX::UInt32 mNextTag = 1;
};

} // namespace BE
