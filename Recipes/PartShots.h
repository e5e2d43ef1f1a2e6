#pragma once
#include "Companions.h"

namespace Recipes {

BE::SequenceTrimType OtherSide(BE::SequenceTrimType inSide);
kelmediatypes::TickTime WayBeyond(const kelmediatypes::TickTime& inEdge, const BE::ITrackItemRef& inPicture,
                                  BE::SequenceTrimType inSide); // how far an edge lies outside a picture

// Words belong to the picture of their speaker: they run on under the silent pictures that lie beside it after an edit,
// and end where another sound begins. So for the edit they go back to their picture. Where they were heard over another
// speaker, he gets his own sound back, unless his recorder was started late. RunOn throws if the other words no longer
// find room.
struct LateWords { // or early ones
    BE::ITrackItemRef mSound;
    BE::SequenceTrimType mSide;
    kelmediatypes::TickTime mWay, mAlone; // how far they run on, and how far before another one speaks
    int mNext;                            // chapters and songs that begin meanwhile
    std::vector<Companion> mSubtitles;
};
using Words = std::vector<LateWords>;
void RollSoundBack(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                   const BE::ITrackItemRef& inPicture, BE::SequenceTrimType inSide, Words* outWords = nullptr);
void TakeWordsBack(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                   const kelmediatypes::TickTime& inCut, Words* outWords);
void RunOn(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const Words& inWords);

// Chapters and songs, into which nobody speaks on.
int CountNext(const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inStart,
              const kelmediatypes::TickTime& inEnd);

// Parts the shots at the time, with all that is heard under them. But speech of which only the edge is heard there,
// under other pictures, goes back; if it is not to run on again, it is cut where these are silent. In a film of sound
// alone the user has to cut or lock what runs on there. Some tracks are cut along. CutAbove parts the companions that
// lie on both sides of what comes in.
void PartShots(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inTime,
               Words* outWords, const std::vector<BE::ITrackRef>& inAlong = {});
void CutAbove(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inTime);

// Throws if somebody speaks on under a silent picture beside the time. One more would make him pause.
void ExpectNoPause(const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inTime);

// For a shot that goes. What it says under silent pictures beside it stays if it is a sentence.
void TakeWordsBack(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inShot);

} // namespace Recipes
