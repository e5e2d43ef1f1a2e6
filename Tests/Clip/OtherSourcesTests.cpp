#include <thread>

#include "BE/Clip/IClipLoggingInfo.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Sequence/ISequencePrivate.h"
#include "Clip/ClipTest.h"
#include "Core/PreferenceAccess.h"
#include "Support/TestImporter.h"
#include "TestCode/Sequence/SequenceTestUtils.h"

namespace BE::Test {
namespace {

struct ImporterClips : ClipTest {
    static MasterClipRef Make(const std::vector<ImporterHost::IMediaStreamRef>& inStreams = {
                                  MakeImporterStream(kMediaType_Video), MakeImporterStream(kMediaType_Audio)})
    {
        return MasterClipRef(MasterClipFactory::CreateMasterClip(inStreams, kTimeDisplay_25Timecode));
    }
    const MasterClipRef mMaster = Make();
};

TEST_F(ImporterClips, AreCutCopiedAndMovedWithoutAMedia)
{
    EXPECT_EQ(MasterClipUtils::GetDeprecatedMedia(mMaster), nullptr);
    EXPECT_EQ(VideoOf(mMaster)->GetFrameRate(), kFrameRate_VideoPAL);
    EXPECT_TRUE(mMaster->HasDefaultChannelMapping());
    EXPECT_EQ(Make({MakeImporterStream(kMediaType_Video), MakeImporterStream(kMediaType_Video)}), nullptr);

    const IMasterClipRef copy = mMaster->Clone();
    const IChildClipRef child = mMaster->CreateAudioChildClip(0, kFrameRate_Audio48000);
    EXPECT_EQ(child->Retarget(copy, {}), 0);
    EXPECT_EQ(child->GetClip()->GetContent(), AudioOf(copy)->GetContent());
    EXPECT_EQ(Listen(child->GetClip(), 1_s, 1)[0][0], 48000 * kRampStep);

    EXPECT_TRUE(
        MasterClipFactory::CreateMasterClip(copy->CreateVideoChildClip(0), child)->ContainsMedia(kMediaType_Audio));
    EXPECT_FALSE(
        MasterClipFactory::CreateMasterClip(mMaster->CreateVideoChildClip(0), child)->ContainsMedia(kMediaType_Audio));
}

TEST_F(ImporterClips, WithoutRateAndEndAreStills)
{
    const auto picture = MakeImporterStream(kMediaType_Video);
    picture->rate = {};
    picture->duration = {.mState = ImporterHost::kSourceProperty_Endless};
    const IClipRef cut = Make({picture})->CreateVideoChildClip(0)->GetClip();
    EXPECT_EQ(cut->GetInPoint(), TickTime(3600_s).AlignToFrame(kFrameRate_VideoNTSC));
    EXPECT_EQ(cut->GetDuration(), TickTime(1, kFrameRate_VideoNTSC));
}

TEST_F(ImporterClips, KeepTheirClipsWhenAReplacementIsRefused)
{
    EXPECT_THROW(mMaster->ReplaceMedia({MakeMedia()}, kTimeDisplay_25Timecode, kFrameRate_VideoPAL,
                                       kFrameRate_Audio48000, false),
                 ORX::NullInterfaceException);
    EXPECT_EQ(mMaster->GetClipCount(kMediaType_Any), 2u);
    EXPECT_EQ(mMaster->GetChannelGroups().size(), 1u);
}

struct SequenceClips : ClipTest {
    SequenceClips() { mDocument->Add(INodePrivateRef(mMaster)); }

