#include "Clipboard.h"

#include <algorithm>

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
    TickTime start = piece->GetStart(), end = start; // of the pictures: sound can begin earlier
    if (!pictures.empty()) start = pictures.front()->GetStart();
    for (const ITrackItemRef& picture : pictures) end = std::max(end, picture->GetEnd());
    const TickTime lead = start - piece->GetStart();
    Expect(mEdit == Edit::kOverwrite || pictures.empty() || (lead == kTime_Zero && end == piece->GetEnd()),
           "sound that begins and ends with its pictures");
    Expect(mTime >= lead, "room for the sound that begins before its picture");
    transaction.AddAction(Place{mSequence, mEdit, copies, mTime - lead});
}

} // namespace Recipes
