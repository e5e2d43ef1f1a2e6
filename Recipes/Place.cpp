#include "Place.h"

#include <algorithm>

#include "Clips.h"
#include "Companions.h"
#include "Expect.h"
#include "LayOver.h"
#include "MoveInTime.h"
#include "PartShots.h"
#include "RippleWithAll.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

//     V | A | B |          V | A | Card | B |        Nobody speaks on the card.
//     A | 1 | 2 |    ->    A |    1     | 2 |
static void PlayOn(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inTime,
                   const TickTime& inLength)
{
    const TickTime near(0.5), end = inTime + inLength; // a cut can have been rolled
    const auto isMusic = [&](const ITrackItemRef& clip) {
        return clip->GetMediaType() == kMediaType_Audio && MovesWithFilm(TrackOf(inSequence, clip)) &&
               !BelongsToShot(inSequence, clip);
    };
    const ITrackItemGroup::Items clips = ClipsOf(inSequence, inTime - near, end + near);
    for (const ITrackItemRef& song : clips)
        if (isMusic(song) && song->GetEnd() < end && std::ranges::any_of(clips, [&](const ITrackItemRef& next) {
                return next->GetStart() >= song->GetEnd() && isMusic(next);
            }))
            TrimOne(transaction, inSequence, song, kSequenceTrimType_Tail, inLength);
}

// | A |  ->  | A | N | A |        An insert makes room first. Music runs on.
void Place::Commit(ITransaction& transaction) const
{
    const ITrackItemGroup::Items shots = ShotsOf(mPiece);
    const bool fillsRoom = !shots.empty() && mTrack == 0; // anything else would leave black
    const bool isPhoto = !ITrackItemGroupRef(mPiece)->ContainsMediaType(kMediaType_Audio);
    const TickTime end = fillsRoom ? shots.back()->GetEnd() : ITrackItemGroupRef(mPiece)->GetEnd();
    const TickTime length = end - StartOf(mPiece);
    const Voices voices = FindVoices(mSequence, mTime, mTime + length);
    TickTime time = mTime;
    Words words;
    if (mEdit == Edit::kInsert && mSequence->GetTrackGroup(kMediaType_Video)->GetClipTrackCount() > 0) {
        time.AlignToFrame(mSequence->GetVideoFrameRate()); // a mouse lies between two pictures
        const TickTime before = time - TickTime(1, mSequence->GetVideoFrameRate());
        const bool isOverSpeech = IsSilent(mSequence, PictureAt(mSequence, before)) &&
                                  IsSilent(mSequence, PictureAt(mSequence, time)) && SpeaksOn(mSequence, time);
        Expect(!isPhoto || !fillsRoom || !isOverSpeech, "an overwrite, since somebody speaks on across it");
        PartShots(transaction, mSequence, time, &words);
        transaction.AddAction(RippleWithAll{mSequence, MakeRoom(mSequence, time, time + length), time,
                                            /*black is wanted*/ fillsRoom, Change{time, time, length}});
    }
    transaction.AddAction(LayOver{mSequence, mPiece, time, mTrack, mSoundTrack});
    if (mEdit == Edit::kInsert && fillsRoom && isPhoto) PlayOn(transaction, mSequence, time, length);
    RunOn(transaction, mSequence, words);
    KeepVoicesAlone(transaction, mSequence, voices);
}

} // namespace Recipes
