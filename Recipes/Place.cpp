#include "Place.h"

#include <algorithm>

#include "Clips.h"
#include "CutWithWords.h"
#include "LayOver.h"
#include "MoveInTime.h"
#include "PartShots.h"
#include "RippleWithAll.h"
#include "Voices.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

// | A |  ->  | A | N | A |        An insert makes room first. Music runs on.
void Place::Commit(ITransaction& transaction) const
{
    const ITrackItemGroup::Items shots = ShotsOf(mPiece);
    const bool fillsRoom = !shots.empty() && mTrack == 0; // anything else would leave black
    const bool isPhoto = !ITrackItemGroupRef(mPiece)->ContainsMediaType(kMediaType_Audio);
    const bool speaks = std::ranges::any_of(ItemsOf(mPiece), IsLoud);
    const TickTime end = fillsRoom ? shots.back()->GetEnd() : ITrackItemGroupRef(mPiece)->GetEnd();
    const TickTime length = end - StartOf(mPiece);
    const Voices voices = FindVoices(mSequence, mTime, mTime + length);
    TickTime time = mTime;
    Words words;
    if (mEdit == Edit::kInsert && mSequence->GetTrackGroup(kMediaType_Video)->GetClipTrackCount() > 0) {
        time.AlignToFrame(mSequence->GetVideoFrameRate()); // a mouse lies between two pictures
        time = CutWithWords(transaction, mSequence, time, {speaks, speaks});
        if (isPhoto && fillsRoom) ExpectNoPause(mSequence, time);
        PartShots(transaction, mSequence, time, &words);
        transaction.AddAction(RippleWithAll{mSequence, MakeRoom(mSequence, time, time + length), time,
                                            /*black is wanted*/ fillsRoom, Change{time, time, length},
                                            /*songs are parted*/ speaks || shots.empty() || !Hides(shots.front())});
    }
    transaction.AddAction(LayOver{mSequence, mPiece, time, mTrack, mSoundTrack});
    RunOn(transaction, mSequence, words);
    KeepVoicesAlone(transaction, mSequence, voices, mEdit == Edit::kInsert ? Change{time, time, length} : Change{});
}

} // namespace Recipes
