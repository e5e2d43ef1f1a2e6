/*
 * Makes sure that a folder exists, creating missing parents from the top down, and then that it
 * can be written to; the result code tells which of these failed.
 */
#include "Core/WritableFolder.h"

#include "BE/Core/IPreferences.h"
#include "ORX/Files.h"

namespace BE {

namespace {

ORX::Result EnsureFolder(const kelcore::UTF16String& inPath)
{
    if (!ORX::PathUtils::ExistsOnDisk(inPath)) {
        const kelcore::UTF16String path = ORX::PathUtils::ToNormalizedPath(inPath);
        // The search starts before the last character, so a separator at the end does not count:
        // with / as the separator, a/b/ has the parent a/. The length test keeps size() - 2 from
        // wrapping round.
        const std::size_t separator = path.size() < 2 ? path.npos : path.rfind(ORX::PathUtils::kPathSeparator, path.size() - 2);
        if (separator == path.npos) return kResult_FolderNotCreated;
        const ORX::Result parent = EnsureFolder(path.substr(0, separator + 1));
        if (!ORX::ResultSucceeded(parent)) return parent;
        const ORX::Result created = ORX::Directory::CreateOnDisk(path, false);
        const bool isThere = ORX::ResultSucceeded(created) || created == ORX::kResult_AlreadyExists;
        if (!isThere) return kResult_FolderNotCreated;              // another thread may have been faster
    }
    // Reached for paths that were there before as well, so a plain file in the way gives
    // kResult_NotAFolder.
    return ORX::PathUtils::IsDirectory(inPath) ? ORX::kResult_Success : kResult_NotAFolder;
}

} // namespace

ORX::Result PrepareWritableFolder(const kelcore::UTF16String& inPath)
{
    if (inPath.empty()) return kResult_NotAFolder;
    const ORX::Result result = EnsureFolder(inPath);
    if (!ORX::ResultSucceeded(result)) return result;
    try {
        return ORX::Directory(inPath).IsDirectoryWriteable() ? result : kResult_FolderNotWritable;
    } catch (const ORX::eNotADirectoryPath&) {
        return kResult_NotAFolder;
    }
}

} // namespace BE
