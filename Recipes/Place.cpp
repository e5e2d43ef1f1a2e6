#include "Place.h"

#include <algorithm>

#include "Clips.h"
#include "Expect.h"
#include "PartShots.h"
#include "RippleWithAll.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

// The new clips are those of the answer, at their new places. Where clips move, they cover nothing of their own.
void PrepareOverwrite(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemGroupRef& inPiece,
                      const ITrackItemGroupRef& inNewClips)
{
    ITrackItemGroup::Items pictures, sounds;
    inNewClips->GetItemsOfType(kTrackItemType_Clip, kMediaType_Video, pictures);
    inNewClips->GetItemsOfType(kTrackItemType_Clip, kMediaType_Audio, sounds);
    if (pictures.empty()) return;

    // Who places a picture looks at the pictures, and would miss the music or the voice later. So its sound may only
    // cover that of pictures which it covers, too.
    const ITrackGroupRef tracks = inSequence->GetTrackGroup(kMediaType_Audio);
    const TickTime rounding(1, inSequence->GetAudioFrameRate());
    for (const ITrackItemRef& sound : sounds) {
        if (sound->GetTrackIndex() >= tracks->GetClipTrackCount()) continue; // a new one
        IClipTrack::ItemList clips;
        tracks->GetClipTrack(sound->GetTrackIndex())
            ->GetItemsInRange(kTrackItemType_Clip, sound->GetStart() + rounding, sound->GetEnd() - rounding, clips);
        for (const ITrackItemRef& clip : clips) {
            if (clip->GetType() == kTrackItemType_Empty || inPiece->FindItem(clip)) continue;
            const ITrackItemGroupRef link = inSequence->GetLink(clip, /*search groups*/ true);
            const auto isCovered = [&](const ITrackItemRef& picture) { // a pasted shot can have its title or cutaway
                ITrackItemGroup::Items covered;
                link->GetItemsOnTrack(kTrackItemType_Clip, kMediaType_Video, picture->GetTrackIndex(), covered);
                return !covered.empty();
            };
            Expect(link && std::ranges::any_of(pictures, isCovered), "a track for its sound without music and voices");
        }
    }

    // A picture without sound may cover the middle of a shot. The end of that keeps its own sound if it is cut off.
    const auto pictureTracks = inSequence->GetTrackGroup(kMediaType_Video)->CopyClipTracks();
    for (const ITrackItemRef& picture : pictures) {
        const std::size_t track = picture->GetTrackIndex();
        const TickTime end = picture->GetEnd();
        if (track < pictureTracks.size() &&
            !inNewClips->FindItem(kTrackItemType_Clip, kMediaType_Video, track, end) && // the next one begins there
            !inPiece->FindItem(pictureTracks[track]->GetItemAt(kTrackItemType_Clip, end)))
            transaction.AddAction(
                ISequenceEditorRef(inSequence)
                    ->CreateRazorTrackAction(kMediaType_Video, track, end, /*linked items*/ true, kMediaType_Video));
    }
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
    const bool isSound = !inserts && !piece->ContainsMediaType(kMediaType_Video); // it lies on its sample
    const auto& rate = isSound ? kMediaType_Audio : kMediaType_Video;
    ITrackItemGroupRef newClips;
    const SequenceResult answer = editor->QueryAddItems(mPiece, offset, mTrack, mSoundTrack, inserts, false, rate,
                                                        /*check nesting*/ true, nullptr, &newClips);
    Expect(answer == kSequenceResult_Ok, "room for the piece");
    const TrackTargets cutNoOtherTracks{{kMediaType_Audio, {}}}; // so music runs on
    const IActionRef add = editor->CreateAddItemsAction(
        mPiece, offset, mTrack, mSoundTrack, inserts ? cutNoOtherTracks : TrackTargets(), inserts, false, false, rate);
    if (inserts) {
        PartShots(transaction, mSequence, time);
        transaction.AddAction(RippleWithAll{mSequence, add, time});
        return;
    }
    PrepareOverwrite(transaction, mSequence, piece, newClips);
    transaction.AddAction(add);
}

void Move::Commit(ITransaction& transaction) const
{
    for (const ITrackItemRef& clip : ItemsOf(mClips))
        Expect(!TrackOf(mSequence, clip)->IsLocked(), "shots that are not locked");
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemSelectionRef clips = editor->CopyExpandedSelection(mClips);
    const ITrackItemGroupRef piece(clips);
    const auto& rate = piece->ContainsMediaType(kMediaType_Video) ? kMediaType_Video : kMediaType_Audio;
    ITrackItemGroupRef newClips;
    const SequenceResult answer = editor->QueryMoveItems(clips, mOffset, mTrackOffset, mSoundTrackOffset, false, false,
                                                         rate, /*check nesting*/ true, nullptr, &newClips);
    Expect(answer == kSequenceResult_Ok, "room for the piece");
    PrepareOverwrite(transaction, mSequence, piece, newClips);
    transaction.AddAction(editor->CreateMoveItemsAction(clips, mOffset, mTrackOffset, mSoundTrackOffset,
                                                        /*insert*/ false, false, false, false, rate));
}

} // namespace Recipes
