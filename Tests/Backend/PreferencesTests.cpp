#include "Core/Preferences.h"

#include <thread>

#include "AR/AudioChannelMix.h"
#include "BE/Core/DocumentResults.h"
#include "Core/PreferenceAccess.h"
#include "ORX/Registry.h"
#include "Support/OwnRegistry.h"

namespace BE {

using kelcore::UTF16String;
using kelmediatypes::TickTime;

struct PreferencesTests : testing::Test {
    PreferencesTests() { Initialize(); }
    ~PreferencesTests() override { Shutdown(); }

    static ORX::UInt32 GetMapping() { return GetBackend()->GetPreferences()->GetDefaultSourceChannelMapping(); }
    static void SetMapping(ORX::UInt32 inMapping)
    {
        GetBackend()->GetPreferences()->SetDefaultSourceChannelMapping(inMapping);
    }

    // What another program writes.
    void WriteFile(ORX::UInt32 inMapping, ORX::UInt32 inMixdown = 0, const UTF16String& inVideoDisk = {},
                   const UTF16String& inAudioDisk = {}) const
    {
        const PreferencesRef other = ORX::NewInstance<Preferences>();
        const IPropertiesRef properties(other);
        properties->SetValue(kPrefsDefaultSourceChannelMapping, SerializeableValue(inMapping), true);
        properties->SetValue(kPrefsAudioMixdownType, SerializeableValue(inMixdown), true);
        for (const auto& [key, disk] : {std::pair(kPrefsScratchDisksFirstVideoPreviewFolder, inVideoDisk),
                                        std::pair(kPrefsScratchDisksFirstAudioPreviewFolder, inAudioDisk)})
            if (!disk.empty()) properties->SetValue(key, SerializeableValue(disk), true);
        EXPECT_TRUE(ORX::ResultSucceeded(other->SaveToFile(mFile)));
    }
    std::filesystem::path GetNativeFile() const { return ORX::NativePath(mFile); }

