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

// What is in no group is music, and plays on while the film is cut. The next song goes on at its end, or waits for it
// where the film gets shorter. But a song that begins with a shot still does so afterwards, and the one before ends
// there. What lies over one shot alone stays on that.
struct Music {
    const ISequenceRef mFilm;
    const Change mChange;

    // Before the film moves, it waits aside. What can move as all that follows stays with it.
    void Lift(ITransaction& transaction)
    {
        ITrackItemRef before;                                                      // the last song that waits aside
        for (const ITrackItemRef& clip : ClipsOf(mFilm, mChange.start - mFrame)) { // or ends there
            const IClipTrackRef track(TrackOf(mFilm, clip));
            if (before && IClipTrackRef(TrackOf(mFilm, before)) != track) before = nullptr;
            const TickTime busy = before ? before->GetEnd() : kTime_Zero;
            if (clip->GetStart() >= std::max(mChange.end, busy - std::min(mChange.shift, kTime_Zero)) + mFrame)
                continue;
            if (!MovesWithFilm(ITrackRef(track)) || BelongsToShot(mFilm, clip)) continue;
            if (ITrackItemGroupRef(mLifted)->FindItem(clip)) continue; // with one of its group
            if (const ITransitionTrackItemRef fade = IClipTrackItemRef(clip)->GetHeadTransition())
                mCrossfades.emplace_back(fade, track->GetTransitionOutgoingItem(fade), clip);
            const bool isTitle = clip->GetMediaType() == kMediaType_Video; // the next one is there when it lands
            mSongs.insert(isTitle ? mSongs.begin() : mSongs.end(), Begin(clip, busy));
            mLifted->AddItems(ItemsOf(SelectGroup(mFilm, clip)));
            before = clip;
        }
        if (mChange.shift == kTime_Zero) GoWithPictures();
        MoveInTime(transaction, mFilm, mLifted, kAway);
    }

    void Land(ITransaction& transaction) const
    {
        const Song* before = nullptr;
        for (const Song& song : mSongs) {
            const ITrackItemSelectionRef clips = SelectGroup(mFilm, song.clip);
            const std::optional<TickTime> start = song.way ? song.start + *song.way : FindStart(song);
            if (!start)
                transaction.AddAction(ISequenceEditorRef(mFilm)->CreateRemoveItemsAction(clips, /*ripple*/ false));
            else {
                const ITrackItemRef last = song.touches && before && !song.way ? before->clip : nullptr;
                TickTime time = last && song.canWait ? last->GetStart() + song.start - before->start : *start;
                while (const ITrackItemRef other = song.canWait ? FindInWay(mFilm, song.clip, time) : nullptr)
                    time = other->GetEnd();
                if (!song.canWait) EndSong(transaction, last ? last : FindInWay(mFilm, song.clip, time), time);
                LandClip(transaction, mFilm, song.clip, clips, time, time + song.clip->GetDuration());
            }
            before = start ? &song : nullptr;
        }
        for (const auto& [fade, before, after] : mCrossfades)
            if (before && ITrackItemRef(before)->GetEnd() == ITrackItemRef(after)->GetStart())
                transaction.AddAction(mFilm->CreateAddTransitionAction(fade, before, after));
    }

    struct Song {
        ITrackItemRef clip;
        TickTime start, first; // its first picture
        ITrackItemRef shot;    // the one with which it begins
        bool canWait;
        bool touches;                // the one before
        std::optional<TickTime> way; // where shots change places
    };

    // Where shots change places, each goes with its pictures, unless one of those that touch would have to part.
    void GoWithPictures()
    {
        const auto wayOf = [&](const TickTime& time) {
            const TickTime picture = TickTime(time).AlignToFrame(mFilm->GetVideoFrameRate());
            return mChange(picture).value_or(picture) - picture;
        };
        for (auto first = mSongs.begin(); first != mSongs.end();) {
            const auto next = std::find_if(first + 1, mSongs.end(), [](const Song& song) { return !song.touches; });
            const bool goes = std::all_of(first, next, [&](const Song& song) {
                return wayOf(song.first) == wayOf(song.clip->GetEnd() - mFrame * 1.5);
            });
            for (; first != next; ++first) first->way = goes ? wayOf(first->first) : kTime_Zero;
        }
    }

