// One owner and guests of every kind at work on the same film. Most of what goes wrong needs a sanitizer to be seen.
// For a longer run:
//
//     VELMORA_RANDOM_SEED=7 VELMORA_THREAD_SECONDS=600 ProjectTests --gtest_filter='ProjectThreads.*'
#include <chrono>
#include <functional>
#include <thread>

#include "AR/AudioWaveform.h"
#include "BE/Audio/IAudioInputBuffer.h"
#include "BE/Clip/IAudioClip.h"
#include "BE/Component/IAudioMeter.h"
#include "BE/Component/IComponentChainEditor.h"
#include "BE/Component/IComponentOwner.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/BackendLock.h"
#include "BE/Core/PreferenceKeys.h"
#include "BE/Marker/IMarkers.h"
#include "BE/Media/Relinking.h"
#include "BE/Sequence/IVideoTrackGroup.h"
#include "BE/Sequence/TrackItemFactory.h"
#include "BE/Sequence/TrackMessages.h"
#include "BE/Utils/PluginDependencies.h"
#include "BE/Video/IMulticamEditor.h"
#include "BE/Video/ImportedVideoSegmentNode.h"
#include "Core/PreferenceAccess.h"
#include "MF/Control.h"
#include "Project/ProjectFixture.h"
#include "Support/AudioEffects.h"
#include "Support/RandomRuns.h"
#include "Support/TestTransition.h"

namespace BE::Test {
namespace {

using namespace kelmediatypes;
using BackendLock = ORX::CriticalSectionLock;
using Clips = std::vector<IClipTrackItemRef>;

// Adds to the list without clearing it, so that CollectClips can gather many tracks in one. It
// takes no lock itself: a guest must hold the backend lock when calling it, while the owner calls
// it on its own thread.
void AppendClips(const IClipTrackRef& inTrack, Clips& ioClips)
{
    IClipTrack::ItemList items;
    inTrack->GetItems(kTrackItemType_Clip, items);
    for (const ITrackItemRef& item : items)
        if (const IClipTrackItemRef clip{item}) ioClips.push_back(clip); // and no gap
}

// The return type is a plain auto, so the result is a copy made before the lock is released. A
// guest thus leaves with a reference of its own, which stays good when the owner changes the film.
template <class Function>
auto UnderLock(Function inFunction)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    return inFunction();
}

// Does the same again and again on a thread of its own, once for each turn of the owner: more would post faster than
// anybody can deliver.
class Guest {
public:
    Guest(const std::function<void(Dice&)>& inWork, ORX::UInt32 inSeed)
        : mThread([this, inWork, dice = Dice(inSeed)](std::stop_token inStop) mutable {
              while (!inStop.stop_requested()) {
                  // A guest may do one round more than the owner has finished turns: at sTurns 0
                  // it does a single round, at 3 up to four. Beyond that it only sleeps until the
                  // owner has gone on.
                  if (mRounds <= sTurns) {
                      inWork(dice);
                      ++mRounds;
                  }
                  std::this_thread::sleep_for(std::chrono::microseconds(200)); // or the lock would never be free
              }
          })
    {}

    // A fifth round is allowed only once four turns are done, so waiting for this also makes sure
    // that owner and guests really took turns.
    bool HasBeenBusy() const { return mRounds >= 5; }

    // Shared by the guests and raised by the owner, hence atomic.
    static inline std::atomic<int> sTurns{0};

private:
    std::atomic<int> mRounds{0};
    // Has to stay the last member. The thread starts while the guest is being built and uses
    // mRounds, which must exist by then, and on destruction the thread is stopped and joined
    // before mRounds goes.
    std::jthread mThread;
};

// A film with a nested scene, opened a moment ago: its media still wait to be relinked.
struct ProjectThreads : ProjectFixture {
    // The takes are items 0 to 5 of the root, the nested scene is item 6 and the film item 7. The
    // indices passed to Footage and the lookups in SetUp rely on this order.
    static constexpr int kTakeCount = 6, kTrackCount = 2, kSeconds = 8;

