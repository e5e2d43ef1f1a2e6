#include "Companions.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <tuple>

#include "BE/Marker/ILumoCueMarker.h"
#include "BE/Marker/IMarkers.h"
#include "Clips.h"
#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

bool IsDing(const ITrackItemRef& inClip)
{
    return inClip->GetMediaType() == kMediaType_Audio && inClip->GetDuration() <= TickTime(1.0);
}

// The pictures of its shot from a time on, up to a gap or to another shot. An edit may have left several pieces of it.
static std::pair<TickTime, TickTime> FindPictures(const ITrackItemGroup::Items& inShots, const TickTime& inTime)
{
    TickTime first = kTime_Max, end = kTime_Max;
    for (const ITrackItemRef& shot : inShots) {
        if (shot->GetEnd() <= inTime || shot->GetStart() > end) continue;
        first = std::min(first, std::max(shot->GetStart(), inTime));
        end = shot->GetEnd();
    }
    return {first, end};
}

static ITrackItemGroup::Items PicturesUnder(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    ITrackItemGroup::Items pictures = ClipsOf(inSequence, inClip->GetStart(), inClip->GetEnd());
    std::erase_if(pictures, [&](const auto& item) { return item != PictureAt(inSequence, item->GetStart()); });
    return pictures;
}

// Of its shot, as far as it lies on that.
static std::pair<TickTime, TickTime> FindPicturesOf(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const auto [first, end] = FindPictures(ShotsOf(inSequence->GetGroup(inClip)), inClip->GetStart());
    return {first, std::min(end, inClip->GetEnd())};
}

// Where most of the pictures under a clip still lie together.
struct Part {
    TickTime first, end, before; // what is left of those before them
    int count;                   // a title counts only the pictures of its shot
};
static Part FindPart(const ISequenceRef& inSequence, const Companion& inCompanion, const Change& inChange,
                     bool inIsSpeed)
{
    const TickTime frame(1, inSequence->GetVideoFrameRate()), start = inCompanion.mStart;
    const ITrackItemGroup::Items shots = ShotsOf(inSequence->GetGroup(inCompanion.mClip));
    Part part{}, most{};
    TickTime left;
    for (TickTime old = start; old < start + inCompanion.mClip->GetDuration() - frame / 2; old += frame) {
        const std::optional<TickTime> now = inChange(old);
        const bool isOwn = old >= inCompanion.mFirst && old < inCompanion.mEnd;
        if (!now || (isOwn ? FindPictures(shots, *now).first != *now : !IClipTrackItemRef(PictureAt(inSequence, *now))))
            continue;
        if (left == kTime_Zero || (*now != part.end && !inIsSpeed)) part = {*now, *now, left, 0};
        part.end = *now + frame;
        left += frame;
        part.count += isOwn || inCompanion.mPhoto.clip;
        if (part.count >= most.count) most = part;
    }
    return most;
}

// Where some were cut out, the speaker goes on in the next piece.
static TickTime FindEndOfWords(const ISequenceRef& inSequence, const ITrackItemRef& inPiece, const TickTime& inWish)
{
    TickTime end = inPiece->GetEnd();
    for (ITrackItemRef next = ItemBeside(inSequence, inPiece, kSequenceTrimType_Tail);
         end < inWish && IClipTrackItemRef(next) && FootageOf(next) == FootageOf(inPiece);
         next = ItemBeside(inSequence, next, kSequenceTrimType_Tail))
        end = next->GetEnd();
    return std::min(end, inWish);
}

