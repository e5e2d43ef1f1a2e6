#include "RippleWithAll.h"

#include <algorithm>
#include <ranges>

#include "Automation.h"
#include "Clips.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "Voices.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

// What is in no group is music. It plays on while the film is cut. Where it begins or ends with a shot, or near that,
// it still does so. A voice does the same, but is heard as a whole.
struct Music {
    const ISequenceRef mFilm;
    const Change mChange;
    const bool mAreParted;

    // Before the film moves, it waits aside. What can move as all that follows stays with it.
    void Lift(ITransaction& transaction)
    {
        const TickTime beside(10.0); // the next song can begin under the last words before its shots
        ITrackItemGroup::Items clips = ClipsOf(mFilm, mChange.start - beside, mChange.end + beside);
        for (std::size_t i = 0; i < clips.size(); ++i) {
            const ITrackItemRef clip = clips[i], next = ItemBeside(mFilm, clip, kSequenceTrimType_Tail);
            const bool isVoice = IsVoice(mFilm, clip);
            if ((!isVoice && !IsMusic(clip)) || !MovesWithFilm(TrackOf(mFilm, clip)) ||
                ITrackItemGroupRef(mLifted)->FindItem(clip))
                continue;
            Song song{isVoice, clip, clip->GetStart(), clip->GetEnd()};
            song.underTalk = song.end - FindEndOfSilence(song.start, song.end);
            song.isAlone = isVoice && !HasMusic(song.start, song.end);
            song.head = FindEdge(song, kSequenceTrimType_Head);
            song.tail = FindEdge(song, kSequenceTrimType_Tail);
            FindJingle(song);
            song.isOfShot = !isVoice && IsAtCut(song.head) && (SpeaksAt(song.start) || SpeaksAt(song.start - mFrame));
            song.isLast = song.end + mNear >= mEnd && !IsAtCut(song.head) && !HasMusic(song.start - mNear, song.start);
            mSongs.push_back(song);
            if (!isVoice && IsMusic(next) && HasLastNote(clip)) clips.push_back(next); // it can follow this one
            mLifted->AddItems(ItemsOf(SelectShot(mFilm, clip)));
            std::ranges::copy(FindFades(mFilm, clip), std::back_inserter(mFades));
        }
        const auto& [from, to] = std::pair(mChange.movedFrom, mChange.movedTo);
        for (const auto& [first, behind] : {std::pair(from, to), {mChange.start, from}, {to, mChange.end}})
            if (mIsMove && behind - first > mNear * 2 && !HasMusic(first + mNear, behind - mNear))
                mBare = behind - first;
        MoveInTime(transaction, mFilm, mLifted, kAway);
        mHasChapter = HasChapter();
    }

    void Land(ITransaction& transaction)
    {
        mHasChapter |= HasChapter();
        std::vector<Song> songs;
        std::ranges::copy_if(mSongs, std::back_inserter(songs), std::logical_not(), &Song::isVoice);
        const bool areStaying = Stay(songs);
        for (Song& song : mSongs) {
            const auto covers = [&](const Song& other) { return IsWithin(song, other); }; // such as a slide
            if (song.isVoice ? Stay({song}) : areStaying && std::ranges::none_of(songs, covers))
                std::tie(song.newStart, song.newEnd) = std::pair(song.start, song.end);
            else
                song.isVoice ? FindPlaceOfVoice(song) : FindPlace(song);
        }
        for (const Song& gone : mSongs) // the one before plays on
            for (Song& song : mSongs)
                if (IsGone(gone) && !gone.isVoice && IsNear(song.end, gone.start)) song.end = gone.end;
        std::ranges::stable_sort(mSongs, {}, &Song::newStart);
        for (Song& song : mSongs)
            if (!IsGone(song)) song.isVoice ? Wait(song) : Follow(song);
        for (const Song& song : mSongs | std::views::reverse) Land(transaction, song); // it can get longer
        AddFades(transaction, mFilm, mFades);
    }

