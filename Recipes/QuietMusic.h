#pragma once
#include "BE/Sequence/IAudioTrack.h"
#include "BE/Sequence/ISequence.h"

// Music gets quieter wherever a clip plays on the tracks of speech, and stays so after the edit. So does all else that
// leads into its submix, such as the original sound under a narrator. The submix is there for this alone: a ride of its
// fader would be lost.
struct EditWithQuietMusic {
    BE::IActionRef mEdit;
    BE::ISequenceRef mFilm;
    std::vector<ORX::UInt64> mSpeech;
    BE::IAudioTrackRef mMusic;

    void Commit(BE::ITransaction& transaction) const;
};