// A photo hides no more than it hid. One has to read a title: it lasts as long as before, if its shot does.
static std::pair<TickTime, TickTime> FindPlaceOnPictures(const ISequenceRef& inSequence, const Companion& inCompanion,
                                                         const Change& inChange)
{
    const auto& [clip, start, first, end, fades, shot, other, photo] = inCompanion;
    const bool isPhoto(photo.clip);
    const TickTime frame(1, inSequence->GetVideoFrameRate()), length = clip->GetDuration(), last = start + length;
    const ITrackItemGroup::Items shots = ShotsOf(inSequence->GetGroup(clip));
    const bool isSpeed = inChange.find && inChange.movedFrom == inChange.movedTo;
    Part part = FindPart(inSequence, inCompanion, inChange, isSpeed);
    if (part.count == 0) return {};
    const ITrackItemRef next = PictureAt(inSequence, inChange.start);
    if (!isSpeed && inChange.shift > kTime_Zero && IClipTrackItemRef(next)) { // a shot has got longer there
        const bool isHead = next->GetStart() == inChange.start && start <= inChange.start;
        const ITrackItemRef other =
            ItemBeside(inSequence, next, isHead ? kSequenceTrimType_Head : kSequenceTrimType_Tail);
        if (isPhoto && start < inChange.start && last > inChange.start && AreOneShot(inSequence, next, other))
            return {start, last + inChange.shift}; // deleted words are back, and it hides these again
        const TickTime now = isHead || part.before * 2 >= length ? start : part.first - part.before;
        return {now, now + length};
    }
    if (!isPhoto && frame * double(part.count * 4) < end - first) return {};
    if (isSpeed) {
        part.end = inChange(last).value_or(part.end);
        const bool isShort = part.end > part.first + frame && (part.end - part.first) * 2 < length;
        if (!isPhoto && isShort) // one still has to read it
            part.end = std::min(part.first + length, FindPictures(shots, part.first).second);
    } else if (!isPhoto) {
        TickTime last = std::max(std::min(part.first + length, FindPictures(shots, part.first).second),
                                 FindEndOfWords(inSequence, PictureAt(inSequence, part.first), part.first + length));
        for (const ITrackItemRef& other : ClipsOf(inSequence, part.end, last)) // it would lie on another face
            if (Hides(other) && IsCompanion(inSequence, other)) last = std::min(last, other->GetStart());
        part.end = std::max(part.end, last);
    }
    return part.end - part.first < (isSpeed ? frame * 2 : length / 4) ? std::pair<TickTime, TickTime>()
                                                                      : std::pair(part.first, part.end);
}

void GroupWithShot::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemSelectionRef clip = SelectShot(mSequence, mClip);
    const bool wasInGroup(mSequence->GetGroup(mClip));
    LeaveGroup(transaction, mSequence, mClip); // or both groups would become one
    const ITrackItemRef photo = FindPhoto(mSequence, mClip), &base = photo ? photo : mClip;
    const TickTime start = base->GetStart(), length = base->GetDuration();
    const ITrackItemGroup::Items pictures = PicturesUnder(mSequence, base);
    Expect(!pictures.empty() || wasInGroup, "a picture under " + NameOf(mClip));
    if (pictures.empty() || pictures.front() == mClip) return; // over a gap it belongs to none, and a shot to itself
    const ITrackItemRef middle = PictureAt(mSequence, IsDing(mClip) ? start : start + length / 2);
    const ITrackItemRef shot = IClipTrackItemRef(middle) ? middle : pictures.front();
    for (const ITrackItemRef& piece : pictures)
        if (FootageOf(shot) == FootageOf(piece)) clip->AddItems(ItemsOf(SelectShot(mSequence, piece)));
    transaction.AddAction(editor->CreateGroupAction(clip));
}

bool IsOfShot(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const ITrackItemSelectionRef all = SelectShot(inSequence, inClip);
    if (ITrackItemGroupRef(all)->ContainsMediaType(kMediaType_Video)) return !ShotsOf(all).empty();
    const ITrackItemGroup::Items shots = ShotsOf(inSequence->GetGroup(inClip));
    const bool isOverPicture(IClipTrackItemRef(PictureAt(inSequence, inClip->GetStart())));
    const auto goesOn = [&](const ITrackItemRef& sound, SequenceTrimType side) {
        const ITrackItemRef piece = ItemBeside(inSequence, sound, side);
        return AreOneShot(inSequence, sound, piece) && IClipTrackItemRef(piece)->IsLinked();
    };
    return std::ranges::any_of(ItemsOf(all), [&](const ITrackItemRef& sound) { // the recorder comes with the camera
        return std::ranges::count(shots, FootageOf(sound), FootageOf) > 0 ||
               (shots.empty() && isOverPicture && FootageOf(sound)->ContainsMedia(kMediaType_Video) &&
                (sound->GetTrackIndex() == 0 || goesOn(sound, kSequenceTrimType_Head) ||
                 goesOn(sound, kSequenceTrimType_Tail)));
    });
}

