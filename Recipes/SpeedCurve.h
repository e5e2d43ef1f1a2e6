#pragma once
#include <optional>

#include "BE/Editing.h"

// A part of a shot: how long it lasts in the film, and how fast it plays. At speed 0 the picture is frozen, for the
// nearest number of whole pictures, and below that it plays backwards. A part without a speed is a ramp from the speed
// before it to the one after it. From forwards to backwards take two ramps, and a freeze between them, if only of one
// picture.
struct Stretch {
    kelmediatypes::TickTime length;
    std::optional<double> speed;
};

// Freezes, ramps and all other speeds of a shot, from its first picture to its last. If the shot gets longer or
// shorter, the film moves along from where the old and the new speeds are the same again: also narration over this
// shot. So set several pauses one by one, or the narration between them stays. Under a clip on a higher track, such as
// a title, nothing moves.
//
// The notes of the film stay on the pictures of the shot, and go if these are no longer seen. A note within a freeze
// keeps its distance to the start of the freeze. One that stands where the shot goes on moves with the end.
//
// Throws also for a shot that plays backwards, without enough footage, and for a title that would cover the next one.
// It throws, too, if the shot is silent, and the speech of another shot runs on below it and the next picture. First
// cut that speech where the silent picture ends.
//
// For other speeds before a recording that was started late, first cut the shot where that begins. Without the cut,
// faster pictures cost the recording its beginning, and slower ones throw.
struct SetSpeeds {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mPicture;
    std::vector<Stretch> mStretches;

    void Commit(BE::ITransaction& transaction) const;
};

// From a time of the film on, the picture stands still or plays at another speed, for the length of the stretch. After
// a freeze the shot plays on from the frozen picture, and after another speed from the last picture that this has
// shown. All other speeds stay, but those of the pictures in the stretch go. If the shot has fewer pictures, the
// stretch gets shorter. In a freeze, another one makes it longer.
//
// Throws like SetSpeeds, for a speed below 0, and for a frozen or slow picture whose sound goes on at its own speed.
struct SetSpeedFrom {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mPicture;
    kelmediatypes::TickTime mTime;
    Stretch mStretch;

    void Commit(BE::ITransaction& transaction) const;
};

// The speeds that a shot has between two times since its start: change the list, and hand it to SetSpeeds. Where it
// begins or ends within a ramp, a moment at an even speed comes first or last.
std::vector<Stretch> GetSpeeds(const BE::ITrackItemRef& inPicture, const kelmediatypes::TickTime& inStart,
                               const kelmediatypes::TickTime& inEnd);

// The picture stands still from one time of the film to another, and its sound goes on. Then both are in step again.
// Nothing moves. The shot is cut at both times, so this throws if a part of it is locked.
struct FreezePicture {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mPicture;
    kelmediatypes::TickTime mStart, mEnd;

    void Commit(BE::ITransaction& transaction) const;
};
