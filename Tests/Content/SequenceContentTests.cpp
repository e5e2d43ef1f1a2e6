/*
 * Tests audio and video contents that nest a whole sequence inside a project: their length, their
 * chosen multicam track, their rendered previews and waveforms, saving and loading, and playback.
 * The fixture holds one sequence with a quiet track, and tests nest it, edit it through undoable
 * actions and compare what the contents then report or sound like. Levels are constant and add up,
 * so a single sample tells which tracks are heard. Change messages collect as words until TakeTold
 * hands them over, so tests empty that record before the step they measure.
 */
#include <thread>

#include "AR/AudioRendererFactory.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Sequence/IAudioTrackGroup.h"
#include "BE/Sequence/IVideoTrackGroup.h"
#include "BE/Sequence/TrackFactory.h"
#include "BE/Sequence/TrackItemFactory.h"
#include "Content/AudioSequenceContent.h"
#include "Content/VideoSequenceContent.h"
#include "ContentTest.h"
#include "Core/CompoundAction.h"
#include "FileCache/PreviewCache.h"
#include "Sequence/ClipTrack.h"
#include "Support/Documents.h"
#include "Support/RandomRuns.h"
#include "Support/TestPreviews.h"
#include "Support/TestProgress.h"
#include "Support/TestSequence.h"

namespace BE::Test {
namespace {

// Starts with a single track of level 0.25 lasting 0.2 seconds. The messages from building it are
// discarded, so a test sees just its own.
struct SequenceContents : ContentTest {
    SequenceContents()
    {
        mLoadSupport->sourceFactory = mFactory;
        AddTrack(0.25f);
        TakeTold();
    }
    // The cache comes from PreviewCache::Get() and not from the fixture, so rendered files could
    // otherwise outlast the test and make a later one find nothing pending.
    ~SequenceContents() override { mPreviews->DeleteAllPreviewFiles(); }

    static IAudioTrackGroupRef TracksOf(const ISequenceRef& inSequence)
    {
        return IAudioTrackGroupRef(inSequence->GetTrackGroup(kMediaType_Audio));
    }
    // Adds a further content to the document with each call, while all calls made for the same
    // mSequence share that one sequence.
    IContentRef Nest() { return Add(AudioSequenceContent::Create(mSequence, mFactory, TracksOf(mSequence))); }

    // One more track, with one level on it.
    void AddTrack(float inLevel, double inSeconds = 0.2)
    {
        const auto media = MakeMedia(
            {.duration = TickTime(inSeconds), .video = kNone, .audio = AudioFormat{.sound = Constant(inLevel)}});
        const auto clip =
            MasterClipFactory::CreateMasterClip({media}, kTimeDisplay_Frames)->CreateAudioChildClip(0, kRate);
        const ITrackGroupRef tracks = mSequence->GetTrackGroup(kMediaType_Audio);
        // The item is given the track count before the append, which is the index the new track is
        // about to get: 1 when the fixture's track is the only one.
        const ITrackItemRef item(TrackItemFactory::CreateClipTrackItem(clip, kRate, {}, tracks->GetClipTrackCount()));
        const IClipTrackRef track = TrackFactory::CreateAudioClipTrack(MF::kAudioChannelType_Stereo, kRate, mFactory);
        // Two separate actions, so two undo steps: Undo() takes back the clip and leaves an empty
        // track, and Undo(2) takes back both.
        mDocument->ExecuteAction(tracks->CreateAppendClipTrackAction(track));
        mDocument->ExecuteAction(ClipTrack::CreateAddItemAction(track, item));
    }

