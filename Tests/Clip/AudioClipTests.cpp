#include <gmock/gmock.h>

#include "BE/Core/BackendLock.h"
#include "Clip/ClipTest.h"
#include "Content/IContentPrivate.h"
#include "KTR/Application.h"
#include "Support/RenderHash.h"
#include "Support/TestProgress.h"

namespace BE::Test {
namespace {

using testing::Each, testing::ElementsAre, testing::FloatNear;

// Left and right of two files.
struct AudioClips : ClipTest {
    static Sound Levels(float inLeft, float inRight)
    {
        return [=](ORX::SInt64, ORX::UInt32 inChannel) { return inChannel == 0 ? inLeft : inRight; };
    }
    void Assign(const ChannelSource& inLeft, const ChannelSource& inRight) const
    {
        Do(mClip->CreateAssignSecondaryContentAction(inLeft.content, inLeft.channelIndex, 0));
        Do(mClip->CreateAssignSecondaryContentAction(inRight.content, inRight.channelIndex, 1));
    }

    const MasterClipRef mMaster = Import({MakeSound(kAudioChannelType_Stereo, Levels(0.125f, 0.25f)),
                                          MakeSound(kAudioChannelType_Stereo, Levels(0.5f, -0.75f))});
    const IContentRef mFirst = AudioOf(mMaster, 0)->GetContent(), mSecond = AudioOf(mMaster, 1)->GetContent();
    const AudioClipRef mClip = UseSound(mMaster);
};

TEST_F(AudioClips, PlayTheChannelsThatTheyAreGiven)
{
    Assign({mSecond, 1}, {mFirst, 0});
    Do(mClip->CreateSetGainAction(0.5f));
    EXPECT_THAT(Listen(mClip, 1_s, 4), ElementsAre(Each(-0.375f), Each(0.0625f)));
    mDocument->Undo(3);
    EXPECT_THAT(Listen(mClip, 1_s, 4), ElementsAre(Each(0.125f), Each(0.25f)));
    EXPECT_THROW(Do(mClip->CreateAssignSecondaryContentAction(mFirst, 0, 2)), kelcore::config::Error);
}

TEST_F(AudioClips, HearOfChangesOfEveryContentThatTheyPlay)
{
    const auto countAfterChangeOf = [&](const IContentRef& inContent) {
        return Count<ChildClipChangedMessage>(
            [&] { Do(IContentPrivateRef(inContent)->CreateSetBoundariesAction(1_s, 5_s)); });
    };
    EXPECT_EQ(countAfterChangeOf(mSecond), 0);
    Do(mMaster->CreateSetAudioClipChannelGroupsAction({{{{0, 0}, {1, 0}}, kAudioChannelType_Stereo}}));
    EXPECT_EQ(countAfterChangeOf(mSecond), 1);
    EXPECT_EQ(Count<ChildClipChangedMessage>([&] { Do(mMaster->CreateSetInPointAction(kMediaType_Any, 1_s)); }), 0);
}

TEST_F(AudioClips, LowerOneChannelThatPlaysOnTwo)
{
    Assign({mSecond, 0}, {mSecond, 0});
    EXPECT_THAT(Listen(mClip, 1_s, 4), Each(Each(FloatNear(0.5f * 0.7071f, 1e-6f))));
    KTR::SetApplication(7, KTR::GetApplicationName());
    EXPECT_THAT(Listen(mClip, 1_s, 4), Each(Each(0.5f)));
    KTR::SetApplication(0, KTR::GetApplicationName());
}

TEST_F(AudioClips, BeginWithTheEarliestSampleOfTheirRange)
{
    const AudioClipRef clip = AudioOf(Import());
    clip->SetInPoint(2_s);
    clip->SetOutPoint(3_s);
    for (const bool isBackwards : {false, true}) {
        clip->SetPlayBackwards(isBackwards);
        EXPECT_EQ(Listen(clip, 0_s, 1)[0][0], 96000 * kRampStep);
    }
}

TEST_F(AudioClips, GetTheChannelsOfANewLayout)
{
    const AudioClipRef mono = AudioOf(Import({MakeSound(kAudioChannelType_Mono)}));
    mono->SetChannelType(kAudioChannelType_Stereo);
    EXPECT_EQ(mono->GetChannelSource(1), (ChannelSource{mono->GetContent(), 0}));
    mClip->SetChannelType(kAudioChannelType_Mono);
    mClip->SetChannelType(kAudioChannelType_Stereo);
    EXPECT_EQ(mClip->GetChannelSource(1), (ChannelSource{mFirst, 1}));
    mClip->SetChannelType(kAudioChannelType_16);
    EXPECT_EQ(mClip->GetChannelCount(), 16u);
    EXPECT_EQ(mClip->GetChannelType(), kAudioChannelType_Stereo);
}

TEST_F(AudioClips, OfOldFilesHaveTwoChannelsForMonoAsStereo)
{
    const AudioClipRef clip(ReadBack(ORX::NewInstance<Forgery>(AudioClip::kClass, 3, [&](Archive& ar) {
        PutClipPart(ar, 14, mFirst);
        Put(ar, "MonoAsStereo", true);
    })));
    clip->AssignSecondaryContent(nullptr, 1, 0);
    EXPECT_EQ(ChannelsOf(clip), (std::vector<ChannelSource>{{}, {clip->GetContent(), 0}}));
}

TEST_F(AudioClips, HashAllThatCanBeHeard)
{
    std::set<std::string> hashes{HashOf(mClip)};
    EXPECT_EQ(HashOf(mClip).size(), 12u);
    const auto assign = [&](const IContentRef& inContent, ORX::UInt64 inClipChannel) {
        return mClip->CreateAssignSecondaryContentAction(inContent, 0, inClipChannel);
    };
    for (const IActionRef& edit :
         {mClip->CreateSetGainAction(2.0f), mClip->CreateSetInPointAction(1_s), mClip->CreateSetOutPointAction(9_s),
          mClip->CreateSetPlayBackwardsAction(true), mClip->CreateSetMaintainAudioPitchAction(true), assign(mFirst, 1),
          assign(mSecond, 1)}) {
        Do(edit);
        EXPECT_TRUE(hashes.insert(HashOf(mClip)).second);
    }
    Assign({mSecond, 0}, {mFirst, 0});
    EXPECT_TRUE(hashes.insert(HashOf(mClip)).second);
    Assign({mFirst, 0}, {nullptr, 0});
    EXPECT_TRUE(hashes.insert(HashOf(mClip)).second);
    Assign({nullptr, 0}, {mFirst, 0});
    EXPECT_TRUE(hashes.insert(HashOf(mClip)).second);

    mClip->SetChannelType(kAudioChannelType_51);
    hashes.insert(HashOf(mClip));
    Do(assign(mSecond, 4));
    EXPECT_TRUE(hashes.insert(HashOf(mClip)).second);
}

TEST_F(AudioClips, HashTheSameWhereverTheirContentsLie)
{
    const Deprecated::IMediaRef one = MakeSound(kAudioChannelType_Mono), other = MakeSound(kAudioChannelType_Mono);
    std::set<std::string> hashes;
    for (const bool isSwapped : {false, true}) {
        const MasterClipRef master = Import(isSwapped ? std::vector{other, one} : std::vector{one, other});
        Assign({AudioOf(master, isSwapped)->GetContent(), 0}, {AudioOf(master, !isSwapped)->GetContent(), 0});
        hashes.insert(HashOf(mClip));
    }
    EXPECT_EQ(hashes.size(), 1u);
}

struct Peaks : ClipTest {
    const Deprecated::IMediaRef mMedia = MakeMedia({.video = kNone, .audio = AudioFormat{.needsConforming = true}});
    const AudioClipRef mClip = AudioOf(Import({mMedia}));
    const TestConformingSourceRef mSource{mMedia->GetStream(kMediaType_Audio)->GetSourceRef()};
};

TEST_F(Peaks, FollowEveryChangeOfTheClip)
{
    EXPECT_EQ(mClip->ComputePeakAmplitude(nullptr), 1.0f);
    mClip->RequestConformedAudio();
    EXPECT_TRUE(mSource->isAwaited);
    mSource->isComplete = true;

    Do(mClip->CreateSetOutPointAction(1_s));
    const auto progress = ORX::NewInstance<TestProgress>();
    EXPECT_EQ(mClip->ComputePeakAmplitude(progress), 47999 * kRampStep);
    EXPECT_EQ(mClip->ComputePeakAmplitude(progress), 47999 * kRampStep);
    EXPECT_EQ(progress->steps, 24);
    EXPECT_EQ(progress->openStages, 0);

    Do(mClip->CreateSetPlaybackSpeedAction(2.0));
    EXPECT_EQ(mClip->ComputePeakAmplitude(nullptr), 47999 * kRampStep);
    Do(mClip->CreateSetGainAction(2.0f));
    EXPECT_EQ(mClip->ComputePeakAmplitude(nullptr), 2 * 47999 * kRampStep);
}

TEST_F(Peaks, AreFoundBelowZeroToo)
{
    const auto media = MakeMedia(
        {.video = kNone, .audio = AudioFormat{.sound = [](auto...) { return -0.5f; }, .needsConforming = true}});
    TestConformingSourceRef(media->GetStream(kMediaType_Audio)->GetSourceRef())->isComplete = true;
    EXPECT_EQ(AudioOf(Import({media}))->ComputePeakAmplitude(nullptr), 0.5f);
}

TEST_F(Peaks, AreFoundInSoundThatNeedsNoConforming)
{
    const Deprecated::IMediaRef media = MakeSound(kAudioChannelType_Mono);
    const AudioClipRef clip = AudioOf(Import({media}));
    clip->SetOutPoint(1_s);
    EXPECT_EQ(clip->ComputePeakAmplitude(nullptr), 47999 * kRampStep);
    Do(media->CreateSetOfflineAction(kMediaOffline_UserRequest));
    EXPECT_EQ(clip->ComputePeakAmplitude(nullptr), 1.0f);
}

TEST_F(Peaks, AreNotKeptFromAScanThatDidNotEnd)
{
    mSource->isComplete = true;
    mClip->SetOutPoint(1_s);
    EXPECT_EQ(mClip->ComputePeakAmplitude(ORX::NewInstance<TestProgress>(2)), -1.0f);
    mSource->readResult = ORX::kResult_Failure;
    EXPECT_EQ(mClip->ComputePeakAmplitude(nullptr), 1.0f);
    mSource->readResult = 0;
    EXPECT_EQ(mClip->ComputePeakAmplitude(nullptr), 47999 * kRampStep);
}

TEST_F(Peaks, AreScannedOnAnotherThreadBesideTheEditsOfTheDocument)
{
    std::promise<void> isReading, isEdited;
    std::once_flag first;
    const auto waitForAnEdit = [&](auto...) {
        std::call_once(first, [&] {
            isReading.set_value();
            EXPECT_EQ(isEdited.get_future().wait_for(std::chrono::minutes(1)), std::future_status::ready);
        });
        return 0.25f;
    };
    const AudioClipRef clip = AudioOf(Import({MakeSound(kAudioChannelType_Mono, waitForAnEdit)}));
    std::future<float> peak;
    {
        const ORX::CriticalSectionLock edit(GetBackendLock());
        peak = std::async(std::launch::async, [&] { return clip->ComputePeakAmplitude(nullptr); });
        peak.wait_for(std::chrono::milliseconds(50));
        clip->SetGain(2);
    }
    isReading.get_future().wait();
    Do(clip->CreateSetGainAction(4));
    isEdited.set_value();
    EXPECT_EQ(peak.get(), 0.5f);
    EXPECT_EQ(clip->ComputePeakAmplitude(nullptr), 1.0f);
}

// The highest sample of each entry, by channel.
std::vector<std::vector<int>> Draw(const AudioClipRef& inClip)
{
    AR::IAudioWaveformBufferRef buffer;
    inClip->CreateWaveformBuffer(buffer, 3, 0);
    const auto gate = ORX::NewInstance<Gate>();
    inClip->RequestWaveform(1_s, 2_s, buffer, gate);
    EXPECT_TRUE(gate->Wait());
    EXPECT_EQ(buffer->GetFilledCount(), 3u);

    std::vector<std::vector<int>> heights;
    for (const auto& entries : buffer->GetChannels()) {
        heights.emplace_back();
        for (const ORX::UInt32 entry : entries) heights.back().push_back(std::int16_t(entry >> 16));
    }
    return heights;
}

TEST_F(AudioClips, DrawTheirChannelsWithTheirGain)
{
    const auto near = [](int inHeight) {
        return Each(testing::AllOf(testing::Ge(inHeight - 1), testing::Le(inHeight + 1)));
    };
    Assign({mSecond, 1}, {});
    mClip->SetGain(0.5f);
    EXPECT_THAT(Draw(mClip), ElementsAre(near(-12288), Each(0)));
    Assign({mSecond, 1}, {mFirst, 1});
    mClip->SetGain(8.0f);
    EXPECT_THAT(Draw(mClip), ElementsAre(Each(-32768), Each(32767)));
    EXPECT_THAT(Draw(AudioOf(Import({MakeOfflineMedia()}))), ElementsAre(Each(0), Each(0)));
}

// Remembers how much of the buffer could be read whenever it was opened.
struct WatchedGate final : AR::IAudioWaveformWaitableGateHolder {
    ORX_OBJECT(WatchedGate, AR::IAudioWaveformWaitableGateHolder)
public:
    explicit WatchedGate(const AR::IAudioWaveformBufferRef& inBuffer) : mBuffer(inBuffer) {}
    void Open() override { filledCounts.push_back(mBuffer->GetFilledCount()); }

    std::vector<ORX::UInt64> filledCounts;

private:
    const AR::IAudioWaveformBufferRef mBuffer;
};

TEST_F(AudioClips, OpenTheGateOnceTheirWaveformIsWhole)
{
    Assign({mFirst, 0}, {mSecond, 0});
    AR::IAudioWaveformBufferRef buffer;
    mClip->CreateWaveformBuffer(buffer, 3, 0);
    const auto gate = ORX::NewInstance<WatchedGate>(buffer);
    TickTime readUntil;
    mClip->GenerateWaveform(1_s, 2_s, 3, buffer, false, gate, readUntil);
    EXPECT_THAT(gate->filledCounts, ElementsAre(3u));
}

} // namespace
} // namespace BE::Test
