/*
 * Checks the picture and sound streams of a media: overrides and their undo, deletion of conformed
 * sound, durations after a change of rate, reading of older saved forms, and the samples and
 * hashes that rendering gets from the sound. Tests get a stream from a media or from saved text,
 * edit it through actions, and compare its getters, its saved text or the notices that Heard
 * returns. Heard hands over what has gathered since its last call, so a test that counts notices
 * has to drain it beforehand. The test of CachedDigest at the end needs neither a document nor the
 * fixture.
 */
#include "Audio/CachedDigest.h"
#include "MF/PixelAspect.h"
#include "MediaTest.h"
#include "Support/RenderHash.h"
#include "Support/TemporaryFolder.h"
#include "Support/TestPreviews.h"

namespace BE::Test {

namespace {

using Streams = MediaTest;

TEST_F(Streams, TakeEachOverrideOfThePicturesAndGiveItBack)
{
    // The file's own alpha type is 1, which the last check of this group needs to tell the file's
    // value from an override.
    const MediaRef media = Add(MakeMedia({.video = VideoFormat{.alphaType = 1}}));
    const VideoStreamRef video = VideoOf(media);
    const auto check = [&](const IActionRef& action, auto getInForce, auto value, auto getOriginal) {
        // Read before the edit, so that the last comparison shows that an override changes the
        // value in force and leaves the file's own value alone.
        const auto original = std::invoke(getOriginal, *video);
        CheckEdit(media, action);
        EXPECT_EQ(std::invoke(getInForce, *video), value);
        EXPECT_EQ(std::invoke(getOriginal, *video), original);
        EXPECT_THAT(Heard(), ElementsAre("changed", "changed", "changed"));
    };
    using V = VideoStream;
    check(video->CreateOverrideFrameRateAction(true, kFrameRate_Film24), &V::GetFrameRate, kFrameRate_Film24,
          &V::GetOriginalFrameRate);
    check(video->CreateOverridePixelAspectRatioAction(true, {4, 3}), &V::GetPixelAspectRatio, PixelAspectRatio(4, 3),
          &V::GetOriginalPixelAspectRatio);
    check(video->CreateOverrideFieldTypeAction(true, FieldType(2)), &V::GetFieldType, FieldType(2),
          &V::GetOriginalFieldType);
    check(video->CreateOverrideAlphaMatteColorAction(true, {0xFF8040}), &V::GetAlphaMatteColor,
          ORX::ParamColor{0xFF8040}, &V::GetOriginalAlphaMatteColor);
    // Type 1 equals what the file already says. It still has to count as an override and send its
    // three notices like the others.
    for (const ORX::UInt32 type : {0, 1, 2, 3})
        check(video->CreateOverrideAlphaTypeAction(true, type), &V::GetAlphaType, type, &V::GetOriginalAlphaType);
    // With the flag false the value passed along has no effect: 3 is given, but the file's 1 is in
    // force again.
    check(video->CreateOverrideAlphaTypeAction(false, 3), &V::GetAlphaType, 1u, &V::GetOriginalAlphaType);

    // Undo also gives back that the file decides.
    const std::string before = Saved(video);
    // Comparing the getters alone would not do here, since a value can look the same whether it
    // was set or comes from the file. The saved text before and after tells the two apart.
    CheckSetAction(*video, &V::CreateSetIgnoreAlphaAction, &V::GetIgnoreAlpha, true);
    CheckSetAction(*video, &V::CreateSetInvertAlphaAction, &V::GetInvertAlpha, true);
    CheckSetAction(*video, &V::CreateSetRemovePulldownAction, &V::GetRemovePulldown, true);
    EXPECT_EQ(Saved(video), before);
    EXPECT_EQ(Saved(video->Clone()), Saved(video));
}

// A stream may delete a conformed file that it got from its audio source, but not one whose path
// was stored in it from a saved file. Both names go through the same steps, and only "sound" may
// be gone at the end.
TEST_F(Streams, HaveTheHostDeleteNoConformedSoundThatAFileNames)
{
    const TemporaryFolder folder;
    const AudioStreamRef stream = AudioStream::CreateInstance();
    // The path is spelled with "./" while the job below names the file without it. The two must
    // still be taken for the same file, or letter.txt would be deleted.
    stream->StoreConformedAudioPath(folder / u"./letter.txt"); // as it was read
    for (const char16_t* name : {u"letter.txt", u"sound"}) {
        // The file has to exist, or its absence at the end would prove nothing.
        WriteWholeFile(folder / name, "");
        const IAudioRenderableRef sound(AudioOf(MakeMedia()));
        const TestPreviewSource::Job job{sound, {}, {}, kFrameRate_Audio48000, {}, folder / name};
        stream->SetAudioSource(new TestPreviewSource(job), Deprecated::kAllAudioChannels);
        stream->DeleteFile(u"/media", {});
    }
    EXPECT_EQ(ORX::Directory(folder.GetPath()).GetContainedFilePaths(), std::vector{folder / u"letter.txt"});
}

// Overriding the rate keeps the number of frames and changes how long they last. The exception is
// a file with pulldown, where five frames on file hold four of the original.
TEST_F(Streams, KeepEveryFrameAtAnotherRate)
{
    // A multiple of five, so that four fifths of it is a whole number: 1000005 * 4 / 5 = 800004.
    // Being large, it also lets a small error per frame add up to something visible.
    constexpr ORX::SInt64 kFrames = 1000005;
    // A user rate of kFrameRate_Zero stands for no override. In that row the original rate is
    // already 23.976, yet the duration stays that of all frames at the file's rate. In the last
    // row the override applies to the 800004 frames left without pulldown.
    const struct {
        FrameRate file;
        bool hasPulldown;
        FrameRate user, original;
        TickTime duration;
    } kCases[] = {
        {kFrameRate_VideoPAL, false, kFrameRate_VideoPAL_HD, kFrameRate_VideoPAL, {kFrames, kFrameRate_VideoPAL_HD}},
        {kFrameRate_VideoNTSC, false, kFrameRate_23976, kFrameRate_VideoNTSC, {kFrames, kFrameRate_23976}},
        {kFrameRate_VideoNTSC, true, kFrameRate_Zero, kFrameRate_23976, {kFrames, kFrameRate_VideoNTSC}},
        {kFrameRate_VideoNTSC, true, kFrameRate_VideoPAL, kFrameRate_23976, {kFrames * 4 / 5, kFrameRate_VideoPAL}}};
    for (const auto& [file, hasPulldown, user, original, duration] : kCases) {
        const VideoStreamRef video = VideoOf(MakeMedia(
            {.duration = TickTime(kFrames, file), .video = VideoFormat{.rate = file, .carriesPulldown = hasPulldown}}));
        mDocument->ExecuteAction(video->CreateOverrideFrameRateAction(user != kFrameRate_Zero, user));
        EXPECT_EQ(video->GetOriginalFrameRate(), original);
        EXPECT_EQ(video->GetDuration(), duration);
    }
}

// The stream is initialized as stereo but shows mono, so an undo that put back the value seen
// earlier would store the wrong one. The edits also run at double speed, where the media's
// duration and the stream's differ.
TEST_F(Streams, UndoToWhatWasStoredAndNotToWhatWasSeen)
{
    const MediaRef media = Add(MakeOfflineMedia());
    const AudioStreamRef audio = AudioOf(media);
    audio->Initialize({kFrameRate_Audio48000, TickTime(10.0), MF::kAudioChannelType_Stereo}, 1);
    mDocument->ExecuteAction(VideoOf(media)->CreateOverrideFrameRateAction(true, kFrameRate_VideoPAL_HD));
    mDocument->ExecuteAction(audio->CreateOverrideFrameRateAction(true, kFrameRate_Audio96000));
    // 96000 / 48000 gives speed 2, and the ten seconds of sound play in five.
    EXPECT_EQ(audio->GetSpeed(), 2.0);
    EXPECT_EQ(audio->GetChannelType(), MF::kAudioChannelType_Mono);
    EXPECT_EQ(media->GetDuration(), TickTime(5.0));

    // The result is dropped on purpose: this empties the list of the notices from the two
    // overrides, so that the next check counts its own edit only.
    Heard();
    CheckEdit(media, media->CreateSetDurationAction(TickTime(30.0)));
    EXPECT_THAT(Heard(), ElementsAre("changed", "changed", "changed"));
    EXPECT_EQ(audio->GetDuration(), TickTime(15.0)); // at double speed
    CheckEdit(media, audio->CreateSetChannelTypeAction(MF::kAudioChannelType_51));
    // Takes back all four edits: the two overrides, the duration and the channel type.
    mDocument->Undo(4);
    EXPECT_FALSE(audio->IsFrameRateOverridden());
    // A duration can be set on offline media, as above. Media that has a file refuses it by
    // throwing.
    EXPECT_THROW(MakeMedia()->CreateSetDurationAction(TickTime(1.0)), kelcore::config::Error);
}

// The same text is read as several versions, and each row tells from which version on an element
// is believed. RemovePulldown counts from 9, OriginalFieldType from 10 and IsInvertAlphaOverridden
// from 11, whereas IsFrameStore makes numbered stills in 6 and no longer does in 8.
TEST_F(Streams, ReadOldForms)
{
    const std::string video = "<IsFrameStore>true</IsFrameStore><RemovePulldown>1</RemovePulldown>"
                              "<OriginalFieldType>2</OriginalFieldType><AlphaType>4</AlphaType>"
                              "<IsInvertAlphaOverridden>true</IsInvertAlphaOverridden>";
    const struct {
        int version;
        bool isNumberedStills;
        int pulldown, fieldType;
        bool isInvertOverridden;
    } kCases[] = {{6, true, -2, -1, false},
                  {8, false, -2, -1, false},
                  {9, false, 1, -1, false},
                  {10, false, 1, 2, false},
                  {11, false, 1, 2, true}};
    for (const auto& [version, isNumberedStills, pulldown, fieldType, isInvertOverridden] : kCases) {
        SCOPED_TRACE(version);
        const VideoStreamRef stream = ReadOld<VideoStream>(version, video);
        EXPECT_EQ(stream->IsNumberedStills(), isNumberedStills);
        EXPECT_EQ(stream->GetState().pulldown, pulldown);
        EXPECT_EQ(stream->GetFieldType(), fieldType);
        EXPECT_EQ(stream->IsInvertAlphaOverridden(), isInvertOverridden);
        // The stored alpha type 4 is read as 2 in each of these versions.
        EXPECT_EQ(stream->GetAlphaType(), 2u);
    }
    // Without the element the pulldown is -1, which differs from the -2 that versions 6 and 8 give
    // when the element is there but not believed.
    EXPECT_EQ(ReadOld<VideoStream>(9, "")->GetState().pulldown, -1);
    // Too old a version gives no stream at all. The limit differs by kind: pictures of version 3
    // are refused, while sound is refused at 1 and read at 2.
    EXPECT_FALSE(ReadOld<VideoStream>(3, ""));

    const std::string audio = "<ChannelType>1</ChannelType><SingleChannel>1</SingleChannel>";
    EXPECT_FALSE(ReadOld<AudioStream>(1, audio));
    EXPECT_EQ(ReadOld<AudioStream>(2, "")->GetSampleType(), 0xFFFFFFFF);
    // Version 4 goes by ChannelType and says stereo. From version 5 on SingleChannel has its say,
    // and the same text gives mono.
    EXPECT_EQ(ReadOld<AudioStream>(4, audio)->GetChannelType(), MF::kAudioChannelType_Stereo);
    EXPECT_EQ(ReadOld<AudioStream>(5, audio)->GetChannelType(), MF::kAudioChannelType_Mono);
}

// Twenty hours are cut to twelve, while an invalid duration stays invalid and is not taken for a
// long one. Both ways of reading the tree have to agree, for pictures and for sound.
TEST_F(Streams, ComeOutOfAFileAtMostTwelveHoursLong)
{
    for (const auto& [stored, read] :
         {std::pair{TickTime(20 * 3600.0), TickTime(12 * 3600.0)}, {kTime_Invalid, kTime_Invalid}}) {
        const auto tree = Write(MakeOfflineMedia({.duration = stored}));
        for (const ORX::ORXUnknownRef& media : {Read(*tree), StreamLoader().Read(*tree)}) {
            EXPECT_EQ(VideoOf(IMediaRef(media))->GetDuration(), read);
            EXPECT_EQ(AudioOf(IMediaRef(media))->GetDuration(), read);
        }
    }
}

TEST_F(Streams, CorrectOldPixelAspectRatiosOnceWhenTheHostWantsIt)
{
    const PixelAspectRatio old(9, 10);
    // If the correction left this ratio alone, the cases below could not tell a corrected stream
    // from an untouched one.
    ASSERT_NE(MF::CorrectedPixelAspectRatio(old), old);
    // The case that is corrected stands last, so the counter has to read 0, 0 and then 1.
    for (const auto& [version, isWanted] : {std::pair{11, false}, {12, true}, {11, true}}) {
        const VideoStreamRef stream = ReadOld<VideoStream>(version, "<OriginalPAR>9,10</OriginalPAR>");
        mLoadSupport->correctsRatios = isWanted;
        PostProcessContext context;
        stream->PostLoad(mLoadSupport, context);
        // The second call must neither correct the corrected ratio again nor count it again.
        stream->PostLoad(mLoadSupport, context);
        const bool isCorrected = version == 11 && isWanted;
        EXPECT_EQ(stream->GetPixelAspectRatio(), isCorrected ? MF::CorrectedPixelAspectRatio(old) : old);
        EXPECT_EQ(mLoadSupport->status->correctedRatios, isCorrected ? 1 : 0);
    }
}

TEST_F(Streams, SoundWhileTheirMediaIsOnline)
{
    const IMediaRef media = MakeMedia();
    // One second at 48000 frames per second starts at frame 48000. The test sound rises by
    // kRampStep per frame, and its second channel is the first negated.
    const Samples samples = Listen(AudioOf(media), TickTime(1.0), 2);
    EXPECT_THAT(samples, ElementsAre(ElementsAre(48000 * kRampStep, 48001 * kRampStep),
                                     ElementsAre(-48000 * kRampStep, -48001 * kRampStep)));

    PauseMediaInfoRelinking();
    const Samples silence{{0, 0}, {0, 0}};
    for (const IMediaRef& silent : {IMediaRef(Reopen(media)), MakeOfflineMedia()}) {
        EXPECT_EQ(Listen(AudioOf(silent), TickTime(1.0), 2), silence);
        // Silent media hash like any other offline media, so what was rendered from one silence
        // can serve for another.
        EXPECT_EQ(HashOf(AudioOf(silent)), HashOf(AudioOf(Add(MakeOfflineMedia()))));
    }

    // The media is a temporary and goes away at the end of this statement, leaving the stream
    // without an owner. Such a stream yields no samples and an empty hash, which is not the same
    // as silence.
    const AudioStreamRef orphan = AudioOf(MakeMedia());
    EXPECT_TRUE(Listen(orphan, kTime_Zero, 2).empty());
    EXPECT_TRUE(HashOf(orphan).empty());
}

// A set keeps equal hashes once, so its size counts the different ones: two media made alike, a
// changed file, another speed and offline make five.
TEST_F(Streams, HashWhatDecidesTheSound)
{
    const MediaRef media = Add(MakeMedia());
    std::set<std::string> hashes{HashOf(AudioOf(media)), HashOf(AudioOf(Add(MakeMedia())))};
    InfoOf(media)->file.modificationState = {2};
    hashes.insert(HashOf(AudioOf(media)));
    mDocument->ExecuteAction(VideoOf(media)->CreateOverrideFrameRateAction(true, kFrameRate_Film24));
    hashes.insert(HashOf(AudioOf(media)));
    mDocument->ExecuteAction(media->CreateSetOfflineAction(kMediaOffline_UserRequest));
    hashes.insert(HashOf(AudioOf(media)));
    EXPECT_EQ(hashes.size(), 5u);

    // Takes back the rate override and the offline state. The modification state was set directly
    // and not by an action, so it stays at 2 and has to be given to the reopened media as well.
    mDocument->Undo(2);
    const MediaRef reopened = Reopen(media, true);
    InfoOf(reopened)->file.modificationState = {2};
    EXPECT_EQ(HashOf(AudioOf(reopened)), HashOf(AudioOf(media)));
}

// Two streams times three choices of channel, both channels or either one, must give six different
// hashes although the file is the same.
TEST_F(Streams, HashTheSoundsOfOneFileApart)
{
    const TestMediaInfoRef info = MakeMediaInfo({.video = kNone, .audioStreamCount = 2});
    std::set<std::string> hashes;
    for (const ORX::UInt64 streamNumber : {0, 1})
        for (const ORX::SInt32 channel : {Deprecated::kAllAudioChannels, 0, 1}) {
            IMediaRef media;
            Deprecated::MediaFactory::CreateFileMedia(info, {}, {}, {}, false, false, channel, streamNumber, media);
            hashes.insert(HashOf(AudioOf(media)));
        }
    EXPECT_EQ(hashes.size(), 6u);
}

TEST(CachedDigest, KeepsNothingThatWasCollectedAcrossAChange)
{
    CachedDigest cache;
    int sound = 1, collections = 0;
    // The first collection changes the sound after adding it and invalidates the cache while Get
    // is still running. The digest of the old value 1 must then not be kept.
    const auto collect = [&](AudioHashAccumulator& hash) {
        hash.AddValue(sound);
        if (++collections > 1) return;
        sound = 2;
        cache.Invalidate();
    };
    // Declarators are evaluated from left to right, so first hashes 1 and second hashes 2. The
    // third Get below finds the kept digest, and the count stays at 2.
    const CachedDigest::Digest first = cache.Get(false, collect), second = cache.Get(false, collect);
    EXPECT_NE(second, first);
    EXPECT_EQ(cache.Get(false, collect), second);
    EXPECT_EQ(collections, 2);
    EXPECT_EQ(cache.Get(true, [](AudioHashAccumulator&) {}), std::nullopt);
    // Each part is written in lower-case hex without leading zeros, and a zero as a single 0.
    EXPECT_EQ(MixHashValueToString({{0xF48AB16D, 0xAB48, 0}}), u"f48ab16d:ab48:0");
}

} // namespace

} // namespace BE::Test
