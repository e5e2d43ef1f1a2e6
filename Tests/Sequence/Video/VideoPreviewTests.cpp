/*
 * Checks how a video track group files rendered previews, finds them again and reports the render
 * status of its ranges. The fixture starts with three clips and a gap, writes small preview files,
 * and reads previews and statuses back as short strings. Saving runs PreProcess before the write,
 * and loading goes through PostLoad, the preview format and PostProcess before it waits for media
 * to be relinked. Groups share one preview cache, so tests empty it by name when previews must
 * come from a saved tree alone. Smaller tests cover preview IDs, the status map and the segment
 * search.
 */
#include <random>
#include <thread>

#include "BE/Backend.h"
#include "BE/Media/Relinking.h"
#include "BE/Video/VideoSegmentMessages.h"
#include "Clip/IMasterClipPrivate.h"
#include "Core/PreProcessContext.h"
#include "Sequence/TrackTest.h"
#include "Support/TemporaryFolder.h"
#include "Support/TestCutlists.h"
#include "Video/ForEachSegment.h"
#include "Video/PreviewID.h"

namespace BE::Test {
namespace {

using Deprecated::IMediaRef;
using kelcore::utility::Guid;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr Guid kFormat{"11111111-2222-3333-4444-555555555555"}, kOther{"99999999-8888-7777-6666-555555555555"};

TEST(PreviewIDTests, NeverChange)
{
    // The three hash words fill the first twelve bytes in their order, and the second number, 16,
    // fills the last four as 00000010.
    EXPECT_EQ(HashValueToGuid({{{0x01020304, 0x05060708, 0x090a0b0c}}, 16}),
              Guid("01020304-0506-0708-090a-0b0c00000010"));
    EXPECT_EQ(MakeVideoPreviewID(kOther, kOther, kFormat).AsUTF8String(), "0fc3778c-820f-a216-7891-18db00000043");
    // The ID is the same whether kFormat stands third, or second with the third argument left at
    // its default.
    EXPECT_EQ(MakeVideoPreviewID(kOther, kFormat, {}), MakeVideoPreviewID(kOther, kOther, kFormat));
}

TEST(RenderStatusMapTests, KeepsNoStepsThatItDoesNotNeed)
{
    // Merges the reports into a fresh map and prints each step as time:status. A status holds
    // until the next step.
    const auto steps = [](const std::vector<RenderStatusRange>& inReports) {
        RenderStatusMap map;
        map.Merge(inReports);
        std::string text;
        for (const auto& [time, status] : map.GetSteps(kTime_Min, kTime_Max))
            text += Text(time) + ':' + std::to_string(status) + ' ';
        return text;
    };
    EXPECT_EQ(steps({{At(10), At(20), 4}}), "min:1 10:4 20:1 ");
    // The reports overlap and agree, so neither 15 nor 20 becomes a step.
    EXPECT_EQ(steps({{At(10), At(20), 4}, {At(15), At(30), 4}}), "min:1 10:4 30:1 ");
    // The second report covers the first with the status that holds everywhere else, which leaves
    // just the step at the start.
    EXPECT_EQ(steps({{At(10), At(20), 4}, {At(0), At(40), 1}}), "min:1 ");
    EXPECT_EQ(steps({{At(10), At(20), 1}}), "min:1 10:1 ");
    // A report that ends before it starts and an empty one change nothing, so the result is that
    // of the first report alone.
    EXPECT_EQ(steps({{At(10), At(20), 4}, {At(30), At(5), 2}, {At(12), At(12), 2}}), "min:1 10:4 20:1 ");
}

TEST(ForEachSegmentTests, FindsTheFirstInListsOfEveryLength)
{
    TestCutlist::Segments segments;
    // The comma raises count before the segment is added, so segment n covers n..n+1 and the lists
    // grow from none to 19. A time of i + 0.5 lies in segment i. Past the end the result is the
    // number of segments: with two of them, 3.5 gives 2.
    for (int count = 0; count < 20; ++count, segments.push_back({At(count - 1), At(count), {}, {}}))
        for (int i = 0; i <= count + 1; ++i)
            EXPECT_EQ(FindFirstSegment(*ORX::NewInstance<TestCutlist>(segments), At(i + 0.5)),
                      unsigned(std::min(i, count)));
}

// What previews need of a project.
struct NamedRoot final : TestNode {
    NamedRoot() { SetRoot(this); }
    // Save contexts and RemovePreviewsNamed use the same name in these tests, so it has to change
    // together with them.
    ORX::ConstString GetRootString() override { return u"Holidays"; }
};

struct VideoPreviewTests : TrackTest, CutlistHost {
    VideoPreviewTests()
    {
        // The clips are on the track by now, as members are initialized before this body runs.
        // Then the sequence moves from the document to mRoot, which supplies the root string.
        mDocument->Remove(mSequence);
        mRoot->Add(mSequence);
        mSequence->SetPreviewFormatIdentifier(kFormat);
    }

