#include <algorithm>
#include <filesystem>
#include <sys/stat.h>

#include "ORX/Files.h"
#include "kelcore/Text.h"

namespace ORX {

using kelcore::UTF16String;

namespace {

constexpr std::u16string_view kSeparators = u"/\\";

// The length of "C:" at the start, or 0.
std::size_t DriveLength(const UTF16String& inPath)
{
    const auto isLetter = [](char16_t c) { return (c | 32) >= u'a' && (c | 32) <= u'z'; };
    return inPath.size() >= 2 && isLetter(inPath[0]) && inPath[1] == u':' ? 2 : 0;
}

std::size_t FileStart(const UTF16String& inPath)
{
    const std::size_t separator = inPath.find_last_of(kSeparators);
    return separator == UTF16String::npos ? DriveLength(inPath) : separator + 1;
}

} // namespace

std::string NativePath(const UTF16String& inPath)
{
    // A zero would cut the path short and name another file; the empty path names none.
    if (inPath.find(u'\0') != UTF16String::npos) return {};
    std::string path = kelcore::utility::UTF16to8(inPath);
    std::ranges::replace(path, '\\', '/');
    return path;
}

UTF16String PathUtils::AddTrailingSlash(UTF16String inPath)
{
    if (!inPath.empty() && kSeparators.find(inPath.back()) == std::u16string_view::npos) inPath += kPathSeparator;
    return inPath;
}

UTF16String PathUtils::GetDrivePart(const UTF16String& inPath) { return inPath.substr(0, DriveLength(inPath)); }

UTF16String PathUtils::GetDirectoryPart(const UTF16String& inPath)
{
    const std::size_t drive = DriveLength(inPath);
    return inPath.substr(drive, FileStart(inPath) - drive);
}

UTF16String PathUtils::GetFilePart(const UTF16String& inPath) { return inPath.substr(FileStart(inPath)); }

UTF16String PathUtils::GetFullDirectoryPart(const UTF16String& inPath) { return inPath.substr(0, FileStart(inPath)); }

UTF16String PathUtils::GetFullFilePart(const UTF16String& inPath) { return GetFilePart(inPath); }

UTF16String PathUtils::GetExtensionPart(const UTF16String& inPath)
{
    const std::size_t point = inPath.rfind(u'.');
    // A point at the start of the name marks a hidden file.
    return point == UTF16String::npos || point <= FileStart(inPath) ? UTF16String() : inPath.substr(point);
}

UTF16String PathUtils::ToNormalizedPath(UTF16String inPath)
{
    std::ranges::replace(inPath, u'\\', kPathSeparator);
    return inPath;
}

bool PathUtils::IsNormalizedPath(const UTF16String&) { return false; }

bool PathUtils::IsValidPath(const UTF16String& inPath)
{
    return !inPath.empty() && inPath.find(u'\0') == UTF16String::npos;
}

bool PathUtils::ExistsOnDisk(const UTF16String& inPath)
{
    struct stat info;
    return stat(NativePath(inPath).c_str(), &info) == 0;
}

bool PathUtils::IsDirectory(const UTF16String& inPath)
{
    struct stat info;
    return stat(NativePath(inPath).c_str(), &info) == 0 && S_ISDIR(info.st_mode);
}

UTF16String PathUtils::ToAbsolutePath(const UTF16String& inPath)
{
    const std::filesystem::path path = NativePath(inPath);
    if (path.empty() || path.is_absolute()) return inPath;
    std::error_code error;
    const std::filesystem::path folder = std::filesystem::current_path(error);
    return error ? inPath : AddTrailingSlash(kelcore::utility::UTF8to16(folder.string())) + inPath;
}

UTF16String PathUtils::MakeUniqueFilename(const UTF16String& inPath)
{
    if (!ExistsOnDisk(inPath)) return inPath;
    const UTF16String extension = GetExtensionPart(inPath);
    const UTF16String start = inPath.substr(0, inPath.size() - extension.size()) + u'_';
    for (UInt32 number = 1;; ++number) {
        UTF16String path = start + kelcore::utility::NumberToString(number) + extension;
        if (!ExistsOnDisk(path)) return path;
    }
}

bool PathUtils::ArePathsRelative(const UTF16String& inFrom, const UTF16String& inTo, UTF16String& outFolder)
{
    using kelcore::utility::FoldCase;
    const std::filesystem::path from = NativePath(GetDirectoryPart(inFrom)), to = NativePath(GetDirectoryPart(inTo));
    if (!from.is_absolute() || !to.is_absolute() || FoldCase(GetDrivePart(inFrom)) != FoldCase(GetDrivePart(inTo)))
        return false;
    std::string folder = to.lexically_normal().lexically_relative(from.lexically_normal()).string();
    if (folder.ends_with('/')) folder.pop_back();
    outFolder = folder == "." ? UTF16String() : kelcore::utility::UTF8to16(folder);
    return true;
}

} // namespace ORX
