#include "RippleWithAll.h"

#include <algorithm>

#include "Automation.h"
#include "Clips.h"
#include "Expect.h"
#include "MoveInTime.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

TickTime LengthOfShots(const ISequenceRef& inSequence)
{
    TickTime length;
    for (const ITrackItemRef& shot : ShotsOf(inSequence)) length += shot->GetDuration();
    return length;
}

// What is in no group plays on whole while the film is cut: songs, or a voice over several shots. The next song goes on
// at its end, or waits for it where the film gets shorter. But what begins with a shot still does so afterwards, and
// what lies over one shot alone stays there. For these there has to be room.
class Music {
public:
    Music(const ISequenceRef& inFilm, const Change& inChange) : mFilm(inFilm), mChange(inChange) {}

    // Before the film moves, it waits aside. What can move as all that follows stays with it.
    void Lift(ITransaction& transaction)
    {
        ITrackItemRef before; // the last song that waits aside
        for (const ITrackItemRef& clip : ClipsOf(mFilm, mChange.start)) {
            const IClipTrackRef track(TrackOf(mFilm, clip));
            if (before && IClipTrackRef(TrackOf(mFilm, before)) != track) before = nullptr;
            const TickTime busy = before ? before->GetEnd() : kTime_Zero;
            if (clip->GetStart() >= std::max(mChange.end, busy - std::min(mChange.shift, kTime_Zero)) + mFrame)
                continue;
            if (!MovesWithFilm(ITrackRef(track)) || BelongsToShot(mFilm, clip)) continue;
            if (ITrackItemGroupRef(mLifted)->FindItem(clip)) continue; // with one of its group
            for (const ITransitionTrackItemRef& fade :
                 {IClipTrackItemRef(clip)->GetHeadTransition(), IClipTrackItemRef(clip)->GetTailTransition()})
                if (fade)
                    mCrossfades.emplace_back(fade, track->GetTransitionOutgoingItem(fade),
                                             track->GetTransitionIncomingItem(fade));
            const bool isTitle = clip->GetMediaType() == kMediaType_Video; // the next one is there when it lands
            mSongs.insert(isTitle ? mSongs.begin() : mSongs.end(), Begin(clip, busy));
            mLifted->AddItems(ItemsOf(SelectGroup(mFilm, clip)));
            before = clip;
        }
        MoveInTime(transaction, mFilm, mLifted, kAway);
        StayTogether();
    }

    void Land(ITransaction& transaction) const
    {
        const Song* before = nullptr;
        for (const Song& song : mSongs) {
            const ITrackItemSelectionRef clips = SelectGroup(mFilm, song.clip);
            const std::optional<TickTime> start = FindStart(song);
            if (!start)
                transaction.AddAction(ISequenceEditorRef(mFilm)->CreateRemoveItemsAction(clips, /*ripple*/ false));
            else if (song.clip->GetMediaType() == kMediaType_Video)
                LandTitle(transaction, mFilm, song.clip, *start, *start + song.clip->GetDuration());
            else {
                const bool goesOn = song.canWait && song.touches && before;
                TickTime time = goesOn ? before->clip->GetStart() + song.start - before->start : *start;
                while (const ITrackItemRef other = song.canWait ? FindInWay(mFilm, song.clip, time) : nullptr)
                    time = other->GetEnd();
                Recipes::Land(transaction, mFilm, clips, time);
            }
            before = start ? &song : nullptr;
        }
        for (const auto& [fade, before, after] : mCrossfades)
            if (before && after && !after->GetHeadTransition() &&
                ITrackItemRef(before)->GetEnd() == ITrackItemRef(after)->GetStart())
                transaction.AddAction(mFilm->CreateAddTransitionAction(fade, before, after));
    }

private:
    struct Song {
        ITrackItemRef clip;
        TickTime start, first; // its first picture
        ITrackItemRef shot;    // the one with which it begins
        bool canWait;
        bool touches; // the one before
        bool stays;   // while shots change places
    };

    void StayTogether()
    {
        for (std::size_t i = 1; i < mSongs.size(); ++i) mSongs[i].stays |= mSongs[i].touches && mSongs[i - 1].stays;
        for (std::size_t i = mSongs.size(); i-- > 1;) mSongs[i - 1].stays |= mSongs[i].touches && mSongs[i].stays;
    }

