#pragma once
#include "CompareCuts.h"

// A film that was cut from another film, such as a trailer, when that has a new cut. Each clip of the old film plays
// the same pictures of the new one, and keeps its place, its length and its effects. The parts are what both films have
// in common: see CompareCuts.
//
// Some clips go on playing the old film: their pictures or their sound are gone, or not all there. Or they are locked,
// have a speed curve, or are linked with other footage.
struct NewCut {
    BE::IActionRef edit;
    BE::ITrackItemGroup::Items gone; // these
};
NewCut TakeNewCut(const BE::ISequenceRef& inTrailer, const BE::IMasterClipRef& inOldFilm,
                  const BE::IMasterClipRef& inNewFilm, const std::vector<Part>& inParts);
