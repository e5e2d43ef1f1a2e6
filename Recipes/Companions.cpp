#include "Companions.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <tuple>

#include "Clips.h"
#include "Expect.h"
#include "SourceTimes.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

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
static Part FindPart(const ISequenceRef& inSequence, const Companion& inCompanion, const Change& inChange)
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
        if (left == kTime_Zero || (*now != part.end && !inChange.IsOfSpeed())) part = {*now, *now, left, 0};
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
         end < inWish && HaveOneSource(next, inPiece); next = ItemBeside(inSequence, next, kSequenceTrimType_Tail))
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
    const bool isSpeed = inChange.IsOfSpeed();
    Part part = FindPart(inSequence, inCompanion, inChange);
    if (part.count == 0) return {};
    const ITrackItemRef next = PictureAt(inSequence, inChange.start);
    if (!isSpeed && inChange.shift > kTime_Zero && IClipTrackItemRef(next)) { // a shot has got longer there
        const bool isHead = next->GetStart() == inChange.start && start <= inChange.start;
        const ITrackItemRef other =
            ItemBeside(inSequence, next, isHead ? kSequenceTrimType_Head : kSequenceTrimType_Tail);
        const bool isBack = AreOneShot(inSequence, next, other); // words that had been deleted
        const bool flashes =
            HaveOneSource(next, other) && inChange.shift <= TickTime(2.0); // his face, behind the photo
        if (isPhoto && start < inChange.start && last > inChange.start && (isBack || flashes))
            return {start, last + inChange.shift};
        const TickTime now = isHead || part.before * 2 >= length ? start : part.first - part.before;
        return {now, now + length};
    }
    if (!isPhoto && frame * double(part.count * 4) < end - first) return {};
    if (isSpeed) {
        part.end = inChange(last).value_or(part.end);
        const bool isShort = part.end > part.first + frame && (part.end - part.first) * 2 <= length + frame;
        if (!isPhoto && isShort) // one still has to read it
            part.end = std::min(part.first + length, FindPictures(shots, part.first).second);
    } else if (!isPhoto) {
        TickTime last = std::max(std::min(part.first + length, FindPictures(shots, part.first).second),
                                 FindEndOfWords(inSequence, PictureAt(inSequence, part.first), part.first + length));
        for (const ITrackItemRef& other : ClipsOf(inSequence, part.end, last)) // it would lie on another face
            if (Hides(other) && IsCompanion(inSequence, other)) last = std::min(last, other->GetStart());
        part.end = std::max(part.end, last);
    }
    const TickTime least = isSpeed ? frame * 2 : std::min(length / 4, isPhoto ? TickTime(1.0) : kTime_Max);
    return part.end - part.first < least ? std::pair<TickTime, TickTime>() : std::pair(part.first, part.end);
}

void GroupWithShot::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemSelectionRef clip = SelectShot(mSequence, mClip);
    const bool wasInGroup(mSequence->GetGroup(mClip));
    LeaveGroup(transaction, mSequence, mClip); // or both groups would become one
    const ITrackItemRef photo = IsSubtitle(mSequence, mClip) ? mClip : FindPhoto(mSequence, mClip);
    const ITrackItemRef& base = photo ? photo : mClip;
    const TickTime start = base->GetStart(), length = base->GetDuration();
    const ITrackItemGroup::Items pictures = PicturesUnder(mSequence, base);
    Expect(!pictures.empty() || wasInGroup, "a picture under " + NameOf(mClip));
    if (pictures.empty() || pictures.front() == mClip) return; // over a gap it belongs to none, and a shot to itself
    const ITrackItemRef middle = PictureAt(mSequence, start + length / 2);
    const ITrackItemRef shot = IClipTrackItemRef(middle) ? middle : pictures.front();
    for (const ITrackItemRef& piece : pictures)
        if (FootageOf(shot) == FootageOf(piece)) clip->AddItems(ItemsOf(SelectShot(mSequence, piece)));
    transaction.AddAction(editor->CreateGroupAction(clip));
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

