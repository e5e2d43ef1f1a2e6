/*
 * Judges the result of an edit against a snapshot or against the feedback shown for it. Some
 * checks compare clips by what they show and by their origin, the start minus the in point; others
 * compare feedback items with the items they stand for. FrameArrays models tracks as plain rows
 * with one cell per frame: it is painted from a snapshot, changed by Clear, Open and Paint, and
 * then compared with the real outcome by Check.
 */
#include "Sequence/Random/Judges.h"

#include <optional>

#include "BE/Sequence/IFeedbackTrackItem.h"

namespace BE::Test {

namespace {

// Points are kept in the time of the source, so at another speed they move by a few ticks whenever they are set.
bool IsNear(const TickTime& a, const TickTime& b, double inSpeed = 1.0)
{
    constexpr double kTicks = 100000; // a fiftieth of a sample
    // The speed matters below 0.00002, where 2 / inSpeed passes 100000 ticks; at 0.37 it gives
    // about 5, and the fixed bound holds.
    return double(std::abs((a - b).GetTicks())) <= std::max(kTicks, 2 / inSpeed);
}

bool ShowTheSame(const Snapshot::Clip* a, const Snapshot::Clip* b)
{
    if (!a || !b) return a == b;
    return a->source == b->source && a->speed == b->speed && a->isBackwards == b->isBackwards &&
           a->isMuted == b->isMuted && IsNear(a->Origin(), b->Origin(), a->speed);
}

} // namespace

std::pair<TickTime, TickTime> FindChangedTimes(const Snapshot::Track& a, const Snapshot::Track& b)
{
    if (a.clips == b.clips) return {};
    std::vector<TickTime> edges;
    for (const Snapshot::Track* track : {&a, &b})
        for (const Snapshot::Clip& clip : track->clips) edges.insert(edges.end(), {clip.start, clip.end});
    std::ranges::sort(edges);

    std::optional<TickTime> start;
    TickTime end;
    // Between two neighbouring edges neither track changes, so one look at the left edge settles
    // the whole stretch. For a clip from 0 to 4 that now ends at 2, the edges 0, 0, 2, 4 give 2 to
    // 4.
    for (std::size_t i = 0; i + 1 < edges.size(); ++i) {
        if (ShowTheSame(a.FindClipAt(edges[i]), b.FindClipAt(edges[i]))) continue;
        start = start.value_or(edges[i]);
        end = edges[i + 1];
    }
    // If a clip was just cut in two, the lists differ but nothing shown does; start is then unset
    // and both times are zero.
    return {start.value_or(end), end};
}

void CheckOrigins(const Snapshot& inBefore, const Snapshot& inAfter)
{
    for (const Snapshot::Track& track : inAfter.tracks)
        for (const Snapshot::Clip& piece : track.clips) {
            const auto isItsClip = [&](const Snapshot::Clip& clip) {
                return ShowTheSame(&clip, &piece) && clip.Origin() == piece.Origin();
            };
            // Cut a clip that starts at 2 with in point 1 at time 5, and the new piece starts at 5
            // with in point 4: both origins are 1. Other speeds are let off, as their points move
            // by some ticks.
            Demand(piece.speed != 1 || std::ranges::any_of(inBefore.FindTrack(track)->clips, isItsClip),
                   "a piece keeps its start minus its in point", track.name.ToText());
        }
}

void ForEachFeedback(const ITrackItemGroupRef& inFeedback, TrackItemType inType,
                     const std::function<void(const ITrackItem& inShown, const TrackItemRef& inItem)>& inVisit)
{
    ITrackItemGroup::Items items;
    if (inFeedback) inFeedback->GetItems(items);
    for (const ITrackItemRef& item : items)
        if (const IFeedbackTrackItemRef shown(item); shown->GetFeedbackType() == inType)
            inVisit(*item, TrackItemRef(shown->GetSourceItem()));
}

void CheckTimes(const ITrackItemGroupRef& inFeedback, TrackItemType inType)
{
    ForEachFeedback(inFeedback, inType, [](const ITrackItem& shown, const TrackItemRef& item) {
        // To be asked after the edit, since it reads the times the item has by then; an item no
        // longer in a track fails.
        Demand(item->IsInTrack() && item->GetStart() == shown.GetStart() && item->GetEnd() == shown.GetEnd(),
               "the times of the feedback are the result");
    });
}

void CheckLanding(const ITrackItemGroupRef& inFeedback)
{
    ForEachFeedback(inFeedback, kTrackItemType_Clip, [](const ITrackItem& shown, const TrackItemRef& item) {
        Demand(item->IsInTrack() && item->GetStart() == shown.GetStart() &&
                   item->GetTrackIndex() == shown.GetTrackIndex(),
               "the starts and tracks of the feedback are the result");
    });
}

TickTime SumOfLengths(const Snapshot& inSnapshot)
{
    TickTime sum;
    for (const Snapshot::Track& track : inSnapshot.tracks)
        for (const Snapshot::Clip& clip : track.clips) sum += clip.end - clip.start;
    return sum;
}

TickTime SumOfLengths(const ITrackItemSelectionRef& inClips)
{
    TickTime sum;
    // A group can hold the same item twice, and its length must count once.
    for (const ITrackItemRef& item : GetDistinctItems(TrackItemGroupRef(inClips)->GetTrackItems()))
        if (item->GetType() == kTrackItemType_Clip && !IsUnattached(item)) sum += item->GetDuration();
    return sum;
}

FrameArrays::FrameArrays(const Snapshot& inSnapshot, const kelmediatypes::FrameRate& inRate) : mRate(inRate)
{
    for (const Snapshot::Track& track : inSnapshot.tracks) {
        // Gives an empty track its entry too, as Check compares the number of tracks.
        mTracks[track.name];
        for (const Snapshot::Clip& clip : track.clips) Paint(track.name, clip);
    }
}

FrameArrays::Cells& FrameArrays::Reach(const TrackName& inTrack, const TickTime& inEnd)
{
    Cells& cells = mTracks[inTrack];
    // Grows but does not shrink. The extra cell makes the frame at inEnd a valid index, and Paint
    // runs up to that frame.
    cells.resize(std::max(cells.size(), std::size_t(ToFrame(inEnd)) + 1));
    return cells;
}

void FrameArrays::Clear(const TrackName& inTrack, const TickTime& inStart, const TickTime& inEnd)
{
    Cells& cells = Reach(inTrack, inEnd);
    std::fill(cells.begin() + ToFrame(inStart), cells.begin() + ToFrame(inEnd), Cell());
}

void FrameArrays::Open(const TrackName& inTrack, const TickTime& inStart, const TickTime& inEnd)
{
    Cells& cells = Reach(inTrack, inStart);
    // Everything from inStart on moves back by the length. With 3 cells, opening 5 to 7 first
    // grows the row to 6, then puts two blanks at 5.
    cells.insert(cells.begin() + ToFrame(inStart), std::size_t(ToFrame(inEnd - inStart)), Cell());
}

void FrameArrays::Paint(const TrackName& inTrack, const Snapshot::Clip& inClip)
{
    Cells& cells = Reach(inTrack, inClip.end);
    // The edge frames may lie outside the clip, so the time of each frame decides. A clip from
    // frame 2 with in point 3 has origin -1 and shows 5 at frame 4.
    for (std::ptrdiff_t frame = ToFrame(inClip.start); frame <= ToFrame(inClip.end); ++frame)
        if (const TickTime time(frame, mRate); inClip.start <= time && time < inClip.end)
            cells[std::size_t(frame)] = {inClip.source, time - inClip.Origin()};
}

void FrameArrays::Check(const Snapshot& inActual) const
{
    const FrameArrays actual(inActual, mRate);
    Demand(actual.mTracks.size() >= mTracks.size(), "every frame shows what a plain array does", "the tracks");
    for (auto [name, seen] : actual.mTracks) {
        Cells expected = mTracks.contains(name) ? mTracks.at(name) : Cells();
        // Blank cells are dropped from both rows, so the order of what is shown counts: A, blank,
        // B equals A, B.
        if (mTracksWithLooseGaps.contains(name))
            for (Cells* cells : {&expected, &seen})
                std::erase_if(*cells, [](const Cell& cell) { return !cell.source; });
        // Padding both rows to one length makes blanks at the end count for nothing.
        expected.resize(std::max(expected.size(), seen.size()));
        seen.resize(expected.size());
        for (std::size_t i = 0; i < seen.size(); ++i)
            if (seen[i].source != expected[i].source || !IsNear(seen[i].time, expected[i].time))
                throw BrokenRule{"every frame shows what a plain array does",
                                 name.ToText() + " at frame " + std::to_string(i)};
    }
}

} // namespace BE::Test
