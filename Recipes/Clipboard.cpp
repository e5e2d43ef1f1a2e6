#include "Clipboard.h"

#include "Clips.h"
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
    const ITrackItemGroup::Items shots = ShotsOf(copies);          // their sound, or a cutaway, can begin earlier
    const TickTime start = ITrackItemGroupRef(copies)->GetStart();
    const TickTime lead = shots.empty() ? kTime_Zero : shots.front()->GetStart() - start;
    Expect(mTime >= lead, "room for the sound that begins before its picture");
    transaction.AddAction(Place{mSequence, mEdit, copies, mTime - lead, /*track*/ 0, mSoundTrackOffset});
}

} // namespace Recipes
