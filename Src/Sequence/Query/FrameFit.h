#pragma once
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
             const kelcore::utility::Guid& inMediaType);

    Time Fit(const Time& inTime) const;
    // A clip that no other one follows gets a length of whole frames. One of less than half a frame has none left.
    Time FitEnd(const ITrackItem& inItem) const;
    // The picture and the sound of a shot begin their media at one time, and so they stay in step.
    Time FitInPoint(const ITrackItem& inItem, const Time& inInPoint) const;

private:
    const kelmediatypes::FrameRate mGrid;
    const Time mAnchor;
    const bool mKeepsTimes;
    std::vector<Time> mClipStarts;
};

} // namespace BE
