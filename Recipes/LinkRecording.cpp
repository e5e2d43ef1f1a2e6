#include "LinkRecording.h"

#include "Clips.h"
#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

void LinkRecording::Commit(ITransaction& transaction) const
{
    Expect(mRecording != mSpeaker && mRecording->GetStart() < mSpeaker->GetEnd() &&
               mRecording->GetEnd() > mSpeaker->GetStart(),
           "a recording that runs along with the speaker");
    const ISequenceEditorRef editor(mFilm);
    const ITrackItemSelectionRef all = SelectShot(mFilm, mSpeaker), grouped = SelectOne(mSpeaker);
    all->AddItems(ItemsOf(SelectShot(mFilm, mRecording)));
    for (const ITrackItemRef& picture : {mSpeaker, mRecording}) {
        if (const ITrackItemGroupRef group = mFilm->GetGroup(picture)) { // a title goes on with its shot
            grouped->AddGroup(group);
            transaction.AddAction(editor->CreateUngroupAction(group));
        }
        if (const ITrackItemGroupRef link = mFilm->GetLink(picture, /*search groups*/ true))
            transaction.AddAction(editor->CreateUnlinkAction(link));
    }
    transaction.AddAction(editor->CreateLinkAction(all));
    if (ItemsOf(grouped).size() > 1) transaction.AddAction(editor->CreateGroupAction(grouped));
}

} // namespace Recipes
