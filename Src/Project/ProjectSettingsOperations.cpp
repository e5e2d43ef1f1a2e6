#include <array>
#include <mutex>

#include "BE/Backend.h"
#include "BE/Core/PreferenceKeys.h"
#include "BE/Project/ProjectMessages.h"
#include "BE/Video/IVideoPreviewCache.h"
#include "ORX/Files.h"
#include "Project/Project.h"
#include "Project/Settings/CompileSettings.h"
#include "Project/Settings/ProjectSettings.h"
#include "Project/Settings/ScratchDiskSettings.h"
#include "kelcore/ProcessWide.h"

using kelcore::UTF16String;

namespace BE {

namespace {

bool IsKeptByProject(CompileSettingsType inType)
{
    return inType >= kCompileSettingsType_Movie && inType <= kCompileSettingsType_VideoPreview;
}

IProjectSettingsRef CopyOf(const IProjectSettingsRef& inSettings)
{
    const IProjectSettingsRef copy = ORX::NewInstance<ProjectSettings>();
    copy->CopyFrom(inSettings);
    return copy;
}

void SetVideoFormat(ICompileSettings& ioSettings, const IVideoCompileSettingsRef& inVideo)
{
    ioSettings.SetCompilerClassIDFourCC(inVideo->GetVideoCompilerClassIDFourCC());
    ioSettings.SetCompilerFourCC(inVideo->GetVideoFileTypeFourCC());
    ioSettings.SetVideoCompileSettings(inVideo);
}

void SetAudioFormat(ICompileSettings& ioSettings, const IAudioCompileSettingsRef& inAudio)
{
    ioSettings.SetCompilerClassIDFourCC(MakeFourCC("WAVE"));
    ioSettings.SetCompilerFourCC(MakeFourCC("WAVE"));
    ioSettings.SetAudioCompileSettings(inAudio);
}

void MakeProxySettings(ICompileSettings& outSettings, const IProjectSettings& inProjectSettings, bool inIsVideo)
{
    if (inIsVideo)
        SetVideoFormat(outSettings, inProjectSettings.GetVideoProxyCompileSettings());
    else
        SetAudioFormat(outSettings, inProjectSettings.GetAudioProxyCompileSettings());
    outSettings.SetExportVideo(inIsVideo);
    outSettings.SetExportAudio(!inIsVideo);
    outSettings.SetAddToProjectWhenFinished(false);
    outSettings.SetBeepWhenFinished(false);
    outSettings.SetExportWorkAreaOnly(false);
    outSettings.SetEmbedProjectLink(false);
}

bool DifferInFieldType(const ICompileSettingsRef& inOriginal, const ICompileSettingsRef& inNew)
{
    KEL_REQUIRE(inOriginal != NULL);
    KEL_REQUIRE(inNew != NULL);
    return inOriginal->GetVideoCompileSettings()->GetVideoFieldType() !=
           inNew->GetVideoCompileSettings()->GetVideoFieldType();
}

constexpr std::size_t kDiskCount = std::size(kScratchDisks);
using DiskFolders = std::array<UTF16String, kDiskCount>;

DiskFolders ReadPreferredDisks()
{
    DiskFolders folders;
    const IPropertiesRef preferences(GetBackend());
    preferences->BeforeRead();
    for (std::size_t i = 0; i < kDiskCount; ++i) {
        SerializeableValue<UTF16String> value{UTF16String(kScratchDisks[i].withoutPreference)};
        preferences->GetValue(kScratchDisks[i].preferenceKey, value);
        folders[i] = value.GetValue();
    }
    return folders;
}

// The preferences show the disks of the project that was opened last, and those are for no other one. What the user
// changes there is for all.
struct UsersDisks {
    std::mutex lock;
    DiskFolders shown, chosen;
    std::array<ORX::UInt64, kDiskCount> numbers{}; // of the choices, in their order
    ORX::UInt64 lastNumber = 0;

    void Notice(const DiskFolders& inFolders)
    {
        for (std::size_t i = 0; i < kDiskCount; ++i) {
            if (numbers[i] > 0 && inFolders[i] == shown[i]) continue;
            shown[i] = chosen[i] = inFolders[i];
            numbers[i] = ++lastNumber;
        }
    }
};

} // namespace

// New settings bring the preview format that follows from them. Undo brings back the one that was there, which the
// host may have set by itself.
struct Project::SetProjectSettingsAction {
    ProjectRef mProject;
    IProjectSettingsRef mSettings;

