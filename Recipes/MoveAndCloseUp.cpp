#include "MoveAndCloseUp.h"

#include <algorithm>

#include "Clips.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "PartShots.h"
#include "RippleWithAll.h"
#include "SelectPart.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

// The part waits aside while the film closes up, and opens where it comes in again.
struct ChangePlaces {
    ISequenceRef mSequence;
    TickTime mStart, mEnd, mPlace; // the place after the film has closed up

    void Commit(ITransaction& transaction) const
    {
        const ITrackItemSelectionRef part = SelectPart(mSequence, mStart, mEnd);
        const TickTime length = mEnd - mStart;
        MoveInTime(transaction, mSequence, part, kAway);
        transaction.AddAction(
            ISequenceEditorRef(mSequence)->CreateExtractTrackAction(kMediaType_Video, 0, mStart, mEnd));
        transaction.AddAction(MakeRoom(mSequence, mPlace, mPlace + length));
        MoveInTime(transaction, mSequence, part, mPlace - mStart - kAway);
    }
};

} // namespace

// | A | B | C |  ->  | B | C | A |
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
    Words words;
    for (const TickTime& time : {start, cut, end}) PartShots(transaction, mSequence, time, &words, mAlong);
    const auto find = [=](const TickTime& time) { return time < cut ? time + end - cut : time + start - cut; };
    const ChangePlaces edit{mSequence, from, to, place < from ? place : place - (to - from)};
    transaction.AddAction(RippleWithAll{mSequence, CreateAction(edit), end, /*black is wanted*/ false,
                                        Change{start, end, kTime_Zero, find}});
    RunOn(transaction, mSequence, words);
}

} // namespace Recipes
