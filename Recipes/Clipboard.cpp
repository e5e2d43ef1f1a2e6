#include "Clipboard.h"

#include "Expect.h"
#include "Place.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

ITrackItemSelectionRef Copy(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inSelection)
{
    const ITrackItemSelectionRef all = inSelection->Clone(); // CopyExpandedSelection would leave out what is locked
    inSequence->AddTransitionsToSelection(all);
    inSequence->SyncSelectionLinksAndGroups(all);
    return all->DeepClone();
}

void Paste::Commit(ITransaction& transaction) const
{
    const ITrackItemSelectionRef copies = mClipboard->DeepClone(); // the items themselves go on the tracks
    ITrackItemGroup::Items pictures;
    ITrackItemGroupRef(copies)->GetItemsOfMediaType(kMediaType_Video, pictures);
    const TickTime start = ITrackItemGroupRef(copies)->GetStart();
    const TickTime lead =
        pictures.empty() ? kTime_Zero : pictures.front()->GetStart() - start; // of sound that begins earlier
    Expect(mTime >= lead, "room for the sound that begins before its picture");
    transaction.AddAction(Place{mSequence, Edit::kOverwrite, copies, mTime - lead});
}

} // namespace Recipes
