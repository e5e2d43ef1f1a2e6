#include "Clipboard.h"

#include "Clips.h"
#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

//     V | A | Photo |          V | A |
//     A |     A     |    ->    A | A |        Beside it, somebody else speaks at the new place.
static void TakeWordsBack(const ITrackItemSelectionRef& inCopies)
{
    const ITrackItemGroup::Items shots = ShotsOf(inCopies);
    for (const ITrackItemRef& sound : ItemsOf(inCopies)) {
        if (shots.empty() || sound->GetMediaType() != kMediaType_Audio || !IClipTrackItemRef(sound) ||
            !IClipTrackItemRef(sound)->IsLinked())
            continue;
        const TickTime start = std::max(sound->GetStart(), shots.front()->GetStart()),
                       end = std::min(sound->GetEnd(), shots.back()->GetEnd());
        if (start >= end) continue;
        const IClipRef clip = ClipOf(sound);
        const TickTime first = clip->GetInPoint() + start - sound->GetStart();
        for (const IActionRef& trim :
             {clip->CreateSetInPointAction(first), clip->CreateSetOutPointAction(first + end - start),
              sound->CreateSetStartAction(start), sound->CreateSetEndAction(end)})
            ExecuteActionWithoutUndoOrNotification(trim);
    }
}

ITrackItemSelectionRef Copy(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inSelection)
{
    const ITrackItemSelectionRef all = inSelection->Clone(); // CopyExpandedSelection would leave out what is locked
    inSequence->AddTransitionsToSelection(all);
    inSequence->SyncSelectionLinksAndGroups(all);
    const ITrackItemSelectionRef copies = all->DeepClone();
    TakeWordsBack(copies);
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
