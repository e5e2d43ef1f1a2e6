#include <csignal>
#include <gmock/gmock.h>
#include <sys/resource.h>
#include <thread>

#include "AR/AudioRendererFactory.h"
#include "BE/Audio/IAudioInputBuffer.h"
#include "BE/Backend.h"
#include "BE/Core/PreferenceKeys.h"
#include "BE/Sequence/TrackFactory.h"
#include "Core/PreferenceAccess.h"
#include "Sequence/Audio/Mixes.h"
#include "Support/TemporaryFolder.h"

namespace BE::Test {
namespace {

using kelmediatypes::FrameRate;
using kelmediatypes::TickTime;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr UInt32 kCycle = 100, kInputChannels = 4;
const Sound kVoice = Noise(9);

// Channels of the input, which counts the frames as the sequence does.
Samples Voice(SInt64 inFirst, SInt64 inEnd, std::initializer_list<UInt32> inChannels = {0, 1})
{
    Samples samples;
    for (const UInt32 channel : inChannels) {
        std::vector<float>& row = samples.emplace_back();
        for (SInt64 n = inFirst; n < inEnd; ++n) row.push_back(channel < kInputChannels ? kVoice(n, channel) : 0);
    }
    return samples;
}

// The host, with a ring of three cycles.
class Recording : public testing::Test {
protected:
    Recording()
    {
        GetBackend()->GetPreferences()->SetProjectPath(mFolder / u"Film.ktproj");
        Connect(kStudioRate);
    }
    ~Recording() override
    {
        mInput->SetBuffer(nullptr, {}, 0);
        GetBackend()->GetPreferences()->ClearProjectPath();
    }

    void Connect(const FrameRate& inRate)
    {
        const auto ring = std::make_shared<AR::AudioBuffer>();
        ring->Init(kInputChannels, 3 * kCycle + 7);
        mInput->SetBuffer(ring, mInputRate = inRate, kCycle);
    }

    void Capture(SInt64 inFirst)
    {
        mInput->Advance(TickTime(inFirst, mInputRate));
        AR::AudioSubBuffer cycle;
        mInput->GetCurrentCycle(cycle);
        for (UInt32 channel = 0; channel < cycle.GetChannelCount(); ++channel)
            for (UInt32 n = 0; n < cycle.GetFrameCount(); ++n)
                cycle.GetChannel(channel)[n] = kVoice(inFirst + n, channel);
    }

    ISequenceRef BuildArmed(const TrackPlan& inTrack, UInt32 inChannel = 0)
    {
        const ISequenceRef sequence = mStudio.Build({.tracks = {inTrack}, .master = {.layout = inTrack.layout}});
        TrackOf(sequence, 0)->SetRecordChannel(inChannel);
        TrackOf(sequence, 0)->SetRecordEnabled(true);
        return sequence;
    }

    ORX::Result Start(const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd)
    {
        AR::AudioRendererFactory::CreateAudioRenderContext(kCycle, true, true, inStart, inEnd, 0, {}, {}, {}, false,
                                                           false, false, true, mContext);
        const ORX::Result result = IAudioRenderableRef(MixOf(inSequence))->CreateRenderer(mContext, mPlayer);
        if (result < 0) return result;
        mContext->FinishBuild();
        mPlayer->Prepare();
        mHeard = Samples(AR::ChannelCountOf(MixOf(inSequence)->GetChannelType()));
        return result;
    }

    void PlayBlock(SInt64 inFirst)
    {
        AR::AudioBuffer block;
        block.Init(UInt32(mHeard.size()), kCycle);
        mPlayer->Render(AtFrame(inFirst), block);
        for (UInt32 channel = 0; channel < mHeard.size(); ++channel)
            std::copy_n(block.GetChannel(channel), kCycle, std::back_inserter(mHeard[channel]));
    }

    std::vector<AR::IAudioRecordRef> Stop()
    {
        std::vector<AR::IAudioRecordRef> records;
        AR::IAudioRecordCompletionRef(mPlayer)->Complete(records);
        std::exchange(mPlayer, nullptr)->Finish();
        return records;
    }

    std::vector<AR::IAudioRecordRef> PlayThrough()
    {
        for (SInt64 first = 0; first < kLength; first += kCycle) {
            Capture(first);
            PlayBlock(first);
        }
        return Stop();
    }

    std::vector<UInt32> GetChannels() const
    {
        std::vector<UInt32> channels{99};
        CreateAudioInputBufferRef()->GetChannels(channels);
        return channels;
    }