    struct Edge {
        ITrackItemRef shot; // with which it begins or ends
        TickTime way;       // how far from that
    };
    struct Song {
        bool isVoice;
        ITrackItemRef clip;
        TickTime start, end;
        TickTime underTalk = {}; // at its end
        bool isOfShot = false;   // with which it begins: somebody speaks there, or has just spoken
        bool isAlone = false;    // a voice without music
        bool isLast = false;     // it ends with the film, and can begin under speech
        bool isJingle = false;   // it stays whole
        Edge head = {}, tail = {};
        TickTime newStart = {}, newEnd = {};
    };

    // With which a chapter and its song begin.
    bool IsCard(const TickTime& inTime) const
    {
        return FindChapter(mFilm, inTime) == inTime || !Hides(PictureAt(mFilm, inTime));
    }

    bool HasChapter() const { return FindChapter(mFilm, mChange.start + mFrame) < mChange.end; }

    bool IsMusic(const ITrackItemRef& inClip) const
    {
        return IClipTrackItemRef(inClip) && !BelongsToShot(mFilm, inClip);
    }

    bool HasMusic(const TickTime& inStart, const TickTime& inEnd) const
    {
        return std::ranges::any_of(ClipsOf(mFilm, inStart, inEnd), [&](const ITrackItemRef& clip) {
            return clip->GetMediaType() == kMediaType_Audio && IsMusic(clip);
        });
    }

    static bool HasLastNote(const ITrackItemRef& inSong) { return FindRest(inSong) <= TickTime(0.1); }

    // The outer one, where the shot was cut.
    ITrackItemRef FindPiece(const ITrackItemRef& inShot, SequenceTrimType inSide) const
    {
        ITrackItemRef piece = inShot, beside = ItemBeside(mFilm, piece, inSide);
        while (HaveOneSource(beside, piece)) beside = ItemBeside(mFilm, piece = beside, inSide);
        return piece;
    }

    // It can begin under the last words before its shots, and end under the first ones behind them.
    Edge FindEdge(const Song& inSong, SequenceTrimType inSide) const
    {
        const bool isHead = inSide == kSequenceTrimType_Head;
        const TickTime time = isHead ? inSong.start : inSong.end;
        const ITrackItemRef shot = PictureAt(mFilm, time - TickTime::TicksToTime(isHead ? 0 : 1));
        if (!IClipTrackItemRef(shot)) return {};
        const TickTime cut = EdgeOf(shot, inSide);
        const bool endsBeforeTalk = !isHead && !inSong.isVoice && cut - time <= TickTime(1.25) && SpeaksAt(cut) &&
                                    !Speaks(mFilm, shot); // he can be heard early
        if (IsNear(time, cut) || endsBeforeTalk) return {shot, time - cut};
        const SequenceTrimType other = isHead ? kSequenceTrimType_Tail : kSequenceTrimType_Head;
        const TickTime way = time - EdgeOf(shot, other);
        const TickTime whole = EdgeOf(FindPiece(shot, inSide), inSide) - EdgeOf(shot, other);
        const TickTime most = std::max({whole, -whole, TickTime(4.1)}); // of which a quarter, or a second
        const bool isBeside = std::max(way, -way) * 4 <= std::min(most, inSong.end - inSong.start);
        const ITrackItemRef next = ItemBeside(mFilm, shot, other); // it can be a piece of the same one
        return isBeside && !AreOneShot(mFilm, shot, next) ? Edge{next, way} : Edge{nullptr, time - FrameAt(time)};
    }

