#include "Music.h"

#include <algorithm>
#include <ranges>

#include "BE/Marker/IMarkers.h"
#include "Clips.h"
#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

constexpr TickTime kNear(0.5), kLead(2.0), kJingle(2.5); // a cut can have been rolled

static TickTime LengthOf(const TickTime& inWay) { return std::max(inWay, -inWay); }

static bool HasLastNote(const ITrackItemRef& inSong)
{
    return inSong->GetMediaType() == kMediaType_Audio && FindRest(inSong) <= TickTime(0.1);
}

// A piece that closes the film ends with its last note. So it is cut, or gets longer, where it begins.
static bool KeepsEnd(const Song& inSong)
{
    return inSong.isLast && HasLastNote(inSong.clip) && ClipOf(inSong.clip)->GetInPoint() > kNear;
}

static TickTime FindMore(const Song& inSong)
{
    return KeepsEnd(inSong) ? ClipOf(inSong.clip)->GetInPoint() : FindRest(inSong.clip);
}

static bool IsAtCut(const Song::Edge& inEdge) { return inEdge.shot && LengthOf(inEdge.way) <= kNear; }

// Of those beside it that it only touches, none counts.
static std::pair<TickTime, TickTime> GetCore(const Song& inSong)
{
    const TickTime head = inSong.head.way, tail = inSong.tail.way;
    if (inSong.isJingle) return {inSong.start - head, inSong.end - tail}; // a few notes lead to all of it
    return {inSong.start - std::min(head, kTime_Zero), inSong.end - std::max(tail, kTime_Zero)};
}

static bool GoesAlong(const Song& inSong, const Change& inChange)
{
    const auto [first, behind] = GetCore(inSong);
    const TickTime moved = std::min(behind, inChange.movedTo) - std::max(first, inChange.movedFrom);
    return moved * 3 >= (behind - first) * 2;
}

// When somebody begins to speak who has not spoken yet.
static TickTime FindTalk(const ISequenceRef& inFilm, const TickTime& inStart, const TickTime& inEnd,
                         const IMasterClipRef& inSpeaker = {})
{
    TickTime talk = inEnd;
    for (const ITrackItemRef& words : ClipsOf(inFilm, inStart, inEnd))
        if (IsHeard(inFilm, words) && FootageOf(words) != inSpeaker) talk = std::min(talk, words->GetStart());
    return std::max(talk, inStart);
}

// It can begin under the last words before its shots, and end under the first ones behind them, or just before somebody
// speaks. A few notes over a cut lead to what begins there.
static Song::Edge FindEdge(const ISequenceRef& inFilm, const Song& inSong, SequenceTrimType inSide)
{
    const bool isHead = inSide == kSequenceTrimType_Head, isJingle = inSong.isJingle;
    const TickTime time = isHead ? inSong.start : inSong.end, length = inSong.end - inSong.start,
                   frame(1, inFilm->GetVideoFrameRate());
    ITrackItemRef shot = PictureAt(inFilm, isHead ? time + frame / 2 : time - frame / 2);
    if (!IClipTrackItemRef(shot)) return {};
    while (isJingle && !isHead && AreOneShot(inFilm, shot, ItemBeside(inFilm, shot, inSide)))
        shot = ItemBeside(inFilm, shot, inSide);
    const TickTime way = time - EdgeOf(shot, inSide);
    const bool isAlone = !isHead && !inSong.isVoice && FindTalk(inFilm, inSong.start, time) == time;
    const TickTime near = isAlone ? kLead : kNear;
    if (LengthOf(way) <= near || (isJingle && !isHead)) return {shot, way};
    const SequenceTrimType other = isHead ? kSequenceTrimType_Tail : kSequenceTrimType_Head;
    const TickTime rest = time - EdgeOf(shot, other),
                   most = isJingle ? length - frame : std::min({kLead, length / 4, LengthOf(way)});
    const ITrackItemRef next = ItemBeside(inFilm, shot, other);
    const bool isBeside = inSong.clip->GetMediaType() == kMediaType_Audio && LengthOf(rest) <= most;
    return isBeside && IClipTrackItemRef(next) && !AreOneShot(inFilm, shot, next) ? Song::Edge{next, rest}
                                                                                  : Song::Edge{};
}