    // Collects the nested sequences of all given contents into one set, so that the preview
    // methods can judge by the combined uses and not by one content alone.
    static NestedSequences Gather(const std::vector<IContentRef>& inContents)
    {
        NestedSequences sequences;
        for (const IContentRef& content : inContents) IAudioRenderableRef(content)->GatherSequenceReferences(sequences);
        return sequences;
    }
    static ORX::UInt32 CountPending(const std::vector<IContentRef>& inContents,
                                    PreviewMode inMode = kPreviewMode_Costly)
    {
        const auto sequences = Gather(inContents);
        // Shared by the whole loop, so a sequence that several contents use is counted once: a
        // crowd of 100 uses gives 1, not 100.
        CountedSequences counted;
        ORX::UInt32 count = 0;
        for (const IContentRef& content : inContents)
            count += IAudioRenderableRef(content)->CountPendingPreviews(inMode, sequences, counted);
        return count;
    }
    // inQuestions is how often the progress object may be asked before it stops the work. The
    // default is large enough to let the rendering finish, while a small number such as 2 breaks
    // it off.
    static void Render(const std::vector<IContentRef>& inContents, PreviewMode inMode = kPreviewMode_Costly,
                       int inQuestions = 1000000)
    {
        const auto sequences = Gather(inContents);
        const auto progress = ORX::NewInstance<StopAfter>(inQuestions);
        for (const IContentRef& content : inContents)
            IAudioRenderableRef(content)->RenderPendingPreviews(inMode, sequences, progress);
    }
    // So many uses that even a plain sequence is too much work to play live.
    static std::vector<IContentRef> Crowd(const IContentRef& inContent)
    {
        // The original comes first and 99 clones follow. The clones are not added to the document,
        // so its messages do not reach them there.
        std::vector<IContentRef> contents{inContent};
        while (contents.size() < 100) contents.push_back(inContent->Clone(false));
        return contents;
    }
    // Samples at 0.1 seconds, the middle of a default clip. The at() calls throw when nothing was
    // rendered, so silence by failure cannot pass for a level.
    static float LevelOf(const IContentRef& inContent) { return Listen(inContent, TickTime(0.1), 1).at(0).at(0); }

