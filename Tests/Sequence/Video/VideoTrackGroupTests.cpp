/*
 * Checks the video track group both as a list of tracks and as a source of renderable cut lists.
 * The first fixture covers indexes and IDs, edits across tracks, copies and the loading of older
 * or damaged trees. In the second, asking a provider for its list makes the test factory note the
 * ranges it has to build, and these are read and cleared after each change. The last tests turn to
 * locks, and to a long run of random edits after which an updated list must equal one built from
 * nothing.
 */
#include <future>
#include <random>

#include "BE/Core/BackendLock.h"
#include "BE/Project/IProjectSettings.h"
#include "BE/Sequence/IVideoTransitionTrackItem.h"
#include "BE/Video/VideoSegmentMessages.h"
#include "Component/VideoFilterComponent.h"
#include "Sequence/TrackItemSelection.h"
#include "Sequence/TrackTest.h"
#include "Support/TestCutlists.h"
#include "Support/VideoEffects.h"

namespace BE::Test {
namespace {

using kelmediatypes::FieldType;
using kelmediatypes::PixelAspectRatio;
using testing::ElementsAre;

struct VideoTrackGroupTests : TrackTest {
    // "index:ID" of each track.
    static std::string Tracks(const ITrackGroupRef& inGroup)
    {
        std::string text;
        for (const IClipTrackRef& each : inGroup->GetClipTracks()) {
            const ITrackRef track(each);
            text +=
                (text.empty() ? "" : " ") + std::to_string(track->GetIndex()) + ':' + std::to_string(track->GetID());
        }
        return text;
    }
    static IClipTrackRef NewTrack() { return TrackFactory::CreateVideoClipTrack(kFrameRate_VideoPAL); }