    ProjectThreads()
    {
        for (int i = 0; i < kTakeCount; ++i)
            Add(ProjectItemFactory::CreateClipProjectItem(
                MasterClipFactory::CreateMasterClip({MakeMedia(TakeIn({}))}, kTimeDisplay_25Timecode)));
        const IProjectItemRef scene = AddSequence(), film = AddSequence();
        Overwrite(SequenceOf(scene), Footage(0), 0, 0);
        // Runs one past the takes on purpose: Footage(6) is the nested scene. The clips alternate
        // between the two tracks, a second apart, so the scene lands on track 0 at second 6.
        for (int i = 0; i <= kTakeCount; ++i) Overwrite(SequenceOf(film), Footage(i), i % kTrackCount, i);
        // The submix that one of the edits later assigns tracks to.
        Executor()->ExecuteAction(MixOf(SequenceOf(film))
                                      ->CreateAppendSubMixTrackAction(TrackFactory::CreateAudioMixTrack(
                                          MF::kAudioChannelType_Stereo, kStudioRate, mHost.sourceFactory)));
        GetBackend()->GetPreferences()->SetProjectPath(mPath);
        // A ring of two channels with room for four blocks of 256 frames, from which FeedInput
        // reads in blocks of the same size.
        const auto ring = std::make_shared<AR::AudioBuffer>();
        ring->Init(2, 4 * 256);
        mInput->SetBuffer(ring, kStudioRate, 256);
    }
    ~ProjectThreads() override
    {
        mInput->SetBuffer(nullptr, {}, 0);
        GetBackend()->GetPreferences()->ClearProjectPath();
    }

    void SetUp() override
    {
        // The first file is the one that OpenOther and the later tests load, the second the one
        // this project lives in. As the last save decides the path, the order must stay.
        ASSERT_TRUE(ORX::ResultSucceeded(mProject->Save(mOtherPath, true, nullptr)));
        ASSERT_TRUE(ORX::ResultSucceeded(mProject->Save(mPath, true, nullptr)));
        Close();
        // The film is used as loaded, not as built. After PostLoad the six takes are listed as
        // media that still have to be relinked, so the guests begin while that is going on.
        ASSERT_TRUE(ORX::ResultSucceeded(GetBackend()->LoadProject(mPath, nullptr, mProject)));
        mMedia = mHost.PostLoad(mProject)->missingMedia;
        ASSERT_EQ(mMedia.size(), std::size_t(kTakeCount));
        mScene = SequenceOf(ItemsOf(Root())[kTakeCount]);
        mFilm = SequenceOf(ItemsOf(Root())[kTakeCount + 1]);
        mCameras = MakeCameras();
    }
    void TearDown() override
    {
        // Has to come before anything is let go, for the delivery runs the calls of OpenOther,
        // which put projects into mOthers.
        DeliverAll(); // what the guests have posted speaks of this object
        mRead.clear();
        mDrawn.clear();
        mMedia.clear();
        mOthers.clear();
        mCameras = nullptr;
        mExtra = mScene = mFilm = nullptr;
    }

    // A take is longer than the second between two clips, so neighbours on the two tracks overlap
    // in time.
    static MediaFile TakeIn(const kelcore::UTF16String& inPath) { return {.path = inPath, .duration = TickTime(1.5)}; }
    // Looks the item up by its place in the root on each call, so footage has to stay in front of
    // whatever is added later.
    IMasterClipRef Footage(int inIndex) const { return MasterClipOf(ItemsOf(Root())[inIndex]); }

    // Gives the sequence its tracks in pairs, one for pictures and one for sound, so that an index
    // below kTrackCount is good for both media types.
    IProjectItemRef AddSequence()
    {
        const ISequenceRef sequence = MakeSequence(mHost.sourceFactory);
        const IProjectItemRef item = AddSequenceToProject(mProject, sequence, mHost.sourceFactory);
        for (int i = 0; i < kTrackCount; ++i)
            for (const IClipTrackRef& track :
                 {TrackFactory::CreateVideoClipTrack(kFrameRate_VideoPAL),
                  TrackFactory::CreateAudioClipTrack(MF::kAudioChannelType_Stereo, kStudioRate, mHost.sourceFactory)})
                Executor()->ExecuteAction(ISequenceEditorRef(sequence)->CreateAppendClipTrackAction(track));
        return item;
    }

    // Only builds the action. Overwrite carries it out at once, while CreateAnyEdit hands it to
    // the loop of the owner, which does so. The same index serves for the video and the audio
    // track.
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

    // Works on mFilm, so that must have been set before.
    IMulticamEditorRef MakeCameras() const
    {
        return MulticamEditorFactory::CreateMulticamEditor(mFilm, {}, mHost.sourceFactory, 0, 0, false);
    }

