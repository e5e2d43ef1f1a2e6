#include "Music.h"

#include <algorithm>
#include <ranges>

#include "Clips.h"
#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

constexpr TickTime kNear(0.5), kLead(2.0), kJingle(2.5), kCredits(5.0); // a cut can have been rolled

static TickTime LengthOf(const TickTime& inWay) { return std::max(inWay, -inWay); }

static bool IsNear(const TickTime& inTime, const TickTime& inOther) { return LengthOf(inTime - inOther) <= kNear; }

static TickTime GetOverlap(const TickTime& inStart, const TickTime& inEnd, const TickTime& inFrom, const TickTime& inTo)
{
    return std::max(std::min(inEnd, inTo) - std::max(inStart, inFrom), kTime_Zero);
}

static bool HasLastNote(const ITrackItemRef& inSong)
{
    return inSong->GetMediaType() == kMediaType_Audio && FindRest(inSong) <= TickTime(0.1);
}

static bool IsAtCut(const Music::Edge& inEdge) { return inEdge.shot && IsNear(inEdge.way, kTime_Zero); }

Music::Music(const ISequenceRef& inFilm, const Change& inChange, bool inAreParted)
    : mFilm(inFilm), mChange(inChange), mAreParted(inAreParted)
{}

bool Music::IsMusic(const ITrackItemRef& inClip) const
{
    return IClipTrackItemRef(inClip) && !BelongsToShot(mFilm, inClip);
}

bool Music::IsJingle(const ITrackItemRef& inClip) const
{
    return IsMusic(inClip) && inClip->GetMediaType() == kMediaType_Audio && inClip->GetDuration() <= kJingle;
}

// What can move as all that follows stays with it.
void Music::Lift(ITransaction& transaction)
{
    const TickTime beside(10.0); // the next song can begin under the last words before its shots
    ITrackItemGroup::Items clips = ClipsOf(mFilm, mChange.start - beside, mChange.end + beside);
    for (std::size_t i = 0; i < clips.size(); ++i) {
        const ITrackItemRef clip = clips[i], next = ItemBeside(mFilm, clip, kSequenceTrimType_Tail);
        const bool isVoice = IsVoice(mFilm, clip);
        if ((!isVoice && !IsMusic(clip)) || !MovesWithFilm(TrackOf(mFilm, clip)) ||
            ITrackItemGroupRef(mLifted)->FindItem(clip))
            continue;
        const TickTime start = clip->GetStart(), end = clip->GetEnd();
        Song song{clip,
                  isVoice,
                  IsJingle(clip),
                  start,
                  end,
                  FindEdge(clip, kSequenceTrimType_Head),
                  FindEdge(clip, kSequenceTrimType_Tail)};
        song.isAlone = FindTalk(start, end) == end;
        song.endsInTalk = !IsAtCut(song.tail) && FindTalk(end - mFrame, end) < end;
        mSongs.push_back(song);
        if (!isVoice && IsMusic(next)) clips.push_back(next); // it can follow this one
        mLifted->AddItems(ItemsOf(SelectShot(mFilm, clip)));
        std::ranges::copy(FindFades(mFilm, clip), std::back_inserter(mFades));
    }
    MoveInTime(transaction, mFilm, mLifted, kAway);
}

