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

void Land(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips,
          const TickTime& inStart)
{
    const ITrackItemGroupRef clips(inClips->Clone()); // it finds its items by their starts, and those are new
    const TickTime offset = inStart - clips->GetStart();
    if (offset == kTime_Zero) return;                                           // it has come with its picture
    const TickTime rounding = TickTime(1, inSequence->GetVideoFrameRate()) / 2; // sound can end between two pictures
    for (const ITrackItemRef& clip : ItemsOf(clips))
        for (const ITrackItemRef& other :
             ClipsOf(inSequence, clip->GetStart() + offset + rounding, clip->GetEnd() + offset - rounding)) {
            const bool isLater = clip->GetStart() + offset > other->GetStart();
            Expect(clips->FindItem(other) || TrackOf(inSequence, other) != TrackOf(inSequence, clip),
                   "room for " + NameOf(isLater ? clip : other) + ", or a shorter " + NameOf(isLater ? other : clip));
        }
    MoveInTime(transaction, inSequence, inClips, offset);
}

} // namespace Recipes
