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

TickTime StartOf(const ITrackItemSelectionRef& inPiece) // the sound of a copy, or a cutaway, can begin earlier
{
    const ITrackItemGroup::Items shots = ShotsOf(inPiece);
    return shots.empty() ? ITrackItemGroupRef(inPiece)->GetStart() : shots.front()->GetStart();
}

// | A |  ->  | A | N | A |        Music runs on.
void Insert(ITransaction& transaction, Place inPlace)
{
    const ISequenceRef& film = inPlace.mSequence;
    const ITrackItemGroup::Items shots = ShotsOf(inPlace.mPiece);
    const bool fillsRoom = !shots.empty(); // anything else would leave black
    const TickTime end = fillsRoom ? shots.back()->GetEnd() : ITrackItemGroupRef(inPlace.mPiece)->GetEnd();
    const TickTime start = inPlace.mTime.AlignToFrame(film->GetVideoFrameRate()); // a mouse lies between two pictures
    const TickTime length = end - StartOf(inPlace.mPiece);
    Words words;
    PartShots(transaction, film, start, &words);
    transaction.AddAction(RippleWithAll{film, MakeRoom(film, start, start + length), start,
                                        /*black is wanted*/ fillsRoom, Change{start, start, length}});
    inPlace.mEdit = Edit::kOverwrite;
    transaction.AddAction(inPlace);
    RunOn(transaction, film, words);
}

// | A |  B  | C |  ->  | A |B| N | C |        What belongs to a covered shot goes with it.
class Overwrite {
public:
    // The new clips are those of the query, at their new places.
    Overwrite(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemGroupRef& inNewClips)
        : mTransaction(transaction), mSequence(inSequence), mShots(ShotsOf(inNewClips))
    {
        inNewClips->GetItemsOfType(kTrackItemType_Clip, kMediaType_Video, mPictures);
        inNewClips->GetItemsOfType(kTrackItemType_Clip, kMediaType_Audio, mSounds);
        if (mShots.empty()) return;
        mStart = mShots.front()->GetStart();
        mEnd = mShots.back()->GetEnd();
    }

    void Execute(const IActionRef& inAdd, const ITrackItemGroup::Items& inPiece)
    {
        if (!mSounds.empty()) PartOldShots();
        const std::vector<Companion> companions = LiftCompanions(mTransaction, mSequence, FindCompanions());
        const ITrackItemGroup::Items voices = FindVoices();
        for (const ITrackItemRef& picture : mPictures) MakeWay(picture);
        if (!mPictures.empty()) ExpectSilence();
        mTransaction.AddAction(inAdd);
        for (const ITrackItemRef& voice : voices) // a photo can change under its sentence
            mTransaction.AddAction(GroupWithShot{mSequence, voice});
        for (const ITrackItemRef& clip : inPiece) // it can be a piece of the shot on which its title lay
            if (clip->GetMediaType() == kMediaType_Video && IsCompanion(mSequence, clip))
                TrimTitle(mTransaction, mSequence, clip, std::max(mStart - clip->GetStart(), kTime_Zero),
                          std::min(mEnd - clip->GetEnd(), kTime_Zero));
        LandCompanions(mTransaction, mSequence, companions, [&](const TickTime& time) {
            return time >= mStart && time < mEnd ? std::nullopt : std::optional(time);
        });
        ExpectOwnVoicesAlone(inPiece);
    }

private:
    // On all tracks. Sound can begin and end between two pictures.
    ITrackItemGroup::Items FindOld(const ITrackItemRef& inNewClip) const
    {
        const TickTime rounding = TickTime(1, mSequence->GetVideoFrameRate()) / 4;
        return ClipsOf(mSequence, inNewClip->GetStart() + rounding, inNewClip->GetEnd() - rounding);
    }

    ITrackItemGroup::Items FindCovered(const ITrackItemGroup::Items& inNewClips) const
    {
        const auto trackOf = [](const auto& clip) { return std::pair(clip->GetMediaType(), clip->GetTrackIndex()); };
        ITrackItemGroup::Items covered;
        for (const ITrackItemRef& clip : inNewClips)
            std::ranges::copy_if(FindOld(clip), std::back_inserter(covered),
                                 [&](const ITrackItemRef& old) { return trackOf(old) == trackOf(clip); });
        return covered;
    }

    // What is left of them keeps its own words, and no other ones.
    void PartOldShots()
    {
        const auto takeWordsBack = [&] {
            for (const ITrackItemRef& shot : FindCovered(mShots))
                if (shot->GetStart() >= mStart && shot->GetEnd() <= mEnd) TakeWordsBack(mTransaction, mSequence, shot);
        };
        if (FindCovered(mShots).empty()) return;
        takeWordsBack();
        PartShots(mTransaction, mSequence, mEnd, /*words*/ nullptr);
        takeWordsBack(); // the early ones of a shot that goes on behind the new ones
    }

    // They find a new place on their shots. A voice stays over silent pictures. A pasted name may not cover that of
    // another shot.
    ITrackItemGroup::Items FindCompanions() const
    {
        if (mShots.empty()) return {};
        const ITrackItemSelectionRef all = TrackItemSelectionFactory::CreateSelection();
        for (const ITrackItemRef& old : FindCovered(mPictures)) all->AddItems(ItemsOf(SelectGroup(mSequence, old)));
        ITrackItemGroup::Items companions = ItemsOf(all);
        std::erase_if(companions, [&](const ITrackItemRef& item) {
            return !IsCompanion(mSequence, item) || (mSounds.empty() && IsVoice(mSequence, item));
        });
        ExpectUnlocked(mSequence, companions);
        return companions;
    }