// A breath can have been cut out of them, and one can read a subtitle for a moment longer.
static Companion FindWordsUnder(const ISequenceRef& inSequence, const ITrackItemRef& inSubtitle,
                                const ITrackItemRef& inWords)
{
    Companion subtitle{inSubtitle, inSubtitle->GetStart(), {}, {}};
    const auto find = [&](SequenceTrimType side, TickTime& outEdge) {
        ITrackItemRef piece = inWords, next = ItemBeside(inSequence, piece, side);
        const TickTime edge = EdgeOf(inSubtitle, side);
        while (HaveOneSource(next, piece) && GetShared(next, inSubtitle->GetStart(), inSubtitle->GetEnd()) > kTime_Zero)
            next = ItemBeside(inSequence, piece = next, side);
        outEdge = std::clamp(edge, piece->GetStart(), piece->GetEnd());
        return GetSourceTime(IClipTrackItemRef(piece), outEdge);
    };
    subtitle.mFades = FindFades(inSequence, inSubtitle);
    subtitle.mPhoto.clip = inWords;
    subtitle.mPhoto.start = find(kSequenceTrimType_Head, subtitle.mFirst);
    subtitle.mPhoto.end = find(kSequenceTrimType_Tail, subtitle.mEnd);
    return subtitle;
}

std::vector<Companion> LiftCompanions(ITransaction& transaction, const ISequenceRef& inSequence,
                                      const ITrackItemGroup::Items& inClips, const TickTime& inAway)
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
        if (photo && IsSubtitle(inSequence, clip)) {
            companions.push_back(FindWordsUnder(inSequence, clip, photo));
            clips->AddItem(clip);
            continue;
        }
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
    MoveInTime(transaction, inSequence, clips, inAway);
    return companions;
}

