#include "BE/Media/MediaFactory.h"
#include "BE/Media/MediaMessages.h"
#include "BE/Media/Relinking.h"
#include "BE/Stream/ISettableSourceProperties.h"
#include "Content/AudioMediaContent.h"
#include "Content/VideoMediaContent.h"
#include "ContentTest.h"
#include "Core/CannotBeSaved.h"
#include "Media/IMediaPrivate.h"
#include "Support/TestImporter.h"
#include "kelcore/Debug.h"

namespace BE::Test {
namespace {

using Deprecated::IMediaRef;

IContentRef SoundOf(const IMediaRef& inMedia)
{
    return AudioMediaContent::Create(inMedia, Deprecated::IAudioStreamRef(inMedia->GetStream(kMediaType_Audio)));
}
IContentRef PicturesOf(const IMediaRef& inMedia)
{
    return VideoMediaContent::Create(inMedia, Deprecated::IVideoStreamRef(inMedia->GetStream(kMediaType_Video)));
}

// The host notices that the file is another one.
void ChangeFile(const IMediaRef& inMedia, double inSeconds = 10.0)
{
    const TestMediaInfoRef info = InfoOf(inMedia);
    info->file.duration = TickTime(inSeconds);
    ++info->file.modificationState[0];
    info->Announce(Deprecated::MediaInfoChangedMessage());
}

using MediaContents = ContentTest;

TEST_F(MediaContents, PlayWhatLiesBetweenTheirBoundaries)
{
    const IContentRef content = Add(SoundOf(MakeMedia({.logging = Logging{.start = TickTime(100.0)}})));
    const auto describe = [&] {
        return std::tuple(content->GetDuration().ToSeconds(), content->GetCurrentDuration().ToSeconds(),
                          IMediaContentRef(content)->GetSourceStart().ToSeconds(),
                          Listen(content, kTime_Zero, 1)[0][0] / kRampStep / 48000, HashOf(content), TakeTold());
    };
    const auto whole = std::tuple(10.0, 10.0, 100.0, 0.0f, HashOf(content), "changed ");
    Bound(content, 2, 5);
    const auto bounded = std::tuple(3.0, 3.0, 102.0, 2.0f, HashOf(content), "changed ");
    EXPECT_EQ(describe(), bounded);
    Bound(content, 3, 6);
    EXPECT_NE(std::get<4>(describe()), std::get<4>(bounded));
    mDocument->Undo();
    EXPECT_EQ(describe(), bounded);
    mDocument->Undo();
    EXPECT_EQ(describe(), whole);
}

TEST_F(MediaContents, GrowWithTheirFileAndNeverShrink)
{
    const IMediaRef media = MakeMedia();
    const IContentRef sound = Add(SoundOf(media)), pictures = Add(PicturesOf(media)->Clone(false));
    const ORX::HashValue before = HashOf(sound);
    ChangeFile(media);
    EXPECT_NE(HashOf(sound), before);
    EXPECT_NE(TakeTold().find("changed changed "), std::string::npos);

    ChangeFile(media, 12);
    ChangeFile(media, 8);
    for (const IContentRef& content : {sound, pictures}) {
        EXPECT_EQ(content->GetDuration(), TickTime(12.0));
        EXPECT_EQ(content->GetCurrentDuration(), TickTime(8.0));
    }
    TakeTold();
    InfoOf(media)->Announce(Deprecated::MediaMetaDataChangedMessage());
    EXPECT_EQ(TakeTold(), "info info ");
}

TEST_F(MediaContents, ShrinkWhenALongerFileIsUnlinked)
{
    const IMediaRef media = MakeMedia();
    const IContentRef sound = Add(SoundOf(media)), pictures = Add(PicturesOf(media));
    const auto longer = MakeMediaInfo({.path = media->GetFilePath(), .duration = TickTime(12.0)});
    mDocument->ExecuteAction(media->CreateSetMediaInfoAction(longer, kFrameRate_VideoPAL));
    for (const double seconds : {12.0, 10.0, 12.0}) {
        EXPECT_EQ(sound->GetDuration(), TickTime(seconds));
        EXPECT_EQ(pictures->GetDuration(), TickTime(seconds));
        mDocument->CanUndo() ? mDocument->Undo() : mDocument->Redo();
    }
}

TEST_F(MediaContents, SoundLikeTheirNewTargetAtOnce)
{
    const IMediaRef old = MakeMedia(), other = MakeMedia({.audio = AudioFormat{.sound = Constant(0.25f)}});
    const IContentRef content = Add(SoundOf(old));
    const ORX::HashValue before = HashOf(content);
    EXPECT_THROW(IContentPrivateRef(content)->Retarget(MakeMedia({.audio = kNone})), kelcore::config::Error);
    EXPECT_EQ(IMediaContentRef(content)->GetMedia(), old);

    IContentPrivateRef(content)->Retarget(other);
    EXPECT_NE(HashOf(content), before);
    EXPECT_EQ(HashOf(content), HashOf(SoundOf(other)));
    EXPECT_EQ(Listen(content, kTime_Zero, 1)[0][0], 0.25f);
    EXPECT_FALSE(INodePrivateRef(old->GetStream(kMediaType_Audio))->GetRoot());
}

TEST_F(MediaContents, FollowAnImportersStreamButCannotBeSaved)
{
    const auto importer = MakeImporterStream(kMediaType_Video);
    const IMediaStreamRef stream = CreateMediaStream(kMediaType_Video, importer);
    const IContentRef content = Add(VideoMediaContent::CreateFromMediaStream(stream));
    EXPECT_EQ(IVideoSegmentsRef(content)->GetFrameRect(), (ORX::ParamRect{0, 0, 1920, 1080}));
    importer->dimensions.mIsSet = false;
    importer->duration = {TickTime(99.0), ImporterHost::kSourceProperty_Endless, false};
    EXPECT_EQ(IVideoSegmentsRef(content)->GetFrameRect(), ORX::ParamRect());
    EXPECT_TRUE(content->IsInfinite());
    EXPECT_EQ(content->GetCurrentDuration(), TickTime(10.0));

    const auto values = stream->GetOverriddenValues();
    ISettableSourcePropertiesRef(values)->SetDuration(TickTime(4.0), true);
    mDocument->ExecuteAction(stream->CreateOverrideValuesAction(values));
    EXPECT_EQ(content->GetCurrentDuration(), TickTime(4.0));
    EXPECT_EQ(TakeTold(), "changed ");
    EXPECT_THROW(Save(content), exCannotBeSaved);

    const IContentRef sound = Add(SoundOf(MakeMedia({.duration = TickTime(3.0)})));
    const auto audible = CreateMediaStream(kMediaType_Audio, MakeImporterStream(kMediaType_Audio));
    IContentPrivateRef(sound)->Retarget(audible);
    EXPECT_EQ(sound->GetCurrentDuration(), TickTime(10.0));

    EXPECT_EQ(sound->GetSpeedRatio(kFrameRate_Audio96000), 0.5);

    const ORX::HashValue before = HashOf(sound);
    const auto faster = audible->GetOverriddenValues();
    ISettableSourcePropertiesRef(faster)->SetFrameRate(kFrameRate_Audio96000, true);
    mDocument->ExecuteAction(audible->CreateOverrideValuesAction(faster));
    EXPECT_NE(HashOf(sound), before);
}

// Clips that run backwards count from their end.
TEST_F(MediaContents, ComeOutOfAFileAsLongAsTheyWere)
{
    const IContentRef content = PicturesOf(MakeMedia());
    const std::pair<TickTime, double> kCases[] = {{TickTime(20 * 3600.0), 20 * 3600},
                                                  {TickTime(11 * 3600.0), 11 * 3600},
                                                  {TickTime(1.0), 10},
                                                  {kTime_Invalid, 10}};
    for (const Road road : kBothRoads)
        for (const auto& [stored, seconds] : kCases) {
            IContentPrivateRef(content)->SetOriginalDuration(stored);
            EXPECT_EQ(Load(Save(content), road)->GetDuration(), TickTime(seconds));
        }
}

TEST_F(MediaContents, DoNotGrowWithBoundariesBeyondTheirEnd)
{
    const IContentRef content = PicturesOf(MakeMedia());
    Bound(content, 2, 50);
    const IContentRef loaded = Load(Save(content));
    mDocument->ExecuteAction(IContentPrivateRef(loaded)->CreateSetBoundariesAction(kTime_Invalid, kTime_Invalid));
    EXPECT_EQ(loaded->GetDuration(), TickTime(10.0));
}

TEST_F(MediaContents, ReadOlderForms)
{
    const IContentRef content = SoundOf(MakeMedia());
    Bound(content, 2, 5);
    const std::string text = Save(content);
    EXPECT_EQ(Load(WithVersion(text, "Content", 2))->GetDuration(), TickTime(3.0));
    EXPECT_FALSE(Load(WithVersion(text, "Content", 1))->HasBoundaries());
    EXPECT_FALSE(Load(Rewrite(WithVersion(text, "MediaSource", 2), "</?Content[^>]*>", ""))->HasBoundaries());
    EXPECT_FALSE(FromXML(WithVersion(text, "AudioMediaSource", 0)));
}

TEST_F(MediaContents, GetAStreamThatTheirMediaLacksUnlessThatIsForbidden)
{
    const IMediaRef media = MakeMedia();
    const IContentRef sound = SoundOf(media), pictures = PicturesOf(media);
    media->RemoveStreams(false, false);
    for (const Road road : kBothRoads) {
        const IContentRef loadedSound(FromXML(ToXML(sound), road)), loadedPictures(FromXML(ToXML(pictures), road));
        EXPECT_EQ(loadedSound->GetDuration(), kTime_Zero);
        EXPECT_EQ(Listen(loadedSound, kTime_Zero, 1), (Samples{{0}}));
        EXPECT_EQ(IVideoSegmentsRef(loadedPictures)->GetFrameRect(), (ORX::ParamRect{0, 0, 720, 480}));

        kelcore::debug::SetDatabaseValue("ProjectLoadAllowAddMissingStream", "no");
        EXPECT_FALSE(FromXML(ToXML(sound), road));
        kelcore::debug::SetDatabaseValue("ProjectLoadAllowAddMissingStream", "true");
    }
}

struct Proxies : ContentTest {
    Proxies() { ORX::Directory::CreateOnDisk(mProxies, false); }
    IMediaRef MakeProxy(const char16_t* inName)
    {
        WriteWholeFile(mProxies + inName, "proxy");
        return MakeMedia(
            {.path = mProxies + inName, .video = VideoFormat{.frameRect = {0, 0, 180, 144}, .ratio = {2, 1}}});
    }
    bool Exists(const char16_t* inName) const { return ORX::PathUtils::ExistsOnDisk(mProxies + inName); }

