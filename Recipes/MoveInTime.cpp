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

Lengths GetLengths(const ISequenceRef& inSequence)
{
    Lengths lengths;
    for (const ITrackItemRef& clip : ClipsOf(inSequence)) lengths.emplace_back(clip, clip->GetDuration());
    return lengths;
}

void ExpectWholeClips(const ISequenceRef& inSequence, const Lengths& inLengths)
{
    const TickTime rounding(1, inSequence->GetVideoFrameRate()); // a moved sound can lose a part of a sample
    for (const auto& [clip, length] : inLengths) {
        const IClipTrackRef track(TrackOf(inSequence, clip));
        const bool isWhole =
            track->GetItemAt(kTrackItemType_Clip, clip->GetStart()) == clip && length - clip->GetDuration() < rounding;
        Expect(isWhole, "room for " + NameOf(clip));
    }
}

} // namespace Recipes
