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
    const ITrackItemGroup::Items shots = ShotsOf(mClipboard);
    for (std::size_t i = 1; i < shots.size(); ++i)
        Expect(shots[i]->GetStart() == shots[i - 1]->GetEnd(), "a copy of shots that follow one another");
    const ITrackItemSelectionRef copies = mClipboard->DeepClone(); // the items themselves go on the tracks
    transaction.AddAction(Place{mSequence, mEdit, copies, mTime, /*track*/ 0, mSoundTrackOffset});
}

} // namespace Recipes
