#include "Place.h"

#include <algorithm>

#include "Clips.h"
#include "Companions.h"
#include "Expect.h"
#include "PartShots.h"
#include "RippleWithAll.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

// A copy lies where its original does.
bool Holds(const ITrackItemGroupRef& inPiece, const ITrackItemRef& inClip)
{
    return inPiece->FindItem(inClip) == inClip;
}

// Who places a picture looks at the pictures, and would miss the music or the voice later. So its sound may only cover
// that of pictures which it covers, too.
void ExpectNoMusic(const ISequenceRef& inSequence, const ITrackItemGroup::Items& inPictures,
                   const ITrackItemRef& inSound, const ITrackItemGroupRef& inPiece)
{
    const ITrackGroupRef tracks = inSequence->GetTrackGroup(kMediaType_Audio);
    if (inSound->GetTrackIndex() >= tracks->GetClipTrackCount()) return; // a new one
    const TickTime rounding(1, inSequence->GetAudioFrameRate());
    IClipTrack::ItemList clips;
    tracks->GetClipTrack(inSound->GetTrackIndex())
        ->GetItemsInRange(kTrackItemType_Clip, inSound->GetStart() + rounding, inSound->GetEnd() - rounding, clips);
    for (const ITrackItemRef& clip : clips) {
        if (clip->GetType() == kTrackItemType_Empty || Holds(inPiece, clip)) continue;
        const ITrackItemGroupRef link = inSequence->GetLink(clip, /*search groups*/ true);
        const auto isCovered = [&](const ITrackItemRef& picture) { // a pasted shot can have its title or cutaway
            ITrackItemGroup::Items covered;
            link->GetItemsOnTrack(kTrackItemType_Clip, kMediaType_Video, picture->GetTrackIndex(), covered);
            return !covered.empty();
        };
        Expect(link && std::ranges::any_of(inPictures, isCovered), "a track for its sound without " + NameOf(clip));
    }
}

// | A |  ->  | A |     | A |        as long as the new pictures. Music runs on.
void MakeRoom(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemGroupRef& inNewClips)
{
    ITrackItemGroup::Items clips;
    inNewClips->GetItemsOnTrack(kTrackItemType_Clip, kMediaType_Video, 0, clips);
    const bool fillsRoom = !clips.empty(); // anything else would leave black
    if (!fillsRoom) inNewClips->GetItems(clips);
    const TickTime start = clips.front()->GetStart();
    TickTime end = start;
    for (const ITrackItemRef& clip : clips) end = std::max(end, clip->GetEnd());
    const TrackTargets cutNoOtherTracks{{kMediaType_Audio, {}}};
    const IActionRef insert =
        ISequenceEditorRef(inSequence)->CreateInsertActionForTargets(start, end, cutNoOtherTracks, kMediaType_Video);
    PartShots(transaction, inSequence, start);
    transaction.AddAction(RippleWithAll{inSequence, insert, start, /*black is wanted*/ fillsRoom});
}

// Finds what belongs to the shots that will be covered. Their sound goes at once, because the new one can be shorter.
void FindPartners(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemGroupRef& inPiece,
                  const ITrackItemRef& inShot, bool inHasSound, const ITrackItemSelectionRef& ioPartners)
{
    const TickTime start = inShot->GetStart(), end = inShot->GetEnd();
    IClipTrack::ItemList shots;
    inSequence->GetTrackGroup(kMediaType_Video)
        ->GetClipTrack(0)
        ->GetItemsInRange(kTrackItemType_Clip, start, end, shots);
    for (const ITrackItemRef& shot : shots) {
        if (shot->GetType() == kTrackItemType_Empty || Holds(inPiece, shot)) continue;
        for (const ITrackItemRef& item : ItemsOf(SelectGroup(inSequence, shot)))
            if (!Holds(inPiece, item)) ioPartners->AddItem(item);
        for (const ITrackItemRef& sound : ItemsOf(SelectShot(inSequence, shot))) {
            const TickTime from = std::max(start, sound->GetStart()), to = std::min(end, sound->GetEnd());
            if (inHasSound && sound != shot && !Holds(inPiece, sound) && from < to)
                transaction.AddAction(
                    ISequenceEditorRef(inSequence)
                        ->CreateLiftTrackAction(sound->GetMediaType(), sound->GetTrackIndex(), from, to));
        }
    }
}

// A picture without sound may cover the middle of a shot. The end of that keeps its own sound if it is cut off.
void CutOffEnd(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemGroupRef& inPiece,
               const ITrackItemRef& inPicture)
{
    const ITrackGroupRef tracks = inSequence->GetTrackGroup(kMediaType_Video);
    const ORX::UInt64 track = inPicture->GetTrackIndex();
    const TickTime end = inPicture->GetEnd();
    if (track < tracks->GetClipTrackCount() &&
        !Holds(inPiece, tracks->GetClipTrack(track)->GetItemAt(kTrackItemType_Clip, end)))
        transaction.AddAction(
            ISequenceEditorRef(inSequence)
                ->CreateRazorTrackAction(kMediaType_Video, track, end, /*linked items*/ true, kMediaType_Video));
}