void Music::Land(ITransaction& transaction)
{
    std::ranges::stable_sort(mSongs, {}, &Song::start);
    const bool isBed = IsBed();
    const auto goesAlong = [&](const Song& song) {
        return !song.isVoice && !song.IsNoise() && GoesAlong(song.start, song.end);
    };
    const bool hasLost = std::ranges::none_of(mSongs, goesAlong) &&
                         std::ranges::any_of(mSongs, [&](const Song& song) { return LosesPart(song); });
    const bool hasRoom = mChange.start == mChange.end && !IClipTrackItemRef(PictureAt(mFilm, mChange.start));
    mComesIn = !mAreParted && (IsMove() ? hasLost : hasRoom);
    for (Song& song : mSongs) {
        const TickTime all = mChange.end - mChange.start; // that changes places
        const TickTime covered = GetOverlap(song.start, song.end, mChange.start, mChange.end);
        const bool coversAll = !IsOfPart(song) && covered >= (song.isVoice ? all * 0.75 : all - kNear);
        if (IsMove() && (coversAll || (isBed && !song.isVoice)))
            std::tie(song.newStart, song.newEnd) = std::pair(song.start, song.end);
        else
            FindPlace(song);
    }
    std::ranges::stable_sort(mSongs, {}, &Song::newStart);
    for (auto song = mSongs.begin(); song != mSongs.end(); ++song) {
        if (song->IsGone()) continue;
        if (HasLastNote(song->clip) && !song->isVoice && !song->isJingle) RingOut(*song);
        for (auto next = song + 1; next != mSongs.end(); ++next)
            if (!next->IsGone()) Meet(*song, *next);
    }
    for (const Song& song : mSongs | std::views::reverse) Land(transaction, song); // it can get longer
    AddFades(transaction, mFilm, mFades);
}

// It can begin under the last words before its shots, and end under the first ones behind them, or just before somebody
// speaks. A few notes over a cut lead to what begins there.
Music::Edge Music::FindEdge(const ITrackItemRef& inSong, SequenceTrimType inSide) const
{
    const bool isHead = inSide == kSequenceTrimType_Head, isJingle = IsJingle(inSong);
    const TickTime time = EdgeOf(inSong, inSide), length = inSong->GetDuration();
    ITrackItemRef shot = PictureAt(mFilm, isHead ? time + mFrame / 2 : time - mFrame / 2);
    if (!IClipTrackItemRef(shot)) return {};
    while (isJingle && !isHead && AreOneShot(mFilm, shot, ItemBeside(mFilm, shot, inSide)))
        shot = ItemBeside(mFilm, shot, inSide);
    const TickTime way = time - EdgeOf(shot, inSide);
    const bool isAlone = !isHead && IsMusic(inSong) && FindTalk(inSong->GetStart(), time) == time;
    if (LengthOf(way) <= (isAlone ? kLead : kNear) || (isJingle && !isHead)) return {shot, way};
    const SequenceTrimType other = isHead ? kSequenceTrimType_Tail : kSequenceTrimType_Head;
    const TickTime rest = time - EdgeOf(shot, other), most = isJingle ? length - mFrame : std::min(kLead, length / 4);
    const ITrackItemRef next = ItemBeside(mFilm, shot, other);
    const bool isBeside = inSong->GetMediaType() == kMediaType_Audio && LengthOf(rest) <= most &&
                          (isJingle || LengthOf(rest) <= LengthOf(way));
    return isBeside && IClipTrackItemRef(next) && !AreOneShot(mFilm, shot, next) ? Edge{next, rest} : Edge{};
}

// That goes to another place, or makes room for it.
bool Music::IsOfPart(const Song& inSong) const
{
    const auto& [from, to] = std::pair(mChange.movedFrom, mChange.movedTo);
    const TickTime start = inSong.start - inSong.head.way + mFrame, end = inSong.end - inSong.tail.way - mFrame;
    const TickTime cut = from == mChange.start ? to : from;
    return start > mChange.start && end < mChange.end && (end < cut || start > cut);
}

// Music covers all that changes places, and none of it belongs to a part alone.
bool Music::IsBed() const
{
    TickTime covered = mChange.start;
    for (const Song& song : mSongs) {
        if (song.isVoice) continue;
        if (IsOfPart(song)) return false;
        if (song.start <= covered + kNear) covered = std::max(covered, song.end);
    }
    return covered + kNear >= mChange.end;
}

// What moves was under this song, which stays with the other pictures.
bool Music::LosesPart(const Song& inSong) const
{
    const auto& [from, to] = std::pair(mChange.movedFrom, mChange.movedTo);
    return !inSong.isVoice && !inSong.IsNoise() && GetOverlap(inSong.start, inSong.end, from, to) * 2 > to - from &&
           !GoesAlong(inSong.start, inSong.end);
}

