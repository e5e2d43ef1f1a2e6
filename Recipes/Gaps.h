#pragma once
#include <string_view>

#include "BE/Editing.h"

// The match names of your effects that take away a background, such as a green screen. FindGaps looks for another one
// below these clips. Leave out crops, or all pictures side by side are black to it.
inline constexpr std::string_view kKeyers[] = {"Room.Keyer"};

// What an export leaves out, or shows, without an error.
struct Gap {
    kelcore::UTF16String what;              // for the user
    kelmediatypes::TickTime start{}, end{}; // in the film; both are 0 for a whole track
    kelmediatypes::TickTime source{}; // in the footage: by this an accepted gap is known after an edit has moved it

    bool operator==(const Gap&) const = default;
};

// Looks at each picture, and at all that is heard with it, also in nested scenes. Footage and cameras that nobody sees
// do not count. Trim a clip whose sound goes on beyond its file: an export of it ends with an error.
struct Gaps {
    std::vector<Gap> missing;  // footage, sound and plug-ins
    std::vector<Gap> silenced; // tracks and clips that are muted, or not heard for another reason
    // Black or frozen pictures, sound out of step with its picture, effects that are off, and sound after the last
    // picture.
    std::vector<Gap> doubtful;
};
Gaps FindGaps(const BE::ISequenceRef& inFilm);
