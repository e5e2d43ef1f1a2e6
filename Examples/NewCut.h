#pragma once
#include "Versions.h"

// A film that was cut from another film, such as a trailer, when that has a new cut. Each clip of the old film plays
// the same pictures of the new one, and keeps its place, its length and its effects. The parts are what both films have
// in common: see CompareCuts.
//
// Answers the clips whose pictures are gone, or not all there. They go on playing the old film, and so do those that
// are locked, or have a speed curve. All of it is one step of undo.
BE::ITrackItemGroup::Items TakeNewCut(Document& ioDocument, const BE::ISequenceRef& inTrailer,
                                      const BE::IMasterClipRef& inOldFilm, const BE::IMasterClipRef& inNewFilm,
                                      const std::vector<Part>& inParts);