    static Samples FileOf(const std::vector<AR::IAudioRecordRef>& inRecords)
    {
        return inRecords.size() == 1 ? ReadWave(inRecords[0]->GetFilePath()).samples : Samples();
    }

    const TemporaryFolder mFolder;
    Studio mStudio;
    const IAudioInputBufferRef mInput = CreateAudioInputBufferRef();
    FrameRate mInputRate;
    AR::IAudioRenderContextRef mContext;
    AR::IAudioGeneratorRef mPlayer;
    Samples mHeard;
};

TEST_F(Recording, ReplacesItsRangeOfTheTrackAndGoesIntoAFile)
{
    const TrackPlan track{.clips = {{10, 400, 500, Noise(1)}, {400, 700, 900, Noise(2)}, {850, 1150, 0, Noise(3)}},
                          .transitions = {{350, 400, 470}}};
    const std::pair<SInt64, TickTime> ranges[] = {{133, AtFrame(250)},
                                                  {370, AtFrame(377)},
                                                  {650, AtFrame(910)},
                                                  {720, AtFrame(800)},
                                                  {5, kelmediatypes::kTime_Max}};
    for (const auto& [first, endTime] : ranges) {
        ASSERT_GE(Start(BuildArmed(track, 1), AtFrame(first), endTime), 0);
        const Samples voice = Voice(first, std::min(endTime.ToFrame64(kStudioRate), kLength), {1, 2});
        EXPECT_EQ(FileOf(PlayThrough()), voice) << first;

        Samples expected = Reference({{track}});
        for (const std::size_t channel : {0, 1}) std::ranges::copy(voice[channel], expected[channel].begin() + first);
        EXPECT_TRUE(AreAlike(mHeard, expected, kNearly)) << first;
        EXPECT_GE(mContext->GetError(), 0);
    }
}

TEST_F(Recording, TakesSilenceForWhatTheInputLacks)
{
    Start(BuildArmed({}, kInputChannels - 1), {}, AtFrame(kLength));
    Capture(130);
    for (const SInt64 first : {0, 100, 200}) PlayBlock(first);
    mInput->SetBuffer(nullptr, {}, 0);
    PlayBlock(300);

    Samples expected(2, std::vector<float>(400));
    std::ranges::copy(Voice(130, 230, {kInputChannels - 1})[0], expected[0].begin() + 130);
    EXPECT_EQ(FileOf(Stop()), expected);
}

TEST_F(Recording, AtAnotherRateKeepsEachCycleOnceAndIsNotHeard)
{
    Connect(kelmediatypes::kFrameRate_Audio32000);
    Start(BuildArmed({.layout = kAudioChannelType_Mono}, 2), AtFrame(30), kelmediatypes::kTime_Max);
    SInt64 captured = 0;
    for (SInt64 first = 0; first < kLength; first += kCycle) {
        if (TickTime(captured, mInputRate) <= AtFrame(first)) Capture(std::exchange(captured, captured + kCycle));
        PlayBlock(first);
    }
    const Wave wave = ReadWave(Stop().at(0)->GetFilePath());
    EXPECT_EQ(wave.rate, mInputRate);
    EXPECT_EQ(wave.samples, Voice(20, captured, {2}));
    EXPECT_EQ(mHeard, Samples(1, std::vector<float>(kLength)));
}

TEST_F(Recording, CanBeMutedForTheSpeakerAndNamesItsTrackAsItLiesNow)
{
    const ISequenceRef sequence = BuildArmed({});
    mStudio.Do(ITrackGroupRef(MixOf(sequence))
                   ->CreateInsertClipTrackAction(
                       TrackFactory::CreateAudioClipTrack(kAudioChannelType_Mono, kStudioRate, {}), 0));
    WritePreference(kPrefsAudioAutoMuteVoiceover, true);
    Start(sequence, {}, AtFrame(kLength));
    WritePreference(kPrefsAudioAutoMuteVoiceover, false);

    const auto records = PlayThrough();
    ASSERT_EQ(FileOf(records), Voice(0, kLength));
    EXPECT_EQ(records[0]->GetTrackIndex(), 1u);
    EXPECT_TRUE(AreAlike(mHeard, Reference({})));
}

TEST_F(Recording, LeavesNoFileWithoutSound)
{
    const ISequenceRef sequence = BuildArmed(Playing(1));
    EXPECT_TRUE(AreAlike(mStudio.Hear(sequence, 0, kLength), Reference({{Playing(1)}})));
    Start(sequence, AtFrame(kLength), kelmediatypes::kTime_Max);
    EXPECT_THAT(PlayThrough(), IsEmpty());

    mStudio.Do(ITrackRef(TrackOf(sequence, 0))->CreateSetLockedAction(true));
    TrackOf(sequence, 0)->SetRecordEnabled(true);
    Start(sequence, {}, AtFrame(kLength));
    EXPECT_THAT(PlayThrough(), IsEmpty());
    EXPECT_THAT(ORX::Directory(mFolder.GetPath()).GetContainedFilePaths(u".wav"), IsEmpty());
}

TEST_F(Recording, KeepsWhatFitsOnTheDiskAndSaysSo)
{
    const ISequenceRef sequence = BuildArmed({});
    rlimit unlimited;
    getrlimit(RLIMIT_FSIZE, &unlimited);
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    const auto limitTo = [&](rlim_t inBytes) {
        const rlimit limited{inBytes, unlimited.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limited);
    };

    limitTo(0);
    const ORX::Result withoutFile = Start(sequence, {}, AtFrame(kLength));
    limitTo(46 + 500 * 8 + 3);
    Start(sequence, {}, AtFrame(kLength));
    const auto records = PlayThrough();
    setrlimit(RLIMIT_FSIZE, &unlimited);
    std::signal(SIGXFSZ, handler);

    EXPECT_LT(withoutFile, 0);
    EXPECT_EQ(FileOf(records), Voice(0, 500));
    EXPECT_LT(mContext->GetError(), 0);
}

TEST_F(Recording, GoesOnWhileTheHostChangesItsInput)
{
    Start(BuildArmed({}), {}, kelmediatypes::kTime_Max);
    {
        const std::jthread host([&] {
            for (SInt64 turn = 0; turn < 500; ++turn) {
                Connect(kStudioRate);
                mInput->Advance(AtFrame(turn * kCycle));
            }
        });
        for (SInt64 turn = 0; turn < 500; ++turn) PlayBlock(turn * kCycle);
    }
    EXPECT_EQ(FileOf(Stop()).at(0).size(), 500 * kCycle);
}

TEST_F(Recording, UsesTheChannelsOfTheArmedTracks)
{
    const IAudioTrackRef track = TrackOf(BuildArmed({}, 4), 0);
    IAudioTrackRef other(TrackFactory::CreateAudioClipTrack(kAudioChannelType_Stereo, kStudioRate, {}));
    other->SetRecordChannel(3);
    EXPECT_THAT(GetChannels(), ElementsAre(4, 5));
    other->SetRecordEnabled(true);
    other->SetRecordEnabled(true);
    mStudio.Do(track->CreateSetRecordChannelIndexAction(0));
    EXPECT_THAT(GetChannels(), ElementsAre(0, 1, 3, 4));
    mStudio.document->Undo();
    other = nullptr;
    EXPECT_THAT(GetChannels(), ElementsAre(4, 5));
    mStudio.Do(ITrackRef(track)->CreateSetLockedAction(true));
    EXPECT_THAT(GetChannels(), IsEmpty());

    const IAudioTrackRef surround(TrackFactory::CreateAudioClipTrack(kAudioChannelType_51, kStudioRate, {}));
    EXPECT_ANY_THROW(surround->SetRecordEnabled(true));
    EXPECT_ANY_THROW(mInput->CreateInputGenerator(0, 3, kStudioRate));
    EXPECT_THAT(GetChannels(), IsEmpty());
}

TEST_F(Recording, GoesRoundTheWholeCyclesOfTheRing)
{
    const auto ring = std::make_shared<AR::AudioBuffer>();
    ring->Init(1, 20);
    EXPECT_ANY_THROW(mInput->SetBuffer(ring, kStudioRate, 0));
    EXPECT_ANY_THROW(mInput->SetBuffer(ring, kStudioRate, 21));
    mInput->SetBuffer(ring, kStudioRate, 6);
    for (const int first : {0, 6, 12, 0}) {
        CreateAudioInputBufferRef()->Advance({});
        AR::AudioSubBuffer cycle;
        EXPECT_EQ(mInput->GetCurrentCycle(cycle), first != 6);
        EXPECT_EQ(cycle.GetChannel(0), ring->GetChannel(0) + first);
        EXPECT_EQ(cycle.GetFrameCount(), 6u);
    }
}

} // namespace
} // namespace BE::Test
