#pragma once
#include "BE/Core/IExecutor.h"
#include "BE/Core/IPreferences.h"
#include "BE/Export.h"
#include "BE/FileCache/IFileCache.h"
#include "BE/Project/IProject.h"

// Where a host begins:
//
//     BE::Initialize();
//     const BE::IBackendRef backend = BE::GetBackend();
//     ...
//     BE::Shutdown();
namespace BE {

struct IExportPreset;
struct IProjectPreset;
struct ISequencePreset;

// The engine as one object. It also answers IProperties: the preferences of the application (BE/Core/PreferenceKeys.h).
struct IBackend : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IBackend, "e4d69681-c248-11d5-af2d-973b33096674")

    // Projects. One is closed by letting go of it. The name stands for the path until the first save; the settings are
    // shared, not copied. After a load or a clone, call IProject::PostLoad. The progress may be empty.
    virtual IProjectRef CreateProject(const kelcore::UTF16String& inName,
                                      const ORX::InterfaceRef<IProjectSettings>& inSettings) = 0;
    virtual IProjectRef CloneProject(const IProjectRef& inProject, const IProgressRef& inProgress) = 0; // or empty
    virtual ORX::Result LoadProject(const kelcore::UTF16String& inFilePath, const IProgressRef& inProgress,
                                    IProjectRef& outProject) = 0;

    virtual IFileCacheRef GetFileCache() = 0;

    // Has every registered file read again, as one change of the executor's document that cannot be undone. It brings
    // no missing media back; IMedia::CreateSetMediaInfoAction does.
    virtual void RefreshFiles(const IExecutorRef& inExecutor, std::vector<kelcore::UTF16String>& outFailedPaths) = 0;

    virtual void ClearVideoPreviewCache() = 0; // takes the video previews of all projects offline; their files stay
    virtual bool HasPreviewFiles(const kelcore::utility::Guid& inMediaType) = 0;

    // A load that fails leaves the output as it was.
    virtual ORX::Result LoadProjectPreset(const kelcore::UTF16String& inFilePath,
                                          ORX::InterfaceRef<IProjectPreset>& outPreset) = 0;
    virtual ORX::Result LoadSequencePreset(const kelcore::UTF16String& inFilePath,
                                           ORX::InterfaceRef<ISequencePreset>& outPreset) = 0;
    virtual ORX::Result LoadExportPreset(const kelcore::UTF16String& inFilePath,
                                         ORX::InterfaceRef<IExportPreset>& outPreset) = 0;

    // The preference file. Once it was loaded, a change from outside is seen by whoever reads a preference next, and a
    // preference that is written with AfterWrite(true) is saved at once. Without a path saving does nothing. Scratch
    // disks are taken only by LoadAppPreferences: another program may have written those of its own project.
    virtual void SetAppPreferencesFilePath(const kelcore::UTF16String& inAppPreferencesFilePath) = 0;
    virtual ORX::Result LoadAppPreferences() = 0; // what the file lacks stays as it is
    virtual ORX::Result SaveAppPreferences() = 0;

    virtual IPreferencesRef GetPreferences() = 0;
    virtual ORX::InterfaceRef<IBackend> GetSelf() = 0;
};
using IBackendRef = ORX::InterfaceRef<IBackend>;

// Every Initialize needs its Shutdown; the first starts the engine and the last stops it. An exception leaves the
// engine as it was before the call.
BE_EXPORT void Initialize();
BE_EXPORT void Shutdown();

// A reference that is held beyond the last Shutdown keeps its backend working.
BE_EXPORT IBackendRef GetBackend();

} // namespace BE