    static constexpr FrameRate kRate = kFrameRate_Audio48000;
    const PreviewCacheRef mPreviews = PreviewCache::Get();
    const TestSourceFactoryRef mFactory = ORX::NewInstance<TestSourceFactory>();
    // Must stay below mFactory, since members are initialised in the order of declaration and this
    // one uses it.
    ISequenceRef mSequence = MakeSequence(mFactory);
};

TEST_F(SequenceContents, GrowTogetherAndShrinkByUndoAlone)
{
    const IContentRef sound = Nest();
    const IContentRef pictures =
        Add(VideoSequenceContent::Create(mSequence, IVideoTrackGroupRef(mSequence->GetTrackGroup(kMediaType_Video))));
    EXPECT_EQ(IVideoSegmentsRef(pictures)->GetFrameRect(), (ORX::ParamRect{0, 0, 720, 576}));
    const auto describe = [&] {
        return std::array{sound->GetDuration().ToSeconds(), pictures->GetDuration().ToSeconds(),
                          pictures->GetCurrentDuration().ToSeconds()};
    };
    AddTrack(0.5f);
    EXPECT_EQ(LevelOf(sound), 0.75f);
    TakeTold();
    // Takes back the clip but not its track, so an empty track stays at index 1 and the next
    // AddTrack gets index 2.
    mDocument->Undo();
    const auto countChanges = [&] { // the order of the contents is that of their addresses
        std::istringstream words(TakeTold());
        return std::count(std::istream_iterator<std::string>(words), {}, "changed");
    };
    EXPECT_EQ(countChanges(), 1); // not the pictures

    AddTrack(0.5f, 3);
    EXPECT_EQ(countChanges(), 3); // the new track, and then both with its clip
    EXPECT_EQ(describe(), (std::array{3.0, 3.0, 3.0}));
    // Removing the 3 second track by a new action leaves GetDuration at 3, and only
    // GetCurrentDuration follows the tracks down to 0.2.
    mDocument->ExecuteAction(mSequence->GetTrackGroup(kMediaType_Audio)->CreateRemoveClipTrackAction(2));
    EXPECT_EQ(describe(), (std::array{3.0, 3.0, 0.2}));
    // The first step brings the track back, the second takes its clip out. Being an undo, this
    // shrinks GetDuration too, back to 0.2.
    mDocument->Undo(2);
    EXPECT_EQ(describe(), (std::array{0.2, 0.2, 0.2}));
}

// Tracks come and go in front of the camera on air. It does so itself, and then the one behind it is on air.
TEST_F(SequenceContents, StayWithTheirCamera)
{
    AddTrack(0.5f);
    const IContentRef content = Nest();
    const ISequenceContentRef scene(content);
    const ITrackGroupRef tracks = mSequence->GetTrackGroup(kMediaType_Audio);
    mDocument->ExecuteAction(scene->CreateSetIsMulticamAction(true));
    mDocument->ExecuteAction(scene->CreateSelectTrackIndexAction(1));
    const auto add = [&] {
        return tracks->CreateInsertClipTrackAction(
            TrackFactory::CreateAudioClipTrack(MF::kAudioChannelType_Stereo, kRate, mFactory), 0);
    };
    // One action object is executed five times below, each time on whatever track is at index 1 by
    // then, and each run must be undoable by itself.
    const IActionRef remove = tracks->CreateRemoveClipTrackAction(1);
    const ICompoundActionRef addAndChoose = CreateCompoundAction();
    addAndChoose->AddAction(add());
    addAndChoose->AddAction(scene->CreateSelectTrackIndexAction(0));
    // With the camera at 1, an insert at 0 moves it to 2, and removing track 1 in front of it
    // moves it back to 1. The compound shifts it and then chooses 0 explicitly. Later, removing
    // the track on air keeps the index at 1, which now means the track behind. The last remove
    // leaves one track and an index of 1 that names none, so the final insert does not shift it.
    const std::pair<IActionRef, ORX::SInt32> kEdits[] = {{add(), 2},  {remove, 1}, {IActionRef(addAndChoose), 0},
                                                         {add(), 1},  {remove, 1}, {add(), 2},
                                                         {remove, 1}, {remove, 1}, {remove, 1},
                                                         {add(), 1}};
    std::vector<ORX::SInt32> indices;
    for (const auto& [edit, expected] : kEdits) {
        indices.push_back(scene->GetSelectedTrackIndex());
        mDocument->ExecuteAction(edit);
        EXPECT_EQ(scene->GetSelectedTrackIndex(), expected);
        EXPECT_EQ(ISequenceContentRef(content->Clone(false))->GetSelectedTrackIndex(), expected);
    }
    // Undoes one edit at a time, the compound being a single step, and expects the index noted
    // just before that edit.
    for (; !indices.empty(); indices.pop_back()) {
        mDocument->Undo();
        EXPECT_EQ(scene->GetSelectedTrackIndex(), indices.back());
    }
    EXPECT_EQ(LevelOf(content), 0.5f);
}

// Tracks come, go and move, and cameras are chosen. Messages tell of the tracks only at the end of a leap.
TEST_F(SequenceContents, ShowTheCameraOfEachStateWhereverALeapLeads)
{
    const ISequenceContentRef scene(Nest());
    const ITrackGroupRef tracks = mSequence->GetTrackGroup(kMediaType_Audio);
    const auto describe = [&] {
        // An index of -1 becomes the largest unsigned value here, so the one comparison below
        // rules out both -1 and an index past the end.
        const ORX::UInt64 index = scene->GetSelectedTrackIndex();
        const bool isOnAir = scene->IsMulticam() && index < tracks->GetClipTrackCount();
        return std::tuple(scene->IsMulticam(), index, isOnAir ? tracks->GetClipTrack(index) : nullptr);
    };
    const auto chooseEdit = [&](Dice& ioDice) {
        const int count = int(tracks->GetClipTrackCount()), from = ioDice.From(0, count - 1),
                  to = ioDice.From(0, count - 1);
        // With fewer than three tracks the edit is an insert, so removals cannot empty the
        // sequence. Tracks carry over from seed to seed, as just the undo stack is cleared.
        switch (count < 3 ? 0 : ioDice.From(0, 4)) {
        case 0:
            return tracks->CreateInsertClipTrackAction(
                TrackFactory::CreateAudioClipTrack(MF::kAudioChannelType_Stereo, kRate, mFactory), to);
        case 1: return tracks->CreateRemoveClipTrackAction(from);
        case 2:
            // A move is a remove and an insert in one undo step. GetClipTrack(from) is read while
            // the track is still in place, and after the removal the highest value of to, count -
            // 1, is the end of the list.
            return ComposeActions({tracks->CreateRemoveClipTrackAction(from),
                                   tracks->CreateInsertClipTrackAction(tracks->GetClipTrack(from), to)});
        // Both ends of the range, -1 and count, name no track, so states without a camera on air
        // come up as well.
        case 3: return scene->CreateSelectTrackIndexAction(ioDice.From(-1, count));
        default: return scene->CreateSetIsMulticamAction(!scene->IsMulticam());
        }
    };
    for (ORX::UInt32 seed = 0; seed < 50; ++seed) {
        Dice dice(seed);
        mDocument->ClearUndoStack();
        std::vector states{describe()};
        // states[now] describes the document after now edits, so each edit must be exactly one
        // undo step. A leap from 5 to 2 is Undo(3) and has to restore states[2].
        for (int now = 0, step = 0; step < 30; ++step) {
            if (dice.OneIn(3)) {
                const int leap = dice.From(0, int(states.size()) - 1) - now;
                leap < 0 ? mDocument->Undo(-leap) : mDocument->Redo(leap);
                now += leap;
                ASSERT_EQ(describe(), states[now]) << "seed " << seed << ", step " << step;
            } else {
                mDocument->ExecuteAction(chooseEdit(dice));
                // A new edit drops the states that could have been redone. With now at 2 of five
                // states, now becomes 3, states 0 to 2 are kept and the new one lands at index 3.
                states.resize(++now);
                states.push_back(describe());
            }
        }
    }
}

TEST_F(SequenceContents, AreRenderedOnceForAllUsesAndAnewAfterARealEdit)
{
    const IContentRef content = Nest();
    // Two uses of a plain sequence are too little work to need a preview.
    EXPECT_EQ(CountPending({content, Nest()}), 0u);
    const auto crowd = Crowd(content);
    // Broken off after two questions, so the preview must still be pending and no waveform may
    // have appeared.
    Render(crowd, kPreviewMode_Costly, 2);
    EXPECT_EQ(CountPending(crowd), 1u);
    EXPECT_FALSE(TracksOf(mSequence)->GetMixWaveformSource());

    TakeTold();
    Render(crowd);
    // Messages are posted rather than sent at once, so they must be delivered before TakeTold can
    // show them.
    ORX::Messaging::DeliverPosted();
    std::string expected = "info "; // by the content; and each walk of the track reaches both that the document has
    for (std::size_t walk = 0; walk < crowd.size(); ++walk) expected += "info info ";
    EXPECT_EQ(TakeTold(), expected);
    ASSERT_EQ(mFactory->GetFiles().size(), 1u);
    EXPECT_EQ(LevelOf(content), 0.25f);
    // Both size queries get the same set. The first content asked accounts for the file and the
    // next one reports 0, so a sum over all uses counts the file once.
    auto sequences = Gather(crowd);
    EXPECT_EQ(IAudioRenderableRef(crowd[7])->GetPreviewFilesSize(sequences),
              ReadWholeFile(mFactory->GetFiles()[0]).size());
    EXPECT_EQ(IAudioRenderableRef(crowd[8])->GetPreviewFilesSize(sequences), 0u);

    AddTrack(0.5f);
    EXPECT_EQ(CountPending(crowd), 1u);
    EXPECT_EQ(LevelOf(content), 0.75f);
    EXPECT_FALSE(TracksOf(mSequence)->GetMixWaveformSource());
    // Takes back clip and track. The preview rendered for this earlier state fits again, so
    // nothing is pending and the waveform returns without rendering.
    mDocument->Undo(2);
    EXPECT_EQ(CountPending(crowd), 0u);
    EXPECT_TRUE(TracksOf(mSequence)->GetMixWaveformSource());

    TakeTold();
    mPreviews->DeleteAllPreviewFiles();
    EXPECT_EQ(TakeTold(), "info info info info "); // both contents, for themselves and for the track
    EXPECT_TRUE(mFactory->GetFiles().empty());
}

TEST_F(SequenceContents, PlayTheirPreviewAgainAfterALoad)
{
    const IContentRef content = Nest();
    EXPECT_EQ(Save(content).find("<AudioPreview"), std::string::npos);
    Render(Crowd(content));
    const std::string text = Save(content);
    GetBackend()->GetFileCache()->PurgeContext(u"Project");

    for (const Road road : kBothRoads) {
        // Forgets the project's previews, so what is found afterwards must come from the loaded
        // text. It also drops the entry that the previous road made fail.
        mPreviews->RemoveContext(u"Project");
        const IContentRef loaded = Load(text, road);
        ASSERT_TRUE(DeliverUntil([&] { return HashOf(loaded) == HashOf(content); })); // its media is online
        EXPECT_EQ(CountPending(Crowd(loaded)), 0u);
        EXPECT_TRUE(TracksOf(ISequenceContentRef(loaded)->GetSequence())->GetMixWaveformSource());

        ORX::ORXUnknownRef preview;
        kelcore::UTF16String name;
        IAudioRenderableRef(TracksOf(mSequence))->GetName(name);
        // The name holds two parts around a plus sign, and the cache is asked for them separately:
        // "a+b" would be looked up as "a" and "b".
        mPreviews->FindItem(preview, name.substr(0, name.find(u'+')), name.substr(name.find(u'+') + 1), u"Project");
        TestPreviewSourceRef(preview)->readResult = ORX::kResult_Failure;
        EXPECT_TRUE(Listen(loaded, kTime_Zero, 1).empty()); // so it is the preview that plays
    }
}

TEST_F(SequenceContents, ShareTheOneCopyOfTheirPreview)
{
    const IContentRef content = Nest();
    Render(Crowd(content));
    ValueTree file;
    DataWriterImpl writer(file);
    writer.WriteObjectRef(Key("First"), ISerializeableRef(content));
    writer.WriteObjectRef(Key("Second"), ISerializeableRef(Nest()));
    // Clears the pointers to the live objects, so that the reader has to build its own from the
    // tree.
    for (auto& [id, object] : file.uniqueObjects) object.object = nullptr;

    mLoadSupport->loadMode = kLoadMode_KeepAudioPreviews;
    // One reader serves both keys, so the two contents can come out sharing one sequence, as they
    // did when written.
    DataReaderImpl reader(file);
    std::vector<IContentRef> contents;
    PostProcessContext context({}, NewProject());
    for (const Key& key : {Key("First"), Key("Second")})
        IContentPrivateRef(contents.emplace_back(reader.ReadObjectRef(key)))->PostLoad(mLoadSupport, context);
    // The set is shared by both copy calls. One file is to be written, yet both contents must name
    // its path afterwards.
    auto sequences = Gather(contents);
    for (const IContentRef& each : contents)
        EXPECT_GE(IAudioRenderableRef(each)->CopyPreviewFiles(sequences, mFolder.GetPath()), 0);

    const auto copies = ORX::Directory(mFolder.GetPath()).GetContainedFilePaths();
    ASSERT_EQ(copies.size(), 1u);
    for (const IContentRef& each : contents) EXPECT_NE(ToXML(each).find(ORX::NativePath(copies[0])), std::string::npos);
}

TEST_F(SequenceContents, TakeTheirWaveformsAlongToANewTarget)
{
    const IContentRef content = Nest();
    const ORX::WeakReference old = ORX::IWeakReferenceCapableRef(mSequence)->GetWeakReference();
    mSequence = MakeSequence(mFactory);
    AddTrack(0.5f);
    // The undo stack still holds the actions that built the old sequence and could keep it alive.
    // With it cleared and the content retargeted, the weak reference must come up empty.
    mDocument->ClearUndoStack();
    IContentPrivateRef(content)->Retarget(mSequence);
    ORX::Messaging::DeliverPosted();
    EXPECT_FALSE(ORX::LockedWeakReference(old));

    Render(Crowd(content));
    // The waveform has to survive the loss of the cache's entry. It goes when the content lets go
    // of its source.
    mPreviews->RemoveContext(u"Project");
    EXPECT_TRUE(TracksOf(mSequence)->GetMixWaveformSource());
    IContentPrivateRef(content)->ClearSource();
    ORX::Messaging::DeliverPosted();
    EXPECT_FALSE(TracksOf(mSequence)->GetMixWaveformSource());
}

TEST_F(SequenceContents, HaveOneShimWhileThreadsComeAndGo)
{
    const auto comeAndGo = [&] {
        for (int i = 0; i < 20000; ++i) {
            // The reference is dropped at the end of each pass, so the shim may die in one thread
            // just as the other asks for it. While one is held, a second request must return the
            // same.
            const AudioSequenceShimRef shim = AudioSequenceShim::GetForSequence(mSequence);
            ASSERT_EQ(AudioSequenceShim::GetForSequence(mSequence), shim);
        }
    };
    // Declared after the lambda, so its destructor joins the thread before the lambda is gone.
    const std::jthread other(comeAndGo);
    comeAndGo();
}

TEST_F(SequenceContents, SwitchCamerasWhileTheyPlay)
{
    AddTrack(0.5f);
    IContentRef content = Nest();
    SequenceContent& multicam = *SequenceContentRef(content);
    mDocument->ExecuteAction(multicam.CreateSetIsMulticamAction(true));
    const ORX::HashValue ofFirst = HashOf(content);
    mDocument->ExecuteAction(multicam.CreateSelectTrackIndexAction(1));
    EXPECT_EQ(LevelOf(content), 0.5f);
    EXPECT_NE(HashOf(content), ofFirst);
    // Cloned while camera 1 is chosen. The undo that follows concerns the original, so the clone
    // keeps playing 0.5.
    const IContentRef clone = content->Clone(false);
    mDocument->Undo();
    EXPECT_EQ(TakeTold(), "changed changed changed ");
    EXPECT_EQ(LevelOf(content), 0.25f);
    EXPECT_EQ(LevelOf(clone), 0.5f);

    AR::IAudioRenderContextRef context;
    AR::AudioRendererFactory::CreateAudioRenderContext(64, true, false, kTime_Zero, TickTime(1.0), 0, {}, {}, {}, false,
                                                       false, false, true, context);
    AR::IAudioGeneratorRef player;
    ASSERT_GE(IAudioRenderableRef(content)->CreateRenderer(context, player), 0);
    context->FinishBuild();
    player->Prepare();
    AR::AudioBuffer block;
    block.Init(2, 64);
    const auto play = [&](int inBlock) {
        // Renders first, then reads the last of the block's 64 samples, so a change of camera must
        // be complete by the end of the block. How it gets there is not checked.
        return player->Render(TickTime(64 * inBlock, kRate), block), block.GetChannel(0)[63];
    };
    EXPECT_EQ(play(0), 0.25f);
    multicam.ApplySelectedTrackIndex(1);
    mDocument->ClearUndoStack();
    // The undo stack, the document and the local reference all let go of the content, and the
    // player built earlier must still play the newly chosen camera. From here on multicam may no
    // longer be used.
    mDocument->Remove(INodePrivateRef(std::exchange(content, {})));
    EXPECT_EQ(play(1), 0.5f);
    player->Finish();
    EXPECT_EQ(TakeTold(), "");
}

TEST_F(SequenceContents, ComeOutOfAFileAsTheyWere)
{
    const IContentRef content = Nest();
    SequenceContentRef(content)->ApplyIsMulticam(true);
    SequenceContentRef(content)->ApplySelectedTrackIndex(-1);
    IContentPrivateRef(content)->SetOriginalDuration(TickTime(20 * 3600.0));
    const std::string text = Save(content);
    // The index -1 is stored as an unsigned 64-bit number, 2^64 - 1, and must be read back as -1.
    EXPECT_NE(text.find(">18446744073709551615<"), std::string::npos);
    for (const Road road : kBothRoads) {
        const ISequenceContentRef loaded(Load(text, road));
        EXPECT_TRUE(loaded->IsMulticam());
        EXPECT_EQ(loaded->GetSelectedTrackIndex(), -1);
        EXPECT_EQ(IContentRef(loaded)->GetDuration(), TickTime(20 * 3600.0));
    }
    const std::string withoutLength = WithValue(text, "OriginalDuration", "0");
    // A stored length of 0 is replaced by the sequence's own 0.2 seconds in version 2, but taken
    // as it is in version 3.
    EXPECT_EQ(Load(WithVersion(withoutLength, "AudioSequenceSource", 2))->GetDuration(), TickTime(0.2));
    EXPECT_EQ(Load(WithVersion(withoutLength, "AudioSequenceSource", 3))->GetDuration(), kTime_Zero);
}

} // namespace
} // namespace BE::Test