bool Music::GoesAlong(const TickTime& inStart, const TickTime& inEnd) const
{
    return GetOverlap(inStart, inEnd, mChange.movedFrom, mChange.movedTo) * 3 >= (inEnd - inStart) * 2;
}

// Where the pictures between two times lie now. Of those that have been torn apart, two thirds count, or the others.
std::pair<TickTime, TickTime> Music::FindPictures(const TickTime& inStart, const TickTime& inEnd) const
{
    const auto& [from, to] = std::pair(mChange.movedFrom, mChange.movedTo);
    const bool goes = GoesAlong(inStart, inEnd);
    std::pair<TickTime, TickTime> place(kTime_Max, kTime_Zero);
    const auto add = [&](const TickTime& time) {
        const std::optional<TickTime> now = mChange(time);
        if (now && (time >= from && time < to) == goes)
            place = {std::min(place.first, *now), std::max(place.second, *now + mFrame)};
    };
    const auto frameAt = [&](TickTime time) { return time.AlignToFrame(mFilm->GetVideoFrameRate()); };
    const TickTime first = frameAt(inStart), last = frameAt(inEnd) - mFrame;
    for (const TickTime& time : {first, last}) add(time); // those further away move like the ones beside the edit
    for (TickTime time = std::max(first, frameAt(mChange.start) - mFrame); time <= std::min(last, mChange.end);
         time += mFrame)
        add(time);
    return place;
}

// When somebody begins to speak.
TickTime Music::FindTalk(const TickTime& inStart, const TickTime& inEnd) const
{
    TickTime talk = inEnd;
    for (const ITrackItemRef& words : ClipsOf(mFilm, inStart, inEnd))
        if (IsOfShot(mFilm, words) && IsHeard(mFilm, words))
            talk = std::min(talk, std::max(words->GetStart(), inStart));
    return talk;
}

void Music::FindPlace(Song& ioSong) const
{
    const auto& [clip, isVoice, isJingle, start, end, head, tail, isAlone, endsInTalk, newStart, newEnd] = ioSong;
    const TickTime length = end - start;
    const auto [picture, behind] = FindPictures(start - head.way, end - tail.way);
    if (picture >= behind) return;               // it goes with its pictures
    const auto isThere = [&](const Edge& edge) { // it can have got another head
        return !IsMove() && edge.shot && IsThere(mFilm, edge.shot);
    };
    const TickTime film = end > mEnd + kNear ? kTime_Max : std::max(LimitOfFilm(mFilm), mChange.start + mChange.shift);
    TickTime first = (isThere(head) ? head.shot->GetStart() : picture) + head.way,
             last = (isThere(tail) ? tail.shot->GetEnd() : behind) + tail.way;
    if (isVoice) { // it begins earlier where it would tell of the next picture
        const ITrackItemRef shot = PictureAt(mFilm, behind - mFrame),
                            next = ItemBeside(mFilm, shot, kSequenceTrimType_Tail);
        const TickTime room = (HaveOneSource(next, shot) ? next : shot)->GetEnd() + std::max(tail.way, kTime_Zero);
        first = std::max(std::min(first, std::max(room - length, PictureAt(mFilm, picture)->GetStart())), kTime_Zero);
        last = first + length;
    } else if (isJingle) {
        last = std::min(first + length, film);
    } else {
        const TickTime place = mChange.movedFrom == mChange.start ? mChange.end : mChange.start;
        const TickTime room = IsMove() ? mChange.movedTo - mChange.movedFrom : mChange.shift;
        const bool comesIn = (mComesIn && !ioSong.IsNoise()) || (IsMove() && LosesPart(ioSong));
        if (comesIn && tail.shot && IsNear(end - tail.way, place)) last += room;
        if (comesIn && head.shot && IsNear(start - head.way, place) && FindChapter(mFilm, first) > first + kNear)
            first -= room;
        last = std::min({last, film, first + length + FindRest(clip)});
        if (isAlone) last = FindTalk(std::max(picture, last - kLead), last);
        if (last - first < std::min(length / 3, kJingle)) return; // it would flash
    }
    std::tie(ioSong.newStart, ioSong.newEnd) = std::pair(first, last);
}

