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

struct ScratchDisk {
    ScratchDiskFolderType type;
    Key firstFolder;
    std::string_view subfolder; // "@0" stands for the name of the application
    std::u16string_view ending; // of the project's folder in there; empty: that of its file
};

constexpr ScratchDisk kScratchDisks[] = {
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
    if (inProjectPath.empty()) return ORX::DirectoryRegistry::FindDirectory("velmora.base.intermediate.path");
    return AddTrailingSlash(IsDirectory(inProjectPath) ? inProjectPath : GetFullDirectoryPart(inProjectPath));
}

UTF16String GetFirstFolder(Key inKey, const UTF16String& inBaseFolder)
{
    UTF16String folder = ReadPreference(inKey, UTF16String());
    if (folder == kPrefsScratchDisksFolderMyDocuments) folder = ORX::DirectoryRegistry::FindDirectory("userdocuments");
    if (folder.empty() || folder == kPrefsScratchDisksFolderSameAsProject) return inBaseFolder;
    return AddTrailingSlash(folder);
}

UTF16String GetProjectFolderName(const ScratchDisk& inDisk, const UTF16String& inProjectPath)
{
    UTF16String name =
        inProjectPath.empty() ? Localized("$$$/Velmora/Backend/Preferences=Temporary") : GetFilePart(inProjectPath);
    if (!inDisk.ending.empty()) return name.append(inDisk.ending);
    return name.append(KTR::GetApplicationType() == 4 ? u".ktel" : u".ktproj");
}

const ScratchDisk* FindScratchDisk(ScratchDiskFolderType inType)
{
    return std::ranges::find(kScratchDisks, inType, &ScratchDisk::type);
}

// Captured files lie in the folder itself.
std::vector<UTF16String> GetSubfolders(const ScratchDisk& inDisk, const UTF16String& inProjectPath)
{
    if (inDisk.subfolder.empty()) return {};
    return {kelcore::utility::ReplaceInString(Localized(inDisk.subfolder), u"@0", KTR::GetApplicationName()),
            GetProjectFolderName(inDisk, inProjectPath)};
}

} // namespace

ORX::Result PrepareScratchDiskFolder(ScratchDiskFolderType inType, const UTF16String& inProjectPath,
                                     UTF16String& outFolder, UTF16String& outSubfolder)
{
    const ScratchDisk* const disk = FindScratchDisk(inType);
    KEL_REQUIRE_AS(disk != std::end(kScratchDisks), "inScratchDiskFolderType == kScratchDiskFolder_CaptureVideo || "
                                                    "inScratchDiskFolderType == kScratchDiskFolder_CaptureAudio || "
                                                    "inScratchDiskFolderType == kScratchDiskFolder_PreviewVideo || "
                                                    "inScratchDiskFolderType == kScratchDiskFolder_PreviewAudio || "
                                                    "inScratchDiskFolderType == kScratchDiskFolder_Proxy || "
                                                    "inScratchDiskFolderType == kScratchDiskFolder_DVDEncoding || "
                                                    "inScratchDiskFolderType == kScratchDiskFolder_TransferMedia");

    const UTF16String baseFolder = GetBaseFolder(inProjectPath);
    if (baseFolder.empty()) return kResult_FolderNotCreated;
    UTF16String folder = ToNormalizedPath(GetFirstFolder(disk->firstFolder, baseFolder)), subfolder;
    ORX::Result result = PrepareWritableFolder(folder);
    for (const UTF16String& name : GetSubfolders(*disk, inProjectPath)) {
        if (!ORX::ResultSucceeded(result)) break;
        subfolder = ToNormalizedPath(AddTrailingSlash(subfolder + name));
        result = PrepareWritableFolder(folder + subfolder);
    }
    if (!ORX::ResultSucceeded(result)) return result;

    outFolder = std::move(folder);
    outSubfolder = std::move(subfolder);
    return result;
}

std::vector<UTF16String> FindPreviewsBeside(const UTF16String& inProjectPath)
{
    UTF16String folder = GetFullDirectoryPart(inProjectPath);
    if (folder.empty()) return {}; // it has never been saved
    for (const UTF16String& name : GetSubfolders(*FindScratchDisk(kScratchDiskFolder_PreviewVideo), inProjectPath))
        folder = AddTrailingSlash(folder + name);
    return IsDirectory(folder) ? ORX::Directory(folder).GetContainedFilePaths() : std::vector<UTF16String>();
}

bool LiesAmong(ScratchDiskFolderType inType, const UTF16String& inPath)
{
    UTF16String folder = GetFullDirectoryPart(inPath);
    if (!folder.empty()) folder.pop_back(); // the separator
    return GetExtensionPart(folder) == FindScratchDisk(inType)->ending;
}

} // namespace BE