    // The items carry a track index but are on no track, so an index may lie far beyond the tracks
    // of the group.
    ITrackItemSelectionRef SelectionOnTracks(const std::vector<ORX::UInt64>& inTracks)
    {
        const ITrackItemSelectionRef selection = ORX::NewInstance<TrackItemSelection>();
        for (const ORX::UInt64 index : inTracks) {
            const ClipTrackItemRef item = Clip('A', 0, 1);
            item->SetTrackIndex(index);
            selection->AddItem(item);
        }
        return selection;
    }
};

TEST_F(VideoTrackGroupTests, IndexIsPositionAndIDsAreNeverReused)
{
    const ClipTrackItemRef item = Put('A', 0, 4);
    // Both ears are set up before the append, so the append and its undo each count: two structure
    // messages and two ranges.
    const auto structure = Overhear<TrackGroupStructureChangedMessage>(mGroup);
    const auto segments = Overhear<SegmentsChangedMessage>(mGroup);
    AppendTrack();
    mDocument->Undo();
    EXPECT_EQ(structure->size(), 2u);
    EXPECT_THAT(*segments, ElementsAre("0..max", "0..max"));

    EXPECT_EQ(AppendTrack()->GetFrameRect(), kFrameRect);
    Do(mGroup->CreateInsertClipTrackAction(NewTrack(), 0));
    // The first track has ID 1, and 2 went to the track whose append was undone. The appended
    // track therefore gets 3 and the inserted one 4.
    EXPECT_EQ(Tracks(mGroup), "0:4 1:1 2:3");
    // The insertion in front moved the track of the item, and the item's own index has to follow.
    EXPECT_EQ(item->GetTrackIndex(), 1u);
    // With three tracks, 3 is the last index to insert at and 2 the last to remove, so 4 and 3 are
    // each one too far.
    EXPECT_THROW(Do(mGroup->CreateInsertClipTrackAction(NewTrack(), 4)), exInvalidTrackIndex);
    EXPECT_THROW(Do(mGroup->CreateRemoveClipTrackAction(3)), exInvalidTrackIndex);

    const ITrackGroupRef copy = mGroup->Clone();
    Do(copy->CreateAppendClipTrackAction(NewTrack()));
    // The copy keeps the IDs of its tracks and gives the new one an ID beyond all of them.
    EXPECT_EQ(Tracks(copy), "0:4 1:1 2:3 3:6");
}

TEST_F(VideoTrackGroupTests, RemovedTrackLeavesNothingInUse)
{
    const ClipTrackItemRef item = Put('A', 0, 4);
    Join(item, nullptr, 3, 4);
    AppendTrack();
    // Draw still looks at mTrack, which the test holds after its removal. The "-" is a track with
    // nothing on it.
    Expect(mGroup->CreateRemoveClipTrackAction(0), "-");
    EXPECT_EQ(Tracks(mGroup), "0:1 1:2");
    EXPECT_TRUE(item->GetClip()->IsInUse());
    // Expect has left the removal undone, so the clip was in use just now. The redo takes the
    // track away again for the checks below.
    mDocument->Redo();
    EXPECT_EQ(Tracks(mGroup), "0:2");
    // A track outside the group has no ID, which reads as 0.
    EXPECT_EQ(mTrack->GetID(), 0u);
    EXPECT_FALSE(item->GetClip()->IsInUse());
    EXPECT_FALSE(MasterClipOf('A')->HasChildClipsInUse(kMediaType_Video));
}

TEST_F(VideoTrackGroupTests, TrackOfAnotherKindIsRefusedBeforeItIsTaken)
{
    struct OtherTrack final : ClipTrack {
        ORX_OBJECT(OtherTrack, ClipTrack)
    public:
        OtherTrack() : ClipTrack(kMediaType_Audio, "OtherTrack") {}
        ITrackRef Clone() override { return nullptr; }
    };
    EXPECT_THROW(Do(mGroup->CreateAppendClipTrackAction(ORX::NewInstance<OtherTrack>())), ORX::NullInterfaceException);
    // The list is as before, so the refusal came before the group had changed anything.
    EXPECT_EQ(Tracks(mGroup), "0:1");
}

TEST_F(VideoTrackGroupTests, RippleAndLiftPassOverTracksThatAreNotTheirs)
{
    std::vector<ClipTrackRef> tracks;
    for (int i = 0; i < 5; ++i) {
        // The first round keeps the existing track. mTrack moves along with the loop because Put
        // fills the current track.
        tracks.push_back(mTrack = i == 0 ? mTrack : AppendTrack());
        Put('A', 2, 4), Put('B', 4, 6);
    }
    // The ripple must pass over both of the last two tracks, one for its lock and one because it
    // is not sync locked.
    Do(tracks[3]->CreateSetLockedAction(true));
    Do(tracks[4]->CreateSetSyncLockedAction(false));
    const auto pictures = [&] {
        std::vector<std::string> all;
        for (const ClipTrackRef& track : tracks) all.push_back(Draw(track));
        return all;
    };
    const char* const same = "2 A 4 B 6";

    // Track 1 moves from 2 on, so both of its clips shift by a second, while a start at max keeps
    // track 2 still. The audio entry for index 0 must not stop the video track of that index,
    // where B moves and A stays.
    const RippleStarts starts{{kTrackItemType_Clip, kMediaType_Video, 1, At(2)},
                              {kTrackItemType_Clip, kMediaType_Video, 2, kTime_Max},
                              {kTrackItemType_Clip, kMediaType_Audio, 0, kTime_Max}};
    Do(mGroup->CreateRippleAction(starts, At(2), At(1)));
    EXPECT_THAT(pictures(), ElementsAre("2 A 4 - 5 B 7", "3 A 5 B 7", same, same, same));
    EXPECT_EQ(mGroup->GetEnd(), At(7));
    mDocument->Undo();
    // The flags go by track index. Track 1 is switched off, track 4 has no flag, and track 3 has
    // one but is locked, so A disappears from tracks 0 and 2 alone.
    Do(mGroup->CreateLiftAction(At(0), At(4), {true, false, true, true}));
    EXPECT_THAT(pictures(), ElementsAre("4 B 6", same, "4 B 6", same, same));
}

TEST_F(VideoTrackGroupTests, SelectionKeepsTheOrderOfItsTracksAndAvoidsLocks)
{
    AppendTrack();
    Do(AppendTrack()->CreateSetLockedAction(true));
    AppendTrack();
    // There are four tracks and 2 is locked. With offset 1, source 0 goes to 1, while source 1
    // would land on the locked track and goes to 3. Sources 1 and 2 then become 3 and 4, where 4
    // is a track yet to be added. Indexes far beyond the end are pulled back to the next new
    // tracks, 4 and 5, still in order.
    const struct {
        std::vector<ORX::UInt64> sources;
        ORX::SInt64 offset;
        std::vector<ORX::UInt64> targets;
    } cases[] = {
        {{0, 1}, 0, {0, 1}}, {{0, 1}, 1, {1, 3}}, {{1, 2}, 1, {3, 4}}, {{0, 9}, 7, {4, 5}}, {{0, 1}, -1, {0, 4}},
    };
    for (const auto& [sources, offset, targets] : cases) {
        TrackIndexMap map;
        mGroup->MapSelectionTracks(SelectionOnTracks(sources), nullptr, offset, map);
        std::vector<ORX::UInt64> found;
        for (const auto& entry : map) found.push_back(entry.second);
        EXPECT_EQ(found, targets);
    }

    // Four tracks are enough for index 3, so nothing is added. Index 5 needs two more, which makes
    // six.
    for (const ORX::UInt64 highest : {3, 5}) {
        Do(mGroup->CreateAutoAddTracksAction(SelectionOnTracks({0, highest})));
        EXPECT_EQ(mGroup->GetClipTrackCount(), highest + 1);
    }
}

TEST_F(VideoTrackGroupTests, CopyRefersToItsOwnTransitions)
{
    const ClipTrackItemRef a = Put('A', 0, 4);
    Join(a, Put('B', 4, 8), 3, 5);
    const TrackGroupRef copy(mGroup->Clone());
    std::vector<ITrackItemRef> items;
    copy->CollectItems(items);
    const auto copied = ORX::NewInstance<TrackItemGroup>();
    copied->AddItems(items);
    // The cloned clips are given their links here, by means of the cloned items collected above.
    // The checks below depend on this call.
    copy->FinishCopy(nullptr, copied);
    const ClipTrackRef track(copy->GetClipTrack(0));
    EXPECT_EQ(Draw(track), Draw());
    EXPECT_EQ(track->FindClipAt(At(0))->GetTail(), track->FindTransitionAt(At(4)));
    // The original transition must not gain parents. A higher count would mean that copied clips
    // still refer to it.
    EXPECT_EQ(a->GetTail()->GetParentCount(), 3u);
}

TEST_F(VideoTrackGroupTests, TrackThatAFileLostIsSkipped)
{
    mTrack = AppendTrack();
    Put('A', 0, 4);
    const auto tree = Write(mGroup);
    bool isFirst = true;
    // The exchange stands last in the condition, so the flag is used up by the first child that
    // really is a track reference, and later ones stay intact.
    ForEachValue(tree->root, [&](CompositeValue::Child& child) {
        if (child.key == Key("Track") && std::holds_alternative<ObjectRefValue>(child.value) &&
            std::exchange(isFirst, false))
            child.value = ObjectRefValue{1}; // no track
    });
    for (const VideoTrackGroupRef& group : ReadBothWays<VideoTrackGroup>(*tree)) {
        FinishLoad(group);
        // The track that is left keeps its ID 2 but moves up to index 0, and its clip must report
        // the new index too.
        ASSERT_EQ(Tracks(group), "0:2");
        EXPECT_EQ(group->GetEnd(), At(4));
        EXPECT_EQ(ClipTrackRef(group->GetClipTrack(0))->FindClipAt(At(0))->GetTrackIndex(), 0u);
    }
}

TEST_F(VideoTrackGroupTests, OldForms)
{
    // Supplies a project with a field type of the test's choosing, as the oldest forms take theirs
    // from the project.
    struct Support final : HostLoadSupport {
        IProjectRef GetProject() override
        {
            const IProjectRef project = MakeProject();
            project->GetProjectSettings()->GetVideoCompileSettings()->SetVideoFieldType(fieldType);
            return project;
        }
        FieldType fieldType{};
    };
    const auto support = ORX::NewInstance<Support>();
    mLoadSupport = support;
    mLoadSupport->correctsRatios = true;

    constexpr PixelAspectRatio kOld{648, 720};
    const auto written = VideoTrackGroup::Create(kFrameRate_VideoPAL, kFrameRect, kOld, FieldType(4));
    written->AppendClipTrack(NewTrack());
    const auto tree = Write(written);
    // The written value is false in each case, so a true after loading cannot come from the tree.
    ForEachValue(tree->root, [](CompositeValue::Child& child) {
        if (child.key == Key("EnablePT")) child.value = std::string_view("false");
    });
    // Version 3 ignores the stored EnablePT and takes field type 1 from the project. Version 4
    // takes the project's type as well, but there a 4 becomes 0. From version 5 on the project no
    // longer counts, and the result is 0 although it says 1. The pixel ratio is corrected up to
    // version 6 and left alone in 7.
    const struct {
        ORX::UInt32 version;
        int fieldTypeOfProject;
        bool enablePT;
        int fieldType;
        bool isCorrected;
    } kCases[] = {{3, 1, true, 1, true},  {4, 1, false, 1, true}, {4, 4, false, 0, true},
                  {5, 1, false, 0, true}, {6, 1, false, 0, true}, {7, 1, false, 0, false}};
    for (const auto& [version, fieldTypeOfProject, enablePT, fieldType, isCorrected] : kCases) {
        SCOPED_TRACE(version);
        support->fieldType = FieldType(fieldTypeOfProject);
        // The same tree serves all cases. Just the version number of the group's record changes
        // between them.
        RecordOf(*tree, 1).version = version;
        const VideoTrackGroupRef group(Read(*tree));
        FinishLoad(group);
        EXPECT_EQ(group->GetEnablePT(), enablePT);
        EXPECT_TRUE(group->IsInUse());
        // The existing track and segments newly made for it must agree on the format.
        for (const auto& format : {IVideoSegmentsRef(group->GetClipTrack(0)), group->CreateTrackVideoSegments(0)}) {
            EXPECT_EQ(format->GetFieldType(), fieldType);
            EXPECT_EQ(format->GetPixelAspectRatio() != kOld, isCorrected);
        }
    }
    // Version 2 is refused while reading, before any of the later load steps.
    RecordOf(*tree, 1).version = 2;
    EXPECT_THROW(Read(*tree), exIncomingObjectVersionTooOld);
}

struct CutlistTests : TrackTest, CutlistHost {
    // The ranges that the factory is given when the cut list is asked for.
    std::string Update(const MF::IRenderableCutlistProviderRef& inProvider)
    {
        // The list itself is not needed, as asking for it is what makes the factory note ranges.
        // The exchange then clears them, so the next call sees only newer work. An empty result
        // means that nothing had to be built.
        inProvider->GetRenderableCutlist(true);
        std::string text;
        for (const auto& [start, end] : std::exchange(factory->updates, {})) text += Text(start, end);
        return text;
    }
};

TEST_F(CutlistTests, OnlyTheWidenedRangeIsBuiltAgain)
{
    const ClipTrackItemRef a = Put('A', 1, 3), b = Put('B', 3, 8);
    Join(b, Put('C', 8, 12), 7, 9);
    // A change grows to the borders of whatever it touches. 4..5 lies in B at 3..8, whose
    // transition runs on to 9, so 3..9 is built. 10..11 lies in C, which the same transition shows
    // from 7. Changes outside the clips grow to the neighbouring clip or to the limit. A change of
    // exactly 1..3 stays as it is, because meeting B at 3 is not enough.
    const struct {
        double start, end;
        const char* widened;
    } kCases[] = {{1.5, 2, "1..3"},  {1, 3, "1..3"},     {4, 5, "3..9"},
                  {10, 11, "7..12"}, {0, 0.5, "min..1"}, {13, 14, "12..max"}};
    const MF::IRenderableCutlistProviderRef providers[] = {mTrack, mGroup};
    // The first request builds everything and the second, with no change in between, builds
    // nothing. The cases below need such a finished list to start from.
    for (const auto& provider : providers) EXPECT_EQ(Update(provider), "min..max");
    for (const auto& provider : providers) EXPECT_EQ(Update(provider), "");
    for (const auto& [start, end, widened] : kCases) {
        // A bare message without an edit, so the ranges depend on the announcement alone.
        mTrack->SendChangedMessages(At(start), At(end));
        for (const auto& provider : providers) EXPECT_EQ(Update(provider), widened);
    }

    // Widened by the track already, and then by the group.
    mTrack->SendChangedMessages(kTime_Min, At(2));
    for (const auto& provider : providers) EXPECT_EQ(Update(provider), "min..3");
}

TEST_F(CutlistTests, IsBuiltAgainAfterEveryChangeOfWhatAClipShows)
{
    const VideoClipTrackItemRef item = Put('A', 1, 3);
    const auto effect = VideoFilterComponent::CreateFromFilter(
        ORX::NewInstance<TestFilter>("KT.Blur", std::vector{Define(1.0f), Define(2.0f)}));
    Do(IComponentChainEditorRef(item->GetComponentChain())->CreateAppendAction(effect));
    // Made from a name, without a plug-in. One of the changes below supplies it.
    const TransitionTrackItemRef fade(
        TrackItemFactory::CreateTransitionTrackItem(Key("KT.Wipe"), At(1), 0, kMediaType_Video));
    fade->Initialize(At(2), At(3), kMediaType_Video, 0);
    item->SetTailTransition(fade);
    // Looked up anew on each call, because earlier changes have given the clip another master clip
    // and so other media.
    const auto getMedia = [&] { return IMediaContentRef(item->GetClip()->GetContent())->GetMedia(); };
    IClipTrackItem::StreamMap streams;
    // The changes run in this order on one clip and build on each other. The relinking, for
    // example, works on C, which the change before it has just put in place.
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"another master clip", [&] { item->GetChildClip()->Retarget(MasterClipOf('B'), {}); }},
        {"moved to one", [&] { item->ReplaceMasterClip(MasterClipOf('C'), At(1), {}, false, streams); }},
        {"relinked",
         [&] {
             const IMasterClipRef master = MasterClipOf('C');
             master->RelinkClipSources({{master->GetClip(kMediaType_Video, 0), MakeMedia()}}, {}, At(100), true, true);
         }},
        {"another file", [&] { getMedia()->Replace(u"/new.mov", u"New", {}, true, true, false, {}); }},
        {"other parameters", [&] { effect->SetParams({effect->GetParam(1), effect->GetParam(0)}); }},
        {"a transition gets its plug-in", [&] { fade->SetTransition(ORX::NewInstance<TestTransition>()); }},
        {"another frame", [&] { Do(item->CreateSetFrameRectAction({0, 0, 10, 10})); }},
        {"other pixels", [&] { Do(item->CreateSetPixelAspectRatioAction({2, 1})); }}};
    const MF::IRenderableCutlistProviderRef providers[] = {mTrack, mGroup};
    for (const auto& [what, change] : changes) {
        // Asking first uses up any range still waiting, so what is noted afterwards comes from
        // this change alone.
        for (const auto& provider : providers) Update(provider);
        change();
        for (const auto& provider : providers) EXPECT_EQ(Update(provider), "1..3") << what;
    }
}

