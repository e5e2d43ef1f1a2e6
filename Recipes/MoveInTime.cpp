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

ITrackItemRef FindInWay(const ISequenceRef& inSequence, const ITrackItemRef& inClip, const TickTime& inStart)
{
    const TickTime rounding = TickTime(1, inSequence->GetVideoFrameRate()) / 2; // sound can end between two pictures
    for (const ITrackItemRef& other :
         ClipsOf(inSequence, inStart + rounding, inStart + inClip->GetDuration() - rounding))
        if (TrackOf(inSequence, other) == TrackOf(inSequence, inClip)) return other;
    return nullptr;
}

void Land(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips,
          const TickTime& inStart)
{
    const TickTime offset = inStart - ITrackItemGroupRef(inClips->Clone())->GetStart(); // their starts can be new
    if (offset == kTime_Zero) return;                                                   // it has come with its picture
    for (const ITrackItemRef& clip : ItemsOf(inClips))
        if (const ITrackItemRef other = FindInWay(inSequence, clip, clip->GetStart() + offset)) {
            const bool isLater = clip->GetStart() + offset > other->GetStart();
            Expect(false,
                   "room for " + NameOf(isLater ? clip : other) + ", or a shorter " + NameOf(isLater ? other : clip));
        }
    MoveInTime(transaction, inSequence, inClips, offset);
}

} // namespace Recipes