    const ISequenceRef mSequence = SequenceTestUtils::CreateSequence();
    const IMasterClipRef mMaster = MasterClipFactory::CreateMasterClip(mSequence, nullptr);
};

TEST_F(SequenceClips, AreRenamedWithTheirSequence)
{
    const auto getNames = [&] {
        return std::vector{mMaster->GetName(), mSequence->GetName(), mMaster->GetLoggingInfo()->GetClipName()};
    };
    const auto before = getNames();
    EXPECT_EQ(before[0], before[1]);
    Do(mMaster->CreateSetNameAction(u"Reel 2"));
    EXPECT_EQ(getNames(), std::vector<kelcore::UTF16String>(3, u"Reel 2"));
    mDocument->Undo();
    EXPECT_EQ(getNames(), before);
}

TEST_F(SequenceClips, RefuseAMediaBeforeAnythingIsLogged)
{
    const std::string before = Print(*Write(mMaster));
    EXPECT_ANY_THROW(mMaster->ReplaceMedia({MakeSound(kAudioChannelType_Stereo)}, kTimeDisplay_25Timecode,
                                           kFrameRate_VideoPAL, kFrameRate_Audio48000, false));
    EXPECT_EQ(Print(*Write(mMaster)), before);
}

TEST_F(SequenceClips, KeepTheLayoutOfTheSequenceWhateverTheUserPrefers)
{
    WritePreference<ORX::UInt32>(kPrefsDefaultSourceChannelMapping, 1);
    EXPECT_TRUE(MasterClipFactory::CreateMasterClip(mSequence, nullptr)->HasDefaultChannelMapping());
    IPropertiesRef(GetBackend())->RemoveProperty(kPrefsDefaultSourceChannelMapping);
}

TEST_F(SequenceClips, ShareTheSequenceWithCutsAndRangesButNotWithClones)
{
    const IContentRef cut = mMaster->CreateVideoChildClip(0)->GetClip()->GetContent();
    EXPECT_NE(cut, VideoOf(mMaster)->GetContent());
    EXPECT_EQ(ISequenceContentRef(cut)->GetSequence(), mSequence);
    EXPECT_EQ(MasterClipUtils::GetSequence(mMaster->CloneTakesWithRange(1_s, 2_s, true, true)), mSequence);

    const IMasterClipRef clone = mMaster->Clone();
    EXPECT_NE(MasterClipUtils::GetSequence(clone), mSequence);
    EXPECT_EQ(ISequenceContentRef(VideoOf(clone)->GetContent())->GetSequence(), MasterClipUtils::GetSequence(clone));
    EXPECT_EQ(AudioOf(clone)->ComputePeakAmplitude(nullptr), 1.0f);
}

// An exported film, for one. Their channels name the content of the master clip, of which they play a copy.
TEST_F(SequenceClips, PlayTheFileThatTakesThePlaceOfTheirSequence)
{
    const MasterClipRef file = Import({MakeSound(kAudioChannelType_Stereo)});
    const IContentRef sound = AudioOf(file)->GetContent();
    for (const bool isMapped : {false, true})
        for (const int edits : {0, 2}) {
            const IChildClipRef child = mMaster->CreateAudioChildClip(0, kFrameRate_Audio48000);
            const AudioClipRef cut(Use(child));
            const IContentRef scene = cut->GetContent();
            for (int channel = 0; channel < edits; ++channel)
                Do(cut->CreateAssignSecondaryContentAction(scene, 0, channel));
            EXPECT_EQ(child->Retarget(file, isMapped ? ContentIndexMap{{scene, 0}} : ContentIndexMap()), 0);
            mDocument->Undo(edits);
            EXPECT_EQ(ChannelsOf(cut), (std::vector<ChannelSource>{{sound, 0}, {sound, 1}})) << edits;
        }
}

// Older projects may hold a cut of a file whose channels still name a sequence.
TEST_F(SequenceClips, AreNotHeardThroughTheCutOfAFile)
{
    const AudioClipRef cut = UseSound(Import({MakeSound(kAudioChannelType_Stereo)}));
    cut->AssignSecondaryContent(AudioOf(mMaster)->GetContent(), 0, 0);
    EXPECT_EQ(Listen(cut, 1_s, 1)[0][0], 48000 * kRampStep);
}

// Throws when it is first asked, is not ready for a while, and then draws.
struct SlowPainter final : AR::IAudioWaveformGenerator, ORX::IWeakReferenceCapable {
    ORX_BROKERED_OBJECT(SlowPainter, AR::IAudioWaveformGenerator, ORX::IWeakReferenceCapable)
public:
    using Buffer = const AR::IAudioWaveformBufferRef&;
    using GateRef = const AR::IAudioWaveformWaitableGateHolderRef&;

    ORX::Result GenerateWaveform(const TickTime&, const TickTime&, ORX::UInt64 inEntryCount, Buffer inBuffer, bool,
                                 GateRef, TickTime& outReadUntil) override
    {
        const int call = calls++;
        if (call == 0) throw std::runtime_error("unreadable");
        if (call == 1) secondCaller = std::this_thread::get_id();
        outReadUntil = TickTime(call * pieceSeconds);
        if (call < firstReady) return AR::kResult_WaveformNotReady;
        for (auto& entries : inBuffer->GetChannels()) entries.assign(inEntryCount, 7);
        inBuffer->SetFilledCount(inEntryCount);
        return 0;
    }
    void CreateWaveformBuffer(AR::IAudioWaveformBufferRef&, ORX::UInt64, ORX::UInt64) override {}
    void RequestWaveform(const TickTime&, const TickTime&, Buffer) override {}
    void RequestWaveform(const TickTime&, const TickTime&, Buffer, GateRef) override {}
    void Reserved() override {}