IMarkerRef FindChapterOf(const ISequenceRef& inFilm, const ITrackItemRef& inTitle)
{
    const TickTime start = inTitle->GetStart(), most(6.0);
    if (inTitle->GetMediaType() != kMediaType_Video || Hides(inTitle) || inTitle->GetDuration() > most ||
        BelongsToShot(inFilm, inTitle))
        return nullptr;
    const ITrackItemRef board = PictureAt(inFilm, start + kNear); // it lies over all of that, and keeps to it
    if (board && LengthOf(start - board->GetStart()) <= kNear && LengthOf(inTitle->GetEnd() - board->GetEnd()) <= kNear)
        return nullptr;
    const TickTime chapter = FindChapter(inFilm, start - kLead);
    return chapter <= start + kNear ? IMarkerOwnerRef(inFilm)->GetMarkers()->GetMarkerAtTime(chapter) : nullptr;
}

// What can move as all that follows stays with it.
std::vector<Song> LiftMusic(ITransaction& transaction, const ISequenceRef& inFilm, const Change& inChange)
{
    const TickTime beside(10.0); // the next song can begin under the last words before its shots
    const TickTime film = LimitOfFilm(inFilm);
    const ITrackItemSelectionRef lifted = TrackItemSelectionFactory::CreateSelection(); // with what is linked
    std::vector<Song> songs;
    ITrackItemGroup::Items clips = ClipsOf(inFilm, inChange.start - beside, inChange.end + beside);
    for (std::size_t i = 0; i < clips.size(); ++i) {
        const ITrackItemRef clip = clips[i];
        const bool isVoice = IsVoice(inFilm, clip);
        if ((!isVoice && BelongsToShot(inFilm, clip)) || !MovesWithFilm(TrackOf(inFilm, clip)) ||
            ITrackItemGroupRef(lifted)->FindItem(clip))
            continue;
        const TickTime start = clip->GetStart(), end = clip->GetEnd();
        const bool isJingle = !isVoice && clip->GetMediaType() == kMediaType_Audio && end - start <= kJingle;
        const TickTime limit = end > film + kNear ? kTime_Max : std::max(end, film) + inChange.shift;
        Song song{clip, isVoice, isJingle, start, end, limit, FindFades(inFilm, clip)};
        song.isLast = end + kNear >= film && end <= film + kNear;
        song.head = FindEdge(inFilm, song, kSequenceTrimType_Head);
        song.tail = FindEdge(inFilm, song, kSequenceTrimType_Tail);
        song.chapter = FindChapterOf(inFilm, clip);
        if (song.chapter) {
            const ITrackItemRef shot = PictureAt(inFilm, start);
            song.later = start - song.chapter->GetTime();
            song.tail.shot = shot && end <= shot->GetEnd() ? shot : nullptr;
        }
        song.endsInTalk = (!song.tail.shot || Speaks(inFilm, song.tail.shot)) &&
                          std::ranges::any_of(ClipsOf(inFilm, end, end), [&](const ITrackItemRef& words) {
                              return words->GetStart() < end && IsHeard(inFilm, words);
                          });
        songs.push_back(song);
        lifted->AddItems(ItemsOf(SelectShot(inFilm, clip)));
        if (isVoice || HasLastNote(clip)) // then the next one can be heard earlier or later
            std::ranges::copy(ClipsOf(inFilm, end, end + std::max(kNear, -inChange.shift)), std::back_inserter(clips));
    }
    MoveInTime(transaction, inFilm, lifted, kAway);
    std::ranges::stable_sort(songs, {}, &Song::start);
    return songs;
}

// Where its pictures lie now. Of those that have been torn apart, two thirds count, or the others. A song that is alone
// plays on under something short that comes between them.
static std::pair<TickTime, TickTime> FindPictures(const ISequenceRef& inFilm, const Song& inSong,
                                                  const Change& inChange, bool inIsAlone = false)
{
    const FrameRate rate = inFilm->GetVideoFrameRate();
    const auto [start, end] = GetCore(inSong);
    const TickTime frame(1, rate), first = TickTime(start + frame / 2).AlignToFrame(rate),
                                   last = TickTime(end + frame / 2).AlignToFrame(rate) - frame;
    std::pair<TickTime, TickTime> place(kTime_Max, kTime_Zero), other = place;
    const bool goes = GoesAlong(inSong, inChange);
    const auto add = [&](const TickTime& time) {
        const std::optional<TickTime> now = inChange(time);
        if (!now) return;
        auto& part = (time >= inChange.movedFrom && time < inChange.movedTo) == goes ? place : other;
        part = {std::min(part.first, *now), std::max(part.second, *now + frame)};
    };
    for (const TickTime& time : {first, last}) add(time); // those further away move like the ones beside the edit
    const TickTime before = TickTime(inChange.start).AlignToFrame(rate) - frame;
    for (TickTime time = std::max(first, before); time <= std::min(last, inChange.end); time += frame) add(time);
    const TickTime between = std::max(place.first - other.second, other.first - place.second);
    const std::pair all(std::min(place.first, other.first), std::max(place.second, other.second));
    const TickTime gap = std::min(place.second, other.second);
    if (inIsAlone && other.first < other.second && between * 2 < end - start &&
        FindTalk(inFilm, gap, gap + between) == gap + between &&
        all.second - all.first <= end - start + FindMore(inSong))
        place = all;
    const TickTime film = LimitOfFilm(inFilm);
    if (place.first >= place.second || (place.first >= film && start < film - inChange.shift)) return {};
    return {place.first + start - first, place.second + end - last - frame}; // sound can lie between two pictures
}

