#include "Clipboard.h"

#include "Clips.h"
#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

//     V | A | Photo |          V | A |
//     A |     A     |    ->    A | A |        Beside it, somebody else speaks at the new place.
static void TrimToPictures(const ITrackItemSelectionRef& inCopies)
{
    const ITrackItemGroup::Items shots = ShotsOf(inCopies);
    if (shots.empty()) return;
    for (const ITrackItemRef& clip : ItemsOf(inCopies)) {
        const IClipTrackItemRef item(clip);
        if (!item || (clip->GetMediaType() == kMediaType_Audio && !item->IsLinked())) continue; // or it is a voice
        const TickTime start = std::max(clip->GetStart(), shots.front()->GetStart()),
                       end = std::min(clip->GetEnd(), shots.back()->GetEnd()), rounding(0.001);
        if (start >= end || end - start + rounding > clip->GetDuration()) continue;
        for (const ITransitionTrackItemRef& fade : {item->GetHeadTransition(), item->GetTailTransition()})
            if (const ITrackItemRef each(fade); each && (each->GetStart() < start || each->GetEnd() > end))
                inCopies->RemoveItem(each);
        const IClipRef source = ClipOf(clip);
        const TickTime first = source->GetInPoint() + start - clip->GetStart();
        for (const IActionRef& trim :
             {source->CreateSetInPointAction(first), source->CreateSetOutPointAction(first + end - start),
              clip->CreateSetStartAction(start), clip->CreateSetEndAction(end)})
            ExecuteActionWithoutUndoOrNotification(trim);
    }
}

ITrackItemSelectionRef Copy(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inSelection)
{
    const ITrackItemSelectionRef all = inSelection->Clone(); // CopyExpandedSelection would leave out what is locked
    inSequence->AddTransitionsToSelection(all);
    inSequence->SyncSelectionLinksAndGroups(all);
    const ITrackItemSelectionRef copies = all->DeepClone();
    TrimToPictures(copies);
    return copies;
}

void Paste::Commit(ITransaction& transaction) const
{
    const ITrackItemGroup::Items shots = ShotsOf(mClipboard);
    for (std::size_t i = 1; i < shots.size(); ++i)
        Expect(shots[i]->GetStart() == shots[i - 1]->GetEnd(), "a copy of shots that follow one another");
    const ITrackItemSelectionRef copies = mClipboard->DeepClone(); // the items themselves go on the tracks
    transaction.AddAction(Place{mSequence, mEdit, copies, mTime, /*track*/ 0, mSoundTrackOffset});
}

} // namespace Recipes
