#include "Place.h"

#include <algorithm>

#include "BE/Core/ICompoundAction.h"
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
    PartShots(transaction, film, start, &words);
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

    // A companion finds a new place on its shot. A voice stays over silent pictures.
    void Lift(const ITrackItemRef& inClip)
    {
        if (IsOwn(inClip) || !IsCompanion(mSequence, inClip)) return;
        if (mSounds.empty() && IsVoice(mSequence, inClip)) return mVoices.push_back(inClip);
        ExpectUnlocked(mSequence, {inClip});
        mLifted->AddItem(inClip);
    }

    void Execute(const IActionRef& inAdd)
    {
        if (!mShots.empty()) {
            if (!mSounds.empty()) RollWordsBack();
            for (const ITrackItemRef& picture : mPictures) // a pasted name may not cover that of another shot
                for (const ITrackItemRef& old : FindCovered(picture))
                    for (const ITrackItemRef& item : ItemsOf(SelectGroup(mSequence, old))) Lift(item);
        }
        const std::vector<Companion> companions = LiftCompanions(mTransaction, mSequence, ItemsOf(mLifted));
        for (const ITrackItemRef& picture : mPictures) CutOffEnds(picture);
        for (const ITrackItemRef& picture : mPictures) LiftLinked(picture);
        if (!mPictures.empty()) ExpectSilence();
        mTransaction.AddAction(inAdd);
        if (!mShots.empty()) TrimTitles();
        for (const ITrackItemRef& voice : mVoices) // a photo can change under its sentence
            if (!IsCompanion(mSequence, voice)) mTransaction.AddAction(GroupWithShot{mSequence, voice});
        LandCompanions(mTransaction, mSequence, companions, [&](const TickTime& time) {
            const auto covers = [&](const auto& shot) { return shot->GetStart() <= time && shot->GetEnd() > time; };
            return std::ranges::any_of(mShots, covers) ? std::nullopt : std::optional(time);
        });
        ExpectOwnVoicesAlone();
    }

