#include <random>
#include <thread>

#include "BE/Clip/IAudioClip.h"
#include "BE/Component/IComponentChainEditor.h"
#include "BE/Component/IComponentOwner.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Media/Relinking.h"
#include "BE/Sequence/IVideoTrackGroup.h"
#include "BE/Sequence/TrackItemFactory.h"
#include "Project/ProjectFixture.h"
#include "Support/AudioEffects.h"
#include "Support/TestTransition.h"

namespace BE::Test {
namespace {

using namespace kelmediatypes;

// Does the same again and again on a thread of its own.
class Guest {
public:
    explicit Guest(std::function<void()> inWork)
        : mThread([this, inWork](std::stop_token inStop) {
              for (; !inStop.stop_requested(); ++rounds) {
                  inWork();
                  std::this_thread::sleep_for(std::chrono::microseconds(200)); // or the lock would never be free
              }
          })
    {}

    std::atomic<int> rounds{0};

private:
    std::jthread mThread;
};

// A film with a nested scene, opened a moment ago: its media still wait to be relinked.
struct ProjectThreads : ProjectFixture {
    static constexpr int kTakeCount = 6;
    static constexpr double kLength = 8;

    ProjectThreads()
    {
        for (int i = 0; i < kTakeCount; ++i) Add(NewClip());
        const IProjectItemRef scene = AddSequence(), film = AddSequence();
        Overwrite(SequenceOf(scene), Footage(0), 0, 0);
        for (int i = 0; i <= kTakeCount; ++i) Overwrite(SequenceOf(film), Footage(i), i % 2, i);
        Executor()->ExecuteAction(MixOf(SequenceOf(film))
                                      ->CreateAppendSubMixTrackAction(TrackFactory::CreateAudioMixTrack(
                                          MF::kAudioChannelType_Stereo, kStudioRate, mHost.sourceFactory)));
    }

    void SetUp() override
    {
        ASSERT_TRUE(ORX::ResultSucceeded(mProject->Save(mPath, true, nullptr)));
        Close();
        PauseMediaInfoRelinking();
        ASSERT_TRUE(ORX::ResultSucceeded(GetBackend()->LoadProject(mPath, nullptr, mProject)));
        mMedia = mHost.PostLoad(mProject)->missingMedia;
        ASSERT_EQ(mMedia.size(), std::size_t(kTakeCount));
    }

    IMasterClipRef Footage(int inIndex) const { return MasterClipOf(ItemsOf(Root())[inIndex]); }
    ISequenceRef Scene() const { return SequenceOf(ItemsOf(Root())[kTakeCount]); }
    ISequenceRef Film() const { return SequenceOf(ItemsOf(Root())[kTakeCount + 1]); }

    IProjectItemRef AddSequence()
    {
        const ISequenceRef sequence = MakeSequence(mHost.sourceFactory);
        const IProjectItemRef item = AddSequenceToProject(mProject, sequence, mHost.sourceFactory);
        for (int i = 0; i < 2; ++i)
            for (const IClipTrackRef& track :
                 {TrackFactory::CreateVideoClipTrack(kFrameRate_VideoPAL),
                  TrackFactory::CreateAudioClipTrack(MF::kAudioChannelType_Stereo, kStudioRate, mHost.sourceFactory)})
                Executor()->ExecuteAction(ISequenceEditorRef(sequence)->CreateAppendClipTrackAction(track));
        return item;
    }

    IActionRef CreateAdd(const ISequenceRef& inSequence, const IMasterClipRef& inFootage, int inTrack, double inStart,
                         bool inInsert = false) const
    {
        const ITrackItemSelectionRef clips =
            TrackItemSelectionFactory::CreateSelection(inFootage, kFrameRate_VideoPAL, mHost.sourceFactory, false);
        return ISequenceEditorRef(inSequence)
            ->CreateAddItemsActionWithoutTargets(clips, TickTime(inStart), inTrack, inTrack, inInsert, false, false,
                                                 kMediaType_Video);
    }
    void Overwrite(const ISequenceRef& inSequence, const IMasterClipRef& inFootage, int inTrack, double inStart) const
    {
        Executor()->ExecuteAction(CreateAdd(inSequence, inFootage, inTrack, inStart));
    }

    int Below(int inCount) { return int(mRandom() % unsigned(inCount)); }

