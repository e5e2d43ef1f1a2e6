#pragma once
#include "Companions.h"

namespace Recipes {

// What is in no group is music, or a label over a row. Each of its ends keeps to its picture while the film is cut:
// what comes in between makes it longer, and what goes makes it shorter. A voice does the same, but stays whole.
//
// - It goes along with two thirds of its pictures. Where it covers all that changes places, it stays.
// - A song in full length is heard to its last note, but not into the next chapter, or under somebody else.
// - Two songs that meet still do.
// - A sound of up to 2.5 seconds stays whole, and leads to the picture under its end.
class Music {
public:
    // A photo that comes in behind a song has its music. Speech and a card have none, and part two songs that meet.
    Music(const BE::ISequenceRef& inFilm, const Change& inChange, bool inAreParted);

    void Lift(BE::ITransaction& transaction); // before the film moves
    void Land(BE::ITransaction& transaction);

    using Time = kelmediatypes::TickTime;
    struct Edge {
        BE::ITrackItemRef shot; // with which it begins or ends
        Time way;               // how much later
    };

private:
    struct Song {
        BE::ITrackItemRef clip;
        bool isVoice, isJingle;
        Time start, end;
        Edge head = {}, tail = {};
        bool isAlone = false;    // nobody speaks over it
        bool endsInTalk = false; // it is heard to its last note there
        Time newStart = {}, newEnd = {};

        bool IsGone() const { return newEnd <= newStart; }
        bool IsNoise() const { return head.shot && head.shot == tail.shot; } // of one shot
    };

    bool IsMove() const { return mChange.movedFrom < mChange.movedTo; }
    bool IsMusic(const BE::ITrackItemRef& inClip) const;
    bool IsJingle(const BE::ITrackItemRef& inClip) const;
    Edge FindEdge(const BE::ITrackItemRef& inSong, BE::SequenceTrimType inSide) const;
    bool IsOfPart(const Song& inSong) const;
    bool IsBed() const;
    bool LosesPart(const Song& inSong) const;
    bool GoesAlong(const Time& inStart, const Time& inEnd) const;
    std::pair<Time, Time> FindPictures(const Time& inStart, const Time& inEnd) const;
    Time FindTalk(const Time& inStart, const Time& inEnd) const;
    void FindPlace(Song& ioSong) const;
    void RingOut(Song& ioSong) const;
    void Meet(Song& ioSong, Song& ioNext) const;
    void Land(BE::ITransaction& transaction, const Song& inSong) const;

    const BE::ISequenceRef mFilm;
    const Change mChange;
    const bool mAreParted;
    const Time mFrame{1, mFilm->GetVideoFrameRate()}, mEnd = LimitOfFilm(mFilm);
    bool mComesIn = false; // a photo beside its row
    std::vector<Song> mSongs;
    const BE::ITrackItemSelectionRef mLifted = BE::TrackItemSelectionFactory::CreateSelection(); // with what is linked
    std::vector<Fade> mFades;
};

} // namespace Recipes