private:
    // Early and late words go with the pictures there. Under a silent picture beside the new shots they are heard on.
    void RollWordsBack()
    {
        const TickTime start = mShots.front()->GetStart(), end = mShots.back()->GetEnd();
        const bool isSilentBefore = IsSilent(mSequence, PictureAt(mSequence, start - TickTime::TicksToTime(1)));
        const bool isSilentBehind = IsSilent(mSequence, PictureAt(mSequence, end));
        for (const ITrackItemRef& shot : mShots)
            for (const ITrackItemRef& old : FindCovered(shot)) {
                if (old->GetStart() >= start && !isSilentBefore)
                    RollSoundBack(mTransaction, mSequence, old, kSequenceTrimType_Head);
                if (old->GetEnd() <= end && !isSilentBehind)
                    RollSoundBack(mTransaction, mSequence, old, kSequenceTrimType_Tail);
            }
    }

    // A dragged or pasted shot can be a piece of that on which its title lay.
    void TrimTitles()
    {
        const TickTime start = mShots.front()->GetStart(), end = mShots.back()->GetEnd();
        for (const ITrackItemRef& clip : mOwn)
            if (clip->GetMediaType() == kMediaType_Video && clip->GetStart() < end && clip->GetEnd() > start &&
                IsCompanion(mSequence, clip))
                TrimTitle(mTransaction, mSequence, clip, std::max(start - clip->GetStart(), kTime_Zero),
                          std::min(end - clip->GetEnd(), kTime_Zero));
    }

    static bool IsOnTrackOf(const ITrackItemRef& inNewClip, const ITrackItemRef& inClip)
    {
        return inClip->GetMediaType() == inNewClip->GetMediaType() &&
               inClip->GetTrackIndex() == inNewClip->GetTrackIndex();
    }

    bool IsOwn(const ITrackItemRef& inClip) const { return std::ranges::count(mOwn, inClip) > 0; }

    // On all tracks. Sound can begin and end between two pictures.
    ITrackItemGroup::Items FindOld(const ITrackItemRef& inNewClip) const
    {
        const TickTime rounding = TickTime(1, mSequence->GetVideoFrameRate()) / 4;
        ITrackItemGroup::Items clips =
            ClipsOf(mSequence, inNewClip->GetStart() + rounding, inNewClip->GetEnd() - rounding);
        std::erase_if(clips, [&](const ITrackItemRef& clip) { return IsOwn(clip); });
        return clips;
    }

    ITrackItemGroup::Items FindCovered(const ITrackItemRef& inNewClip) const
    {
        ITrackItemGroup::Items clips = FindOld(inNewClip);
        std::erase_if(clips, [&](const ITrackItemRef& clip) { return !IsOnTrackOf(inNewClip, clip); });
        return clips;
    }

    // What is left behind the new picture keeps its own sound.
    void CutOffEnds(const ITrackItemRef& inPicture)
    {
        const TickTime end = inPicture->GetEnd();
        for (const ITrackItemRef& old : FindCovered(inPicture)) {
            if (old->GetEnd() <= end) continue;
            ExpectUnlocked(mSequence, ItemsOf(SelectShot(mSequence, old)));
            CutTracks(mTransaction, mSequence, {TrackOf(mSequence, old)}, end);
        }
    }

    // A recording would hide the new shot, and old words could be heard beside the new ones, or after them.
    void LiftLinked(const ITrackItemRef& inPicture)
    {
        const auto track = inPicture->GetTrackIndex();
        const ICompoundActionRef lift = CreateCompoundAction(); // the first one takes the link with it
        for (const ITrackItemRef& old : FindOld(inPicture)) {
            const ITrackItemGroupRef link = mSequence->GetLink(old, /*search groups*/ true);
            if (!link || !link->ContainsTrack(track, kMediaType_Video)) continue;
            if (track > 0 && !ShotsOf(link).empty()) continue; // a recording is covered alone
            if (mSounds.empty() && old->GetMediaType() == kMediaType_Audio) continue;
            ExpectUnlocked(mSequence, {old});
            lift->AddAction(ISequenceEditorRef(mSequence)->CreateLiftTrackAction(
                old->GetMediaType(), old->GetTrackIndex(), std::max(inPicture->GetStart(), old->GetStart()),
                std::min(inPicture->GetEnd(), old->GetEnd())));
        }
        mTransaction.AddAction(IActionRef(lift));
    }

    // Who places a picture looks at the pictures, and would miss the music, or what is said beside them, later. And no
    // two people may talk at once.
    void ExpectSilence() const
    {
        for (const ITrackItemRef& sound : mSounds)
            for (const ITrackItemRef& old : FindOld(sound)) {
                if (IsOnTrackOf(sound, old)) Expect(false, "a track for its sound without " + NameOf(old));
                if (!mShots.empty() && IsVoice(mSequence, old) && SpeaksAlone(mSequence, old))
                    Expect(false, "the end of " + NameOf(old) + " before somebody else speaks");
            }
    }

    // A sentence can last longer than its photo.
    void ExpectOwnVoicesAlone() const
    {
        for (const ITrackItemRef& clip : mOwn)
            if (clip->GetType() == kTrackItemType_Clip && IsVoice(mSequence, clip) &&
                std::ranges::none_of(ShotsOf(mSequence->GetGroup(clip)),
                                     [](const auto& shot) { return IClipTrackItemRef(shot)->IsLinked(); }))
                Expect(SpeaksAlone(mSequence, clip), "the end of " + NameOf(clip) + " before somebody else speaks");
    }

    ITransaction& mTransaction;
    const ISequenceRef mSequence;
    const ITrackItemGroup::Items mOwn;                 // those of the piece
    ITrackItemGroup::Items mShots, mPictures, mSounds; // the new ones
    ITrackItemGroup::Items mVoices;                    // they stay where they are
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
    const ITrackItemGroup::Items shots = ShotsOf(piece); // of a copy, the sound or a cutaway can begin earlier
    const TickTime offset = time - (shots.empty() ? piece->GetStart() : shots.front()->GetStart());
    Expect(piece->GetStart() + offset >= kTime_Zero, "room for the sound that begins before its picture");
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
