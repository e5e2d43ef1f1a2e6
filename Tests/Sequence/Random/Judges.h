#pragma once
#include "Sequence/Random/Snapshot.h"
#include "Sequence/TrackItem.h"

// What single kinds of edits promise, told without the engine.
namespace BE::Test {

// The hull of the times at which two states of a track show something else; end and start are equal without one.
std::pair<TickTime, TickTime> FindChangedTimes(const Snapshot::Track& a, const Snapshot::Track& b);

// At normal speed every piece plays its source at the times at which a clip of the earlier state would.
void CheckOrigins(const Snapshot& inBefore, const Snapshot& inAfter);

void ForEachFeedback(const ITrackItemGroupRef& inFeedback, TrackItemType inType,
                     const std::function<void(const ITrackItem& inShown, const TrackItemRef& inItem)>& inVisit);

// The items are as the feedback of their query showed them: in start and end, or in start and track.
void CheckTimes(const ITrackItemGroupRef& inFeedback, TrackItemType inType = kTrackItemType_Clip);
void CheckLanding(const ITrackItemGroupRef& inFeedback);

// Of the clips that lie on tracks.
TickTime SumOfLengths(const Snapshot& inSnapshot);
TickTime SumOfLengths(const ITrackItemSelectionRef& inClips);

// For each track and each frame, the source that is seen there and the time in it.
class FrameArrays {
public:
    FrameArrays(const Snapshot& inSnapshot, const kelmediatypes::FrameRate& inRate);

    void Clear(const TrackName& inTrack, const TickTime& inStart, const TickTime& inEnd);
    void Open(const TrackName& inTrack, const TickTime& inStart, const TickTime& inEnd);
    void Paint(const TrackName& inTrack, const Snapshot::Clip& inClip);
    void IgnoreGaps(const TrackName& inTrack) { mTracksWithLooseGaps.insert(inTrack); }

    void Check(const Snapshot& inActual) const;

private:
    struct Cell {
        char source = 0; // none in a gap
        TickTime time;
    };
    using Cells = std::vector<Cell>;

    Cells& Reach(const TrackName& inTrack, const TickTime& inEnd);
    std::ptrdiff_t ToFrame(const TickTime& inTime) const { return inTime.ToFrame64(mRate); }

    kelmediatypes::FrameRate mRate;
    std::map<TrackName, Cells> mTracks;
    std::set<TrackName> mTracksWithLooseGaps;
};

} // namespace BE::Test
