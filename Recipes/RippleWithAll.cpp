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

// What is in no group is music. It plays on while the film is cut, and stays on its pictures. Where it begins or ends
// with a shot, or where another song begins, it still does so.
struct Music {
    const ISequenceRef mFilm;
    const Change mChange;

    // Before the film moves, it waits aside. What can move as all that follows stays with it, and what is left of a
    // song behind the film.
    void Lift(ITransaction& transaction)
    {
        TickTime first = mChange.start;
        for (const ITrackItemRef& clip : ClipsOf(mFilm, first, first))
            if (!BelongsToShot(mFilm, clip)) first = std::min(first, clip->GetStart());
        for (const ITrackItemRef& clip :
             ClipsOf(mFilm, first - mNear, std::min(mChange.end + mFrame, mEnd - mFrame * 2))) { // or ends there
            const IClipTrackRef track(TrackOf(mFilm, clip));
            if (!MovesWithFilm(ITrackRef(track)) || BelongsToShot(mFilm, clip)) continue;
            if (ITrackItemGroupRef(mLifted)->FindItem(clip)) continue; // with one of its group
            const IClipTrackItemRef song(clip);
            for (const ITransitionTrackItemRef& fade : {song->GetHeadTransition(), song->GetTailTransition()})
                if (fade)
                    mCrossfades.emplace_back(fade, track->GetTransitionOutgoingItem(fade),
                                             track->GetTransitionIncomingItem(fade));
            const bool isTitle = clip->GetMediaType() == kMediaType_Video; // the next one is there when it lands
            const Edge start = FindEdge(clip, kSequenceTrimType_Head), end = FindEdge(clip, kSequenceTrimType_Tail);
            mSongs.insert(isTitle ? mSongs.begin() : mSongs.end(), {clip, start, end});
            mLifted->AddItems(ItemsOf(SelectGroup(mFilm, clip)));
        }
        MoveInTime(transaction, mFilm, mLifted, kAway);
    }

    void Land(ITransaction& transaction)
    {
        const bool stays = Stays();
        for (Song& song : mSongs) {
            const auto [start, end] = stays ? std::pair(song.start.time, song.end.time) : FindPlace(song);
            song.newStart = start;
            song.newEnd = std::min(end, EndOfFilm() + std::max(song.end.time - mEnd, kTime_Zero)); // it can ring out
        }
        for (const Song& song : mSongs)
            for (const Song& other : mSongs)
                if (Tears(song, other))
                    Expect(false, "a cut in " + NameOf(other.clip) + ", where " + NameOf(song.clip) + " comes in");
        for (Song& song : mSongs)
            for (const Song& next : mSongs) EndWith(song, next);
        for (const Song& song : mSongs)
            if (song.newEnd - song.newStart > (song.clip->GetMediaType() == kMediaType_Video ? mNear : kTime_Zero))
                LandSong(transaction, song);
            else
                transaction.AddAction(ISequenceEditorRef(mFilm)->CreateRemoveItemsAction(SelectGroup(mFilm, song.clip),
                                                                                         /*ripple*/ false));
        PlayOn(transaction);
        for (const auto& [fade, before, after] : mCrossfades)
            if (before && after && !after->GetHeadTransition() &&
                ITrackItemRef(before)->GetEnd() == ITrackItemRef(after)->GetStart())
                transaction.AddAction(mFilm->CreateAddTransitionAction(fade, before, after));
    }

    struct Edge {
        TickTime time, cut, way; // of the song, of the shot, and how far apart they stay
        ITrackItemRef shot;      // with which it begins or ends, if it does
    };
    struct Song {
        ITrackItemRef clip;
        Edge start, end;
        TickTime newStart = {}, newEnd = {};
    };