    // Writes a real file numbered from 1 and adds its media as the preview of the range. The
    // number is the name that Previews prints, so the order of the calls decides which digit
    // stands for which range.
    IMediaRef Render(double inStart, double inEnd, bool inMatches = false)
    {
        const kelcore::UTF16String path = mFolder / ORX::MakeString(std::to_string(++mRendered) + ".preview");
        WriteWholeFile(path, "pictures");
        const IMediaRef media = MakeMedia({.path = path, .audio = kNone, .logging = Logging{.flag = inMatches}});
        mGroup->AddPreviewMedia(At(inStart), At(inEnd), media);
        return media;
    }

    // The names of their files.
    static std::string Previews(const VideoTrackGroupRef& inGroup, double inStart = 0, double inEnd = 1000)
    {
        // The names are joined without a separator: "12" means files 1 and 2. That stays clear as
        // long as a test renders fewer than ten.
        std::vector<IMediaRef> all;
        inGroup->GetPreviewMediaInRange(At(inStart), At(inEnd), all);
        std::string names;
        for (const IMediaRef& media : all) names += std::filesystem::path(media->GetFilePath()).stem();
        return names;
    }

    static std::string Status(const VideoTrackGroupRef& inGroup, double inStart, double inEnd)
    {
        std::vector<RenderStatusRange> ranges;
        inGroup->GetRenderStatus(At(inStart), At(inEnd), ranges);
        std::string text;
        // A range reads start..end:status, followed by a star if it is backed.
        for (const auto& [start, end, status, isBacked] : ranges)
            text += (text.empty() ? "" : " ") + Text(start, end) + ':' + std::to_string(status) + (isBacked ? "*" : "");
        return text;
    }

    static std::unique_ptr<ValueTree> Save(const VideoTrackGroupRef& inGroup, ORX::UInt32 inTag = 1)
    {
        PreProcessContext context(u"Holidays", inTag, u"/project");
        // This is what puts the preview records into the next write. A write without it holds
        // none, as PreviewsSurviveSavesAndLoadsWithoutMultiplying checks.
        inGroup->PreProcess(context);
        return Write(inGroup);
    }

    static std::size_t CountRecords(const ValueTree& inTree)
    {
        return std::ranges::count(inTree.root.GetIndexedValues(), ORX::ImmutableString(Key("PreviewMediaSerializer")),
                                  &CompositeValue::Child::key);
    }

    VideoTrackGroupRef Open(const VideoTrackGroupRef& inRead)
    {
        PostProcessContext context(nullptr, mRoot);
        inRead->PostLoad(mLoadSupport, context);
        // The format is set before PostProcess runs, in the same order as for each group that
        // these tests load.
        inRead->SetPreviewFormatIdentifier(kFormat);
        inRead->PostProcess(context);
        // The exchange empties the list in the shared load support, so the next call does not wait
        // for the same media again.
        for (const auto& media : std::exchange(mLoadSupport->status->missingMedia, {})) AwaitRelink(media);
        return inRead;
    }