    // What the owner does

    // Empty when there is nothing to change at the place that it drew.
    IActionRef CreateAnyEdit()
    {
        // One edit in four goes to the nested scene, which changes the film from the inside.
        const ISequenceRef sequence = mDice.OneIn(4) ? mScene : mFilm;
        const ISequenceEditorRef editor(sequence);
        const int trackIndex = mDice.From(0, kTrackCount - 1);
        const double seconds = mDice.From(0, kSeconds - 1);
        const TickTime time(seconds), later(seconds + 1);
        const IAudioTrackRef track = TrackOf(sequence, trackIndex);
        // In a gap there is no item and then no clip. The edits that need one return an empty
        // action, and the owner skips those.
        const IClipTrackItemRef item(IClipTrackRef(track)->GetItemAt(kTrackItemType_Clip, time));
        const IClipRef clip = item ? item->GetChildClip()->GetClip() : nullptr;
        const Deprecated::IMediaRef media = mDice.Of(mMedia);
        MF::Keyframe<float> level;
        level.SetValue(float(mDice.From(0, 7)) / 8);

        // The dice include both ends. The cases go up to 13, so 14 to 17 fall to the default, and
        // media go offline or come back in 4 of 18 edits.
        switch (mDice.From(0, 17)) {
        // Draws from the takes alone and never the scene at index 6, which could otherwise be laid
        // into itself.
        case 0: return CreateAdd(sequence, Footage(mDice.From(0, kTakeCount - 1)), trackIndex, seconds, mDice.OneIn(2));
        case 1: return editor->CreateRazorAction(time, kMediaType_Video);
        case 2: return editor->CreateExtractAction(time, later);
        case 3: return ITrackRef(track)->CreateSetMutedAction(mDice.OneIn(2));
        case 4: return IComponentParamEditorRef(track->GetFader()->GetParam(0))->CreateSetValueAction(level, false);
        case 5:
            return MixOf(mFilm)->CreateAssignAudioTrackAction(TrackOf(mFilm, trackIndex),
                                                              MixOf(mFilm)->GetSubMixTrack(0)->GetID());
        case 6:
            return editor->CreateAddTransitionAction(
                TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<TestTransition>("Fade", kMediaType_Audio),
                                                            TickTime(0.4), 0.5f),
                trackIndex, time, false, kMediaType_Video);
        case 7: return clip ? IAudioClipRef(clip)->CreateSetGainAction(0.5f) : nullptr;
        case 8:
            if (!item) return nullptr;
            return IComponentChainEditorRef(IComponentOwnerRef(item)->GetComponentChain())
                ->CreateInsertAction(
                    ComponentFactory::CreateAudioFilterComponent(ORX::NewInstance<VolumeFilter>("Volume"),
                                                                 MF::kAudioChannelType_Stereo, kStudioRate),
                    0);
        // The new track goes in front and shifts the others, so indices that a guest has seen a
        // moment ago now mean other tracks.
        case 9:
            return editor->CreateInsertClipTrackAction(
                TrackFactory::CreateAudioClipTrack(MF::kAudioChannelType_Stereo, kStudioRate, mHost.sourceFactory), 0);
        case 10: {
            const std::size_t count = ITrackGroupRef(MixOf(sequence))->GetClipTrackCount();
            // Removes only a track beyond the first two, so an index below kTrackCount is valid at
            // any time, for the owner as well as for the guests.
            return count > kTrackCount ? editor->CreateRemoveClipTrackAction(kMediaType_Audio, count - 1) : nullptr;
        }
        case 11: return clip ? clip->CreateSetPlayBackwardsAction(!clip->GetPlayBackwards()) : nullptr;
        case 12: {
            // Only a clip of the nested scene has content of this kind; for a clip of a take the
            // reference is empty.
            const ISequenceContentRef nested(clip ? clip->GetContent() : nullptr);
            if (!nested) return nullptr;
            return mDice.OneIn(2) ? nested->CreateSetIsMulticamAction(!nested->IsMulticam())
                                  : nested->CreateSelectTrackIndexAction(trackIndex);
        }
        case 13: return Footage(mDice.From(0, kTakeCount - 1))->CreateSetBoundariesAction(time, later);
        default:
            // A medium that is online goes offline, and one that is offline gets new file
            // information under its old path. One time in four that information fails to refresh,
            // so the way back by an unreadable file is tried as well.
            if (!media->IsOffline()) return media->CreateSetOfflineAction(kMediaOffline_UserRequest);
            const TestMediaInfoRef info = MakeMediaInfo(TakeIn(media->GetFilePath()));
            if (mDice.OneIn(4)) info->refreshResult = kResult_MediaUnreadable;
            return media->CreateSetMediaInfoAction(info, kFrameRate_VideoPAL);
        }
    }