    // A few notes over a cut lead to what begins there.
    void FindJingle(Song& ioSong) const
    {
        const auto& [clip, start, end] = std::tie(ioSong.clip, ioSong.start, ioSong.end);
        const ITrackItemRef under = PictureAt(mFilm, start);
        if (ioSong.isVoice || clip->GetMediaType() != kMediaType_Audio || end - start > TickTime(2.5) ||
            !IClipTrackItemRef(under))
            return;
        const auto goesOn = [&](const ITrackItemRef& piece, SequenceTrimType side) {
            return AreOneShot(mFilm, piece, ItemBeside(mFilm, piece, side));
        };
        if (goesOn(clip, kSequenceTrimType_Head) || goesOn(clip, kSequenceTrimType_Tail)) return; // a piece of a song
        if (IsAtCut(ioSong.tail) && !goesOn(ioSong.tail.shot, kSequenceTrimType_Tail)) return;    // noise of its shot
        const ITrackItemRef shot =
            IsAtCut(ioSong.head) ? ioSong.head.shot : ItemBeside(mFilm, under, kSequenceTrimType_Tail);
        if (!IClipTrackItemRef(shot) || shot->GetStart() + mNear >= end) return;
        const ITrackItemRef last = FindPiece(shot, kSequenceTrimType_Tail);
        ioSong.head = {shot, start - shot->GetStart()};
        ioSong.tail = {last, end - last->GetEnd()};
        ioSong.isJingle = true;
    }

    static bool IsNoise(const Song& inSong) { return inSong.head.shot && inSong.head.shot == inSong.tail.shot; }

    // Its pictures begin behind the edit.
    bool IsOfNext(const Song& inSong) const { return inSong.start - inSong.head.way >= mChange.start; }

    // Its last seconds can lie under the first words behind its pictures.
    static TickTime FindOverhang(const Song& inSong)
    {
        return inSong.underTalk * 3 <= inSong.end - inSong.start ? inSong.underTalk : kTime_Zero;
    }

    // Where most of what changes places lies under them, and none goes along, or begins or ends there alone.
    bool Stay(const std::vector<Song>& inSongs) const
    {
        const auto& [from, to] = std::pair(mChange.movedFrom, mChange.movedTo);
        TickTime covered, part; // of all that changes places, and of what the user moves
        const auto isWhole = [](const Song& song) { return HasLastNote(song.clip); };
        const auto parts = [&, from = from, to = to](const Song& song) { // a few of its pictures go to the next one
            return (to - from) * 2 < song.end - song.start && std::ranges::none_of(inSongs, isWhole);
        };
        for (const Song& song : inSongs) {
            if (GetOverlap(song.start, song.end, from, to) * 5 >= (song.end - song.start - FindOverhang(song)) * 4)
                return false;
            if (IsNoise(song) && song.start < mChange.end && song.end > mChange.start) return false;
            for (const auto& [edge, time] : {std::pair(song.head, song.start), {song.tail, song.end}}) {
                const auto meets = [&, &time = time](const Song& other) {
                    return other.clip != song.clip && (IsNear(other.start, time) || IsNear(other.end, time));
                };
                if (!song.isVoice && IsAtCut(edge) && time > mChange.start && time < mChange.end &&
                    (parts(song) || std::ranges::none_of(inSongs, meets)))
                    return false;
            }
            part += GetOverlap(song.start, song.end, from, to);
            covered += GetOverlap(song.start, song.end, mChange.start, mChange.end);
        }
        const auto isMost = [](const TickTime& under, const TickTime& all) { return under * 4 >= all * 3; };
        return mIsMove && !mHasChapter && isMost(covered, mChange.end - mChange.start) && !inSongs.empty() &&
               (isMost(part, to - from) || (inSongs.front().isVoice && part * 3 >= to - from));
    }

    static TickTime GetOverlap(const TickTime& inStart, const TickTime& inEnd, const TickTime& inFrom,
                               const TickTime& inTo)
    {
        return std::max(std::min(inEnd, inTo) - std::max(inStart, inFrom), kTime_Zero);
    }

    bool GoesAlong(const TickTime& inStart, const TickTime& inEnd) const
    {
        return GetOverlap(inStart, inEnd, mChange.movedFrom, mChange.movedTo) * 3 >= (inEnd - inStart) * 2;
    }

