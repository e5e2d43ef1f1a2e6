#include "MoveInTime.h"

#include "Clips.h"
#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

// Sound moves by whole samples. So it would begin a little before its picture: at 29.97 a picture has no whole samples.
void MoveInTime(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips,
                const TickTime& inOffset)
{
    const TickTime sample(1, inSequence->GetAudioFrameRate());
    const ISequenceEditorRef editor(inSequence);
    const TickTime start = ITrackItemGroupRef(inClips)->GetStart(), wish = start + inOffset;
    TickTime picture = wish + sample;
    picture.AlignToFrame(inSequence->GetVideoFrameRate());
    const bool isPicture = picture + sample >= wish;
    transaction.AddAction(editor->CreateMoveItemsAction(
        editor->CopyExpandedSelection(inClips), isPicture ? picture - start : inOffset, 0, 0, /*insert*/ false, false,
        false, false, isPicture ? kMediaType_Video : kMediaType_Audio));
}

TickTime GetLengthOfClips(const ISequenceRef& inSequence)
{
    TickTime length;
    for (const ITrackItemRef& clip : ClipsOf(inSequence)) length += clip->GetDuration();
    return length;
}

void ExpectAllOfClips(const ISequenceRef& inSequence, const TickTime& inLength)
{
    const TickTime rounding(1, inSequence->GetVideoFrameRate()); // a moved sound can lose a part of a sample
    Expect(inLength - GetLengthOfClips(inSequence) < rounding, "room on all tracks");
}

} // namespace Recipes
