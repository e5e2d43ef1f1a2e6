#include "PlaceSound.h"

#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

void PlaceSound::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mFilm);
    const SequenceResult answer =
        editor->QueryAddItems(mSound, mTime, 0, mTrack, /*insert*/ false, false, kMediaType_Audio,
                              /*check nesting*/ true, nullptr, nullptr);
    Expect(answer == kSequenceResult_Ok, "room for the sound");
    transaction.AddAction(editor->CreateAddItemsActionWithoutTargets(mSound, mTime, 0, mTrack, /*insert*/ false, false,
                                                                     false, kMediaType_Audio));
}