    // Where the pictures between two times lie now. Of those that have been torn apart, two thirds count, or the
    // others.
    std::pair<TickTime, TickTime> FindPictures(const TickTime& inStart, const TickTime& inEnd) const
    {
        const auto& [from, to] = std::pair(mChange.movedFrom, mChange.movedTo);
        const bool goes = GoesAlong(inStart, inEnd);
        std::pair<TickTime, TickTime> place(kTime_Max, kTime_Zero);
        const auto add = [&](const TickTime& time) {
            const std::optional<TickTime> now = mChange(time);
            if (now && (time >= from && time < to) == goes)
                place = {std::min(place.first, *now), std::max(place.second, *now + mFrame)};
        };
        const TickTime first = FrameAt(inStart), last = FrameAt(inEnd) - mFrame;
        for (const TickTime& time : {first, last}) add(time);
        const TickTime before =
            FrameAt(mChange.start) - mFrame; // those further away move like the ones beside the edit
        for (TickTime time = std::max(first, before); time <= std::min(last, mChange.end); time += mFrame) add(time);
        return place;
    }

    // It begins earlier where it would tell of the next picture.
    void FindPlaceOfVoice(Song& ioVoice) const
    {
        const auto& [shot, lead] = ioVoice.head;
        const TickTime length = ioVoice.end - ioVoice.start, tail = ioVoice.tail.way;
        const auto [picture, behind] = FindPictures(ioVoice.start - lead, ioVoice.end - tail);
        if (picture >= behind) return;
        const TickTime first = !mIsMove && shot && IsThere(mFilm, shot) ? shot->GetStart() : picture;
        const ITrackItemRef last = PictureAt(mFilm, behind - mFrame),
                            next = ItemBeside(mFilm, last, kSequenceTrimType_Tail);
        const bool isCut = HaveOneSource(next, last);
        const TickTime room = (isCut ? next : last)->GetEnd() + std::max(tail, kTime_Zero) - length;
        const TickTime start = std::min(first + lead, std::max(room, PictureAt(mFilm, picture)->GetStart()));
        ioVoice.newStart =
            std::max(start, mIsMove && FindChapter(mFilm, start + mFrame) <= picture ? picture : kTime_Zero);
        ioVoice.newEnd = ioVoice.newStart + length;
    }

    // A part that lies beside the others now can have been under another song.
    std::pair<TickTime, TickTime> FindPictures(const Song& inSong) const
    {
        const auto& [movedFrom, movedTo] = std::pair(mChange.movedFrom, mChange.movedTo);
        auto [picture, behind] = FindPictures(inSong.start - inSong.head.way, inSong.end - inSong.tail.way);
        const TickTime from = mChange(movedFrom).value_or(kTime_Max), part = movedTo - movedFrom;
        const auto wasLost = [&, from = movedFrom, to = movedTo](const Song& song) {
            return !song.isVoice && song.clip->GetMediaType() == inSong.clip->GetMediaType() &&
                   GetOverlap(song.start, song.end, from, to) * 2 > part && !GoesAlong(song.start, song.end);
        };
        if (inSong.head.shot != inSong.tail.shot && std::ranges::any_of(mSongs, wasLost)) {
            if (from == behind) behind += part;
            if (from + part == picture && !IsCard(picture)) picture = from;
        }
        return {picture, behind};
    }

    // A song that ends there covers most of its last shot, and nobody speaks in that.
    bool IsUnderSilence(const TickTime& inEnd) const
    {
        const ITrackItemRef last = PictureAt(mFilm, inEnd - mFrame);
        return IClipTrackItemRef(last) && !Speaks(mFilm, last) && (inEnd - last->GetStart()) * 2 > last->GetDuration();
    }

    // Something is about to. A shot that gets longer is there.
    bool ComesIn() const { return mChange.start == mChange.end && !IClipTrackItemRef(PictureAt(mFilm, mChange.start)); }