    // Something that cannot be undone.
    void DoAnyChore()
    {
        const IAudioTrackRef track = TrackOf(mFilm, mDice.From(0, kTrackCount - 1));
        const IMasterClipRef footage = Footage(mDice.From(0, kTakeCount - 1));
        const IContentRef content =
            footage->GetClip(mDice.OneIn(2) ? kMediaType_Video : kMediaType_Audio, 0)->GetContent();
        switch (mDice.From(0, 11)) {
        case 0: return track->SetRecordEnabled(!track->IsRecordEnabled());
        case 1: return MixOf(mFilm)->SetTrackSolo(track, !track->IsSolo());
        case 2: return track->SetAutomationMode(mDice.From(0, 4));
        case 3: return track->SetFaderUpperBound(1.5f);
        case 4: return content->SetProxyMedia(MakeMedia());
        case 5: return content->DeleteProxy();
        // The result is dropped, as it makes no difference here whether there was a preview to
        // delete.
        case 6: mProject->DeletePreviewFiles(kMediaType_Any); return;
        case 7: return RequestWaveforms();
        case 8: return RenderPreviews();
        case 9:
            return footage->ReplaceMedia({MakeMedia(TakeIn({}))}, kTimeDisplay_25Timecode, kFrameRate_VideoPAL,
                                         kStudioRate, false);
        case 10: return ReplaceExtraScene();
        // Lets go of the projects that OpenOther handed over, on the thread of the owner.
        default: mOthers.clear();
        }
    }

    // As for sound that has to be read first: on the thread of the engine.
    void RequestWaveforms()
    {
        Clips clips;
        AppendClips(IClipTrackRef(TrackOf(mFilm, mDice.From(0, kTrackCount - 1))), clips);
        // The requests are queued and nobody waits for them here, so the engine reads the clips
        // while the owner goes on with its chores and the next edits.
        for (const IClipTrackItemRef& item : clips) {
            const AR::IAudioWaveformGeneratorRef clip(item->GetChildClip()->GetClip());
            AR::IAudioWaveformBufferRef buffer;
            clip->CreateWaveformBuffer(buffer, 100, 0);
            AR::AudioWaveformQueue::GetQueue()->QueueRequest(AR::AudioWaveformRequest::CreateAudioWaveformRequest(
                clip, kTime_Zero, TickTime(1.0), buffer->GetEntryCount(), buffer, nullptr));
        }
    }

    void RenderPreviews()
    {
        const IAudioRenderableRef mix(MixOf(mFilm));
        NestedSequences nested;
        // The previews are rendered with the list of nested sequences, so it has to be gathered
        // first. One time in four everything is rendered, otherwise only what is costly.
        mix->GatherSequenceReferences(nested);
        mix->RenderPendingPreviews(mDice.OneIn(4) ? kPreviewMode_All : kPreviewMode_Costly, nested, nullptr);
    }

    // A scene of the same footage comes into the project, and the one before goes, perhaps while a guest plays it.
    void ReplaceExtraScene()
    {
        const IProjectItemRef item = AddSequence();
        const ISequenceRef scene = SequenceOf(item);
        for (int i = 0; i < 3; ++i) Overwrite(scene, Footage(i), 0, i);
        {
            // Scene and cameras are built before the lock is taken, so the guests are held up only
            // for the exchange of two references.
            const IMulticamEditorRef cameras = MakeCameras();
            const BackendLock lock(GetBackendLock());
            mExtra = scene;
            mCameras = cameras;
        }
        // The item and the history let go of the scene, so that mExtra and any guest playing it
        // are what holds it. At the next exchange the last guest to finish may be the one who ends
        // the old scene.
        Delete({item});
        Executor()->ClearUndoStack();
    }

    // What the guests do, with what they find under the lock

    static TickTime AnyTime(Dice& ioDice) { return TickTime(double(ioDice.From(0, kSeconds - 1))); }

