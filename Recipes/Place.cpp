#include "Place.h"

#include "Clips.h"
#include "LayOver.h"
#include "PartShots.h"
#include "RippleWithAll.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

// | A |  ->  | A | N | A |        Music runs on.
static void Insert(ITransaction& transaction, const Place& inPlace)
{
    const ISequenceRef& film = inPlace.mSequence;
    const ITrackItemGroup::Items shots = ShotsOf(inPlace.mPiece);
    const bool fillsRoom = !shots.empty() && inPlace.mTrack == 0; // anything else would leave black
    const TickTime end = fillsRoom ? shots.back()->GetEnd() : ITrackItemGroupRef(inPlace.mPiece)->GetEnd();
    const TickTime start =
        TickTime(inPlace.mTime).AlignToFrame(film->GetVideoFrameRate()); // a mouse lies between two pictures
    const TickTime length = end - StartOf(inPlace.mPiece);
    const Voices voices = FindVoices(film, start, start); // before the film parts
    Words words;
    PartShots(transaction, film, start, &words);
    transaction.AddAction(RippleWithAll{film, MakeRoom(film, start, start + length), start,
                                        /*black is wanted*/ fillsRoom, Change{start, start, length}});
    transaction.AddAction(LayOver{film, inPlace.mPiece, start, inPlace.mTrack, inPlace.mSoundTrack, voices});
    RunOn(transaction, film, words);
}

void Place::Commit(ITransaction& transaction) const
{
    const bool isEmpty = mSequence->GetTrackGroup(kMediaType_Video)->GetClipTrackCount() == 0;
    if (mEdit == Edit::kInsert && !isEmpty) return Insert(transaction, *this);
    const TickTime end = mTime + ITrackItemGroupRef(mPiece)->GetEnd() - StartOf(mPiece);
    transaction.AddAction(LayOver{mSequence, mPiece, mTime, mTrack, mSoundTrack, FindVoices(mSequence, mTime, end)});
}

} // namespace Recipes