    // What is left behind the new picture keeps its own sound. A recording would hide the new shot, and old words could
    // be heard beside the new ones.
    void MakeWay(const ITrackItemRef& inPicture)
    {
        const TickTime start = inPicture->GetStart(), end = inPicture->GetEnd();
        for (const ITrackItemRef& old : FindCovered({inPicture})) {
            if (old->GetEnd() <= end) continue;
            ExpectUnlocked(mSequence, ItemsOf(SelectShot(mSequence, old)));
            CutTracks(mTransaction, mSequence, {TrackOf(mSequence, old)}, end);
        }
        const auto track = inPicture->GetTrackIndex();
        const ICompoundActionRef lift = CreateCompoundAction(); // the first one takes the link with it
        for (const ITrackItemRef& old : FindOld(inPicture)) {
            const ITrackItemGroupRef link = mSequence->GetLink(old, /*search groups*/ true);
            if (IsOfShot(mSequence, old) != (track == 0)) continue; // a recording is covered alone
            if (track > 0 && (!link || !link->ContainsTrack(track, kMediaType_Video))) continue;
            if (mSounds.empty() && old->GetMediaType() == kMediaType_Audio) continue;
            ExpectUnlocked(mSequence, {old});
            lift->AddAction(ISequenceEditorRef(mSequence)->CreateLiftTrackAction(
                old->GetMediaType(), old->GetTrackIndex(), std::max(start, old->GetStart()),
                std::min(end, old->GetEnd())));
        }
        mTransaction.AddAction(IActionRef(lift));
    }

    // Who places a picture looks at the pictures, and would miss the music, or what is said beside them, later. And no
    // two people may talk at once.
    void ExpectSilence() const
    {
        for (const ITrackItemRef& old : FindCovered(mSounds))
            Expect(false, "a track for its sound without " + NameOf(old));
        for (const ITrackItemRef& sound : mShots.empty() ? mShots : mSounds)
            for (const ITrackItemRef& old : FindOld(sound))
                if (IsVoice(mSequence, old) && SpeaksAlone(mSequence, old))
                    Expect(false, "room for " + NameOf(old) + ", where nobody else speaks");
    }

    ITrackItemGroup::Items FindVoices() const
    {
        if (mShots.empty()) return {};
        ITrackItemGroup::Items voices = ClipsOf(mSequence, mStart, mEnd);
        std::erase_if(voices, [&](const ITrackItemRef& clip) { return !IsVoice(mSequence, clip); });
        return voices;
    }

    // A sentence can last longer than its photo.
    void ExpectOwnVoicesAlone(const ITrackItemGroup::Items& inPiece) const
    {
        for (const ITrackItemRef& clip : inPiece)
            if (clip->GetType() == kTrackItemType_Clip && IsVoice(mSequence, clip) &&
                std::ranges::none_of(ShotsOf(mSequence->GetGroup(clip)),
                                     [](const auto& shot) { return IClipTrackItemRef(shot)->IsLinked(); }))
                ExpectAlone(mSequence, clip);
    }

    ITransaction& mTransaction;
    const ISequenceRef mSequence;
    ITrackItemGroup::Items mShots, mPictures, mSounds; // the new ones
    TickTime mStart, mEnd = kTime_Max;                 // of the new shots
};

} // namespace

// Every edit goes this way: ask whether it can be made, have the action made, execute it.
void Place::Commit(ITransaction& transaction) const
{
    const bool isEmpty = mSequence->GetTrackGroup(kMediaType_Video)->GetClipTrackCount() == 0;
    if (mEdit == Edit::kInsert && !isEmpty) return Insert(transaction, *this);
    for (const ITrackItemRef& clip : ItemsOf(mPiece)) {
        const ITrackGroupRef tracks = mSequence->GetTrackGroup(clip->GetMediaType());
        const int track = clip->GetMediaType() == kMediaType_Video ? mTrack : mSoundTrack;
        const ORX::UInt64 index = clip->GetTrackIndex() + track, count = tracks->GetClipTrackCount();
        Expect(track <= int(count), "a track that is there, or the next one");
        if (index < count && ITrackRef(tracks->GetClipTrack(index))->IsLocked()) // the engine would take another one
            Expect(false, "an unlocked track for " + NameOf(clip));
    }
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemGroupRef piece(mPiece);
    TickTime time = mTime;
    if (piece->ContainsMediaType(kMediaType_Video)) // the mouse lies on a picture, and not between two of them
        time.AlignToFrame(mSequence->GetVideoFrameRate());
    const TickTime offset = time - StartOf(mPiece);
    Expect(piece->GetStart() + offset >= kTime_Zero, "room for the sound that begins before its picture");
    // Sound alone lies on its sample.
    const auto& rate = piece->ContainsMediaType(kMediaType_Video) ? kMediaType_Video : kMediaType_Audio;
    ITrackItemGroupRef newClips;
    const SequenceResult answer = editor->QueryAddItems(mPiece, offset, mTrack, mSoundTrack, /*insert*/ false, false,
                                                        rate, /*check nesting*/ true, nullptr, &newClips);
    Expect(answer == kSequenceResult_Ok, "room for the piece");
    Overwrite(transaction, mSequence, newClips)
        .Execute(
            editor->CreateAddItemsAction(mPiece, offset, mTrack, mSoundTrack, {}, /*insert*/ false, false, false, rate),
            ItemsOf(piece));
    AlignSound(transaction, mSequence, mPiece, mTime);
}

} // namespace Recipes
