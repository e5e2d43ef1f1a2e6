#include <csignal>
#include <gmock/gmock.h>
#include <random>
#include <sys/resource.h>
#include <thread>

#include "AR/AudioRendererFactory.h"
#include "BE/Audio/IAudioInputBuffer.h"
#include "BE/Backend.h"
#include "BE/Core/PreferenceKeys.h"
#include "BE/Sequence/TrackFactory.h"
#include "BE/Sequence/TrackMessages.h"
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

    void Connect(const FrameRate& inRate, UInt32 inCycles = 3)
    {
        const auto ring = std::make_shared<AR::AudioBuffer>();
        ring->Init(kInputChannels, inCycles * kCycle + 7);
        mInput->SetBuffer(ring, mInputRate = inRate, kCycle);
    }

    void Capture(SInt64 inFirst) { Capture(inFirst, TickTime(inFirst, mInputRate)); }
    void Capture(SInt64 inFirst, const TickTime& inTime)
    {
        mInput->Advance(inTime);
        AR::AudioSubBuffer cycle;
        mInput->GetCurrentCycle(cycle);
        for (UInt32 channel = 0; channel < cycle.GetChannelCount(); ++channel)
            for (UInt32 n = 0; n < cycle.GetFrameCount(); ++n)
                cycle.GetChannel(channel)[n] = kVoice(inFirst + n, channel);
    }

    static AR::IAudioRenderContextRef MakeContext(const TickTime& inStart, const TickTime& inEnd)
    {
        AR::IAudioRenderContextRef context;
        AR::AudioRendererFactory::CreateAudioRenderContext(kCycle, true, true, inStart, inEnd, 0, {}, {}, {}, false,
                                                           false, false, true, context);
        return context;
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
        mContext = MakeContext(inStart, inEnd);
        const ORX::Result result = IAudioRenderableRef(MixOf(inSequence))->CreateRenderer(mContext, mPlayer);
        if (result < 0) return result;
        mContext->FinishBuild();
        mPlayer->Prepare();
        mHeard = Samples(AR::ChannelCountOf(MixOf(inSequence)->GetChannelType()));
        return result;
    }

    void PlayBlock(SInt64 inFirst) { Play(mPlayer, AtFrame(inFirst), kCycle, mHeard); }

    std::vector<AR::IAudioRecordRef> Stop()
    {
        const auto records = Complete(mPlayer);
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

    // A take by itself, of the first two channels.
    AR::IAudioGeneratorRef StartTake(const FrameRate& inTrackRate, const TickTime& inEnd)
    {
        mContext = MakeContext({}, inEnd);
        const IAudioRenderableRef input = mInput->CreateInputGenerator(0, 2, inTrackRate);
        mInput->ReleaseChannels(0, 2);
        AR::IAudioGeneratorRef take;
        input->CreateRenderer(mContext, take);
        AR::IAudioTrackRenderableItemRef(take)->Place({}, inEnd, {}, inTrackRate);
        return take;
    }

    static void Play(const AR::IAudioGeneratorRef& inTake, const TickTime& inTime, UInt32 inFrames, Samples& ioHeard)
    {
        AR::AudioBuffer block;
        block.Init(UInt32(ioHeard.size()), inFrames);
        inTake->Render(inTime, block);
        for (UInt32 channel = 0; channel < ioHeard.size(); ++channel)
            std::copy_n(std::as_const(block).GetChannel(channel), inFrames, std::back_inserter(ioHeard[channel]));
    }

    static std::vector<AR::IAudioRecordRef> Complete(const AR::IAudioGeneratorRef& inRenderer)
    {
        std::vector<AR::IAudioRecordRef> records;
        AR::IAudioRecordCompletionRef(inRenderer)->Complete(records);
        return records;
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

TEST_F(Recording, KeepsTheEndThatComesWhenThePlayerIsPastIt)
{
    Start(BuildArmed({}), AtFrame(130), AtFrame(350));
    for (SInt64 first = 0; first < kLength; first += kCycle) {
        PlayBlock(first);
        Capture(first);
    }
    EXPECT_EQ(FileOf(Stop()), Voice(130, 350));
    EXPECT_GE(mContext->GetError(), 0);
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

TEST_F(Recording, LosesNothingAtAnyRateAndSizeOfBlock)
{
    constexpr FrameRate kRates[] = {kelmediatypes::kFrameRate_Audio32000, kelmediatypes::kFrameRate_Audio44100,
                                    kStudioRate, kelmediatypes::kFrameRate_Audio96000};
    for (const FrameRate& trackRate : kRates)
        for (const FrameRate& inputRate : kRates)
            for (const UInt32 blockFrames : {37u, 100u, 150u}) {
                // No more cycles than come before the first block, or between two others.
                const double ratio = inputRate.GetValue() / trackRate.GetValue();
                Connect(inputRate, UInt32(std::ceil((30 + blockFrames) * ratio / kCycle)));
                const TickTime start(30, trackRate), end(30 + 40 * blockFrames, trackRate);
                const AR::IAudioGeneratorRef take = StartTake(trackRate, end);
                Samples heard(2);
                SInt64 captured = 0;
                for (TickTime time = start; time < end; time.AddFrames(blockFrames, trackRate)) {
                    for (; TickTime(captured, inputRate) < TickTime(time).AddFrames(blockFrames, trackRate);
                         captured += kCycle)
                        Capture(captured);
                    Play(take, time, blockFrames, heard);
                }
                const Samples expected = Voice(start.ToFrame64(inputRate), end.ToFrame64(inputRate));
                EXPECT_EQ(FileOf(Complete(take)), expected) << trackRate.GetValue() << ' ' << inputRate.GetValue();
                EXPECT_EQ(heard, trackRate == inputRate ? expected : Samples(2, std::vector<float>(heard[0].size())));
                EXPECT_GE(mContext->GetError(), 0);
            }
}

// Its cycles run on over the end of the loop, where the blocks are cut.
TEST_F(Recording, LosesNothingInALoop)
{
    constexpr SInt64 kFrames = 3000;
    constexpr FrameRate kInputRates[] = {kStudioRate, kelmediatypes::kFrameRate_Audio44100,
                                         kelmediatypes::kFrameRate_Audio32000};
    for (unsigned seed = 0; seed < 60; ++seed) {
        std::mt19937 random(seed);
        const FrameRate rate = kInputRates[seed % std::size(kInputRates)];
        const SInt64 loopStart = random() % 300, loopLength = 130 + random() % 900;
        const auto timeOf = [&](const TickTime& inTime) {
            return AtFrame(loopStart) + TickTime::TicksToTime(inTime.GetTicks() % AtFrame(loopLength).GetTicks());
        };
        const bool isRange = random() % 2;
        Connect(rate, 6);
        const AR::IAudioGeneratorRef take =
            StartTake(kStudioRate, isRange ? AtFrame(loopStart + loopLength) : kelmediatypes::kTime_Max);
        Samples heard(2);
        SInt64 captured = 0;
        for (SInt64 done = 0; done < kFrames;) {
            const SInt64 frames =
                std::min<SInt64>({1 + SInt64(random() % 150), loopLength - done % loopLength, kFrames - done});
            for (; TickTime(captured, rate) < AtFrame(done + frames); captured += kCycle)
                Capture(captured, timeOf(TickTime(captured, rate)));
            Play(take, timeOf(AtFrame(done)), UInt32(frames), heard);
            done += frames;
        }
        Samples file = FileOf(Complete(take));
        if (rate == kStudioRate) {
            EXPECT_TRUE(AreAlike(heard, Voice(0, kFrames))) << seed;
            EXPECT_EQ(file.at(0).size(), kFrames) << seed;
        }
        const SInt64 played = AtFrame(kFrames).ToFrame64(rate); // it may end with the last cycle
        for (std::vector<float>& channel : file) channel.resize(std::min(channel.size(), std::size_t(played)));
        EXPECT_TRUE(AreAlike(file, Voice(0, played))) << seed;
        EXPECT_GE(mContext->GetError(), 0) << seed;
    }
}

// "c100" captures the cycle of that time, and "c100@0" tells another one. "p100" plays the block, and "p100+50" one
// of 50 frames. "take" begins a new take.
TEST_F(Recording, GoesOnThroughSeeksLoopsPausesAndGaps)
{
    using Spans = std::vector<std::pair<SInt64, SInt64>>; // of the voice; from -1, silence of that length
    const struct {
        const char* script;
        Spans file;
        bool isWhole = true;
    } cases[] = {
        {"c0 p0 c100 p100 c0 p0 c100 p100", {{0, 200}, {0, 200}}},          // a loop
        {"c0 p0 c100 p100+50 c0 p0 c100 p100+50", {{0, 200}, {0, 200}}},    // which ends within a cycle
        {"c0 p0 c100 p100+50 p0+50 c50 p50", {{0, 200}, {50, 150}}},        // or jumps within one
        {"c0 p0 c700 p700 c800 p800", {{0, 100}, {700, 900}}},              // a seek
        {"c0 c700 p0 p700 c800 p800", {{0, 100}, {700, 900}}},              // that the input makes first
        {"c-100 p0 c0 p100 c100 p700 c700 p800", {{0, 200}, {700, 800}}},   // or last
        {"c0 p0 c100 c100 c100 c100 c100 p100 c200 p200", {{0, 300}}},      // a pause
        {"c0 c0 c0 c0 c0 p0 c100 p100", {{0, 200}}},                        // before the start
        {"c0 p0 c100 c0 p100 p0 c100 p100", {{0, 200}, {0, 200}}},          // or a loop
        {"c0 p0 c100 p100 c-200 c-100 c0 p0", {{0, 200}, {0, 100}}},        // with something before it
        {"c1150 p1150+50 c1250 p0 c0 p100 c100", {{1150, 1200}, {0, 200}}}, // or behind the range
        {"c1150 p1150+50 c1250 p0 c50 p100 c150", {{1150, 1200}, {1300, 1350}, {50, 200}}}, // or on into the loop
        {"c900 take p0 c0 p100 c100", {{0, 200}}},                                          // a take after another
        {"c700@0 c800@0 c900@0 take p0+200 c0 c100 p200+200 c200 c300", {{0, 400}}},        // with a time that stood
        {"c0 p0 c100@900 p100 c200 p200 c300@0 c400 p300", {{0, 400}}},                     // a clock that errs
        {"c0 c100 p0+200 c200 c300 p200+200 c0 c100 p0+200 c200@-900 c300@-900 p200+200 c400 c500 p400+200",
         {{0, 400}, {0, 200}, {-1, 200}, {400, 600}}},                           // or does so twice
        {"c0 c100@0 c200@0 p0 c300 p100 p200 p300", {{0, 400}}},                 // or stands
        {"c0@9000 p0 c100@9000 p100 c200@9000 p200 c300@9000 p300", {{0, 400}}}, // or never goes
        {"c0 p0 c100@0 p100 c200@0 p200 c300@0 p300 c400@100 p400 c500@200 p500 c600@300",
         {{300, 700}}},                                                                    // or goes late
        {"c0 p0 c100 c200 c300 p300 c400 p400", {{0, 500}}},                               // blocks that were left out
        {"c0 p0 p100 c100 p200 c200 c300", {{0, 400}}},                                    // an input that comes late
        {"c0 c100 c200 p0 p100 p200", {{0, 300}}},                                         // or early
        {"c0 p0 p100 c200 p200", {{0, 100}, {-1, 100}, {200, 300}}},                       // or not at all
        {"c0 p0 c100 c200 c300 c400 c500 p500", {{0, 100}, {-1, 200}, {300, 600}}, false}, // the ring has gone round
        {"c-5 p0 c-900 c-800 c-700 c-600", {{0, 95}, {-1, 5}}}, // or only in front of the range
        {"c0 c100 c200 c300 c400 p0 p100", {{-1, 200}, {200, 500}}, false},
    };
    for (const auto& [script, file, isWhole] : cases) {
        Connect(kStudioRate, 3);
        AR::IAudioGeneratorRef take = StartTake(kStudioRate, AtFrame(kLength));
        Samples heard(2);
        std::istringstream words(script);
        for (std::string word; words >> word;) {
            const auto numberAfter = [&](char inMark, SInt64 inElse) -> SInt64 {
                const std::size_t mark = word.find(inMark);
                return mark == word.npos ? inElse : std::stoi(word.substr(mark + 1));
            };
            if (word == "take") {
                take = StartTake(kStudioRate, AtFrame(kLength));
            } else if (const SInt64 first = numberAfter(word[0], 0); word[0] == 'c') {
                Capture(first, AtFrame(numberAfter('@', first)));
            } else {
                Play(take, AtFrame(first), UInt32(numberAfter('+', kCycle)), heard);
            }
        }
        Samples expected(2);
        for (const auto& [first, end] : file) {
            const Samples part = first < 0 ? Samples(2, std::vector<float>(std::size_t(end))) : Voice(first, end);
            for (const std::size_t channel : {0, 1})
                expected[channel].insert(expected[channel].end(), part[channel].begin(), part[channel].end());
        }
        EXPECT_TRUE(AreAlike(FileOf(Complete(take)), expected)) << script;
        EXPECT_EQ(mContext->GetError() >= 0, isWhole) << script;
    }
}

// Musicians switch their track off so as not to hear themselves.
TEST_F(Recording, GoesOnUnheardWhateverTheSwitches)
{
    TrackPlan muted = Playing(1);
    muted.isMuted = true;
    const MixPlan plans[] = {{{muted}}, {{Playing(1), {.isSolo = true}}}, {{Playing(1)}}};
    for (const bool isPreviewed : {false, true})
        for (const MixPlan& plan : plans) {
            const ISequenceRef sequence = mStudio.Build(plan);
            const IAudioTrackGroupRef mix = MixOf(sequence);
            const IAudioTrackRef track = TrackOf(sequence, 0);
            if (&plan == &plans[2]) mStudio.Do(mix->CreateAssignAudioTrackAction(track, kAudioTrackID_None));
            if (isPreviewed) mStudio.Do(ITrackRef(mix->GetMasterTrack())->CreateSetLockedAction(true));
            IAudioRenderableRef(mix)->RenderPendingPreviews(kPreviewMode_All, {}, nullptr);
            track->SetRecordEnabled(true);
            Start(sequence, {}, AtFrame(kLength));
            EXPECT_EQ(FileOf(PlayThrough()), Voice(0, kLength)) << &plan - plans;
            EXPECT_TRUE(AreAlike(mHeard, Samples(2, std::vector<float>(kLength)))) << &plan - plans;
            EXPECT_GE(mContext->GetError(), 0);
        }
}

TEST_F(Recording, LeavesTheArmedTracksOfANestedSequencePlaying)
{
    const MixPlan scene{{Playing(1)}};
    const ISequenceRef film = mStudio.Build({{{.clips = {{0, kLength, 0, {}, &scene}}}}});
    const Samples whole = mStudio.Hear(film, 0, kLength);
    TrackOf(InnerOf(ClipAt(film, 0, 0)), 0)->SetRecordEnabled(true);
    ASSERT_GE(Start(film, {}, AtFrame(600)), 0);
    EXPECT_THAT(PlayThrough(), IsEmpty());
    EXPECT_TRUE(AreAlike(mHeard, whole));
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
    int toldCount = 0;
    const TestNodeRef header = ORX::NewInstance<TestNode>();
    header->Add(INodePrivateRef(track));
    header->onChildMessage = [&](const ORX::Message& message) {
        toldCount += ORX::MessageAs<TrackInfoChangedMessage>(message) != nullptr;
    };
    mStudio.Do(track->CreateSetRecordChannelIndexAction(0));
    EXPECT_THAT(GetChannels(), ElementsAre(0, 1, 3, 4));
    mStudio.document->Undo();
    EXPECT_EQ(toldCount, 2);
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
