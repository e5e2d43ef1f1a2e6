#pragma once
#include <optional>

#include "Document.h"

// A part of a shot: how long it lasts in the film, and how fast it plays. At speed 0 the picture is frozen, and below
// that it plays backwards. A part without a speed is a ramp from the speed before it to the one after it.
struct Stretch {
    Document::Time length;
    std::optional<double> speed;
};

// Freezes, ramps and all other speeds of a shot, from its first picture to its last. The rest of the film moves along.
// The notes of the shot stay on their pictures, and go if these are no longer seen. Under a clip on a higher track,
// such as a title, nothing moves.
//
// Throws like the edits in Cuts.h, and also for a shot that plays backwards, without enough footage, and for a title
// that would cover the next one.
BE::IActionRef SetSpeeds(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inPicture,
                         const std::vector<Stretch>& inStretches);

// A shot plays backwards, or forwards again, and its sound stays in step.
BE::IActionRef TurnRound(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inPicture);
