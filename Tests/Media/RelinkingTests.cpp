#include <future>
#include <semaphore>
#include <thread>

#include "Media/RelinkQueue.h"
#include "MediaTest.h"
#include "ORX/Registry.h"

namespace BE::Test {

namespace {

// Hears on the thread of the test.
struct StatusHandler final : IMediaInfoStatusHandler {
    ORX_OBJECT(StatusHandler, IMediaInfoStatusHandler)
public:
    void MediaInfoRelinked(const UTF16String& inPath, ORX::UInt32 inCompleted, ORX::UInt32 inRequested) override
    {
        paths.push_back(inPath);
        EXPECT_EQ(inCompleted, paths.size());
        requested = inRequested;
    }
    std::vector<UTF16String> paths;
    ORX::UInt32 requested = 0;
};

struct Relinking : MediaTest {
    Relinking() { SetMediaInfoStatusHandler(mStatus); }
    bool AwaitReports(std::size_t inCount)
    {
        return DeliverUntil([&] { return mStatus->paths.size() >= inCount; });
    }
    const ORX::InterfaceRef<StatusHandler> mStatus = ORX::NewInstance<StatusHandler>();
};

// In a process of its own, because there is no way back.
TEST(RelinkingDeathTest, HappensAtOnceAfterTheHostHasDisabledTheBackground)
{
    const auto isOnlineAfterLoad = [] {
        const MediaHost host;
        DisableAsyncMediaRelinking();
        const MediaRef media(MakeOfflineMedia());
        PostProcessContext context;
        media->PostLoad(ORX::NewInstance<HostLoadSupport>(), context, false);
        return media->GetMediaState(false) == kMediaState_Online;
    };
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(std::_Exit(isOnlineAfterLoad() ? 0 : 1), testing::ExitedWithCode(0), "");
}

TEST_F(Relinking, BringsBackWhatFilesDoNotHold)
{
    const IMediaRef saved = MakeMedia({.audio = AudioFormat{.needsConforming = true}});
    mDocument->ExecuteAction(VideoOf(saved)->CreateOverrideFrameRateAction(true, kFrameRate_VideoPAL_HD));
    const MediaRef media = Add(Reopen(saved));
    EXPECT_EQ(media->GetMediaState(false), kMediaState_Pending);
    EXPECT_EQ(AudioOf(media)->GetSpeed(), 2.0); // it may never be found
    EXPECT_EQ(mLoadSupport->status->missingMedia.size(), 1u);

    ASSERT_TRUE(AwaitReports(1));
    EXPECT_EQ(media->GetMediaState(false), kMediaState_Online);
    EXPECT_EQ(AudioOf(media)->GetSpeed(), 2.0);
    EXPECT_TRUE(TestConformingSourceRef(AudioOf(media)->GetSourceRef())->isRunning);
    EXPECT_EQ(Saved(media), Saved(saved));
    EXPECT_THAT(Heard(), ElementsAre("online"));
    EXPECT_EQ(mStatus->requested, 1u);
}

TEST_F(Relinking, KeepsTheRateThatTheUserGaveTheSound)
{
    const IMediaRef saved = MakeMedia();
    const AudioStreamRef sound = AudioOf(saved);
    const auto speedAfterLoad = [&] {
        const IMediaRef media = Reopen(saved);
        EXPECT_TRUE(AwaitRelink(media));
        return AudioOf(media)->GetSpeed();
    };
    mDocument->ExecuteAction(VideoOf(saved)->CreateOverrideFrameRateAction(true, kFrameRate_VideoPAL_HD));
    EXPECT_EQ(sound->GetSpeed(), 2.0); // that of the pictures
    EXPECT_EQ(speedAfterLoad(), 2.0);
    const VideoFormat fast{.rate = kFrameRate_VideoPAL_HD}; // a file that has this rate itself
    mDocument->ExecuteAction(saved->CreateSetMediaInfoAction(MakeMediaInfo({.video = fast}), {}));
    EXPECT_EQ(sound->GetSpeed(), 1.0);
    mDocument->Undo();
    EXPECT_EQ(sound->GetSpeed(), 2.0);
    const auto rewriteFile = [&](const VideoFormat& format) {
        InfoOf(saved)->file.video = format;
        InfoOf(saved)->Announce(Deprecated::MediaInfoChangedMessage());
    };
    rewriteFile(fast);
    EXPECT_EQ(sound->GetSpeed(), 1.0);
    rewriteFile({});
    EXPECT_EQ(sound->GetSpeed(), 2.0);
    mDocument->Undo();
    EXPECT_EQ(sound->GetSpeed(), 1.0);

    mDocument->ExecuteAction(sound->CreateOverrideFrameRateAction(true, kFrameRate_Audio96000));
    EXPECT_EQ(speedAfterLoad(), 2.0);
    mDocument->ExecuteAction(VideoOf(saved)->CreateOverrideFrameRateAction(true, kFrameRate_Film24));
    EXPECT_EQ(speedAfterLoad(), 2.0);
    InfoOf(saved)->Announce(Deprecated::MediaInfoChangedMessage());
    EXPECT_EQ(sound->GetSpeed(), 2.0);
    mDocument->ExecuteAction(sound->CreateOverrideFrameRateAction(false, {}));
    EXPECT_EQ(sound->GetSpeed(), 24.0 / 25.0); // that of the pictures again
    EXPECT_EQ(speedAfterLoad(), sound->GetSpeed());
}

TEST_F(Relinking, TurnsEveryFailureIntoAReason)
{
    const auto fail = [](ORX::UInt32 code) { return [=](UTF16String&) { return ORX::Result(code); }; };
    const struct {
        std::function<ORX::Result(UTF16String&)> script;
        ORX::UInt32 reason;
        FrameRate userRate = kFrameRate_VideoPAL;
    } kCases[] = {{fail(0xA00C012C), 2},
                  {fail(0xA00C012D), 1},
                  {fail(0xA00C012E), 3},
                  {fail(0xA00C0130), 1},
                  {fail(0xA00C0131), 9},
                  {fail(0xA00F0007), 0},
                  {fail(0xA00F0001), 3},
                  {[](UTF16String&) -> ORX::Result { throw std::runtime_error("importer"); }, 3},
                  {[](UTF16String& path) { return path = MakeMediaInfo({.video = kNone})->file.path, 0; }, 6},
                  {nullptr, 3, kFrameRate_Zero}}; // breaks a contract while the answer is taken in
    for (const auto& [script, reason, userRate] : kCases) {
        provider->script = script;
        const IMediaRef saved = MakeMedia();
        VideoOf(saved)->SetFrameRateOverride(userRate);
        const MediaRef media = Add(Reopen(saved));
        ASSERT_TRUE(AwaitReports(mStatus->paths.size() + 1));
        EXPECT_EQ(media->GetMediaState(false), kMediaState_Offline);
        EXPECT_EQ(media->GetOfflineReason(), reason);
        EXPECT_EQ(Heard().back(), "online");
    }
}

TEST_F(Relinking, HappensAtOnceUnlessAProjectWithFilesIsOpened)
{
    const IMediaRef saved = MakeMedia();
    provider->correctedPrefs = {7};
    const MediaRef preview = Reopen(saved, true);
    EXPECT_FALSE(preview->IsOffline());
    EXPECT_THAT(preview->GetImporterPrefs(), ElementsAre(7));
    EXPECT_FALSE(Reopen(MakeMedia({.path = u"Bars"}))->IsOffline());

    ORX::RegistryKey settings;
    settings.Create(ORX::GetRegistrySettingsKey());
    settings.SetUInt32Value("DisableNewMediaRelinking", 1);
    EXPECT_FALSE(Reopen(saved)->IsOffline());
    settings.SetUInt32Value("DisableNewMediaRelinking", 0);

    mLoadSupport->loadMode = kLoadMode_NewAudioIDs;
    const MediaRef imported = Reopen(saved);
    EXPECT_FALSE(imported->IsOffline());
    EXPECT_NE(imported->GetUniqueID(), MediaRef(saved)->GetUniqueID());

    EXPECT_EQ(Reopen(Media::CreateInstance())->GetOfflineReason(), kMediaOffline_FileNotFound);
    EXPECT_TRUE(mStatus->paths.empty());
}

TEST_F(Relinking, TakesUpAgainWhatWasFlushed)
{
    PauseMediaInfoRelinking();
    const MediaRef media = Reopen(MakeMedia()), clone(media->Clone());
    media->RequestRelink(false);
    FlushMediaInfoRelinking();
    EXPECT_EQ(media->GetMediaState(false), kMediaState_Pending);
    EXPECT_TRUE(AwaitRelink(media) && AwaitRelink(clone));
    EXPECT_FALSE(media->IsOffline() || clone->IsOffline());
    EXPECT_EQ(provider->askedCount, 2);
}

TEST_F(Relinking, ServesACopyThatWasMadeWhileItsFileWasLookedFor)
{
    PauseMediaInfoRelinking();
    const IMediaRef copy = Reopen(MakeMedia({.audio = AudioFormat{.needsConforming = true}}))->Clone();
    ResumeMediaInfoRelinking();
    ASSERT_TRUE(DeliverUntil([&] { return copy->GetMediaState(false) == kMediaState_Online; }));
    EXPECT_TRUE(TestConformingSourceRef(AudioOf(copy)->GetSourceRef())->isRunning);
}

TEST_F(Relinking, ServesBothOfAProjectThatIsOpenTwice)
{
    PauseMediaInfoRelinking();
    const IMediaRef saved = MakeMedia(), first = Reopen(saved), second = Reopen(saved);
    ResumeMediaInfoRelinking();
    ASSERT_TRUE(AwaitReports(2));
    EXPECT_FALSE(first->IsOffline() || second->IsOffline());
}

// As when a project is closed at once and the right one opened.
TEST_F(Relinking, TellsNothingOfWhatWasRequestedBeforeAReset)
{
    PauseMediaInfoRelinking();
    const MediaRef before = Reopen(MakeMedia());
    ResetMediaInfoRelinkingCount();
    const MediaRef first = Reopen(MakeMedia()), second = Reopen(MakeMedia());
    ResumeMediaInfoRelinking();
    ASSERT_TRUE(AwaitRelink(before) && AwaitRelink(first) && AwaitRelink(second));
    EXPECT_THAT(mStatus->paths, testing::UnorderedElementsAre(first->GetFilePath(), second->GetFilePath()));
    EXPECT_EQ(mStatus->requested, 2u);
}

struct Comparison final : IMediaInfoStatusHandler {
    ORX_OBJECT(Comparison, IMediaInfoStatusHandler)
public:
    void MediaInfoRelinked(const UTF16String&, ORX::UInt32 inCompleted, ORX::UInt32 inRequested) override
    {
        areEqual &= inCompleted == inRequested;
    }
    bool areEqual = true;
};

// One project is loaded while another thread resets the counts for the next.
TEST_F(Relinking, CountsWhatIsRequestedDuringAResetWhollyOrNotAtAll)
{
    const auto comparison = ORX::NewInstance<Comparison>();
    SetMediaInfoStatusHandler(comparison);
    const std::jthread resetter([](std::stop_token stop) {
        while (!stop.stop_requested()) ResetMediaInfoRelinkingCount();
    });
    for (int i = 0; i < 100000; ++i) ReportCompletedRelink(u"", CountRequestedRelink());
    EXPECT_TRUE(comparison->areEqual);
}

// Every thread stays with the first media that it gets, so those show what was at the head of the queue.
TEST_F(Relinking, ServesFirstWhoeverIsWaitedFor)
{
    PauseMediaInfoRelinking();
    std::vector<MediaRef> media;
    for (int i = 0; i < 60; ++i) media.push_back(Reopen(MakeMedia()));
    for (int i = 20; i < 60; ++i) media[i]->GetMediaState(true);
    media[59]->RequestRelink(true);

    std::mutex lock;
    std::set<UTF16String> asked;
    std::promise<void> gate;
    provider->script = [&, isOpen = gate.get_future().share()](UTF16String& path) {
        std::unique_lock guard(lock);
        asked.insert(path);
        guard.unlock();
        std::shared_future(isOpen).wait();
        return 0;
    };
    ResumeMediaInfoRelinking();
    const auto wasAsked = [&](int index) {
        const std::lock_guard guard(lock);
        return asked.contains(media[index]->GetFilePath());
    };
    EXPECT_TRUE(DeliverUntil([&] { return wasAsked(59); }));
    EXPECT_FALSE(wasAsked(0) || wasAsked(58));
    gate.set_value();
    ASSERT_TRUE(AwaitReports(60));
    EXPECT_EQ(provider->askedCount, 60);
}

TEST_F(Relinking, DoesNotTakeBackWhatTheUserDidMeanwhile)
{
    const MediaRef edited = Add(Reopen(MakeMedia())), offline = Add(Reopen(MakeMedia()));
    while (provider->askedCount < 2) std::this_thread::yield();
    mDocument->ExecuteAction(edited->CreateSetImporterPrefsAction({5}));
    mDocument->ExecuteAction(offline->CreateSetOfflineAction(kMediaOffline_UserRequest));
    ASSERT_TRUE(AwaitReports(2));
    EXPECT_FALSE(edited->IsOffline());
    EXPECT_THAT(edited->GetImporterPrefs(), ElementsAre(5));
    EXPECT_EQ(offline->GetMediaState(true), kMediaState_Offline);

    mDocument->Undo();
    ASSERT_TRUE(AwaitRelink(offline));
    EXPECT_FALSE(offline->IsOffline());
}

// Notes what it is told of the streams, and finds no file.
struct Question final : IMediaInfoProvider {
    ORX_OBJECT(Question, IMediaInfoProvider)
public:
    ORX::Result GetMediaInfo(kelcore::utility::Guid&, UTF16String&, UTF16String&, MF::BinaryData&, PluginDependencyMap&,
                             bool inNumberedStills, const FrameRate& inVideoRate, const PixelAspectRatio& inRatio,
                             const ORX::ParamRect& inFrameRect, const FrameRate& inAudioRate,
                             Deprecated::IMediaInfoRef&) override
    {
        isNumberedStills = inNumberedStills;
        videoRate = inVideoRate, audioRate = inAudioRate;
        ratio = inRatio;
        frameRect = inFrameRect;
        return kResult_MediaFileNotFound;
    }
    bool isNumberedStills = false;
    FrameRate videoRate, audioRate;
    PixelAspectRatio ratio;
    ORX::ParamRect frameRect;
};

TEST_F(Relinking, TellsTheProviderWhatTheStreamsWere)
{
    const auto question = ORX::NewInstance<Question>();
    SetMediaInfoProvider(question);
    const IMediaRef saved = MakeMedia({.video = VideoFormat{.rate = kFrameRate_Film24, .isNumberedStills = true},
                                       .audio = AudioFormat{.rate = kFrameRate_Audio44100}});
    Add(Reopen(saved));
    ASSERT_TRUE(AwaitReports(1));
    EXPECT_TRUE(question->isNumberedStills);
    EXPECT_EQ(question->videoRate, kFrameRate_Film24);
    EXPECT_EQ(question->audioRate, kFrameRate_Audio44100);
    EXPECT_EQ(question->ratio, VideoOf(saved)->GetPixelAspectRatio());
    EXPECT_EQ(question->frameRect, VideoOf(saved)->GetFrameRect());
}

// Each of them sends the media back to the queue, at the same level.
TEST_F(Relinking, AsksAgainAfterEveryEditThatComesBeforeTheAnswer)
{
    std::counting_semaphore<> answers(0);
    provider->script = [&](UTF16String&) { return answers.acquire(), 0; };
    const MediaRef media = Add(Reopen(MakeMedia()));
    for (ORX::UInt8 edit = 1; edit <= 3; ++edit) {
        ASSERT_TRUE(DeliverUntil([&] { return provider->askedCount == edit; }));
        mDocument->ExecuteAction(media->CreateSetImporterPrefsAction({edit}));
        answers.release();
    }
    answers.release();
    ASSERT_TRUE(AwaitReports(1));
    EXPECT_THAT(media->GetImporterPrefs(), ElementsAre(3));
}

TEST_F(Relinking, BringsBackTheConformedSoundOfTheVersionThatHasIt)
{
    for (const bool isSameVersion : {true, false}) {
        const MediaRef media = Add(MakeMedia({.audio = AudioFormat{.needsConforming = true}}));
        const TestMediaInfoRef info = InfoOf(media);
        const MediaFile whole = info->file;
        const UTF16String conformed = AudioOf(media)->GetFilePath();
        info->file.audio = kNone;
        info->file.modificationState = {2};
        info->Announce(Deprecated::MediaInfoChangedMessage());
        EXPECT_EQ(AudioOf(media)->GetFilePath(), conformed);

        info->file.audio = whole.audio;
        if (isSameVersion) info->file.modificationState = whole.modificationState;
        MakeMediaInfo(info->file); // which the load finds
        const MediaRef loaded = Reopen(media);
        ASSERT_TRUE(AwaitRelink(loaded));
        EXPECT_EQ(InfoOf(loaded)->toldConformedPath, isSameVersion ? conformed : u"");
        info->Announce(Deprecated::MediaInfoChangedMessage());
        EXPECT_EQ(info->toldConformedPath, isSameVersion ? conformed : u"");
    }
}

// By which the renders of its pictures are found.
TEST_F(Relinking, FindsTheKeyOfAnAbsentFileAfterAnotherOneWasLinked)
{
    const std::function<ORX::Result(UTF16String&)> kAbsences[] = {
        [](UTF16String&) { return kResult_MediaFileNotFound; },
        [](UTF16String& path) { return path = MakeMediaInfo({.video = kNone})->file.path, 0; },
        nullptr}; // the user has taken it offline
    for (const auto& absence : kAbsences) {
        const IMediaRef saved = MakeMedia();
        const TestMediaInfoRef file = InfoOf(saved);
        if (!absence) mDocument->ExecuteAction(saved->CreateSetOfflineAction(kMediaOffline_UserRequest));
        GetBackend()->GetFileCache()->ClearRegisteredFiles(); // as on another day
        provider->script = absence;
        const MediaRef media = Add(Reopen(saved));
        ASSERT_TRUE(AwaitRelink(media));
        EXPECT_TRUE(media->IsOffline());

        mDocument->ExecuteAction(media->CreateSetMediaInfoAction(MakeMediaInfo(), {}));
        EXPECT_NE(media->GetFileKey(), saved->GetFileKey());
        mDocument->ExecuteAction(media->CreateSetMediaInfoAction(file, {}));
        EXPECT_EQ(media->GetFileKey(), saved->GetFileKey());
    }
}

TEST_F(Relinking, EndsWithoutAProvider)
{
    SetMediaInfoProvider(nullptr);
    const MediaRef media = Reopen(MakeMedia());
    ASSERT_TRUE(AwaitRelink(media));
    EXPECT_EQ(media->GetOfflineReason(), kMediaOffline_None);
}

TEST_F(Relinking, RunsBesideReadingSavingDeletingAndRendering)
{
    provider->script = [count = std::make_shared<std::atomic<int>>()](UTF16String&) {
        const int number = ++*count;
        if (number % 11 == 0) throw std::runtime_error("importer");
        return number % 5 == 0 ? kResult_MediaFileNotFound : 0;
    };
    const TemporaryFolder folder;
    const IFileCacheRef cache = GetBackend()->GetFileCache();
    std::vector<MediaRef> media;
    PauseMediaInfoRelinking();
    for (int i = 0; i < 200; ++i) {
        const MediaRef opened = Reopen(MakeMedia({.path = folder / kelcore::utility::NumberToString(i)}));
        if (i % 10) media.push_back(Add(opened));
    }
    mLoadSupport->status->missingMedia.clear(); // the end of every tenth

    std::jthread renderer([&](std::stop_token stop) {
        for (std::size_t i = 0; !stop.stop_requested(); i += 7) Listen(AudioOf(media[i % media.size()]), kTime_Zero, 8);
    });
    std::jthread deleter([&] {
        for (const MediaRef& one : media) cache->DeleteFile(one->GetFilePath());
    });
    ResumeMediaInfoRelinking();
    for (std::size_t i = 0; i < media.size(); ++i) {
        if (i == 40) PauseMediaInfoRelinking();
        if (i == 60) FlushMediaInfoRelinking();
        EXPECT_EQ(media[i]->GetDuration(), TickTime(10.0));
        Saved(media[i]);
        ORX::Messaging::DeliverPosted();
    }
    for (const MediaRef& one : media) ASSERT_TRUE(AwaitRelink(one));
    EXPECT_EQ(provider->askedCount, 180);
    EXPECT_EQ(mStatus->paths.size(), 180u);

    // The engine stops with these on their way.
    for (int i = 0; i < 50; ++i) Add(Reopen(media[i]));
}

} // namespace

} // namespace BE::Test