    const TemporaryFolder mFolder;
    const UTF16String mFile = mFolder / u"Preferences.xml";
    const IPreferencesRef mPreferences = GetBackend()->GetPreferences();
};

TEST(PreferenceKeys, CanBeUsedAsTheTextsTheyName)
{
    const auto madeAtRunTime = ORX::ImmutableString::CreateDynamic(std::string(kPrefsLabelNameBase.c_str()) + "0");
    EXPECT_TRUE(kPrefsLabelName0 == madeAtRunTime && madeAtRunTime == kPrefsLabelName0);
    EXPECT_TRUE(kPrefsLabelName0 == Key(madeAtRunTime));
    EXPECT_TRUE(kPrefsLabelName0 != kPrefsLabelNameBase);
    EXPECT_NE(kPrefsLabelName0 < kPrefsLabelName1, kPrefsLabelName1 < kPrefsLabelName0);
    EXPECT_STREQ(Key(madeAtRunTime).c_str(), "BE.Prefs.LabelNames.0");

    EXPECT_TRUE(kPrefsScratchDisksFolderMyDocuments == UTF16String(kPrefsScratchDisksFolderMyDocuments.c_str()));
    EXPECT_TRUE(kPrefsStillImagesInterpretAlphaIgnore != kPrefsStillImagesInterpretAlphaAskUser);
}

TEST_F(PreferencesTests, FollowTheirFile)
{
    const IBackendRef backend = GetBackend();
    const IPropertiesRef live(backend);
    SetMapping(1);
    EXPECT_EQ(backend->SaveAppPreferences(), ORX::kResult_Success); // without a path there is nothing to do
    backend->SetAppPreferencesFilePath(mFile);
    live->AfterWrite(true);
    EXPECT_FALSE(ORX::PathUtils::ExistsOnDisk(mFile));

    EXPECT_EQ(backend->LoadAppPreferences(), kResult_NoFileToLoad);
    EXPECT_EQ(GetMapping(), 1u);
    WriteFile(2, 1);
    EXPECT_EQ(GetMapping(), 2u);
    EXPECT_EQ(AR::AudioChannelMix::Get51MixdownType(), 1u);
    EXPECT_TRUE(ORX::ResultSucceeded(ORX::NewInstance<Preferences>()->SaveToFile(mFile))); // it holds no value at all
    EXPECT_EQ(backend->LoadAppPreferences(), 0);
    EXPECT_EQ(AR::AudioChannelMix::Get51MixdownType(), GetBackend()->GetPreferences()->GetAudioMixdownType());

    SetMapping(3);
    live->AfterWrite(true);
    PreferencesRef saved;
    EXPECT_TRUE(ORX::ResultSucceeded(Preferences::LoadFromFile(mFile, saved)));
    SerializeableValue<ORX::UInt32> mapping;
    EXPECT_TRUE(IPropertiesRef(saved)->GetValue(kPrefsDefaultSourceChannelMapping, mapping));
    EXPECT_EQ(mapping.GetValue(), 3u);
}

TEST_F(PreferencesTests, StayRemoved)
{
    const IBackendRef backend = GetBackend();
    backend->SetAppPreferencesFilePath(mFile);
    SetMapping(1);
    const IPropertiesRef kept(backend->GetPreferences()); // not in force until they are loaded
    kept->SetValue(kPrefsAudioMixdownType, SerializeableValue(1u), true);
    EXPECT_TRUE(ORX::ResultSucceeded(backend->SaveAppPreferences()));
    IPropertiesRef(backend)->RemoveProperty(kPrefsDefaultSourceChannelMapping);
    EXPECT_TRUE(ORX::ResultSucceeded(backend->SaveAppPreferences()));

    PreferencesRef saved;
    ASSERT_TRUE(ORX::ResultSucceeded(Preferences::LoadFromFile(mFile, saved)));
    SerializeableValue<ORX::UInt32> value;
    EXPECT_FALSE(IPropertiesRef(saved)->GetValue(kPrefsDefaultSourceChannelMapping, value));
    EXPECT_TRUE(IPropertiesRef(saved)->GetValue(kPrefsAudioMixdownType, value));
}

TEST_F(PreferencesTests, TryAnUnreadableFileOnce)
{
    GetBackend()->SetAppPreferencesFilePath(mFile);
    WriteFile(1);
    EXPECT_TRUE(ORX::ResultSucceeded(GetBackend()->LoadAppPreferences()));
    WriteWholeFile(mFile, "<Damaged");
    EXPECT_EQ(GetMapping(), 1u);

    // Whoever reads the file again finds this in it.
    const auto time = last_write_time(GetNativeFile());
    WriteFile(2);
    last_write_time(GetNativeFile(), time);
    EXPECT_EQ(GetMapping(), 1u);
    last_write_time(GetNativeFile(), time + std::chrono::seconds(1));
    EXPECT_EQ(GetMapping(), 2u);
}

// What another program saves tells the disks of the project that is open there.
TEST_F(PreferencesTests, TakeScratchDisksFromTheirFileOnlyAtTheStart)
{
    const auto getDisk = [](Key inKey) { return ReadPreference<UTF16String>(inKey, u"none"); };

    WriteFile(1, 0, u"/last time");
    GetBackend()->SetAppPreferencesFilePath(mFile);
    EXPECT_TRUE(ORX::ResultSucceeded(GetBackend()->LoadAppPreferences()));
    EXPECT_EQ(getDisk(kPrefsScratchDisksFirstVideoPreviewFolder), u"/last time");

    WritePreference<UTF16String>(kPrefsScratchDisksFirstVideoPreviewFolder, u"/here");
    WriteFile(2, 0, u"/there", u"/there");
    EXPECT_EQ(GetMapping(), 2u);
    EXPECT_EQ(getDisk(kPrefsScratchDisksFirstVideoPreviewFolder), u"/here");
    EXPECT_EQ(getDisk(kPrefsScratchDisksFirstAudioPreviewFolder), u"none");
}

// A disk that the user has chosen in another program outlives the preferences that are saved here.
TEST_F(PreferencesTests, LeaveTheScratchDisksOfOthersInTheirFile)
{
    const auto getDiskOfNextStart = [&] {
        PreferencesRef next;
        SerializeableValue<UTF16String> folder;
        EXPECT_TRUE(ORX::ResultSucceeded(Preferences::LoadFromFile(mFile, next)));
        IPropertiesRef(next)->GetValue(kPrefsScratchDisksFirstVideoPreviewFolder, folder);
        return folder.GetValue();
    };

    WriteFile(1, 0, u"/old");
    GetBackend()->SetAppPreferencesFilePath(mFile);
    EXPECT_TRUE(ORX::ResultSucceeded(GetBackend()->LoadAppPreferences()));
    WriteFile(2, 0, u"/chosen there");
    EXPECT_EQ(GetMapping(), 2u);
    EXPECT_TRUE(ORX::ResultSucceeded(GetBackend()->SaveAppPreferences()));
    EXPECT_EQ(getDiskOfNextStart(), u"/chosen there");

    WritePreference<UTF16String>(kPrefsScratchDisksFirstVideoPreviewFolder, u"/chosen here");
    EXPECT_TRUE(ORX::ResultSucceeded(GetBackend()->SaveAppPreferences()));
    EXPECT_EQ(getDiskOfNextStart(), u"/chosen here");
}

TEST_F(PreferencesTests, ServeSeveralThreads)
{
    GetBackend()->SetAppPreferencesFilePath(mFile);
    GetBackend()->LoadAppPreferences();
    const auto use = [&](ORX::UInt32 inMapping) {
        for (int i = 0; i < 10; ++i) {
            SetMapping(inMapping);
            IPropertiesRef(GetBackend())->AfterWrite(true);
            WriteFile(inMapping);
            EXPECT_GT(GetMapping(), 0u);
        }
    };
    std::thread other(use, 1);
    use(2);
    other.join();
}

TEST_F(PreferencesTests, RefuseAnyOtherVersion)
{
    GetBackend()->SetAppPreferencesFilePath(mFile);
    SetMapping(1);
    for (const char* const version : {"Version=\"29\"", "Version=\"31\""}) {
        WriteFile(2);
        std::string document = ReadWholeFile(mFile);
        document.replace(document.find("Version=\"30\""), 12, version);
        WriteWholeFile(mFile, document);
        EXPECT_EQ(GetBackend()->LoadAppPreferences(), kResult_ObjectTooOld);
        EXPECT_EQ(GetMapping(), 1u);
    }
}

TEST_F(PreferencesTests, TypedValuesHaveDefaultsAndLimits)
{
    EXPECT_EQ(mPreferences->GetDefaultVideoTransitionDuration(), 30u);
    mPreferences->SetDefaultVideoTransitionDuration(1);
    EXPECT_EQ(mPreferences->GetDefaultVideoTransitionDuration(), 2u);

    EXPECT_EQ(mPreferences->GetDefaultAudioTransitionDuration(), TickTime(5.0));
    WritePreference<ORX::SInt64>(kPrefsDefaultAudioTransitionDuration, 0);
    EXPECT_EQ(mPreferences->GetDefaultAudioTransitionDuration(), TickTime(0.001));

    EXPECT_THROW(mPreferences->GetDefaultTransition(true), kelcore::config::Error);
    mPreferences->SetDefaultTransition(true, u"Dissolve");
    EXPECT_EQ(mPreferences->GetDefaultTransition(true), u"Dissolve");

    mPreferences->SetAudioMixdownType(1);
    EXPECT_EQ(mPreferences->GetAudioMixdownType(), 1u);
    EXPECT_EQ(AR::AudioChannelMix::Get51MixdownType(), 1u);
}

TEST_F(PreferencesTests, ScratchFoldersFollowTheProject)
{
    ORX::DirectoryRegistry::RegisterDirectory("velmora.base.intermediate.path", mFolder / u"Temp/");
    const UTF16String work = mFolder / u"Work/", disk = mFolder / u"Disk";
    ORX::Directory::CreateOnDisk(work, false);
    WritePreference<UTF16String>(kPrefsScratchDisksFirstVideoPreviewFolder, kPrefsScratchDisksFolderSameAsProject);
    WritePreference(kPrefsScratchDisksFirstProxyFolder, disk);

    const auto expect = [&](ScratchDiskFolderType inType, const UTF16String& inFolder, const UTF16String& inSubfolder) {
        UTF16String folder, subfolder, path;
        EXPECT_EQ(mPreferences->GetScratchDiskFolder(inType, folder, subfolder), ORX::kResult_Success);
        EXPECT_EQ(folder, inFolder);
        EXPECT_EQ(subfolder, inSubfolder);
        EXPECT_EQ(mPreferences->GetScratchDiskPath(inType, path), ORX::kResult_Success);
        EXPECT_EQ(path, inFolder + inSubfolder);
        EXPECT_TRUE(ORX::PathUtils::IsDirectory(path));
    };
    const UTF16String temporary = mFolder / u"Temp/";
    expect(kScratchDiskFolder_CaptureVideo, temporary, u"");
    expect(kScratchDiskFolder_PreviewVideo, temporary, u"Vorlak Backend Preview Files/Temporary.KTV/");
    mPreferences->SetProjectPath(work + u"Film.ktproj");
    expect(kScratchDiskFolder_CaptureAudio, work, u"");
    expect(kScratchDiskFolder_PreviewVideo, work, u"Vorlak Backend Preview Files/Film.ktproj.KTV/");
    expect(kScratchDiskFolder_PreviewAudio, work, u"Vorlak Backend Preview Files/Film.ktproj.KTV/");
    expect(kScratchDiskFolder_Proxy, disk + u"/", u"Proxy Files/Film.ktproj.KTX/");
    expect(kScratchDiskFolder_DVDEncoding, work, u"Encoded Files/Film.ktproj.ktproj/");
    expect(kScratchDiskFolder_TransferMedia, work, u"Transfer/Film.ktproj.ktproj/");

    // A file is in the way.
    WriteWholeFile(mFolder / u"File", "");
    WritePreference(kPrefsScratchDisksFirstProxyFolder, mFolder / u"File/Proxies");
    UTF16String path = u"as before";
    EXPECT_EQ(mPreferences->GetScratchDiskPath(kScratchDiskFolder_Proxy, path), kResult_NotAFolder);
    EXPECT_EQ(path, u"as before");
    EXPECT_THROW(mPreferences->GetScratchDiskPath(ScratchDiskFolderType(6), path), kelcore::config::Error);
}

TEST_F(PreferencesTests, MediaCacheBelongsToTheUser)
{
    UTF16String folder, path;
    EXPECT_FALSE(ORX::ResultSucceeded(mPreferences->GetMediaCacheFilesFolder(folder)));
    EXPECT_EQ(mPreferences->SetMediaCacheFilesFolder(mFolder / u"Cache"), ORX::kResult_Success);
    EXPECT_EQ(mPreferences->GetMediaCacheFilesFolder(folder), ORX::kResult_Success);
    EXPECT_EQ(folder, mFolder / u"Cache");
    EXPECT_EQ(mPreferences->GetMediaCacheFilesPath(path), ORX::kResult_Success);
    EXPECT_EQ(path, mFolder / u"Cache/Media Cache Files");
    EXPECT_TRUE(ORX::PathUtils::IsDirectory(path));

    EXPECT_TRUE(mPreferences->GetInsertDocIDsOnImport());
    EXPECT_EQ(mPreferences->SetInsertDocIDsOnImport(false), ORX::kResult_Success);
    EXPECT_FALSE(mPreferences->GetInsertDocIDsOnImport());

    // A file where the registry's folder should be: nothing can be written.
    const std::filesystem::path registry = std::filesystem::path(std::getenv("XDG_CONFIG_HOME")) / "velmora";
    std::filesystem::remove_all(registry);
    std::ofstream{registry};
    EXPECT_FALSE(ORX::ResultSucceeded(mPreferences->SetInsertDocIDsOnImport(true)));
    EXPECT_FALSE(ORX::ResultSucceeded(mPreferences->SetMediaCacheDatabaseFolder(mFolder / u"Cache")));
    std::filesystem::remove(registry);
}

} // namespace BE
