#include "Clipboard.h"

#include <algorithm>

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
    transaction.AddAction(Place{mSequence, Edit::kOverwrite, copies, std::max(mTime - lead, kTime_Zero)});
}

} // namespace Recipes
