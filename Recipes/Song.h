#pragma once
#include "BE/Editing.h"

// A song that ends with the pictures has a track of sound of its own, which is locked.
constexpr int kSongTrack = 1;

// Each edit goes through this, and is one step of undo. A song that ended with the pictures still does so afterwards:
// it is cut off with a fade, or goes on, and begins anew. All other music stays as it is: what lies before the last
// song, a song that ended earlier, and one that begins only after the last picture.
struct EditWithSong {
    BE::ISequenceRef mFilm;
    BE::IActionRef mEdit;
    int mTrack = kSongTrack;

    void Commit(BE::ITransaction& transaction) const;
};

// It plays from its in point to the end of its file.
struct ChooseSong {
    BE::ISequenceRef mFilm;
    BE::ITrackItemSelectionRef mSong; // the sound alone, and on no track yet

    void Commit(BE::ITransaction& transaction) const;
};
