#include "MoveAndCloseUp.h"

#include <algorithm>

#include "Clips.h"
#include "Companions.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "PartShots.h"
#include "RippleWithAll.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

void MovePart(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd,
              const TickTime& inOffset)
{
    const ITrackItemSelectionRef part = SelectPart(inSequence, inStart, inEnd);
    if (ITrackItemGroupRef(part)->GetItemCount() > 0) // or it is a gap
        transaction.AddAction(
            ISequenceEditorRef(inSequence)
                ->CreateMoveItemsAction(part, inOffset, 0, 0, /*insert*/ false, false, false, false, kMediaType_Video));
}

} // namespace

// The part changes places with what lies between it and the new place. Nothing else moves.
void MoveAndCloseUp::Commit(ITransaction& transaction) const
{
    TickTime from = mStart, to = mEnd, place = mPlace; // marks and a mouse lie between two pictures
    for (TickTime* time : {&from, &to, &place}) time->AlignToFrame(mSequence->GetVideoFrameRate());
    const ITrackItemRef target = PictureAt(mSequence, place);
    if (target->GetEnd() == kTrackTime_Max) place = target->GetStart(); // not behind the film
    Expect(from < to, "a picture of the film between the marks");
    Expect(place < from || place > to, "another place");
    const TickTime start = std::min(from, place), end = std::max(to, place), cut = place < from ? from : to;
    ExpectUnlockedShots(mSequence, start);
    for (const TickTime& time : {start, cut, end}) CutAlong(transaction, mSequence, mAlong, time);
    const std::vector<Companion> companions = LiftCompanions(transaction, mSequence, ClipsOf(mSequence));
    for (const TickTime& time : {start, cut, end}) PartShots(transaction, mSequence, time);

    const Lengths lengths = GetLengths(mSequence);
    constexpr TickTime kAway(1'001'000.0); // in nobody's way, and whole pictures at each frame rate
    MovePart(transaction, mSequence, start, cut, kAway);
    MovePart(transaction, mSequence, cut, end, start - cut);
    MovePart(transaction, mSequence, start + kAway, cut + kAway, end - cut - kAway);
    ExpectWholeClips(mSequence, lengths);
    const FindPicture find = [&](const TickTime& time) {
        if (time < start || time >= end) return time;
        return time < cut ? time + end - cut : time + start - cut;
    };
    MoveNotes(transaction, mSequence, find);
    LandCompanions(transaction, mSequence, companions, find);
}

} // namespace Recipes