TEST_F(CutlistTests, OfATrackThatWasAwayIsBuiltAgain)
{
    Put('A', 1, 3);
    Update(mTrack);
    Do(mGroup->CreateRemoveClipTrackAction(0)); // and with it the clip
    Do(mGroup->CreateAppendClipTrackAction(mTrack));
    // The track had a finished list before it was removed. A full range shows that this list is
    // not mended but built anew.
    EXPECT_EQ(Update(mTrack), "min..max");
}

TEST_F(CutlistTests, WithoutAPreviousListEverythingIsBuilt)
{
    const ClipTrackItemRef a = Put('A', 1, 3);
    Put('B', 3, 8);
    for (const auto& loaded : ReadBothWays<MF::IRenderableCutlistProvider>(*Write(mGroup)))
        EXPECT_EQ(Update(loaded), "min..max");

    for (const auto& provider : std::vector<MF::IRenderableCutlistProviderRef>{mTrack, mGroup}) {
        // With a failing factory the provider returns null and has no list to mend later. The
        // muting touches just 1..3, yet the whole range must then be built.
        factory->result = -1;
        EXPECT_EQ(provider->GetRenderableCutlist(true), nullptr);
        factory->result = 0;
        // Throws away whatever the failed attempt has noted.
        factory->updates.clear();
        Do(a->CreateSetMutedAction(true));
        EXPECT_EQ(Update(provider), "min..max");
    }
}

