#include "Place.h"

#include <algorithm>

#include "Clips.h"
#include "Companions.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "PartShots.h"
#include "RippleWithAll.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

// | A |  ->  | A | N | A |        Music runs on.
void Insert(ITransaction& transaction, const Place& inOverwrite, const ITrackItemGroupRef& inNewClips)
{
    const ISequenceRef& film = inOverwrite.mSequence;
    const ITrackItemGroup::Items shots = ShotsOf(inNewClips);
    const bool fillsRoom = !shots.empty(); // anything else would leave black
    const TickTime start = fillsRoom ? shots.front()->GetStart() : inNewClips->GetStart();
    const TickTime end = fillsRoom ? shots.back()->GetEnd() : inNewClips->GetEnd();
    Words words;
    PartShots(transaction, film, start, words);
    transaction.AddAction(RippleWithAll{film, MakeRoom(film, start, end), start, /*black is wanted*/ fillsRoom,
                                        Change{start, start, end - start}});
    transaction.AddAction(inOverwrite);
    RunOn(transaction, film, words);
}

// | A |  B  | C |  ->  | A |B| N | C |        What belongs to a covered shot goes with it.
class Overwrite {
public:
    // The new clips are those of the query, at their new places. Where clips move, they cover nothing of their own.
    Overwrite(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemGroupRef& inPiece,
              const ITrackItemGroupRef& inNewClips)
        : mTransaction(transaction), mSequence(inSequence), mOwn(ItemsOf(inPiece)), mShots(ShotsOf(inNewClips))
    {
        inNewClips->GetItemsOfType(kTrackItemType_Clip, kMediaType_Video, mPictures);
        inNewClips->GetItemsOfType(kTrackItemType_Clip, kMediaType_Audio, mSounds);
    }

    // If it is a companion, it finds a new place on its shot.
    void Lift(const ITrackItemRef& inClip)
    {
        if (IsOwn(inClip) || !IsCompanion(mSequence, inClip)) return;
        const ITrackItemGroupRef linked(SelectShot(mSequence, inClip));
        const bool isVoice = !linked->ContainsMediaType(kMediaType_Video) && inClip->GetDuration() > TickTime(1.0);
        if (isVoice && mSounds.empty()) return; // it goes on under silent pictures, as a ding does not
        ExpectUnlocked(mSequence, {inClip});
        mLifted->AddItem(inClip);
    }

    void Execute(const IActionRef& inAdd)
    {
        if (!mPictures.empty()) ExpectNoMusic();
        if (!mSounds.empty()) RollWordsBack();
        for (const ITrackItemRef& shot : mShots) CutOffEnd(shot);
        for (const ITrackItemRef& shot : mShots)
            for (const ITrackItemRef& old : FindCovered(shot)) {
                for (const ITrackItemRef& item : ItemsOf(SelectGroup(mSequence, old))) Lift(item);
                LiftLinked(old, shot);
            }
        if (!mShots.empty()) // a pasted name may not cover that of another shot
            for (const ITrackItemRef& picture : mPictures)
                for (const ITrackItemRef& old : FindCovered(picture)) Lift(old);
        const std::vector<Companion> companions = LiftCompanions(mTransaction, mSequence, ItemsOf(mLifted));
        for (const ITrackItemRef& picture : mPictures)
            if (picture->GetTrackIndex() > 0) CutOffEnd(picture);
        mTransaction.AddAction(inAdd);
        if (!mShots.empty()) EndTitlesWithShot();
        LandCompanions(mTransaction, mSequence, companions, [&](const TickTime& time) {
            const auto covers = [&](const auto& shot) { return shot->GetStart() <= time && shot->GetEnd() > time; };
            return std::ranges::any_of(mShots, covers) ? std::nullopt : std::optional(time);
        });
    }

private:
    // Early and late words go with the pictures there.
    void RollWordsBack()
    {
        for (const ITrackItemRef& shot : mShots)
            for (const ITrackItemRef& old : FindCovered(shot)) {
                if (old->GetStart() >= mShots.front()->GetStart())
                    RollSoundBack(mTransaction, mSequence, old, kSequenceTrimType_Head);
                if (old->GetEnd() <= mShots.back()->GetEnd())
                    RollSoundBack(mTransaction, mSequence, old, kSequenceTrimType_Tail);
            }
    }

