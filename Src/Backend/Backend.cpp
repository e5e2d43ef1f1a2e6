#include "Backend/Backend.h"

#include "ORX/Files.h"

namespace BE {

IBackendRef GetBackend() { return Singleton<Backend>::Get(); }

void Backend::SetAppPreferencesFilePath(const kelcore::UTF16String& inAppPreferencesFilePath)
{
    KEL_REQUIRE(!inAppPreferencesFilePath.empty());
    const ORX::CriticalSectionLock lock(mFileLock);
    mFilePath = inAppPreferencesFilePath;
    mIsLoaded = false;
}

ORX::Result Backend::LoadAppPreferences()
{
    const ORX::CriticalSectionLock lock(mFileLock);
    mIsLoaded = false; // whatever loading reads must not load again
    // Taken before reading, so that no change is missed. A file that cannot be read is tried once for each change.
    mFileTime = ORX::File::GetLastModificationTime(mFilePath);
    PreferencesRef loaded;
    const ORX::Result result = Preferences::LoadFromFile(mFilePath, loaded);
    if (loaded) CopyAllProperties(*loaded);
    mIsLoaded = true;
    return result;
}

ORX::Result Backend::SaveAppPreferences()
{
    const ORX::CriticalSectionLock lock(mFileLock);
    if (mFilePath.empty()) return ORX::kResult_Success;
    mPreferences->CopyAllProperties(*this);
    const ORX::Result result = mPreferences->SaveToFile(mFilePath);
    if (ORX::ResultSucceeded(result)) mFileTime = ORX::File::GetLastModificationTime(mFilePath);
    return result;
}

void Backend::BeforeRead()
{
    const ORX::CriticalSectionLock lock(mFileLock);
    if (mIsLoaded && ORX::File::GetLastModificationTime(mFilePath) != mFileTime) LoadAppPreferences();
}

void Backend::AfterWrite(bool inSave)
{
    const ORX::CriticalSectionLock lock(mFileLock);
    if (inSave && mIsLoaded) SaveAppPreferences();
}

} // namespace BE
