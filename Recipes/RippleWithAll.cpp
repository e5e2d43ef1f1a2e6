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

// What is in no group is music. It plays on while the film is cut, and stays on its pictures.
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
        for (const ITrackItemRef& clip : ClipsOf(mFilm, mChange.start - before, behind)) {
            if (!IsMusic(clip) || ITrackItemGroupRef(mLifted)->FindItem(clip)) continue;
            ITrackItemRef first = clip, last = clip;
            while (Follows(first)) first = ItemBeside(mFilm, first, kSequenceTrimType_Head);
            Piece piece{{}, first->GetStart()};
            for (last = first; piece.songs.empty() || Follows(last);
                 last = ItemBeside(mFilm, last, kSequenceTrimType_Tail)) {
                piece.songs.push_back(last);
                mLifted->AddItems(ItemsOf(SelectGroup(mFilm, last)));
                std::ranges::copy(FindFades(mFilm, last), std::back_inserter(mFades));
            }
            last = piece.songs.back();
            piece.end = last->GetEnd();
            piece.head = FindEdge(piece, kSequenceTrimType_Head);
            piece.tail = FindEdge(piece, kSequenceTrimType_Tail);
            piece.speech = SpeechUnder(piece.start, piece.end);
            mPieces.push_back(piece);
        }
        MoveInTime(transaction, mFilm, mLifted, kAway);
    }

    void Land(ITransaction& transaction)
    {
        const bool stays = Stays();
        for (Piece& piece : mPieces) {
            // A voice or a slide within a song goes with its pictures.
            const bool isOver =
                std::ranges::any_of(mPieces, [&](const Piece& other) { return IsWithin(piece, other); });
            if (stays && !isOver)
                std::tie(piece.newStart, piece.newEnd) = std::pair(piece.start, piece.end);
            else
                FindPlace(piece);
        }
        for (const Piece& gone : mPieces) // the one before plays on
            for (Piece& piece : mPieces)
                if (gone.newEnd <= gone.newStart && IsNear(piece.end, gone.start)) piece.end = gone.end;
        for (Piece& piece : mPieces)
            for (const Piece& next : mPieces) Meet(piece, next);
        for (const Piece& piece : mPieces) LandPiece(transaction, piece);
        AddFades(transaction, mFilm, mFades);
    }

    struct Edge {
        ITrackItemRef shot; // with which it begins or ends, if it does
        TickTime way;       // how far from that
    };
    // Songs that follow one another by themselves: each is heard to its last note.
    struct Piece {
        ITrackItemGroup::Items songs;
        TickTime start, end = {}, speech = {};
        Edge head = {}, tail = {};
        TickTime newStart = {}, newEnd = {};
    };

    bool IsMusic(const ITrackItemRef& inClip) const
    {
        return IClipTrackItemRef(inClip) && MovesWithFilm(TrackOf(mFilm, inClip)) && !BelongsToShot(mFilm, inClip);
    }

    // By itself, unless somebody comes to speak between both.
    bool Follows(const ITrackItemRef& inSong) const
    {
        const ITrackItemRef before =
            IClipTrackItemRef(inSong) ? ItemBeside(mFilm, inSong, kSequenceTrimType_Head) : nullptr;
        if (!IClipTrackItemRef(before) || !IsMusic(before) || !HasLastNote(before)) return false;
        return !mAreParted || !IsNear(inSong->GetStart(), mChange.start);
    }

    // It can begin under the last words before its shots, and end under the first ones behind them.
    Edge FindEdge(const Piece& inPiece, SequenceTrimType inSide) const
    {
        const bool isHead = inSide == kSequenceTrimType_Head;
        const TickTime time = isHead ? inPiece.start : inPiece.end;
        const ITrackItemRef shot = PictureAt(mFilm, time - TickTime::TicksToTime(isHead ? 0 : 1));
        if (!IClipTrackItemRef(shot)) return {};
        if (IsNear(time, EdgeOf(shot, inSide))) return {shot, time - EdgeOf(shot, inSide)};
        const SequenceTrimType other = isHead ? kSequenceTrimType_Tail : kSequenceTrimType_Head;
        const ITrackItemRef next = ItemBeside(mFilm, shot, other);
        const TickTime way = time - EdgeOf(shot, other);
        const bool isBeside = std::max(way, -way) * 4 <= std::min(shot->GetDuration(), inPiece.end - inPiece.start);
        return isBeside && IClipTrackItemRef(next) && !AreOneShot(mFilm, shot, next) ? Edge{next, way} : Edge{nullptr, time - FrameAt(time)};
    }

    void FindPlace(Piece& ioPiece) const
    {
        const auto& [songs, start, end, speech, head, tail, a, b] = ioPiece;
        const TickTime length = end - start, limit = EndOfFilm() + std::max(end - mEnd, kTime_Zero);
        auto [first, last] = FindPictures(start - head.way, end - tail.way);
        if (first >= last) return; // with its pictures
        const auto isThere = [&](const Edge& edge) { return !mIsMove && edge.shot && IsThere(mFilm, edge.shot); };
        if (isThere(head)) first = head.shot->GetStart(); // it can have got another head
        if (isThere(tail)) last = tail.shot->GetEnd();
        first += head.way;
        last = std::min(last + tail.way, limit);
        const bool comesIn =
            mChange.shift > kTime_Zero && !mAreParted && !IClipTrackItemRef(PictureAt(mFilm, mChange.start));
        if (comesIn && (start < mChange.start || (start == kTime_Zero && end + mNear >= mEnd)))
            first = start; // under a silent picture
        const bool isAtHead = head.shot && IsNear(head.way, kTime_Zero),
                   isAtTail = tail.shot && IsNear(tail.way, kTime_Zero);
        if (HasLastNote(songs.back()) && !(isAtHead && isAtTail)) {
            const TickTime begin = isAtTail ? last - length : first;
            if (SpeechUnder(begin, begin + length) <= speech + mNear)
                std::tie(first, last) = std::pair(begin, std::min(begin + length, limit));
        }
        if (mChange.shift < kTime_Zero && (last - first) * 6 < std::min(end, mEnd) - start) return; // it would flash
        ioPiece.newStart = first;
        ioPiece.newEnd = last;
    }

    // Those between two times that are left, where they lie now.
    std::pair<TickTime, TickTime> FindPictures(const TickTime& inStart, const TickTime& inEnd) const
    {
        if (mChange.findSound)
            return mChange.findSound({mPieces.front().songs.front(), inStart, inStart, inEnd, /*voice*/ false});
        TickTime first = FrameAt(inStart), last = FrameAt(inEnd) - mFrame;
        while (first <= last && !mChange(first)) first += mFrame;
        while (first <= last && !mChange(last)) last -= mFrame;
        return first <= last ? std::pair(*mChange(first), *mChange(last) + mFrame) : std::pair(kTime_Zero, kTime_Zero);
    }

    TickTime SpeechUnder(const TickTime& inStart, const TickTime& inEnd) const
    {
        TickTime speech;
        for (const ITrackItemRef& shot : ClipsOf(mFilm, inStart, inEnd))
            if (shot == PictureAt(mFilm, shot->GetStart()) && Speaks(mFilm, shot))
                speech += std::min(shot->GetEnd(), inEnd) - std::max(shot->GetStart(), inStart);
        return speech;
    }

    static bool HasLastNote(const ITrackItemRef& inClip)
    {
        const IClipRef clip = ClipOf(inClip);
        return clip->GetTimeTransform()->MapTime(inClip->GetDuration(), /*native*/ false) + TickTime(0.1) >=
               clip->GetContent()->GetCurrentDuration();
    }

    // Where nearly all shots that change places have music, and no song begins or ends with one of them, or goes along.
    bool Stays() const
    {
        TickTime covered;
        for (const Piece& piece : mPieces) {
            for (const auto& [edge, time] : {std::pair(piece.head, piece.start), {piece.tail, piece.end}})
                if (edge.shot && time > mChange.start && time < mChange.end) return false;
            const auto getPart = [&](const TickTime& from, const TickTime& to) {
                return std::max(std::min(piece.end, to) - std::max(piece.start, from), kTime_Zero);
            };
            if (getPart(mChange.movedFrom, mChange.movedTo) * 5 >= (piece.end - piece.start) * 4) return false;
            covered += getPart(mChange.start, mChange.end);
        }
        return mIsMove && mEnd < kAway && covered * 4 >= (mChange.end - mChange.start) * 3;
    }

    bool IsNear(const TickTime& inTime, const TickTime& inOther) const
    {
        return std::max(inTime - inOther, inOther - inTime) <= mNear;
    }

    static bool IsWithin(const Piece& inPiece, const Piece& inOther)
    {
        return &inPiece != &inOther && inPiece.start >= inOther.start && inPiece.end <= inOther.end;
    }

    // Where one followed another, or faded into it from another track, it still does.
    void Meet(Piece& ioPiece, const Piece& inNext) const
    {
        const auto getOverlap = [&](const Piece& next) { return next.start > ioPiece.start && next.end > ioPiece.end ? ioPiece.end - next.start : -mNear; };
        TickTime overlap = -mNear;
        for (const Piece& next : mPieces) overlap = std::max(overlap, getOverlap(next));
        if (inNext.newStart <= ioPiece.newStart || IsWithin(inNext, ioPiece) || inNext.newEnd <= inNext.newStart ||
            inNext.songs.front()->GetMediaType() != ioPiece.songs.front()->GetMediaType() ||
            ioPiece.newEnd <= ioPiece.newStart)
            return;
        if (ioPiece.songs.back()->GetTrackIndex() != inNext.songs.front()->GetTrackIndex() && HasLastNote(ioPiece.songs.back())) return;
        Expect(ioPiece.newEnd <= inNext.newEnd + mNear,
               NameOf(ioPiece.songs.front()) + " cut there first, since " + NameOf(inNext.songs.front()) + " comes in");
        const TickTime end = inNext.newStart + std::max(overlap, kTime_Zero);
        const bool follows = getOverlap(inNext) > -mNear && !mIsMove && !mAreParted;
        ioPiece.newEnd = follows ? end : std::min(ioPiece.newEnd, end);
    }

    void LandPiece(ITransaction& transaction, const Piece& inPiece) const
    {
        TickTime old = inPiece.start, time = inPiece.newStart;
        for (const ITrackItemRef& song : inPiece.songs) {
            const TickTime length = song->GetDuration();
            const auto [first, last] = FindPictures(old, old + length);
            old += length;
            const bool isLast = song == inPiece.songs.back();
            const TickTime end = isLast ? inPiece.newEnd : std::min(time + length, inPiece.newEnd);
            if ((first >= last && !isLast) || end <= time + mNear) {
                transaction.AddAction(ISequenceEditorRef(mFilm)->CreateRemoveItemsAction(SelectGroup(mFilm, song),
                                                                                         /*ripple*/ false));
                continue;
            }
            LandSong(transaction, song, time, end);
            time = end;
        }
    }

    // What would lie before the film goes.
    void LandSong(ITransaction& transaction, const ITrackItemRef& inSong, const TickTime& inStart,
                  const TickTime& inEnd) const
    {
        const TickTime start = std::max(inStart, kTime_Zero);
        TrimOne(transaction, mFilm, inSong, kSequenceTrimType_Head, start - inStart);
        const ITrackItemRef other = FindInWay(mFilm, inSong, start);
        if (mIsMove && other && BelongsToShot(mFilm, other) && inEnd > other->GetEnd() + mNear) // a dance
            Expect(false, "a track for " + NameOf(inSong) + " without " + NameOf(other));
        if (other && other->GetStart() > start)
            TrimTail(transaction, inSong, other->GetStart() - start + inSong->GetStart());
        LandClip(transaction, mFilm, inSong, SelectGroup(mFilm, inSong), start, start + inSong->GetDuration());
        TrimTail(transaction, inSong, inEnd);
    }

    TickTime FrameAt(const TickTime& inTime) const { return TickTime(inTime).AlignToFrame(mFilm->GetVideoFrameRate()); }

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
    std::vector<Piece> mPieces = {};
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
