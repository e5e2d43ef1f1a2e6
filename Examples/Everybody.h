#pragma once
#include "Document.h"

// For people who tap, drag and undo, know nothing of tracks, and never save. The pictures lie on the lowest track. The
// song has a track of sound of its own, the second one, which is locked.

constexpr int kSongTrack = 1;

// Each of their edits goes through this, and is one step of undo. A song that ended with the pictures still does so
// afterwards: it is cut off with a fade, or goes on, and begins anew. All other music stays as it is: what lies before
// the last song, a song that ended earlier, and one that begins only after the last picture.
struct EditWithSong {
    BE::ISequenceRef mFilm;
    BE::IActionRef mEdit;
    int mTrack = kSongTrack;

    void Commit(BE::ITransaction& transaction) const;
};

// It plays from its in point to the end of its file.
struct ChooseSong {
    BE::ISequenceRef mFilm;
    BE::ITrackItemSelectionRef mSong; // see Document::TakeSound

    void Commit(BE::ITransaction& transaction) const;
};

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
