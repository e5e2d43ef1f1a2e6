#include "Place.h"

#include "Clips.h"
#include "Companions.h"
#include "LayOver.h"
#include "MoveInTime.h"
#include "PartShots.h"
#include "RippleWithAll.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

// | A |  ->  | A | N | A |        An insert makes room first. Music runs on.
void Place::Commit(ITransaction& transaction) const
{
    const ITrackItemGroup::Items shots = ShotsOf(mPiece);
    const bool fillsRoom = !shots.empty() && mTrack == 0; // anything else would leave black
    const TickTime end = fillsRoom ? shots.back()->GetEnd() : ITrackItemGroupRef(mPiece)->GetEnd();
    const TickTime length = end - StartOf(mPiece), near(0.5); // a cut can have been rolled
    const Voices voices = FindVoices(mSequence, mTime, mTime + length);
    TickTime time = mTime;
    Words words;
    if (mEdit == Edit::kInsert && mSequence->GetTrackGroup(kMediaType_Video)->GetClipTrackCount() > 0) {
        time.AlignToFrame(mSequence->GetVideoFrameRate()); // a mouse lies between two pictures
        PartShots(transaction, mSequence, time, &words);
        transaction.AddAction(RippleWithAll{mSequence, MakeRoom(mSequence, time, time + length), time,
                                            /*black is wanted*/ fillsRoom, Change{time, time, length}});
    }
    transaction.AddAction(LayOver{mSequence, mPiece, time, mTrack, mSoundTrack});
    if (mEdit == Edit::kInsert && fillsRoom && !ITrackItemGroupRef(mPiece)->ContainsMediaType(kMediaType_Audio))
        for (const ITrackItemRef& song : ClipsOf(mSequence, time - near, time + length + near)) { // nobody speaks there
            if (song->GetMediaType() != kMediaType_Audio || !MovesWithFilm(TrackOf(mSequence, song)) ||
                BelongsToShot(mSequence, song))
                continue;
            const bool isFirst = time == kTime_Zero && song->GetStart() >= length;
            if (isFirst) MoveInTime(transaction, mSequence, SelectOne(song), -length);
            if (isFirst || (song->GetEnd() > time - near && song->GetEnd() < time + near))
                TrimOne(transaction, mSequence, song, kSequenceTrimType_Tail, length);
        }
    RunOn(transaction, mSequence, words);
    KeepVoicesAlone(transaction, mSequence, voices);
}

} // namespace Recipes