std::vector<Companion> LiftSubtitles(ITransaction& transaction, const ISequenceRef& inSequence,
                                     const ITrackItemRef& inSpeaker, const TickTime& inStart, const TickTime& inEnd)
{
    ITrackItemGroup::Items subtitles = ClipsOf(inSequence, inStart, inEnd);
    std::erase_if(subtitles, [&](const ITrackItemRef& each) {
        const ITrackItemRef words = IsSubtitle(inSequence, each) ? FindPhoto(inSequence, each) : nullptr;
        return !words || FootageOf(words) != FootageOf(inSpeaker);
    });
    const TickTime withinDay(72'072.0); // or the film would have no room for what comes in meanwhile
    return LiftCompanions(transaction, inSequence, subtitles, withinDay);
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
    ITrackItemRef next;
    for (const ITrackItemRef& other : ClipsOf(inSequence, first, end))
        if (TrackOf(inSequence, other) == TrackOf(inSequence, inClip))
            (next = other)->GetStart() < first ? start = std::max(start, other->GetEnd())
                                               : end = std::min(end, other->GetStart());
    if (end <= start && next)
        Expect(false, "another track for " + NameOf(inClip) + ", since " + NameOf(next) + " lies there from " +
                          std::to_string(int(next->GetStart().ToSeconds())) + " to " +
                          std::to_string(int(next->GetEnd().ToSeconds())) + " s");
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
    const bool begins = lead <= frame && (lead >= -frame || IsDing(clip)), ends = std::max(rest, -rest) <= frame;
    if (Hides(clip)) return place;
    const bool isParted = HaveOneSource(shot.clip, last.clip) && shot.clip != last.clip &&
                          ItemBeside(inSequence, shot.clip, kSequenceTrimType_Tail) != last.clip; // something comes in
    if (begins && ends && !isParted && IsThere(inSequence, shot.clip) && IsThere(inSequence, last.clip)) {
        const TickTime start = shot.clip->GetStart(), end = last.clip->GetEnd();
        if (start < end && end - start < length * 2) return {start, end};
    }
    const ITrackItemRef now = IsThere(inSequence, shot.clip) ? shot.clip : shot.rest;
    if (photo.clip || !now || !IsThere(inSequence, now)) return place;
    const TickTime start = now->GetStart(), end = now->GetEnd();
    const bool isGone = place.first >= place.second; // with all its pictures, but not who is named first
    const bool isCut =
        isGone && lead <= TickTime(2.0) && !inChange.IsOfSpeed() && (!IsDing(clip) || inChange(shot.start) != start);
    std::pair<TickTime, TickTime> wish = place;
    if (begins || isCut)
        wish = {IsDing(clip) ? start + std::min(lead, kTime_Zero) : start,
                begins && ends && IsStill(FootageOf(last.clip)) ? end
                                                                : FindEndOfWords(inSequence, now, start + length)};
    else if (ends && IsDing(clip))
        wish = {end - length, end};
    if (!IsDing(clip)) // there can be its second title, or a photo
        for (const ITrackItemRef& other : ClipsOf(inSequence, std::max(wish.first, place.second), wish.second))
            if (other->GetMediaType() == kMediaType_Video && IsCompanion(inSequence, other) && (isGone || Hides(other)))
                wish.second = std::min(wish.second, other->GetStart());
    const TickTime least = std::max(place.second - place.first - frame, length / 4);
    return !IsDing(clip) && wish.second - wish.first < least ? place : wish;
}

// Where the words of a subtitle are heard now, and not where they are said once more. Some can be gone.
static std::pair<TickTime, TickTime> FindPlaceOnWords(const ISequenceRef& inSequence, const Companion& inSubtitle,
                                                      const Change& inChange)
{
    const auto& [words, first, last, rest] = inSubtitle.mPhoto; // in times of its footage
    const TickTime old = inSubtitle.mStart, length = inSubtitle.mClip->GetDuration();
    const auto now = [&](const TickTime& time) { return inChange(time).value_or(inChange.start); };
    const ITrackItemRef changed = PictureAt(inSequence, inChange.start);
    if (inChange.IsOfSpeed() && IClipTrackItemRef(changed) && FootageOf(words) == FootageOf(changed)) // it comes later
        return {now(old), now(old + length)};
    const FrameRate rate = inSequence->GetVideoFrameRate();
    const TickTime beside(10.0);
    const bool isThere = IsThere(inSequence, words);
    const TickTime heard = isThere ? FindTime(words, first + (last - first) / 2) : kTime_Zero;
    const bool isWithin = isThere && heard > words->GetStart() && heard < words->GetEnd(); // or it is another piece
    const TickTime middle = isWithin ? heard : now(old + length / 2);
    std::pair<TickTime, TickTime> place, part;
    TickTime best;
    for (const ITrackItemRef& sound : ClipsOf(inSequence, middle - beside, middle + beside)) {
        if (sound->GetMediaType() != kMediaType_Audio || FootageOf(sound) != FootageOf(words)) continue;
        const TickTime start = FindTime(sound, first).AlignToFrame(rate),
                       end = FindTime(sound, last).AlignToFrame(rate);
        if (start >= end) continue;
        part = {start == part.second ? part.first : start, end};
        const TickTime way = part.first + (part.second - part.first) / 2 - middle;
        const TickTime worth = part.second - part.first - std::max(way, -way);
        if (worth > best) std::tie(place, best) = std::pair(part, worth);
    }
    if (place.second - place.first < std::min(length, TickTime(0.5))) return {}; // it would flash
    return {place.first + old - inSubtitle.mFirst, place.second + old + length - inSubtitle.mEnd};
}

// It can stick out a little.
static std::pair<TickTime, TickTime> FindPlaceOnPhoto(const ISequenceRef& inSequence, const Companion& inTitle,
                                                      const Change& inChange)
{
    const auto& [photo, start, end, rest] = inTitle.mPhoto;
    if (photo->GetMediaType() == kMediaType_Audio) return FindPlaceOnWords(inSequence, inTitle, inChange);
    if (!IsThere(inSequence, photo)) return {};
    const TickTime length = inTitle.mClip->GetDuration(), last = inTitle.mStart + length - TickTime::TicksToTime(1);
    if (inChange.shift < kTime_Zero && Hides(photo) && !IsStill(FootageOf(photo)) && !IsDing(inTitle.mClip) &&
        !inChange(inTitle.mStart) && !inChange(last))
        return {}; // what it points at is gone
    if (inTitle.mStart == start && inTitle.mStart + length == end) return {photo->GetStart(), photo->GetEnd()};
    TickTime way = photo->GetStart() - start;
    if (!IsDing(inTitle.mClip) && !inChange.IsOfSpeed() && (way != kTime_Zero || !inChange(start)))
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
