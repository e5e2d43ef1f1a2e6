#pragma once
#include <map>
#include <set>

#include "Sequence/Sequence.h"

namespace BE {

// Pictures that come from a sequence of another rate do not lie on the frames of this one.
bool ArePicturesOnFrames(const SequenceRef& inSequence, const TrackItemGroup& inSelection);

// Brings the times of a selection onto the frames of a sequence, but for the offset that takes its start there. What is
// one time in the selection stays one:
//     |  A  |  B  |   C   |  ->  | A  |  B  |   C    |
class FrameFit {
public:
    using Time = kelmediatypes::TickTime;

    // Sound alone keeps to samples if the media type is audio.
    FrameFit(const SequenceRef& inSequence, const TrackItemGroup& inSelection,
             const kelcore::utility::Guid& inMediaType, bool inKeepsShortClips);

    // A clip of less than half a frame with its transitions, and a fade that lies in what is rounded away of its clip.
    bool LeavesOut(const ITrackItem& inItem) const;

    Time Fit(const Time& inTime) const;
    // A clip that no other one follows gets a length of whole frames. A short one has none left.
    Time FitEnd(const ITrackItem& inItem) const;
    // The media of the picture and the sound of a shot would begin at one time, and so they stay in step. Only sound
    // that keeps a start between frames slips, by half a frame at most.
    Time FitInPoint(const ITrackItem& inItem, const Time& inInPoint) const;

private:
    using Place = std::tuple<kelcore::utility::Guid, ORX::UInt64, Time>; // a time on a track
    static Place PlaceOf(const ITrackItem& inItem, const Time& inTime);

    const kelmediatypes::FrameRate mGrid;
    const Time mAnchor;
    const bool mKeepsTimes;
    std::vector<Time> mClipStarts;
    std::map<Place, Time> mNewEnds; // of clips, by their former ends
    std::set<Place> mLostHeads;     // where the clips began that are left out
};

} // namespace BE
