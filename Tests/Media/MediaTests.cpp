#include <thread>

#include "AR/AudioWaveform.h"
#include "Media/MediaRates.h"
#include "MediaTest.h"
#include "Support/TemporaryFolder.h"

namespace BE::Test {

namespace {

using namespace Deprecated;
using MediaFiles = MediaTest;
using MediaEdits = MediaTest;
using Messages = std::vector<std::string>;

TestConformingSourceRef ConformOf(const IMediaRef& inMedia)
{
    return TestConformingSourceRef(AudioOf(inMedia)->GetSourceRef());
}

TEST(MediaRates, ConformToTheNearestCleanRate)
{
    const std::pair<double, double> kCases[] = {{44100, 44100}, {176400, 88200}, {192000, 96000}, {16000, 32000},
                                                {12000, 48000}, {6000, 48000},   {7000, 8000},    {47952, 48000},
                                                {5512.5, 8000}, {0.5, 8000},     {0, 8000}};
    for (const auto& [rate, native] : kCases)
        EXPECT_EQ(ChooseNativeAudioRate(FrameRate(rate)), FrameRate(native)) << rate;
}

TEST(MediaRates, NameTheirTimeDisplay)
{
    const std::tuple<FrameRate, bool, int> kCases[] = {
        {kFrameRate_VideoNTSC, true, 102},   {kFrameRate_VideoNTSC, false, 103}, {kFrameRate_VideoNTSC_HD, true, 106},
        {kFrameRate_VideoPAL, true, 101},    {kFrameRate_Video12, false, 102},   {kFrameRate_Audio192000, false, 200},
        {kFrameRate_Audio22050, false, 200}, {kFrameRate_Audio8000, false, 102}};
    for (const auto& [rate, isDropFrame, code] : kCases) EXPECT_EQ(FrameRateCode(rate, isDropFrame), code);
}

TEST_F(MediaFiles, GetTheStreamsThatTheFileHasAndTheUserWants)
{
    const struct {
        MediaFile file;
        bool ignoreVideo, ignoreAudio;
        ORX::UInt64 streamNumber;
        int video, audio; // -1: refused
    } kCases[] = {{{}, false, false, 0, 1, 1},
                  {{}, true, false, 0, 0, 1},
                  {{}, false, true, 0, 1, 0},
                  {{.audioStreamCount = 2}, false, false, 1, 0, 1},
                  {{.video = kNone}, false, true, 0, -1, -1},
                  {{.audio = kNone}, true, false, 0, -1, -1}};
    for (const auto& [file, ignoreVideo, ignoreAudio, streamNumber, video, audio] : kCases) {
        IMediaRef media;
        const ORX::Result result = MediaFactory::CreateFileMedia(MakeMediaInfo(file), {}, {}, {}, ignoreVideo,
                                                                 ignoreAudio, kAllAudioChannels, streamNumber, media);
        EXPECT_EQ(result, video < 0 ? kResult_NoUsableStreams : 0);
        EXPECT_EQ(media ? int(media->GetStreamCount(kMediaType_Video)) : -1, video);
        EXPECT_EQ(media ? int(media->GetStreamCount(kMediaType_Audio)) : -1, audio);
        if (!media) continue;
        EXPECT_EQ(media->GetMediaState(false), kMediaState_Online);
        EXPECT_EQ(media->GetDuration(), TickTime(10.0));
        EXPECT_FALSE(media->GetFileKey().empty());
        EXPECT_EQ(GetBackend()->GetFileCache()->GetFileKey(media->GetFilePath()), media->GetFileKey());
    }
}

TEST_F(MediaFiles, MayBePlaceholdersOrGenerated)
{
    MediaFactory::OfflineMediaInfo description;
    IMediaRef media;
    EXPECT_THROW(MediaFactory::CreateOfflineMedia(description, kMediaOffline_UserRequest, media),
                 kelcore::config::Error);
    description.mInfinite = true;
    description.mVideoStreams = {{.mFrameRate = kFrameRate_VideoPAL,
                                  .mDuration = TickTime(4.0),
                                  .mIsStill = true,
                                  .mIsNumberedStills = true,
                                  .mIsFrameRateOverridden = true,
                                  .mOverriddenFrameRate = kFrameRate_VideoPAL_HD}};
    EXPECT_THROW(MediaFactory::CreateOfflineMedia(description, kMediaOffline_Refused, media), kelcore::config::Error);
    MediaFactory::CreateOfflineMedia(description, kMediaOffline_UserRequest, media);
    EXPECT_EQ(media->GetMediaState(true), kMediaState_Offline);
    EXPECT_EQ(media->GetDuration(), TickTime(2.0));
    EXPECT_FALSE(media->IsInfinite() || VideoOf(media)->IsStill());

    const IVideoSourceRef bars = MakeGeneratedSource(u"Bars", {.isStill = true});
    MediaFactory::CreateGeneratedMedia(u"", bars, media);
    EXPECT_EQ(media->GetStreamCount(kMediaType_Any), 1u);
    EXPECT_EQ(VideoOf(media)->GetSourceRef(), bars);
    EXPECT_EQ(VideoOf(media)->GetMedia(), media);
    EXPECT_TRUE(media->IsInfinite() && media->GetFileKey().empty() && !media->IsFileMedia());
    EXPECT_EQ(Reopen(media)->GetMediaState(false), kMediaState_Online);
}

TEST_F(MediaFiles, AreCopiedWithSourcesOfTheirOwn)
{
    const MediaRef media(MakeMedia({.audioStreamCount = 2, .logging = Logging{.tapeName = u"Tape"}}));
    const IMediaRef clone = media->Clone();
    EXPECT_EQ(Saved(VideoOf(clone)), Saved(VideoOf(media)));
    EXPECT_EQ(VideoOf(clone)->GetMedia(), clone);
    EXPECT_NE(AudioOf(clone)->GetSourceRef(), AudioOf(media)->GetSourceRef());
    EXPECT_EQ(clone->GetTapeName(), u"");

    IMediaRef second;
    Media::CreateCopy(*media, second, 1);
    EXPECT_FALSE(second->HasStreams(kMediaType_Video));
    EXPECT_EQ(second->GetDuration(), TickTime(10.0));

    InfoOf(clone)->Announce(MediaInfoDeletedMessage());
    EXPECT_TRUE(clone->IsOffline() && !media->IsOffline());

    MediaFile unique{.audio = AudioFormat{.needsConforming = true}};
    unique.canBeCopied = false;
    const IMediaRef original = MakeMedia(unique);
    const TestConformingSourceRef conform = ConformOf(original);
    conform->isRunning = true;
    original->Clone();
    EXPECT_TRUE(conform->isRunning);
}

TEST_F(MediaFiles, AreReplacedOnce)
{
    const MediaRef media = Add(MakeMedia());
    const TestMediaInfoRef info = InfoOf(media);
    EXPECT_THROW(media->GetReplacement(), kelcore::config::Error);
    media->Replace(u"/new.mov", u"New", {7}, false, true, true, {9});
    media->Replace(u"/newer.mov", u"Newer", {}, false, false, false, {});
    info->Announce(MediaInfoDeletedMessage());

    EXPECT_EQ(media->GetFilePath(), u"/new.mov");
    EXPECT_EQ(media->GetFileKey(), GetBackend()->GetFileCache()->GetFileKey(u"/new.mov"));
    EXPECT_EQ(media->GetStreamCount(kMediaType_Any), 1u);
    EXPECT_EQ(media->GetMediaState(true), kMediaState_Online);
    EXPECT_FALSE(media->GetMediaInfo());
    EXPECT_EQ(media->GetReplacement().info, info);
    MF::BinaryData state;
    media->GetModificationState(state);
    EXPECT_THAT(state, ElementsAre(9));
}

TEST_F(MediaFiles, KnowWhatCanStandInForThem)
{
    const auto sound = [](ORX::SInt64 frames, bool hasVideo, FrameRate rate = kFrameRate_Audio48000) {
        return MediaRef(MakeMedia({.duration = TickTime(frames, kFrameRate_Audio48000),
                                   .video = hasVideo ? std::optional(VideoFormat()) : kNone,
                                   .audio = AudioFormat{rate}}));
    };
    EXPECT_TRUE(sound(48000, false)->IsCompatibleStream(sound(48000, false), kMediaType_Audio));
    EXPECT_TRUE(sound(48000, true)->IsCompatibleStream(sound(47990, false), kMediaType_Audio));
    EXPECT_FALSE(sound(48000, true)->IsCompatibleStream(sound(47989, false), kMediaType_Audio));
    EXPECT_FALSE(sound(48000, true)->IsCompatibleStream(sound(48001, false), kMediaType_Audio));
    EXPECT_FALSE(sound(48000, false)->IsCompatibleStream(sound(47999, false), kMediaType_Audio));
    EXPECT_FALSE(sound(48000, true)->IsCompatibleStream(sound(48000, true, kFrameRate_Audio44100), kMediaType_Audio));
    EXPECT_TRUE(sound(48000, true)->IsCompatibleStream(sound(48000, true), kMediaType_Video));
    EXPECT_FALSE(sound(48000, true)->IsCompatibleStream(sound(47999, true), kMediaType_Video));
}

TEST_F(MediaFiles, FollowTheNoticesOfTheHost)
{
    const MediaRef media = Add(MakeMedia({.logging = Logging{.tapeName = u"A"}}));
    const TestMediaInfoRef info = InfoOf(media);

    info->file.logging = Logging{.start = TickTime(1.0), .tapeName = u"B", .alternateTapeName = u"C"};
    info->Announce(MediaMetaDataLoggingInfoChangedMessage());
    EXPECT_EQ(media->GetStart(), TickTime(1.0));
    EXPECT_EQ(media->GetTapeName(), u"C");
    EXPECT_THAT(Heard(), ElementsAre("changed", "properties"));

    info->Announce(AR::AudioWaveformChangedMessage(1));
    info->Announce(AR::AudioWaveformChangedMessage(0));
    info->Announce(MediaMetaDataChangedMessage());
    EXPECT_THAT(Heard(), ElementsAre("properties", "properties"));

    info->file.duration = TickTime(20.0);
    info->Announce(MediaInfoChangedMessage());
    EXPECT_EQ(media->GetDuration(), TickTime(20.0));
    EXPECT_THAT(Heard(), ElementsAre("changed"));

    info->Announce(MediaInfoDeletedMessage());
    EXPECT_EQ(media->GetOfflineReason(), kMediaOffline_FileNotFound);
    EXPECT_THAT(Heard(), ElementsAre("offline", "changed"));
}

// Such as a save, which reads the media on the thread of the document.
TEST_F(MediaFiles, StayAsTheyAreWhileAnotherThreadTellsOfThem)
{
    const MediaRef media = Add(MakeMedia()), relinked = Add(MakeMedia());
    for (const MediaRef& each : {media, relinked})
        std::thread([info = InfoOf(each)] { info->Announce(MediaInfoDeletedMessage()); }).join();
    EXPECT_FALSE(media->IsOffline());

    mDocument->ExecuteAction(relinked->CreateSetMediaInfoAction(MakeMediaInfo({}), {}));
    ORX::Messaging::DeliverPosted();
    EXPECT_TRUE(media->IsOffline());
    EXPECT_FALSE(relinked->IsOffline());
}

TEST_F(MediaFiles, HeedTheLastNoticeWhateverThreadTellsIt)
{
    const MediaRef media = Add(MakeMedia());
    const TestMediaInfoRef info = InfoOf(media);
    ORX::Messaging::DeliverPosted();
    std::thread([&] { info->Announce(MediaInfoDeletedMessage()); }).join();
    info->Announce(MediaInfoChangedMessage());
    ORX::Messaging::DeliverPosted();
    EXPECT_FALSE(media->IsOffline());
}

// Pictures without their sound are shown, and that is silent.
TEST_F(MediaFiles, AreOfflineUntilTheyAreWholeAndLoseNothingByIt)
{
    const std::pair<std::function<void(MediaFile&)>, ORX::UInt32> kCases[] = {
        {[](MediaFile& file) { file.video = kNone; }, kMediaOffline_StreamMissing},
        {[](MediaFile& file) { file.audio = kNone, file.video = kNone; }, kMediaOffline_Unreadable},
        {[](MediaFile& file) { file.audio = kNone; }, kMediaOffline_None},
        {[](MediaFile& file) { file.audio->rate = kFrameRate_Zero; }, kMediaOffline_None},
        {[](MediaFile& file) { file.audio->channelType = MF::kAudioChannelType_None; }, kMediaOffline_None},
        {[](MediaFile& file) { file.hasSoundThatOpens = false; }, kMediaOffline_None}};
    for (const auto& [fail, reason] : kCases) {
        const MediaRef media = Add(MakeMedia({.audio = AudioFormat{.needsConforming = true}, .logging = Logging{}}));
        mDocument->ExecuteAction(media->CreateSetStartAction(TickTime(5.0)));
        const TestMediaInfoRef info = InfoOf(media);
        const MediaFile whole = info->file;
        const std::string before = Saved(media), soundBefore = Saved(AudioOf(media));
        Heard();
        fail(info->file);
        info->Announce(MediaInfoChangedMessage());
        const bool isOffline = reason != kMediaOffline_None;
        EXPECT_EQ(media->GetOfflineReason(), reason);
        EXPECT_EQ(!VideoOf(media)->GetSourceRef(), isOffline);
        EXPECT_FALSE(AudioOf(media)->GetSourceRef());
        EXPECT_EQ(media->Clone()->IsOffline(), isOffline);
        EXPECT_EQ(Heard(), isOffline ? Messages({"offline", "changed"}) : Messages({"changed"}));
        EXPECT_EQ(Saved(AudioOf(media)), soundBefore);

        info->file = whole;
        info->Announce(MediaInfoChangedMessage());
        EXPECT_EQ(Heard(), isOffline ? Messages({"changed", "online"}) : Messages({"changed"}));
        EXPECT_EQ(Saved(media), before);
        EXPECT_EQ(info->toldConformedPath, ConformOf(media)->GetFilePath());
    }
}

TEST_F(MediaFiles, AreSilentUntilTheyHaveASoundThatCanBeOpened)
{
    EXPECT_TRUE(MakeMedia({.video = kNone, .hasSoundThatOpens = false})->IsOffline());

    const MediaRef media = Add(MakeMedia({.hasSoundThatOpens = false}));
    const TestMediaInfoRef info = InfoOf(media);
    const auto rewrite = [&](double duration, bool hasSound) {
        info->file.duration = TickTime(duration);
        info->file.hasSoundThatOpens = hasSound;
        info->file.modificationState[0]++;
        info->Announce(MediaInfoChangedMessage());
        return AudioOf(media)->GetDuration();
    };
    EXPECT_EQ(AudioOf(media)->GetDuration(), TickTime(10.0));
    EXPECT_THAT(Listen(AudioOf(media), TickTime(1.0), 1), ElementsAre(ElementsAre(0), ElementsAre(0)));
    EXPECT_EQ(rewrite(20, true), TickTime(20.0));
    EXPECT_NE(Listen(AudioOf(media), TickTime(1.0), 1)[0][0], 0);
    EXPECT_EQ(rewrite(5, false), TickTime(5.0)); // a new cut would cover the sound of the next shot
    EXPECT_EQ(rewrite(0, false), TickTime());
    EXPECT_EQ(rewrite(7, false), TickTime(7.0)); // and without a length there would be none of its sound
    EXPECT_EQ(rewrite(30, true), TickTime(30.0));
}

TEST_F(MediaFiles, WaitForTheirFileWhereverItFails)
{
    const MediaRef media = Add(MakeMedia());
    const TestMediaInfoRef info = InfoOf(media);
    const std::string before = Saved(media);
    int failures = 0;
    for (int calls = 0; calls < 20; ++calls) {
        info->callsUntilFailure = calls;
        info->Announce(MediaInfoChangedMessage());
        failures += media->GetOfflineReason() == kMediaOffline_Unreadable;
        info->callsUntilFailure = -1;
        info->Announce(MediaInfoChangedMessage());
        EXPECT_EQ(Saved(media), before);
        EXPECT_FALSE(media->IsOffline());
    }
    EXPECT_GT(failures, 1);

    info->Announce(MediaInfoDeletedMessage());
    mDocument->ExecuteAction(media->CreateSetOfflineAction(kMediaOffline_UserRequest));
    info->Announce(MediaInfoChangedMessage());
    EXPECT_TRUE(media->IsOffline()); // the user wants it so
    mDocument->Undo();
    EXPECT_FALSE(media->IsOffline()); // the file was back
}

TEST_F(MediaFiles, MayNotKnowTheirLengthYet)
{
    const MediaRef media = Add(MakeMedia({.duration = kTime_Invalid}));
    const TestMediaInfoRef info = InfoOf(media);
    EXPECT_EQ(media->GetDuration(), kTime_Zero);
    for (const TickTime& duration : {TickTime(10.0), kTime_Invalid}) {
        info->file.duration = duration;
        info->Announce(MediaInfoChangedMessage());
        EXPECT_EQ(media->GetDuration(), TickTime(10.0)); // the last that was known
    }
    EXPECT_GE(MakeMedia({.duration = TickTime(5.0), .video = VideoFormat{.isStill = true}})->GetDuration(),
              kMaxStoredMediaDuration); // a cut of a still lies deep in it
}

TEST_F(MediaFiles, AreKnownByTheirNameAndTheirModificationState)
{
    const struct {
        UTF16String path;
        MF::BinaryData state;
        bool isSame;
    } kCases[] = {{u"/new/take.mov", {1}, true}, {u"/old/take.mov", {2}, false}, {u"/old/other.mov", {1}, false}};
    const AudioFormat sound{.needsConforming = true};
    for (const auto& [path, state, isSame] : kCases) {
        const MediaRef media = Add(MakeMedia({.path = u"/old/take.mov", .audio = sound}));
        const UTF16String key = media->GetFileKey();
        const TestMediaInfoRef other = MakeMediaInfo({.path = path, .audio = sound, .modificationState = state});
        GetBackend()->GetFileCache()->ClearRegisteredFiles();
        mDocument->ExecuteAction(media->CreateSetMediaInfoAction(other, {}));
        EXPECT_EQ(media->GetFileKey() == key, isSame);
        EXPECT_EQ(!other->toldConformedPath.empty(), isSame);
    }
}

TEST_F(MediaFiles, AreConformedAnewOnlyAfterAChangeOfTheFileOrItsSettings)
{
    const MediaRef media = Add(MakeMedia({.audio = AudioFormat{.needsConforming = true}}));
    const TestMediaInfoRef info = InfoOf(media);
    const UTF16String conformed = AudioOf(media)->GetFilePath();
    MF::BinaryData prefs;
    const std::function<void()> changes[] = {
        [&] { info->file.modificationState = {2}, info->Announce(MediaInfoChangedMessage()); },
        [&] { mDocument->ExecuteAction(media->CreateSetImporterPrefsAction({7})); },
        [&] { media->ChangeImporterSettings(provider, nullptr, prefs); }};
    for (const auto& change : changes) {
        info->Announce(MediaInfoChangedMessage());
        EXPECT_EQ(info->toldConformedPath, conformed);
        change();
        EXPECT_EQ(info->toldConformedPath, u"");
    }
}

TEST_F(MediaFiles, KeepTheirConformedSoundThroughASaveWhileTheyAreAway)
{
    const TemporaryFolder folder;
    const UTF16String conformed = folder / u"sound";
    WriteWholeFile(conformed, "sound");
    const MediaRef media = Add(MakeOfflineMedia());
    AudioOf(media)->StoreConformedAudioPath(conformed);
    const IFileCacheRef files = GetBackend()->GetFileCache();
    files->AddContextFile(u"Project", conformed, media);
    PreProcessContext context(u"Project", files->CreateTag(), u"/Project");
    media->PreSave(context);
    files->CommitTag(context.GetName(), context.GetNumber());
    files->PurgeContext(u"Project");
    EXPECT_EQ(ReadWholeFile(conformed), "sound");
}

TEST_F(MediaFiles, KeepTheirKeyBesideAnotherProject)
{
    const MediaRef saved(MakeMedia());
    const auto tree = Write(saved);
    GetBackend()->GetFileCache()->ClearRegisteredFiles();
    const IMediaRef ofOther = MakeMedia(InfoOf(saved)->file);
    const MediaRef opened(Read(*tree));
    PostProcessContext context;
    opened->PostLoad(mLoadSupport, context, true);
    EXPECT_FALSE(opened->IsOffline());
    EXPECT_EQ(opened->GetFileKey(), saved->GetFileKey());
    EXPECT_NE(opened->GetFileKey(), ofOther->GetFileKey());
}

// An edit that throws changes nothing. Undo and redo lead where they should, and the next word finds the file whole.
TEST_F(MediaFiles, StayWholeWheneverTheirImporterFails)
{
    const MediaRef media = Add(MakeMedia());
    const TestMediaInfoRef first = InfoOf(media), second = MakeMediaInfo({.duration = TickTime(3.0)});
    const auto failAfter = [&](int calls) { first->callsUntilFailure = second->callsUntilFailure = calls; };
    const auto announce = [&] {
        failAfter(-1);
        for (const TestMediaInfoRef& info : {first, second}) info->Announce(MediaInfoChangedMessage());
    };
    const std::pair<IActionRef, TestMediaInfoRef> kEdits[] = {{media->CreateSetImporterPrefsAction({1, 2}), first},
                                                              {media->CreateSetMediaInfoAction(second, {}), second}};
    for (const auto& [edit, asked] : kEdits) {
        const std::string before = Saved(media);
        for (int calls = 0;; ++calls) {
            asked->callsUntilFailure = calls;
            try {
                mDocument->ExecuteAction(edit);
                break;
            } catch (const std::runtime_error&) {}
            EXPECT_EQ(Saved(media), before) << "after " << calls;
            EXPECT_EQ(media->GetMediaInfo(), IMediaInfoRef(first)) << "after " << calls;
        }
        announce();
        const std::string after = Saved(media);
        EXPECT_NE(after, before);
        for (int calls = 0; calls < 20; ++calls)
            for (const bool isUndo : {true, false}) {
                failAfter(calls);
                isUndo ? mDocument->Undo() : mDocument->Redo();
                announce();
                EXPECT_EQ(Saved(media), isUndo ? before : after) << "after " << calls;
                EXPECT_FALSE(media->IsOffline());
            }
    }
}

// The importer may take it back, and the media would wait for it for ever.
TEST_F(MediaFiles, GetNoFurtherStreamThatCannotBeOpened)
{
    const MediaRef media = Add(MakeMedia({.audio = kNone}));
    const TestMediaInfoRef info = MakeMediaInfo({.hasSoundThatOpens = false});
    mDocument->ExecuteAction(media->CreateSetMediaInfoAction(info, {}));
    info->file.audio = kNone;
    info->Announce(MediaInfoChangedMessage());
    EXPECT_EQ(media->GetOfflineReason(), kMediaOffline_None);
}

TEST_F(MediaFiles, KeepTheirPathWhileTheirImporterTellsNone)
{
    const MediaRef media = Add(MakeMedia());
    const kelcore::UTF16String path = media->GetFilePath();
    const TestMediaInfoRef info = MakeMediaInfo({.path = path});
    info->file.path.clear();
    mDocument->ExecuteAction(media->CreateSetMediaInfoAction(info, {}));
    EXPECT_TRUE(media->IsOffline());
    EXPECT_EQ(media->GetFilePath(), path);
}

// Such as a title that the host draws.
TEST_F(MediaFiles, NeedNoPathIfTheyNeverHadOne)
{
    const IVideoSourceRef source = MakeGeneratedSource(u"Title");
    const TestMediaInfoRef info{IMediaInfoRef(source)};
    info->file.path.clear();
    IMediaRef title;
    MediaFactory::CreateGeneratedMedia(u"", source, title);
    info->file.modificationState = {2}; // another text
    info->Announce(MediaInfoChangedMessage());
    EXPECT_FALSE(title->IsOffline());
}

TEST_F(MediaFiles, CanBeCopiedWhileTheirImporterFails)
{
    const MediaRef media = Add(MakeMedia());
    const TestMediaInfoRef info = InfoOf(media);
    for (int calls = 0; calls < 5; ++calls) {
        info->callsUntilFailure = calls;
        const IMediaRef copy = media->Clone();
        info->callsUntilFailure = -1;
        info->Announce(MediaInfoChangedMessage());
        EXPECT_FALSE(copy->IsOffline());
    }
}

TEST_F(MediaFiles, PassOnTheSettingsOfTheirImporter)
{
    const MediaRef media = Add(MakeMedia());
    const TestMediaInfoRef info = InfoOf(media);
    CheckEdit(media, media->CreateSetImporterPrefsAction({1, 2}));
    mDocument->ExecuteAction(media->CreateSetDependencyAction(u"Font", u"/font"));
    EXPECT_THAT(info->toldPrefs, ElementsAre(1, 2));
    EXPECT_EQ(info->toldDependencies.at(u"Font"), u"/font");
    EXPECT_EQ(Heard(), std::vector<std::string>(4, "changed"));

    MF::BinaryData prefs;
    info->pathAfterNewSettings = MakeMediaInfo({.duration = TickTime(3.0)})->file.path;
    EXPECT_EQ(media->ChangeImporterSettings(provider, nullptr, prefs), 0);
    EXPECT_EQ(media->GetFilePath(), info->pathAfterNewSettings);
    EXPECT_EQ(media->GetDuration(), TickTime(3.0));
    EXPECT_EQ(MakeOfflineMedia()->ChangeImporterSettings(provider, nullptr, prefs), -1);
}

TEST_F(MediaFiles, TellTheHostHowTheirStreamsAreInterpreted)
{
    const VideoFormat film{.rate = kFrameRate_VideoNTSC, .carriesPulldown = true}, video{.rate = kFrameRate_VideoNTSC};
    const struct {
        MediaFile file;
        std::optional<PixelAspectRatio> userRatio;
        int videoDisplay, audioDisplay;
        bool carriesPulldown;
    } kCases[] = {{{.video = video}, PixelAspectRatio(4, 3), 102, 200, false},
                  {{.video = video, .audio = kNone, .logging = Logging{.isDropFrame = false}}, kNone, 103, 999, false},
                  {{.video = film}, kNone, 110, 200, true},
                  {{.video = kNone}, kNone, 999, 200, false}};
    for (const auto& [file, userRatio, videoDisplay, audioDisplay, carriesPulldown] : kCases) {
        const MediaRef media = Add(MakeMedia(file));
        if (userRatio) mDocument->ExecuteAction(VideoOf(media)->CreateOverridePixelAspectRatioAction(true, *userRatio));
        media->SendStreamSettings(7);
        const TestMediaInfo::StreamSettings told = InfoOf(media)->toldSettings;
        EXPECT_EQ(std::tuple(told.value, told.userRatio, told.videoDisplay, told.audioDisplay, told.carriesPulldown),
                  std::tuple(7u, userRatio, videoDisplay, audioDisplay, carriesPulldown));
    }
    MakeOfflineMedia()->SendStreamSettings(7); // to nobody
}

TEST_F(MediaFiles, AreRefreshedAndDeletedThroughTheFileCache)
{
    const TemporaryFolder folder;
    const IFileCacheRef cache = GetBackend()->GetFileCache();
    for (const bool isOnline : {true, false}) {
        const UTF16String path = folder / u"Clip.mov";
        WriteWholeFile(path, "pictures");
        const MediaRef media = Add(MakeMedia({.path = path}));
        EXPECT_TRUE(media->IsFileOnDisk());

        bool hasFailed = false;
        InfoOf(media)->refreshResult = isOnline ? 0 : kResult_MediaUnreadable;
        cache->RefreshFile(path, hasFailed);
        EXPECT_EQ(media->GetOfflineReason(), isOnline ? kMediaOffline_None : kMediaOffline_Unreadable);

        EXPECT_GE(cache->DeleteFile(path), 0);
        EXPECT_FALSE(ORX::PathUtils::ExistsOnDisk(path)) << isOnline;
    }
}

TEST_F(MediaFiles, LoseAndFindTheirSoundThroughTheFileCache)
{
    const MediaRef media = Add(MakeMedia());
    for (const bool hasSound : {false, true}) {
        InfoOf(media)->file.audio = hasSound ? std::optional(AudioFormat()) : kNone;
        bool hasFailed = false;
        GetBackend()->GetFileCache()->RefreshFile(media->GetFilePath(), hasFailed);
        EXPECT_EQ(bool(AudioOf(media)->GetSourceRef()), hasSound);
        EXPECT_FALSE(media->IsOffline());
    }
}

TEST_F(MediaFiles, ConformOnlyWhileTheyAreNeeded)
{
    struct Project final : TestNode {
        Project() { SetRoot(this); }
        ORX::ConstString GetRootString() override { return u"/project"; }
    };
    TestNodeRef project = ORX::NewInstance<Project>();
    MediaRef media(MakeMedia({.audio = AudioFormat{.needsConforming = true}}));
    const TestConformingSourceRef first = ConformOf(media);
    media->StartAudioConform();
    EXPECT_FALSE(first->isRunning);

    project->Add(media);
    media->StartAudioConform();
    Listen(AudioOf(media), kTime_Zero, 1);
    EXPECT_TRUE(first->isRunning && first->isAwaited);

    first->conformedTime = TickTime(1.0);
    media->RestartAudioConform();
    EXPECT_TRUE(first->isRunning); // the project still has it
    project->Remove(media);
    media->RestartAudioConform();
    const TestConformingSourceRef second = ConformOf(media);
    EXPECT_FALSE(first->isRunning || second == first || second->isRunning);

    project->Add(media);
    media->StartAudioConform();
    EXPECT_TRUE(second->isRunning);
    project = nullptr;
    media = nullptr;
    EXPECT_FALSE(second->isRunning);
}

TEST_F(MediaFiles, AreStoredWhole)
{
    const ORX::UInt64 kStreamNumber = 0x123456789;
    const MediaRef media = ReadOld<Media>(
        19, "<Node Version='1'/><FilePath>/films/media/a.mov</FilePath><StreamNumber>" + std::to_string(kStreamNumber) +
                "</StreamNumber><ActualMediaFilePath>/a.raw</ActualMediaFilePath>");
    media->SetDependency(u"Font", u"/font");
    const auto tree = Write(media);
    for (const ORX::ORXUnknownRef& read : {Read(*tree), StreamLoader().Read(*tree)}) {
        EXPECT_EQ(MediaRef(read)->GetStreamNumber(), kStreamNumber);
        EXPECT_EQ(MediaRef(read)->GetDependency(u"Font"), u"/font");
        EXPECT_THAT(Saved(read), testing::HasSubstr("ActualMediaFilePath = /a.raw"));
    }

    PreProcessContext context(u"name", 1, u"/films/projects/Film.ktproj");
    media->PreSave(context);
    EXPECT_THAT(Saved(media), testing::HasSubstr("RelativePath = ../media/a.mov"));
    EXPECT_EQ(Saved(media), Print(*tree));
}

TEST_F(MediaFiles, ReadOldForms)
{
    const std::string node = "<Node Version='1'/>", type = "<StreamType>3</StreamType>";
    const std::string synthetic = "<Synthetic>true</Synthetic>";
    const struct {
        int version;
        std::string content;
        UTF16String path;
        std::string importer;
    } kCases[] = {{6, type, u"3", "42008e7a"},
                  {6, "<FilePath>/a</FilePath>", u"/a", "1fa18bfa"},
                  {10, type, u"", "1fa18bfa"},
                  {10, synthetic, u"0", "42008e7a"},
                  {12, synthetic + type, u"3", "00000000"},
                  {13, synthetic + type, u"", "00000000"}};
    for (const auto& [version, content, path, importer] : kCases) {
        const MediaRef media = ReadOld<Media>(version, node + content);
        EXPECT_EQ(media->GetFilePath(), path) << version;
        EXPECT_EQ(media->GetImplementationID().AsUTF8String().substr(0, 8), importer) << version;
    }
    EXPECT_FALSE(ReadOld<Media>(1, node));
    EXPECT_THAT(Saved(ReadOld<Media>(2, node)), testing::HasSubstr("ConformedAudioRate = 5292000"));

    const MediaRef media = ReadOld<Media>(
        14, node + "<Streams Version='1'><Stream Index='0' ObjectRef='2'/><Stream Index='1' ObjectRef='3'/></Streams>",
        Element<VideoStream>(11, "", 2) + Element<VideoStream>(11, "<CodecType>7</CodecType>", 3));
    EXPECT_EQ(VideoOf(media)->GetCodecType(), 7u);
    EXPECT_EQ(VideoOf(media)->GetMedia(), media);
}

TEST_F(MediaEdits, SetTheStartThatIsStored)
{
    const Logging logging{.start = TickTime(1.0), .alternateStart = TickTime(2.0), .usesAlternateStart = true};
    const MediaRef media = Add(MakeMedia({.logging = logging}));
    CheckEdit(media, media->CreateSetStartAction(TickTime(5.0)));
    EXPECT_EQ(media->GetStart(), TickTime(2.0));
    EXPECT_EQ(IMediaRef(Read(*Write(media)))->GetStart(), TickTime(2.0)); // before its file is found
}

TEST_F(MediaEdits, ShowWhatTheUserSaysToEveryReader)
{
    const MediaRef media = Add(MakeMedia({.logging = Logging{.start = TickTime(1.0)}}));
    mDocument->ExecuteAction(media->CreateSetStartAction(TickTime(5.0)));
    mDocument->ExecuteAction(AudioOf(media)->CreateSetChannelTypeAction(MF::kAudioChannelType_51));
    EXPECT_THAT(Saved(media), testing::HasSubstr("Start = " + std::to_string(TickTime(5.0).GetTicks())));
    EXPECT_THAT(Saved(AudioOf(media)),
                testing::HasSubstr("ChannelType = " + std::to_string(int(MF::kAudioChannelType_51))));

    const auto ticks = [](double seconds) { return std::to_string(TickTime(seconds).GetTicks()); };
    const MediaRef old = ReadOld<Media>(19, "<Node Version='1'/><Start>" + ticks(1.0) + "</Start><OverriddenStart>" +
                                                ticks(5.0) + "</OverriddenStart>");
    EXPECT_EQ(old->GetStart(), TickTime(5.0));
    old->SetStart(kTime_Invalid);
    EXPECT_EQ(old->GetStart(), TickTime(1.0));
}

TEST_F(MediaEdits, GiveBackWhatReadingTheFileWithOtherPreferencesTook)
{
    const MediaFile whole{.logging = Logging{.start = TickTime(1.0)}};
    for (const MediaFile& withNewPrefs : {whole, MediaFile{.video = kNone}, MediaFile{.audio = kNone}}) {
        const MediaRef media = Add(MakeMedia(whole));
        const TestMediaInfoRef info = InfoOf(media);
        mDocument->ExecuteAction(media->CreateSetStartAction(TickTime(5.0)));
        mDocument->ExecuteAction(AudioOf(media)->CreateSetChannelTypeAction(MF::kAudioChannelType_51));
        const std::string before = Saved(media);

        info->file.video = withNewPrefs.video;
        info->file.audio = withNewPrefs.audio;
        mDocument->ExecuteAction(media->CreateSetImporterPrefsAction({1}));
        info->file.video = whole.video;
        info->file.audio = whole.audio;
        mDocument->Undo();
        EXPECT_EQ(Saved(media), before);
        EXPECT_EQ(media->GetMediaInfo(), info);
        EXPECT_TRUE(info->toldPrefs.empty());
    }
}

TEST_F(MediaEdits, TakeOfflineUntilUndone)
{
    const MediaRef media = Add(MakeMedia({.audio = AudioFormat{.needsConforming = true}}));
    const TestMediaInfoRef info = InfoOf(media);
    const TestConformingSourceRef conform = ConformOf(media);
    EXPECT_THROW(mDocument->ExecuteAction(media->CreateSetOfflineAction(0)), kelcore::config::Error);
    CheckEdit(media, media->CreateSetOfflineAction(kMediaOffline_UserRequest));
    EXPECT_THAT(Heard(), ElementsAre("offline", "changed", "online", "changed", "offline"));
    EXPECT_FALSE(conform->isRunning || VideoOf(media)->GetSourceRef());
    EXPECT_EQ(Reopen(media)->GetMediaState(true), kMediaState_Offline);

    mDocument->Undo();
    EXPECT_EQ(media->GetMediaInfo(), info);
    EXPECT_TRUE(conform->isRunning && VideoOf(media)->GetSourceRef());
    info->Announce(MediaInfoDeletedMessage());
    EXPECT_TRUE(media->IsOffline());
}

TEST_F(MediaEdits, LinkToAnotherFileUntilUndone)
{
    const MediaFile silent{.audio = kNone};
    for (const IMediaRef& made : {MakeMedia(silent), MakeOfflineMedia(silent)}) {
        const MediaRef media = Add(made);
        const TestMediaInfoRef old = InfoOf(media), other = MakeMediaInfo({.duration = TickTime(3.0)});
        CheckEdit(media, media->CreateSetMediaInfoAction(other, {}));
        EXPECT_EQ(media->GetDuration(), TickTime(3.0));
        if (old) old->Announce(MediaInfoDeletedMessage());
        EXPECT_FALSE(media->IsOffline());

        // The stream that came with the file is the same after a redo.
        mDocument->ExecuteAction(AudioOf(media)->CreateSetChannelTypeAction(MF::kAudioChannelType_51));
        mDocument->Undo(2);
        EXPECT_EQ(media->GetMediaInfo(), old);
        mDocument->Redo(2);
        EXPECT_EQ(AudioOf(media)->GetChannelType(), MF::kAudioChannelType_51);
    }
}

TEST_F(MediaEdits, LinkToPicturesWithoutSoundUntilUndone)
{
    const AudioFormat sound{.needsConforming = true};
    const MediaRef media = Add(MakeMedia({.path = u"/old/take.mov", .audio = sound}));
    const TestMediaInfoRef graded = MakeMediaInfo({.path = u"/graded/take.mov", .audio = kNone});
    CheckEdit(media, media->CreateSetMediaInfoAction(graded, {}));
    for (const MediaRef& silent : {media, Reopen(media, true)}) {
        EXPECT_FALSE(silent->IsOffline());
        EXPECT_FALSE(AudioOf(silent)->GetSourceRef());
    }

    mDocument->Undo();
    EXPECT_TRUE(AudioOf(media)->GetSourceRef());
    graded->file.audio = sound;
    mDocument->Redo();
    EXPECT_EQ(graded->toldConformedPath, ConformOf(media)->GetFilePath());
    graded->file.audio = kNone;
    graded->Announce(MediaInfoChangedMessage());
    media->Replace(u"/new.mov", u"New", {}, true, true, true, {});
    EXPECT_FALSE(AudioOf(media)->GetSourceRef());
}

TEST_F(MediaEdits, KeepWhatTheUserSaidOfAFileThatHasMoved)
{
    const MediaRef media = Add(MakeMedia({.path = u"/old/take.mov", .logging = Logging{}}));
    mDocument->ExecuteAction(media->CreateSetStartAction(TickTime(5.0)));
    mDocument->ExecuteAction(AudioOf(media)->CreateSetChannelTypeAction(MF::kAudioChannelType_51));
    const auto describe = [&] { return std::pair(media->GetStart(), AudioOf(media)->GetChannelType()); };
    const auto said = describe();
    InfoOf(media)->Announce(Deprecated::MediaMetaDataLoggingInfoChangedMessage());
    EXPECT_EQ(describe(), said);
    const auto link = [&](const UTF16String& path) {
        const TestMediaInfoRef file = MakeMediaInfo({.path = path, .logging = Logging{.start = TickTime(1.0)}});
        mDocument->ExecuteAction(media->CreateSetMediaInfoAction(file, {}));
    };
    link(u"/new/take.mov");
    EXPECT_EQ(describe(), said);
    link(u"/new/other.mov");
    EXPECT_EQ(describe(), std::pair(TickTime(1.0), MF::kAudioChannelType_Stereo));
    mDocument->Undo();
    EXPECT_EQ(describe(), said);

    InfoOf(media)->file.logging->start = TickTime(2.0); // the user has changed the file itself
    InfoOf(media)->Announce(Deprecated::MediaMetaDataLoggingInfoChangedMessage());
    EXPECT_EQ(media->GetStart(), TickTime(2.0));
}

TEST_F(MediaEdits, GoOfflineWithAFileThatDoesNotFit)
{
    const MediaRef media = Add(MakeMedia({.path = u"/old/take.mov"}));
    const TestMediaInfoRef other = MakeMediaInfo({.video = kNone});
    mDocument->ExecuteAction(media->CreateSetMediaInfoAction(other, {}));
    EXPECT_EQ(media->GetOfflineReason(), kMediaOffline_StreamMissing);
    EXPECT_EQ(media->GetStreamCount(kMediaType_Any), 2u);
    EXPECT_EQ(media->GetFilePath(), other->file.path); // which the next load looks for
    EXPECT_THAT(Heard(), ElementsAre("offline"));
    mDocument->Undo();
    EXPECT_EQ(media->GetFilePath(), u"/old/take.mov");

    media->RemoveStreams(false, false);
    Heard();
    mDocument->ExecuteAction(media->CreateSetMediaInfoAction(MakeMediaInfo({.video = kNone, .audio = kNone}), {}));
    EXPECT_EQ(media->GetOfflineReason(), kMediaOffline_Unreadable);
    EXPECT_THAT(Heard(), ElementsAre("offline"));
}

} // namespace

} // namespace BE::Test
