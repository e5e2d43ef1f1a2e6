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

// What is in no group is music, and plays on while the film is cut. A song goes with its first picture, or with the
// shot that begins there, and the one before ends there. The last one ends with the film. What lies over one shot alone
// stays on that.
struct Music {
    const ISequenceRef mFilm;
    const Change mChange;

    // Before the film moves, it waits aside. What can move as all that follows stays with it.
    void Lift(ITransaction& transaction)
    {
        ITrackItemRef before;                                                     // the last song that waits aside
        for (const ITrackItemRef& clip : ClipsOf(mFilm, mChange.start - mNear)) { // or ends there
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
            mSongs.insert(isTitle ? mSongs.begin() : mSongs.end(), Begin(clip, before));
            mLifted->AddItems(ItemsOf(SelectGroup(mFilm, clip)));
            before = clip;
        }
        MoveInTime(transaction, mFilm, mLifted, kAway);
    }

    void Land(ITransaction& transaction) const
    {
        const Song* before = nullptr;
        for (const Song& song : mSongs) {
            std::optional<TickTime> start = FindStart(song);
            if (start && song.isPiece && before)
                if (const TickTime time = before->clip->GetStart() + song.start - before->start; time < EndOfFilm())
                    start = time;
            if (start)
                LandSong(transaction, song, *start);
            else
                EndSong(transaction, song.clip, kTime_Zero);
            before = start ? &song : nullptr;
        }
        for (const Song& song : mSongs) {
            if (!IsThere(mFilm, song.clip)) continue;
            if (song.next && IsThere(mFilm, song.next) && song.next->GetStart() > song.clip->GetStart())
                EndSong(transaction, song.clip, song.next->GetStart()); // on another track, or later
            else if (EndsWithFilm(song))
                EndSong(transaction, song.clip, EndOfFilm());
        }
        for (const auto& [fade, before, after] : mCrossfades)
            if (before && ITrackItemRef(before)->GetEnd() == ITrackItemRef(after)->GetStart())
                transaction.AddAction(mFilm->CreateAddTransitionAction(fade, before, after));
    }

    struct Song {
        ITrackItemRef clip;
        TickTime start, end;
        TickTime first, last;     // its pictures, from that of the shot with which it begins
        ITrackItemRef shot, next; // this shot, and the song before which it ends
        bool isPiece, follows;    // of the song before, or another song without a pause
    };

    Song Begin(const ITrackItemRef& inClip, const ITrackItemRef& inBefore) const
    {
        const TickTime start = inClip->GetStart(), end = inClip->GetEnd();
        const TickTime picture = TickTime(start + mFrame / 2).AlignToFrame(mFilm->GetVideoFrameRate());
        const bool isSong = inClip->GetMediaType() == kMediaType_Audio;
        const ITrackItemRef own = PictureAt(mFilm, start + mFrame / 2);
        const bool isOwn = IClipTrackItemRef(own) && own->GetStart() > start - mNear; // a first shot can be short
        const ITrackItemRef shot(IClipTrackItemRef(isOwn ? own : PictureAt(mFilm, start + mNear))); // none in a gap
        const bool begins = shot && shot->GetStart() > start - mNear;
        const auto follows = [&](const ITrackItemRef& other) { // on any track, or a song that belongs to a shot
            return isSong && other->GetMediaType() == kMediaType_Audio && other->GetStart() > end - mFrame &&
                   (TrackOf(mFilm, other) == TrackOf(mFilm, inClip) || !BelongsToShot(mFilm, other));
        };
        const ITrackItemGroup::Items near = ClipsOf(mFilm, end - mFrame, end + mFrame);
        const auto next = std::ranges::find_if(near, follows);
        const ITrackItemRef under = PictureAt(mFilm, end - mFrame);
        const bool ringsOut = IClipTrackItemRef(under) && under->GetStart() > std::max(end - mNear, start);
        const bool isPiece =
            isSong && !mIsMove && inBefore && AreOneShot(mFilm, inBefore, inClip); // somebody has cut it
        const bool hasNoPause = inBefore && start < inBefore->GetEnd() + mFrame;
        return {inClip,
                start,
                end,
                begins ? shot->GetStart() : picture,
                (ringsOut ? under->GetStart() : end) - mFrame,
                begins ? shot : nullptr,
                next != near.end() ? *next : nullptr,
                isPiece,
                hasNoPause};
    }

