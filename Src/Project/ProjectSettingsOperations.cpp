#include "BE/Backend.h"
#include "BE/Core/PreferenceKeys.h"
#include "BE/Project/ProjectMessages.h"
#include "BE/Video/IVideoPreviewCache.h"
#include "ORX/Files.h"
#include "Project/Project.h"
#include "Project/Settings/CompileSettings.h"
#include "Project/Settings/ProjectSettings.h"
#include "Project/Settings/ScratchDiskSettings.h"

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

void Project::LoadScratchDiskSettings()
{
    const IPropertiesRef preferences(GetBackend());
    const UTF16String documents = ORX::DirectoryRegistry::FindDirectory("userdocuments");
    preferences->BeforeRead();
    for (const ScratchDisk& disk : kScratchDisks) {
        SerializeableValue<UTF16String> value{UTF16String(disk.withoutPreference)};
        preferences->GetValue(disk.preferenceKey, value);
        UTF16String folder = value.GetValue();
        if (!folder.empty() && folder == documents)
            folder = kPrefsScratchDisksFolderMyDocuments;
        else if (folder == mPath)
            folder = kPrefsScratchDisksFolderSameAsProject;
        std::invoke(disk.set, *mScratchDisks, folder);
    }
}

void Project::StoreScratchDiskSettings()
{
    if (!mScratchDisks) {
        mScratchDisks = ORX::NewInstance<ScratchDiskSettings>();
        return;
    }
    const IPropertiesRef preferences(GetBackend());
    for (const ScratchDisk& disk : kScratchDisks)
        preferences->SetValue(disk.preferenceKey, SerializeableValue(std::invoke(disk.get, *mScratchDisks)), true);
    preferences->AfterWrite(false);
}

} // namespace BE
