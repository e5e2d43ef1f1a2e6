#pragma once
#include "BE/Editing.h"

// A part that a film and another version of it have in common.
struct Part {
    kelmediatypes::TickTime oldStart, newStart, length;
    bool operator==(const Part&) const = default;
};

// What two cuts have in common, in the order of the new one. What lies between two parts there is new, and what no part
// has of the old cut is gone. This compares the pictures on the lowest track, by their files: a new version of a file
// counts as new. For the sound another camera at the same moment is no change, and for a grade it is one. What a client
// has to see is more: see Differences.h.
std::vector<Part> CompareCuts(const BE::ISequenceRef& inOld, const BE::ISequenceRef& inNew,
                              bool inCamerasCount = false);
