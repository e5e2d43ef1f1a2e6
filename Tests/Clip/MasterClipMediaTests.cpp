#include <fstream>

#include "BE/Clip/IClipLoggingInfo.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Media/IAudioStream.h"
#include "Clip/ClipTest.h"
#include "Core/PreProcessContext.h"
#include "Core/PreferenceAccess.h"
#include "Support/TemporaryFolder.h"

namespace BE::Test {
namespace {

using Deprecated::IMediaRef;

struct Footage : ClipTest {
    ~Footage() override
    {
        for (const Key key :
             {kPrefsDefaultSourceChannelMapping, kPrefsStillImagesDefaultDuration, kPrefsStillImagesDefaultFramerate})
            IPropertiesRef(GetBackend())->RemoveProperty(key);
    }

    // The rate of a file that is not on the disk comes from the preferences.
    IMediaRef MakeFile(MediaFile inFile) const
    {
        inFile.path = mFolder / u"take.mov";
        std::ofstream(ORX::NativePath(inFile.path)) << "frames";
        return MakeMedia(inFile);
    }
    IMediaRef MakeStill() const
    {
        return MakeFile({.duration = 43200_s, .video = VideoFormat{.isStill = true}, .audio = kNone});
    }

    static void Replace(const IMasterClipRef& inMaster, const std::vector<IMediaRef>& inMedia,
                        bool inKeepTimecode = false)
    {
        inMaster->ReplaceMedia(inMedia, kTimeDisplay_25Timecode, kFrameRate_VideoPAL, kFrameRate_Audio48000,
                               inKeepTimecode);
    }
    ClipRef Cut(const IMasterClipRef& inMaster, const Range& inRange) const
    {
        const ClipRef clip = Use(inMaster->CreateVideoChildClip(0));
        clip->SetInPoint(inRange.first);
        clip->SetOutPoint(inRange.second);
        return clip;
    }
    static IMediaRef MediaOf(const IClipRef& inClip) { return IMediaContentRef(inClip->GetContent())->GetMedia(); }

    // The host notices that the file has so many streams now, all of this layout.
    static void ChangeSoundOfFile(const IMediaRef& inMedia, MF::AudioChannelType inType, ORX::UInt32 inStreamCount)
    {
        const TestMediaInfoRef info = InfoOf(inMedia);
        info->file.audio->channelType = inType;
        info->file.audioStreamCount = inStreamCount;
        info->Announce(Deprecated::MediaInfoChangedMessage());
    }

