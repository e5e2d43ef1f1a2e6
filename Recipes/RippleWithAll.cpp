#include "RippleWithAll.h"

#include <algorithm>
#include <set>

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
    const bool mAreParted;

    // Before the film moves, it waits aside. What can move as all that follows stays with it, and what is left of a
    // song behind the film.
    void Lift(ITransaction& transaction)
    {
        const TickTime before(10.0); // the next song can begin under the last words before its shots
        const TickTime behind = std::min(mChange.end + mFrame, mEnd - mFrame * 2); // or it ends there
        ITrackItemGroup::Items clips = ClipsOf(mFilm, mChange.start - before, behind);
        for (std::size_t i = 0, count = clips.size(); i < clips.size(); ++i) {
            const ITrackItemRef clip = clips[i];
            if (!MovesWithFilm(TrackOf(mFilm, clip)) || BelongsToShot(mFilm, clip)) continue;
            if (ITrackItemGroupRef(mLifted)->FindItem(clip)) continue;                  // with one of its group
            const ITrackItemRef last = ItemBeside(mFilm, clip, kSequenceTrimType_Head); // it can follow that
            if (i < count && IClipTrackItemRef(last) && HasLastNote(last)) clips.push_back(last);
            const ITrackItemRef next = ItemBeside(mFilm, clip, kSequenceTrimType_Tail); // or be too short to reach that
            if (IClipTrackItemRef(next) && HasLastNote(clip, std::max(mChange.shift, kTime_Zero)))
                clips.push_back(next);
            std::ranges::copy(FindFades(mFilm, clip), std::back_inserter(mFades));
            mSongs.push_back({clip, FindEdge(clip, kSequenceTrimType_Head), FindEdge(clip, kSequenceTrimType_Tail),
                              SpeechUnder(clip->GetStart(), clip->GetEnd())});
            mLifted->AddItems(ItemsOf(SelectGroup(mFilm, clip)));
        }
        MoveInTime(transaction, mFilm, mLifted, kAway);
    }

    void Land(ITransaction& transaction)
    {
        const bool stays = Stays();
        const bool isInserted = mChange.shift > kTime_Zero && !IClipTrackItemRef(PictureAt(mFilm, mChange.start)),
                   comesIn = isInserted && !mAreParted; // a silent picture
        for (Song& song : mSongs) {
            // A voice or a slide within a song goes with its pictures.
            const bool isOver = std::ranges::any_of(mSongs, [&](const Song& other) { return IsWithin(song, other); });
            auto [start, end] = stays && !isOver ? std::pair(song.start.time, song.end.time) : FindPlace(song);
            const bool isHeardThere =
                song.start.time < mChange.start || (song.start.cut == kTime_Zero && song.end.time + mNear >= mEnd);
            const bool playsOn = mIsMove ? song.end.time <= mChange.start : comesIn && isHeardThere;
            song.newStart = playsOn ? song.start.time : start;
            if (isInserted && song.start.time < mChange.start && song.end.time > mChange.start + mFrame)
                end = std::max(end, song.end.time + mChange.shift);
            song.newEnd = std::min(end, EndFor(song));
        }
        const std::set<TickTime> pictures = FindPictures();
        if (!mIsMove) std::ranges::for_each(mSongs, [&](Song& song) { StayWhole(song, pictures); });
        for (Song& song : mSongs)
            for (const Song& next : mSongs)
                if (!IsGone(song) && !IsGone(next)) EndWith(song, next);
        std::vector<Song> left;
        for (const Song& song : mSongs)
            if (IsGone(song))
                transaction.AddAction(ISequenceEditorRef(mFilm)->CreateRemoveItemsAction(SelectGroup(mFilm, song.clip),
                                                                                         /*ripple*/ false));
            else
                left.push_back(song);
        mSongs = left;
        PlayOn(pictures);
        for (const Song& song : mSongs) LandSong(transaction, song);
        AddFades(transaction, mFilm, mFades);
    }

    struct Edge {
        TickTime time, cut, way; // of the song, of the shot, and how far apart they stay
        ITrackItemRef shot;      // with which it begins or ends, if it does
    };
    struct Song {
        ITrackItemRef clip;
        Edge start, end;
        TickTime speech; // under it
        TickTime newStart = {}, newEnd = {};
    };

    // It can begin under the last words before its shots, and end under the first ones behind them.
    Edge FindEdge(const ITrackItemRef& inClip, SequenceTrimType inSide) const
    {
        const bool isHead = inSide == kSequenceTrimType_Head;
        const TickTime time = EdgeOf(inClip, inSide), tick = TickTime::TicksToTime(isHead ? 0 : 1);
        ITrackItemRef shot = PictureAt(mFilm, time - tick);
        const ITrackItemRef beside = ItemBeside(mFilm, inClip, inSide);
        if (IClipTrackItemRef(beside) && HasLastNote(isHead ? beside : inClip)) // there the songs change by themselves
            shot = nullptr;
        if (IClipTrackItemRef(shot)) {
            const TickTime rest = isHead ? time - shot->GetStart() : shot->GetEnd() - time;
            const TickTime covered = shot->GetDuration() - rest;
            const ITrackItemRef next =
                ItemBeside(mFilm, shot, isHead ? kSequenceTrimType_Tail : kSequenceTrimType_Head);
            if (covered * 4 <= shot->GetDuration() && covered * 4 <= inClip->GetDuration() &&
                !AreOneShot(mFilm, shot, next) && (isHead || mIsMove || !HasLastNote(inClip)))
                shot = next;
            else if (rest > mNear)
                shot = nullptr;
        }
        const bool isWith(IClipTrackItemRef{shot});
        const TickTime cut = isWith ? EdgeOf(shot, inSide) : FrameAt(std::min(time, mEnd) + mFrame / 2);
        return {time, cut, time - cut, isWith ? shot : nullptr};
    }

    std::pair<TickTime, TickTime> FindPlace(const Song& inSong) const
    {
        const auto& [clip, start, end, speech, newStart, newEnd] = inSong;
        auto [first, last] =
            Recipes::FindPlace(mFilm, {clip, start.time, start.cut, end.cut, /*voice*/ false}, mChange);
        const auto isThere = [&](const Edge& edge) { return !mIsMove && edge.shot && IsThere(mFilm, edge.shot); };
        if (last == kTime_Zero && !isThere(start)) return {};
        if (isThere(start)) first = start.shot->GetStart(); // it can have got another head
        if (isThere(end)) last = end.shot->GetEnd();
        const TickTime now = first + start.way;
        const TickTime played = now + end.time - start.time;
        if (last == kTime_Zero) return {now, played};
        if (!end.shot && !mIsMove && PictureAt(mFilm, last - mFrame) == start.shot) // it can ring out
            last = std::max(last, std::min(played, start.shot->GetEnd() - TickTime(1.0)));
        return {now, last + end.way};
    }

    // A song in full length follows the one before it, and plays to its last note. The last one of the film ends with
    // it. But it gets no more speech.
    void StayWhole(Song& ioSong, const std::set<TickTime>& inPictures) const
    {
        const auto& [clip, start, end, speech, newStart, newEnd] = ioSong;
        if (newEnd <= newStart) return; // with its pictures
        const auto comesBefore = [&, time = start.time](const Song& song) { return IsNear(song.end.time, time); };
        const auto before = std::ranges::find_if(mSongs, comesBefore);
        const bool follows = before != mSongs.end() && HasLastNote(before->clip) && before->newEnd > before->newStart;
        const bool isParted = mAreParted && std::abs((start.time - mChange.start).ToSeconds()) <= mNear.ToSeconds();
        const bool isLast = before == mSongs.end() && end.time + mNear >= mEnd && end.time <= mEnd + mNear &&
                            (!start.shot || start.way < -mNear);
        const TickTime length = end.time - start.time;
        if (follows && !isParted) ioSong.newStart = before->newEnd;
        if (!HasLastNote(clip) || (end.shot && !isLast)) return;
        const TickTime first = isLast ? newEnd - length : newStart, last = std::min(first + length, EndFor(ioSong));
        TickTime time = FrameAt(first); // all that lies under it can have had music
        while (time < last && inPictures.contains(time)) time += mFrame;
        if (time < last && SpeechUnder(first, last) > std::max(speech, TickTime(4.0))) return;
        ioSong.newStart = first;
        ioSong.newEnd = last;
    }

    TickTime SpeechUnder(const TickTime& inStart, const TickTime& inEnd) const
    {
        TickTime speech;
        for (const ITrackItemRef& shot : ClipsOf(mFilm, inStart, inEnd))
            if (shot == PictureAt(mFilm, shot->GetStart()) && Speaks(mFilm, shot))
                speech += std::min(shot->GetEnd(), inEnd) - std::max(shot->GetStart(), inStart);
        return speech;
    }

    static bool HasLastNote(const ITrackItemRef& inClip, const TickTime& inRest = TickTime(0.1))
    {
        const IClipRef clip = ClipOf(inClip);
        return clip->GetTimeTransform()->MapTime(inClip->GetDuration(), /*native*/ false) + inRest >=
               clip->GetContent()->GetCurrentDuration();
    }

    // Where nearly all shots that change places have music, and no song begins or ends with one of them, or goes along.
    bool Stays() const
    {
        TickTime covered;
        for (const auto& [clip, start, end, speech, newStart, newEnd] : mSongs) {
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

    // The rest would flash, or come between two other songs.
    bool IsGone(const Song& inSong) const
    {
        const auto& [clip, start, end, speech, newStart, newEnd] = inSong;
        const bool isRest = mChange.shift < kTime_Zero && start.time >= mChange.start &&
                            (end.time - mChange.end) * 3 < end.time - start.time;
        const bool isScrap = (newEnd - newStart) * 6 < std::min(end.time, mEnd) - start.time;
        if (mChange.shift < kTime_Zero && isScrap) return true;
        return newEnd <= newStart + mNear || (isRest && std::ranges::any_of(mSongs, [&](const Song& next) {
                                                  return next.start.time > start.time && next.newStart <= newStart;
                                              }));
    }

    bool IsNear(const TickTime& inTime, const TickTime& inOther) const
    {
        return std::max(inTime - inOther, inOther - inTime) <= mFrame;
    }

    static bool IsWithin(const Song& inSong, const Song& inOther)
    {
        return &inSong != &inOther && inSong.start.time >= inOther.start.time && inSong.end.time <= inOther.end.time;
    }

    // It fades into the next one for as long as it did, also from another track. But it may not go on behind that.
    void EndWith(Song& ioSong, const Song& inNext) const
    {
        const bool isBeside = inNext.clip->GetTrackIndex() != ioSong.clip->GetTrackIndex(); // there it can be noise
        if (IsWithin(inNext, ioSong) || inNext.newStart <= ioSong.newStart + mNear ||
            inNext.clip->GetMediaType() != ioSong.clip->GetMediaType() ||
            (isBeside && (HasLastNote(ioSong.clip) || inNext.newEnd + mNear < ioSong.newEnd)))
            return;
        Expect(ioSong.newEnd <= inNext.newEnd + mNear,
               NameOf(ioSong.clip) + " cut there first, since " + NameOf(inNext.clip) + " comes in");
        TickTime fade;
        for (const Song& other : mSongs)
            if (isBeside && !IsWithin(other, ioSong) && !IsWithin(ioSong, other) && &other != &ioSong)
                fade = std::max(fade, std::min(ioSong.end.time, other.end.time) -
                                          std::max(ioSong.start.time, other.start.time));
        const TickTime overlap = ioSong.end.time - inNext.start.time;
        if (!mAreParted && !mIsMove && overlap > -mNear)
            ioSong.newEnd = std::max(ioSong.newEnd, inNext.newStart + std::max(overlap, kTime_Zero));
        ioSong.newEnd = std::min(ioSong.newEnd, inNext.newStart + fade);
    }

    std::set<TickTime> FindPictures() const // those that had music, where they are now
    {
        std::set<TickTime> pictures;
        for (const Song& song : mSongs)
            for (TickTime time = FrameAt(song.start.time); time < std::min(song.end.time, mEnd); time += mFrame)
                if (const std::optional<TickTime> now = mChange(time)) pictures.insert(*now);
        return pictures;
    }

    // They still have some, from the song before them.
    void PlayOn(const std::set<TickTime>& inPictures)
    {
        for (Song& song : mSongs) {
            if (song.clip->GetMediaType() != kMediaType_Audio) continue;
            const auto isHeard = [&](const TickTime& time) {
                return std::ranges::any_of(mSongs, [&](const Song& other) {
                    return &other != &song && other.newStart <= time && other.newEnd > time;
                });
            };
            TickTime end = FrameAt(song.newEnd);
            while (inPictures.contains(end) && !isHeard(end)) end += mFrame;
            if (end > song.newEnd + mNear) song.newEnd = end;
        }
    }

    // It ends where the next one begins. What would lie before the film goes.
    void LandSong(ITransaction& transaction, const Song& inSong) const
    {
        const ITrackItemRef& clip = inSong.clip;
        const TickTime start = std::max(inSong.newStart, kTime_Zero);
        TrimOne(transaction, mFilm, clip, kSequenceTrimType_Head, start - inSong.newStart);
        const ITrackItemRef other = FindInWay(mFilm, clip, start);
        if (mIsMove && other && BelongsToShot(mFilm, other) && inSong.newEnd > other->GetEnd() + mNear) // a dance
            Expect(false, "a track for " + NameOf(clip) + " without " + NameOf(other));
        if (other && other->GetStart() > start)
            TrimTail(transaction, clip, other->GetStart() - start + clip->GetStart());
        LandClip(transaction, mFilm, clip, SelectGroup(mFilm, clip), start, start + clip->GetDuration());
        TrimTail(transaction, clip, inSong.newEnd);
    }

    TickTime FrameAt(const TickTime& inTime) const { return TickTime(inTime).AlignToFrame(mFilm->GetVideoFrameRate()); }

    void TrimTail(ITransaction& transaction, const ITrackItemRef& inSong, const TickTime& inEnd) const
    {
        TrimOne(transaction, mFilm, inSong, kSequenceTrimType_Tail, inEnd - inSong->GetEnd());
    }

    TickTime EndFor(const Song& inSong) const // it can ring out behind the film, or be longer while that is made
    {
        return EndOfFilm() + std::max(inSong.end.time - mEnd, kTime_Zero);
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
    std::vector<Fade> mFades = {};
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
    Told told = FindWhatIsTold(mSequence, voices);
    for (const ITrackItemRef& clip : ClipsOf(mSequence, change.movedFrom, change.movedTo)) // where the user wants it
        for (const auto& [voice, talk] : voices) told[{voice, FootageOf(clip)}].first = kAway;
    const std::vector<Companion> companions =
        LiftCompanions(transaction, mSequence,
                       ClipsOf(mSequence, mChange ? change.start - frame : kTime_Zero, change.end + TickTime(10.0)));
    Music music{mSequence, change, mAreSongsParted};
    if (mChange) music.Lift(transaction);

    const TickTime shift = MoveFilm(transaction, *this);
    if (!mChange) change = {std::min(mFrom, mFrom + shift), mFrom, shift};
    music.Land(transaction);
    MoveNotes(transaction, mSequence, change);
    LandCompanions(transaction, mSequence, companions, change);
    KeepVoicesAlone(transaction, mSequence, voices);
    KeepVoicesOnPictures(mSequence, voices, told);
    if (change.shift == kTime_Zero) return;
    for (const IAudioTrackRef& track : TracksOf(mSequence))
        if (MovesWithFilm(ITrackRef(track))) MoveAutomation(transaction, track, mFrom, change.shift);
}

} // namespace Recipes