    Song Begin(const ITrackItemRef& inClip, const TickTime& inEndBefore) const
    {
        const TickTime start = inClip->GetStart();
        const TickTime first = TickTime(start + mFrame / 2).AlignToFrame(mFilm->GetVideoFrameRate());
        const ITrackItemRef shot(IClipTrackItemRef(PictureAt(mFilm, first))); // none in a gap
        const bool begins = shot && shot->GetStart() == first;
        const bool isMove = mChange.shift == kTime_Zero;
        const bool canWait = !isMove && !begins && (!shot || inClip->GetEnd() >= shot->GetEnd() + mFrame);
        const bool touches = shot && !begins && start < inEndBefore + mFrame;
        const TickTime last = inClip->GetEnd() - mFrame;
        const std::optional<TickTime> now = mChange(first), lastNow = mChange(last);
        const bool movesWhole = now && lastNow && *lastNow - *now == last - first;
        return {inClip, start, first, begins ? shot : nullptr, canWait, touches, isMove && !movesWhole};
    }

    // On its shot or on its first picture. If that is gone, it begins with the shot that follows where it began with
    // one, or keeps to the pictures that follow; or it is gone with all of them.
    std::optional<TickTime> FindStart(const Song& inSong) const
    {
        const auto& [clip, start, first, shot, canWait, touches, stays] = inSong;
        const TickTime last = start + clip->GetDuration() - mFrame;
        if (stays) return start;
        if (shot && PictureAt(mFilm, shot->GetStart()) == shot) return start + shot->GetStart() - first;
        if (const std::optional<TickTime> now = mChange(first)) return start + *now - first;
        if (last < mChange.end) return {};
        return shot ? mChange.start : std::max(start + mChange.shift, kTime_Zero);
    }

    const ISequenceRef mFilm;
    const Change mChange;
    const TickTime mFrame{1, mFilm->GetVideoFrameRate()};
    std::vector<Song> mSongs;
    const ITrackItemSelectionRef mLifted = TrackItemSelectionFactory::CreateSelection(); // with their groups
    std::vector<std::tuple<ITransitionTrackItemRef, IClipTrackItemRef, IClipTrackItemRef>> mCrossfades;
};

// Answers how far the pictures have moved, or the sound of a film without any.
TickTime MoveFilm(ITransaction& transaction, const RippleWithAll& inEdit)
{
    const ISequenceRef& film = inEdit.mSequence;
    const ITrackRef pictures(film->GetTrackGroup(kMediaType_Video)->GetClipTrack(0));
    const TickTime end = pictures->GetEnd(), endOfAll = film->GetEnd(), length = LengthOfShots(film);
    transaction.AddAction(inEdit.mRipple); // what throws behind it takes it back
    const TickTime growth = pictures->GetEnd() - end;
    const TickTime expected = inEdit.mChange ? inEdit.mChange->shift : LengthOfShots(film) - length;
    // There would be black. Behind the film a new clip may lie anywhere.
    Expect(growth <= expected || inEdit.mIsBlackWanted || inEdit.mFrom > end,
           growth > kTime_Zero ? "pictures on the lowest track, or an overwrite" : "room for the speech that follows");
    return growth != kTime_Zero ? growth : film->GetEnd() - endOfAll;
}

} // namespace

IActionRef MakeRoom(const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd)
{
    const TrackTargets noMusic{{kMediaType_Audio, {}}};
    return ISequenceEditorRef(inSequence)->CreateInsertActionForTargets(inStart, inEnd, noMusic, kMediaType_Video);
}

void RippleWithAll::Commit(ITransaction& transaction) const
{
    Change change = mChange.value_or(Change{mFrom, mFrom, kTime_Zero});
    ExpectUnlockedShots(mSequence, change.start);
    ExpectOwnSound(mSequence, mFrom);
    const std::vector<Companion> companions =
        LiftCompanions(transaction, mSequence, ClipsOf(mSequence, mChange ? change.start : kTime_Zero, change.end));
    Music music(mSequence, change);
    if (mChange) music.Lift(transaction);

    const TickTime shift = MoveFilm(transaction, *this);
    if (!mChange) change = {std::min(mFrom, mFrom + shift), mFrom, shift};
    music.Land(transaction);
    MoveNotes(transaction, mSequence, change);
    LandCompanions(transaction, mSequence, companions, change);
    if (change.shift == kTime_Zero) return;
    for (const IAudioTrackRef& track : TracksOf(mSequence))
        if (MovesWithFilm(ITrackRef(track))) MoveAutomation(transaction, track, mFrom, change.shift);
}

} // namespace Recipes
