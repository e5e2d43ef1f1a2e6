#include "MoveAndCloseUp.h"

#include <algorithm>

#include "Clips.h"
#include "Companions.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "PartShots.h"
#include "SelectPart.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

// The part changes places with what lies between it and the new place. Nothing else moves.
void MoveAndCloseUp::Commit(ITransaction& transaction) const
{
    TickTime from = mStart, to = mEnd, place = mPlace; // marks and a mouse lie between two pictures
    const ITrackItemGroup::Items shots = ShotsOf(mSequence);
    const TickTime last = shots.empty() ? mSequence->GetEnd() : shots.back()->GetEnd();
    for (TickTime* time : {&from, &to, &place}) // not behind the film
        (*time = std::min(*time, last)).AlignToFrame(mSequence->GetVideoFrameRate());
    Expect(from < to, "a picture of the film between the marks");
    Expect(place < from || place > to, "another place");
    const TickTime start = std::min(from, place), end = std::max(to, place), cut = place < from ? from : to;
    ExpectUnlockedShots(mSequence, start);
    Words words;
    for (const TickTime& time : {start, cut, end}) PartShots(transaction, mSequence, time, words, mAlong);
    const std::vector<Companion> companions = LiftCompanions(transaction, mSequence, ClipsOf(mSequence));
    const ITrackItemSelectionRef first = SelectPart(mSequence, start, cut);
    const ITrackItemSelectionRef second = SelectPart(mSequence, cut, end);
    CoverNothing(mSequence, [&] {
        MoveInTime(transaction, mSequence, first, kAway);
        MoveInTime(transaction, mSequence, second, start - cut);
        MoveInTime(transaction, mSequence, first, end - cut - kAway);
    });
    const FindPicture find = [&](const TickTime& time) {
        if (time < start || time >= end) return time;
        return time < cut ? time + end - cut : time + start - cut;
    };
    RunOn(transaction, mSequence, words);
    MoveNotes(transaction, mSequence, find);
    LandCompanions(transaction, mSequence, companions, find);
}

} // namespace Recipes