    const TemporaryFolder mFolder;
    const TestNodeRef mRoot = ORX::NewInstance<NamedRoot>();
    const VideoPreviewCacheRef mCache = VideoPreviewCache::Get();
    // Put in this order, the clips leave a gap at 8..10 and nothing after 12. Many expected
    // strings below depend on these times.
    const ClipTrackItemRef mA = Put('A', 0, 4), mB = Put('B', 4, 8), mC = Put('C', 10, 12);
    int mRendered = 0;
};

TEST_F(VideoPreviewTests, PreviewPlaysWhileTheSameIsToBeSeen)
{
    EXPECT_EQ(Previews(mGroup), "");
    Render(0, 4), Render(4, 8), Render(10, 12);
    EXPECT_EQ(Previews(mGroup), "123");
    // The range is exactly the gap. Previews 2 and 3 merely touch its ends at 8 and 10, and that
    // is enough to be found.
    EXPECT_EQ(Previews(mGroup, 8, 10), "23");
    EXPECT_EQ(Previews(mGroup, 8.5, 9), "");
    std::vector<Guid> ids;
    // An empty range on the cut touches both what ends at 4 and what begins there, hence two IDs.
    mGroup->GetPreviewIDsInRange(At(4), At(4), ids);
    EXPECT_EQ(ids.size(), 2u);

    // Muting changes what 4..8 shows, so preview 2 no longer applies. The undo brings the old
    // picture back, and the same preview fits again without a new render.
    Do(mB->CreateSetMutedAction(true));
    EXPECT_EQ(Previews(mGroup), "13");
    mDocument->Undo();
    EXPECT_EQ(Previews(mGroup), "123");
    mSequence->SetPreviewFormatIdentifier(kOther);
    EXPECT_EQ(Previews(mGroup), "");
}

TEST_F(VideoPreviewTests, PreviewIsFiledAsItsSegmentAsks)
{
    const TestCutlistRef base(mGroup->GetRenderableCutlist(true));
    // The flags are set on the list object that the group already holds, so they are in place when
    // the preview is filed.
    base->flags = MF::kSegmentFlag_PreviewBySourceTime | MF::kSegmentFlag_PreviewFromZero;
    Render(5, 11);
    const auto filedUnder = [&](const Guid& inID) {
        std::vector<std::string> ranges;
        for (const MF::PreviewRecord& record : factory->lastPreviews[inID])
            ranges.push_back(Text(record.start, record.end));
        return ranges;
    };
    const MF::IRenderableCutlistRef all = mGroup->GetRenderableCutlistWithPreviews(true);
    EXPECT_THAT(filedUnder(base->GetID()), ElementsAre("5..11"));
    // Of the preview at 5..11, the part 5..8 falls into this segment. It is filed at that time and
    // once more from zero, as 0..3, because it is three seconds long.
    EXPECT_THAT(filedUnder(base->segments[1].id), ElementsAre("0..3", "5..8"));
    EXPECT_EQ(mGroup->GetRenderableCutlistWithPreviews(true), all);
    EXPECT_EQ(mGroup->GetRenderableCutlist(true), base);

    Render(10, 12, true);
    EXPECT_EQ(TestCutlistRef(mGroup->GetRenderableCutlistWithMatchingPreviews(true))->previews.size(), 2u);
    // If the factory fails, the group falls back on the list without previews.
    factory->result = -1;
    EXPECT_EQ(mGroup->GetRenderableCutlistWithPreviews(true), base);
}

TEST_F(VideoPreviewTests, NoSequencePlaysWhatAnotherHasDeleted)
{
    const IMediaRef first = Render(0, 4);
    Render(4, 8);
    const VideoTrackGroupRef other(mSequence->CreateCopy()->GetTrackGroup(kMediaType_Video));
    other->SetPreviewFormatIdentifier(kFormat);
    EXPECT_EQ(Previews(other), "12");
    // The cache is told, not a group, and still the copy loses the preview.
    mCache->RemovePreviewMedia(first);
    EXPECT_EQ(Previews(other), "2");
    mCache->TakeAllOffline();
    EXPECT_EQ(Previews(other) + Previews(mGroup), "");
}

TEST_F(VideoPreviewTests, PreviewsSurviveSavesAndLoadsWithoutMultiplying)
{
    Render(0, 4), Render(4, 8);
    // Stands for a save that broke off: records are prepared but no write follows. The next save
    // must still come out complete.
    PreProcessContext failedSave(u"Holidays", 1, u"/project");
    mGroup->PreProcess(failedSave);

    auto tree = Save(mGroup);
    // The records prepared for the save above went into that one write, so a second write without
    // PreProcess has none.
    EXPECT_EQ(CountRecords(*Write(mGroup)), 0u);
    for (int round = 0; round < 3; ++round) {
        EXPECT_EQ(CountRecords(*tree), 4u); // each under its segment and under the whole list
        // With the cache emptied, the previews can only come from the tree. Rounds 0 and 2 take
        // the group from Read, round 1 the one from the stream loader, and each saves what it
        // loaded for the next.
        mCache->RemovePreviewsNamed(u"Holidays");
        const VideoTrackGroupRef group = Open(ReadBothWays<VideoTrackGroup>(*tree)[round % 2]);
        EXPECT_EQ(Previews(group), "12");
        tree = Save(group);
    }
}

TEST_F(VideoPreviewTests, ACopyNamesThemWhileTheFootageIsAway)
{
    Render(0, 4), Render(4, 8);
    // Footage goes offline before the copy is made, yet both previews must be written, each under
    // two IDs, which gives four records.
    Do(IMediaContentRef(mA->GetClip()->GetContent())->GetMedia()->CreateSetOfflineAction(kMediaOffline_FileNotFound));
    const ISequenceRef copy = mSequence->CreateCopy();
    EXPECT_EQ(CountRecords(*Save(VideoTrackGroupRef(copy->GetTrackGroup(kMediaType_Video)))), 4u);
}

TEST_F(VideoPreviewTests, ClosingKeepsOnlyTheFilesThatASaveHasUsed)
{
    const IMediaRef used = Render(0, 4), outdated = Render(4, 8);
    // Makes the second preview outdated before the save, so the save uses just the first.
    Do(mB->CreateSetMutedAction(true));
    const IFileCacheRef files = GetBackend()->GetFileCache();
    const ORX::UInt32 tag = files->CreateTag();
    Save(mGroup, tag);
    files->CommitTag(u"Holidays", tag);
    // Purging comes after the commit, which has marked the files of this save as used. The other
    // file is deleted from disk.
    files->PurgeContext(u"Holidays");
    EXPECT_TRUE(ORX::PathUtils::ExistsOnDisk(used->GetFilePath()));
    EXPECT_FALSE(ORX::PathUtils::ExistsOnDisk(outdated->GetFilePath()));
}

TEST_F(VideoPreviewTests, DamagedRecordsAreDropped)
{
    Render(0, 4), Render(4, 8);
    const auto tree = Save(mGroup);
    int items = 0;
    // Points the first preview item at object 1 instead of its own media.
    ForEachValue(tree->root, [&](CompositeValue::Child& child) {
        if (child.key == Key("PreviewItem") && ++items == 1) child.value = ObjectRefValue{1};
    });
    for (const auto& record : tree->root.GetIndexedValues())
        if (record.key == Key("PreviewMediaSerializer"))
            ForEachValue(*std::get<const CompositeValue*>(record.value), [](CompositeValue::Child& child) {
                // An end at 8 seconds becomes 0, which lies before the start of the preview at
                // 4..8. That preview has to go, while file 1 still plays.
                if (child.key == Key("End") &&
                    std::get<std::string_view>(child.value) == std::to_string(At(8).GetTicks()))
                    child.value = std::string_view("0");
            });
    for (const VideoTrackGroupRef& group : ReadBothWays<VideoTrackGroup>(*tree)) {
        mCache->RemovePreviewsNamed(u"Holidays");
        EXPECT_EQ(Previews(Open(group)), "1");
    }
}

TEST_F(VideoPreviewTests, StatusIsCutAlongTheSegments)
{
    // The gap is a range of its own, and a closing range with status 1 runs to max.
    EXPECT_EQ(Status(mGroup, 0, 20), "0..4:1 4..8:1 8..10:1 10..12:1 12..max:1");
    mGroup->UpdateRenderStatus({{At(1), At(11), kRenderStatus_NeedsRender}, {At(6), At(7), 3}});
    Render(4, 8);
    // The reports give 1..11 status 4 and then 6..7 status 3. The preview turns 4 into 2 on 4..6
    // and 7..8 but leaves the 3, and all three parts get a star. The gap stays at 1 although a
    // report covered it.
    EXPECT_EQ(Status(mGroup, 2, 11.5), "2..4:4 4..6:2* 6..7:3* 7..8:2* 8..10:1 10..11:4 11..11.5:1 11.5..max:1");
    EXPECT_EQ(Status(mGroup, 4, 5), "4..5:2* 5..max:1");
    EXPECT_EQ(Status(mGroup, 8.5, 9), "8.5..max:1");
}

TEST_F(VideoPreviewTests, RandomReportsAgreeWithAStatusForEachSecond)
{
    // One clip of 28 seconds, so that the status can vary within a single segment.
    Put('D', 12, 40);
    std::mt19937 random(5);
    std::vector<ORX::UInt32> expected(28, kRenderStatus_Unknown);
    for (int round = 0; round < 300; ++round) {
        // start is at most 27 and end at most 28, so some reports are empty or run backwards. The
        // loop below then changes nothing, and neither may the group.
        const auto start = random() % 28, end = random() % 29;
        const auto status = ORX::UInt32(1 + random() % 4);
        mGroup->UpdateRenderStatus({{At(12 + start), At(12 + end), status}});
        for (auto i = start; i < end; ++i) expected[i] = status;

        std::vector<RenderStatusRange> ranges;
        mGroup->GetRenderStatus(At(12), At(40), ranges);
        // Drops the closing range up to max, which has no place in a list of seconds.
        ranges.pop_back();
        std::vector<ORX::UInt32> found;
        // Each range is spread into one entry per second, so it does not matter how the group
        // splits or joins ranges of equal status.
        for (const RenderStatusRange& range : ranges)
            found.insert(found.end(), std::size_t((range.end - range.start).ToSeconds()), range.status);
        ASSERT_EQ(found, expected);
    }
}

TEST_F(VideoPreviewTests, NothingPlaysInRealTimeWhileItsMediaIsPending)
{
    // Relinking stands still until the last line of the test, which keeps the media of the clip
    // read back pending.
    PauseMediaInfoRelinking();
    const auto pending = ORX::InterfaceRef<IMasterClip>(Read(*Write(MasterClipOf('P'))));
    PostProcessContext context(nullptr, mProject);
    IMasterClipPrivateRef(pending)->PostLoad(mLoadSupport, context);

    // In a sequence that is nested far from zero, and behind a transition.
    const SequenceRef nested = NewSequence();
    ClipTrackRef(nested->GetTrackGroup(kMediaType_Video)->GetClipTrack(0))->AddItem(Clip(pending, 1, 2));
    Put(MasterClipFactory::CreateMasterClip(nested, nullptr), 3600, 3602);
    Join(mC, Put(pending, 12, 14), 11, 13);

    // Each of these seconds is reported as real time, but 2 survives just at 10 and 3600. The
    // transition shows P from 11 on, one second before its clip starts, and inside the nested
    // sequence P begins at 1, which is 3601 here.
    for (const double start : {10, 11, 13, 3600, 3601})
        mGroup->UpdateRenderStatus({{At(start), At(start + 1), kRenderStatus_RealTime}});
    EXPECT_EQ(Status(mGroup, 10, 14), "10..11:2 11..12:1 12..13:1 13..14:1 14..max:1");
    EXPECT_EQ(Status(mGroup, 3600, 3602), "3600..3601:2 3601..3602:1 3602..max:1");
    ResumeMediaInfoRelinking();
}

// Each level plays the one below on two tracks. A search along every path would not end.
TEST_F(VideoPreviewTests, StackedSequencesAreSearchedOnceForPendingMedia)
{
    IMasterClipRef below = MasterClipOf('A');
    // Forty levels of two tracks make 2^40 paths down to A. As A is not pending, no early find can
    // cut the search short.
    for (int level = 0; level < 40; ++level) {
        const SequenceRef sequence = NewSequence();
        const VideoTrackGroupRef group(sequence->GetTrackGroup(kMediaType_Video));
        group->AppendClipTrack(TrackFactory::CreateVideoClipTrack(kFrameRate_VideoPAL));
        for (const IClipTrackRef& track : group->GetClipTracks()) ClipTrackRef(track)->AddItem(Clip(below, 0, 2));
        below = MasterClipFactory::CreateMasterClip(sequence, nullptr);
    }
    Put(below, 3600, 3602);
    mGroup->UpdateRenderStatus({{At(3600), At(3602), kRenderStatus_RealTime}});
    EXPECT_EQ(Status(mGroup, 3600, 3602), "3600..3602:2 3602..max:1");
}

TEST_F(VideoPreviewTests, ListenersHearOfReportsAndOfPreviews)
{
    struct Listener final : ORX::Listener, ORX::IWeakReferenceCapable {
        ORX_BROKERED_OBJECT(Listener, ORX::IWeakReferenceCapable)
    public:
        void OnMessage(const ORX::Message& inMessage) override
        {
            if (const auto* status = ORX::MessageAs<PreviewStatusChangedMessage>(inMessage))
                heard.push_back((status->isReported ? "report " : "previews ") + Text(status->start, status->end));
            if (const auto* refresh = ORX::MessageAs<RefreshRTStatusMessage>(inMessage))
                heard.push_back("refresh " + Text(refresh->start, refresh->end));
        }
        std::vector<std::string> heard;
    };
    const auto listener = ORX::NewInstance<Listener>();
    ORX::StationUtils::AddListener(mGroup->GetStationName(), listener.Get());
    // A report that runs backwards sends no message.
    mGroup->UpdateRenderStatus({{At(9), At(0), 4}});
    // Two reports in one call are announced together, by one message that spans 1..6.
    mGroup->UpdateRenderStatus({{At(1), At(2), 4}, {At(5), At(6), 4}});
    Render(0, 4);
    mGroup->RefreshRTStatus(At(2), At(3));
    // The messages are posted and not sent at once, so nothing has been heard before this call.
    ORX::Messaging::DeliverPosted();
    EXPECT_THAT(listener->heard, ElementsAre("report 1..6", "previews min..max", "refresh 2..3"));
}

TEST_F(VideoPreviewTests, ThreadsReportAndAskWhileOneEditsAndOneLoads)
{
    Render(0, 4);
    // Saved before the threads start, so the loader reads a tree that nobody changes meanwhile.
    const auto tree = Save(mGroup);
    // A hundred steps of 0.02 seconds cover two seconds. Starting at 4 and at 6, the two threads
    // together fill 4..8, which the last check expects as one range.
    const auto report = [&](double inFrom) {
        for (int i = 0; i < 100; ++i) {
            mGroup->UpdateRenderStatus({{At(inFrom + i * 0.02), At(inFrom + i * 0.02 + 0.02), kRenderStatus_RealTime}});
            Status(mGroup, 0, 12);
        }
    };
    {
        // The threads are joined at the end of this block, so the status is checked after all
        // reports have arrived.
        const std::jthread first(report, 4), second(report, 6), loader([&] {
            for (int i = 0; i < 10; ++i) {
                Open(VideoTrackGroupRef(Read(*tree)));
                mCache->RemovePreviewsNamed(u"Holidays");
            }
        });
        // The edits lie behind the reported range and are undone one by one, so B stays where it
        // is.
        for (int i = 0; i < 50; ++i) {
            Do(mTrack->CreateInsertAction(At(11), At(12)));
            mDocument->Undo();
        }
    }
    EXPECT_EQ(Status(mGroup, 4, 8), "4..8:2 8..max:1");
}

} // namespace
} // namespace BE::Test