bool BelongsToShot(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    return !ShotsOf(inSequence->GetGroup(inClip)).empty() || IsOfShot(inSequence, inClip);
}

bool IsCompanion(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    return !ShotsOf(inSequence->GetGroup(inClip)).empty() && !IsOfShot(inSequence, inClip); // most are in no group
}

// Then the titles of that track are its subtitles. Others are names of the photos below.
static bool HasTitleOverCut(const ISequenceRef& inSequence, const ITrackItemRef& inVoice, const ITrackRef& inTrack)
{
    const TickTime half(0.5);
    return std::ranges::any_of(
        ClipsOf(inSequence, inVoice->GetStart(), inVoice->GetEnd()), [&](const ITrackItemRef& title) {
            const ITrackItemRef first = PictureAt(inSequence, title->GetStart() + half),
                                last = PictureAt(inSequence, title->GetEnd() - half);
            return TrackOf(inSequence, title) == inTrack && !Hides(title) && IClipTrackItemRef(first) &&
                   IClipTrackItemRef(last) && !AreOneShot(inSequence, first, last);
        });
}

// Several titles that fill a close-up are subtitles, and stay with their words.
static bool IsSubtitleOn(const ISequenceRef& inSequence, const ITrackItemRef& inPhoto, const ITrackItemRef& inTitle)
{
    const TickTime half(0.5);
    TickTime row;
    for (const ITrackItemRef& title : ClipsOf(inSequence, inPhoto->GetStart() + half, inPhoto->GetEnd() - half))
        if (TrackOf(inSequence, title) == TrackOf(inSequence, inTitle)) row += title->GetDuration();
    return row > inTitle->GetDuration() && row * 3 >= inPhoto->GetDuration() * 2;
}

// Both ask a question.
static ITrackItemRef FindTitleOf(const ISequenceRef& inSequence, const ITrackItemRef& inDing)
{
    const TickTime start = inDing->GetStart(), few(0.1);
    for (const ITrackItemRef& title : ClipsOf(inSequence, start, start + few))
        if (title->GetStart() > start - few && title->GetMediaType() == kMediaType_Video && !Hides(title) &&
            IsCompanion(inSequence, title))
            return title;
    return nullptr;
}

ITrackItemRef FindPhoto(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    if (inClip->GetMediaType() != kMediaType_Video) return IsDing(inClip) ? FindTitleOf(inSequence, inClip) : nullptr;
    const TickTime start = inClip->GetStart(), end = inClip->GetEnd(), half(0.5);
    const ITrackItemRef middle = PictureAt(inSequence, start + (end - start) / 2);
    TickTime shot; // how much of it lies on that one
    for (const ITrackItemRef& below : ClipsOf(inSequence, start, end)) {
        const bool isAll =
            below->GetStart() < start + half && below->GetEnd() > end - half; // it can stick out a little
        if (below->GetMediaType() == kMediaType_Video && below->GetTrackIndex() == 0) {
            if (AreOneShot(inSequence, middle, below))
                shot += std::min(below->GetEnd(), end) - std::max(below->GetStart(), start);
        } else if (Hides(inClip)) {
            if (below == inClip && IsCompanion(inSequence, inClip)) return inClip;
        } else if (below->GetMediaType() == kMediaType_Audio) {
            if (isAll && IsVoice(inSequence, below) && HasTitleOverCut(inSequence, below, TrackOf(inSequence, inClip)))
                return below;
        } else if (isAll && Hides(below) && IsCompanion(inSequence, below) && !IsSubtitleOn(inSequence, below, inClip))
            return below;
    }
    return shot * 2 <= end - start && IsCompanion(inSequence, inClip) ? inClip : nullptr;
}

bool IsVoice(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const auto goesOn = [&](SequenceTrimType side) { // a piece of more words is no ding
        return AreOneShot(inSequence, inClip, ItemBeside(inSequence, inClip, side));
    };
    return IsCompanion(inSequence, inClip) &&
           (!IsDing(inClip) || goesOn(kSequenceTrimType_Head) || goesOn(kSequenceTrimType_Tail)) &&
           !ITrackItemGroupRef(SelectShot(inSequence, inClip))->ContainsMediaType(kMediaType_Video);
}

