#include "LinkRecording.h"

#include "Clips.h"

using namespace BE;
using namespace kelmediatypes;

void LinkRecording::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mFilm);
    const ITrackItemSelectionRef all = SelectShot(mFilm, mSpeaker), grouped = SelectOne(mSpeaker);
    for (const ITrackItemRef& item : ItemsOf(SelectShot(mFilm, mRecording))) all->AddItem(item);
    for (const ITrackItemRef& picture : {mSpeaker, mRecording}) {
        if (const ITrackItemGroupRef group = mFilm->GetGroup(picture)) { // a title goes on with its shot
            for (const ITrackItemRef& item : ItemsOf(SelectClip(mFilm, picture))) grouped->AddItem(item);
            transaction.AddAction(editor->CreateUngroupAction(group));
        }
        if (const ITrackItemGroupRef link = mFilm->GetLink(picture, /*search groups*/ true))
            transaction.AddAction(editor->CreateUnlinkAction(link));
    }
    transaction.AddAction(editor->CreateLinkAction(all));
    if (ItemsOf(grouped).size() > 1) transaction.AddAction(editor->CreateGroupAction(grouped));
}