    // It can begin under the last words before its shots, and end under the first ones behind them.
    Edge FindEdge(const ITrackItemRef& inClip, SequenceTrimType inSide) const
    {
        const bool isHead = inSide == kSequenceTrimType_Head;
        const TickTime time = EdgeOf(inClip, inSide), tick = TickTime::TicksToTime(isHead ? 0 : 1);
        ITrackItemRef shot = PictureAt(mFilm, time - tick);
        if (IClipTrackItemRef(shot)) {
            const TickTime rest = isHead ? time - shot->GetStart() : shot->GetEnd() - time;
            const TickTime covered = shot->GetDuration() - rest;
            const ITrackItemRef next =
                ItemBeside(mFilm, shot, isHead ? kSequenceTrimType_Tail : kSequenceTrimType_Head);
            if (covered * 4 <= shot->GetDuration() && covered * 4 <= inClip->GetDuration() &&
                !AreOneShot(mFilm, shot, next) &&
                (isHead || mIsMove || inClip->GetMediaType() == kMediaType_Video ||
                 !IClipTrackItemRef(ItemBeside(mFilm, inClip, inSide))))
                shot = next;
            else if (rest > mNear)
                shot = nullptr;
        }
        if (IClipTrackItemRef(shot)) {
            const TickTime cut = EdgeOf(shot, inSide), way = time - cut;
            const bool isFar = std::max(way, -way) > mNear; // from there on the other song was heard
            const bool meetsOther = mIsMove && isFar && IClipTrackItemRef(ItemBeside(mFilm, inClip, inSide));
            return {time, cut, meetsOther ? kTime_Zero : way, shot};
        }
        const TickTime picture = TickTime(std::min(time, mEnd) + mFrame / 2).AlignToFrame(mFilm->GetVideoFrameRate());
        return {time, picture, time - picture, {}};
    }

    std::pair<TickTime, TickTime> FindPlace(const Song& inSong) const
    {
        const auto& [clip, start, end, newStart, newEnd] = inSong;
        auto [first, last] = Recipes::FindPlace(mFilm, {clip, start.cut, start.cut, end.cut, /*voice*/ true}, mChange);
        const auto isThere = [&](const Edge& edge) { return !mIsMove && edge.shot && IsThere(mFilm, edge.shot); };
        if (last == kTime_Zero && !isThere(start)) return {};
        if (isThere(start)) first = start.shot->GetStart(); // it can have got another head
        if (isThere(end)) last = end.shot->GetEnd();
        const TickTime now = first + start.way;
        const TickTime played = now + end.time - start.time;
        if (last == kTime_Zero) return {now, played};
        if (start.shot && !end.shot && !mIsMove && PictureAt(mFilm, last - mFrame) == start.shot) // it can ring out
            last = std::max(last, std::min(played, start.shot->GetEnd() - TickTime(1.0)));
        return {now, last + end.way};
    }

    // Where nearly all shots that change places have music, and no song begins or ends with one of them, or goes along.
    bool Stays() const
    {
        TickTime covered;
        for (const auto& [clip, start, end, newStart, newEnd] : mSongs) {
            if (clip->GetMediaType() != kMediaType_Audio) continue;
            for (const Edge& edge : {start, end})
                if (edge.shot && edge.time > mChange.start && edge.time < mChange.end) return false;
            const auto getPart = [&](const TickTime& from, const TickTime& to) {
                return std::max(std::min(end.time, to) - std::max(start.time, from), kTime_Zero);
            };
            if (getPart(mChange.movedFrom, mChange.movedTo) * 5 >= (end.time - start.time) * 4) return false;
            covered += getPart(mChange.start, mChange.end);
        }
        return mIsMove && mEnd < kAway && covered * 4 >= (mChange.end - mChange.start) * 3;
    }

    // If the other one would stop for it, and go on behind it.
    bool Tears(const Song& inSong, const Song& inOther) const
    {
        const bool wasWithin = inOther.start.time <= inSong.start.time && inOther.end.time >= inSong.end.time;
        return mIsMove && !wasWithin && inSong.clip->GetMediaType() == inOther.clip->GetMediaType() &&
               inOther.newStart + mNear < inSong.newStart && inOther.newEnd > inSong.newEnd + mNear;
    }

    // It fades into the next one for as long as it did, also from another track.
    static void EndWith(Song& ioSong, const Song& inNext)
    {
        const bool isWithin = inNext.start.time >= ioSong.start.time && inNext.end.time <= ioSong.end.time;
        const bool isThere = inNext.newEnd > inNext.newStart && inNext.newStart > ioSong.newStart;
        const TickTime fade =
            std::min(ioSong.end.time, inNext.end.time) - std::max(ioSong.start.time, inNext.start.time);
        if (isThere && !isWithin && ioSong.clip->GetMediaType() == inNext.clip->GetMediaType())
            ioSong.newEnd = std::min(ioSong.newEnd, inNext.newStart + std::max(fade, kTime_Zero));
    }