    // Its last seconds are heard under a photo that comes in before them, but are not drawn out by a long speech.
    TickTime FindEndBehind(const Song& inSong, const TickTime& inEnd) const
    {
        const bool comesBack = mChange.movedFrom > mChange.start;
        const TickTime room = comesBack ? mChange.movedTo - mChange.movedFrom : mChange.shift;
        const TickTime rest = inSong.end - mChange.start, before = mChange.start - mFrame;
        if (ComesIn() && !mAreParted && IsNear(rest, kTime_Zero) && !IsNoise(inSong) && !SpeaksAt(before))
            return inSong.end + room; // one more photo in a row
        if ((!comesBack && !ComesIn()) || inSong.clip->GetMediaType() != kMediaType_Audio || IsOfNext(inSong) ||
            rest <= kTime_Zero || rest > mFew || room <= rest || IsAtCut(inSong.tail) || IsUnderSilence(inEnd))
            return inEnd;
        return !mAreParted ? inSong.end + room : inSong.underTalk > kTime_Zero ? inSong.end : mChange.start;
    }

    // What begins before the edit stays. But if it belongs to the pictures behind, it goes along when they come
    // earlier, when a speech gets longer, and with its card.
    bool BeginsBefore(const Song& inSong, const TickTime& inFirst) const
    {
        const bool isOfNext = IsOfNext(inSong) && !SpeaksAt(inFirst);
        return inSong.start + mFrame < mChange.start &&
               (!isOfNext || (mChange.shift > kTime_Zero && !SpeaksAt(mChange.start) && !IsCard(inFirst)));
    }

    bool IsStillAt(const TickTime& inTime) const
    {
        const ITrackItemRef picture = PictureAt(mFilm, inTime);
        return IClipTrackItemRef(picture) && IsStill(FootageOf(picture));
    }

    // What comes in behind a speaker or a card, or as the first photo of a row.
    bool HasNewFirst(const Song& inSong, const TickTime& inOldFirst) const
    {
        if (!ComesIn() || IsNoise(inSong) || !IsNear(inSong.start, mChange.start) || IsCard(inOldFirst) ||
            SpeaksAt(inOldFirst) || FindRest(inSong.clip) < mChange.shift)
            return false;
        const TickTime time = inSong.start - mFrame;
        const ITrackItemRef before = PictureAt(mFilm, time);
        const auto isUnderOther = [&](const Song& song) {
            return !song.isVoice && song.start <= time && song.end + mNear > inSong.start;
        };
        return !IClipTrackItemRef(before) || !Hides(before) || SpeaksAt(time) ||
               (IsStillAt(inOldFirst) && (!IsStillAt(time) || std::ranges::none_of(mSongs, isUnderOther)));
    }

    void FindPlace(Song& ioSong) const
    {
        const Edge &head = ioSong.head, &tail = ioSong.tail;
        const TickTime start = ioSong.start, end = ioSong.end;
        const auto [picture, behind] = FindPictures(ioSong);
        if (picture >= behind) return; // with its pictures
        const auto isThere = [&](const Edge& edge) { return !mIsMove && edge.shot && IsThere(mFilm, edge.shot); };
        const TickTime length = end - start, room = mChange.start + mChange.shift; // for a new end of the film
        const TickTime film = end > mEnd + mNear ? kTime_Max : std::max(LimitOfFilm(mFilm), room);
        TickTime first = (isThere(head) ? head.shot->GetStart() : picture) + head.way; // it can have got another head
        if (ioSong.isJingle) {
            std::tie(ioSong.newStart, ioSong.newEnd) = std::pair(first, first + length);
            return;
        }
        if (!mIsMove && !mAreParted && (BeginsBefore(ioSong, picture) || HasNewFirst(ioSong, picture))) first = start;
        TickTime last =
            std::min(FindEndBehind(ioSong, (isThere(tail) ? tail.shot->GetEnd() : behind) + tail.way), film);
        if (ioSong.underTalk == kTime_Zero && behind < last)
            last = std::min(FindEndOfSilence(behind, last), FindChapter(mFilm, behind));
        const TickTime early = last - length; // then it still ends with the film
        if (ioSong.isLast && HasLastNote(ioSong.clip) && early >= kTime_Zero && FindEndOfSpeech(early) - early <= mFew)
            first = early;
        if (last - first < std::max(std::min(length / 3, TickTime(2.5)), FindOverhang(ioSong) + mNear))
            return; // it would flash
        std::tie(ioSong.newStart, ioSong.newEnd) = std::pair(first, last);
    }