    // If its first picture is gone, it begins at the cut; or it is gone with all of them. Where shots change places, it
    // stays with most of them; but one that begins within a shot stays where it is, unless all of them move.
    std::optional<TickTime> FindStart(const Song& inSong) const
    {
        const auto& [clip, start, end, first, last, shot, next, isPiece, follows] = inSong;
        const bool isLong = shot && shot->GetDuration() * 1.5 <= end - start; // than a jingle
        const auto findPlace = [&](const Song& song) {
            return FindPlace(mFilm, {song.clip, song.start, song.first, song.last + mFrame, /*voice*/ true}, mChange)
                .first;
        };
        const std::optional<TickTime> now = mChange(first);
        const bool isOnShot = shot && IsThere(mFilm, shot); // it can have got another head
        if (!mIsMove && !now && !isOnShot && last < mChange.end) return {};
        const bool isMoved = first >= mChange.movedFrom && last < mChange.movedTo;
        if (first == kTime_Zero && isLong && !isMoved &&
            (!mIsMove || std::ranges::count(mSongs, kTime_Zero, findPlace) == 0))
            return start; // it begins with the film
        if (mIsMove && !shot && WayOf(first) != WayOf(last - mFrame / 2)) return start;
        if (mIsMove) return start + findPlace(inSong) - first;
        return start + (isOnShot ? shot->GetStart() : now.value_or(mChange.start)) - first;
    }

    TickTime WayOf(const TickTime& inTime) const
    {
        const TickTime picture = TickTime(inTime).AlignToFrame(mFilm->GetVideoFrameRate());
        return mChange(picture).value_or(picture) - picture;
    }

    void LandSong(ITransaction& transaction, const Song& inSong, const TickTime& inTime) const
    {
        const ITrackItemRef& clip = inSong.clip;
        const ITrackItemRef other = FindInWay(mFilm, clip, inTime);
        if (other && (other->GetStart() > inTime || BelongsToShot(mFilm, other)))
            TrimOne(transaction, mFilm, clip, kSequenceTrimType_Tail, other->GetStart() - inTime - clip->GetDuration());
        else if (other && other->GetStart() + mFrame < inTime)
            EndSong(transaction, other, inTime);
        LandClip(transaction, mFilm, clip, SelectGroup(mFilm, clip), inTime, inTime + clip->GetDuration());
        if (clip->GetMediaType() == kMediaType_Video && !mIsMove) // a score stays on all pictures that it covers
            EndSong(transaction, clip, mChange(inSong.end - mFrame).value_or(mChange.start - mFrame) + mFrame);
    }

    // The last one, unless it has gone with its shot; and nothing may be heard behind the pictures that was not before.
    bool EndsWithFilm(const Song& inSong) const
    {
        const ITrackItemRef& clip = inSong.clip;
        const TickTime missing = EndOfFilm() - clip->GetEnd();
        if (clip->GetMediaType() == kMediaType_Video || inSong.end >= mEnd + mNear) return false;
        if (IClipTrackItemRef(ItemBeside(mFilm, clip, kSequenceTrimType_Tail))) return false;
        if (inSong.end <= mEnd - mNear) return missing < kTime_Zero;
        return inSong.follows || missing < clip->GetDuration();
    }

    TickTime EndOfFilm() const { return ITrackRef(mFilm->GetTrackGroup(kMediaType_Video)->GetClipTrack(0))->GetEnd(); }

    void EndSong(ITransaction& transaction, const ITrackItemRef& inSong, const TickTime& inEnd) const
    {
        if (inEnd > inSong->GetStart())
            TrimOne(transaction, mFilm, inSong, kSequenceTrimType_Tail, inEnd - inSong->GetEnd());
        else
            transaction.AddAction(
                ISequenceEditorRef(mFilm)->CreateRemoveItemsAction(SelectGroup(mFilm, inSong), /*ripple*/ false));
    }

    const TickTime mFrame{1, mFilm->GetVideoFrameRate()}, mNear{0.5}; // a cut can have been rolled
    const TickTime mEnd = EndOfFilm();
    const bool mIsMove = mChange.shift == kTime_Zero;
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
    Expect(getBlack() <= black || inEdit.mIsBlackWanted,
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
    KeepVoicesAlone(transaction, mSequence, voices);
    if (change.shift == kTime_Zero) return;
    for (const IAudioTrackRef& track : TracksOf(mSequence))
        if (MovesWithFilm(ITrackRef(track))) MoveAutomation(transaction, track, mFrom, change.shift);
}

} // namespace Recipes
