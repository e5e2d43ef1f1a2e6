/*
 * Checks clip tracks on their own, in a roster, and as containers that are asked for their items.
 * Locking and muting go through CheckSwitch, and adding and removing tracks is left to
 * ClipTrackRoster. The reading tests build a scene of clips with a gap, ask a track for items by
 * list, range or time, and have ExpectItems turn the answer into text to compare.
 */
#include "BE/Sequence/IAudioPan.h"
#include "BE/Sequence/ITrack.h"
#include "BE/Sequence/IVideoTrack.h"
#include "TestCode/Sequence/SequenceTests.h"
#include "TestCode/Sequence/Stage.h"
#include "TestCode/Sequence/TrackRoster.h"
#include "TestCode/Throws.h"

namespace BE {

namespace {

using namespace SequenceTestUtils;

ITrackRef CreateVideoTrack()
{
    return ITrackRef(CreateClipTrack(kMediaType_Video, kelmediatypes::kFrameRate_VideoNTSC));
}
ITrackRef CreateAudioTrack()
{
    return ITrackRef(CreateClipTrack(kMediaType_Audio, kelmediatypes::kFrameRate_Audio48000));
}

// The track must be new and unlocked, because CheckSwitch starts from a switch that is off.
void CheckLocking(const ITrackRef& inTrack)
{
    CheckSwitch([&] { return inTrack->IsLocked(); }, inTrack->CreateSetLockedAction(true));
}
void CheckMuting(const ITrackRef& inTrack)
{
    CheckSwitch([&] { return inTrack->IsMuted(); }, inTrack->CreateSetMutedAction(true));
}

// A picture leaves out the gaps at its ends, and here they count.
void ExpectItems(Stage& inStage, const IClipTrack::ItemList& inItems, std::string_view inExpected,
                 Where inWhere = Where::current())
{
    const Painter& painter = inStage.GetPainter();
    // The gap after the last clip runs to kTrackTime_Max, which is written as "max" to keep the
    // expected texts readable.
    const auto print = [&](const TickTime& time) { return time == kTrackTime_Max ? "max" : painter.Print(time); };
    std::string text;
    for (const ITrackItemRef& item : inItems) {
        const std::string name = item->GetType() == kTrackItemType_Empty ? "-" : painter.GetLetter(item);
        // Items are written as start, name and end with commas between, such as "2 C 3, 3 - 4".
        // Both ends are printed for each item, so an overlap or a hole between neighbours would
        // show.
        text += (text.empty() ? "" : ", ") + print(item->GetStart()) + ' ' + name + ' ' + print(item->GetEnd());
    }
    if (text != inExpected)
        Stage::Report("the items", "\n  expected " + std::string(inExpected) + "\n  actual   " + text, inWhere);
}

// The track holds A B C, a gap from 3 to 4, then D E F. Although clips are asked for, the gaps are
// part of the answer, including the one from 7 on.
void CheckAllItems(Scene& inScene, const Guid& inMediaType)
{
    Stage& stage = inScene.Trio(1, 2).GetStage();
    IClipTrack::ItemList items;
    IClipTrackRef(stage.GetTrack({inMediaType, 0}))->GetItems(kTrackItemType_Clip, items);
    ExpectItems(stage, items, "0 A 1, 1 B 2, 2 C 3, 3 - 4, 4 D 5, 5 E 6, 6 F 7, 7 - max");
}

// An item is returned whole when the range touches it, not cut to the range. The end of a range is
// exclusive: 0 to 1 gives A but not B, which starts at 1. An empty range such as 0.6 to 0.6 still
// gives the item at that time, and a range beyond the clips, such as 55 to 56, gives the last gap.
void CheckItemsInRanges(Scene& inScene, const Guid& inMediaType)
{
    const std::tuple<double, double, const char*> kRanges[] = {
        {0, 2.5, "0 A 1, 1 B 2, 2 C 3"},
        {0.6, 0.6, "0 A 1"},
        {0, 1, "0 A 1"},
        {1.9, 3, "1 B 2, 2 C 3"},
        {2, 3.5, "2 C 3, 3 - 4"},
        {2.9, 4.1, "2 C 3, 3 - 4, 4 D 5"},
        {3, 4, "3 - 4"},
        {3.9, 5.5, "3 - 4, 4 D 5, 5 E 6"},
        {4, 4.5, "4 D 5"},
        {5, 7, "5 E 6, 6 F 7"},
        {5.5, 7.5, "5 E 6, 6 F 7, 7 - max"},
        {7, 10, "7 - max"},
        {55, 56, "7 - max"},
        {3.1, 100, "3 - 4, 4 D 5, 5 E 6, 6 F 7, 7 - max"},
    };
    Stage& stage = inScene.Trio(1, 2).GetStage();
    const IClipTrackRef track(stage.GetTrack({inMediaType, 0}));
    // One list serves all the rows and is not cleared between them, so each read has to replace
    // what the one before left in it.
    IClipTrack::ItemList items;
    const auto read = [&](double start, double end) {
        track->GetItemsInRange(kTrackItemType_Clip, TickTime(start), TickTime(end), items);
    };
    for (const auto& [start, end, expected] : kRanges) {
        read(start, end);
        ExpectItems(stage, items, expected);
    }
    // A range may not start before zero, nor end before it starts.
    ORX_CHECK(Throws<exInvalidTimeRange>([&] { read(-10, 10); }));
    ORX_CHECK(Throws<exInvalidTimeRange>([&] { read(10, -10); }));
}

// The first track holds A to F and the second G to L, both with a gap from 3 to 4. A time on a cut
// belongs to the item that starts there: 1 gives B and 3 gives the gap, while 1.999 still gives H.
void CheckItemsAtTimes(Scene& inScene, const Guid& inMediaType)
{
    const std::tuple<ORX::UInt64, double, const char*> kPlaces[] = {
        {0, 0, "0 A 1"},   {1, 0.7, "0 G 1"},   {0, 1, "1 B 2"},      {1, 1.999, "1 H 2"}, {0, 2.7, "2 C 3"},
        {1, 3, "3 - 4"},   {0, 3.5, "3 - 4"},   {1, 4, "4 J 5"},      {0, 5.5, "5 E 6"},   {1, 6.9, "6 L 7"},
        {0, 7, "7 - max"}, {1, 7.1, "7 - max"}, {0, 99.5, "7 - max"},
    };
    Stage& stage = inScene.Trio(2, 2).GetStage();
    const auto read = [&](ORX::UInt64 index, double time) {
        return IClipTrackRef(stage.GetTrack({inMediaType, index}))->GetItemAt(kTrackItemType_Clip, TickTime(time));
    };
    for (const auto& [index, time, expected] : kPlaces) {
        const ITrackItemRef item = read(index, time);
        ExpectItems(stage, {item}, expected);
        // Gaps are in the table too, so they must also know their media type and track.
        ORX_CHECK(item->GetMediaType() == inMediaType && item->GetTrackIndex() == index);
    }
    ORX_CHECK(Throws<exInvalidTime>([&] { read(0, -10); }));

    // Clips and transitions are looked up apart. This track has clips but no transitions, so
    // asking for a transition gives one gap over the whole track, even at time 1 where two clips
    // meet.
    const ITrackItemRef gap =
        IClipTrackRef(stage.GetTrack({inMediaType, 1}))->GetItemAt(kTrackItemType_Transition, TickTime(1.0));
    ExpectItems(stage, {gap}, "0 - max");
    ORX_CHECK(gap->GetMediaType() == inMediaType && gap->GetTrackIndex() == 1);
}

} // namespace

ORX::TestSuite* SequenceTrackTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("track", "SequenceTrackTests", {
        {"CreateVideoClipTrack", [](Scene&) { ORX_CHECK(IsStoredAndAnswers<IVideoTrack>(CreateVideoTrack())); }},
        {"CreateAudioClipTrack", [](Scene&) {
            // Beyond the common interfaces, an audio track must answer for rendering and for pan.
            ORX_CHECK(IsStoredAndAnswers<IAudioTrack, IAudioRenderable, IAudioPan>(CreateAudioTrack()));
        }},
        {"AppendVideoTrack", [](Scene&) { ClipTrackRoster(kMediaType_Video).CheckAppending(); }},
        {"AppendAudioTrack", [](Scene&) { ClipTrackRoster(kMediaType_Audio).CheckAppending(); }},
        {"InsertVideoTrack", [](Scene&) { ClipTrackRoster(kMediaType_Video).CheckInserting(); }},
        {"InsertAudioTrack", [](Scene&) { ClipTrackRoster(kMediaType_Audio).CheckInserting(); }},
        {"RemoveVideoTrack", [](Scene&) { ClipTrackRoster(kMediaType_Video).CheckRemoving(); }},
        {"RemoveAudioTrack", [](Scene&) { ClipTrackRoster(kMediaType_Audio).CheckRemoving(); }},
        {"SetVideoTrackLocked", [](Scene&) { CheckLocking(CreateVideoTrack()); }},
        {"SetAudioTrackLocked", [](Scene&) { CheckLocking(CreateAudioTrack()); }},
        {"SetVideoTrackMuted", [](Scene&) { CheckMuting(CreateVideoTrack()); }},
        {"SetAudioTrackMuted", [](Scene&) { CheckMuting(CreateAudioTrack()); }},
        {"GetFullVideoTrackItemList", [](Scene& s) { CheckAllItems(s, kMediaType_Video); }},
        {"GetFullAudioTrackItemList", [](Scene& s) { CheckAllItems(s, kMediaType_Audio); }},
        {"GetPartialVideoTrackItemList", [](Scene& s) { CheckItemsInRanges(s, kMediaType_Video); }},
        {"GetPartialAudioTrackItemList", [](Scene& s) { CheckItemsInRanges(s, kMediaType_Audio); }},
        {"GetVideoTrackItem", [](Scene& s) { CheckItemsAtTimes(s, kMediaType_Video); }},
        {"GetAudioTrackItem", [](Scene& s) { CheckItemsAtTimes(s, kMediaType_Audio); }},
    });
    // clang-format on
}

} // namespace BE
