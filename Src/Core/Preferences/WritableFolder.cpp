/*
 * Climbs from the wanted path to the nearest folder that exists, makes the missing ones on the way
 * back down, then tests whether the last can be written into. A failure at one level ends the
 * work.
 */
#include "Core/Preferences/WritableFolder.h"

#include "BE/Core/IPreferences.h"
#include "ORX/Files.h"

namespace BE {

namespace {

ORX::Result EnsureFolder(kelcore::UTF16String inPath)
{
    using namespace ORX::PathUtils;
    // A lone separator is kept, so the root does not turn into an empty path.
    if (inPath.size() > 1 && inPath.back() == kPathSeparator) inPath.pop_back(); // else a file would seem missing
    if (!ExistsOnDisk(inPath)) {
        const std::size_t separator = inPath.rfind(kPathSeparator);
        // Nothing is left to climb to, which also ends the recursion.
        if (separator == inPath.npos) return kResult_FolderNotCreated;
        const ORX::Result parent = EnsureFolder(inPath.substr(0, separator + 1));
        if (!ORX::ResultSucceeded(parent)) return parent;
        const ORX::Result created = ORX::Directory::CreateOnDisk(inPath, false); // another thread may be faster
        if (!ORX::ResultSucceeded(created) && created != ORX::kResult_AlreadyExists) return kResult_FolderNotCreated;
    }
    // Needed even after AlreadyExists, because a file may hold that name.
    return IsDirectory(inPath) ? ORX::kResult_Success : kResult_NotAFolder;
}

} // namespace

ORX::Result PrepareWritableFolder(const kelcore::UTF16String& inPath)
{
    if (inPath.empty()) return kResult_NotAFolder;
    const ORX::Result result = EnsureFolder(ORX::PathUtils::ToNormalizedPath(inPath));
    if (!ORX::ResultSucceeded(result)) return result;
    try {
        return ORX::Directory(inPath).IsDirectoryWriteable() ? result : kResult_FolderNotWritable;
    } catch (const ORX::eNotADirectoryPath&) {
        return kResult_NotAFolder;
    }
}

} // namespace BE