// In full length it is heard to its last note, until somebody begins to speak, or a chapter begins.
static void RingOut(const ISequenceRef& inFilm, Song& ioSong)
{
    if (!HasLastNote(ioSong.clip) || ioSong.isVoice || ioSong.isJingle || ioSong.IsGone()) return;
    const TickTime length = ioSong.end - ioSong.start, full = ioSong.newStart + length;
    const ITrackItemRef last = PictureAt(inFilm, ioSong.newEnd - TickTime::TicksToTime(1));
    const bool isOverHim = ioSong.endsInTalk && IClipTrackItemRef(last);
    const TickTime talk = FindTalk(inFilm, ioSong.newEnd, full, isOverHim ? FootageOf(last) : nullptr);
    const TickTime limit = ioSong.IsNoise() ? ioSong.tail.shot->GetEnd() : ioSong.film;
    ioSong.newEnd = std::max(ioSong.newEnd, std::min({talk, full, limit, FindChapter(inFilm, ioSong.newEnd)}));
    if (!ioSong.isLast || IsAtCut(ioSong.head) || !ioSong.tail.shot || ioSong.tail.shot->GetEnd() + kNear < ioSong.film)
        return;
    if (full - ioSong.film > kLead) return;
    ioSong.newStart = std::max(ioSong.film - length, PictureAt(inFilm, ioSong.newStart)->GetStart());
    ioSong.newEnd = ioSong.film;
}

static void FollowChapter(const ISequenceRef& inFilm, Song& ioHeading)
{
    const TickTime chapter = ioHeading.chapter->GetTime(), start = chapter + ioHeading.later;
    if (IMarkerOwnerRef(inFilm)->GetMarkers()->GetMarkerAtTime(chapter) != ioHeading.chapter) return; // it is gone
    TickTime end = std::min(ioHeading.film, FindChapter(inFilm, chapter + kNear));
    const ITrackItemRef shot = PictureAt(inFilm, start); // it rather ends with that than on the next face
    if (ioHeading.tail.shot && shot->GetEnd() >= start + kLead) end = std::min(end, shot->GetEnd());
    std::tie(ioHeading.newStart, ioHeading.newEnd) =
        std::pair(start, std::min(start + ioHeading.clip->GetDuration(), end));
}

static void FindPlace(const ISequenceRef& inFilm, Song& ioSong, const Change& inChange, bool inIsAlone, bool& ioComesIn)
{
    const auto& [clip, isVoice, isJingle, start, end, film, fades, head, tail, isLast, endsInTalk, chapter, later,
                 newStart, newEnd] = ioSong;
    const TickTime length = end - start, frame(1, inFilm->GetVideoFrameRate());
    const std::pair<TickTime, TickTime> core = GetCore(ioSong);
    const auto [picture, behind] = FindPictures(inFilm, ioSong, inChange, inIsAlone);
    if (picture >= behind) return;                     // it goes with its pictures
    const auto isThere = [&](const Song::Edge& edge) { // it can have got another head
        return !inChange.IsMove() && edge.shot && IsThere(inFilm, edge.shot);
    };
    TickTime first = isThere(head) ? head.shot->GetStart() + head.way : picture + start - core.first,
             last = isThere(tail) ? tail.shot->GetEnd() + tail.way : behind + end - core.second;
    if (isVoice) { // it begins earlier where it would tell of the next picture
        if (isThere(head) && head.way > frame) first = std::max(picture + start - core.first, head.shot->GetStart());
        const ITrackItemRef shot = isThere(tail) ? tail.shot : PictureAt(inFilm, behind - frame),
                            next = ItemBeside(inFilm, shot, kSequenceTrimType_Tail), own = PictureAt(inFilm, picture),
                            before = ItemBeside(inFilm, own, kSequenceTrimType_Head);
        const TickTime room = (HaveOneSource(next, shot) ? next : shot)->GetEnd() + std::max(tail.way, kTime_Zero);
        const bool isCut = HaveOneSource(before, own) && IsStill(FootageOf(own)); // a photo, which stays the same
        first = std::max(std::min(first, std::max(room - length, (isCut ? before : own)->GetStart())), kTime_Zero);
        last = first + length;
    } else if (isJingle) {
        last = std::min(first + length, film);
    } else {
        const TickTime place = inChange.GetPlace();
        const TickTime room = inChange.IsMove() ? inChange.movedTo - inChange.movedFrom : inChange.shift;
        const auto isBeside = [&](const Song::Edge& edge, const TickTime& time) {
            const bool takesIt = ioComesIn && !ioSong.IsNoise() && clip->GetMediaType() == kMediaType_Audio &&
                                 edge.shot && LengthOf(time - edge.way - place) <= frame;
            ioComesIn &= !takesIt;
            return takesIt;
        };
        if (isBeside(tail, end)) last += room;
        if (isBeside(head, start) && FindChapter(inFilm, first) > first + kNear) first -= room;
        last = std::min({last, film, first + length + FindMore(ioSong)});
        if (last - first < std::min(length / 3, TickTime(1.0))) return; // it would flash
    }
    std::tie(ioSong.newStart, ioSong.newEnd) = std::pair(first, last);
}

