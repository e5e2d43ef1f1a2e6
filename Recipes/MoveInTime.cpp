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
    if (ItemsOf(inClips).empty()) return; // a gap
    const ISequenceEditorRef editor(inSequence);
    const ITrackItemSelectionRef clips = editor->CopyExpandedSelection(inClips->Clone()); // their starts can be new
    const TickTime wish = ITrackItemGroupRef(clips)->GetStart() + inOffset;
    transaction.AddAction(
        editor->CreateMoveItemsAction(clips, inOffset, 0, 0, /*insert*/ false, false, false, false, kMediaType_Audio));
    AlignSound(transaction, inSequence, clips, wish);
}

void CoverNothing(const ISequenceRef& inSequence, const std::function<void()>& inMoves)
{
    std::vector<std::pair<ITrackItemRef, TickTime>> lengths;
    for (const ITrackItemRef& clip : ClipsOf(inSequence)) lengths.emplace_back(clip, clip->GetDuration());
    inMoves();
    const TickTime rounding(1, inSequence->GetVideoFrameRate()); // a moved sound can lose a part of a sample
    for (const auto& [clip, length] : lengths) {
        const IClipTrackRef track(TrackOf(inSequence, clip));
        const bool isThere = track->GetItemAt(kTrackItemType_Clip, clip->GetStart()) == clip;
        Expect(isThere && length - clip->GetDuration() < rounding, "room for " + NameOf(clip));
    }
}

void Land(ITransaction& transaction, const ISequenceRef& inSequence, const Landing& inLanding)
{
    CoverNothing(inSequence, [&] {
        for (const auto& [clip, start] : inLanding)
            MoveInTime(transaction, inSequence, SelectOne(clip), start - clip->GetStart());
    });
}

} // namespace Recipes