    IAudioTrackRef PickTrack(Dice& ioDice) const
    {
        // The set of tracks changes with the edits, so the list is read and one reference copied
        // under the lock. The track may have left the film by the time it is used.
        return UnderLock([&] { return IAudioTrackRef(ioDice.Of(ITrackGroupRef(MixOf(mFilm))->GetClipTracks())); });
    }

    Clips CollectClips(const kelcore::utility::Guid& inMediaType) const
    {
        // One lock for the whole walk gives a list from a single moment. The clips in it may leave
        // the film as soon as the lock is released.
        const BackendLock lock(GetBackendLock());
        Clips clips;
        for (const ISequenceRef& sequence : {mFilm, mScene, mExtra})
            if (sequence)
                for (const IClipTrackRef& track : sequence->GetTrackGroup(inMediaType)->GetClipTracks())
                    AppendClips(track, clips);
        return clips;
    }

    void PlayFilm(Dice& ioDice)
    {
        // Plays 2048 frames, which is eight blocks of 256, and ignores the sound: what counts is
        // that the mix can be read while it is edited.
        Play(MixOf(mFilm), AnyTime(ioDice), 2048, {.blockFrames = 256, .isIsolated = false},
             [](const AR::AudioBuffer&) {});
    }

    void Export(Dice& ioDice)
    {
        // Takes its own reference to the extra scene, since the owner may replace it in the middle
        // of the playing. Two guests export at the same time.
        const ISequenceRef sequence = UnderLock([&] { return mExtra && ioDice.OneIn(2) ? mExtra : mFilm; });
        Play(MixOf(sequence), AnyTime(ioDice), 2048, {.blockFrames = 256}, [](const AR::AudioBuffer&) {});
    }

    void ShowPictures(Dice& ioDice)
    {
        const MF::IRenderableCutlistProviderRef pictures(mFilm->GetTrackGroup(kMediaType_Video));
        const IVideoTrackGroupRef group(pictures);
        EXPECT_TRUE(pictures->GetRenderableCutlistWithPreviews(true));
        const TickTime start = AnyTime(ioDice);
        // Marks one second as in need of rendering and then reads the state of the whole film,
        // against the edits of the owner that move the same ranges.
        IVideoSegmentsRef(group)->UpdateRenderStatus({{start, start + TickTime(1.0), kRenderStatus_NeedsRender}});
        std::vector<RenderStatusRange> status;
        group->GetRenderStatus(kTime_Zero, TickTime(double(kSeconds)), status);
        // Adding previews now and then gives the owner something to delete in its chores, and
        // clearing the cache more rarely takes away what others may be using.
        if (ioDice.OneIn(8)) group->AddPreviewMedia(start, start + TickTime(1.0), MakeMedia({.audio = kNone}));
        IVideoTrackGroup::MediaList previews;
        group->GetPreviewMedia(previews);
        if (ioDice.OneIn(16)) GetBackend()->ClearVideoPreviewCache();
    }

    // Keeps what it has read, and looks at it again when it may have left the film.
    void ReadDocument(Dice& ioDice)
    {
        Clips clips = CollectClips(ioDice.OneIn(2) ? kMediaType_Video : kMediaType_Audio);
        // Goes over the clips of the last round before the new ones. An undo or a new edit may
        // have taken the older ones out of the film, and they must still answer.
        for (const Clips& some : {mRead, clips})
            for (const IClipTrackItemRef& item : some) {
                // Taken anew for each clip, so that the owner gets its turn between two of them.
                // The answers are not used; the reading itself is the test.
                const BackendLock lock(GetBackendLock());
                const IClipRef clip = item->GetChildClip()->GetClip();
                clip->GetSourceDuration();
                clip->GetContent()->GetName();
                clip->GetContent()->GetProxyMedia();
                IMarkerOwnerRef(clip)->GetMarkers();
                ITrackItemRef(item)->GetTrackIndex();
                mFilm->GetLink(ITrackItemRef(item), true);
                item->GetHeadTransition();
                item->IsLinked();
            }
        mRead = std::move(clips);
    }

