#include "DVD/TemplatePaths.h"

#include <algorithm>
#include <span>

#include "BE/DVD/IDVDLayoutTree.h"
#include "ORX/Files.h"

namespace BE::TemplatePaths {

using kelcore::UTF16String;
using namespace ORX::PathUtils;

namespace {

constexpr char16_t kTemplatesFolder[] = u"DVD Templates\\";

// For standard and for wide screens: those of main menus, then those of sub-menus.
constexpr std::u16string_view kEndings[] = {u"_s_mm.zfd", u"_w_mm.zfd", u"_s_sm.zfd", u"_w_sm.zfd"};
constexpr auto kMainMenuEndings = std::span(kEndings).first<2>(), kSubMenuEndings = std::span(kEndings).last<2>();

UTF16String GetApplicationFolder() { return AddTrailingSlash(ORX::Application::Instance()->GetApplicationDirectory()); }

bool IsAbsolute(const UTF16String& inPath)
{
    return ToNormalizedPath(inPath).starts_with(kPathSeparator) || !GetDrivePart(inPath).empty();
}

bool ContainsNoCase(std::u16string_view inText, std::u16string_view inPart)
{
    const auto lower = [](char16_t c) { return c >= u'A' && c <= u'Z' ? char16_t(c - u'A' + u'a') : c; };
    return inPart.empty() || !std::ranges::search(inText, inPart, {}, lower, lower).empty();
}

// The name of the first file in the folder that is of the same kind as the old one; any file when that has no kind.
UTF16String FindTemplateFile(const UTF16String& inFolder, const UTF16String& inOldPath,
                             std::span<const std::u16string_view> inEndings)
{
    if (!ORX::Directory::IsDirectory(inFolder)) return GetFullFilePart(inOldPath); // it may be installed later
    const auto ending = std::ranges::find_if(inEndings, [&](auto each) { return ContainsNoCase(inOldPath, each); });
    for (const UTF16String& path : ORX::Directory(inFolder).GetContainedFilePaths())
        if (ending == inEndings.end() || ContainsNoCase(path, *ending)) return GetFullFilePart(path);
    return {};
}

// The oldest files hold whole paths. False, with the path as it was, when it leads to no template.
bool CutAtTemplatesFolder(UTF16String& ioPath)
{
    const std::size_t start = ioPath.find(kTemplatesFolder);
    if (start != UTF16String::npos) ioPath.erase(0, start);
    return start != UTF16String::npos;
}

UTF16String AsFolder(const UTF16String& inName) { return AddTrailingSlash(inName) == inName ? inName : inName + u'\\'; }

} // namespace

UTF16String ToStored(const UTF16String& inPath)
{
    const UTF16String folder = GetApplicationFolder();
    if (!ToNormalizedPath(inPath).starts_with(ToNormalizedPath(folder))) return inPath;
    const UTF16String rest = inPath.substr(folder.size());
    return IsAbsolute(rest) ? inPath : rest;
}

UTF16String FromStored(const UTF16String& inStoredPath)
{
    return IsAbsolute(inStoredPath) ? inStoredPath : GetApplicationFolder() + inStoredPath;
}

void FindOldTemplate(DVDTemplateInfo& ioInfo, ORX::UInt32 inTreeVersion)
{
    if (inTreeVersion < 2)
        for (UTF16String* path : {&ioInfo.mainMenuPath, &ioInfo.subMenuPath}) CutAtTemplatesFolder(*path);

    const UTF16String stored = kTemplatesFolder + AsFolder(ioInfo.themeName) + AsFolder(ioInfo.templateName);
    const UTF16String folder = FromStored(stored);
    ioInfo.directoryPath = folder;
    ioInfo.mainMenuPath = folder + FindTemplateFile(folder, ioInfo.mainMenuPath, kMainMenuEndings);
    ioInfo.subMenuPath = folder + FindTemplateFile(folder, ioInfo.subMenuPath, kSubMenuEndings);
    for (UTF16String* path : {&ioInfo.mainMenuBGPath, &ioInfo.subMenuBGPath})
        if (!path->empty()) *path = stored + GetFullFilePart(*path);
}

// First\Second\Theme\Template\old_s_mm.zfd  ->  DVD Templates\Theme\Template\new_s_mm.zfd
UTF16String FindOldMenuDocument(const UTF16String& inStoredPath, ORX::UInt32 inMenuVersion)
{
    UTF16String path = inStoredPath;
    if (inMenuVersion < 3 && !CutAtTemplatesFolder(path)) return inStoredPath;
    const std::size_t first = path.find(u'\\');
    const std::size_t second = first == UTF16String::npos ? first : path.find(u'\\', first + 1);
    if (second == UTF16String::npos) return inStoredPath;

    path.replace(0, second + 1, kTemplatesFolder);
    const UTF16String folder = GetFullDirectoryPart(FromStored(path));
    return folder + FindTemplateFile(folder, path, kEndings);
}

} // namespace BE::TemplatePaths
