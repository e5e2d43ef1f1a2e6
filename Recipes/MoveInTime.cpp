#include "MoveInTime.h"

#include "Clips.h"
#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

void AlignSound(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips,
                const TickTime& inWish)
{
    const ISequenceEditorRef editor(inSequence);
    const ITrackItemSelectionRef clips = inClips->Clone(); // it finds its items by their starts, and those are new
    const bool isPicture = TickTime(inWish).AlignToFrame(inSequence->GetVideoFrameRate()) == inWish;
    if (!isPicture || ITrackItemGroupRef(clips)->ContainsMediaType(kMediaType_Video)) return;
    const TickTime rest = inWish - ITrackItemGroupRef(clips)->GetStart();
    const TickTime possible = editor->QuerySlide(clips, rest, kMediaType_Any, nullptr); // sound can end there
    if (possible != kTime_Zero) transaction.AddAction(editor->CreateSlideAction(clips, possible));
}

void MoveInTime(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips,
                const TickTime& inOffset)
{
    const ISequenceEditorRef editor(inSequence);
    const ITrackItemSelectionRef clips = editor->CopyExpandedSelection(inClips);
    const TickTime wish = ITrackItemGroupRef(clips)->GetStart() + inOffset;
    transaction.AddAction(
        editor->CreateMoveItemsAction(clips, inOffset, 0, 0, /*insert*/ false, false, false, false, kMediaType_Audio));
    AlignSound(transaction, inSequence, clips, wish);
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