    // A dragged or pasted shot can be a piece of that on which its title lay.
    void EndTitlesWithShot()
    {
        const TickTime end = mShots.back()->GetEnd();
        for (const ITrackItemRef& clip : mOwn)
            if (clip->GetMediaType() == kMediaType_Video && clip->GetType() == kTrackItemType_Clip &&
                clip->GetStart() < end && clip->GetEnd() > end && IsCompanion(mSequence, clip))
                mTransaction.AddAction(ISequenceEditorRef(mSequence)->CreateTrimAction(
                    SelectShot(mSequence, clip), kSequenceTrimType_Tail, end - clip->GetEnd(), {}));
    }

    bool IsOwn(const ITrackItemRef& inClip) const { return std::ranges::count(mOwn, inClip) > 0; }

    IClipTrack::ItemList FindCovered(const ITrackItemRef& inNewClip) const
    {
        IClipTrack::ItemList clips;
        const ITrackGroupRef tracks = mSequence->GetTrackGroup(inNewClip->GetMediaType());
        if (inNewClip->GetTrackIndex() >= tracks->GetClipTrackCount()) return clips; // a new one
        const TickTime rounding(1, mSequence->GetAudioFrameRate());
        tracks->GetClipTrack(inNewClip->GetTrackIndex())
            ->GetItemsInRange(kTrackItemType_Clip, inNewClip->GetStart() + rounding, inNewClip->GetEnd() - rounding,
                              clips);
        std::erase_if(clips, [&](const auto& clip) { return clip->GetType() == kTrackItemType_Empty || IsOwn(clip); });
        return clips;
    }

    // Who places a picture looks at the pictures, and would miss the music or the voice later. So its sound may only
    // cover that of pictures which it covers, too, and no word beside them.
    void ExpectNoMusic() const
    {
        const TickTime frame(1, mSequence->GetVideoFrameRate());
        const ITrackItemGroup::Items& pictures = mShots.empty() ? mPictures : mShots;
        const TickTime start = pictures.front()->GetStart() - frame;
        const TickTime end = std::ranges::max(pictures, {}, &ITrackItem::GetEnd)->GetEnd() + frame;
        for (const ITrackItemRef& sound : mSounds)
            for (const ITrackItemRef& clip : FindCovered(sound)) {
                const ITrackItemGroupRef link = mSequence->GetLink(clip, /*search groups*/ true);
                const auto isCovered =
                    [&](const ITrackItemRef& picture) { // a pasted shot can have its title or cutaway
                        return link->ContainsTrack(picture->GetTrackIndex(), kMediaType_Video);
                    };
                const bool isBeside = std::max(clip->GetStart(), sound->GetStart()) < start ||
                                      std::min(clip->GetEnd(), sound->GetEnd()) > end;
                Expect(link && !isBeside && std::ranges::any_of(mPictures, isCovered),
                       "a track for its sound without " + NameOf(clip));
            }
    }

    // A picture without sound may cover the middle of a shot. The end of that keeps its own sound if it is cut off.
    void CutOffEnd(const ITrackItemRef& inPicture)
    {
        const TickTime end = inPicture->GetEnd();
        for (const ITrackItemRef& old : FindCovered(inPicture))
            if (old->GetEnd() > end) CutTracks(mTransaction, mSequence, {TrackOf(mSequence, old)}, end);
    }

    // A recording would hide the new pictures, and an old word could be heard after a short new sound.
    void LiftLinked(const ITrackItemRef& inOld, const ITrackItemRef& inShot)
    {
        for (const ITrackItemRef& item : ItemsOf(SelectShot(mSequence, inOld))) {
            const TickTime start = std::max(inShot->GetStart(), item->GetStart());
            const TickTime end = std::min(inShot->GetEnd(), item->GetEnd());
            if (mSounds.empty() && item->GetMediaType() == kMediaType_Audio) continue;
            if (item != inOld && !IsOwn(item) && start < end)
                mTransaction.AddAction(ISequenceEditorRef(mSequence)->CreateLiftTrackAction(
                    item->GetMediaType(), item->GetTrackIndex(), start, end));
        }
    }