    const TemporaryFolder mFolder;
};

TEST_F(Footage, IsLoggedFromItsFirstMedia)
{
    const IMediaRef pictures =
        MakeFile({.audio = kNone, .logging = Logging{.start = 60_s, .comment = u"good", .tapeName = u"A1"}});
    const MasterClipRef master = MakeMasterClip({pictures, MakeSound(kAudioChannelType_Mono)});
    const IClipLoggingInfoRef log = master->GetLoggingInfo();
    EXPECT_EQ(master->GetName(), pictures->GetTitle());
    EXPECT_EQ(log->GetTapeName() + log->GetLogNote(), u"A1good");
    EXPECT_EQ(Range(log->GetMediaInPoint(), log->GetMediaOutPoint()), Range(60_s, 70_s));
    EXPECT_EQ(log->GetCaptureMode(), kCaptureMode_AudioAndVideo);
    EXPECT_EQ(VideoOf(master)->GetFrameRate(), kFrameRate_VideoPAL);
    EXPECT_EQ(VideoOf(MakeMasterClip({MakeMedia()}))->GetFrameRate(), kFrameRate_VideoNTSC);
    EXPECT_EQ(MakeMasterClip({pictures, MakeMedia()}), nullptr);

    log->SetTapeName(u"logged");
    log->SetLogNote({});
    const IMasterClipRef offline = MasterClipFactory::CreateOfflineClip({pictures}, kTimeDisplay_Frames, log);
    EXPECT_EQ(offline->GetLoggingInfo()->GetTapeName() + offline->GetLoggingInfo()->GetLogNote(), u"loggedgood");
}

TEST_F(Footage, GetsTheTimecodeOfItsRate)
{
    const VideoFormat ntsc{.rate = kFrameRate_VideoNTSC}, odd{.rate = kFrameRate_Video15};
    const struct {
        MediaFile file;
        TimeDisplay given, logged;
    } cases[] = {
        {{.video = ntsc}, kTimeDisplay_5994DropTimecode, kTimeDisplay_2997DropTimecode},
        {{.video = ntsc}, kTimeDisplay_Frames, kTimeDisplay_2997NonDropTimecode},
        {{.video = ntsc, .logging = Logging{}}, kTimeDisplay_2997DropTimecode, kTimeDisplay_2997NonDropTimecode},
        {{.video = odd}, kTimeDisplay_Frames, kTimeDisplay_2997DropTimecode},
        {{.video = odd}, kTimeDisplay_30Timecode, kTimeDisplay_30Timecode},
        {{.video = kNone}, kTimeDisplay_30Timecode, kTimeDisplay_AudioSamplesTimecode}};
    for (const auto& [file, given, logged] : cases)
        EXPECT_EQ(MasterClipFactory::CreateMasterClip({MakeMedia(file)}, given)->GetLoggingInfo()->GetTimecodeFormat(),
                  ORX::UInt32(logged));
}

TEST_F(Footage, GetsTheChannelGroupsThatTheUserPrefers)
{
    const ClipChannel none{kNoSourceClip, 0xFFFFFFFF}, left{0, 0}, right{0, 1}, voice{1, 0};
    const auto mono = kAudioChannelType_Mono, stereo = kAudioChannelType_Stereo;
    const std::pair<ORX::UInt32, ClipChannelGroups> cases[] = {
        {0, {{{left, right}, stereo}, {{voice, none}, stereo}}},
        {1, {{{left}, mono}, {{right}, mono}, {{voice}, mono}}},
        {2, {{{left, left}, stereo}, {{right, right}, stereo}, {{voice, voice}, stereo}}},
        {4, {{{left, right, voice, none, none, none}, kAudioChannelType_51}}},
        {7, {}}};
    for (const auto& [mode, groups] : cases) {
        WritePreference(kPrefsDefaultSourceChannelMapping, mode);
        EXPECT_EQ(MakeMasterClip({MakeSound(stereo), MakeSound(mono)})->GetChannelGroups(), groups) << mode;
    }
}

TEST_F(Footage, OfAStillHasThePreferredLengthAndRoomBeforeIt)
{
    WritePreference<ORX::UInt32>(kPrefsStillImagesDefaultDuration, 125);
    WritePreference(kPrefsStillImagesDefaultFramerate, kFrameRate_VideoPAL.GetTicksPerFrame());
    const MasterClipRef master = Import({MakeStill()});
    AddMarker(VideoOf(master), 2_s);
    EXPECT_EQ(NativeRangeOf(VideoOf(master)), Range(0_s, 5_s));
    const IClipRef cut = master->CreateVideoChildClip(0)->GetClip();
    EXPECT_EQ(NativeRangeOf(cut), Range(3600_s, 3605_s));
    EXPECT_EQ(MarkerTimeOf(cut), 3602_s);
    EXPECT_FALSE(MakeMasterClip({MakeStill(), MakeSound(kAudioChannelType_Mono)})->IsOutPointSet(kMediaType_Any));
}

TEST_F(Footage, IsMergedFromChildClipsOfOneSource)
{
    const MasterClipRef master = Import();
    VideoOf(master)->SetInPoint(2_s);
    const IChildClipRef video = master->CreateVideoChildClip(0);
    const auto merge = [](const IChildClipRef& inVideo, const IMasterClipRef& inSound) {
        return MasterClipFactory::CreateMasterClip(inVideo, inSound->CreateAudioChildClip(0, kFrameRate_Audio48000));
    };
    const IMasterClipRef merged = merge(video, master);
    EXPECT_EQ(merged->GetClipCount(kMediaType_Any), 2u);
    EXPECT_EQ(merged->GetMinInPoint(kMediaType_Video), 2_s);
    EXPECT_EQ(merged->GetLoggingInfo()->GetClipName(), master->GetName());
    EXPECT_FALSE(merge(video, Import())->ContainsMedia(kMediaType_Audio));
    EXPECT_EQ(merge(nullptr, master)->GetName(), master->GetName());
}

TEST_F(Footage, FromOneCutHasTheChannelsOfThatCut)
{
    const MasterClipRef master = Import({MakeSound(kAudioChannelType_Stereo), MakeSound(kAudioChannelType_Mono)});
    const IChildClipRef child = master->CreateAudioChildClip(0, kFrameRate_Audio48000);
    const AudioClipRef cut(child->GetClip());
    cut->AssignSecondaryContent(AudioOf(master, 1)->GetContent(), 0, 0);
    const MasterClipRef both(MasterClipFactory::CreateMasterClip(nullptr, child));
    EXPECT_EQ(both->GetChannelGroups(), (ClipChannelGroups{{{{1, 0}, {0, 1}}, kAudioChannelType_Stereo}}));

    cut->SetChannelType(kAudioChannelType_Mono);
    cut->AssignSecondaryContent(cut->GetContent(), 1, 0);
    const MasterClipRef right(MasterClipFactory::CreateMasterClip(nullptr, child));
    mDocument->Add(INodePrivateRef(right));
    Do(right->CreateSetInPointAction(kMediaType_Any, 1_s));
    EXPECT_EQ(right->GetChannelGroups(), (ClipChannelGroups{{{{0, 1}}, kAudioChannelType_Mono}}));
}

TEST_F(Footage, IsReplacedUnderItsChildClips)
{
    const auto startingAt = [](TickTime inStart, TickTime inDuration) {
        return MakeMedia({.duration = inDuration, .logging = Logging{.start = inStart}});
    };
    const TickTime hour = TickTime(3600_s).AlignToFrame(kFrameRate_VideoNTSC);
    const struct {
        const char* what;
        IMediaRef from, to;
        bool keepsTimecode;
        Range cut;
    } cases[] = {{"earlier", startingAt(20_s, 10_s), startingAt(5_s, 60_s), true, {19_s, 21_s}},
                 {"earlier, timecode not kept", startingAt(20_s, 10_s), startingAt(5_s, 60_s), false, {4_s, 6_s}},
                 {"all but sound", startingAt(20_s, 10_s), startingAt(5_s, TickTime(24.98)), true, {19_s, 21_s}},
                 {"earlier but too short", startingAt(20_s, 10_s), startingAt(5_s, 24_s), true, {4_s, 6_s}},
                 {"by a still", MakeMedia(), MakeStill(), false, {hour + 4_s, hour + 6_s}},
                 {"a still", MakeStill(), MakeMedia(), false, {0_s, 2_s}}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        const MasterClipRef master = Import({each.from});
        const ClipRef clip = VideoOf(master), cut = Cut(master, {4_s, 6_s});
        cut->SetPlaybackSpeed(2.0);
        master->AddChildClipID(cut);
        EXPECT_EQ(Count<MasterClipClipChangedMessage>([&] { Replace(master, {each.to}, each.keepsTimecode); }), 1);
        EXPECT_EQ(VideoOf(master), clip);
        EXPECT_EQ(MediaOf(cut), each.to);
        EXPECT_EQ(NativeRangeOf(cut), each.cut);
        EXPECT_EQ(master->GetLoggingInfo()->GetClipName(), each.to->GetTitle());
    }
}

TEST_F(Footage, IsFoundAgainByItsPicturesThoughARecorderRanOn)
{
    const auto startingAt = [](TickTime inStart, TickTime inDuration) {
        return MakeMedia({.duration = inDuration, .audio = kNone, .logging = Logging{.start = inStart}});
    };
    const IMediaRef sound = MakeMedia({.duration = 60_s, .video = kNone}); // with a clock of its own
    const IMediaRef cleaned = MakeMedia({.duration = 20_s, .video = kNone, .logging = Logging{.start = 3600_s}});
    for (const IMediaRef& newSound : {sound, cleaned}) {
        const MasterClipRef master = Import({sound, startingAt(20_s, 10_s)});
        const ClipRef cut = Cut(master, {4_s, 6_s});
        Do(master->CreateSetInPointAction(kMediaType_Audio, 4_s));
        Replace(master, {newSound, startingAt(15_s, 20_s)}, true);
        EXPECT_EQ(NativeRangeOf(cut), Range(9_s, 11_s));
        EXPECT_EQ(AudioOf(master)->GetNativeInPoint(), newSound == sound ? 4_s : 9_s);
    }
    const MasterClipRef master = Import({sound, startingAt(20_s, 10_s)});
    const ClipRef cut = Cut(master, {4_s, 6_s});
    Replace(master, {sound, startingAt(0_s, 10_s)}, true); // the copy has lost its timecode
    EXPECT_EQ(NativeRangeOf(cut), Range(4_s, 6_s));
}

TEST_F(Footage, FindsSoundByItsOwnClockThoughItHasGotShorter)
{
    const auto soundFrom = [](TickTime inStart, TickTime inEnd) {
        return MakeMedia({.duration = inEnd - inStart, .video = kNone, .logging = Logging{.start = inStart}});
    };
    const auto picturesFrom = [](TickTime inStart) {
        return MakeMedia({.duration = 60_s - inStart, .audio = kNone, .logging = Logging{.start = inStart}});
    };
    for (const auto& [start, end] : {Range(20_s, 59_s), Range(16_s, 59_s), Range(22_s, 60_s)}) {
        const MasterClipRef master = Import({picturesFrom(20_s), soundFrom(20_s, 60_s)});
        Do(master->CreateSetInPointAction(kMediaType_Audio, 5_s));
        Replace(master, {picturesFrom(15_s), soundFrom(start, end)}, true);
        EXPECT_EQ(AudioOf(master)->GetNativeInPoint() + start, 25_s);
    }
}

TEST_F(Footage, ThatGetsSoundHasNoPointsBehindItsEndAfterARedo)
{
    const MasterClipRef master = Import({MakeMedia({.duration = 60_s, .audio = kNone})});
    Do(master->CreateSetOutPointAction(kMediaType_Any, 12_s));
    Replace(master, {MakeMedia({.duration = 10_s})});
    mDocument->Undo();
    mDocument->Redo();
    EXPECT_FALSE(AudioOf(master)->IsOutPointSet());
}

TEST_F(Footage, ThatIsShorterClearsThePointsBehindItsEnd)
{
    const MasterClipRef master = Import();
    VideoOf(master)->SetInPoint(5_s);
    VideoOf(master)->SetOutPoint(6_s);
    AudioOf(master)->SetInPoint(4_s);
    AudioOf(master)->SetOutPoint(5_s);
    Replace(master, {MakeMedia({.duration = 5_s})});
    EXPECT_FALSE(master->IsInPointSet(kMediaType_Video) || master->IsOutPointSet(kMediaType_Video));
    EXPECT_TRUE(master->IsInPointSet(kMediaType_Audio) && master->IsOutPointSet(kMediaType_Audio));
}

TEST_F(Footage, ThatComesInSeveralPartsIsOnePieceWithTheSameMarks)
{
    const MediaFile take{.duration = 60_s, .logging = Logging{.start = 20_s}};
    MediaFile pictures = take, sound = take, longer = take;
    pictures.audio = kNone;
    sound.video = kNone;
    longer.duration = 80_s;
    longer.logging->start = 10_s;
    MediaFile twoSounds = longer;
    twoSounds.audioStreamCount = 2;
    const struct {
        const char* what;
        MediaFile first;
        std::vector<IMediaRef> later;
        ORX::UInt32 clipCount;
    } cases[] = {{"sound after its pictures", pictures, {MakeMedia(longer)}, 2},
                 {"two sounds after the pictures", pictures, {MakeMedia(twoSounds)}, 3},
                 {"pictures after their sound", sound, {MakeMedia(longer)}, 2},
                 {"a second sound", take, {MakeMedia(longer), MakeSound(kAudioChannelType_Mono)}, 3}};
    for (const auto& [what, first, later, clipCount] : cases) {
        SCOPED_TRACE(what);
        const MasterClipRef master(Import({MakeMedia(first)})->CloneTakesWithRange(10_s, 50_s, true, true));
        mDocument->Add(INodePrivateRef(master));
        const auto expectPiece = [&](const Range& inPiece, const Range& inMarks) {
            EXPECT_EQ(master->GetClipCount(kMediaType_Any), clipCount);
            for (ORX::UInt32 i = 0; i < master->GetClipCount(kMediaType_Any); ++i) {
                const IClipRef clip = master->GetClip(kMediaType_Any, i);
                Range piece;
                EXPECT_TRUE(clip->GetContent()->GetBoundaries(piece.first, piece.second));
                EXPECT_EQ(piece, inPiece) << i;
                EXPECT_EQ(NativeRangeOf(clip), inMarks) << i;
            }
        };
        Do(master->CreateSetInPointAction(kMediaType_Any, 5_s));
        Do(master->CreateSetOutPointAction(kMediaType_Any, 7_s));
        Do(master->CreateSetBoundariesAction(12_s, 40_s));
        Replace(master, later, true);
        expectPiece({22_s, 50_s}, {3_s, 5_s});
        mDocument->Undo(2);
        expectPiece({20_s, 60_s}, {5_s, 40_s});
        mDocument->Redo(2);
        expectPiece({22_s, 50_s}, {3_s, 5_s});
    }
}

TEST_F(Footage, IsLoggedAsTheUserTypedItWhenThatIsRedoneAfterACapture)
{
    const MasterClipRef master = Import();
    const kelcore::UTF16String title = master->GetName();
    const auto capture = [&] { Replace(master, {MakeMedia({.logging = Logging{.comment = u"of the file"}})}); };
    Do(master->CreateSetNameAction(u"Take 2"));
    capture();
    mDocument->Undo();
    EXPECT_EQ(master->GetLoggingInfo()->GetClipName(), title);
    mDocument->Redo();

    const IClipLoggingInfoRef typed = master->GetLoggingInfo();
    typed->SetLogNote(u"good");
    Do(master->CreateSetLoggingInfoAction(typed));
    capture();
    mDocument->Undo(2);
    mDocument->Redo(2);
    EXPECT_EQ(master->GetLoggingInfo()->GetClipName(), u"Take 2");
    EXPECT_EQ(master->GetLoggingInfo()->GetLogNote(), u"good");
}

TEST_F(Footage, WithOtherStreamsMakesAndDropsClips)
{
    const auto stereo = [] { return MakeSound(kAudioChannelType_Stereo); };
    const MasterClipRef master = Import({MakeMedia(), stereo()});
    const AudioClipRef first = AudioOf(master, 0), second = AudioOf(master, 1), cut = UseSound(master, 1);
    const ClipChannelGroups swapped{{{{0, 1}, {0, 0}}, kAudioChannelType_Stereo},
                                    {{{1, 0}, {}}, kAudioChannelType_Stereo}};
    Do(master->CreateSetAudioClipChannelGroupsAction(swapped));

    Replace(master, {stereo(), stereo()});
    EXPECT_FALSE(master->ContainsMedia(kMediaType_Video));
    EXPECT_EQ(master->GetLoggingInfo()->GetCaptureMode(), kCaptureMode_Audio);
    EXPECT_EQ(master->GetChannelGroups(), swapped);

    // Offline, so that no later repair does the work.
    Replace(master, {MakeOfflineMedia()});
    EXPECT_EQ(master->GetClip(kMediaType_Any, 1), first);
    EXPECT_EQ(master->GetClipCount(kMediaType_Any), 2u);
    EXPECT_EQ(second->GetRoot(), nullptr);
    EXPECT_TRUE(master->HasDefaultChannelMapping());
    EXPECT_EQ(cut->GetSecondaryIndex(), 0u);
    EXPECT_EQ(ChannelsOf(cut), std::vector<ChannelSource>(2));

    Replace(master, {MakeSound(kAudioChannelType_Mono), MakeSound(kAudioChannelType_Mono)});
    EXPECT_EQ(master->GetChannelGroups().size(), 2u);
    EXPECT_EQ(AudioOf(master, 1)->GetRoot(), mDocument.Get());
}

TEST_F(Footage, KeepsNoAssignmentOfAChannelThatIsGone)
{
    const MasterClipRef master = Import({MakeSound(kAudioChannelType_Mono), MakeSound(kAudioChannelType_Mono)});
    master->SetAudioClipChannelGroups({{{{0, 0}, {1, 0}}, kAudioChannelType_Stereo}});
    Replace(master, {MakeSound(kAudioChannelType_Stereo)});
    EXPECT_EQ(master->GetChannelGroups(), (ClipChannelGroups{{{{0, 0}, {0, 1}}, kAudioChannelType_Stereo}}));

    const MasterClipRef wider = Import({MakeSound(kAudioChannelType_Stereo), MakeSound(kAudioChannelType_Mono)});
    Replace(wider, {MakeSound(kAudioChannelType_Stereo), MakeSound(kAudioChannelType_Stereo)});
    EXPECT_EQ(wider->GetChannelGroups().at(1).mChannels, (std::vector<ClipChannel>{{1, 0}, {1, 1}}));
}

TEST_F(Footage, PlaysTheChannelsOfItsFileWhateverTheFileWasBefore)
{
    using Step = std::function<void(const IMasterClipRef&)>;
    const auto link = [&](MF::AudioChannelType inType) -> Step {
        return [=, this](const IMasterClipRef& inMaster) {
            const MediaFile file{.video = kNone, .audio = AudioFormat{.channelType = inType}};
            Do(MasterClipUtils::GetDeprecatedMedia(inMaster)->CreateSetMediaInfoAction(MakeMediaInfo(file), {}));
        };
    };
    const auto replace = [](MF::AudioChannelType inType) -> Step {
        return [=](const IMasterClipRef& inMaster) { Replace(inMaster, {MakeSound(inType)}); };
    };
    const Step undo = [&](auto&) { mDocument->Undo(); }, redo = [&](auto&) { mDocument->Redo(); };
    const Step playAsMono = [&](const IMasterClipRef& inMaster) {
        const auto sound = MasterClipUtils::GetDeprecatedMedia(inMaster)->GetStream(kMediaType_Audio);
        Do(Deprecated::IAudioStreamRef(sound)->CreateSetChannelTypeAction(kAudioChannelType_Mono));
    };
    const Step silenceRight = [&](const IMasterClipRef& inMaster) {
        Do(AudioOf(inMaster)->CreateAssignSecondaryContentAction(nullptr, 0, 1));
    };
    const auto mono = kAudioChannelType_Mono, stereo = kAudioChannelType_Stereo, wide = kAudioChannelType_51;
    const Step split = [&](const IMasterClipRef& inMaster) {
        Do(inMaster->CreateSetAudioClipChannelGroupsAction({{{{0, 0}}, mono}, {{{0, 1}}, mono}}));
    };
    const Step getStreams = [&](const IMasterClipRef& inMaster) {
        ChangeSoundOfFile(MasterClipUtils::GetDeprecatedMedia(inMaster), stereo, 4);
    };
    const std::pair<const char*, std::vector<Step>> cases[] = {
        {"link twice", {link(mono), link(stereo)}},
        {"link, replace", {link(mono), replace(stereo)}},
        {"play as mono, replace", {playAsMono, replace(stereo)}},
        {"replace, link", {replace(mono), link(stereo)}},
        {"replace by more, link", {replace(wide), link(stereo)}},
        {"replace under an older link", {link(mono), replace(stereo), undo, redo}},
        {"replace under an undone link", {link(wide), undo, replace(stereo), redo, undo}},
        {"replace more streams under undone groups", {split, getStreams, undo, replace(stereo), redo}},
        {"replace a silenced channel", {silenceRight, replace(mono), undo, redo, undo, replace(stereo), redo, undo}}};
    for (const auto& [what, steps] : cases) {
        SCOPED_TRACE(what);
        const MasterClipRef master = Import({MakeSound(stereo)});
        const AudioClipRef cut = UseSound(master), halfSilent = UseSound(master);
        Do(halfSilent->CreateAssignSecondaryContentAction(nullptr, 0, 1));
        for (const Step& step : steps) step(master);

        const IContentRef sound = AudioOf(master)->GetContent();
        EXPECT_EQ(ChannelsOf(AudioOf(master)), (std::vector<ChannelSource>{{sound, 0}, {sound, 1}}));
        EXPECT_EQ(ChannelsOf(cut), (std::vector<ChannelSource>{{sound, 0}, {sound, 1}}));
        EXPECT_EQ(ChannelsOf(halfSilent), (std::vector<ChannelSource>{{sound, 0}, {}}));
        EXPECT_EQ(master->GetChannelGroups(), (ClipChannelGroups{{{{0, 0}, {0, 1}}, stereo}}));
    }
}

TEST_F(Footage, IsHeardThoughAnEditOfAnotherLayoutIsRedone)
{
    const MasterClipRef master = Import({MakeSound(kAudioChannelType_Stereo)});
    Do(AudioOf(master)->CreateAssignSecondaryContentAction(AudioOf(master)->GetContent(), 1, 0));
    Replace(master, {MakeSound(kAudioChannelType_Mono)});
    mDocument->Undo();
    mDocument->Redo();
    EXPECT_EQ(ChannelsOf(AudioOf(master)), (std::vector<ChannelSource>{{AudioOf(master)->GetContent(), 0}}));
}

TEST_F(Footage, StaysSplitIntoMonoChannelsWhateverItsFileBecomes)
{
    const auto mono = kAudioChannelType_Mono, stereo = kAudioChannelType_Stereo;
    const ClipChannelGroups split{{{{0, 0}}, mono}, {{{0, 1}}, mono}};
    const auto link = [&](const IMasterClipRef& inMaster, MF::AudioChannelType inType) {
        const MediaFile file{.video = kNone, .audio = AudioFormat{.channelType = inType}};
        Do(MasterClipUtils::GetDeprecatedMedia(inMaster)->CreateSetMediaInfoAction(MakeMediaInfo(file), {}));
    };
    const MasterClipRef master = Import({MakeSound(stereo)});
    Do(master->CreateSetAudioClipChannelGroupsAction(split));
    for (const auto layout : {mono, stereo, kAudioChannelType_51, stereo}) {
        link(master, layout);
        EXPECT_EQ(master->GetChannelGroups(), split) << layout;
    }

    // An import splits them when the user prefers that, and such footage follows its file.
    WritePreference<ORX::UInt32>(kPrefsDefaultSourceChannelMapping, 1);
    const MasterClipRef imported = Import({MakeSound(mono)});
    link(imported, stereo);
    EXPECT_EQ(imported->GetChannelGroups(), split);
    link(imported, mono);
    EXPECT_EQ(imported->GetChannelGroups(), (ClipChannelGroups{{{{0, 0}}, mono}}));
}

TEST_F(Footage, OfTwoFilesPlaysOnAsOneWithBothChannels)
{
    const auto startingAt = [](TickTime inStart, MF::AudioChannelType inType) {
        return MakeMedia({.duration = 30_s - inStart,
                          .video = kNone,
                          .audio = AudioFormat{.channelType = inType},
                          .logging = Logging{.start = inStart}});
    };
    const IMasterClipRef master =
        Import({startingAt(20_s, kAudioChannelType_Mono), startingAt(20_s, kAudioChannelType_Mono)})
            ->CloneTakesWithRange(1_s, 9_s, true, true);
    const AudioClipRef left = UseSound(master), right(Use(master->CreateAudioChildClip(1, kFrameRate_Audio48000)));
    for (const AudioClipRef& cut : {left, right}) cut->SetInPoint(3_s);
    const auto replaceAndCheck = [&](const IMediaRef& inFile) {
        Replace(master, {inFile}, true);
        for (const AudioClipRef& cut : {left, right}) {
            EXPECT_EQ(MediaOf(cut), inFile);
            EXPECT_EQ(IMediaContentRef(cut->GetContent())->GetSourceStart() + cut->GetInPoint(), 24_s);
        }
    };

    replaceAndCheck(startingAt(15_s, kAudioChannelType_Mono));
    EXPECT_EQ(ChannelsOf(right), std::vector<ChannelSource>(1));
    Replace(master, {MakeMedia({.duration = 20_s, .audio = kNone, .logging = Logging{.start = 10_s}})}, true);
    replaceAndCheck(startingAt(5_s, kAudioChannelType_Stereo));
    const IContentRef sound = AudioOf(master)->GetContent();
    EXPECT_EQ(ChannelsOf(left), (std::vector<ChannelSource>{{sound, 0}}));
    EXPECT_EQ(ChannelsOf(right), (std::vector<ChannelSource>{{sound, 1}}));
}

TEST_F(Footage, OfTwoFilesPlaysBothWhenEditsOfTheOneBeforeAreUndone)
{
    const MasterClipRef master = Import({MakeSound(kAudioChannelType_Stereo)});
    const AudioClipRef cut = UseSound(master);
    Do(cut->CreateAssignSecondaryContentAction(nullptr, 0, 1));
    const MediaFile mono{.video = kNone, .audio = AudioFormat{.channelType = kAudioChannelType_Mono}};
    Do(MasterClipUtils::GetDeprecatedMedia(master)->CreateSetMediaInfoAction(MakeMediaInfo(mono), {}));
    Replace(master, {MakeMedia(mono), MakeMedia(mono)});
    const ClipChannelGroups groups{{{{0, 0}}, kAudioChannelType_Mono}, {{{1, 0}}, kAudioChannelType_Mono}};
    mDocument->Undo(2);
    EXPECT_EQ(master->GetChannelGroups(), groups);
    EXPECT_EQ(ChannelsOf(cut), (std::vector<ChannelSource>{{AudioOf(master, 0)->GetContent(), 0},
                                                           {AudioOf(master, 1)->GetContent(), 0}}));
    mDocument->Redo(2);
    EXPECT_EQ(master->GetChannelGroups(), groups);
    EXPECT_EQ(ChannelsOf(cut), (std::vector<ChannelSource>{{AudioOf(master)->GetContent(), 0}, {}}));

    const MasterClipRef linked = Import({MakeMedia(mono)});
    MediaFile twoStreams = mono;
    twoStreams.audioStreamCount = 2;
    Do(MasterClipUtils::GetDeprecatedMedia(linked)->CreateSetMediaInfoAction(MakeMediaInfo(twoStreams), {}));
    Replace(linked, {MakeMedia(mono), MakeMedia(mono)});
    for (const bool isUndone : {true, false}) {
        isUndone ? mDocument->Undo() : mDocument->Redo();
        EXPECT_EQ(linked->GetClipCount(kMediaType_Audio), 2u);
        EXPECT_EQ(linked->GetChannelGroups(), groups);
    }
}

// The clips of the further streams come in answer to the replacement.
TEST_F(Footage, KeepsAllStreamsOfItsNewFileWhenEditsOfTheOneBeforeAreUndone)
{
    const MasterClipRef master = Import({MakeSound(kAudioChannelType_Stereo)});
    const AudioClipRef cut = UseSound(master);
    Do(cut->CreateAssignSecondaryContentAction(nullptr, 0, 1));
    Do(master->CreateSetNameAction(u"Take 2"));
    Replace(master,
            {MakeMedia(
                {.video = kNone, .audio = AudioFormat{.channelType = kAudioChannelType_Mono}, .audioStreamCount = 4})});
    const ClipChannelGroups groups = master->GetChannelGroups();
    EXPECT_EQ(groups.size(), 4u);
    for (int undone = 1; undone <= 2; ++undone) {
        mDocument->Undo();
        EXPECT_EQ(master->GetClipCount(kMediaType_Audio), 4u);
        EXPECT_EQ(master->GetChannelGroups(), groups);
    }
    EXPECT_EQ(ChannelsOf(cut), (std::vector<ChannelSource>{{AudioOf(master, 0)->GetContent(), 0},
                                                           {AudioOf(master, 1)->GetContent(), 0}}));
}

TEST_F(Footage, KeepsWhatHasBecomeOfItsNewFileWhenEditsOfTheOneBeforeAreUndone)
{
    const auto mono = kAudioChannelType_Mono, stereo = kAudioChannelType_Stereo;
    const struct {
        const char* what;
        ORX::UInt32 preferredMapping;
        std::pair<MF::AudioChannelType, ORX::UInt32> replaced, later; // the layout and number of its streams
    } cases[] = {{"four microphones in place of two pairs", 0, {stereo, 2}, {mono, 4}},
                 {"the right channel comes back", 1, {mono, 1}, {stereo, 1}}};
    for (const auto& [what, preferredMapping, replaced, later] : cases) {
        SCOPED_TRACE(what);
        WritePreference(kPrefsDefaultSourceChannelMapping, preferredMapping);
        const MasterClipRef master = Import({MakeMedia({.audio = AudioFormat{.channelType = stereo}})});
        const AudioClipRef right = UseSound(master, master->GetChannelGroups().size() - 1);
        right->SetChannelType(mono);
        right->AssignSecondaryContent(right->GetContent(), 1, 0);
        Do(master->CreateSetNameAction(u"Take 2"));

        const IMediaRef media =
            MakeMedia({.audio = AudioFormat{.channelType = replaced.first}, .audioStreamCount = replaced.second});
        Replace(master, {media});
        ChangeSoundOfFile(media, later.first, later.second);
        const ClipChannelGroups groups = master->GetChannelGroups();
        const std::vector<ChannelSource> heard = ChannelsOf(right);
        const ORX::UInt64 group = right->GetSecondaryIndex();
        for (const bool isUndone : {true, false}) {
            isUndone ? mDocument->Undo() : mDocument->Redo();
            ASSERT_EQ(master->GetClipCount(kMediaType_Audio), later.second);
            for (ORX::UInt32 i = 0; i < later.second; ++i) EXPECT_EQ(MediaOf(AudioOf(master, i))->GetStreamNumber(), i);
            EXPECT_EQ(master->GetChannelGroups(), groups);
            EXPECT_EQ(ChannelsOf(right), heard);
            EXPECT_EQ(right->GetSecondaryIndex(), group);
        }

        master->RelinkClipSources({{VideoOf(master), MakeMedia()}}, 0_s, 5_s, true, false);
        mDocument->Undo();
        mDocument->Redo();
        EXPECT_FALSE(master->ContainsMedia(kMediaType_Audio));
    }
}

TEST_F(Footage, KeepsTheStreamsThatItGotAfterAnAssignmentWhenThatIsRedone)
{
    const MasterClipRef master = Import({MakeSound(kAudioChannelType_Stereo)});
    const AudioClipRef cut = UseSound(master);
    Do(master->CreateSetAudioClipChannelGroupsAction(
        {{{{0, 0}}, kAudioChannelType_Mono}, {{{0, 1}}, kAudioChannelType_Mono}}));
    ChangeSoundOfFile(MediaOf(AudioOf(master)), kAudioChannelType_Mono, 4);
    const ClipChannelGroups groups = master->GetChannelGroups();
    const std::vector<ChannelSource> heard = ChannelsOf(cut);
    mDocument->Undo();
    mDocument->Redo();
    EXPECT_EQ(master->GetChannelGroups(), groups);
    EXPECT_EQ(ChannelsOf(cut), heard);
}

TEST_F(Footage, KeepsItsChannelGroupsWhenTheirChangeFails)
{
    const MasterClipRef master = Import({MakeSound(kAudioChannelType_Stereo)});
    const ClipChannelGroups groups = master->GetChannelGroups();
    mDocument->onChildMessage = [](const ORX::Message&) { throw std::runtime_error("a listener"); };
    EXPECT_THROW(master->SetAudioClipChannelGroups({{{{0, 0}}, kAudioChannelType_Mono}}), std::runtime_error);
    mDocument->onChildMessage = nullptr;
    EXPECT_EQ(master->GetChannelGroups(), groups);
}

TEST_F(Footage, StaysAsItWasWhenAReplacementFails)
{
    const MasterClipRef master = Import({MakeMedia(), MakeSound(kAudioChannelType_Stereo)});
    const std::string before = Print(*Write(master));
    EXPECT_THROW(Replace(master, {MakeMedia(), nullptr}), ORX::NullInterfaceException);
    Replace(master, {});
    EXPECT_EQ(Print(*Write(master)), before);
    EXPECT_EQ(AudioOf(master, 1)->GetRoot(), mDocument.Get());
}

TEST_F(Footage, IsRelinkedToATrimmedCopy)
{
    const IMasterClipRef master = Import()->CloneTakesWithRange(2_s, 8_s, true, true);
    const ClipRef clip = VideoOf(master);
    clip->SetInPoint(3_s);
    AddMarker(clip, 4_s);
    const IMediaRef trimmed = MakeMedia();
    EXPECT_THROW(master->RelinkClipSources({{clip, trimmed}}, -3_s, 5_s, true, true), kelcore::config::Error);
    EXPECT_NE(MediaOf(clip), trimmed);

    master->RelinkClipSources({{clip, trimmed}}, -3_s, 5_s, true, false);
    EXPECT_EQ(master->GetClipCount(kMediaType_Any), 1u);
    EXPECT_EQ(MediaOf(clip), trimmed);
    EXPECT_EQ(NativeRangeOf(clip), Range(0_s, 5_s));
    EXPECT_EQ(MarkerTimeOf(clip), 1_s);
}

TEST_F(Footage, StillSoundsInItsCutsWhenItIsRelinkedWithoutItsSound)
{
    const MasterClipRef master = Import();
    const AudioClipRef cut = UseSound(master);
    master->RelinkClipSources({{VideoOf(master), MakeMedia()}}, 0_s, 5_s, true, false);
    const AudioClipRef loaded(ReadBack(cut));
    EXPECT_EQ(MediaOf(loaded)->GetFilePath(), MediaOf(cut)->GetFilePath());
}

TEST_F(Footage, StillSoundsInItsCutsFromTwoFilesWhenPicturesAloneHaveReplacedThem)
{
    const auto makeSound = [] { return MakeMedia({.video = kNone, .audio = AudioFormat{.needsConforming = true}}); };
    const MasterClipRef master = Import({makeSound(), makeSound()});
    const AudioClipRef cut = UseSound(master), second = AudioOf(master, 1);
    Do(cut->CreateAssignSecondaryContentAction(second->GetContent(), 0, 1));
    Replace(master, {MakeMedia({.audio = kNone})});

    const TestConformingSourceRef conformed(MediaOf(second)->GetStream(kMediaType_Audio)->GetSourceRef());
    conformed->isComplete = true;
    PreProcessContext save(u"Film", 7, {});
    cut->PreProcess(save);
    EXPECT_EQ(conformed->saveTag, 7u);

    const AudioClipRef loaded(ReadBack(cut));
    FinishLoad<IClipPrivate>(loaded);
    const IMediaRef media = IMediaContentRef(loaded->GetChannelSource(1).content)->GetMedia();
    EXPECT_TRUE(AwaitRelink(media) && !media->IsOffline());
}

TEST_F(Footage, SharesNothingWithItsClone)
{
    const MasterClipRef master = Import({MakeMedia({.audio = AudioFormat{.channelType = kAudioChannelType_16}})});
    AudioOf(master)->AssignSecondaryContent(nullptr, kNoSourceChannel, 0);
    UseSound(master);
    const MasterClipRef copy(master->Clone());
    EXPECT_NE(copy->GetUniqueID(), master->GetUniqueID());
    EXPECT_NE(MediaOf(VideoOf(copy)), MediaOf(VideoOf(master)));
    EXPECT_EQ(MediaOf(VideoOf(copy)), MediaOf(AudioOf(copy)));
    EXPECT_EQ(AudioOf(copy)->GetChannelSource(0), ChannelSource());
    EXPECT_EQ(AudioOf(copy)->GetChannelSource(15), (ChannelSource{AudioOf(copy)->GetContent(), 15}));
    EXPECT_EQ(copy->GetChannelGroups(), master->GetChannelGroups());
    EXPECT_FALSE(copy->HasChildClipsInUse(kMediaType_Any));

    EXPECT_FALSE(master->CloneTakes(true, false)->ContainsMedia(kMediaType_Audio));
    EXPECT_THROW(master->CloneTakes(false, false), kelcore::config::Error);
    AudioOf(copy)->SetChannelType(MF::kAudioChannelType_None);
    EXPECT_EQ(AudioOf(copy->Clone())->GetChannelCount(), 0u);
}

TEST_F(Footage, IsCutIntoRangesOfRanges)
{
    const MasterClipRef master = Import({MakeMedia({.duration = 60_s, .logging = Logging{.start = 100_s}})});
    AddMarker(VideoOf(master), 17_s);
    Do(master->CreateSetInPointAction(kMediaType_Any, 10_s));
    Do(master->CreateSetOutPointAction(kMediaType_Any, 50_s));
    const IMasterClipRef inner =
        master->CloneTakesWithInOutRange(true, true)->CloneTakesWithRange(5_s, 15_s, true, false);

    Range boundaries;
    EXPECT_TRUE(inner->GetBoundaries(boundaries.first, boundaries.second));
    EXPECT_EQ(boundaries, Range(15_s, 25_s));
    EXPECT_EQ(NativeRangeOf(VideoOf(inner)), Range(0_s, 10_s));
    EXPECT_EQ(MarkerTimeOf(VideoOf(inner)), 2_s);
    const IClipLoggingInfoRef log = inner->GetLoggingInfo();
    EXPECT_EQ(Range(log->GetMediaInPoint(), log->GetMediaOutPoint()), Range(115_s, 125_s));
    EXPECT_EQ(log->GetCaptureMode(), kCaptureMode_Video);
    EXPECT_FALSE(master->HasBoundaries());
}

// The marks of reversed footage count from its end:  |-----[out  in]---|
TEST_F(Footage, IsCutWhereItIsMarkedAlsoInReverse)
{
    for (const bool isReversed : {false, true}) {
        const MasterClipRef master = Import({MakeMedia({.duration = 60_s})});
        Do(IVideoClipRef(VideoOf(master))->CreateSetPosterFrameAction(45_s));
        for (const ClipRef& clip : {VideoOf(master), ClipRef(AudioOf(master))})
            Do(clip->CreateSetPlayBackwardsAction(isReversed));
        Do(master->CreateSetInPointAction(kMediaType_Any, isReversed ? 10_s : 40_s));
        Do(master->CreateSetOutPointAction(kMediaType_Any, isReversed ? 20_s : 50_s));
        const MasterClipRef piece(master->CloneTakesWithInOutRange(true, true));
        Range boundaries;
        EXPECT_TRUE(piece->GetBoundaries(boundaries.first, boundaries.second));
        EXPECT_EQ(boundaries, Range(40_s, 50_s));
        EXPECT_EQ(IVideoClipRef(VideoOf(piece))->GetPosterFrame(), 5_s);

        // Marks may lie behind the end of the piece.
        Do(piece->CreateSetInPointAction(kMediaType_Any, 12_s));
        Do(piece->CreateSetOutPointAction(kMediaType_Any, 15_s));
        piece->CloneTakesWithInOutRange(true, true)->GetBoundaries(boundaries.first, boundaries.second);
        EXPECT_EQ(boundaries, isReversed ? Range(35_s, 38_s) : Range(52_s, 55_s));
    }
}

TEST_F(Footage, IsCutUpToTheEndOfItsFileHoweverLongItWasLogged)
{
    for (const bool isReversed : {false, true}) {
        const MasterClipRef master = Import({MakeOfflineMedia({.duration = 60_s})});
        Do(MediaOf(VideoOf(master))->CreateSetMediaInfoAction(MakeMediaInfo({.duration = 40_s}), {}));
        for (const ClipRef& clip : {VideoOf(master), ClipRef(AudioOf(master))})
            Do(clip->CreateSetPlayBackwardsAction(isReversed));
        Range boundaries;
        master->CloneTakesWithInOutRange(true, true)->GetBoundaries(boundaries.first, boundaries.second);
        EXPECT_EQ(boundaries, Range(0_s, 40_s));

        Do(isReversed ? master->CreateSetOutPointAction(kMediaType_Any, 10_s)
                      : master->CreateSetInPointAction(kMediaType_Any, 50_s));
        master->CloneTakesWithInOutRange(true, true)->GetBoundaries(boundaries.first, boundaries.second);
        EXPECT_EQ(boundaries, Range(50_s, 60_s));
    }
}

TEST_F(Footage, IsCutWhereItsPictureIsMarkedInReverse)
{
    const MasterClipRef master = Import({MakeMedia({.duration = 60_s})});
    Do(MasterClipUtils::GetDeprecatedMedia(master)
           ->GetStream(kMediaType_Video)
           ->CreateOverrideFrameRateAction(true, FrameRate(50.0)));
    for (const ClipRef& clip : {VideoOf(master), ClipRef(AudioOf(master))})
        Do(clip->CreateSetPlayBackwardsAction(true));
    Do(master->CreateSetInPointAction(kMediaType_Any, 10_s));
    Do(master->CreateSetOutPointAction(kMediaType_Any, 20_s));
    Range boundaries;
    master->CloneTakesWithInOutRange(true, true)->GetBoundaries(boundaries.first, boundaries.second);
    EXPECT_EQ(boundaries, Range(10_s, 20_s));
}

} // namespace
} // namespace BE::Test
