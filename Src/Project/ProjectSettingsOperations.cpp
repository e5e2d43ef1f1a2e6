#include <mutex>

#include "BE/Project/ProjectMessages.h"
#include "BE/Video/IVideoPreviewCache.h"
#include "Core/PreferenceAccess.h"
#include "ORX/Files.h"
#include "Project/Project.h"
#include "Project/Settings/CompileSettings.h"
#include "Project/Settings/ProjectSettings.h"
#include "Project/Settings/ScratchDiskSettings.h"
#include "Video/VideoPreviewCache.h"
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

UTF16String ReadPreferredFolder(const ScratchDisk& inDisk)
{
    return ReadPreference(inDisk.preferenceKey, UTF16String(inDisk.withoutPreference));
}

// The preferences show the disks of the project that was opened last, and those are for no other one. What the user
// changes there is for all.
class PreferredDisks {
public:
    using Number = ORX::UInt64; // of a choice of the user's, in their order

    // Both answer the number of the last choice.
    template <class Take> Number TakeChosenSince(Number inLast, Take inTake)
    {
        const std::lock_guard lock(mLock);
        NoticeChoices();
        for (const auto& [disk, folder] : mFolders)
            if (folder.choice > inLast) inTake(*disk, folder.chosen);
        return mLastChoice;
    }
    Number Show(const IScratchDiskSettings& inDisks)
    {
        const std::lock_guard lock(mLock);
        NoticeChoices();
        for (auto& [disk, folder] : mFolders) {
            folder.shown = std::invoke(disk->get, inDisks);
            WritePreference(disk->preferenceKey, *folder.shown);
        }
        return mLastChoice;
    }

private:
    struct Folder {
        std::optional<UTF16String> shown;
        UTF16String chosen;
        Number choice = 0;
    };

    void NoticeChoices()
    {
        for (const ScratchDisk& disk : kScratchDisks)
            if (const UTF16String now = ReadPreferredFolder(disk); now != mFolders[&disk].shown)
                mFolders[&disk] = {now, now, ++mLastChoice};
    }

    std::mutex mLock;
    std::map<const ScratchDisk*, Folder> mFolders;
    Number mLastChoice = 0;
};

} // namespace

// New settings bring the preview format that follows from them. Undo brings back the one that was there, which the
// host may have set by itself.
struct Project::SetProjectSettingsAction {
    ProjectRef mProject;
    IProjectSettingsRef mSettings;

    // Pictures are rendered for one field type. Those that were made for the other one wait here for an undo or a redo.
    struct ExchangeVideoPreviewsAction {
        ProjectRef mProject;
        TransactionRef mTakenOffline = ORX::NewInstance<Transaction>();

        void Do()
        {
            const VideoPreviewCacheRef cache(mProject->mVideoPreviews);
            const TransactionRef others = std::exchange(mTakenOffline, cache->TakeOffline(mProject->GetContextKeys()));
            UndoSteps(others->GetUndoables());
        }
        void Undo() { Do(); }
    };

    void Commit(ITransaction& transaction) const
    {
        const IProjectSettingsRef oldSettings = mProject->CopyProjectSettings();
        const ICompileSettingsRef oldPreview = mProject->CompileSettingsFor(kCompileSettingsType_VideoPreview);
        if (DifferInFieldType(oldPreview, DerivePreviewSettings(mSettings)))
            transaction.AddAction(ExchangeVideoPreviewsAction{mProject});
        transaction.AddUndoable([*this] { mProject->SetProjectSettings(mSettings, DerivePreviewSettings(mSettings)); },
                                [=, *this] { mProject->SetProjectSettings(oldSettings, oldPreview); });
    }
};

IActionRef Project::CreateSetProjectSettingsAction(const IProjectSettingsRef& inProjectSettings)
{
    KEL_REQUIRE(inProjectSettings != NULL);
    return CreateAction(SetProjectSettingsAction{this, CopyOf(inProjectSettings)});
}

IProjectSettingsRef Project::CopyProjectSettings() const { return CopyOf(mProjectSettings); }

void Project::SetProjectSettings(const IProjectSettingsRef& inProjectSettings,
                                 const ICompileSettingsRef& inPreviewSettings)
{
    KEL_REQUIRE(inProjectSettings != NULL);
    mProjectSettings = CopyOf(inProjectSettings);
    CompileSettingsFor(kCompileSettingsType_VideoPreview) = inPreviewSettings;
    TellPreviewFieldType();
    SendMessage(ProjectSettingsChangedMessage(this));
}

void Project::TellPreviewFieldType()
{
    const auto format = CompileSettingsFor(kCompileSettingsType_VideoPreview)->GetVideoCompileSettings();
    VideoPreviewCacheRef(mVideoPreviews)->SetFieldType(mContextKey, format->GetVideoFieldType());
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
    TellPreviewFieldType();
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
    TakeChosenScratchDisks(); // now, or the next save would put them in place of these
    for (const ScratchDisk& disk : kScratchDisks) SetScratchDisk(disk, ReadPreferredFolder(disk));
}

void Project::TakeChosenScratchDisks()
{
    mLastDiskChoice = kelcore::ProcessWide<PreferredDisks>().TakeChosenSince(
        mLastDiskChoice, [this](const ScratchDisk& disk, const UTF16String& folder) { SetScratchDisk(disk, folder); });
}

void Project::StoreScratchDiskSettings()
{
    if (mScratchDisks)
        mLastDiskChoice = kelcore::ProcessWide<PreferredDisks>().Show(*mScratchDisks);
    else
        mScratchDisks = ORX::NewInstance<ScratchDiskSettings>();
}

} // namespace BE
