#pragma once
#include "BE/Editing.h"

// A stretch of a track that is not the same in the other version. The master track and submixes can be among them.
struct Difference {
    BE::ITrackRef track;
    kelmediatypes::TickTime start, end;
    bool operator==(const Difference&) const = default;
};

// All that two versions of a film do not have in common: pictures and sound on all tracks, effects, the texts of titles
// and subtitles, mutes, levels. What was changed is in both lists, what is new in the second one, and what was deleted
// in the first one. Each has the times of its version. The two may lie in two projects.
//
// The lowest track of pictures tells which moments belong together. So music that has stayed where a shot was deleted
// is different from there on. Files are known by their paths, and tracks by their numbers. Not compared are markers,
// the settings of transitions, and to which track of the mixer another one leads.
struct Differences {
    std::vector<Difference> inOld, inNew;
};
Differences ListDifferences(const BE::ISequenceRef& inOld, const BE::ISequenceRef& inNew);
