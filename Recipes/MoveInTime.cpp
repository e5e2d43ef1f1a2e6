#include "MoveInTime.h"

#include "Clips.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

void AlignSound(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips,
                const TickTime& inWish)
{
    const ISequenceEditorRef editor(inSequence);
    const ITrackItemSelectionRef clips = inClips->Clone(); // it finds its items by their starts, and those are new
    if (ITrackItemGroupRef(clips)->ContainsMediaType(kMediaType_Video)) return;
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

std::vector<Fade> FindFades(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const IClipTrackRef track(TrackOf(inSequence, inClip));
    const IClipTrackItemRef clip(inClip);
    std::vector<Fade> fades;
    for (const ITransitionTrackItemRef& fade : {clip->GetHeadTransition(), clip->GetTailTransition()})
        if (fade)
            fades.push_back({fade, track->GetTransitionOutgoingItem(fade), track->GetTransitionIncomingItem(fade)});
    return fades;
}

void AddFades(ITransaction& transaction, const ISequenceRef& inSequence, const std::vector<Fade>& inFades)
{
    for (const auto& [fade, before, after] : inFades)
        if (before && after && IsThere(inSequence, ITrackItemRef(before)) &&
            ItemBeside(inSequence, ITrackItemRef(before), kSequenceTrimType_Tail) == after &&
            !after->GetHeadTransition())
            transaction.AddAction(inSequence->CreateAddTransitionAction(fade, before, after));
}

ITrackItemRef FindInWay(const ISequenceRef& inSequence, const ITrackItemRef& inClip, const TickTime& inStart)
{
    const TickTime rounding = TickTime(1, inSequence->GetVideoFrameRate()) / 2; // sound can end between two pictures
    for (const ITrackItemRef& other :
         ClipsOf(inSequence, inStart + rounding, inStart + inClip->GetDuration() - rounding))
        if (other != inClip && TrackOf(inSequence, other) == TrackOf(inSequence, inClip)) return other;
    return nullptr;
}

TickTime TrimOne(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inItem,
                 SequenceTrimType inSide, const TickTime& inWish)
{
    const ISequenceEditorRef editor(inSequence);
    const TickTime way = editor->QueryTrim(SelectOne(inItem), inSide, inWish, {}, kMediaType_Any, nullptr);
    if (way != kTime_Zero) transaction.AddAction(editor->CreateTrimAction(SelectOne(inItem), inSide, way, {}));
    return way;
}

} // namespace Recipes