// Where another one followed, or faded into it, it still does. A chapter begins with its song.
static void Meet(const ISequenceRef& inFilm, Song& ioSong, Song& ioNext, const Change& inChange, bool inStillMeet)
{
    if (ioSong.IsGone() || ioNext.IsGone()) return;
    const TickTime gap = ioNext.start - ioSong.end, cut = ioNext.newStart - gap;
    if (ioSong.isVoice && ioNext.isVoice) { // it lets the other one finish
        const TickTime rest = ioSong.newEnd - (gap < kTime_Zero ? cut : ioNext.newStart);
        if (rest <= kTime_Zero || rest >= TickTime(1.5)) return;
        ioNext.newStart += rest;
        ioNext.newEnd += rest;
        return;
    }
    if (ioSong.isVoice || ioNext.isVoice || ioSong.clip->GetMediaType() != ioNext.clip->GetMediaType()) return;
    const bool areOnOneTrack = TrackOf(inFilm, ioSong.clip) == TrackOf(inFilm, ioNext.clip);
    const bool isNoise = ioSong.isJingle || ioNext.isJingle || ioSong.IsNoise() != ioNext.IsNoise();
    if (!areOnOneTrack && isNoise) return; // one hears both
    const bool isFirst = ioSong.start < ioNext.start && ioSong.end < ioNext.end, met = isFirst && gap <= kNear;
    const TickTime end = ioSong.newEnd;
    const bool hasCard = IsAtCut(ioNext.head) && (!inChange.IsMove() || !Hides(ioNext.head.shot));
    const bool rings = met && end > cut && HasLastNote(ioSong.clip) && !hasCard;
    const TickTime later = end + gap, length = ioNext.end - ioNext.start;
    const TickTime last = rings ? FindTalk(inFilm, later, std::min(later + length, ioNext.film)) : kTime_Zero;
    if (rings && std::max(ioNext.newEnd, last) - later > length / 2) // the next one waits if enough of it is left
        std::tie(ioNext.newStart, ioNext.newEnd) = std::pair(later, ioNext.newEnd > later ? ioNext.newEnd : last);
    else if (isFirst || areOnOneTrack)
        ioSong.newEnd = std::min(end, met ? cut : ioNext.newStart);
    const bool wasWithin = ioNext.start >= ioSong.start && ioNext.end <= ioSong.end;
    if (end > ioNext.newStart && !wasWithin && // only then ask for names: a long film has many pairs
        std::max(end, FindPictures(inFilm, ioSong, inChange).second) - ioNext.newEnd >= kLead)
        Expect(false, NameOf(ioSong.clip) + " cut there first, since " + NameOf(ioNext.clip) + " comes in");
    if (!met || !inStillMeet || ioSong.newEnd >= cut ||
        (inChange.IsMove() && FindPictures(inFilm, ioSong, inChange).second + kNear < cut))
        return;
    ioSong.newEnd = std::min(cut, ioSong.newStart + ioSong.clip->GetDuration() + FindMore(ioSong));
    if (FindChapter(inFilm, ioNext.newStart - kNear) > ioNext.newStart + kNear) ioNext.newStart = ioSong.newEnd + gap;
}

