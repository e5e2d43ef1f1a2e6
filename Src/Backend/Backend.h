#pragma once
#include "BE/Backend.h"
#include "Content/ProxyPool.h"
#include "Core/Preferences.h"
#include "Core/SimpleExecutor.h"
#include "FileCache/FileCache.h"

namespace BE {

// Its own properties are the preferences that are in force.
class Backend final : public IBackend, public PropertiesImpl {
    ORX_ANSWERS(Backend, IBackend, PropertiesImpl, Backend)
    ORX_INTERFACE_ID(Backend, "94c62189-d9f2-43a0-b7df-f6428b11ebd8")
    void AddRef() noexcept override { Singleton<Backend>::AddRef(); }
    void Release() noexcept override { Singleton<Backend>::Release(); }

    IProjectRef CreateProject(const kelcore::UTF16String& inName,
                              const ORX::InterfaceRef<IProjectSettings>& inSettings) override;
    IProjectRef CloneProject(const IProjectRef& inProject, const IProgressRef& inProgress) override;
    ORX::Result LoadProject(const kelcore::UTF16String& inFilePath, const IProgressRef& inProgress,
                            IProjectRef& outProject) override;

    IFileCacheRef GetFileCache() override { return mFileCache; }
    void RefreshFiles(const IExecutorRef& inExecutor, std::vector<kelcore::UTF16String>& outFailedPaths) override;
    void ClearVideoPreviewCache() override;
    bool HasPreviewFiles(const kelcore::utility::Guid& inMediaType) override;

    ORX::Result LoadProjectPreset(const kelcore::UTF16String& inFilePath,
                                  ORX::InterfaceRef<IProjectPreset>& outPreset) override;
    ORX::Result LoadSequencePreset(const kelcore::UTF16String& inFilePath,
                                   ORX::InterfaceRef<ISequencePreset>& outPreset) override;
    ORX::Result LoadExportPreset(const kelcore::UTF16String& inFilePath,
                                 ORX::InterfaceRef<IExportPreset>& outPreset) override;

    void SetAppPreferencesFilePath(const kelcore::UTF16String& inAppPreferencesFilePath) override;
    ORX::Result LoadAppPreferences() override;
    ORX::Result SaveAppPreferences() override;
    IPreferencesRef GetPreferences() override { return mPreferences; }
    IBackendRef GetSelf() override { return this; }

    void RemoveProperty(const ORX::ImmutableString& inKey) override;
    void BeforeRead() override;
    void AfterWrite(bool inSave) override;

private:
    friend class Singleton<Backend>;
    Backend() { ORX::StationRegistry::RegisterStation(kPreferencesChangedStation); }
    ~Backend() override { ORX::StationRegistry::DisposeStation(kPreferencesChangedStation); }

    ORX::Result ReadFile(bool inWithScratchDisks); // under the lock of the file

    const IFileCacheRef mFileCache = ORX::NewInstance<FileCache>();
    const ProxyPoolRef mProxyPool = ProxyPool::Get(); // contents listen to it, and do not hold it

    // Every object that belongs to no document asks for it; while it is held it need not be built each time.
    const IExecutorRef mSimpleExecutor = SimpleExecutor::Get();

    // Keeps what was ever saved, until it is removed.
    const PreferencesRef mPreferences = ORX::NewInstance<Preferences>();

    ORX::CriticalSection mFileLock; // of the preference file and all that follows
    kelcore::UTF16String mFilePath;
    IPropertiesRef mKnownDisks; // with the scratch disks that were in force at the last load or save
    ORX::UInt64 mFileTime = 0;  // when the file was read or written last, or could not be read
    bool mIsLoaded = false;     // readers and writers follow the file
};

} // namespace BE