    // Empty when there is nothing to change at the place that it drew.
    IActionRef CreateAnyEdit()
    {
        const ISequenceRef sequence = Below(4) ? Film() : Scene();
        const ISequenceEditorRef editor(sequence);
        const int trackIndex = Below(2);
        const double seconds = Below(int(kLength));
        const TickTime time(seconds), later(seconds + 1);
        const IAudioTrackRef track = TrackOf(sequence, trackIndex);
        const IClipTrackItemRef clip(IClipTrackRef(track)->GetItemAt(kTrackItemType_Clip, time));
        const Deprecated::IMediaRef media = mMedia[Below(kTakeCount)];
        MF::Keyframe<float> level;
        level.SetValue(float(Below(8)) / 8);

        switch (Below(12)) {
        case 0: return CreateAdd(sequence, Footage(Below(kTakeCount)), trackIndex, seconds, Below(2));
        case 1: return editor->CreateRazorAction(time, kMediaType_Video);
        case 2: return editor->CreateExtractAction(time, later);
        case 3: return ITrackRef(track)->CreateSetMutedAction(Below(2));
        case 4: return IComponentParamEditorRef(track->GetFader()->GetParam(0))->CreateSetValueAction(level, false);
        case 5:
            return MixOf(Film())->CreateAssignAudioTrackAction(TrackOf(Film(), trackIndex),
                                                               MixOf(Film())->GetSubMixTrack(0)->GetID());
        case 6:
            return editor->CreateAddTransitionAction(
                TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<TestTransition>("Fade", kMediaType_Audio),
                                                            TickTime(0.4), 0.5f),
                trackIndex, time, false, kMediaType_Video);
        case 7: return clip ? IAudioClipRef(clip->GetChildClip()->GetClip())->CreateSetGainAction(0.5f) : nullptr;
        case 8:
            if (!clip) return nullptr;
            return IComponentChainEditorRef(IComponentOwnerRef(clip)->GetComponentChain())
                ->CreateInsertAction(
                    ComponentFactory::CreateAudioFilterComponent(ORX::NewInstance<VolumeFilter>("Volume"),
                                                                 MF::kAudioChannelType_Stereo, kStudioRate),
                    0);
        case 9:
            return editor->CreateInsertClipTrackAction(
                TrackFactory::CreateAudioClipTrack(MF::kAudioChannelType_Stereo, kStudioRate, mHost.sourceFactory), 0);
        default:
            if (!media->IsOffline()) return media->CreateSetOfflineAction(kMediaOffline_UserRequest);
            return media->CreateSetMediaInfoAction(MakeMediaInfo({.path = media->GetFilePath()}), kFrameRate_VideoPAL);
        }
    }

    std::vector<Deprecated::IMediaRef> mMedia;
    std::mt19937 mRandom{5};
};

// Most of what it can show needs the thread sanitizer.
TEST_F(ProjectThreads, EditSaveRelinkPlayAndShowAtOnce)
{
    const IAudioTrackGroupRef mix = MixOf(Film());
    const MF::IRenderableCutlistProviderRef pictures(Film()->GetTrackGroup(kMediaType_Video));
    {
        Guest player([&, round = 0]() mutable {
            const TickTime start(double(++round % int(kLength)));
            Play(mix, start, 2048, {.blockFrames = 256, .isIsolated = round % 3 == 0}, [](const AR::AudioBuffer&) {});
        });
        Guest monitor([&] {
            EXPECT_TRUE(pictures->GetRenderableCutlistWithPreviews(true));
            std::vector<RenderStatusRange> status;
            IVideoTrackGroupRef(pictures)->GetRenderStatus(kTime_Zero, TickTime(kLength), status);
        });

        for (int round = 0; round < 100 || player.rounds < 50 || monitor.rounds < 50; ++round) {
            if (round == 5) ResumeMediaInfoRelinking();
            Executor()->ClearUndoStack();
            for (int i = 0; i < 4; ++i)
                if (const IActionRef edit = CreateAnyEdit()) Executor()->ExecuteAction(edit);
            if (round % 10 == 0) {
                EXPECT_TRUE(ORX::ResultSucceeded(mProject->Save(mPath, true, nullptr)));
            }
            DeliverAll();
            if (round % 10 != 0 || round >= 100) Executor()->Undo(Executor()->GetUndoCount());
        }
    }

    // No change was lost on the guests: what they left behind is what one gets who comes only now.
    for (const Deprecated::IMediaRef& media : mMedia) EXPECT_TRUE(AwaitRelink(media));
    DeliverAll();
    EXPECT_EQ(pictures->GetRenderableCutlist(true)->GetID(), TestCutlistFactory::BuildFromNothing(pictures)->GetID());
}

} // namespace
} // namespace BE::Test