// What would lie before the film goes. It can get longer, so the last one lands first.
static void Land(ITransaction& transaction, const ISequenceRef& inFilm, const Song& inSong, const Change& inChange)
{
    const ITrackItemRef& clip = inSong.clip;
    const ITrackItemSelectionRef all = SelectShot(inFilm, clip);
    if (inSong.IsGone())
        return transaction.AddAction(ISequenceEditorRef(inFilm)->CreateRemoveItemsAction(all, /*ripple*/ false));
    const TickTime start = std::max(inSong.newStart, kTime_Zero);
    TrimOne(transaction, inFilm, clip, kSequenceTrimType_Head, start - inSong.newStart);
    const TickTime more = inSong.newEnd - start - clip->GetDuration();
    if (KeepsEnd(inSong))
        TrimOne(transaction, inFilm, clip, kSequenceTrimType_Head, -more);
    else
        TrimOne(transaction, inFilm, clip, kSequenceTrimType_Tail, more);
    if (const ITrackItemRef next = inSong.isVoice ? FindInWay(inFilm, clip, start) : nullptr)
        ExpectRoom(inSong.newEnd - next->GetStart(), clip, "the next words begin there", inSong.start, inChange);
    LandClip(transaction, inFilm, clip, all, start, start + clip->GetDuration());
    const ITrackItemRef next = ItemBeside(inFilm, clip, kSequenceTrimType_Tail); // a gap between two samples
    if (next && !IClipTrackItemRef(next) && next->GetDuration() < TickTime(0.001))
        TrimOne(transaction, inFilm, clip, kSequenceTrimType_Tail, next->GetDuration());
}

void LandMusic(ITransaction& transaction, const ISequenceRef& inFilm, std::vector<Song> inSongs, const Change& inChange,
               bool inAreParted)
{
    const auto getOverlap = [](const Song& song, const TickTime& start, const TickTime& end) {
        return std::max(std::min(song.end, end) - std::max(song.start, start), kTime_Zero);
    };
    const bool isMove = inChange.IsMove();
    const TickTime all = inChange.end - inChange.start, moved = inChange.movedTo - inChange.movedFrom;
    TickTime bed, music; // under the part that moves
    bool goesAlong = false;
    int count = 0;
    for (const Song& song : inSongs) {
        const TickTime covered = getOverlap(song, inChange.start, inChange.end);
        count += !song.isVoice && covered > kTime_Zero;
        if (song.isVoice || song.IsNoise() || covered >= all - kNear) continue;
        bed += covered;
        music += getOverlap(song, inChange.movedFrom, inChange.movedTo);
        goesAlong |= GoesAlong(song, inChange);
    }
    const bool hasRoom = all == kTime_Zero && !IClipTrackItemRef(PictureAt(inFilm, inChange.start));
    const bool isBed = isMove && bed >= all - kNear; // under all that changes places
    bool comesIn = (!inAreParted || isBed) && (isMove ? music * 2 > moved && !goesAlong : hasRoom);
    for (Song& song : inSongs) {
        const TickTime covered = getOverlap(song, inChange.start, inChange.end),
                       ofPart = getOverlap(song, inChange.movedFrom, inChange.movedTo);
        const bool isOverBoth = ofPart * 4 >= moved && (covered - ofPart) * 4 >= all - moved;
        if (song.chapter)
            FollowChapter(inFilm, song);
        else if (isMove && isOverBoth && (song.isVoice || covered >= all - kNear))
            std::tie(song.newStart, song.newEnd) = std::pair(song.start, song.end);
        else
            FindPlace(inFilm, song, inChange, /*is alone*/ count == 1 && !song.isVoice, comesIn);
    }
    std::ranges::stable_sort(inSongs, {}, &Song::newStart);
    for (auto song = inSongs.begin(); song != inSongs.end(); ++song) {
        song->newEnd = std::min(song->newEnd, song->newStart + song->clip->GetDuration() + FindMore(*song));
        const TickTime pictures = song->newEnd;
        RingOut(inFilm, *song);
        for (auto next = song + 1; next != inSongs.end(); ++next) {
            if (next->isVoice && !song->isVoice && next->start >= song->end) // as when somebody else begins to speak
                song->newEnd = std::min(song->newEnd, std::max(next->newStart, pictures));
            const bool areParted =
                inAreParted && next->start - kNear <= inChange.start && song->end + kNear >= inChange.start;
            Meet(inFilm, *song, *next, inChange, !areParted);
        }
    }
    for (const Song& song : inSongs | std::views::reverse) Land(transaction, inFilm, song, inChange);
    for (const Song& song : inSongs) AddFades(transaction, inFilm, song.fades);
}

} // namespace Recipes