// Somebody speaks on over its picture, on a lower track.
static bool IsNoise(const ISequenceRef& inSequence, const ITrackItemRef& inSound)
{
    const ITrackItemGroup::Items pictures =
        inSound->GetTrackIndex() > 0 ? ShotsOf(SelectShot(inSequence, inSound)) : ITrackItemGroup::Items();
    if (pictures.empty()) return false;
    const TickTime start = pictures.front()->GetStart(), end = pictures.front()->GetEnd(), some(1.5);
    return std::ranges::any_of(ClipsOf(inSequence, start, end), [&](const ITrackItemRef& words) {
        return words->GetMediaType() == kMediaType_Audio && words->GetTrackIndex() < inSound->GetTrackIndex() &&
               !IClipTrackItemRef(words)->IsMuted() && IsOfShot(inSequence, words) &&
               std::min(words->GetEnd(), end) - std::max(words->GetStart(), start) >= some &&
               !ITrackItemGroupRef(SelectShot(inSequence, words))->FindItem(inSound);
    });
}

bool IsHeard(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    return inClip->GetMediaType() == kMediaType_Audio && !IClipTrackItemRef(inClip)->IsMuted() &&
           ((IsOfShot(inSequence, inClip) && !IsNoise(inSequence, inClip)) ||
            (IsCompanion(inSequence, inClip) && !IsDing(inClip)));
}

bool IsSilent(const ISequenceRef& inSequence, const ITrackItemRef& inPicture)
{
    if (!IClipTrackItemRef(inPicture) || inPicture->GetMediaType() != kMediaType_Video) return false;
    const ITrackItemGroupRef own(SelectGroup(inSequence, inPicture));
    const TickTime edge = inPicture->GetDuration() / 4; // a sentence can begin before its picture
    return std::ranges::none_of(
        ClipsOf(inSequence, inPicture->GetStart() + edge, inPicture->GetEnd() - edge), [&](const ITrackItemRef& item) {
            return IsHeard(inSequence, item) && (own->FindItem(item) || IsVoice(inSequence, item)); // of several photos
        });
}

bool Speaks(const ISequenceRef& inSequence, const ITrackItemRef& inPicture)
{
    return std::ranges::any_of(ItemsOf(SelectShot(inSequence, inPicture)),
                               [&](const ITrackItemRef& item) { return IsHeard(inSequence, item); });
}

ITrackItemRef FindSpeaker(const ISequenceRef& inSequence, const TickTime& inCut, SequenceTrimType inSide)
{
    const TickTime time = inCut - TickTime::TicksToTime(inSide == kSequenceTrimType_Tail ? 0 : 1);
    ITrackItemRef picture = PictureAt(inSequence, time);
    while (IsSilent(inSequence, picture)) picture = ItemBeside(inSequence, picture, inSide);
    return picture;
}

bool SpeaksOn(const ISequenceRef& inSequence, const TickTime& inTime)
{
    for (const ITrackItemRef& clip : ClipsOf(inSequence, inTime, inTime + TickTime(0.01))) {
        if (clip->GetMediaType() != kMediaType_Audio || !IsOfShot(inSequence, clip)) continue;
        const ITrackItemRef piece = ItemBeside(inSequence, clip, kSequenceTrimType_Head); // can have lost its picture
        if (clip->GetStart() == inTime && AreOneShot(inSequence, clip, piece) &&
            !(IClipTrackItemRef(clip)->IsLinked() && IClipTrackItemRef(piece)->IsLinked()))
            return true;
        for (const SequenceTrimType side : {kSequenceTrimType_Head, kSequenceTrimType_Tail}) { // a sentence is cut out
            const ITrackItemRef words = ItemBeside(inSequence, clip, side);
            const bool isPiece = IClipTrackItemRef(words) && FootageOf(words) == FootageOf(clip) &&
                                 (!AreOneShot(inSequence, clip, words) || !IClipTrackItemRef(words)->IsLinked());
            if (clip->GetStart() < inTime && isPiece && IsSilent(inSequence, PictureAt(inSequence, EdgeOf(clip, side))))
                return true;
        }
    }
    const ITrackItemRef before = FindSpeaker(inSequence, inTime, kSequenceTrimType_Head);
    return AreOneShot(inSequence, before, FindSpeaker(inSequence, inTime, kSequenceTrimType_Tail)) &&
           Speaks(inSequence, before); // a voice over both goes on
}

