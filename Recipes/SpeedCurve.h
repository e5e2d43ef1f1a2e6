#pragma once
#include <optional>

#include "BE/Editing.h"

namespace Recipes {

// A part of a shot: how long it lasts in the film, and how fast it plays. At speed 0 the picture is frozen, and below
// that it plays backwards. A part without a speed is a ramp from the speed before it to the one after it. From forwards
// to backwards take two ramps, and a freeze between them, if only of one picture.
struct Stretch {
    kelmediatypes::TickTime length;
    std::optional<double> speed;
};

// All speeds of a shot, from its first picture to its last. For one speed pass one stretch. What trims bring to light
// goes on at the speed beside it. If the shot gets longer or shorter, the film moves along from where the shot goes on
// as before. Music that begins on the shot stays on its picture. For any other clip, such as a title or music, nothing
// moves.
//
// Notes, titles and sounds of the shot stay on its pictures, and go if these are no longer seen: see Companions.h. Its
// words over other pictures keep their speed, and become clips of their own.
//
// Throws for a shot that plays backwards, without enough footage, and for a title that would cover the next one. It
// also throws where a faster shot would lose words, or leave a voice no time: if a sound of the shot begins later than
// its picture, or ends earlier, first cut both at the same place.
struct SetSpeeds {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mPicture;
    std::vector<Stretch> mStretches;

    void Commit(BE::ITransaction& transaction) const;
};

// From a time of the film on, the picture stands still or plays at another speed, for the length of the stretch. Then
// the shot plays on from the last picture that this has shown, with the speeds that it had. If fewer pictures are left,
// the stretch gets shorter. What follows moves by whole pictures. Throws like SetSpeeds.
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

} // namespace Recipes
