/*
 * Answers the calls of the host: projects, presets and previews are passed on to their own code,
 * while the application preferences are managed here. The backend's own properties are those in
 * force, and mPreferences holds what goes into the file. BeforeRead takes up a file that was
 * changed elsewhere and AfterWrite saves, but both only after LoadAppPreferences has run for the
 * current path. They share the file state under mFileLock, which a thread takes again in nested
 * calls.
 */
#include "Backend/Backend.h"

#include "BE/Core/MediaTypes.h"
#include "BE/Core/SerializeableValue.h"
#include "FileCache/PreviewCache.h"
#include "ORX/Files.h"
#include "Project/ProjectFactory.h"
#include "Project/Settings/ExportPreset.h"
#include "Project/Settings/ProjectPreset.h"
#include "Project/Settings/ScratchDiskSettings.h"
#include "Sequence/SequencePreset.h"
#include "Video/VideoPreviewCache.h"

namespace BE {

namespace {

// The list is shared, so the failed paths get back to the caller even if the executor runs a copy
// of this action.
struct RefreshFilesAction {
    IFileCacheRef mFileCache;
    std::shared_ptr<std::vector<kelcore::UTF16String>> mFailedPaths;

    void Do() const { mFileCache->RefreshFiles(*mFailedPaths); }
    void Undo() const {}
};

kelcore::UTF16String GetFolder(const IPropertiesRef& inPreferences, const ScratchDisk& inDisk)
{
    SerializeableValue<kelcore::UTF16String> folder;
    if (inPreferences) inPreferences->GetValue(inDisk.preferenceKey, folder);
    return folder.GetValue();
}

} // namespace

IBackendRef GetBackend() { return Singleton<Backend>::Get(); }

IProjectRef Backend::CreateProject(const kelcore::UTF16String& inName, const IProjectSettingsRef& inSettings)
{
    // Without BE:: the name would find this member first, which would call itself without end.
    return BE::CreateProject(inName, inSettings);
}

IProjectRef Backend::CloneProject(const IProjectRef& inProject, const IProgressRef& inProgress)
{
    return BE::CloneProject(inProject, inProgress);
}

ORX::Result Backend::LoadProject(const kelcore::UTF16String& inFilePath, const IProgressRef& inProgress,
                                 IProjectRef& outProject)
{
    return BE::LoadProject(inFilePath, inProgress, outProject);
}

void Backend::RefreshFiles(const IExecutorRef& inExecutor, std::vector<kelcore::UTF16String>& outFailedPaths)
{
    KEL_REQUIRE(inExecutor != NULL);
    const RefreshFilesAction action{mFileCache, std::make_shared<std::vector<kelcore::UTF16String>>()};
    inExecutor->ExecuteActionWithoutUndo(CreateAction(action), true, false);
    outFailedPaths = std::move(*action.mFailedPaths);
}

void Backend::ClearVideoPreviewCache() { VideoPreviewCache::Get()->TakeAllOffline(); }

bool Backend::HasPreviewFiles(const kelcore::utility::Guid& inMediaType)
{
    // kMediaType_Any asks for both kinds, and one cache with an item is enough. A type that is
    // neither audio, video nor this one gives false.
    const auto isMeant = [&](const auto& type) { return inMediaType == type || inMediaType == kMediaType_Any; };
    return (isMeant(kMediaType_Audio) && PreviewCache::Get()->GetItemCount() != 0) ||
           (isMeant(kMediaType_Video) && VideoPreviewCache::Get()->GetCount() != 0);
}

ORX::Result Backend::LoadProjectPreset(const kelcore::UTF16String& inFilePath, IProjectPresetRef& outPreset)
{
    return ProjectPreset::LoadFromFile(inFilePath, outPreset);
}

ORX::Result Backend::LoadSequencePreset(const kelcore::UTF16String& inFilePath, ISequencePresetRef& outPreset)
{
    return SequencePreset::LoadFromFile(inFilePath, outPreset);
}

ORX::Result Backend::LoadExportPreset(const kelcore::UTF16String& inFilePath, IExportPresetRef& outPreset)
{
    return ExportPreset::LoadFromFile(inFilePath, outPreset);
}

void Backend::SetAppPreferencesFilePath(const kelcore::UTF16String& inAppPreferencesFilePath)
{
    KEL_REQUIRE(!inAppPreferencesFilePath.empty());
    const ORX::CriticalSectionLock lock(mFileLock);
    mFilePath = inAppPreferencesFilePath;
    // Until the new file is loaded, AfterWrite does not save over it, and BeforeRead does not
    // compare its time with that of the old one.
    mIsLoaded = false;
}

ORX::Result Backend::LoadAppPreferences()
{
    const ORX::CriticalSectionLock lock(mFileLock);
    const ORX::Result result = ReadFile(/*with scratch disks*/ true);
    mKnownDisks = CloneProperties();
    return result;
}

ORX::Result Backend::ReadFile(bool inWithScratchDisks)
{
    mIsLoaded = false; // whatever loading reads must not load again
    // Taken before reading, so that no change is missed. A file that cannot be read is tried once for each change.
    mFileTime = ORX::File::GetLastModificationTime(mFilePath);
    PreferencesRef loaded;
    const ORX::Result result = Preferences::LoadFromFile(mFilePath, loaded);
    if (loaded) {
        for (const ScratchDisk& disk : kScratchDisks) {
            mPreferences->CopyProperty(IPropertiesRef(loaded), disk.preferenceKey); // for the next save
            // The folders in force here stay as they are. mPreferences has just taken those of the
            // file, so that SaveAppPreferences can write them back.
            if (!inWithScratchDisks) loaded->RemoveProperty(disk.preferenceKey);
        }
        CopyAllProperties(*loaded);
    }
    mIsLoaded = true;
    return result;
}

ORX::Result Backend::SaveAppPreferences()
{
    const ORX::CriticalSectionLock lock(mFileLock);
    if (mFilePath.empty()) return ORX::kResult_Success;
    const IPropertiesRef inFile = mPreferences->CloneProperties(), inForce = CloneProperties();
    mPreferences->CopyAllProperties(*this);
    // Say folder A was in force at the last save, and another program has since put B into the
    // file. If A is still in force here, B is copied back and stays in the file; if C has been
    // chosen here, C is written.
    for (const ScratchDisk& disk : kScratchDisks) // one that has not changed here may have been chosen elsewhere
        if (GetFolder(inForce, disk) == GetFolder(mKnownDisks, disk))
            mPreferences->CopyProperty(inFile, disk.preferenceKey);
    const ORX::Result result = mPreferences->SaveToFile(mFilePath);
    // After a failure the known disks stay as they were, so a folder changed here still counts as
    // changed at the next save. After a success the new file time keeps BeforeRead from taking our
    // own save for a foreign one.
    if (!ORX::ResultSucceeded(result)) return result;
    mFileTime = ORX::File::GetLastModificationTime(mFilePath);
    mKnownDisks = inForce;
    return result;
}

void Backend::RemoveProperty(const ORX::ImmutableString& inKey)
{
    const ORX::CriticalSectionLock lock(mFileLock); // or a save on another thread would keep it
    PropertiesImpl::RemoveProperty(inKey);
    // A save copies the properties in force over mPreferences, which keeps its other keys, so a
    // key left here would be written again.
    mPreferences->RemoveProperty(inKey);
}

void Backend::BeforeRead()
{
    // A different time is enough, not just a later one, so an older file that was put back is read
    // as well.
    const ORX::CriticalSectionLock lock(mFileLock);
    // Another program has written it, perhaps with the scratch disks of a project that is open there.
    if (mIsLoaded && ORX::File::GetLastModificationTime(mFilePath) != mFileTime) ReadFile(/*with scratch disks*/ false);
}

void Backend::AfterWrite(bool inSave)
{
    const ORX::CriticalSectionLock lock(mFileLock);
    // ReadFile clears mIsLoaded while it copies, so taking up a file does not save it again at
    // once.
    if (inSave && mIsLoaded) SaveAppPreferences();
}

} // namespace BE
