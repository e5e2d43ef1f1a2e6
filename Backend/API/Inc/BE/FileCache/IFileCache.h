#pragma once
#include <vector>

#include "BE/FileCache/IFileOwner.h"
#include "ORX/Strings.h"

namespace BE {

// Knows who has which file open, so that a file can be let go of, read again or deleted meanwhile. Whether a clip plays
// it, IMasterClip::HasChildClipsInUse tells. It holds the owners weakly, takes paths as they are spelt, and may be
// called from any thread, but for a refresh: that changes media.
struct IFileCache : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IFileCache, "0218da3e-a8c6-4135-9230-1b9be733fe25")
    using UTF16String = kelcore::UTF16String;

    // A path keeps the first key that it got; an empty suggestion gives a new one.
    virtual void RegisterFile(const UTF16String& inFilePath, const UTF16String& inFileKey, UTF16String& outFileKey) = 0;
    virtual void AddFileOwner(const UTF16String& inFilePath, const ORX::ORXUnknownRef& inFileOwner) = 0;

    virtual void ReleaseFile(const UTF16String& inFilePath) = 0;
    virtual void ReleaseAllFiles() = 0;
    virtual void RefreshFile(const UTF16String& inFilePath, bool& ioHasFailed) = 0; // never sets it to false
    virtual void RefreshFiles(std::vector<UTF16String>& ioFailedPaths) = 0;

    // The owners let go of the file and are asked in turn to delete it; when none does, the cache deletes it.
    virtual ORX::Result DeleteFile(const UTF16String& inFilePath) = 0; // takes the backend lock

    // Keys travel with copied projects and relinked media, so several paths may have the same. The first form fails
    // then. Both do nothing when no such file is registered.
    virtual ORX::Result DeleteFileWithKey(const UTF16String& inFileKey) = 0;
    virtual ORX::Result DeleteFileWithKey(const UTF16String& inFileKey, const UTF16String& inFilePath) = 0;

    virtual UTF16String GetFileKey(const UTF16String& inFilePath) = 0; // empty for an unknown path
    virtual void ClearRegisteredFiles() = 0;                           // contexts stay

    // Files that were made for a project belong to a context, such as its path. A save creates a tag, tags the files
    // that it refers to under the path that it writes to, and commits or reverts the tag. Purging deletes the files
    // without a tag, unless they have another entry. The end of the engine purges all contexts.
    virtual void AddContextFile(const ORX::ConstString& inContextKey, const UTF16String& inFilePath,
                                const ORX::ORXUnknownRef& inOwner) = 0;
    virtual ORX::UInt32 CreateTag() = 0;
    virtual void TagFile(const ORX::ConstString& inContextKey, const UTF16String& inFilePath, ORX::UInt32 inTag) = 0;
    virtual void CommitTag(const ORX::ConstString& inContextKey, ORX::UInt32 inTag) = 0;
    virtual void RevertTag(const ORX::ConstString& inContextKey, ORX::UInt32 inTag) = 0;
    virtual void PurgeContext(const ORX::ConstString& inContextKey) = 0;

    virtual ORX::InterfaceRef<IFileCache> GetSelf() = 0;
};
using IFileCacheRef = ORX::InterfaceRef<IFileCache>;

} // namespace BE
