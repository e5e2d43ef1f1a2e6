#pragma once
#include "Companions.h"

namespace Recipes {

// What is in no group is music, or a label over a row. Each of its ends keeps to its picture while the film is cut:
// what comes in between makes it longer, and what goes makes it shorter. A voice does the same, but stays whole.
//
// - It goes along with two thirds of its pictures, a label with each. Over both parts that change places, it stays, and
//   so it does over something short that comes between its pictures.
// - A song in full length is heard to its last note, until somebody begins to speak, or a chapter begins.
// - Two songs that meet still do: the first one is cut, or the next ones begin earlier, and the film ends in silence.
// - A sound of up to 2.5 seconds stays whole. Over a cut it leads to the next picture.
// - A piece of a song that closes the film keeps its last note.
// - The heading of a chapter stays at its beginning, whatever picture lies there, and goes with it.
struct Song {
    BE::ITrackItemRef clip;
    bool isVoice, isJingle;
    kelmediatypes::TickTime start, end, film; // which can end later
    std::vector<Fade> fades;
    struct Edge {
        BE::ITrackItemRef shot;           // with which it begins or ends
        kelmediatypes::TickTime way = {}; // how much later
    } head = {}, tail = {};
    bool isLast = false;         // it ends with the film
    bool endsInTalk = false;     // it is heard to its last note there
    BE::IMarkerRef chapter = {}; // whose heading it is, and how much later this begins
    kelmediatypes::TickTime later = {};
    kelmediatypes::TickTime newStart = {}, newEnd = {};

    bool IsGone() const { return newEnd <= newStart; }
    bool IsNoise() const { return head.shot && head.shot == tail.shot; } // of one shot
};

// A title of up to six seconds that begins with a chapter, or up to two seconds later, is its heading.
BE::IMarkerRef FindChapterOf(const BE::ISequenceRef& inFilm, const BE::ITrackItemRef& inTitle);

// Lift them before the film moves, and land them behind it. A photo that comes in behind a song has its music. Speech
// and a card have none, and part two songs that meet.
std::vector<Song> LiftMusic(BE::ITransaction& transaction, const BE::ISequenceRef& inFilm, const Change& inChange);
void LandMusic(BE::ITransaction& transaction, const BE::ISequenceRef& inFilm, std::vector<Song> inSongs,
               const Change& inChange, bool inAreParted);

} // namespace Recipes
