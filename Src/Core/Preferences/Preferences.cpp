/*
 * Serves preferences from three places. Transition, channel mapping and mixdown values go by key
 * through ReadPreference and WritePreference, the media cache settings live in the registry, and
 * the project path is a member guarded by mLock. Scratch disk requests take a copy of that path
 * and leave the folder work to PrepareScratchDiskFolder. The mixdown type has a second home in
 * AudioChannelMix, which has to be told of it after loading and after each change.
 */
#include "Core/Preferences.h"

#include "AR/AudioChannelMix.h"
#include "Core/PreferenceAccess.h"
#include "Core/Preferences/WritableFolder.h"
#include "Core/ScratchDisks.h"
#include "Core/Serializer.h"
#include "ORX/Files.h"
#include "ORX/Registry.h"

namespace BE {

using kelcore::UTF16String;
using kelmediatypes::TickTime;
using namespace ORX::PathUtils;

// The fallback of GetAudioMixdownType alone. Serialize does not push it into AudioChannelMix when
// the key is missing.
constexpr ORX::UInt32 kDefaultMixdownType = AR::k51Mixdown_All;

ORX::Result Preferences::LoadFromFile(const UTF16String& inFilePath, PreferencesRef& outPreferences)
{
    KEL_REQUIRE(!inFilePath.empty());
    return Serializer::LoadFromFile(inFilePath, kClass.name, {}, outPreferences);
}

ORX::Result Preferences::SaveToFile(const UTF16String& inFilePath)
{
    return Serializer::SaveToFile(PreferencesRef(this), kClass.name, inFilePath, {});
}

void Preferences::Serialize(Archive& ar)
{
    // A version equal to or below kClass.version is read. A higher one is refused before any
    // property is touched.
    if (ar.Version() > kClass.version) throw exIncomingObjectVersionTooOld(GetClassName().c_str(), ar.Version());
    SerializeProperties(ar);
    // The type can be looked up only once the properties have been filled, hence the deferred
    // step. It captures this, so the object must still be alive when the step runs. Without a
    // stored type the mix keeps its present setting.
    ar.AfterRead([this] {
        SerializeableValue<ORX::UInt32> type;
        if (GetValue(kPrefsAudioMixdownType, type)) AR::AudioChannelMix::Set51MixdownType(type.GetValue());
    });
}

void Preferences::SetProjectPath(const UTF16String& inFilePath)
{
    KEL_REQUIRE(!inFilePath.empty());
    KEL_REQUIRE(!ORX::PathUtils::GetFullDirectoryPart(inFilePath).empty());
    // A directory part that is already normalized passes without a look at the disk, so it need
    // not exist yet. Any other form must name an existing directory.
    KEL_REQUIRE(ORX::PathUtils::IsNormalizedPath(ORX::PathUtils::GetFullDirectoryPart(inFilePath)) ||
                ORX::PathUtils::ExistsOnDisk(ORX::PathUtils::GetFullDirectoryPart(inFilePath)));
    KEL_REQUIRE(ORX::PathUtils::IsNormalizedPath(ORX::PathUtils::GetFullDirectoryPart(inFilePath)) ||
                ORX::PathUtils::IsDirectory(ORX::PathUtils::GetFullDirectoryPart(inFilePath)));
    // The checks above use only the argument, so the lock is held just for the change of the
    // member.
    const ORX::CriticalSectionLock lock(mLock);
    mProjectPath = ORX::PathUtils::ToAbsolutePath(inFilePath);
}

void Preferences::ClearProjectPath()
{
    const ORX::CriticalSectionLock lock(mLock);
    mProjectPath.clear();
}

// Returns a copy made under the lock, so the caller's string stays the same when another thread
// sets or clears the path.
UTF16String Preferences::GetProjectPath() const
{
    const ORX::CriticalSectionLock lock(mLock);
    return mProjectPath;
}

ORX::Result Preferences::GetScratchDiskFolder(ScratchDiskFolderType inType, UTF16String& outFolder,
                                              UTF16String& outSubfolder)
{
    // GetProjectPath has released mLock by the time the folders are made, so slow disk work does
    // not block other users of the path. An empty path is valid here and leads to a folder for
    // temporary files.
    return PrepareScratchDiskFolder(inType, GetProjectPath(), outFolder, outSubfolder);
}

// Joins both parts into one path. On failure outPath keeps its old value.
ORX::Result Preferences::GetScratchDiskPath(ScratchDiskFolderType inType, UTF16String& outPath)
{
    UTF16String folder, subfolder;
    const ORX::Result result = GetScratchDiskFolder(inType, folder, subfolder);
    if (ORX::ResultSucceeded(result)) outPath = folder + subfolder;
    return result;
}

// The media cache is the same for all programs of its maker, so it is no matter of one program's preference file.
namespace {

constexpr char16_t kMediaCacheKey[] = u"Software\\Vorlak\\Common\\Media Cache\\";
constexpr char kInsertDocIDs[] = "InsertDocIDsOnImportQV7";

// Ties a registry value to a fixed folder name. The registry holds the chosen parent folder
// without that name: a stored D:\Cache gives D:\Cache\Media Cache Files for kCacheFiles.
struct CacheFolder {
    const char* value;
    const char16_t* name;

