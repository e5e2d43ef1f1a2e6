#include "Place.h"

#include <algorithm>

#include "Clips.h"
#include "Expect.h"
#include "PartShots.h"
#include "RippleWithAll.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

// The sound of a cutaway covers no music and no voice: only that of a cutaway which its picture covers, too. It also
// stays out of their pauses: later they need the room, and a mixer takes it for the voice.
int FindSoundTrack(const ISequenceRef& inSequence, const ITrackItemGroupRef& inPiece, const TickTime& inTime,
                   int inTrack)
{
    const bool isCutaway = inTrack > 0 && inPiece->ContainsMediaType(kMediaType_Video);
    if (!isCutaway || !inPiece->ContainsMediaType(kMediaType_Audio)) return inTrack;
    const TickTime end = inTime + inPiece->GetEnd() - inPiece->GetStart();
    int free = inTrack;
    for (const ITrackItemRef& clip : ClipsOf(inSequence)) {
        if (clip->GetMediaType() != kMediaType_Audio || int(clip->GetTrackIndex()) < free) continue;
        const ITrackItemGroupRef link = inSequence->GetLink(clip, /*search groups*/ true);
        ITrackItemGroup::Items pictures;
        if (link) link->GetItemsOfMediaType(kMediaType_Video, pictures);
        const bool isApart = clip->GetEnd() <= inTime || clip->GetStart() >= end;
        const bool canStay = std::ranges::any_of(pictures, [&](const ITrackItemRef& picture) {
            const int track = int(picture->GetTrackIndex());
            return track == inTrack || (track > 0 && isApart);
        });
        if (!canStay) free = int(clip->GetTrackIndex()) + 1;
    }
    return free;
}

} // namespace

// Every edit goes this way: ask whether it can be made, have the action made, execute it.
void Place::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mSequence);
    const bool inserts = mEdit == Edit::kInsert;
    TickTime time = mTime;
    if (inserts) time.AlignToFrame(mSequence->GetVideoFrameRate()); // a mouse lies between two pictures
    const ITrackItemGroupRef piece(mPiece);
    const TickTime offset = time - piece->GetStart();
    const int soundTrack = FindSoundTrack(mSequence, piece, time, mTrack);
    const SequenceResult answer =
        editor->QueryAddItems(mPiece, offset, mTrack, soundTrack, inserts, false, kMediaType_Video,
                              /*check nesting*/ true, nullptr, nullptr);
    Expect(answer == kSequenceResult_Ok, "room for the piece");
    const TrackTargets cutNoOtherTracks{{kMediaType_Audio, {}}}; // so music runs on
    const IActionRef add =
        editor->CreateAddItemsAction(mPiece, offset, mTrack, soundTrack, inserts ? cutNoOtherTracks : TrackTargets(),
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
