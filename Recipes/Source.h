#pragma once
#include <compare>

#include "BE/Core/Keys.h"
#include "BE/Editing.h"

// One version of a film can have a copy of a scene: see Separate. By this ID it still counts as the same scene.
inline constexpr BE::Key kOriginalScene{"Room.OriginalScene"};

// What a clip of pictures plays: a file or a title, or a nested scene and the camera that is chosen there. Films of two
// projects have footage of their own, so this goes by the files, and by the IDs of scenes, which a copy of a project
// keeps.
struct Source {
    kelcore::UTF16String file;
    MF::BinaryData settings = {}; // the text of a title
    kelcore::utility::Guid scene = {};
    ORX::SInt32 camera = 0;

    std::strong_ordering operator<=>(const Source&) const = default;
};
Source SourceOf(const BE::ITrackItemRef& inClip);
