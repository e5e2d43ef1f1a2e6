#pragma once
#include <vector>

#include "BE/Core/MediaTypes.h"

namespace BE {

// A flag for each clip track of one media type, by index. Flags and tracks may differ in number.
struct TrackTarget {
    kelcore::utility::Guid mediaType;
    std::vector<bool> tracks;
};

// The tracks that an edit is aimed at: those that any entry flags, unless they are locked.
using TrackTargets = std::vector<TrackTarget>;

} // namespace BE
