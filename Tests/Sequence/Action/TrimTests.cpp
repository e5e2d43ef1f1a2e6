#include "Sequence/SceneTest.h"
#include "Sequence/TrackTest.h"

namespace BE::Test {
namespace {

// The clips are called A, B, C. One for two tracks is a linked pair.
struct Piece {
    const char* tracks;
    double start, end;
    double before = 5, after = 5; // spare media
};
// On v0. It has a clip on each side of the cut that it reaches into.
struct Dissolve {
    double start, cut, end;
};
struct Layout {
    std::vector<Piece> clips;
    std::vector<Dissolve> transitions = {};
};

struct Tool {
    enum { kTrim, kRoll, kSlide, kSlip } kind;
    SequenceTrimType side = kHead;
    TrimOptions options = {};
};
Tool Trim(SequenceTrimType inSide, TrimOptions inOptions = {}) { return {Tool::kTrim, inSide, inOptions}; }
Tool Roll(SequenceTrimType inSide, TrimOptions inOptions = {}) { return {Tool::kRoll, inSide, inOptions}; }
Tool Ripple(SequenceTrimType inSide, TrimOptions inOptions = {})
{
    inOptions.ripple = true;
    return Trim(inSide, inOptions);
}
constexpr Tool kSlide{Tool::kSlide}, kSlip{Tool::kSlip};

// The tool is asked, and then used with its answer.
struct Drag {
    const char* name;
    Layout layout;
    const char* selection;
    Tool tool;
    double request;
    const char *answer = "", *picture = "";
};

constexpr double kMirror = 20;

Drag Mirrored(Drag inDrag)
{
    for (Piece& clip : inDrag.layout.clips)
        clip = {clip.tracks, kMirror - clip.end, kMirror - clip.start, clip.after, clip.before};
    for (Dissolve& each : inDrag.layout.transitions)
        each = {kMirror - each.end, kMirror - each.cut, kMirror - each.start};
    inDrag.tool.side = inDrag.tool.side == kHead ? kTail : kHead;
    inDrag.request = -inDrag.request;
    return inDrag;
}

Scene& Lay(Scene& s, const Layout& inLayout)
{
    const SequenceRef sequence = MakeEmptyTimeline(2);
    for (const Piece& piece : inLayout.clips) {
        const std::string_view tracks = piece.tracks;
        const Clips clip{.duration = piece.end - piece.start,
                         .inPoint = piece.before,
                         .tailHandle = piece.after,
                         .hasVideo = tracks.starts_with('v'),
                         .hasAudio = tracks.find('a') != tracks.npos};
        LayClips(sequence, s.GetStage().MakeFixture(clip), piece.start, ReadTrackNames(tracks).front().index);
    }
    const ClipTrackRef track(sequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(0));
    for (const auto& [start, cut, end] : inLayout.transitions) {
        const TransitionTrackItemRef transition(
            TrackItemFactory::CreateDummyTransitionTrackItem(kMediaType_Video, At(end - start), 0));
        transition->SetAlignment(At(cut - start));
        SequenceTestUtils::Execute(
            sequence->CreateAddTransitionAction(transition, start < cut ? track->FindClipEndingAt(At(cut)) : nullptr,
                                                cut < end ? track->FindClipAt(At(cut)) : nullptr));
    }
    return s.GetStage().Begin(sequence);
}

TickTime Ask(const Stage& inStage, const Tool& inTool, TickTime inOffset, ITrackItemGroupRef* outFeedback,
             const kelcore::utility::Guid& inMediaType = kMediaType_Video)
{
    const ISequenceEditorRef editor = inStage.GetEditor();
    const ITrackItemSelectionRef selection = inStage.GetSelection();
    switch (inTool.kind) {
    case Tool::kTrim:
        return editor->QueryTrim(selection, inTool.side, inOffset, inTool.options, inMediaType, outFeedback);
    case Tool::kRoll:
        return editor->QueryRoll(selection, inTool.side, inOffset, inTool.options.limitByTransitions, inMediaType,
                                 outFeedback);
    case Tool::kSlide: return editor->QuerySlide(selection, inOffset, inMediaType, outFeedback);
    default: return editor->QuerySlip(selection, inOffset, inMediaType, outFeedback);
    }
}

Edit Use(Scene& s, const Tool& inTool, double inOffset)
{
    switch (inTool.kind) {
    case Tool::kTrim: return s.Trim(inTool.side, inOffset, inTool.options);
    case Tool::kRoll: return s.Roll(inTool.side, inOffset);
    case Tool::kSlide: return s.Slide(inOffset);
    default: return s.Slip(inOffset);
    }
}

// Start, end, and the media or the part of a transition that comes before the cut; as seen in the mirror if asked.
using Extents = std::multiset<std::array<double, 3>>;
Extents ExtentsOf(const Stage& inStage, bool inMirrored)
{
    Extents extents;
    for (const ITrackItemRef& item : inStage.Capture().items) {
        TickTime start = item->GetStart(), end = item->GetEnd(), before;
        if (const ClipTrackItemRef clipItem{item}) {
            const IClipRef clip = clipItem->GetClip();
            before =
                inMirrored ? clip->GetNativeSourceDuration() - clip->GetNativeOutPoint() : clip->GetNativeInPoint();
        } else {
            const TickTime alignment = TransitionTrackItemRef(item)->GetAlignment();
            before = inMirrored ? item->GetDuration() - alignment : alignment;
        }
        if (inMirrored) start = At(kMirror) - std::exchange(end, At(kMirror) - start);
        extents.insert({start.ToSeconds(), end.ToSeconds(), before.ToSeconds()});
    }
    return extents;
}

void ExpectClipsAsShown(const ITrackItemGroupRef& inFeedback)
{
    ITrackItemGroup::Items copies;
    inFeedback->GetItemsOfType(kTrackItemType_Clip, copies);
    EXPECT_FALSE(copies.empty());
    for (const ITrackItemRef& copy : copies) {
        const ITrackItemRef clip = IFeedbackTrackItemRef(copy)->GetSourceItem();
        EXPECT_EQ(Text(copy->GetStart(), copy->GetEnd()), Text(clip->GetStart(), clip->GetEnd()));
    }
}

struct Trims : SceneTest {
    static void OnNewScene(const char* inName, const std::function<void(Scene&)>& inBody)
    {
        SCOPED_TRACE(inName);
        try {
            Scene scene;
            inBody(scene);
            scene.GetStage().Replay();
        } catch (const ORX::TestFailure& failure) {
            ADD_FAILURE() << failure.condition;
        }
    }

