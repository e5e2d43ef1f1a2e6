#pragma once
#include <optional>

#include "Document.h"

// A part of a shot: how long it lasts in the film, and how fast it plays. At speed 0 the picture is frozen, and below
// that it plays backwards. A part without a speed is a ramp from the speed before it to the one after it. From forwards
// to backwards take two ramps, and a freeze between them, if only of one picture.
struct Stretch {
    Document::Time length;
    std::optional<double> speed;
};

// Freezes, ramps and all other speeds of a shot, from its first picture to its last. The rest of the film moves along.
// The notes of the film stay on the pictures of the shot, and go if these are no longer seen. Under a clip on a higher
// track, such as a title, nothing moves. What lies in a freeze keeps its distance to the start of that.
//
// The edits of this file look at the shot when they are executed. So one compound action can hold several.
//
// Throws like the edits in Cuts.h, and also for a shot that plays backwards, without enough footage, and for a title
// that would cover the next one. If somebody speaks on below a silent picture, cut his speech at its end before.
//
// For other speeds before a recording that was started late, first cut the shot where that begins. Without the cut,
// faster pictures cost the recording its beginning, and slower ones throw.
BE::IActionRef SetSpeeds(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inPicture,
                         const std::vector<Stretch>& inStretches);

// From a time of the film on, the picture stands still or plays at another speed, for the length of the stretch. Then
// the shot goes on from the picture that it has reached, and all its other speeds stay. What was set for the pictures
// in between goes. If the shot has fewer of them, the stretch gets shorter.
//
// Throws like SetSpeeds, and for a speed below 0.
BE::IActionRef SetSpeedFrom(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inPicture,
                            const Document::Time& inTime, Stretch inStretch);

// The speeds that a shot has between two times since its start: change the list, and hand it to SetSpeeds. Where it
// begins or ends within a ramp, a moment at an even speed comes first or last.
std::vector<Stretch> GetSpeeds(const BE::ITrackItemRef& inPicture, const Document::Time& inStart,
                               const Document::Time& inEnd);

// The picture stands still from one time of the film to another, and its sound goes on. Then both are in step again.
// Nothing moves. The shot is cut at both times, so this throws if a part of it is locked.
struct FreezePicture {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mPicture;
    Document::Time mStart, mEnd;

    void Commit(BE::ITransaction& transaction) const;
};

// A shot plays backwards, or forwards again, and its sound stays in step.
BE::IActionRef TurnRound(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inPicture);
