#include "LayOver.h"

#include <algorithm>

#include "BE/Core/ICompoundAction.h"
#include "Clips.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "PartShots.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

bool IsSpeech(const ITrackItemRef& inNewClip)
{
    const IClipTrackItemRef sound(inNewClip);
    return sound && inNewClip->GetMediaType() == kMediaType_Audio && (sound->IsLinked() || !IsDing(inNewClip));
}

TickTime StartOf(const ITrackItemSelectionRef& inPiece) // the sound of a copy, or a cutaway, can begin earlier
{
    Expect(!ItemsOf(inPiece).empty(), "a clip");
    const ITrackItemGroup::Items shots = ShotsOf(inPiece);
    return shots.empty() ? ITrackItemGroupRef(inPiece)->GetStart() : shots.front()->GetStart();
}

namespace {

// | A |  B  | C |  ->  | A |B| N | C |        What belongs to a covered shot goes with it.
class Overwrite {
public:
    // The new clips are those of the query, at their new places.
    Overwrite(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemGroupRef& inNewClips)
        : mTransaction(transaction), mSequence(inSequence), mNewClips(inNewClips), mShots(ShotsOf(inNewClips))
    {
        inNewClips->GetItemsOfType(kTrackItemType_Clip, kMediaType_Video, mPictures);
        inNewClips->GetItemsOfType(kTrackItemType_Clip, kMediaType_Audio, mSounds);
        if (mShots.empty()) return;
        mStart = mShots.front()->GetStart();
        mEnd = mShots.back()->GetEnd();
    }