void ExpectRoom(const TickTime& inLength, const ITrackItemRef& inSound, const std::string& inReason,
                const TickTime& inPlace)
{
    const int tenths = std::max(int(std::lround(inLength.ToSeconds() * 10)), 1);
    Expect(false, NameOf(inSound) + ' ' + std::to_string(tenths / 10) + '.' + std::to_string(tenths % 10) +
                      " s shorter (at " + std::to_string(int(inPlace.ToSeconds())) +
                      " s), or more silent or muted pictures for it, since " + inReason);
}

static void Land(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inClip,
                 const ITrackItemSelectionRef& inClips, const TickTime& inStart)
{
    const TickTime offset = inStart - inClip->GetStart(); // a cutaway can be heard before it is seen
    for (const ITrackItemRef& clip : ItemsOf(inClips))
        if (const ITrackItemRef other = FindInWay(inSequence, clip, clip->GetStart() + offset)) {
            const bool isLater = clip->GetStart() + offset > other->GetStart();
            const TickTime end = isLater ? other->GetEnd() : clip->GetEnd() + offset,
                           start = std::max(clip->GetStart() + offset, other->GetStart());
            ExpectRoom(end - start, isLater ? other : clip, NameOf(isLater ? clip : other) + " is heard there", start);
        }
    MoveInTime(transaction, inSequence, inClips, offset);
}

bool MovesWithFilm(const ITrackRef& inTrack) { return !inTrack->IsLocked() && inTrack->IsSyncLocked(); }

// A picture without sound can lie over the middle of a shot, whose sound runs on as one clip.
void ExpectOwnSound(const ISequenceRef& inSequence, const TickTime& inFrom)
{
    for (const ITrackItemRef& sound : ClipsOf(inSequence, inFrom, inFrom))
        for (const ITrackItemRef& clip : ClipsOf(inSequence, inFrom, sound->GetEnd()))
            if (sound->GetMediaType() == kMediaType_Audio && clip == PictureAt(inSequence, clip->GetStart()))
                Expect(IClipTrackItemRef(clip)->IsLinked() || !AreOneShot(inSequence, sound, clip),
                       "pictures that are linked with their sound");
}

bool IsChapter(const IMarkerRef& inNote)
{
    const ILumoCueMarkerDataRef cue = ILumoCueMarkerRef(inNote)->GetCueMarkerData();
    return cue && cue->IsNavigationType();
}

TickTime FindChapter(const ISequenceRef& inSequence, const TickTime& inTime)
{
    std::vector<IMarkerRef> notes;
    IMarkerOwnerRef(inSequence)->GetMarkers()->GetMarkers(notes);
    TickTime next = kTime_Max;
    for (const IMarkerRef& note : notes)
        if (note->GetTime() >= inTime && IsChapter(note)) next = std::min(next, note->GetTime());
    return next;
}

void MoveNote(ITransaction& transaction, const ISequenceRef& inSequence, const IMarkerRef& inNote,
              const TickTime& inWish)
{
    const IMarkersRef markers = IMarkerOwnerRef(inSequence)->GetMarkers();
    TickTime time = inWish; // no two may ever begin at the same one
    while (markers->GetMarkerAtTime(time)) time += TickTime(1, inSequence->GetVideoFrameRate());
    transaction.AddAction(markers->CreateMoveMarkerAction(inNote, time));
}

