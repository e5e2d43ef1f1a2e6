#include "RippleWithAll.h"

#include <algorithm>
#include <map>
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
        for (std::size_t i = 0, count = clips.size(); i < clips.size(); ++i) {
            const ITrackItemRef clip = clips[i], next = ItemBeside(mFilm, clip, kSequenceTrimType_Tail);
            const bool isVoice = IsVoice(mFilm, clip);
            if ((!isVoice && !IsMusic(clip)) || !MovesWithFilm(TrackOf(mFilm, clip)) ||
                ITrackItemGroupRef(mLifted)->FindItem(clip))
                continue;
            Song song{isVoice, clip, clip->GetStart(), clip->GetEnd()};
            if (HasLastNote(clip)) song.speech = FindSpeech(song.start, song.end);
            song.head = FindEdge(song, kSequenceTrimType_Head);
            song.tail = FindEdge(song, kSequenceTrimType_Tail);
            mSongs.push_back(song);
            if (!isVoice && IsMusic(next) && HasLastNote(clip) && (i < count || !IsAtCut(song.tail)))
                clips.push_back(next); // it can follow this one
            mLifted->AddItems(ItemsOf(SelectShot(mFilm, clip)));
            std::ranges::copy(FindFades(mFilm, clip), std::back_inserter(mFades));
        }
        MoveInTime(transaction, mFilm, mLifted, kAway);
    }

    void Land(ITransaction& transaction)
    {
        for (Song& song : mSongs)
            if (Stays(song))
                std::tie(song.newStart, song.newEnd) = std::pair(song.start, song.end);
            else
                song.isVoice ? FindPlaceOfVoice(song) : FindPlace(song);
        for (const Song& gone : mSongs) // the one before plays on
            for (Song& song : mSongs)
                if (IsGone(gone) && !gone.isVoice && IsNear(song.end, gone.start)) song.end = gone.end;
        for (Song& song : mSongs)
            for (Song& next : mSongs)
                if (!IsGone(song) && !IsGone(next) && song.isVoice == next.isVoice)
                    song.isVoice ? Wait(song, next) : Meet(song, next);
        for (const Song& song : mSongs | std::views::reverse) Land(transaction, song); // it can get longer
        AddFades(transaction, mFilm, mFades);
    }

    using Speech = std::map<IMasterClipRef, TickTime>; // who speaks for how long
    struct Edge {
        ITrackItemRef shot; // with which it begins or ends
        TickTime way;       // how far from that
    };
    struct Song {
        bool isVoice;
        ITrackItemRef clip;
        TickTime start, end;
        Speech speech = {}; // under one in full length
        Edge head = {}, tail = {};
        TickTime newStart = {}, newEnd = {};
    };

    bool IsMusic(const ITrackItemRef& inClip) const
    {
        return IClipTrackItemRef(inClip) && !BelongsToShot(mFilm, inClip);
    }

    static TickTime FindRest(const ITrackItemRef& inSong) // how much longer it could ring
    {
        const IClipRef clip = ClipOf(inSong);
        return clip->GetContent()->GetCurrentDuration() -
               clip->GetTimeTransform()->MapTime(inSong->GetDuration(), /*native*/ false);
    }

    static bool HasLastNote(const ITrackItemRef& inSong) { return FindRest(inSong) <= TickTime(0.1); }

    // It can begin under the last words before its shots, and end under the first ones behind them.
    Edge FindEdge(const Song& inSong, SequenceTrimType inSide) const
    {
        const bool isHead = inSide == kSequenceTrimType_Head;
        const TickTime time = isHead ? inSong.start : inSong.end;
        const ITrackItemRef shot = PictureAt(mFilm, time - TickTime::TicksToTime(isHead ? 0 : 1));
        if (!IClipTrackItemRef(shot)) return {};
        if (IsNear(time, EdgeOf(shot, inSide))) return {shot, time - EdgeOf(shot, inSide)};
        const SequenceTrimType other = isHead ? kSequenceTrimType_Tail : kSequenceTrimType_Head;
        const TickTime way = time - EdgeOf(shot, other);
        const bool isBeside = std::max(way, -way) * 4 <= std::min(shot->GetDuration(), inSong.end - inSong.start);
        return isBeside ? Edge{ItemBeside(mFilm, shot, other), way} : Edge{nullptr, time - FrameAt(time)};
    }

    // Where most of what can change places lies under it, and it neither begins or ends with a part of that nor goes
    // along.
    bool Stays(const Song& inSong) const
    {
        TickTime covered, part; // of all that changes places, and of what the user moves
        for (const Song& song : mSongs) {
            if (&song != &inSong && (song.isVoice || inSong.isVoice)) continue; // that has to cover it alone
            if (IsWithin(inSong, song)) return false;                           // such as a slide
            for (const auto& [edge, time] : {std::pair(song.head, song.start), {song.tail, song.end}})
                if (!song.isVoice && IsAtCut(edge) && !HasLastNote(song.clip) && time > mChange.start &&
                    time < mChange.end)
                    return false;
            const auto& [start, end] = std::pair(song.start, song.end);
            if (GetShared(start, end, mChange.movedFrom, mChange.movedTo) * 5 >= (end - start) * 4) return false;
            part += GetShared(start, end, mChange.movedFrom, mChange.movedTo);
            covered += GetShared(start, end, mChange.start, mChange.end);
        }
        const auto isMost = [](const TickTime& under, const TickTime& all) { return under * 4 >= all * 3; };
        return mIsMove && isMost(covered, mChange.end - mChange.start) &&
               (inSong.isVoice || isMost(part, mChange.movedTo - mChange.movedFrom));
    }

    static TickTime GetShared(const TickTime& inStart, const TickTime& inEnd, const TickTime& inFrom,
                              const TickTime& inTo)
    {
        return std::max(std::min(inEnd, inTo) - std::max(inStart, inFrom), kTime_Zero);
    }

    bool GoesAlong(const TickTime& inStart, const TickTime& inEnd) const
    {
        return GetShared(inStart, inEnd, mChange.movedFrom, mChange.movedTo) * 3 >= (inEnd - inStart) * 2;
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
        const bool isCut = IClipTrackItemRef(next) && FootageOf(next) == FootageOf(last);
        const TickTime room = (isCut ? next : last)->GetEnd() + std::max(tail, kTime_Zero) - length;
        const TickTime start = std::min(first + lead, std::max(room, PictureAt(mFilm, picture)->GetStart()));
        ioVoice.newStart = std::max(start, kTime_Zero);
        ioVoice.newEnd = ioVoice.newStart + length;
    }

    void FindPlace(Song& ioSong) const
    {
        const auto& [isVoice, clip, start, end, speech, head, tail, newStart, newEnd] = ioSong;
        auto [picture, behind] = FindPictures(start - head.way, end - tail.way);
        if (picture >= behind) return; // with its pictures
        const TickTime from = mChange(mChange.movedFrom).value_or(kTime_Max),
                       part = mChange.movedTo - mChange.movedFrom;
        const auto wasLost = [&](const Song& song) { // by a part that lies beside this one now
            return GetShared(song.start, song.end, mChange.movedFrom, mChange.movedTo) * 2 > part &&
                   !GoesAlong(song.start, song.end);
        };
        if (std::ranges::any_of(mSongs, wasLost)) {
            if (from == behind) behind += part;
            if (from + part == picture) picture = from;
        }
        const auto isThere = [&](const Edge& edge) { return !mIsMove && edge.shot && IsThere(mFilm, edge.shot); };
        const TickTime length = end - start, limit = end > mEnd + mNear ? kTime_Max : EndOfFilm();
        TickTime first = (isThere(head) ? head.shot->GetStart() : picture) + head.way; // it can have got another head
        TickTime last = std::min((isThere(tail) ? tail.shot->GetEnd() : behind) + tail.way, limit);
        const bool isOfFilm = start == kTime_Zero && end + mNear >= mEnd;
        if (!mIsMove && !mAreParted && (start < mChange.start || isOfFilm)) first = start;
        const bool isFollowed = std::ranges::any_of(mSongs, [&, time = end](const Song& next) { // in the same chapter
            return !next.isVoice && !IsAtCut(next.head) && std::max(next.start - time, time - next.start) <= mFrame;
        });
        const bool isLast = end + mNear >= mEnd && !IsAtCut(head); // it ends with the film
        const TickTime begin = isLast ? last - length : first, whole = begin + length;
        const TickTime rest = isFollowed ? whole : FindNewSpeech(ioSong, begin, whole);
        if (HasLastNote(clip) && begin >= kTime_Zero && whole <= limit + mNear && rest >= std::min(last, whole) - mNear)
            std::tie(first, last) = std::pair(begin, std::min(rest, limit));
        if (last - first < std::min(length / 3, mFew)) return; // it would flash
        std::tie(ioSong.newStart, ioSong.newEnd) = std::pair(first, last);
    }

    // Where somebody else begins to speak under it, or there are more words than before.
    TickTime FindNewSpeech(const Song& inSong, const TickTime& inStart, const TickTime& inEnd) const
    {
        TickTime words = mFew;
        for (const auto& [who, time] : inSong.speech) words += time;
        for (const ITrackItemRef& shot : ClipsOf(mFilm, inStart, inEnd)) {
            if (shot != PictureAt(mFilm, shot->GetStart()) || !Speaks(mFilm, shot)) continue;
            words -= std::min(shot->GetEnd(), inEnd) - std::max(shot->GetStart(), inStart);
            if (words < kTime_Zero || !inSong.speech.contains(FootageOf(shot))) return shot->GetStart();
        }
        return inEnd;
    }

    Speech FindSpeech(const TickTime& inStart, const TickTime& inEnd) const
    {
        Speech speech;
        for (const ITrackItemRef& shot : ClipsOf(mFilm, inStart, inEnd))
            if (shot == PictureAt(mFilm, shot->GetStart()) && Speaks(mFilm, shot))
                speech[FootageOf(shot)] += std::min(shot->GetEnd(), inEnd) - std::max(shot->GetStart(), inStart);
        return speech;
    }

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
        return &inSong != &inOther && inSong.start >= inOther.start && inSong.end <= inOther.end;
    }

    // The next voice lets it finish.
    void Wait(const Song& inVoice, Song& ioNext) const
    {
        const TickTime rest = inVoice.newEnd - ioNext.newStart;
        if (ioNext.start < inVoice.end - mNear || rest <= kTime_Zero || rest >= TickTime(1.5)) return;
        ioNext.newStart += rest;
        ioNext.newEnd += rest;
    }

    // Where one followed another, or faded into it from another track, it still does. It does not go on behind that.
    void Meet(Song& ioSong, Song& ioNext) const
    {
        if (ioNext.newStart <= ioSong.newStart || IsWithin(ioNext, ioSong) ||
            ioNext.clip->GetMediaType() != ioSong.clip->GetMediaType())
            return;
        Expect(ioSong.newEnd <= ioNext.newEnd + mNear,
               NameOf(ioSong.clip) + " cut there first, since " + NameOf(ioNext.clip) + " comes in");
        TickTime fade;
        for (const Song& next : mSongs)
            if (!next.isVoice && next.start > ioSong.start && next.end > ioSong.end)
                fade = std::max(fade, ioSong.end - next.start);
        const bool isParted = mAreParted && IsNear(ioNext.start, mChange.start);
        const bool follows = !mIsMove && !isParted && ioNext.start <= ioSong.end + mNear;
        const TickTime end = ioNext.newStart + fade;
        const bool isWhole = HasLastNote(ioSong.clip), isChapter = IsAtCut(ioNext.head);
        const TickTime rest = ioNext.newStart - ioSong.newStart - ioSong.clip->GetDuration() -
                              FindRest(ioSong.clip); // of silence, or too little
        if (follows &&
            (rest > kTime_Zero || (isWhole && !isChapter))) { // then the next one follows, or somebody speaks
            if (isChapter && !FindSpeech(ioNext.newStart - rest, ioNext.newStart).empty()) return;
            if (HasLastNote(ioNext.clip)) ioNext.newEnd = std::min(ioNext.newEnd - rest, EndOfFilm());
            ioNext.newStart -= rest;
            ioSong.newEnd = ioNext.newStart;
            return;
        }
        const bool fits = isWhole && IsNear(rest, kTime_Zero); // what came between has gone
        ioSong.newEnd = follows || fits ? end : std::min(ioSong.newEnd, end);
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
        const ITrackItemRef next = FindInWay(mFilm, clip, start); // a song that has moved with the film
        const bool isMet = next && next->GetStart() > start && IsMusic(next);
        const TickTime end = isMet ? std::min(inSong.newEnd, next->GetStart()) : inSong.newEnd;
        TrimOne(transaction, mFilm, clip, kSequenceTrimType_Tail, end - start - clip->GetDuration());
        LandClip(transaction, mFilm, clip, all, start, start + clip->GetDuration());
        if (inSong.isVoice) transaction.AddAction(GroupWithShot{mFilm, clip}); // its old shot can be gone
    }

    TickTime FrameAt(const TickTime& inTime) const { return TickTime(inTime).AlignToFrame(mFilm->GetVideoFrameRate()); }

    TickTime EndOfFilm() const
    {
        const TickTime end = ITrackRef(mFilm->GetTrackGroup(kMediaType_Video)->GetClipTrack(0))->GetEnd();
        return end > kTime_Zero ? end : kAway; // or there are no pictures
    }

    const bool mIsMove = mChange.shift == kTime_Zero;
    const TickTime mFrame{1, mFilm->GetVideoFrameRate()}, mNear{0.5}, mFew{3.0}; // a cut can have been rolled
    const TickTime mEnd = EndOfFilm();
    std::vector<Song> mSongs = {};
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
    ITrackItemGroup::Items titles =
        ClipsOf(mSequence, mChange ? change.start - frame : kTime_Zero, change.end + TickTime(10.0));
    const std::vector<Companion> companions = LiftCompanions(transaction, mSequence, titles);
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