    const kelcore::UTF16String mProxies = mFolder / u"Film.KTX/";

    const IMediaRef mMedia = MakeMedia({.path = mFolder / u"source"});
    const IContentRef mFirst = Add(PicturesOf(mMedia)), mSecond = Add(PicturesOf(mMedia));
};

TEST_F(Proxies, AreSharedByTheContentsOfOneStreamUntilItsFileChanges)
{
    const IMediaRef proxy = MakeProxy(u"proxy"), stranger = MakeMedia();
    const IContentRef sound = Add(SoundOf(mMedia)), other = Add(PicturesOf(stranger));
    const int queries = InfoOf(stranger)->modificationStateQueries;
    mFirst->SetProxyMedia(proxy);
    EXPECT_TRUE(mFirst->IsProxyEnabled());
    EXPECT_EQ(IVideoSegmentsRef(proxy->GetStream(kMediaType_Video))->GetFrameRect(), (ORX::ParamRect{0, 0, 360, 576}));
    EXPECT_EQ(mSecond->GetProxyMedia(), proxy);
    EXPECT_FALSE(mSecond->IsProxyEnabled());
    EXPECT_FALSE(sound->HasProxy() || other->HasProxy());
    EXPECT_EQ(InfoOf(stranger)->modificationStateQueries, queries);

    IMediaRef secondStream;
    const auto file = MakeMediaInfo({.path = mMedia->GetFilePath(), .audioStreamCount = 2});
    Deprecated::MediaFactory::CreateFileMedia(file, {}, {}, {}, false, false, Deprecated::kAllAudioChannels, 1,
                                              secondStream);
    const IContentRef otherSound = Add(SoundOf(secondStream));
    sound->SetProxyMedia(MakeProxy(u"sound"));
    EXPECT_TRUE(sound->HasProxy() && !otherSound->HasProxy());
    IContentPrivateRef(sound)->Retarget(secondStream);
    EXPECT_FALSE(sound->HasProxy());

    mDocument->ExecuteAction(mMedia->CreateSetStartAction(TickTime(1.0))); // the same file as before
    EXPECT_TRUE(Exists(u"proxy") && mFirst->HasProxy() && mSecond->HasProxy());

    ChangeFile(mMedia);
    EXPECT_FALSE(mFirst->GetProxyMedia() || mSecond->GetProxyMedia());
    EXPECT_FALSE(INodePrivateRef(proxy)->GetRoot());
}

TEST_F(Proxies, StayWhileTheSourceIsOfflineOrBeingLookedFor)
{
    mFirst->SetProxyMedia(MakeProxy(u"proxy"));
    const IContentRef loaded = Load(Save(mFirst));
    ASSERT_TRUE(AwaitRelink(IMediaContentRef(loaded)->GetMedia()) && AwaitRelink(loaded->GetProxyMedia()));
    EXPECT_EQ(mHost.provider->askedCount, 2); // though the proxy got its frame after the question
    mDocument->ExecuteAction(mMedia->CreateSetOfflineAction(kMediaOffline_UserRequest));
    EXPECT_TRUE(Exists(u"proxy") && mFirst->IsProxyEnabled() && loaded->IsProxyEnabled());
}

TEST_F(Proxies, StayWhenACopyOfTheSourceGoesOffline)
{
    mFirst->SetProxyMedia(MakeProxy(u"proxy"));
    const IMediaRef copy = mMedia->Clone();
    IContentPrivateRef(mSecond)->Retarget(copy);
    mDocument->ExecuteAction(copy->CreateSetOfflineAction(kMediaOffline_UserRequest));
    EXPECT_TRUE(Exists(u"proxy") && mFirst->HasProxy() && mSecond->HasProxy());
}

// The other file has the length, the size and the date of the first.
TEST_F(Proxies, GoWhenTheSourceIsAnotherFileOrPlaysAtAnotherRate)
{
    mFirst->SetProxyMedia(MakeProxy(u"proxy"));
    for (const IActionRef& edit :
         {mMedia->CreateSetMediaInfoAction(MakeMediaInfo(), {}),
          mMedia->GetStream(kMediaType_Video)->CreateOverrideFrameRateAction(true, kFrameRate_Film24)}) {
        mDocument->ExecuteAction(edit);
        EXPECT_FALSE(mFirst->GetProxyMedia() || mSecond->GetProxyMedia());
        mDocument->Undo();
        EXPECT_TRUE(Exists(u"proxy") && mFirst->IsProxyEnabled() && mSecond->HasProxy());
    }
    mDocument->Redo();
    EXPECT_FALSE(mFirst->GetProxyMedia() || mSecond->GetProxyMedia());
    GetBackend()->GetFileCache()->PurgeContext(u"Project");
    EXPECT_FALSE(Exists(u"proxy"));
}

TEST_F(Proxies, MayHavePicturesThoughTheirSourceHasNone)
{
    const IMediaRef file = MakeMedia({.video = kNone});
    const IContentRef sound = Add(SoundOf(file));
    sound->SetProxyMedia(MakeProxy(u"proxy"));
    mDocument->ExecuteAction(file->CreateSetStartAction(TickTime(1.0)));
    EXPECT_TRUE(sound->HasProxy());
}

TEST_F(Proxies, AreSharedOnlyAtOneRate)
{
    const IMediaRef slower = mMedia->Clone();
    const IContentRef pictures = Add(PicturesOf(slower)), sound = Add(SoundOf(slower)), atRate = Add(SoundOf(mMedia));
    mDocument->ExecuteAction(
        slower->GetStream(kMediaType_Video)->CreateOverrideFrameRateAction(true, kFrameRate_Film24));
    mFirst->SetProxyMedia(MakeProxy(u"proxy"));
    atRate->SetProxyMedia(MakeProxy(u"sound"));
    pictures->AdoptProxyFromPool();
    EXPECT_TRUE(mSecond->HasProxy());
    EXPECT_FALSE(pictures->GetProxyMedia() || sound->GetProxyMedia());
}

TEST_F(Proxies, TakeNoOtherFileWithThemAndGoEvenWhenOffline)
{
    const IMediaRef proxy = MakeProxy(u"proxy");
    kelcore::UTF16String key;
    WriteWholeFile(mProxies + u"a copy", "of another project");
    GetBackend()->GetFileCache()->RegisterFile(mProxies + u"a copy", proxy->GetFileKey(), key);
    mFirst->SetProxyMedia(proxy);

    TakeTold();
    mDocument->ExecuteAction(proxy->CreateSetOfflineAction(kMediaOffline_UserRequest));
    EXPECT_EQ(TakeTold(), "changed changed ");
    EXPECT_FALSE(mFirst->IsProxyEnabled());
    mSecond->DeleteProxy();
    EXPECT_TRUE(Exists(u"a copy"));
    EXPECT_FALSE(Exists(u"proxy") || mFirst->GetProxyMedia());
}

TEST_F(Proxies, StandInForNoOtherFileAfterARetarget)
{
    mFirst->SetProxyMedia(MakeProxy(u"proxy"));
    IContentPrivateRef(mFirst)->Retarget(mMedia->Clone());
    EXPECT_TRUE(mFirst->IsProxyEnabled());

    const IMediaRef other = MakeMedia();
    IContentPrivateRef(mFirst)->Retarget(other);
    EXPECT_FALSE(mFirst->GetProxyMedia());
    ChangeFile(other);
    EXPECT_TRUE(Exists(u"proxy") && mSecond->HasProxy());

    const IMediaRef copy = mMedia->Clone();
    IContentPrivateRef(mSecond)->Retarget(copy);
    copy->Replace(u"/new.mov", u"New", {}, true, true, false, {});
    EXPECT_TRUE(Exists(u"proxy") && !mSecond->GetProxyMedia());
}

TEST_F(Proxies, OfTheNewFileStayAfterAReplacement)
{
    for (const bool isOffline : {false, true}) {
        const IMediaRef source = MakeMedia();
        const IContentRef content = Add(PicturesOf(source));
        content->SetProxyMedia(MakeProxy(u"of the old file"));
        if (isOffline) mDocument->ExecuteAction(source->CreateSetOfflineAction(kMediaOffline_UserRequest));
        source->Replace(u"/new.mov", u"New", {}, true, true, false, {});
        EXPECT_FALSE(content->GetProxyMedia());

        const IMediaRef proxy = MakeProxy(u"proxy");
        content->SetProxyMedia(proxy);
        mDocument->ExecuteAction(source->CreateSetStartAction(TickTime(1.0)));
        EXPECT_EQ(content->GetProxyMedia(), proxy);
        mDocument->Undo();
        EXPECT_EQ(content->GetProxyMedia(), proxy);
    }
}

TEST_F(Proxies, OfTwoFilesTradePlacesWithTheLinkUnlessOneIsDeleted)
{
    const IMediaRef first = MakeProxy(u"first"), second = MakeProxy(u"second");
    mFirst->SetProxyMedia(first);
    mDocument->ExecuteAction(mMedia->CreateSetMediaInfoAction(MakeMediaInfo(), {}));
    mFirst->SetProxyMedia(second);
    for (int i = 0; i < 2; ++i) {
        mDocument->Undo();
        EXPECT_EQ(mFirst->GetProxyMedia(), first);
        mDocument->Redo();
        EXPECT_EQ(mFirst->GetProxyMedia(), second);
    }
    mDocument->Undo();
    const IContentRef other = Add(PicturesOf(MakeMedia()));
    other->SetProxyMedia(second);
    other->DeleteProxy();
    mDocument->Redo();
    EXPECT_FALSE(mFirst->GetProxyMedia());
}

TEST_F(Proxies, ComeAndGoWithTheLinkThatTheyWereMadeAfter)
{
    const TestMediaInfoRef file = MakeMediaInfo();
    const IMediaRef first = MakeProxy(u"first"), second = MakeProxy(u"second");
    mDocument->ExecuteAction(mMedia->CreateSetMediaInfoAction(file, {}));
    mFirst->SetProxyMedia(second);
    mDocument->Undo();
    EXPECT_FALSE(mFirst->GetProxyMedia());
    mFirst->SetProxyMedia(first);
    mDocument->Redo();
    EXPECT_EQ(mFirst->GetProxyMedia(), second);
    mDocument->Undo();
    EXPECT_EQ(mFirst->GetProxyMedia(), first);
    mDocument->ExecuteAction(mMedia->CreateSetMediaInfoAction(file, {})); // once more by hand
    EXPECT_EQ(mFirst->GetProxyMedia(), second);
}

TEST_F(Proxies, ComeBackSwitchedAsTheUserHasThem)
{
    const TestMediaInfoRef ownFile = InfoOf(mMedia), file = MakeMediaInfo();
    mDocument->ExecuteAction(mMedia->CreateSetMediaInfoAction(file, {}));
    mFirst->SetProxyMedia(MakeProxy(u"proxy"));
    mDocument->ExecuteAction(mFirst->CreateSetProxyEnabledAction(false));
    mDocument->Undo(2);
    mDocument->Redo(2);
    EXPECT_TRUE(mFirst->HasProxy());
    EXPECT_FALSE(mFirst->IsProxyEnabled());
    mDocument->Undo();
    EXPECT_TRUE(mFirst->IsProxyEnabled());

    mDocument->ExecuteAction(mMedia->CreateSetMediaInfoAction(ownFile, {}));
    mDocument->ExecuteAction(mFirst->CreateSetProxyEnabledAction(false)); // with all others, while it is away
    mDocument->ExecuteAction(mMedia->CreateSetMediaInfoAction(file, {}));
    EXPECT_TRUE(mFirst->HasProxy());
    EXPECT_FALSE(mFirst->IsProxyEnabled());
}

TEST_F(Proxies, StandInForNoFileThatChangedWhileTheirClipWasDeleted)
{
    const IMediaRef source = MakeMedia();
    const IContentRef content = Add(PicturesOf(source));
    content->SetProxyMedia(MakeProxy(u"proxy"));
    for (const bool hasChanged : {false, true}) {
        mDocument->Remove(INodePrivateRef(content));
        if (hasChanged) ChangeFile(source);
        Add(content);
        EXPECT_EQ(content->IsProxyEnabled(), !hasChanged);
    }
}

TEST_F(Proxies, StandInForNoOtherFileAfterTheLinkToOneWithoutPicturesIsUndone)
{
    mDocument->ExecuteAction(mMedia->CreateSetMediaInfoAction(MakeMediaInfo({.video = kNone}), {}));
    ASSERT_TRUE(mMedia->IsOffline());
    mFirst->SetProxyMedia(MakeProxy(u"proxy"));
    mDocument->Undo();
    EXPECT_FALSE(mFirst->GetProxyMedia());
}

TEST_F(Proxies, StandInForNoOtherFootageWhenAnOlderLinkIsUndone)
{
    const IMediaRef other = MakeMedia();
    mFirst->SetProxyMedia(MakeProxy(u"proxy"));
    mDocument->ExecuteAction(mMedia->CreateSetMediaInfoAction(MakeMediaInfo(), {}));
    IContentPrivateRef(mFirst)->Retarget(other);
    const IMediaRef proxy = MakeProxy(u"of the other footage");
    mFirst->SetProxyMedia(proxy);
    mDocument->Undo();
    EXPECT_EQ(mFirst->GetProxyMedia(), proxy);
    EXPECT_TRUE(mSecond->HasProxy());
    mDocument->Redo();
    EXPECT_EQ(mFirst->GetProxyMedia(), proxy);
}

TEST_F(Proxies, AreSwitchedWithUndoAndChangeWhatIsHeard)
{
    const IContentRef sound = Add(SoundOf(mMedia));
    const ORX::HashValue ofSource = HashOf(sound);
    sound->SetProxyMedia(MakeProxy(u"first"));
    const ORX::HashValue ofFirst = HashOf(sound);
    sound->SetProxyMedia(MakeProxy(u"second"));
    EXPECT_EQ((std::set{ofSource, ofFirst, HashOf(sound)}.size()), 3u);

    for (const bool isOn : {true, false, false, true}) {
        const bool wasOn = sound->IsProxyEnabled();
        TakeTold();
        mDocument->ExecuteAction(sound->CreateSetProxyEnabledAction(isOn));
        EXPECT_EQ(HashOf(sound) == ofSource, !isOn);
        mDocument->Undo();
        EXPECT_EQ(sound->IsProxyEnabled(), wasOn);
        EXPECT_EQ(TakeTold(), "changed changed ");
        mDocument->Redo();
    }
}

TEST_F(Proxies, LeaveAnOfflineSourceSilentUnderAnotherName)
{
    const IContentRef sound = Add(SoundOf(mMedia));
    sound->SetProxyMedia(MakeProxy(u"proxy"));
    const ORX::HashValue audible = HashOf(sound);
    mDocument->ExecuteAction(mMedia->CreateSetOfflineAction(kMediaOffline_UserRequest));
    ASSERT_TRUE(sound->IsProxyEnabled());
    EXPECT_EQ(Listen(sound, TickTime(1.0), 1)[0][0], 0);
    EXPECT_NE(HashOf(sound), audible);
    mDocument->Undo();
    EXPECT_EQ(HashOf(sound), audible);
}

TEST_F(Proxies, LeaveNoLinksBehindAndMakeRoomForNewOnes)
{
    const auto parentCountOf = [](const IMediaRef& inMedia) {
        return std::ranges::distance(dynamic_cast<Node&>(*inMedia).GetParents());
    };
    const IMediaRef source = MakeMedia();
    IContentRef content = Add(PicturesOf(source));
    IMediaRef first = MakeProxy(u"first"), second = MakeProxy(u"second");
    content->SetProxyMedia(first);
    content->SetProxyMedia(second);
    EXPECT_EQ(parentCountOf(first), 0);
    mDocument->Remove(INodePrivateRef(content));
    EXPECT_FALSE(INodePrivateRef(second)->GetRoot());
    content = nullptr;
    EXPECT_EQ(parentCountOf(second), 0);

    first = second = nullptr;
    const IContentRef late = Add(PicturesOf(source));
    Add(PicturesOf(source))->SetProxyMedia(MakeProxy(u"third"));
    EXPECT_TRUE(late->HasProxy());
}

TEST_F(Proxies, SurviveASaveUnlessTheSourceHasChanged)
{
    mFirst->SetProxyMedia(MakeProxy(u"saved"));
    const std::string text = Save(mSecond);
    Add(SoundOf(mMedia))->SetProxyMedia(MakeProxy(u"unsaved"));
    GetBackend()->GetFileCache()->PurgeContext(u"Project");
    EXPECT_TRUE(Exists(u"saved"));
    EXPECT_FALSE(Exists(u"unsaved"));

    mLoadSupport->loadMode = kLoadMode_NewAudioIDs; // relinks at once
    for (const Road road : kBothRoads) EXPECT_TRUE(Load(text, road)->HasProxy());
    MakeMediaInfo({.path = mMedia->GetFilePath(), .modificationState = {2}});
    for (const Road road : kBothRoads) EXPECT_FALSE(Load(text, road)->GetProxyMedia());
}

// A stream comes out of a file at most twelve hours long, so one that is still looked for does not tell.
TEST_F(Proxies, AreComparedWhenBothFilesAreFound)
{
    const TickTime length(13 * 3600.0);
    const kelcore::UTF16String source = mFolder / u"long", proxy = mFolder / u"long proxy";
    WriteWholeFile(proxy, "proxy");
    const IContentRef content = Add(PicturesOf(MakeMedia({.path = source, .duration = length})));
    content->SetProxyMedia(MakeMedia({.path = proxy, .duration = length}));
    const std::string text = Save(content);
    for (const bool fits : {true, false}) {
        MakeMediaInfo({.path = proxy, .duration = fits ? length : TickTime(1.0)});
        PauseMediaInfoRelinking();
        const IContentRef loaded = Load(text);
        IMediaPrivateRef(IMediaContentRef(loaded)->GetMedia())->RelinkNow(true);
        ORX::Messaging::DeliverPosted();
        ASSERT_TRUE(loaded->GetProxyMedia());
        ResumeMediaInfoRelinking();
        AwaitRelink(loaded->GetProxyMedia());
        EXPECT_EQ(loaded->HasProxy(), fits);
    }
    EXPECT_TRUE(ORX::PathUtils::ExistsOnDisk(proxy));
}

TEST_F(Proxies, OutOfAFileAreDroppedByAllWhoHoldThem)
{
    mFirst->SetProxyMedia(MakeProxy(u"proxy"));
    const IContentRef loaded = Load(Save(mFirst)), copy = Add(loaded->Clone(false));
    ASSERT_TRUE(AwaitRelink(loaded->GetProxyMedia()));
    loaded->DeleteProxy();
    EXPECT_FALSE(Exists(u"proxy") || loaded->GetProxyMedia() || copy->GetProxyMedia());
}

} // namespace
} // namespace BE::Test