    static Edit Play(Scene& s, const Drag& inDrag, TickTime inAnswer)
    {
        Lay(s, inDrag.layout).Select(inDrag.selection);
        ITrackItemGroupRef feedback;
        const Painter& painter = s.GetStage().GetPainter();
        const TickTime answer = Ask(s.GetStage(), inDrag.tool, At(inDrag.request), &feedback);
        EXPECT_EQ(painter.Print(answer), painter.Print(inAnswer));
        const Edit edit = Use(s, inDrag.tool, answer.ToSeconds());
        if (!inDrag.tool.options.ripple) ExpectClipsAsShown(feedback);
        return edit;
    }

    // Only a ripple knows which way time runs.
    static void Check(const std::vector<Drag>& inDrags)
    {
        for (const Drag& drag : inDrags) {
            const TickTime answer = Painter().ReadTime(drag.answer);
            Extents expected;
            OnNewScene(drag.name, [&](Scene& s) {
                Play(s, drag, answer).Gives(drag.picture);
                expected = ExtentsOf(s.GetStage(), true);
            });
            if (drag.tool.options.ripple) continue;
            OnNewScene(drag.name, [&](Scene& s) {
                SCOPED_TRACE("in the mirror");
                Play(s, Mirrored(drag), -answer).Succeeds();
                EXPECT_EQ(ExtentsOf(s.GetStage(), false), expected);
            });
        }
    }
};

// clang-format off
const Layout kJoined{{{"v0", 1, 3}, {"v0", 3, 6}}, {{2.5, 3, 3.5}}};
const Layout kJoinedWithLittleMedia{{{"v0", 1, 3, 5, 1}, {"v0", 3, 6}}, {{2.5, 3, 3.5}}};
const Layout kJoinedAndFading{{{"v0", 1, 3}, {"v0", 3, 6}}, {{2.5, 3, 3.5}, {5, 6, 6}}};
const Layout kThreeJoined{{{"v0", 1, 3}, {"v0", 3, 5}, {"v0", 5, 7}}, {{2.5, 3, 3.5}, {4.5, 5, 5.5}}};
const Layout kFading{{{"v0", 1, 4}}, {{1, 1, 2}, {3, 4, 4}}};
const Layout kSoundAroundLooseVideo{{{"v0", 3.01, 5.01}, {"a0", 2.01, 6}}};
const Layout kCutBetweenFrames{{{"a0", 1, 2.01}, {"a0", 2.01, 3.01}}};

TEST_F(Trims, PlainOnesStopAtMediaAndNeighboursAndLandOnFrames)
{
    Check({
        {"a neighbour that touches", {{{"va0", 1, 2}, {"va0", 2, 3}}}, "B", Trim(kHead), -0.5, "0"},
        {"the tightest track", {{{"v0", 3, 4, 2}, {"a0", 3, 4, 0.5}, {"a1", 3, 4, 1}}}, "A B C", Trim(kHead), -3,
         "-0.5", "v0: 2.5 A@1.5 4; a0: 2.5 B@0 4; a1: 2.5 C@0.5 4"},
        {"the edge lands on a frame", {{{"a0", 2.01, 3}}}, "A", Trim(kHead), 0.5, "0.49", "a0: 2.5 A@5.49 3"},
        {"sound beside video moves by frames", {{{"v0", 3, 5}, {"a0", 2.01, 5}}}, "A B", Trim(kHead), 0.51,
         "0.5", "v0: 3.5 A@5.5 5; a0: 2.51 B@5.5 5"},
        {"also where the video lies between them", kSoundAroundLooseVideo, "A B", Trim(kHead), 0.51,
         "0.5", "v0: 3.51 A@5.5 5.01; a0: 2.51 B@5.5 6"},
        {"the nearest frame is taken", {{{"a0", 1, 2.01}, {"a0", 3, 4}}}, "B", Trim(kHead), -2,
         "-1+1f", "a0: 1 A 2.01 - 2+1f B@4+1f 4"},
        {"the nearest frame lies the other way", kCutBetweenFrames, "B", Trim(kHead), 0.003, "0"},
        {"less than a frame long", {{{"a0", 1, 2}, {"a0", 2, 2.02}}}, "B", Trim(kHead), 0.5, "0"},
        {"a transition to the neighbour goes", kJoinedAndFading, "B", Trim(kHead), 0.5, "0.5", "v0: 1 A 3 - 3.5 B@5.5 5<6"},
        {"a fade pushes the other", kFading, "A", Trim(kHead), 1.5, "1.5", "v0: 2.5>3.5 A@6.5 3.5<4"},
        {"and pushes it out", kFading, "A", Trim(kHead), 2.5, "2.5", "v0: 3.5>4 A@7.5 4"},
        {"a stretch needs room but no media", {{{"v0", 1, 2}, {"v0", 3, 4, 0.5, 0}}}, "B",
         Trim(kHead, {.stretch = true, .ignoreMedia = true}), -3, "-1", "v0: 1 A 2 B@1 4"},
    });
}

TEST_F(Trims, RollsTakeTheTransitionAlong)
{
    constexpr TrimOptions kCovered{.limitByTransitions = true};
    Check({
        {"as far as the clip's media", kJoinedWithLittleMedia, "A", Roll(kTail), 2, "1", "v0: 1 A 3.5<4>4.5 B@6 6"},
        {"or the transition's", kJoinedWithLittleMedia, "A", Roll(kTail, kCovered), 2, "0.5", "v0: 1 A 3<3.5>4 B@5.5 6"},
        {"also of the neighbour", kJoinedWithLittleMedia, "B", Roll(kHead, kCovered), 2, "0.5", "v0: 1 A 3<3.5>4 B@5.5 6"},
        {"unless it lacks some already", {{{"v0", 1, 3, 5, 0.2}, {"v0", 3, 6}}, {{2.5, 3, 3.5}}}, "A",
         Roll(kTail, kCovered), 2, "0.2", "v0: 1 A 2.7<3.2>3.7 B@5.2 6"},
        {"past a fade", kJoinedAndFading, "A", Roll(kTail), 2.9, "2.9", "v0: 1 A 5.4<5.9>6 B@7.9 6"},
        {"the nearest frame lies the other way", kCutBetweenFrames, "B", Roll(kHead), 0.003, "0"},
        {"sound around video by frames", kSoundAroundLooseVideo, "A B", Roll(kHead), 0.51,
         "0.5", "v0: 3.51 A@5.5 5.01; a0: 2.51 B@5.5 6"},
    });
}

TEST_F(Trims, SlidesFindAllNeighboursBeforeAnythingMoves)
{
    Check({
        {"one run closes the gap to the next", {{{"v0", 1, 2}, {"v0", 2.5, 3.5}}}, "A B", kSlide, 1,
         "0.5", "v0: 1.5 A 2.5 - 3 B 4"},
        {"the transition behind keeps its media",
         {{{"v0", 1, 3, 5, 1}, {"v0", 3, 5}, {"v0", 5, 8}}, {{2.5, 3, 3.5}, {4.5, 5, 5.5}}}, "B", kSlide, 2,
         "0.5", "v0: 1 A 3<3.5>4 B 5<5.5>6 C@5.5 8"},
        {"fades pass the places of each other", kFading, "A", kSlide, 6, "6", "v0: 7>8 A 9<10"},
        {"past a fade of the neighbour", kJoinedAndFading, "A", kSlide, 2.9, "2.9", "v0: 3.9 A 5.4<5.9>6 B@7.9 6"},
        {"onto a frame", {{{"a0", 2.01, 3.01}}}, "A", kSlide, 0.5, "0.49", "a0: 2.5 A 3.5"},
        {"sound around video by frames", kSoundAroundLooseVideo, "A B", kSlide, 0.51, "0.5", "v0: 3.51 A 5.51; a0: 2.51 B 6.5"},
        {"the nearest frame lies the other way", kCutBetweenFrames, "B", kSlide, 0.003, "0"},
    });
}

TEST_F(Trims, SlipsFitTransitionsWhenTheWholeRunHasChanged)
{
    Check({
        {"past a fade", kJoinedAndFading, "A B", kSlip, 2.9, "2.9", "v0: 1 A@2.1 5.4<5.9>6 B 6"},
        {"an outer transition keeps its media", kJoinedWithLittleMedia, "A", kSlip, -1, "-0.5", "v0: 1 A@5.5 2.5<3>3.5 B 6"},
        {"one clip by more than its length", {{{"v0", 2, 3}}}, "A", kSlip, 4, "4", "v0: 2 A@1 3"},
        {"by whole frames, rounded down", {{{"v0", 2, 3}}}, "A", kSlip, 0.06, "1f", "v0: 2 A@5-1f 3"},
    });
}

TEST_F(Trims, RipplesMoveWhatFollows)
{
    const Layout blocked{{{"v0", 1, 3}, {"v0", 3, 5}, {"v0", 5, 7}, {"v1", 1, 3.7}, {"v1", 4, 6}}, kThreeJoined.transitions};
    Check({
        {"a head shrinks", kThreeJoined, "B", Ripple(kHead), 0.5, "0.5", "v0: 1 A 2.5<3>3.5 B@5.5 4<4.5>5 C 6.5"},
        {"a head grows", kThreeJoined, "B", Ripple(kHead), -1, "-1", "v0: 1 A 2.5<3>3.5 B@4 5.5<6>6.5 C 8"},
        {"a tail shrinks", kThreeJoined, "B", Ripple(kTail), -1, "-1", "v0: 1 A 2.5<3>3.5 B 3.5<4>4.5 C 6"},
        {"the last clip stays", kFading, "A", Ripple(kHead), -7, "-5", "v0: 1>2 A@0 8<9"},
        {"a head does not stretch", {{{"v0", 1, 3}}}, "A", Ripple(kHead, {.stretch = true}), -1, "-1", "v0: 1 A@4 4"},
        {"a tail does", {{{"v0", 1, 3, 1, 0}, {"v0", 3, 5}}}, "A", Ripple(kTail, {.stretch = true, .ignoreMedia = true}), 2,
         "2", "v0: 1 A@2 5 B 7"},
        {"a transition keeps its media", kJoinedWithLittleMedia, "A", Ripple(kTail, {.limitByTransitions = true}), 2,
         "0.5", "v0: 1 A 3<3.5>4 B 6.5"},
        {"or does not", kJoinedWithLittleMedia, "A", Ripple(kTail), 2, "1", "v0: 1 A 3.5<4>4.5 B 7"},
        {"a head moves by whole frames", {{{"a0", 2.01, 3}}}, "A", Ripple(kHead), 0.51, "0.5", "a0: 2.01 A@5.5 2.5"},
        {"so does all that follows video", {{{"a0", 1, 2.01}, {"a0", 2.01, 3}, {"v1", 9, 10}}}, "A", Ripple(kTail), 0.5,
         "0.49", "a0: 1 A 2.5 - 2.51 B 3.5; v1: 9.5 C 10.5"},
        {"a clip that spans the place stays", blocked, "A", Ripple(kTail), 1,
         "1", "v0: 1 A 3.5<4>4.5 B 5.5<6>6.5 C 8; v1: 1 D 3.7 - 5 E 7"},
        {"another track has less room", blocked, "A", Ripple(kTail), -1,
         "-1", "v0: 1 A 2 - 2.7 B 4.2<4.7>5.2 C 6.7; v1: 1 D 3.7 E 5.7"},
        {"but the next clip is carried", blocked, "A", Ripple(kTail, {.carryNextItem = true}), -1,
         "-1", "v0: 1 A 1.5<2>2.5 B 4 - 4.7 C 6.7; v1: 1 D 3.7 E 5.7"},
        {"forward, too", kThreeJoined, "A", Ripple(kTail, {.carryNextItem = true}), 3,
         "3", "v0: 1 A 5.5<6>6.5 B 7.5<8>8.5 C 10"},
        {"with nothing to carry a late clip stays", {{{"v0", 1, 2}, {"a0", 3, 4}, {"a0", 5, 6}}}, "A B",
         Ripple(kTail, {.carryNextItem = true}), 1, "1", "v0: 1 A 3; a0: 3 B 5 - 6 C 7"},
        {"without a ripple nothing is carried", kJoined, "A", Ripple(kTail, {.carryNextItem = true, .noRipple = true}), -1,
         "-1", "v0: 1 A 2 - 3 B 6"},
        {"a gap is enough", {{{"v0", 1, 2}, {"v0", 4, 5}}}, "A", Ripple(kTail, {.fillGapsFirst = true}), 1,
         "1", "v0: 1 A 3 - 4 B 5"},
        {"the smallest gap before heads", {{{"v0", 5, 9}, {"a0", 3, 5.5}, {"a0", 6, 9}}}, "A C",
         Ripple(kHead, {.fillGapsFirst = true}), -2, "-2", "v0: 4.5 A@3 10.5; a0: 3 B 5.5 C@3 10.5"},
        {"and behind tails", {{{"v0", 1, 4}, {"a0", 1, 5}, {"a0", 5.5, 7}}}, "A B",
         Ripple(kTail, {.fillGapsFirst = true}), 2, "2", "v0: 1 A 6; a0: 1 B 7 C 8.5"},
    });
}

TEST_F(Trims, AnOffsetThatNoQueryAllowsIsRefused)
{
    const Layout spaced{{{"va0", 1, 2}, {"va0", 3, 4}, {"va0", 5, 6}}, {{3, 3, 3.5}}};
    const Drag drags[] = {
        {"a trim into a neighbour", spaced, "B", Trim(kHead), -1.5},
        {"a trim to nothing", spaced, "B", Trim(kHead), 1},
        {"a stretch to nothing", spaced, "B", Trim(kHead, {.stretch = true}), 1},
        {"a ripple to nothing", kThreeJoined, "B", Ripple(kHead), 2},
        {"a roll across a gap", spaced, "B", Roll(kTail), 1.5},
        {"a roll through the neighbour", kThreeJoined, "A", Roll(kTail), 2},
        {"a slide into a clip", spaced, "B", kSlide, 1.5},
        {"a slide over a clip", spaced, "B", kSlide, 3},
        {"a slip through the last clip", kThreeJoined, "A B", kSlip, 2.5},
    };
    for (const Drag& drag : drags)
        for (const Drag& each : {drag, Mirrored(drag)})
            OnNewScene(each.name, [&](Scene& s) {
                Use(Lay(s, each.layout).Select(each.selection), each.tool, each.request).IsRefused();
            });
    Run([&] { Lay(s, kJoined).Select("A").Trim(kTail, 1, {.ripple = true, .noRipple = true}).IsRefused(); });
}
// clang-format on

TEST_F(Trims, ARippleTakesItsOwnTrackWithoutSyncLockAndLeavesLockedOnes)
{
    Run([&] {
        Lay(s, {{{"va0", 1, 2}, {"va0", 2, 3}, {"va1", 4, 5}}}).ClearSyncLock("v0 v1").Lock("a0").Select("A");
        s.Trim(kTail, 1, {.ripple = true}).Gives("v0: 1 A 3 B 4; a1: 5 C 6");
    });
}

// As when another window of the host has locked it. What follows stays then.
TEST_F(Trims, OnATrackThatWasLockedSinceNoClipIsCarriedOntoTheNext)
{
    Run([&] {
        Lay(s, kThreeJoined).Select("A");
        const IActionRef trim = stage.GetEditor()->CreateTrimAction(stage.GetSelection(), kTail, At(1),
                                                                    {.ripple = true, .carryNextItem = true});
        s.Lock("v0");
        stage.Perform("Trim", [&] { return trim; }).IsRefused();
    });
}

TEST_F(Trims, ARippleOfAHeadTakesTheSoundThatLeadsTheNextShot)
{
    Run([&] {
        Lay(s, {{{"v0", 4, 5}, {"v0", 5, 8}, {"a1", 2, 8}}});
        sequence = SequenceRef(stage.GetSequence());
        LinkItems("B C").Select("A").Trim(kHead, 0.5, {.ripple = true}).Gives("v0: 4 A@5.5 4.5 B 7.5; a1: 1.5 C 7.5");
    });
}

TEST_F(Trims, ARippleTakesAPictureThatLeadsALaterSoundOfItsTrack)
{
    Run([&] {
        Lay(s, {{{"v0", 4, 5}, {"v1", 4.5, 10}, {"a1", 6, 7}, {"a1", 7, 10}}});
        sequence = SequenceRef(stage.GetSequence());
        LinkItems("B D")
            .Select("A")
            .Trim(kTail, -0.5, {.ripple = true})
            .Gives("v0: 4 A 4.5; v1: 4 B 9.5; a1: 5.5 C 6.5 D 9.5");
    });
}

TEST_F(Trims, FlagsInARowMeanWhatTheOptionsDo)
{
    Run([&] {
        const auto ask = [&](bool inRipple, bool inLimitByTransitions, bool inIgnoreMedia) {
            return stage.GetEditor()->QueryTrim(stage.GetSelection(), kTail, At(2), inRipple, false, false,
                                                inLimitByTransitions, false, inIgnoreMedia, kMediaType_Video, nullptr);
        };
        const auto trim = [&](double inOffset, bool inFillGapsFirst, bool inCarryNextItem, bool inNoRipple,
                              bool inStretch) {
            return Do(stage.GetEditor()->CreateTrimAction(stage.GetSelection(), kTail, At(inOffset), true,
                                                          inFillGapsFirst, inCarryNextItem, inNoRipple, inStretch,
                                                          kMediaType_Video));
        };
        Lay(s, {{{"v0", 1, 3, 5, 1}, {"v0", 3, 6}, {"v0", 8, 9}, {"v1", 1, 4}, {"v1", 4, 5}}, {{2.5, 3, 3.5}}})
            .Select("A");
        EXPECT_EQ(ask(false, false, false), At(0));
        EXPECT_EQ(ask(true, true, false), At(0.5));
        EXPECT_EQ(ask(true, false, true), At(2));

        trim(-1, false, true, false, false).Gives("v0: 1 A 1.5<2>2.5 B 5 - 8 C 9").Undo();
        trim(-1, false, false, true, true).Gives("v0: 1 A@2.5 2 - 3 B 6 - 8 C 9").Undo();
        s.Deselect().Select("B");
        trim(1, true, false, false, false).Gives("v0: 1 A 2.5<3>3.5 B 7 - 8 C 9");
    });
}

TEST_F(Trims, WithNothingToEditTheAnswerIsZero)
{
    Run([&] {
        Lay(s, kJoined).Select("A").Lock("v0");
        for (const Tool& tool : {Trim(kTail), Ripple(kTail), Roll(kTail), kSlide, kSlip}) {
            ITrackItemGroupRef feedback;
            EXPECT_EQ(Ask(stage, tool, At(-0.5), nullptr), TickTime());
            EXPECT_EQ(Ask(stage, tool, At(-0.5), &feedback), TickTime());
            EXPECT_TRUE(tool.kind == Tool::kTrim ? !feedback : feedback && feedback->GetItemCount() == 0);
            Use(s, tool, -0.5).Gives("");
        }
        s.SlideTransition("A.tail", 0.2).Gives("");
    });
}

TEST_F(Trims, OnlySoundByItselfFollowsTheGridOfTheCaller)
{
    const TickTime sample(1, kelmediatypes::kFrameRate_Audio48000), request = At(0.01) + sample / 4;
    for (const Tool& tool : {Trim(kHead), Roll(kHead), kSlide, kSlip})
        OnNewScene("", [&](Scene& s) {
            Lay(s, {{{"va0", 1, 2}}}).Select("a: A");
            EXPECT_EQ(Ask(s.GetStage(), tool, request, nullptr, kMediaType_Any), request);
            EXPECT_EQ(Ask(s.GetStage(), tool, request, nullptr, kMediaType_Audio), At(0.01));
            s.Select("v: A");
            EXPECT_EQ(Ask(s.GetStage(), tool, request, nullptr, kMediaType_Any), TickTime());
        });
}

TEST_F(Trims, FeedbackSketchesTheTransitionsThatMove)
{
    Run([&] {
        Lay(s, kThreeJoined).Select("B");
        s.QueryRoll(kHead, 0.5).Gives("0.5", "v0: 1 # 3<3.5>4 # 5");
        s.QuerySlide(0.5).Gives("0.5", "v0: 1 # 3<3.5>4 # 5<5.5>6 # 7");
        s.Select("C").QuerySlip(-0.5).Gives("-0.5", "v0: 3 #@5.5 4<4.5>5 #@5 7");
    });
    // Kept within its clip, the copy of A's fade would start where that of B's does.
    OnNewScene("copies meet", [](Scene& s) {
        Lay(s, {{{"v0", 3, 4}, {"v0", 4, 7}}, {{3.5, 4, 4}, {4, 4, 6}}}).Select("A");
        s.QuerySlide(-1).Gives("-1", "v0: 2 # 3>5 # 7");
    });
}

TEST_F(Trims, ATransitionThatGoesLeavesTheSelection)
{
    Run([&] { Lay(s, kJoined).Select("A A.tail").Trim(kTail, -1).Gives("v0: 1 A 2 - 3 B 6").Selected("v0: 1 A 2"); });
}

TEST_F(Trims, ATransitionKeepsItsCutAndStaysWithinItsClips)
{
    Run([&] {
        Lay(s, kJoinedAndFading);
        s.TrimTransition("A.tail", kHead, -0.2).Gives("v0: 1 A 2.3<3>3.5 B 5<6");
        s.TrimTransition("A.tail", kTail, 1).Gives("v0: 1 A 2.3<3>4.5 B 5<6");
        s.SlideTransition("A.tail", 0.5).Gives("v0: 1 A 2.8<3>5 B 5<6");
        s.TrimTransition("B.tail", kHead, 0.5).Gives("v0: 1 A 2.8<3>5 B 5.5<6");

        for (const double offset : {0.3, -1.9}) s.TrimTransition("A.tail", kHead, offset).IsRefused();
        for (const double offset : {0.6, -2.1}) s.TrimTransition("A.tail", kTail, offset).IsRefused();
        s.TrimTransition("B.tail", kHead, 0.5).IsRefused();
        s.TrimTransition("B.tail", kTail, -0.1).IsRefused();
        s.SlideTransition("B.tail", 0.1).IsRefused();
    });
}

// The edits of one video track in a document, where messages are delivered.
struct TrimsInADocument : TrackTest {
    static ITrackItemSelectionRef Selecting(const ITrackItemRef& inItem)
    {
        const ITrackItemSelectionRef selection = ORX::NewInstance<TrackItemSelection>();
        selection->AddItem(inItem);
        return selection;
    }