    TickTime FindEndOfSilence(const TickTime& inStart, const TickTime& inEnd) const
    {
        TickTime end = inEnd;
        for (const ITrackItemRef& words : ClipsOf(mFilm, inStart, inEnd))
            if (IsHeard(mFilm, words) && IsOfShot(mFilm, words))
                end = std::min(end, std::max(words->GetStart(), inStart));
        for (const Song& voice : mSongs) // that waits aside, and had no music
            if (voice.isAlone && voice.newEnd > inStart) end = std::min(end, std::max(voice.newStart, inStart));
        return end;
    }

    TickTime FindEndOfSpeech(const TickTime& inTime) const
    {
        const ITrackItemRef shot = PictureAt(mFilm, inTime);
        return IClipTrackItemRef(shot) && Speaks(mFilm, shot) ? shot->GetEnd() : inTime;
    }

    bool SpeaksAt(const TickTime& inTime) const { return FindEndOfSpeech(inTime) > inTime; }

    bool IsNear(const TickTime& inTime, const TickTime& inOther) const
    {
        return std::max(inTime - inOther, inOther - inTime) <= mNear;
    }

    static bool IsAtCut(const Edge& inEdge) // somebody can have placed it by ear
    {
        return inEdge.shot && std::abs(inEdge.way.ToSeconds()) < 0.25;
    }

    bool IsGone(const Song& inSong) const { return inSong.newEnd <= inSong.newStart + mNear; }

    static bool IsWithin(const Song& inSong, const Song& inOther)
    {
        return inSong.clip != inOther.clip && inSong.start >= inOther.start && inSong.end <= inOther.end;
    }

    // The next voice lets it finish.
    void Wait(const Song& inVoice)
    {
        for (Song& next : mSongs) {
            const TickTime before = std::max(inVoice.end - next.start, kTime_Zero); // both were heard
            const TickTime rest = inVoice.newEnd - next.newStart - before;
            if (!next.isVoice || IsGone(next) || next.start < inVoice.end - mNear || rest <= kTime_Zero ||
                rest >= TickTime(1.5))
                continue;
            next.newStart += rest;
            next.newEnd += rest;
        }
    }

    // In full length it is heard to the last note, until somebody begins to speak, or a chapter begins. Where somebody
    // speaks all the time, it can go on for a little.
    TickTime FindEnd(const Song& inSong) const
    {
        const TickTime end = inSong.newEnd, last = inSong.newStart + inSong.clip->GetDuration();
        if (!HasLastNote(inSong.clip)) return end;
        const TickTime words = FindEndOfSilence(end, last);
        const bool isOver = inSong.underTalk > std::min(FindOverhang(inSong), mFew) && last - end <= mFew;
        const ITrackItemRef other = FindInWay(mFilm, inSong.clip, inSong.newStart); // such as a dance
        const TickTime room = other && other->GetStart() >= end ? other->GetStart() : kTime_Max,
                       film = inSong.end > mEnd + mNear ? kTime_Max : std::max(LimitOfFilm(mFilm), end);
        return std::min({isOver ? last : std::max(end, words), room, film, FindChapter(mFilm, end)});
    }