// A note goes with its picture. A chapter that loses its first one begins with the next, if it has any left. If a part
// of it goes into another chapter, or changes places within it, it stays; but a card takes it along.
void MoveNotes(ITransaction& transaction, const ISequenceRef& inSequence, const Change& inChange)
{
    const TickTime frame(1, inSequence->GetVideoFrameRate());
    const TickTime end = ITrackRef(inSequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(0))->GetEnd();
    const IMarkersRef markers = IMarkerOwnerRef(inSequence)->GetMarkers();
    std::vector<IMarkerRef> notes;
    markers->GetMarkers(notes);
    const auto move = [&](const IMarkerRef& note, const TickTime& time) {
        MoveNote(transaction, inSequence, note, time);
    };
    const auto find = [&](const TickTime& first, const TickTime& behind) {
        std::optional<TickTime> now;
        for (TickTime picture = first; picture < behind && !now; picture += frame) now = inChange(picture);
        return now;
    };
    const auto& [from, to] = std::pair(inChange.movedFrom, inChange.movedTo);
    const TickTime place = from == inChange.start ? inChange.end : inChange.start;
    const bool isBetween = place == kTime_Zero || FindChapter(inSequence, place) == place; // two chapters
    const auto findChapter = [&, from = from, to = to](const TickTime& time, const TickTime& next) {
        const TickTime behind = std::min(next, end);
        const bool isLittle = (to - from) * 3 <= behind - time;
        const bool isRest = from == time && to < behind && (isLittle || !isBetween || place == next);
        const bool isPart = from < to && to <= next && (isRest || from > time) &&
                            Hides(PictureAt(inSequence, inChange(time).value_or(time)));
        const std::optional<TickTime> now = find(isPart && isRest ? to : time, next);
        return isPart && now && *inChange(from) + (to - from) == *now ? inChange(from) : now;
    };
    TickTime nextChapter = kAway;
    for (const IMarkerRef& note : notes | std::views::reverse) {
        const TickTime time = note->GetTime();
        const bool isChapter = IsChapter(note);
        const std::optional<TickTime> now =
            isChapter ? findChapter(time, std::exchange(nextChapter, time)) : find(time, time + frame);
        if (!now || (isChapter && *now >= end)) // its last picture was that of the film
            transaction.AddAction(markers->CreateRemoveMarkerAction(note));
        else if (isChapter && PictureAt(inSequence, *now)->GetStart() == time)
            continue; // its shot has got a longer head
        else if (*now != time)
            move(note, *now + kAway);
    }
    for (const IMarkerRef& note : notes | std::views::reverse)
        if (note->GetTime() >= kAway) move(note, note->GetTime() - kAway);
}

// All of it, as far as the title reaches. An edit may have cut it already.
static Companion::Below FindShot(const ISequenceRef& inSequence, const ITrackItemRef& inPicture,
                                 const ITrackItemRef& inTitle)
{
    Companion::Below shot{inPicture, inPicture->GetStart(), inPicture->GetEnd(), nullptr};
    for (const SequenceTrimType side : {kSequenceTrimType_Head, kSequenceTrimType_Tail}) {
        const bool isHead = side == kSequenceTrimType_Head;
        ITrackItemRef piece = ItemBeside(inSequence, inPicture, side);
        if (AreOneShot(inSequence, inPicture, piece)) shot.rest = piece;
        while ((isHead ? shot.start + TickTime(2.0) >= inTitle->GetStart() : shot.end <= inTitle->GetEnd()) &&
               AreOneShot(inSequence, inPicture, piece)) {
            (isHead ? shot.start : shot.end) = EdgeOf(piece, side);
            piece = ItemBeside(inSequence, piece, side);
        }
    }
    return shot;
}

std::vector<Companion> LiftCompanions(ITransaction& transaction, const ISequenceRef& inSequence,
                                      const ITrackItemGroup::Items& inClips)
{
    std::vector<Companion> companions;
    const ITrackItemSelectionRef clips = TrackItemSelectionFactory::CreateSelection();
    for (const ITrackItemRef& item : inClips) {
        if (!MovesWithFilm(TrackOf(inSequence, item)) || !IsCompanion(inSequence, item) || IsVoice(inSequence, item))
            continue;
        const ITrackItemGroup::Items all = ItemsOf(SelectShot(inSequence, item));
        const auto picture = std::ranges::find(all, kMediaType_Video, &ITrackItem::GetMediaType);
        const ITrackItemRef clip = picture != all.end() ? *picture : item; // the sound of a cutaway comes with it
        if (ITrackItemGroupRef(clips)->FindItem(clip)) continue;           // two pieces of a shot have the same title
        const ITrackItemRef photo = FindPhoto(inSequence, clip), &base = photo ? photo : clip;
        auto [first, end] = FindPicturesOf(inSequence, base);
        if (first >= base->GetEnd()) { // since a roll, or another cut
            transaction.AddAction(GroupWithShot{inSequence, clip});
            std::tie(first, end) = FindPicturesOf(inSequence, base);
        }
        if (first >= base->GetEnd()) continue; // there is a gap
        companions.push_back({clip, clip->GetStart(), first, end, FindFades(inSequence, clip)});
        const ITrackItemRef under = PictureAt(inSequence, clip->GetStart());
        const TickTime start =
            photo || under->GetStart() == clip->GetStart() ? clip->GetStart() : std::max(clip->GetStart(), first);
        companions.back().mShot = FindShot(inSequence, PictureAt(inSequence, start), clip);
        companions.back().mLast =
            FindShot(inSequence, PictureAt(inSequence, clip->GetEnd() - TickTime::TicksToTime(1)), clip);
        if (photo) companions.back().mPhoto = {photo, photo->GetStart(), photo->GetEnd(), nullptr};
        clips->AddItems(all);
    }
    MoveInTime(transaction, inSequence, clips, kAway * 2); // other clips can wait nearer
    return companions;
}

