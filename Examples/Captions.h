#pragma once
#include "Document.h"
#include "Words.h"

// Subtitles that the user moves, trims and cuts by hand: a clip for each, on a new track of pictures, which is
// answered. The text is a value of the clip (SetTitle). The track is muted, so no rendered picture contains it. Where
// two lines overlap, the later one covers the earlier one.
BE::ITrackRef AddSubtitles(Document& ioDocument, const BE::ISequenceRef& inFilm, const Speeches& inLines,
                           const BE::ITrackRef& inTrack = nullptr); // or onto a track of others

// Plays a course that is cut by its words.
void Captions(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
