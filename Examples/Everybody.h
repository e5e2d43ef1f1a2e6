#pragma once
#include "Document.h"

// For people who tap, drag and undo, know nothing of tracks, and never save. The pictures lie on the lowest track. The
// song has a track of sound of its own, the second one, which is locked.

// Films and photos from the gallery go to the end of the pictures, in the order of the taps. Half a second of each film
// stays out at both ends, for dissolves.
BE::IActionRef AddTaps(Document& ioDocument, const BE::ISequenceRef& inFilm,
                       const std::vector<BE::IMasterClipRef>& inTaps);

// The shot goes to the cut that is nearest to the finger. Empty if it is there already.
BE::IActionRef Drop(const BE::ISequenceRef& inFilm, const BE::ITrackItemRef& inShot, const Document::Time& inFinger);

// Call it when the user pauses, and when the app goes to the background. Throws where the save would destroy something:
// then take another name.
void SaveByItself(Document& ioDocument, const kelcore::UTF16String& inPath);

// A film or a photo. A photo has no sound, and no end.
BE::Deprecated::IMediaInfoRef OpenFromGallery(const kelcore::UTF16String& inPath);

// Plays such an app.
void Everybody(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