void TrimTitle(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inTitle,
               const TickTime& inHead, const TickTime& inTail)
{
    const ITrackItemGroup::Items all = ItemsOf(SelectShot(inSequence, inTitle)); // or a cutaway, with its sound
    const TickTime start = inTitle->GetStart() + inHead, end = inTitle->GetEnd() + inTail;
    for (const ITrackItemRef& item : all) { // that can be shorter
        const TickTime rest = start - item->GetStart(), late = end - item->GetEnd();
        TrimOne(transaction, inSequence, item, kSequenceTrimType_Head,
                inHead > kTime_Zero ? std::clamp(rest, kTime_Zero, inHead) : inHead);
        TrimOne(transaction, inSequence, item, kSequenceTrimType_Tail,
                inTail < kTime_Zero ? std::clamp(late, inTail, kTime_Zero) : inTail);
    }
}

// Another title can leave less room. A voice would lose words.
void LandClip(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inClip,
              const ITrackItemSelectionRef& inAll, const TickTime& inStart, const TickTime& inEnd)
{
    const TickTime first = std::max(inStart, kTime_Zero);
    const bool isSound = inClip->GetMediaType() == kMediaType_Audio;
    if (isSound && !IsDing(inClip)) return Land(transaction, inSequence, inClip, inAll, first);
    TickTime start = first, end = isSound ? first + inClip->GetDuration() : inEnd; // a ding can ring out
    for (const ITrackItemRef& other : ClipsOf(inSequence, first, end))
        if (TrackOf(inSequence, other) == TrackOf(inSequence, inClip))
            other->GetStart() < first ? start = std::max(start, other->GetEnd())
                                      : end = std::min(end, other->GetStart());
    Expect(end > start, "room for " + NameOf(inClip));
    TrimTitle(transaction, inSequence, inClip, start - inStart, end - inStart - inClip->GetDuration());
    Land(transaction, inSequence, inClip, inAll, start);
}