    Song Begin(const ITrackItemRef& inClip, const TickTime& inEndBefore) const
    {
        const FrameRate rate = mFilm->GetVideoFrameRate();
        const TickTime start = inClip->GetStart(), first = TickTime(start + mFrame / 2).AlignToFrame(rate);
        const ITrackItemRef shot(IClipTrackItemRef(PictureAt(mFilm, first))); // none in a gap
        const bool begins = shot && shot->GetStart() == first, isMove = mChange.shift == kTime_Zero;
        const bool canWait = inClip->GetMediaType() == kMediaType_Audio && !isMove && !begins &&
                             (!shot || inClip->GetEnd() >= shot->GetEnd() + mFrame);
        return {inClip, start, first, begins ? shot : nullptr, canWait, mHasPictures && start < inEndBefore + mFrame,
                {}};
    }

    // On its shot or on its first picture. If that is gone, it begins with the shot that follows where it began with
    // one, or keeps to the pictures that follow; or it is gone with all of them.
    std::optional<TickTime> FindStart(const Song& inSong) const
    {
        const auto& [clip, start, first, shot, canWait, touches, way] = inSong;
        if (first == kTime_Zero) return start; // it begins with the film
        if (shot && PictureAt(mFilm, shot->GetStart()) == shot) return start + shot->GetStart() - first;
        if (const std::optional<TickTime> now = mChange(first)) return start + *now - first;
        if (start + clip->GetDuration() - mFrame < mChange.end) return {};
        return mChange.start;
    }

    void EndSong(ITransaction& transaction, const ITrackItemRef& inSong, const TickTime& inEnd) const
    {
        if (!inSong || BelongsToShot(mFilm, inSong) || inSong->GetStart() + mFrame >= inEnd) return;
        TrimOne(transaction, mFilm, inSong, kSequenceTrimType_Tail, inEnd - inSong->GetEnd());
    }

    const TickTime mFrame{1, mFilm->GetVideoFrameRate()};
    const bool mHasPictures = !ShotsOf(mFilm).empty();
    std::vector<Song> mSongs = {};
    const ITrackItemSelectionRef mLifted = TrackItemSelectionFactory::CreateSelection(); // with their groups
    std::vector<std::tuple<ITransitionTrackItemRef, IClipTrackItemRef, IClipTrackItemRef>> mCrossfades = {};
};

// Answers how far the pictures have moved, or the sound of a film without any.
TickTime MoveFilm(ITransaction& transaction, const RippleWithAll& inEdit)
{
    const ISequenceRef& film = inEdit.mSequence;
    const ITrackRef pictures(film->GetTrackGroup(kMediaType_Video)->GetClipTrack(0));
    const auto getBlack = [&] {
        TickTime black = pictures->GetEnd();
        for (const ITrackItemRef& shot : ShotsOf(film)) black -= shot->GetDuration();
        return black;
    };
    const TickTime end = pictures->GetEnd(), endOfAll = film->GetEnd(), black = getBlack();
    transaction.AddAction(inEdit.mRipple); // what throws behind it takes it back
    const TickTime growth = pictures->GetEnd() - end;
    // Behind the film a new clip may lie anywhere.
    Expect(getBlack() <= black || inEdit.mIsBlackWanted || inEdit.mFrom > end,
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
    for (const ITrackItemRef& clip : ClipsOf(mSequence, change.start)) // a shot would be torn from its sound or title
        if (TrackOf(mSequence, clip)->IsLocked() &&
            (IClipTrackItemRef(clip)->IsLinked() || BelongsToShot(mSequence, clip)))
            ExpectUnlocked(mSequence, {clip});
    ExpectOwnSound(mSequence, mFrom);
    const TickTime frame(1, mSequence->GetVideoFrameRate()); // a title can end there
    const Voices voices = FindVoices(mSequence, change.start, change.end);
    const std::vector<Companion> companions = LiftCompanions(
        transaction, mSequence, ClipsOf(mSequence, mChange ? change.start - frame : kTime_Zero, change.end));
    Music music{mSequence, change};
    if (mChange) music.Lift(transaction);

    const TickTime shift = MoveFilm(transaction, *this);
    if (!mChange) change = {std::min(mFrom, mFrom + shift), mFrom, shift};
    music.Land(transaction);
    MoveNotes(transaction, mSequence, change);
    LandCompanions(transaction, mSequence, companions, change);
    for (const auto& [voice, talk] : voices) // a piece of a story can have lost the shot of its group
        if (IsThere(mSequence, voice) && !BelongsToShot(mSequence, voice))
            transaction.AddAction(GroupWithShot{mSequence, voice});
    KeepVoicesAlone(transaction, mSequence, voices);
    if (change.shift == kTime_Zero) return;
    for (const IAudioTrackRef& track : TracksOf(mSequence))
        if (MovesWithFilm(ITrackRef(track))) MoveAutomation(transaction, track, mFrom, change.shift);
}

} // namespace Recipes