    const ISequenceEditorRef mEditor{mSequence};
};

TEST_F(TrimsInADocument, AnnounceThePlacesThatClipsLeaveAndTake)
{
    const ITrackItemSelectionRef clip = Selecting(Put('A', 4, 6, 10));
    Put('B', 8, 9);
    const auto heard = Overhear<TrackChangedMessage>(mTrack);
    const std::pair<IActionRef, std::string> edits[] = {
        {mEditor->CreateTrimAction(clip, kHead, At(1), {}), "4..6"},
        {mEditor->CreateTrimAction(clip, kHead, At(-1), {}), "3..6"},
        {mEditor->CreateTrimAction(clip, kTail, At(-1), {.ripple = true, .noRipple = true}), "4..8"},
        {mEditor->CreateTrimAction(clip, kHead, At(1), {.ripple = true}), "4..max"},
        {mEditor->CreateRollAction(clip, kTail, At(-1)), "4..8"},
        {mEditor->CreateSlideAction(clip, At(-3)), "1..6"},
        {mEditor->CreateSlipAction(clip, At(1)), "4..6"},
    };
    for (const auto& [edit, range] : edits) {
        Do(edit);
        EXPECT_THAT(std::exchange(*heard, {}), testing::ElementsAre(range));
        mDocument->Undo();
        EXPECT_THAT(std::exchange(*heard, {}), testing::ElementsAre(range));
    }
}

// From some hours on a double no longer holds every tick.
TEST_F(TrimsInADocument, AStretchNeverEndsTheMediaBeforeTheClip)
{
    const ClipTrackItemRef item = Put('A', 0, 97);
    for (int frames = 1; frames < 200; ++frames) {
        Do(mEditor->CreateTrimAction(Selecting(item), kTail, TickTime(frames * 9973, kFrameRate_VideoPAL),
                                     {.stretch = true}));
        const IClipRef clip = item->GetClip();
        EXPECT_GE(clip->GetOutPoint(), item->GetDuration());
        EXPECT_LT(clip->GetOutPoint(), item->GetDuration() + At(1e-6));
        mDocument->Undo();
    }
}

TEST_F(TrimsInADocument, AStretchedSliverStillHasItsPointsWithinTime)
{
    const ClipTrackItemRef item = Put('A', 0, 10, 20);
    Do(ClipTrackItem::CreateTrimEndAction(item, TickTime::TicksToTime(7)));
    Do(mEditor->CreateTrimAction(Selecting(item), kTail, At(4), {.stretch = true}));
    const IClipRef clip = item->GetClip();
    EXPECT_LT(clip->GetSourceDuration(), kTime_Max);
    EXPECT_NEAR(clip->GetDuration().ToSeconds(), 4.0, 0.001);
}

TEST_F(TrimsInADocument, ABackwardClipDoesNotGrowIntoMediaThatIsNotThere)
{
    const ClipTrackItemRef item = Put('A', 50, 60, 70);
    Do(item->GetClip()->CreateSetPlayBackwardsAction(true));
    const auto ask = [&] { return mEditor->QueryTrim(Selecting(item), kHead, At(-40), {}, kMediaType_Video, nullptr); };
    EXPECT_EQ(ask(), At(-20));

    const TestMediaInfoRef info = InfoOf(IMediaContentRef(item->GetClip()->GetContent())->GetMedia());
    for (const auto& [present, answer] : {std::pair(85.0, -5.0), std::pair(75.0, 0.0)}) {
        info->file.duration = At(present);
        ++info->file.modificationState[0];
        info->Announce(Deprecated::MediaInfoChangedMessage());
        EXPECT_EQ(ask(), At(answer));
    }
}

TEST_F(TrimsInADocument, SlipAndTrimStopsAtTheNeighbourButNotAtTheEndOfTheMedia)
{
    const ClipTrackItemRef item = Put('A', 0, 2, 98);
    Put('B', 5, 6);
    const auto describe = [&] {
        return Text(item->GetEnd()) + " " + Text(item->GetClip()->GetInPoint(), item->GetClip()->GetOutPoint());
    };
    for (const auto& [shift, tail, result] : {std::tuple(-8.0, 0.0, "2 90..92"), std::tuple(-8.0, 9.0, "5 90..95"),
                                              std::tuple(0.0, -1.0, "1 98..99"), std::tuple(-200.0, 0.0, "2 0..2")}) {
        Do(mEditor->CreateSlipAndTrimItemAction(item, At(shift), At(tail)));
        EXPECT_EQ(describe(), result);
        mDocument->Undo();
        EXPECT_EQ(describe(), "2 98..100");
    }
}

TEST_F(TrimsInADocument, ASideIsAHeadOrATail)
{
    const ITrackItemSelectionRef clip = Selecting(Put('A', 4, 6));
    const auto neither = SequenceTrimType(2);
    EXPECT_THROW(mEditor->CreateTrimAction(clip, neither, At(1), {}), ContractViolation);
    EXPECT_THROW(mEditor->QueryRoll(clip, neither, At(1), false, kMediaType_Any, nullptr), ContractViolation);
    EXPECT_THROW(mEditor->CreateSlipAction(nullptr, At(1)), ContractViolation);
}

} // namespace
} // namespace BE::Test