    // Where another one followed, or faded into it, it still does. A chapter begins with its song.
    void Follow(Song& ioSong)
    {
        const auto isLikeIt = [&](const Song& song) { // and no voice or logo
            return !song.isVoice && song.clip->GetMediaType() == ioSong.clip->GetMediaType();
        };
        TickTime gap;
        for (const Song& other : mSongs)
            if (isLikeIt(other) && other.start > ioSong.start && other.end > ioSong.end)
                gap = std::min(gap, other.start - ioSong.end);
        const TickTime end = std::exchange(ioSong.newEnd, FindEnd(ioSong));
        const auto comesIn = [&](const Song& song) { // such as bees, on another track
            return song.newEnd + mNear < end && TrackOf(mFilm, song.clip) != TrackOf(mFilm, ioSong.clip);
        };
        const auto next = std::ranges::find_if(mSongs, [&](const Song& song) {
            return isLikeIt(song) && !IsGone(song) && song.newStart > ioSong.newStart && !IsWithin(song, ioSong) &&
                   !comesIn(song);
        });
        if (next == mSongs.end()) return;
        const bool touches = next->start - ioSong.end <= mNear && next->end > ioSong.end;
        if (touches) gap = next->start - ioSong.end;
        const TickTime most = ioSong.newStart + ioSong.clip->GetDuration() + FindRest(ioSong.clip),
                       cut = next->newStart - gap;
        if (end > next->newEnd + mNear) { // it comes in between most of its pictures and the last ones
            Expect((mChange.start - ioSong.start) * 3 >= (ioSong.end - ioSong.start) * 2,
                   NameOf(ioSong.clip) + " cut there first, since " + NameOf(next->clip) + " comes in");
            ioSong.newEnd = mChange.start;
            return;
        }
        const bool fades = next->start + mNear < ioSong.end; // into it
        const bool isInFade = fades && next->start - mNear <= mChange.start && ioSong.end + mNear >= mChange.start;
        const bool isUnderTalk = SpeaksAt(next->newStart - next->head.way); // then it begins under the new speech, too
        const bool isParted = mAreParted && (fades ? isInFade && !isUnderTalk : IsNear(next->start, mChange.start));
        const bool isSpeech = FindEndOfSilence(std::min(end, most), cut) < cut; // between both
        if (!touches || isParted || (isSpeech && (ioSong.underTalk <= mFew || cut - ioSong.newEnd + mNear >= mBare))) {
            ioSong.newEnd = std::min(ioSong.newEnd, cut);
            return;
        }
        if (next->isOfShot || FindChapter(mFilm, next->newStart - mNear) <= next->newStart + mNear) {
            ioSong.newEnd = std::min(cut, most);
            return;
        }
        ioSong.newEnd = HasLastNote(ioSong.clip) ? most : std::min(cut, most);
        next->newStart = ioSong.newEnd + gap;
        const TickTime room = mChange.start + mChange.shift; // for somebody who comes into a row
        if (mAreParted && next->newStart > mChange.start && next->newStart < room && !SpeaksAt(room)) {
            next->newStart = room;
            ioSong.newEnd = room - gap;
        }
    }

    // What would lie before the film goes.
    void Land(ITransaction& transaction, const Song& inSong) const
    {
        const ITrackItemRef& clip = inSong.clip;
        const ITrackItemSelectionRef all = SelectShot(mFilm, clip);
        if (IsGone(inSong))
            return transaction.AddAction(ISequenceEditorRef(mFilm)->CreateRemoveItemsAction(all, /*ripple*/ false));
        const TickTime start = std::max(inSong.newStart, kTime_Zero);
        TrimOne(transaction, mFilm, clip, kSequenceTrimType_Head, start - inSong.newStart);
        TrimOne(transaction, mFilm, clip, kSequenceTrimType_Tail, inSong.newEnd - start - clip->GetDuration());
        LandClip(transaction, mFilm, clip, all, start, start + clip->GetDuration());
        if (inSong.isVoice) transaction.AddAction(GroupWithShot{mFilm, clip}); // its old shot can be gone
    }

