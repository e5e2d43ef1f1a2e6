#include "Clipboard.h"

#include "Expect.h"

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
    const ITrackItemGroupRef piece(copies);
    ITrackItemGroup::Items pictures;
    piece->GetItemsOfMediaType(kMediaType_Video, pictures);
    const TickTime lead = // of sound that begins earlier
        pictures.empty() ? kTime_Zero : pictures.front()->GetStart() - piece->GetStart();
    Expect(mTime >= lead, "room for the sound that begins before its picture");
    transaction.AddAction(Place{mSequence, mEdit, copies, mTime - lead});
}

} // namespace Recipes