// The clips of the piece go over others, and what belongs to a covered shot goes with it. The new clips are those of
// the answer, at their new places. Where clips move, they cover nothing of their own.
void Overwrite(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemGroupRef& inPiece,
               const ITrackItemGroupRef& inNewClips, const IActionRef& inAdd)
{
    ITrackItemGroup::Items pictures, sounds, shots;
    inNewClips->GetItemsOfType(kTrackItemType_Clip, kMediaType_Video, pictures);
    inNewClips->GetItemsOfType(kTrackItemType_Clip, kMediaType_Audio, sounds);
    inNewClips->GetItemsOnTrack(kTrackItemType_Clip, kMediaType_Video, 0, shots);
    if (!pictures.empty())
        for (const ITrackItemRef& sound : sounds) ExpectNoMusic(inSequence, pictures, sound, inPiece);
    const auto tracks = inSequence->GetTrackGroup(kMediaType_Video)->CopyClipTracks();
    const ITrackItemSelectionRef partners = TrackItemSelectionFactory::CreateSelection();
    for (const ITrackItemRef& shot : shots) CutOffEnd(transaction, inSequence, inPiece, shot);
    for (const ITrackItemRef& shot : shots)
        FindPartners(transaction, inSequence, inPiece, shot, !sounds.empty(), partners);
    for (const ITrackItemRef& picture : pictures) { // a pasted name may not cover that of another shot
        IClipTrack::ItemList names;
        if (!shots.empty() && picture->GetTrackIndex() > 0 && picture->GetTrackIndex() < tracks.size())
            tracks[picture->GetTrackIndex()]->GetItemsInRange(kTrackItemType_Clip, picture->GetStart(),
                                                              picture->GetEnd(), names);
        for (const ITrackItemRef& name : names)
            if (name->GetType() != kTrackItemType_Empty && !Holds(inPiece, name)) partners->AddItem(name);
    }
    const std::vector<Companion> companions = LiftCompanions(transaction, inSequence, ItemsOf(partners));
    for (const ITrackItemRef& picture : pictures)
        if (picture->GetTrackIndex() > 0) CutOffEnd(transaction, inSequence, inPiece, picture);
    transaction.AddAction(inAdd);
    LandCompanions(transaction, inSequence, companions, [&](const TickTime& time) {
        const auto covers = [&](const ITrackItemRef& shot) {
            return shot->GetStart() <= time && shot->GetEnd() > time;
        };
        return std::ranges::any_of(shots, covers) ? std::nullopt : std::optional(time);
    });
}

} // namespace

// Every edit goes this way: ask whether it can be made, have the action made, execute it.
void Place::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemGroupRef piece(mPiece);
    const bool inserts = mEdit == Edit::kInsert, hasPictures = piece->ContainsMediaType(kMediaType_Video);
    TickTime time = mTime;
    if (inserts) time.AlignToFrame(mSequence->GetVideoFrameRate()); // a mouse lies between two pictures
    const auto& rate = inserts || hasPictures ? kMediaType_Video : kMediaType_Audio; // sound alone lies on its sample
    const TickTime offset = time - piece->GetStart();
    for (const auto& [type, track] : {std::pair(kMediaType_Video, mTrack), std::pair(kMediaType_Audio, mSoundTrack)})
        Expect(!piece->ContainsMediaType(type) || track <= int(mSequence->GetTrackGroup(type)->GetClipTrackCount()),
               "a track that is there, or the next one");
    ITrackItemGroupRef newClips;
    const SequenceResult answer = editor->QueryAddItems(mPiece, offset, mTrack, mSoundTrack, inserts, false, rate,
                                                        /*check nesting*/ true, nullptr, &newClips);
    Expect(answer == kSequenceResult_Ok, "room for the piece");
    if (inserts) {
        MakeRoom(transaction, mSequence, newClips);
        return transaction.AddAction(Place{mSequence, Edit::kOverwrite, mPiece, time, mTrack, mSoundTrack});
    }
    Overwrite(
        transaction, mSequence, piece, newClips,
        editor->CreateAddItemsAction(mPiece, offset, mTrack, mSoundTrack, {}, /*insert*/ false, false, false, rate));
}

void Move::Commit(ITransaction& transaction) const
{
    for (const ITrackItemRef& clip : ItemsOf(mClips))
        Expect(!TrackOf(mSequence, clip)->IsLocked(), "shots that are not locked");
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemSelectionRef clips = editor->CopyExpandedSelection(mClips);
    const ITrackItemGroupRef piece(clips);
    const auto& rate = piece->ContainsMediaType(kMediaType_Video) ? kMediaType_Video : kMediaType_Audio;
    const ITrackItemRef first = ItemsOf(clips).front();
    const bool changesShot =
        std::ranges::all_of(ItemsOf(clips), [&](const ITrackItemRef& clip) { return IsCompanion(mSequence, clip); });
    ITrackItemGroupRef newClips;
    const SequenceResult answer = editor->QueryMoveItems(clips, mOffset, mTrackOffset, mSoundTrackOffset, false, false,
                                                         rate, /*check nesting*/ true, nullptr, &newClips);
    Expect(answer == kSequenceResult_Ok, "room for the piece");
    Overwrite(transaction, mSequence, piece, newClips,
              editor->CreateMoveItemsAction(clips, mOffset, mTrackOffset, mSoundTrackOffset, /*insert*/ false, false,
                                            false, false, rate));
    if (changesShot) transaction.AddAction(GroupWithShot{mSequence, first});
}

} // namespace Recipes
