/*
 * Works out where scratch files of each kind belong and makes those folders. A table row supplies
 * the preference that names the first folder, the subfolder below it and the ending of the
 * project's own folder. PrepareScratchDiskFolder starts from a base folder derived from the
 * project path, lets the preference override it, then makes one level after another.
 * FindPreviewsBeside and LiesAmong use the same table to recognize existing folders, so a changed
 * name or ending affects them too.
 */
#include "Core/ScratchDisks.h"

#include <algorithm>

#include "Core/PreferenceAccess.h"
#include "Core/Preferences/WritableFolder.h"
#include "KTR/Application.h"
#include "ORX/Files.h"
#include "kelcore/Localizer.h"

namespace BE {

namespace {

using namespace ORX::PathUtils;

struct FolderKind {
    ScratchDiskFolderType type;
    // The preference may hold a path or one of two special words, which GetFirstFolder resolves.
    Key firstFolder;
    std::string_view subfolder; // "@0" stands for the name of the application
    std::u16string_view ending; // of the project's folder in there; empty: that of its file
};

// Rows are found by type, so their order is free, but a kind without a row is refused by
// PrepareScratchDiskFolder. Video and audio previews have equal names and share a folder when
// their preferences point to the same place.
constexpr FolderKind kFolderKinds[] = {
    {kScratchDiskFolder_CaptureVideo, kPrefsScratchDisksFirstVideoCaptureFolder, "", u""},
    {kScratchDiskFolder_CaptureAudio, kPrefsScratchDisksFirstAudioCaptureFolder, "", u""},
    {kScratchDiskFolder_PreviewVideo, kPrefsScratchDisksFirstVideoPreviewFolder, "Vorlak @0 Preview Files", u".KTV"},
    {kScratchDiskFolder_PreviewAudio, kPrefsScratchDisksFirstAudioPreviewFolder, "Vorlak @0 Preview Files", u".KTV"},
    {kScratchDiskFolder_Proxy, kPrefsScratchDisksFirstProxyFolder, "Proxy Files", u".KTX"},
    {kScratchDiskFolder_DVDEncoding, kPrefsScratchDisksFirstDVDEncodingFolder, "Encoded Files", u""},
    {kScratchDiskFolder_TransferMedia, kPrefsScratchDisksTransferMediaFolder,
     "$$$/Velmora/Backend/Preferences/Transfer=Transfer", u""},
};

UTF16String Localized(std::string_view inText) { return kelcore::config::Localizer::Get().GetText(inText); }

UTF16String GetBaseFolder(const UTF16String& inProjectPath)
{
    // A project without a path gets the folder for intermediate files. Otherwise the path may name
    // the project's file or a folder, and a folder is used as it is.
    if (inProjectPath.empty()) return ORX::DirectoryRegistry::FindDirectory("velmora.base.intermediate.path");
    return AddTrailingSlash(IsDirectory(inProjectPath) ? inProjectPath : GetFullDirectoryPart(inProjectPath));
}

UTF16String GetFirstFolder(Key inKey, const UTF16String& inBaseFolder)
{
    UTF16String folder = ReadPreference(inKey, UTF16String());
    // Resolved before the test for empty text, so that a documents folder that cannot be found
    // falls back to the base folder.
    if (folder == kPrefsScratchDisksFolderMyDocuments) folder = ORX::DirectoryRegistry::FindDirectory("userdocuments");
    if (folder.empty() || folder == kPrefsScratchDisksFolderSameAsProject) return inBaseFolder;
    return AddTrailingSlash(folder);
}

// Adds an ending to the file part of the project, or to the localized word for a temporary one
// when there is no path. With the file part Film, the preview kinds give Film.KTV and the proxy
// kind gives Film.KTX.
UTF16String GetProjectFolderName(const FolderKind& inKind, const UTF16String& inProjectPath)
{
    UTF16String name =
        inProjectPath.empty() ? Localized("$$$/Velmora/Backend/Preferences=Temporary") : GetFilePart(inProjectPath);
    if (!inKind.ending.empty()) return name.append(inKind.ending);
    return name.append(KTR::GetApplicationType() == 4 ? u".ktel" : u".ktproj");
}

// An unknown type yields the end of the table, not null. Compare with std::end before use unless
// the type is sure to have a row.
const FolderKind* FindFolderKind(ScratchDiskFolderType inType)
{
    return std::ranges::find(kFolderKinds, inType, &FolderKind::type);
}

// Captured files lie in the folder itself.
std::vector<UTF16String> GetSubfolders(const FolderKind& inKind, const UTF16String& inProjectPath)
{
    if (inKind.subfolder.empty()) return {};
    // The outer folder comes first and the project's folder second; callers append the names in
    // this order.
    return {kelcore::utility::ReplaceInString(Localized(inKind.subfolder), u"@0", KTR::GetApplicationName()),
            GetProjectFolderName(inKind, inProjectPath)};
}

} // namespace

// Both outputs are assigned only after every level has been made and found writable, so a failure
// leaves the caller's strings alone.
ORX::Result PrepareScratchDiskFolder(ScratchDiskFolderType inType, const UTF16String& inProjectPath,
                                     UTF16String& outFolder, UTF16String& outSubfolder)
{
    const FolderKind* const kind = FindFolderKind(inType);
    KEL_REQUIRE_AS(kind != std::end(kFolderKinds), "inScratchDiskFolderType == kScratchDiskFolder_CaptureVideo || "
                                                   "inScratchDiskFolderType == kScratchDiskFolder_CaptureAudio || "
                                                   "inScratchDiskFolderType == kScratchDiskFolder_PreviewVideo || "
                                                   "inScratchDiskFolderType == kScratchDiskFolder_PreviewAudio || "
                                                   "inScratchDiskFolderType == kScratchDiskFolder_Proxy || "
                                                   "inScratchDiskFolderType == kScratchDiskFolder_DVDEncoding || "
                                                   "inScratchDiskFolderType == kScratchDiskFolder_TransferMedia");

    const UTF16String baseFolder = GetBaseFolder(inProjectPath);
    if (baseFolder.empty()) return kResult_FolderNotCreated;
    UTF16String folder = ToNormalizedPath(GetFirstFolder(kind->firstFolder, baseFolder)), subfolder;
    ORX::Result result = PrepareWritableFolder(folder);
    for (const UTF16String& name : GetSubfolders(*kind, inProjectPath)) {
        // The first turn tests the result for the main folder, later turns that of the level
        // above, so nothing is made below a folder that failed.
        if (!ORX::ResultSucceeded(result)) break;
        // Grows by one level each turn: from empty to the outer folder, then to the outer folder
        // with the project's folder in it.
        subfolder = ToNormalizedPath(AddTrailingSlash(subfolder + name));
        result = PrepareWritableFolder(folder + subfolder);
    }
    if (!ORX::ResultSucceeded(result)) return result;

    outFolder = std::move(folder);
    outSubfolder = std::move(subfolder);
    return result;
}

// Looks only next to the project file: the scratch disk preference is not consulted and no folder
// is made. The video row serves for audio previews as well, since both use the same names.
std::vector<UTF16String> FindPreviewsBeside(const UTF16String& inProjectPath)
{
    UTF16String folder = GetFullDirectoryPart(inProjectPath);
    if (folder.empty()) return {}; // it has never been saved
    for (const UTF16String& name : GetSubfolders(*FindFolderKind(kScratchDiskFolder_PreviewVideo), inProjectPath))
        folder = AddTrailingSlash(folder + name);
    return IsDirectory(folder) ? ORX::Directory(folder).GetContainedFilePaths() : std::vector<UTF16String>();
}

// Judges by the ending of the folder that directly holds the file: one in Film.KTV lies among the
// previews, one a level deeper does not. The type must have a row in kFolderKinds.
bool LiesAmong(ScratchDiskFolderType inType, const UTF16String& inPath)
{
    UTF16String folder = GetFullDirectoryPart(inPath);
    // With the separator at its end the path would have no last name whose extension could be
    // read.
    if (!folder.empty()) folder.pop_back(); // the separator
    return GetExtensionPart(folder) == FindFolderKind(inType)->ending;
}

} // namespace BE