    ITransaction& mTransaction;
    const ISequenceRef mSequence;
    const ITrackItemGroup::Items mOwn;                 // those of the piece
    ITrackItemGroup::Items mShots, mPictures, mSounds; // the new ones
    const ITrackItemSelectionRef mLifted = TrackItemSelectionFactory::CreateSelection();
};

} // namespace

// Every edit goes this way: ask whether it can be made, have the action made, execute it.
void Place::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemGroupRef piece(mPiece);
    const bool isEmpty = mSequence->GetTrackGroup(kMediaType_Video)->GetClipTrackCount() == 0;
    const bool inserts = mEdit == Edit::kInsert && !isEmpty, hasPictures = piece->ContainsMediaType(kMediaType_Video);
    TickTime time = mTime;
    if (inserts) time.AlignToFrame(mSequence->GetVideoFrameRate()); // a mouse lies between two pictures
    const auto& rate = inserts || hasPictures ? kMediaType_Video : kMediaType_Audio; // sound alone lies on its sample
    const TickTime offset = time - piece->GetStart();
    for (const ITrackItemRef& clip : ItemsOf(mPiece)) {
        const ITrackGroupRef tracks = mSequence->GetTrackGroup(clip->GetMediaType());
        const int track = clip->GetMediaType() == kMediaType_Video ? mTrack : mSoundTrack;
        const ORX::UInt64 index = clip->GetTrackIndex() + track, count = tracks->GetClipTrackCount();
        Expect(track <= int(count), "a track that is there, or the next one");
        if (index < count && ITrackRef(tracks->GetClipTrack(index))->IsLocked()) // the engine would take another one
            Expect(false, "an unlocked track for " + NameOf(clip));
    }
    ITrackItemGroupRef newClips;
    const SequenceResult answer = editor->QueryAddItems(mPiece, offset, mTrack, mSoundTrack, inserts, false, rate,
                                                        /*check nesting*/ true, nullptr, &newClips);
    Expect(answer == kSequenceResult_Ok, "room for the piece");
    if (inserts) return Insert(transaction, {mSequence, Edit::kOverwrite, mPiece, time, mTrack, mSoundTrack}, newClips);
    Overwrite(transaction, mSequence, piece, newClips)
        .Execute(editor->CreateAddItemsAction(mPiece, offset, mTrack, mSoundTrack, {}, /*insert*/ false, false, false,
                                              rate));
    AlignSound(transaction, mSequence, mPiece, time);
}

void Move::Commit(ITransaction& transaction) const
{
    ExpectUnlocked(mSequence, ItemsOf(mClips));
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemSelectionRef clips = editor->CopyExpandedSelection(mClips);
    const ITrackItemGroupRef piece(clips);
    const auto& rate = piece->ContainsMediaType(kMediaType_Video) ? kMediaType_Video : kMediaType_Audio;
    const ITrackItemRef first = ItemsOf(clips).front();
    const TickTime start = piece->GetStart();
    const bool changesShot =
        std::ranges::all_of(ItemsOf(clips), [&](const ITrackItemRef& clip) { return IsCompanion(mSequence, clip); });
    ITrackItemGroupRef newClips;
    const SequenceResult answer = editor->QueryMoveItems(clips, mOffset, mTrackOffset, mSoundTrackOffset, false, false,
                                                         rate, /*check nesting*/ true, nullptr, &newClips);
    Expect(answer == kSequenceResult_Ok, "room for the piece");
    const auto placeOf = [](const ITrackItemRef& clip) { return std::pair(clip->GetStart(), clip->GetTrackIndex()); };
    const bool isThere = std::ranges::equal(ItemsOf(clips), ItemsOf(newClips), {}, placeOf, placeOf);
    if (isThere) return; // or its transitions would go
    Overwrite overwrite(transaction, mSequence, piece, newClips);
    for (const ITrackItemRef& shot : ShotsOf(clips))
        for (const ITrackItemRef& item : ItemsOf(SelectGroup(mSequence, shot)))
            overwrite.Lift(item); // a title on another piece of the shot
    overwrite.Execute(editor->CreateMoveItemsAction(clips, mOffset, mTrackOffset, mSoundTrackOffset, /*insert*/ false,
                                                    false, false, false, rate));
    AlignSound(transaction, mSequence, clips, std::max(start + mOffset, kTime_Zero));
    if (changesShot) transaction.AddAction(GroupWithShot{mSequence, first});
}

} // namespace Recipes