    void MoveControls(Dice& ioDice)
    {
        const IAudioTrackRef track = PickTrack(ioDice);
        // The lock covers only the way to the parameter. Setting, committing, renaming and reading
        // it happen without the lock, as from a control surface.
        const IComponentParamRef param = UnderLock([&] { return track->GetFader()->GetParam(0); });
        const MF::IControlRef control(param);
        control->SetControlValue(MF::ParamValue<float>(float(ioDice.From(0, 7)) / 8));
        control->CommitControlValue();
        // Alternates between two names, so that the clone below may copy a name while the
        // parameter is being used elsewhere.
        param->SetName(ORX::ImmutableString::CreateStatic(ioDice.OneIn(2) ? "Volume" : "Level"));
        MF::Keyframe<float> keyframe;
        param->GetValueAtTime(TickTime(1.0), nullptr, &keyframe);
        param->Clone()->GetName();
        control->GetControlValueText();
    }

    void WatchMeter(Dice& ioDice)
    {
        const IAudioMeterRef meter = PickTrack(ioDice)->GetMeter();
        meter->SetEnabled(!ioDice.OneIn(4));
        // The tracks are stereo, so channel 2 does not exist. Asking for it must be harmless too
        // and give a peak that is not negative.
        for (ORX::UInt32 channel = 0; channel < 3; ++channel) EXPECT_GE(meter->GetMaxPeak(channel), 0);
        meter->Reset();
    }

    // A renderer of the host keeps its nodes while the media under them change.
    void DrawFrames(Dice& ioDice)
    {
        // Drops the nodes of the last round only now, so they have lived through whatever the
        // owner did to their media in between.
        mDrawn.clear();
        for (const IClipTrackItemRef& item : CollectClips(kMediaType_Video)) {
            const BackendLock lock(GetBackendLock());
            const IMediaContentRef content(item->GetChildClip()->GetClip()->GetContent());
            // The content is empty for a clip of the nested scene, and a medium may have no
            // pictures at the moment; neither gets a node.
            if (content && content->GetMedia()->HasStreams(kMediaType_Video))
                mDrawn.push_back(std::make_shared<ImportedVideoSegmentNode>(content->GetMedia(), 0, kTime_Zero,
                                                                            TickTime(1.0), false, 0, false, false,
                                                                            false, false, ioDice.OneIn(2), false, 1.0));
        }
        // The nodes are used after the lock has been released, frame by frame, so their media may
        // go offline or be replaced between two calls.
        for (int frame = 0; frame < 5; ++frame)
            for (const VideoSegmentNodePtr& node : mDrawn) {
                ORX::HashValue hash;
                node->Hash(hash, TickTime(frame, kFrameRate_VideoPAL), kFrameRate_VideoPAL, 1.0);
                node->Opaque({0, 0, 720, 576}, kPixelAspectRatio_Square);
                node->IsCacheable();
                node->Clone();
            }
    }

    void SwitchCameras(Dice& ioDice)
    {
        // ReplaceExtraScene exchanges the editor under the same lock, so the copy taken here keeps
        // the old one alive for this round.
        const IMulticamEditorRef cameras = UnderLock([&] { return mCameras; });
        cameras->SetCamera(AnyTime(ioDice), ioDice.From(0, kTrackCount - 1));
        MF::IRenderableCutlistProviderRef(cameras)->GetRenderableCutlist(true);
        for (const IClipTrackItemRef& item : CollectClips(kMediaType_Audio)) {
            const ISequenceContentRef content(UnderLock([&] { return item->GetChildClip()->GetClip()->GetContent(); }));
            // The index is read from its handle without the lock while the owner may be selecting
            // another track. As only 0 and 1 are ever selected, any other value would be a torn or
            // stale one.
            EXPECT_TRUE(!content || *content->GetSelectedTrackIndexHandle() < kTrackCount);
        }
    }

    void RefreshFiles(Dice& ioDice)
    {
        const IFileCacheRef cache = GetBackend()->GetFileCache();
        // The list stays the same between SetUp and TearDown, so guests may draw from it without a
        // lock. Only the media in it change.
        const Deprecated::IMediaRef media = ioDice.Of(mMedia);
        const kelcore::UTF16String path = media->GetFilePath();
        IPluginDependencyRegistryRef(media)->SetDependency(u"Font", path);
        bool hasFailed = false;
        cache->RefreshFile(path, hasFailed);
        cache->ReleaseFile(path);
        cache->GetFileKey(path);
        cache->ReleaseAllFiles();
    }