// What begins with its shot still does, and a ding that ends with it. A name that fills its shots fills them. One of
// the first seconds begins with what is left of its shot.
static std::pair<TickTime, TickTime> FindPlaceOnShot(const ISequenceRef& inSequence, const Companion& inCompanion,
                                                     const Change& inChange)
{
    const auto& [clip, old, first, behind, fades, shot, last, photo] = inCompanion;
    const TickTime length = clip->GetDuration(), frame(1, inSequence->GetVideoFrameRate());
    const TickTime lead = old - shot.start, rest = last.end - old - length;
    const std::pair<TickTime, TickTime> place = FindPlaceOnPictures(inSequence, inCompanion, inChange);
    const bool begins = std::max(lead, -lead) <= frame, ends = std::max(rest, -rest) <= frame;
    if (Hides(clip)) return place;
    const bool isParted = shot.clip != last.clip && shot.start == last.start &&
                          ItemBeside(inSequence, shot.clip, kSequenceTrimType_Tail) != last.clip; // something comes in
    if (begins && ends && !isParted && IsThere(inSequence, shot.clip) && IsThere(inSequence, last.clip)) {
        const TickTime start = shot.clip->GetStart(), end = last.clip->GetEnd();
        if (start < end && end - start < length * 2) return {start, end};
    }
    const ITrackItemRef now = IsThere(inSequence, shot.clip) ? shot.clip : shot.rest;
    if (photo.clip || !now || !IsThere(inSequence, now)) return place;
    const TickTime start = now->GetStart(), end = now->GetEnd();
    const bool isGone = place.first >= place.second; // with all its pictures
    const bool isCut =
        isGone && lead <= TickTime(2.0) && (now == shot.clip || IsDing(clip)) && inChange(shot.start) != start;
    std::pair<TickTime, TickTime> wish = place;
    if (begins || isCut)
        wish = {start, begins && ends && IsStill(FootageOf(last.clip))
                           ? end
                           : FindEndOfWords(inSequence, now, start + length)};
    else if (ends && IsDing(clip))
        wish = {end - length, end};
    if (isGone && !IsDing(clip))
        for (const ITrackItemRef& other : ClipsOf(inSequence, wish.first, wish.second)) // its second title, or a photo
            if (other->GetMediaType() == kMediaType_Video && IsCompanion(inSequence, other))
                wish.second = std::min(wish.second, other->GetStart());
    return !IsDing(clip) && wish.second - wish.first + frame < place.second - place.first ? place : wish;
}

// It keeps to its photo, and a subtitle to its sentence. It can stick out a little.
static std::pair<TickTime, TickTime> FindPlaceOnPhoto(const ISequenceRef& inSequence, const Companion& inTitle,
                                                      const Change& inChange)
{
    const auto& [photo, start, end, rest] = inTitle.mPhoto;
    if (!IsThere(inSequence, photo)) return {};
    const TickTime length = inTitle.mClip->GetDuration();
    TickTime way = photo->GetStart() - start;
    if (!IsDing(inTitle.mClip) && way != kTime_Zero)
        way = photo->GetEnd() - end;                              // or its head was trimmed
    else if (!IsDing(inTitle.mClip) && IsStill(FootageOf(photo))) // what it points at is told elsewhere now
        way = inChange(inTitle.mStart).value_or(inChange.start) - inTitle.mStart;
    const TickTime now =
        std::max(inTitle.mStart + way, photo->GetStart() + std::min(inTitle.mStart - start, kTime_Zero));
    return {now, std::min(now + length, photo->GetEnd() + std::max(inTitle.mStart + length - end, kTime_Zero))};
}

void LandCompanions(ITransaction& transaction, const ISequenceRef& inSequence, std::vector<Companion> inCompanions,
                    const Change& inChange)
{
    std::ranges::stable_sort(inCompanions, std::greater(), [&](const Companion& each) { // the next title is there
        const bool isOnPhoto = each.mPhoto.clip && each.mPhoto.clip != each.mClip;      // or on a voice, or a ding
        return std::tuple(!IsDing(each.mClip), !isOnPhoto, inChange(each.mFirst).value_or(inChange.start), each.mStart);
    });
    for (const Companion& companion : inCompanions) {
        const auto& [clip, start, first, end, fades, shot, last, photo] = companion;
        const ITrackItemSelectionRef all = SelectShot(inSequence, clip);
        const auto [now, behind] = photo.clip && photo.clip != clip ? FindPlaceOnPhoto(inSequence, companion, inChange)
                                                                    : FindPlaceOnShot(inSequence, companion, inChange);
        if (behind <= now) {
            transaction.AddAction(ISequenceEditorRef(inSequence)->CreateRemoveItemsAction(all, /*ripple*/ false));
            continue;
        }
        const TickTime frame(1, inSequence->GetVideoFrameRate());
        const TickTime shorter = photo.clip == clip ? clip->GetDuration() - (behind - now) : kTime_Zero;
        TickTime gone; // what is left of a photo shows what it showed there
        while (gone < shorter && inChange(start + gone) != now) gone += frame;
        TrimTitle(transaction, inSequence, clip, gone, kTime_Zero);
        LandClip(transaction, inSequence, clip, all, now, behind);
        transaction.AddAction(GroupWithShot{inSequence, clip}); // its old shot can be gone
    }
    for (const Companion& companion : inCompanions) AddFades(transaction, inSequence, companion.mFades);
}

} // namespace Recipes