    void Execute(const IActionRef& inAdd, const ITrackItemSelectionRef& inPiece)
    {
        mSpeaks = std::ranges::any_of(ItemsOf(inPiece), IsSpeech);
        const auto speaks = [&](const ITrackItemRef& shot) { return Speaks(mSequence, shot); };
        const auto isNoise = [&](const ITrackItemRef& shot) {
            return IClipTrackItemRef(shot)->IsLinked() && IsSilent(mSequence, shot);
        };
        if (std::ranges::any_of(FindCovered(mShots), isNoise)) mSpeaks = false; // it lies under somebody's words, too

        const bool keepsVoices = !mSpeaks || std::ranges::any_of(FindCovered(mShots), speaks); // they lie over noise
        if (mSpeaks) // what is left of them keeps its own words, and no other ones
            for (const ITrackItemRef& shot : FindCovered(mShots))
                if (shot->GetStart() >= mStart && shot->GetEnd() <= mEnd) TakeWordsBack(mTransaction, mSequence, shot);
        const std::vector<Companion> companions = LiftOld();
        ITrackItemGroup::Items sounds; // what is said, or rings, over the old pictures
        if (!mShots.empty()) sounds = ClipsOf(mSequence, mStart, mEnd);
        std::erase_if(sounds, [&](const ITrackItemRef& clip) {
            return clip->GetMediaType() != kMediaType_Audio || !IsCompanion(mSequence, clip);
        });
        for (const ITrackItemRef& picture : mPictures) MakeWay(picture);
        std::erase_if(sounds, [&](const ITrackItemRef& clip) { return !ShotsOf(mSequence->GetGroup(clip)).empty(); });
        if (!keepsVoices) {
            const auto isOver = [&](const ITrackItemRef& clip) { // and not a story, with other pictures
                return GetShared(clip, mStart, mEnd) * 3 > clip->GetDuration() * 2;
            };
            const auto gone = std::ranges::partition(sounds, std::not_fn(isOver));
            ExpectUnlocked(mSequence, {gone.begin(), gone.end()});
            for (const ITrackItemRef& clip : gone)
                mTransaction.AddAction(ISequenceEditorRef(mSequence)->CreateRemoveItemsAction(
                    SelectShot(mSequence, clip), /*ripple*/ false));
            sounds.erase(gone.begin(), gone.end());
        }
        // Who places a picture looks at the pictures, and would miss the music, or what is said beside them, later.
        if (mSpeaks && !mShots.empty()) ExpectNoSpeech(inPiece);
        for (const ITrackItemRef& old : FindCovered(mSounds)) {
            Expect(mPictures.empty(), "a track for its sound without " + NameOf(old));
            for (const TickTime& time : {mNewClips->GetStart(), mNewClips->GetEnd()}) // or what is left has no link
                if (IClipTrackItemRef(old)->IsLinked())
                    CutTracks(mTransaction, mSequence, {TrackOf(mSequence, old)}, time);
        }
        mTransaction.AddAction(inAdd);
        for (const ITrackItemRef& clip : ItemsOf(inPiece)) // it can be a piece of the shot on which its title lay
            if (clip->GetMediaType() == kMediaType_Video && IsCompanion(mSequence, clip))
                TrimTitle(mTransaction, mSequence, clip, std::max(mStart - clip->GetStart(), kTime_Zero),
                          std::min(mEnd - clip->GetEnd(), kTime_Zero));
        LandCompanions(mTransaction, mSequence, companions,
                       mShots.empty() ? Change{} : Change{mStart, mEnd, kTime_Zero});
        for (const ITrackItemRef& clip : sounds) mTransaction.AddAction(GroupWithShot{mSequence, clip});
        if (!mShots.empty()) JoinWords(mTransaction, mSequence, mStart, mEnd);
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

    // They find a new place on their shots. A pasted name may not cover that of another shot.
    std::vector<Companion> LiftOld()
    {
        const ITrackItemGroup::Items shots = FindCovered(mShots); // none where the film is still being made
        const bool isSentence =                                   // said anew, perhaps under a close-up
            mSpeaks && !shots.empty() && shots.front()->GetStart() < mStart && shots.back()->GetEnd() > mEnd &&
            FootageOf(shots.front()) == FootageOf(shots.back());
        if (!mShots.empty() && !isSentence) CutCutaways(mTransaction, mSequence, mStart, mEnd);
        ITrackItemGroup::Items companions = ClipsOf(mSequence, mNewClips->GetStart(), mNewClips->GetEnd());
        const ITrackItemGroup::Items covered = FindCovered(mPictures);
        std::erase_if(companions, [&](const ITrackItemRef& clip) {
            const bool isAlone = mSpeaks && !IClipTrackItemRef(clip)->IsLinked(); // a cutaway brings its sound along
            if (!IsCompanion(mSequence, clip) ||
                (!isAlone && clip->GetMediaType() == kMediaType_Audio && !FindPhoto(mSequence, clip)))
                return true;
            if (std::ranges::count(covered, clip) > 0) return mShots.empty();
            if (IsSubtitle(mSequence, clip)) return false;
            const ITrackItemRef photo = FindPhoto(mSequence, clip);
            return mShots.empty() ? std::ranges::count(covered, photo) == 0 : shots.empty() || (isSentence && photo);
        });
        ExpectUnlocked(mSequence, companions);
        return LiftCompanions(mTransaction, mSequence, companions);
    }

    // What is left behind the new picture keeps its own sound. A recording would hide the new shot, and old words could
    // be heard beside the new ones.
    void MakeWay(const ITrackItemRef& inPicture)
    {
        const TickTime start = inPicture->GetStart(), end = inPicture->GetEnd();
        for (const ITrackItemRef& old : FindCovered({inPicture})) {
            if (old->GetEnd() <= end) continue;
            ExpectUnlocked(mSequence, ItemsOf(SelectShot(mSequence, old)));
            if (mSpeaks || old->GetStart() < start) // otherwise his first words go on under the photo
                CutTracks(mTransaction, mSequence, {TrackOf(mSequence, old)}, end);
        }
        const auto track = inPicture->GetTrackIndex();
        const ICompoundActionRef lift = CreateCompoundAction(); // the first one takes the link with it
        for (const ITrackItemRef& old : FindOld(inPicture)) {
            const ITrackItemGroupRef link = mSequence->GetLink(old, /*search groups*/ true);
            if (IsOfShot(mSequence, old) != (track == 0)) continue; // a recording is covered alone
            if (track > 0 && (!link || !link->ContainsTrack(track, kMediaType_Video))) continue;
            const bool isInWay = mSpeaks || (!mSounds.empty() && IClipTrackItemRef(old)->IsMuted());
            if (!isInWay && track == 0 && old->GetMediaType() == kMediaType_Audio) continue;
            ExpectUnlocked(mSequence, {old});
            lift->AddAction(ISequenceEditorRef(mSequence)->CreateLiftTrackAction(
                old->GetMediaType(), old->GetTrackIndex(), std::max(start, old->GetStart()),
                std::min(end, old->GetEnd())));
        }
        mTransaction.AddAction(IActionRef(lift));
    }

    // The words of a copy can run on beside its picture, and those of somebody else can have lain over its own.
    void ExpectNoSpeech(const ITrackItemSelectionRef& inPiece)
    {
        const TickTime moment(0.5);
        ITrackItemGroup::Items sounds = ItemsOf(inPiece);
        std::erase_if(sounds, [](const ITrackItemRef& clip) {
            return clip->GetMediaType() != kMediaType_Audio || !IClipTrackItemRef(clip);
        });
        for (const ITrackItemRef& shot : ShotsOf(inPiece)) {
            const bool isSilent = std::ranges::count(sounds, FootageOf(shot), FootageOf) == 0;
            for (const TickTime& time : {shot->GetStart() + moment, shot->GetEnd() - moment}) {
                const auto isHeardThen = [&](const ITrackItemRef& sound) {
                    return sound->GetStart() <= time && sound->GetEnd() >= time;
                };
                Expect(isSilent || shot->GetDuration() <= moment * 2 || std::ranges::any_of(sounds, isHeardThen),
                       "the sound of " + NameOf(shot) + " rolled back to its picture");
            }
        }
        const TickTime rounding(1, mSequence->GetVideoFrameRate()), offset = mStart - StartOf(inPiece);
        for (const ITrackItemRef& clip : ItemsOf(inPiece)) {
            if (clip->GetMediaType() != kMediaType_Audio || !IClipTrackItemRef(clip)) continue;
            const TickTime start = clip->GetStart() + offset + rounding, end = clip->GetEnd() + offset - rounding;
            ITrackItemGroup::Items old = ClipsOf(mSequence, start, end);
            std::erase_if(old, [&](const ITrackItemRef& each) {
                return each->GetMediaType() != kMediaType_Audio || !IsOfShot(mSequence, each);
            });
            const bool isBehindFilm = end > mEnd && !IClipTrackItemRef(PictureAt(mSequence, mEnd)) &&
                                      AreOneShot(mSequence, clip, ShotsOf(inPiece).back());
            Expect(old.empty() && !isBehindFilm, "the sound of " + NameOf(clip) + " rolled back to its picture");
        }
    }

    ITransaction& mTransaction;
    const ISequenceRef mSequence;
    const ITrackItemGroupRef mNewClips;
    ITrackItemGroup::Items mShots, mPictures, mSounds; // among them
    TickTime mStart, mEnd = kTime_Max;                 // of the shots
    bool mSpeaks = false;
};

} // namespace

// The engine would take the next one in place of a higher one.
static void AddTracksBelow(ITransaction& transaction, const ITrackGroupRef& inTracks, const ITrackItemRef& inClip,
                           ORX::UInt64 inIndex)
{
    while (inTracks->GetClipTrackCount() < inIndex) {
        const ITrackItemGroup::Items copy = ItemsOf(SelectOne(inClip)->DeepClone()), none;
        const std::vector<int> next{int(inTracks->GetClipTrackCount())};
        const bool isPicture = inClip->GetMediaType() == kMediaType_Video;
        transaction.AddAction(inTracks->CreateAutoAddTracksAction(TrackItemSelectionFactory::CreateLinkedSelection(
            isPicture ? copy : none, isPicture ? none : copy, next, next)));
    }
}

// Every edit goes this way: ask whether it can be made, have the action made, execute it.
void LayOver::Commit(ITransaction& transaction) const
{
    for (const ITrackItemRef& clip : ItemsOf(mPiece)) {
        const ITrackGroupRef tracks = mSequence->GetTrackGroup(clip->GetMediaType());
        const int track = clip->GetMediaType() == kMediaType_Video ? mTrack : mSoundTrack;
        const ORX::UInt64 index = clip->GetTrackIndex() + track;
        if (track > 0 && IClipTrackItemRef(clip)) AddTracksBelow(transaction, tracks, clip, index);
        const bool isThere = index < tracks->GetClipTrackCount();
        if (isThere && ITrackRef(tracks->GetClipTrack(index))->IsLocked()) // the engine would take another one
            Expect(false, "an unlocked track for " + NameOf(clip));
    }
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemGroupRef piece(mPiece);
    TickTime time = mTime;
    if (piece->ContainsMediaType(kMediaType_Video)) // the mouse lies on a picture, and not between two of them
        time.AlignToFrame(mSequence->GetVideoFrameRate());
    const TickTime offset = time - StartOf(mPiece);
    Expect(piece->GetStart() + offset >= kTime_Zero, "titles and sound that begin with their picture, or a later time");
    const auto& rate = kMediaType_Audio; // sound alone lies on its sample; pictures keep to their own rate
    ITrackItemGroupRef newClips;
    const SequenceResult answer = editor->QueryAddItems(mPiece, offset, mTrack, mSoundTrack, /*insert*/ false, false,
                                                        rate, /*check nesting*/ true, nullptr, &newClips);
    Expect(answer == kSequenceResult_Ok, "room for the piece");
    const IActionRef add = editor->CreateAddItemsAction(mPiece, offset, mTrack, mSoundTrack, {},
                                                        /*insert*/ false, false, false, rate);
    Overwrite(transaction, mSequence, newClips).Execute(add, mPiece);
    AlignSound(transaction, mSequence, mPiece, mTime);
    for (const ITrackItemRef& clip : ItemsOf(piece)) // of what it covers, less than a picture can be left
        for (const SequenceTrimType side : {kSequenceTrimType_Head, kSequenceTrimType_Tail}) {
            const ITrackItemRef rest = ItemBeside(mSequence, clip, side);
            if (IClipTrackItemRef(rest) && rest->GetDuration() < TickTime(1, mSequence->GetVideoFrameRate()))
                transaction.AddAction(editor->CreateRemoveItemsAction(SelectOne(rest), /*ripple*/ false));
        }
}

} // namespace Recipes