// Whoever holds the backend lock may want that of the track next.
TEST_F(CutlistTests, TrackNeverWaitsForTheBackendLockWhileItHoldsItsOwn)
{
    // Needs the backend lock in the middle of an update, which puts the two locks at risk of being
    // taken in opposite orders.
    struct NestingFactory final : TestCutlistFactory {
        ORX::Result UpdateClipTrackCutlist(const ORX::ORXUnknownRef&, const Time&, const Time&, Cutlist,
                                           Cutlist&) override
        {
            const ORX::CriticalSectionLock lock(GetBackendLock());
            return 0;
        }
    };
    const CutlistHost host(ORX::NewInstance<NestingFactory>());
    Put(MasterClipFactory::CreateMasterClip(NewSequence(), nullptr), 0, 1);

    const std::function<void()> jobs[] = {[&] { mTrack->GetRenderableCutlist(true); }, [&] { Write(mTrack); }};
    for (const auto& job : jobs) {
        // This thread plays the one that already holds the backend lock while a job on another
        // thread comes to need it.
        std::unique_lock lock(GetBackendLock());
        const auto waiting = std::async(std::launch::async, job);
        // Gives the job time to get as far as it can. Its result does not matter, as the job is
        // expected to be stuck.
        waiting.wait_for(std::chrono::milliseconds(50));
        // A third thread asks the track a plain question. It must be answered while the job still
        // waits, which fails if the job waits with the track's own lock in hand.
        const auto query = std::async(std::launch::async, [&] { return mTrack->GetEnd(); });
        EXPECT_EQ(query.wait_for(std::chrono::seconds(10)), std::future_status::ready);
        // Must come before the futures go out of scope. Their destructors wait for the threads,
        // and the job cannot end while this lock is held.
        lock.unlock();
    }
}

