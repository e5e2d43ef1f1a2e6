#include "Place.h"

#include "Expect.h"
#include "PartShots.h"
#include "RippleWithAll.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

// Every edit goes this way: ask whether it can be made, have the action made, execute it.
void Place::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mSequence);
    const bool inserts = mEdit == Edit::kInsert;
    TickTime time = mTime;
    if (inserts) time.AlignToFrame(mSequence->GetVideoFrameRate()); // a mouse lies between two pictures
    const ITrackItemGroupRef piece(mPiece);
    const TickTime offset = time - piece->GetStart();
    const SequenceResult answer =
        editor->QueryAddItems(mPiece, offset, mTrack, mSoundTrack, inserts, false, kMediaType_Video,
                              /*check nesting*/ true, nullptr, nullptr);
    Expect(answer == kSequenceResult_Ok, "room for the piece");
    const TrackTargets cutNoOtherTracks{{kMediaType_Audio, {}}}; // so music runs on
    const IActionRef add =
        editor->CreateAddItemsAction(mPiece, offset, mTrack, mSoundTrack, inserts ? cutNoOtherTracks : TrackTargets(),
                                     inserts, false, false, kMediaType_Video);
    if (inserts) {
        PartShots(transaction, mSequence, time);
        transaction.AddAction(RippleWithAll{mSequence, add, time});
        return;
    }
    // A picture without sound may cover the middle of a shot. The end of that keeps its own sound if it is cut off.
    const bool isThere = std::size_t(mTrack) < mSequence->GetTrackGroup(kMediaType_Video)->GetClipTrackCount();
    if (isThere && piece->ContainsMediaType(kMediaType_Video))
        transaction.AddAction(editor->CreateRazorTrackAction(
            kMediaType_Video, mTrack, mTime + piece->GetEnd() - piece->GetStart(), true, kMediaType_Video));
    transaction.AddAction(add);
}

} // namespace Recipes