    // It ends where the next one begins. What would lie before the film goes.
    void LandSong(ITransaction& transaction, const Song& inSong) const
    {
        const ITrackItemRef& clip = inSong.clip;
        const TickTime start = std::max(inSong.newStart, kTime_Zero);
        TrimOne(transaction, mFilm, clip, kSequenceTrimType_Head, start - inSong.newStart);
        const ITrackItemRef other = FindInWay(mFilm, clip, start);
        const bool isOfShot = other && BelongsToShot(mFilm, other); // a dance
        if (mIsMove && isOfShot && inSong.newEnd > other->GetEnd() + mNear)
            Expect(false, "a track for " + NameOf(clip) + " without " + NameOf(other));
        if (isOfShot || (other && other->GetStart() > start))
            TrimTail(transaction, clip, other->GetStart() - start + clip->GetStart());
        LandClip(transaction, mFilm, clip, SelectGroup(mFilm, clip), start, start + clip->GetDuration());
        TrimTail(transaction, clip, inSong.newEnd);
    }

    // Pictures that had music still have some: that before them, or at the head of the film that behind them.
    void PlayOn(ITransaction& transaction) const
    {
        if (mEnd == kAway) return;                     // there are none
        const bool isSpeed = mChange.find && !mIsMove; // it can make a picture last longer
        std::vector<std::pair<TickTime, TickTime>> pictures;
        std::vector<std::pair<TickTime, const Song*>> songs;
        for (const Song& song : mSongs) {
            if (song.clip->GetMediaType() != kMediaType_Audio || !IsThere(mFilm, song.clip)) continue;
            songs.emplace_back(song.clip->GetStart(), &song);
            for (TickTime time = song.start.time; time < song.end.time; time += mFrame)
                if (const std::optional<TickTime> now = mChange(time))
                    pictures.emplace_back(*now, (isSpeed ? mChange(time + mFrame).value_or(*now) : *now) + mFrame);
        }
        std::ranges::sort(pictures);
        std::ranges::sort(songs);
        const auto findPause = [&](TickTime time, const TickTime& end) {
            for (auto next = std::ranges::lower_bound(pictures, std::pair(time, time)); time < end;
                 time = next++->second)
                if (next == pictures.end() || next->first > time + mFrame * 2) return time;
            return end;
        };
        for (std::size_t i = 0; i < songs.size(); ++i) {
            const Song& song = *songs[i].second;
            const TickTime old = song.clip->GetEnd();
            const TickTime end = findPause(old, i + 1 < songs.size() ? songs[i + 1].first : EndOfFilm());
            if (end > old + mNear) TrimTail(transaction, song.clip, end);
        }
        const auto isFirst = [](const Song& song) { return song.start.cut == kTime_Zero; };
        if (!mIsMove || songs.empty() || std::ranges::none_of(mSongs, isFirst)) return;
        const auto [start, first] = songs.front();
        const TickTime end = first->clip->GetEnd();
        if (!first->end.shot || start < mNear || findPause(kTime_Zero, start) < start) return;
        MoveInTime(transaction, mFilm, SelectGroup(mFilm, first->clip), -start);
        TrimTail(transaction, first->clip, end);
    }

    void TrimTail(ITransaction& transaction, const ITrackItemRef& inSong, const TickTime& inEnd) const
    {
        TrimOne(transaction, mFilm, inSong, kSequenceTrimType_Tail, inEnd - inSong->GetEnd());
    }

    TickTime EndOfFilm() const
    {
        const TickTime end = ITrackRef(mFilm->GetTrackGroup(kMediaType_Video)->GetClipTrack(0))->GetEnd();
        return end > kTime_Zero ? end : kAway; // or there are no pictures
    }

    const bool mIsMove = mChange.shift == kTime_Zero;
    const TickTime mFrame{1, mFilm->GetVideoFrameRate()}, mNear{0.5}; // a cut can have been rolled
    const TickTime mEnd = EndOfFilm();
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
    const std::vector<Companion> companions =
        LiftCompanions(transaction, mSequence,
                       ClipsOf(mSequence, mChange ? change.start - frame : kTime_Zero, change.end + TickTime(2.0)));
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