    void ChangePreferences(Dice& ioDice)
    {
        const IPreferencesRef preferences = GetBackend()->GetPreferences();
        preferences->SetAudioMixdownType(ioDice.From(0, 2));
        preferences->SetDefaultVideoTransitionDuration(ioDice.From(2, 11));
        // Posted and not sent at once, so the owner is the one who delivers it, in the middle of
        // its turn.
        preferences->PostPreferencesMessage(PreferencesScratchDisksChangedMessage());
        kelcore::UTF16String path;
        preferences->GetScratchDiskPath(kScratchDiskFolder_CaptureAudio, path);
    }

    void FeedInput(Dice& ioDice)
    {
        // Moves the input to a random second, so the blocks do not follow each other in time.
        mInput->Advance(AnyTime(ioDice));
        AR::AudioSubBuffer cycle;
        mInput->GetCurrentCycle(cycle);
        std::vector<ORX::UInt32> channels;
        mInput->GetChannels(channels);
    }

    // Hands the project over, or lets go of it when the user has cancelled.
    void OpenOther(Dice& ioDice)
    {
        IProjectRef other;
        EXPECT_TRUE(ORX::ResultSucceeded(GetBackend()->LoadProject(mOtherPath, nullptr, other)));
        // One time in four the project is dropped without having been completed, and must be able
        // to end in that state.
        if (!ioDice.OneIn(4)) mHost.PostLoad(other);
        // The list is touched only by calls delivered on the main thread and thus needs no lock.
        // When the project is not handed over, its last reference goes here, on the thread of the
        // guest.
        if (!ioDice.OneIn(4)) ORX::AsyncCallFromMainThread([this, other] { mOthers.push_back(other); });
    }

    // Must stand before mDice, which is initialised from it.
    const ORX::UInt32 mSeed = GetSetting("VELMORA_RANDOM_SEED", 5);
    Dice mDice{mSeed};
    const IAudioInputBufferRef mInput = CreateAudioInputBufferRef();
    std::vector<Deprecated::IMediaRef> mMedia;
    ISequenceRef mScene, mFilm;
    ISequenceRef mExtra; // this and the next under the backend lock
    IMulticamEditorRef mCameras;
    std::vector<IProjectRef> mOthers;
    Clips mRead;                             // by ReadDocument alone
    std::vector<VideoSegmentNodePtr> mDrawn; // by DrawFrames alone
};

TEST_F(ProjectThreads, LetGuestsInWhileTheOwnerWorks)
{
    {
        // Raises the seed with each call, so the guests get 6, 7 and so on for the default of 5,
        // in the order of the list. A guest can be neither copied nor moved, as its thread refers
        // to it; it is returned here only because the object is built directly in the array.
        auto does = [this, seed = mSeed](auto inWork) mutable { return Guest(std::bind_front(inWork, this), ++seed); };
        Guest guests[] = {
            does(&ProjectThreads::ReadDocument), does(&ProjectThreads::PlayFilm),
            does(&ProjectThreads::Export),       does(&ProjectThreads::Export),
            does(&ProjectThreads::FeedInput),    does(&ProjectThreads::MoveControls),
            does(&ProjectThreads::WatchMeter),   does(&ProjectThreads::ShowPictures),
            does(&ProjectThreads::DrawFrames),   does(&ProjectThreads::SwitchCameras),
            does(&ProjectThreads::RefreshFiles), does(&ProjectThreads::ChangePreferences),
            does(&ProjectThreads::OpenOther),
        };

        const auto end =
            std::chrono::steady_clock::now() + std::chrono::seconds(GetSetting("VELMORA_THREAD_SECONDS", 2));
        // Goes on after the time is up until each guest has done its five rounds, so a slow run
        // still lets everybody take part.
        for (; std::chrono::steady_clock::now() < end || !std::ranges::all_of(guests, &Guest::HasBeenBusy);
             ++Guest::sTurns) {
            // Forgets the turn before, so that the undo below takes back exactly the edits of this
            // one.
            Executor()->ClearUndoStack();
            for (int i = 0; i < 4; ++i)
                if (const IActionRef edit = CreateAnyEdit()) Executor()->ExecuteAction(edit);
            if (mDice.OneIn(10)) {
                // Now and then the film is saved with the edits still in place, while the guests
                // read it.
                EXPECT_TRUE(ORX::ResultSucceeded(mProject->Save(mPath, true, nullptr)));
            }
            ORX::Messaging::DeliverPosted(); // all would never end
            // Brings the film back to its first state in each turn. Its tracks and length thus
            // stay within what the dice draw from, however long the run is.
            Executor()->Undo(Executor()->GetUndoCount());
            for (int i = 0; i < 3; ++i) DoAnyChore();
        }
    }

    // No change was lost on the guests: what they left behind is what one gets who comes only now.
    for (const Deprecated::IMediaRef& media : mMedia) EXPECT_TRUE(AwaitRelink(media));
    // By now the guests have been joined at the end of the block above, so the delivery does come
    // to an end.
    DeliverAll();
    const MF::IRenderableCutlistProviderRef pictures(mFilm->GetTrackGroup(kMediaType_Video));
    // A list kept from before some change would have another ID than the one built from nothing.
    EXPECT_EQ(pictures->GetRenderableCutlist(true)->GetID(), TestCutlistFactory::BuildFromNothing(pictures)->GetID());
}