    std::atomic<int> calls{0};
    int firstReady = 3;
    double pieceSeconds = 0;
    std::thread::id secondCaller;
};

TEST_F(SequenceClips, GetTheirWaveformWhenItsSoundIsThere)
{
    const AudioClipRef clip = AudioOf(mMaster);
    AR::IAudioWaveformBufferRef buffer;
    clip->CreateWaveformBuffer(buffer, 2, 0);
    clip->RequestWaveform(0_s, 1_s, buffer);
    EXPECT_TRUE(buffer->IsAbandoned());

    const auto painter = ORX::NewInstance<SlowPainter>();
    ISequencePrivateRef(mSequence)->SetAudioWaveformForIndex(painter, kWaveformIndex_Mix);
    EXPECT_THROW(clip->RequestWaveform(0_s, 1_s, buffer), std::runtime_error);
    const auto gate = ORX::NewInstance<Gate>();
    clip->RequestWaveform(0_s, 1_s, buffer, gate);
    ASSERT_TRUE(gate->Wait());
    EXPECT_EQ(painter->secondCaller, std::this_thread::get_id());
    EXPECT_FALSE(buffer->IsAbandoned());
    EXPECT_EQ(buffer->GetFilledCount(), 2u);
    EXPECT_EQ(buffer->GetChannels().at(1), (std::vector<ORX::UInt32>{7, 7}));
}

struct SlowWaveforms : SequenceClips {
    SlowWaveforms()
    {
        mPainter->calls = 1;
        ISequencePrivateRef(mSequence)->SetAudioWaveformForIndex(mPainter, kWaveformIndex_Mix);
    }
    // Each gate can be opened once.
    ORX::InterfaceRef<Gate> Request()
    {
        mClip->CreateWaveformBuffer(mBuffer, 2, 0);
        const auto gate = ORX::NewInstance<Gate>();
        mClip->RequestWaveform(0_s, 1_s, mBuffer, gate);
        return gate;
    }
    const ORX::InterfaceRef<SlowPainter> mPainter = ORX::NewInstance<SlowPainter>();
    const AudioClipRef mClip = AudioOf(mMaster);
    AR::IAudioWaveformBufferRef mBuffer;
};

// An hour of sound may have thousands of pieces.
TEST_F(SlowWaveforms, WaitLongOnlyWhileNoOtherPieceHasCome)
{
    using namespace std::chrono_literals;
    const auto measure = [&](int inPieces, double inPieceSeconds) {
        mPainter->calls = 1;
        mPainter->firstReady = 1 + inPieces;
        mPainter->pieceSeconds = inPieceSeconds;
        const auto start = std::chrono::steady_clock::now();
        EXPECT_TRUE(Request()->Wait());
        EXPECT_FALSE(mBuffer->IsAbandoned());
        return std::chrono::steady_clock::now() - start;
    };
    const auto measureBest = [&](int inPieces, double inPieceSeconds) {
        auto best = measure(inPieces, inPieceSeconds);
        for (int i = 0; i < 100; ++i) best = std::min(best, measure(inPieces, inPieceSeconds));
        return best;
    };
    EXPECT_LT(measureBest(2, 1.5), 2ms);
    EXPECT_LT(measureBest(100, 0.3), 100ms);
    EXPECT_GE(measure(100, 0.2), 150ms); // sound that is conformed meanwhile would keep a core busy
    EXPECT_GE(measure(6, 0), 150ms);
}

TEST_F(SlowWaveforms, LetGoWhoeverWaitsWhenTheEngineEnds)
{
    mPainter->firstReady = 1000000;
    const auto waiting = Request();
    AR::AudioWaveformQueue::GetQueue()->Stop();
    EXPECT_TRUE(waiting->Wait());
    EXPECT_TRUE(mBuffer->IsAbandoned());
    EXPECT_TRUE(Request()->Wait());
    EXPECT_TRUE(mBuffer->IsAbandoned());
}

} // namespace
} // namespace BE::Test