    TickTime FrameAt(const TickTime& inTime) const { return TickTime(inTime).AlignToFrame(mFilm->GetVideoFrameRate()); }

    const bool mIsMove = mChange.shift == kTime_Zero;
    const TickTime mFrame{1, mFilm->GetVideoFrameRate()}, mNear{0.5}, mFew{4.0}; // a cut can have been rolled
    const TickTime mEnd = LimitOfFilm(mFilm);
    std::vector<Song> mSongs = {};
    TickTime mBare = kAway;   // the length of one part that changes places, if it has no music
    bool mHasChapter = false; // that begins among what changes places
    const ITrackItemSelectionRef mLifted = TrackItemSelectionFactory::CreateSelection(); // with what is linked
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

// Music is low under a voice. Where this stays, so do its fades.
void MoveFades(ITransaction& transaction, const ISequenceRef& inFilm, const Voices& inVoices, const Change& inChange,
               const TickTime& inFrom)
{
    TickTime from = inFrom, steady;
    for (const auto& [voice, start, talk] : inVoices) {
        if (!IsThere(inFilm, voice) || voice->GetStart() != start || start >= inFrom) continue;
        if (voice->GetEnd() > inFrom) from = voice->GetEnd() + TickTime(1.0) + std::max(-inChange.shift, kTime_Zero);
        steady += GetShared(voice, inChange.start, inChange.end);
    }
    const bool isSwap = inChange.movedFrom < inChange.movedTo && steady * 2 < inChange.end - inChange.start;
    for (const IAudioTrackRef& track : TracksOf(inFilm)) {
        if (!MovesWithFilm(ITrackRef(track))) continue;
        if (inChange.shift != kTime_Zero)
            MoveAutomation(transaction, track, from, inChange.shift);
        else if (isSwap)
            SwapAutomation(transaction, track, inChange.start,
                           inChange.movedFrom == inChange.start ? inChange.movedTo : inChange.movedFrom, inChange.end);
    }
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
        if (TrackOf(mSequence, clip)->IsLocked() && BelongsToShot(mSequence, clip)) ExpectUnlocked(mSequence, {clip});
    ExpectOwnSound(mSequence, mFrom);
    const TickTime frame(1, mSequence->GetVideoFrameRate()); // a title can end there
    const Voices voices = FindVoices(mSequence, change.start, change.end);
    const auto& [from, to] = std::pair(change.movedFrom, change.movedTo);
    const TickTime beside(10.0);
    ITrackItemGroup::Items titles; // those between a part that moves and its new place go along with their pictures
    if (from < to) {
        const TickTime place = from == change.start ? change.end : change.start;
        titles = ClipsOf(mSequence, place - frame, place + beside);
        std::ranges::copy(ClipsOf(mSequence, from - frame, to + beside), std::back_inserter(titles));
    } else {
        titles = ClipsOf(mSequence, mChange ? change.start - frame : kTime_Zero, change.end + beside);
    }
    for (const auto& [voice, start, talk] : voices) // its subtitles
        std::ranges::copy(ClipsOf(mSequence, start, voice->GetEnd()), std::back_inserter(titles));
    const std::vector<Companion> companions = LiftCompanions(transaction, mSequence, titles);
    Music music{mSequence, change, mAreSongsParted};
    if (mChange) music.Lift(transaction);

    const TickTime shift = MoveFilm(transaction, *this);
    if (!mChange) change = {std::min(mFrom, mFrom + shift), mFrom, shift};
    MoveNotes(transaction, mSequence, change);
    music.Land(transaction);
    KeepVoicesAlone(transaction, mSequence, voices);
    LandCompanions(transaction, mSequence, companions, change);
    KeepVoicesOnPictures(mSequence, voices, change);
    MoveFades(transaction, mSequence, voices, change, mFrom);
}

} // namespace Recipes