// Tracks, nested contents and menus stand on stations of the whole process, which others use in the meantime.
TEST_F(ProjectThreads, KeepAProjectFromHearingBeforeItIsComplete)
{
    struct Ear final : ORX::IWeakReferenceCapable, ORX::Listener {
        ORX_BROKERED_OBJECT(Ear, ORX::IWeakReferenceCapable)
    public:
        void OnMessage(const ORX::Message& inMessage) override
        {
            // Stays true once set, so the listener tells whether a message has ever come, not how
            // many.
            hasHeard |= ORX::MessageAs<TrackInfoChangedMessage>(inMessage) != nullptr;
        }
        bool hasHeard = false;
    };
    IProjectRef other;
    // Loaded on another thread, as a host would do it. The join comes at once, so the test itself
    // has no race.
    std::thread([&] { GetBackend()->LoadProject(mOtherPath, nullptr, other); }).join();

    const auto ear = ORX::NewInstance<Ear>();
    const IAudioTrackRef track = TrackOf(SequenceOf(ItemsOf(other->GetRootItem())[kTakeCount]), 0);
    ORX::StationUtils::AddListener(INotificationRef(track)->GetStationName(), ear.Get());
    // Deletes the previews of mProject, a different project from the one being listened to. The
    // tracks of the other one answer only if they already listen on the shared stations, so false
    // before PostLoad and true after it shows when they were connected.
    const auto hearsOfPreviews = [&] {
        mProject->DeletePreviewFiles(kMediaType_Audio);
        DeliverAll();
        return ear->hasHeard;
    };
    EXPECT_FALSE(hearsOfPreviews());
    std::thread([&] { mHost.PostLoad(other); }).join();
    EXPECT_TRUE(hearsOfPreviews());
}

TEST_F(ProjectThreads, KeepAnswersFromAProjectBeforeItIsComplete)
{
    struct Progress final : IProgress {
        ORX_OBJECT(Progress, IProgress)
    public:
        explicit Progress(const TestMediaProvider& inProvider) : provider(inProvider), askedBefore(provider.askedCount)
        {}
        void Begin(ORX::UInt64, ORX::UInt64) override {}
        void End() override {}
        bool Step(ORX::UInt64) override
        {
            // Gives a question asked too early by another thread the time to show up in the count.
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            EXPECT_EQ(provider.askedCount, askedBefore);
            return false;
        }
        // Declared before askedBefore, which the constructor reads out of it.
        const TestMediaProvider& provider;
        const int askedBefore;
    };
    // The project of the fixture asks the same provider. Its questions have to be over, or they
    // would be counted as those of the project that is being loaded.
    for (const Deprecated::IMediaRef& media : mMedia) EXPECT_TRUE(AwaitRelink(media));

    const auto support = ORX::NewInstance<HostLoadSupport>();
    support->sourceFactory = mHost.sourceFactory;
    IProjectRef other;
    std::thread([&] {
        GetBackend()->LoadProject(mOtherPath, nullptr, other);
        // The count is taken when the progress is created, right before PostLoad begins, and is
        // compared at each step of it.
        other->PostLoad(support, ORX::NewInstance<Progress>(*mHost.host.provider));
    }).join();
    // Once the project is complete the answers must arrive after all, so that its media were only
    // held back and not forgotten.
    for (const Deprecated::IMediaRef& media : support->status->missingMedia) EXPECT_TRUE(AwaitRelink(media));
}

} // namespace
} // namespace BE::Test