// The factory reads all that is shown.
TEST_F(CutlistTests, OfAnythingThatIsShownWaitForAnEdit)
{
    const ClipTrackItemRef item = Put('A', 1, 3);
    const IMediaContentRef content(item->GetClip()->GetContent());
    // Goes down from the whole group to a single stream, since each of these can be asked for a
    // list of its own.
    const ORX::ORXUnknownRef shown[] = {mGroup,          mTrack,  item,
                                        item->GetClip(), content, content->GetMedia()->GetStream(kMediaType_Video)};
    // Declared before the lock and so destroyed after it. The other way round, the futures would
    // wait for threads that in turn wait for the lock.
    std::vector<std::future<MF::IRenderableCutlistRef>> lists;
    const ORX::CriticalSectionLock edit(GetBackendLock());
    for (const ORX::ORXUnknownRef& each : shown) {
        const MF::IRenderableCutlistProviderRef provider(each);
        lists.push_back(std::async(std::launch::async, [=] { return provider->GetRenderableCutlist(true); }));
        // A timeout is the wanted result: the request is still waiting for the edit to end.
        EXPECT_EQ(lists.back().wait_for(std::chrono::milliseconds(50)), std::future_status::timeout) << lists.size();
    }
}

// The factory mends only what it is told of, so this finds every change that nobody announced.
TEST_F(CutlistTests, UpdatedListEqualsANewOneAfterRandomEdits)
{
    const SequenceRef nested = NewSequence();
    const ClipTrackRef nestedTrack(nested->GetTrackGroup(kMediaType_Video)->GetClipTrack(0));
    nestedTrack->AddItem(Clip('N', 0, 30));
    const IMasterClipRef sources[] = {MasterClipOf('A'), MasterClipOf('B'),
                                      MasterClipFactory::CreateMasterClip(nested, nullptr)};
    // Two tracks belong to the group and one to the nested sequence, so edits also happen inside
    // something that the group plays.
    const ClipTrackRef tracks[] = {mTrack, AppendTrack(), nestedTrack};
    mDocument->Add(nested);

    // The fixed seed gives the same numbers on each run, so a failing round can be reproduced.
    std::mt19937 random(7);
    const auto below = [&](int inLimit) { return int(random() % unsigned(inLimit)); };
    const auto edit = [&] {
        // mTrack is changed as well, because Join puts its transition on the current track.
        const ClipTrackRef track = mTrack = VideoClipTrackRef(tracks[below(3)]);
        const double start = below(30), end = start + 1 + below(5);
        const ClipTrackItemRef clip = track->FindClipAt(At(start));
        const TransitionTrackItemRef transition = track->FindTransitionAt(At(start));
        switch (below(12)) {
        case 0: return Do(track->CreateLiftAction(At(start), At(end)));
        case 1: return Do(track->CreateRazorAction(At(start)));
        case 2: return Do(track->CreateInsertAction(At(start), At(start + 1)));
        case 3:
            // Pulls later items one second to the left, and just where no clip covers the start.
            if (!clip) Do(track->CreateRippleAction(At(start), At(-1), kRipple_AfterPosition));
            return;
        case 4:
            if (clip) Do(clip->CreateSetMutedAction(!clip->IsMuted()));
            return;
        case 5:
            if (const IVideoTransitionTrackItemRef video{transition})
                Do(video->CreateSetReverseAction(!video->GetReverse()));
            return;
        case 6:
            if (transition) return Do(ClipTrack::CreateRemoveItemAction(track, transition));
            if (clip) Do(ClipTrack::CreateRemoveItemAction(track, clip));
            return;
        case 7:
        case 8: {
            if (!clip) return;
            const double cut = clip->GetEnd().ToSeconds();
            const ClipTrackItemRef next = track->FindClipAt(At(cut));
            // The transition starts a second before the cut and ends a second after it if another
            // clip follows. Otherwise it is a fade that stops at the cut. The range has to be free
            // of other transitions first.
            const double reach = next ? cut + 1 : cut;
            if (track->IsRangeFree(kTrackItemType_Transition, At(cut - 1), At(reach))) Join(clip, next, cut - 1, reach);
            return;
        }
        // 9, 10 and 11 end up here, so a quarter of the edits lay down new clips and the tracks do
        // not run empty.
        default: {
            // The nested track chooses from A and B only. With the third source the nested
            // sequence would play itself.
            const ClipTrackItemRef item = Clip(sources[below(track == nestedTrack ? 2 : 3)], start, end, below(5));
            item->SetTrackIndex(track->GetIndex());
            return Do(ClipTrack::CreateOverwriteItemAction(track, item));
        }
        }
    };

    for (int round = 0; round < 1500; ++round) {
        // Undo waits until round 101, so that there is something on the tracks by then. If an undo
        // or redo is drawn but not possible, an ordinary edit takes its place.
        if (const int choice = below(8); choice == 0 && round > 100 && mDocument->CanUndo())
            mDocument->Undo();
        else if (choice == 1 && mDocument->CanRedo())
            mDocument->Redo();
        else
            edit();
        for (const ClipTrackRef& track : tracks) ASSERT_EQ(Draw(track).find('!'), std::string::npos) << Draw(track);
        for (const auto& provider :
             std::vector<MF::IRenderableCutlistProviderRef>{mGroup, VideoClipTrackRef(tracks[0])})
            ASSERT_EQ(provider->GetRenderableCutlist(true)->GetID(), factory->BuildFromNothing(provider)->GetID())
                << "after edit " << round;
    }
}

} // namespace
} // namespace BE::Test