// To its last note, until somebody begins to speak, or a chapter begins.
void Music::RingOut(Song& ioSong) const
{
    const TickTime length = ioSong.end - ioSong.start, full = ioSong.newStart + ioSong.clip->GetDuration();
    const TickTime talk = ioSong.endsInTalk ? full : FindTalk(ioSong.newEnd, full);
    const TickTime film = ioSong.end > mEnd + kNear ? kTime_Max : LimitOfFilm(mFilm);
    ioSong.newEnd = std::max(ioSong.newEnd, std::min({talk, full, film, FindChapter(mFilm, ioSong.newEnd)}));
    const TickTime early = film - length; // then it still ends with the film
    if (!IsAtCut(ioSong.head) && ioSong.end + kNear >= mEnd && full > film && ioSong.newStart - early <= kCredits)
        ioSong.newStart = early;
}

// Where another one followed, or faded into it, it still does. A chapter begins with its song.
void Music::Meet(Song& ioSong, Song& ioNext) const
{
    const TickTime gap = ioNext.start - ioSong.end, cut = ioNext.newStart - gap;
    if (ioSong.isVoice && ioNext.isVoice) { // it lets the other one finish
        const TickTime rest = ioSong.newEnd - (gap < kTime_Zero ? cut : ioNext.newStart);
        if (rest <= kTime_Zero || rest >= TickTime(1.5)) return;
        ioNext.newStart += rest;
        ioNext.newEnd += rest;
        return;
    }
    if (ioSong.isVoice || ioNext.isVoice || ioSong.clip->GetMediaType() != ioNext.clip->GetMediaType()) return;
    const bool isFirst = ioSong.start < ioNext.start && ioSong.end < ioNext.end, met = isFirst && gap <= kNear;
    const TickTime end = ioSong.newEnd, last = met ? cut : ioNext.newStart;
    if (met && end > cut && !IsAtCut(ioNext.head) && HasLastNote(ioSong.clip))
        ioNext.newStart = end + gap;
    else if (isFirst || TrackOf(mFilm, ioSong.clip) == TrackOf(mFilm, ioNext.clip))
        ioSong.newEnd = std::min(end, last);
    Expect(end - ioNext.newEnd < kLead || (ioNext.start >= ioSong.start && ioNext.end <= ioSong.end),
           NameOf(ioSong.clip) + " cut there first, since " + NameOf(ioNext.clip) + " comes in");
    const bool areParted = mAreParted && ioNext.start - kNear <= mChange.start && ioSong.end + kNear >= mChange.start;
    if (!met || IsMove() || areParted || ioSong.newEnd >= cut) return;
    ioSong.newEnd = std::min(cut, ioSong.newStart + ioSong.clip->GetDuration() + FindRest(ioSong.clip));
    if (FindChapter(mFilm, ioNext.newStart - kNear) > ioNext.newStart + kNear) ioNext.newStart = ioSong.newEnd + gap;
}

// What would lie before the film goes.
void Music::Land(ITransaction& transaction, const Song& inSong) const
{
    const ITrackItemRef& clip = inSong.clip;
    const ITrackItemSelectionRef all = SelectShot(mFilm, clip);
    if (inSong.IsGone())
        return transaction.AddAction(ISequenceEditorRef(mFilm)->CreateRemoveItemsAction(all, /*ripple*/ false));
    const TickTime start = std::max(inSong.newStart, kTime_Zero);
    TrimOne(transaction, mFilm, clip, kSequenceTrimType_Head, start - inSong.newStart);
    TrimOne(transaction, mFilm, clip, kSequenceTrimType_Tail, inSong.newEnd - start - clip->GetDuration());
    LandClip(transaction, mFilm, clip, all, start, start + clip->GetDuration());
    if (inSong.isVoice) transaction.AddAction(GroupWithShot{mFilm, clip}); // its old shot can be gone
}

} // namespace Recipes