    void Commit(ITransaction& transaction) const
    {
        const IProjectSettingsRef oldSettings = mProject->CopyProjectSettings();
        const ICompileSettingsRef oldPreview = mProject->CompileSettingsFor(kCompileSettingsType_VideoPreview);
        transaction.AddUndoable([*this] { mProject->SetProjectSettings(mSettings, DerivePreviewSettings(mSettings)); },
                                [=, *this] { mProject->SetProjectSettings(oldSettings, oldPreview); });
    }
};

IActionRef Project::CreateSetProjectSettingsAction(const IProjectSettingsRef& inProjectSettings)
{
    KEL_REQUIRE(inProjectSettings != NULL);
    return CreateAction(SetProjectSettingsAction{this, inProjectSettings});
}

IProjectSettingsRef Project::CopyProjectSettings() const { return CopyOf(mProjectSettings); }

void Project::SetProjectSettings(const IProjectSettingsRef& inProjectSettings,
                                 const ICompileSettingsRef& inPreviewSettings)
{
    KEL_REQUIRE(inProjectSettings != NULL);
    ICompileSettingsRef& previewSettings = CompileSettingsFor(kCompileSettingsType_VideoPreview);
    if (DifferInFieldType(previewSettings, inPreviewSettings)) mVideoPreviews->TakeAllOffline();
    mProjectSettings = CopyOf(inProjectSettings);
    previewSettings = inPreviewSettings;
    SendMessage(ProjectSettingsChangedMessage(this));
}

ICompileSettingsRef Project::DerivePreviewSettings(const IProjectSettingsRef& inProjectSettings)
{
    const ICompileSettingsRef settings = ORX::NewInstance<CompileSettings>();
    SetVideoFormat(*settings, inProjectSettings->GetVideoCompileSettings());
    settings->SetCompilerPrefsData(inProjectSettings->GetCompilerPrefsData());
    return settings;
}

ICompileSettingsRef Project::GetCompileSettings(CompileSettingsType inType) const
{
    const ICompileSettingsRef settings = ORX::NewInstance<CompileSettings>();
    if (IsKeptByProject(inType)) settings->CopyFrom(mCompileSettings[inType - 1]);
    if (inType == kCompileSettingsType_VideoProxy || inType == kCompileSettingsType_AudioProxy)
        MakeProxySettings(*settings, *mProjectSettings, inType == kCompileSettingsType_VideoProxy);
    return settings;
}

void Project::SetCompileSettings(CompileSettingsType inType, const ICompileSettingsRef& inSettings)
{
    const bool isCustom = inType == kCompileSettingsType_Custom;
    if (!IsKeptByProject(inType) || (isCustom && mAreCustomCompileSettingsSet)) return;
    CompileSettingsFor(inType)->CopyFrom(inSettings);
    mAreCustomCompileSettingsSet |= isCustom;
}

void Project::SetScratchDisk(const ScratchDisk& inDisk, const UTF16String& inFolder)
{
    if (!inFolder.empty() && inFolder == ORX::DirectoryRegistry::FindDirectory("userdocuments"))
        std::invoke(inDisk.set, *mScratchDisks, kPrefsScratchDisksFolderMyDocuments);
    else
        std::invoke(inDisk.set, *mScratchDisks, inFolder == mPath ? kPrefsScratchDisksFolderSameAsProject : inFolder);
}

void Project::LoadScratchDiskSettings()
{
    const DiskFolders folders = ReadPreferredDisks();
    for (std::size_t i = 0; i < kDiskCount; ++i) SetScratchDisk(kScratchDisks[i], folders[i]);
}

void Project::TakeChosenScratchDisks()
{
    const DiskFolders folders = ReadPreferredDisks();
    auto& users = kelcore::ProcessWide<UsersDisks>();
    const std::lock_guard lock(users.lock);
    users.Notice(folders);
    for (std::size_t i = 0; i < kDiskCount; ++i)
        if (users.numbers[i] > mLastDiskChoice) SetScratchDisk(kScratchDisks[i], users.chosen[i]);
    mLastDiskChoice = users.lastNumber;
}

void Project::StoreScratchDiskSettings()
{
    if (!mScratchDisks) {
        mScratchDisks = ORX::NewInstance<ScratchDiskSettings>();
        return;
    }
    const DiskFolders folders = ReadPreferredDisks();
    const IPropertiesRef preferences(GetBackend());
    {
        auto& users = kelcore::ProcessWide<UsersDisks>();
        const std::lock_guard lock(users.lock);
        users.Notice(folders);
        mLastDiskChoice = users.lastNumber;
        for (std::size_t i = 0; i < kDiskCount; ++i) {
            users.shown[i] = std::invoke(kScratchDisks[i].get, *mScratchDisks);
            preferences->SetValue(kScratchDisks[i].preferenceKey, SerializeableValue(users.shown[i]), true);
        }
    }
    preferences->AfterWrite(false);
}

} // namespace BE
