#include "TurnRound.h"

#include <cmath>

#include "BE/Core/ICompoundAction.h"
#include "Clips.h"
#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

// Sound that begins before its picture, or runs on, turns another piece of the source round. So it is slipped.
void TurnRound::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mSequence);
    const ICompoundActionRef turn = CreateCompoundAction();
    for (const ITrackItemRef& item : ItemsOf(SelectShot(mSequence, mPicture))) {
        Expect(!TrackOf(mSequence, item)->IsLocked(), "shots that are not locked");
        turn->AddAction(ClipOf(item)->CreateSetPlayBackwardsAction(!ClipOf(item)->GetPlayBackwards()));
        const TickTime lead = mPicture->GetStart() - item->GetStart(), tail = item->GetEnd() - mPicture->GetEnd();
        if (lead == tail) continue;
        // Before it is turned the same source is the other way. A query answers whole pictures.
        const TickTime missing =
            tail - lead - editor->QuerySlip(SelectOne(item), tail - lead, kMediaType_Video, nullptr);
        Expect(std::abs(missing.ToSeconds()) < TickTime(1, mSequence->GetVideoFrameRate()).ToSeconds(),
               "enough footage");
        turn->AddAction(editor->CreateSlipAction(SelectOne(item), lead - tail));
    }
    transaction.AddAction(IActionRef(turn));
}