    UTF16String GetPath(const UTF16String& inFolder) const { return AddTrailingSlash(inFolder) + name; }

    // Reading also makes the named folder when it is missing and checks that it can be written
    // into. outFolder receives the parent folder, and it may already be filled when the
    // preparation fails, so callers must go by the result.
    ORX::Result Read(UTF16String& outFolder) const
    {
        ORX::RegistryKey key;
        ORX::Result result = key.Open(kMediaCacheKey);
        if (ORX::ResultSucceeded(result)) result = key.GetStringValue(value, outFolder);
        if (!ORX::ResultSucceeded(result)) return result;
        return outFolder.empty() ? kResult_NotAFolder : PrepareWritableFolder(GetPath(outFolder));
    }

    ORX::Result ReadPath(UTF16String& outPath) const
    {
        const ORX::Result result = Read(outPath);
        // Read has put the parent folder into outPath; here it is replaced by the full path.
        if (ORX::ResultSucceeded(result)) outPath = GetPath(outPath);
        return result;
    }

    ORX::Result Write(const UTF16String& inFolder) const
    {
        // The folder is prepared before the registry is touched, so one that cannot be used does
        // not replace the stored choice.
        ORX::Result result = PrepareWritableFolder(GetPath(inFolder));
        ORX::RegistryKey key;
        if (ORX::ResultSucceeded(result)) result = key.Create(kMediaCacheKey);
        return ORX::ResultSucceeded(result) ? key.SetStringValue(value, inFolder) : result;
    }
};
// Both values may hold the same parent folder, because the names below it differ.
constexpr CacheFolder kCacheFiles{"FolderPath", u"Media Cache Files"}, kCacheDatabase{"DatabasePath2", u"Media Cache"};

} // namespace

ORX::Result Preferences::GetMediaCacheFilesFolder(UTF16String& outFolder) { return kCacheFiles.Read(outFolder); }
ORX::Result Preferences::SetMediaCacheFilesFolder(const UTF16String& inFolder) { return kCacheFiles.Write(inFolder); }
ORX::Result Preferences::GetMediaCacheFilesPath(UTF16String& outPath) { return kCacheFiles.ReadPath(outPath); }
ORX::Result Preferences::GetMediaCacheDatabaseFolder(UTF16String& outFolder) { return kCacheDatabase.Read(outFolder); }
ORX::Result Preferences::SetMediaCacheDatabaseFolder(const UTF16String& inFolder)
{
    return kCacheDatabase.Write(inFolder);
}
ORX::Result Preferences::GetMediaCacheDatabasePath(UTF16String& outPath) { return kCacheDatabase.ReadPath(outPath); }

bool Preferences::GetInsertDocIDsOnImport()
{
    ORX::RegistryKey key;
    // Starts at 1, so the option counts as on when the key cannot be opened.
    ORX::UInt32 insert = 1;
    if (ORX::ResultSucceeded(key.Open(kMediaCacheKey))) key.GetUInt32Value(kInsertDocIDs, insert);
    return insert != 0;
}

ORX::Result Preferences::SetInsertDocIDsOnImport(bool inInsert)
{
    ORX::RegistryKey key;
    // Create rather than Open, since the key may not be there before the first setting is written.
    const ORX::Result result = key.Create(kMediaCacheKey);
    return ORX::ResultSucceeded(result) ? key.SetUInt32Value(kInsertDocIDs, inInsert) : result;
}

static Key GetDefaultTransitionKey(bool inVideo)
{
    return inVideo ? kPrefsDefaultVideoTransitionMatchName : kPrefsDefaultAudioTransitionMatchName;
}

UTF16String Preferences::GetDefaultTransition(bool inVideo)
{
    // A preference that was never stored reads as empty text and trips the check below.
    const UTF16String transitionMatchName = ReadPreference(GetDefaultTransitionKey(inVideo), UTF16String());
    KEL_ENSURE(!transitionMatchName.empty());
    return transitionMatchName;
}

void Preferences::SetDefaultTransition(bool inVideo, const UTF16String& inMatchName)
{
    KEL_REQUIRE(!inMatchName.empty());
    WritePreference(GetDefaultTransitionKey(inVideo), inMatchName);
}

ORX::UInt32 Preferences::GetDefaultVideoTransitionDuration()
{
    // Unset gives 30 frames, and the floor is 2: a stored 1, which the setter accepts, reads back
    // as 2.
    return std::max<ORX::UInt32>(2, ReadPreference<ORX::UInt32>(kPrefsDefaultVideoTransitionDuration, 30));
}

void Preferences::SetDefaultVideoTransitionDuration(ORX::UInt32 inFrames)
{
    KEL_REQUIRE(inFrames > 0);
    WritePreference(kPrefsDefaultVideoTransitionDuration, inFrames);
}

TickTime Preferences::GetDefaultAudioTransitionDuration()
{
    // The duration is stored as a tick count. Unset gives TickTime(5.0), and a stored zero or
    // negative count is raised to TickTime(0.001).
    const ORX::SInt64 ticks = ReadPreference(kPrefsDefaultAudioTransitionDuration, TickTime(5.0).GetTicks());
    return std::max(TickTime(0.001), TickTime::TicksToTime(ticks));
}

void Preferences::SetDefaultAudioTransitionDuration(const TickTime& inTime)
{
    KEL_REQUIRE(inTime > kelmediatypes::kTime_Zero);
    WritePreference(kPrefsDefaultAudioTransitionDuration, inTime.GetTicks());
}

ORX::UInt32 Preferences::GetDefaultSourceChannelMapping()
{
    return ReadPreference<ORX::UInt32>(kPrefsDefaultSourceChannelMapping, 0);
}

void Preferences::SetDefaultSourceChannelMapping(ORX::UInt32 inMapping)
{
    WritePreference(kPrefsDefaultSourceChannelMapping, inMapping);
}

ORX::UInt32 Preferences::GetAudioMixdownType() { return ReadPreference(kPrefsAudioMixdownType, kDefaultMixdownType); }

void Preferences::SetAudioMixdownType(ORX::UInt32 inType)
{
    WritePreference(kPrefsAudioMixdownType, inType);
    // Writing the preference does not reach the mix by itself, so the new type is handed over here
    // as well.
    AR::AudioChannelMix::Set51MixdownType(inType);
}

void Preferences::PostPreferencesMessage(const ORX::Message& inMessage)
{
    ORX::StationUtils::PostMessageToUIThread(kPreferencesChangedStation, inMessage);
}

} // namespace BE
