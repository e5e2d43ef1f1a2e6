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

// The shot to which it belongs. Over a gap there is none.
static ITrackItemRef FindShotUnder(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const TickTime start = inClip->GetStart(), end = inClip->GetEnd();
    for (const TickTime& time : {start + (end - start) / 2, start, end - TickTime::TicksToTime(1)})
        if (const ITrackItemRef shot = PictureAt(inSequence, time); IClipTrackItemRef(shot)) return shot;
    return nullptr;
}

static IMasterClipRef FootageAt(const ISequenceRef& inSequence, const TickTime& inTime)
{
    const ITrackItemRef picture = PictureAt(inSequence, inTime);
    return IClipTrackItemRef(picture) ? FootageOf(picture) : nullptr;
}

// An edit may have cut it.
static ITrackItemGroup::Items PiecesOf(const ISequenceRef& inSequence, const ITrackItemRef& inShot)
{
    ITrackItemGroup::Items pieces{inShot};
    for (const SequenceTrimType side : {kSequenceTrimType_Head, kSequenceTrimType_Tail})
        for (ITrackItemRef next = ItemBeside(inSequence, inShot, side); AreOneShot(inSequence, next, inShot);
             next = ItemBeside(inSequence, next, side))
            pieces.insert(side == kSequenceTrimType_Head ? pieces.begin() : pieces.end(), next);
    return pieces;
}

// Sentences can have been cut out before.
static TickTime FindEndOfSpeaker(const ISequenceRef& inSequence, const ITrackItemRef& inPicture)
{
    ITrackItemRef piece = inPicture, next = ItemBeside(inSequence, piece, kSequenceTrimType_Tail);
    while (HaveOneSource(next, piece)) next = ItemBeside(inSequence, piece = next, kSequenceTrimType_Tail);
    return piece->GetEnd();
}

void GroupWithShot::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemSelectionRef clip = SelectShot(mSequence, mClip);
    const bool wasInGroup(mSequence->GetGroup(mClip));
    LeaveGroup(transaction, mSequence, mClip); // or both groups would become one
    const ITrackItemRef shot = FindShotUnder(mSequence, mClip);
    Expect(shot || wasInGroup, "a picture under " + NameOf(mClip));
    if (!shot || shot == mClip) return;
    for (const ITrackItemRef& piece : ClipsOf(mSequence, mClip->GetStart(), mClip->GetEnd()))
        if (piece == PictureAt(mSequence, piece->GetStart()) && FootageOf(piece) == FootageOf(shot))
            clip->AddItems(ItemsOf(SelectShot(mSequence, piece)));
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
            const TickTime place = std::max(clip->GetStart() + offset, other->GetStart());
            const bool isLater = place > other->GetStart();
            ExpectRoom((isLater ? other->GetEnd() : clip->GetEnd() + offset) - place, isLater ? other : clip,
                       NameOf(isLater ? clip : other) + " is heard there", place);
        }
    MoveInTime(transaction, inSequence, inClips, offset);
}

// A breath can have been cut out of them, and one can read a subtitle for a moment longer.
static Companion FindWordsUnder(const ISequenceRef& inSequence, const ITrackItemRef& inSubtitle,
                                const ITrackItemRef& inWords)
{
    Companion subtitle{inSubtitle, inSubtitle->GetStart(), {}, {}, FindFades(inSequence, inSubtitle)};
    const IClipTrackRef track(TrackOf(inSequence, inWords));
    const auto find = [&](const TickTime& time, TickTime& outEdge) {
        const bool isEnd = time == inSubtitle->GetEnd();
        const ITrackItemRef other = track->GetItemAt(kTrackItemType_Clip, time - TickTime::TicksToTime(isEnd));
        const ITrackItemRef& piece = HaveOneSource(other, inWords) ? other : inWords;
        outEdge = std::clamp(time, piece->GetStart(), piece->GetEnd());
        return GetSourceTime(IClipTrackItemRef(piece), outEdge);
    };
    subtitle.mPhoto.clip = inWords;
    subtitle.mPhoto.start = find(inSubtitle->GetStart(), subtitle.mFirst);
    subtitle.mPhoto.end = find(inSubtitle->GetEnd(), subtitle.mEnd);
    return subtitle;
}

// What lies below a title, a photo or a ding, and which of its edges it shares. A name of the first two seconds can lie
// on all of its shot, and so can what begins with it.
static Companion FindPicturesUnder(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const TickTime start = inClip->GetStart(), end = inClip->GetEnd(), frame(1, inSequence->GetVideoFrameRate());
    const auto meets = [&](const TickTime& time, const TickTime& edge) {
        return std::max(time - edge, edge - time) <= frame;
    };
    Companion companion{inClip, start, {}, {}, FindFades(inSequence, inClip)};
    for (TickTime time = start; time < end; time += frame) companion.mPictures.push_back(FootageAt(inSequence, time));
    if (Hides(inClip)) return companion;
    const ITrackItemRef first = PictureAt(inSequence, start + frame), last = PictureAt(inSequence, end - frame);
    const bool isPiece =
        !IsDing(inClip) && AreOneShot(inSequence, first, ItemBeside(inSequence, first, kSequenceTrimType_Head));
    if (IClipTrackItemRef(first) && !isPiece && meets(first->GetStart(), start)) companion.mHead = first;
    if (IClipTrackItemRef(last) && meets(last->GetEnd(), end)) companion.mTail = last;
    const auto rings = [&](const ITrackItemRef& ding) { return IsDing(ding) && FindPhoto(inSequence, ding) == inClip; };
    ITrackItemGroup::Items pieces = PiecesOf(inSequence, FindShotUnder(inSequence, inClip));
    const bool isName = !IsDing(inClip) && start - pieces.front()->GetStart() <= TickTime(2.0) &&
                        Speaks(inSequence, pieces.front()) &&
                        std::ranges::none_of(ClipsOf(inSequence, start - frame, end), rings);
    if (!isName) std::erase_if(pieces, [&](const ITrackItemRef& piece) { return piece->GetEnd() <= start; });
    if (isName || companion.mHead) companion.mPieces = pieces;
    return companion;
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
        const ITrackItemRef photo = FindPhoto(inSequence, clip);
        if (photo && IsSubtitle(inSequence, clip)) {
            companions.push_back(FindWordsUnder(inSequence, clip, photo));
        } else {
            if (!FindShotUnder(inSequence, clip)) continue;
            companions.push_back(FindPicturesUnder(inSequence, clip));
            if (photo) companions.back().mPhoto = {photo, photo->GetStart(), photo->GetEnd()};
        }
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
    for (const ITrackItemRef& item : ItemsOf(SelectShot(inSequence, inTitle))) { // or a cutaway, with its sound
        TrimOne(transaction, inSequence, item, kSequenceTrimType_Head, inHead);
        TrimOne(transaction, inSequence, item, kSequenceTrimType_Tail, inTail);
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

// Pictures below a clip that still lie together.
struct Part {
    TickTime start, end, last; // of its own shot
    int count = 0;             // of those
};
static std::vector<Part> FindParts(const ISequenceRef& inSequence, const Companion& inCompanion, const Change& inChange)
{
    const TickTime frame(1, inSequence->GetVideoFrameRate());
    const std::vector<IMasterClipRef>& pictures = inCompanion.mPictures;
    const IMasterClipRef middle = pictures[pictures.size() / 2], &shot = middle ? middle : pictures.front();
    const auto isOwn = [&](const IMasterClipRef& picture) { return picture == shot || inCompanion.mPhoto.clip; };
    std::vector<Part> parts;
    TickTime old = inCompanion.mStart - frame;
    for (const IMasterClipRef& picture : pictures) {
        const std::optional<TickTime> now = inChange(old += frame);
        if (!now || !picture || FootageAt(inSequence, *now) != picture) continue;
        if (parts.empty() || (*now != parts.back().end && !inChange.IsOfSpeed())) parts.push_back({*now, *now, *now});
        parts.back().end = *now + frame;
        if (!isOwn(picture)) continue;
        parts.back().last = *now;
        ++parts.back().count;
    }
    const TickTime all = frame * std::ranges::count_if(pictures, isOwn);
    std::erase_if(parts, [&](const Part& part) { return frame * part.count * 4 < std::min(all, TickTime(4.0)); });
    std::ranges::sort(parts, {}, &Part::start);
    return parts;
}

// A photo hides no more than it hid. One has to read a title: it lasts as long as before, if its shot does.
static std::pair<TickTime, TickTime> FindPlaceOnPictures(const ISequenceRef& inSequence, const Companion& inCompanion,
                                                         const Change& inChange)
{
    const ITrackItemRef& clip = inCompanion.mClip;
    const TickTime frame(1, inSequence->GetVideoFrameRate()), length = clip->GetDuration(), old = inCompanion.mStart;
    const bool hides = Hides(clip), isSpeed = inChange.IsOfSpeed();
    const ITrackItemRef &head = inCompanion.mHead, &tail = inCompanion.mTail;
    if (IsDing(clip) && !head && tail && IsThere(inSequence, tail)) return {tail->GetEnd() - length, tail->GetEnd()};
    std::vector<Part> parts = FindParts(inSequence, inCompanion, inChange);
    if (parts.empty() && !isSpeed)
        for (const ITrackItemRef& piece : inCompanion.mPieces)
            if (IsThere(inSequence, piece)) parts.push_back({piece->GetStart(), piece->GetStart(), piece->GetStart()});
    if (parts.empty()) return {};
    const auto findEnd = [&](const Part& part) {
        const TickTime wish = part.start + length, behind = std::min(part.end, wish);
        if (hides || IsDing(clip)) return hides ? behind : wish;
        TickTime last = std::min(wish, FindEndOfSpeaker(inSequence, PictureAt(inSequence, part.last)));
        for (const ITrackItemRef& other : ClipsOf(inSequence, behind, last)) // it would lie on another face
            if (Hides(other) && IsCompanion(inSequence, other)) last = std::min(last, other->GetStart());
        return std::max(behind, last);
    };
    const Part part = *std::ranges::max_element(parts, {}, [&](const Part& each) { // rather the first one
        return std::min(findEnd(each) - each.start, length / 2);
    });
    TickTime start = part.start, end = findEnd(part);
    if (end - start < std::min(length / 2, TickTime(0.5))) return {}; // it would flash
    const TickTime &cut = inChange.start, &growth = inChange.shift;
    if (hides && growth > kTime_Zero && old < cut && old + length > cut && FootageAt(inSequence, cut)) {
        const bool isMoment = growth < TickTime(1.0); // or the cut would be seen
        start = isMoment || start < cut ? old : old + growth;
        end = start + length + (isMoment ? growth : kTime_Zero);
    }
    if (isSpeed) {
        const TickTime last = inChange(old + length).value_or(part.end);
        if (last <= start + frame) return {};                         // it pointed at a still picture
        if (hides || (last - start) * 2 > length + frame) end = last; // or one could not read it
        if (hides && !IsStill(FootageOf(clip))) end = std::min(end, start + length);
    }
    const ITrackItemRef first = PictureAt(inSequence, start), last = PictureAt(inSequence, end - frame);
    if (head && first == head && start > first->GetStart() + frame) {
        end -= start - first->GetStart();
        start = first->GetStart();
    }
    if (head && tail && last == tail) end = last->GetEnd();
    return {start, end};
}

// Where the words of a subtitle are heard now, and not where they are said once more. Some can be gone.
static std::pair<TickTime, TickTime> FindPlaceOnWords(const ISequenceRef& inSequence, const Companion& inSubtitle,
                                                      const Change& inChange)
{
    const auto& [words, first, last] = inSubtitle.mPhoto; // in times of its footage
    const TickTime old = inSubtitle.mStart, length = inSubtitle.mClip->GetDuration();
    const auto now = [&](const TickTime& time) { return inChange(time).value_or(inChange.start); };
    const ITrackItemRef changed = PictureAt(inSequence, inChange.start);
    if (inChange.IsOfSpeed() && IClipTrackItemRef(changed) &&
        std::ranges::count(ItemsOf(SelectShot(inSequence, changed)), FootageOf(words), FootageOf) > 0) // it comes later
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
    if (place.second - place.first < std::min(length / 2, TickTime(0.5))) return {}; // it would flash
    return {place.first + old - inSubtitle.mFirst, place.second + old + length - inSubtitle.mEnd};
}

// It can stick out a little.
static std::pair<TickTime, TickTime> FindPlaceOnPhoto(const ISequenceRef& inSequence, const Companion& inTitle,
                                                      const Change& inChange)
{
    const auto& [photo, start, end] = inTitle.mPhoto;
    if (photo->GetMediaType() == kMediaType_Audio) return FindPlaceOnWords(inSequence, inTitle, inChange);
    if (!IsThere(inSequence, photo)) return {};
    const TickTime old = inTitle.mStart, length = inTitle.mClip->GetDuration();
    if (old == start && old + length == end) return {photo->GetStart(), photo->GetEnd()};
    const TickTime first = photo->GetStart() + std::min(old - start, kTime_Zero);
    const TickTime last = photo->GetEnd() + std::max(old + length - end, kTime_Zero);
    TickTime now = inChange(old).value_or(inChange.start); // it points at what is told there
    if (IsDing(inTitle.mClip) || now < first || now >= last) now = old + photo->GetStart() - start;
    return {now, std::min(now + length, last)};
}

void LandCompanions(ITransaction& transaction, const ISequenceRef& inSequence, std::vector<Companion> inCompanions,
                    const Change& inChange)
{
    std::ranges::stable_sort(inCompanions, std::greater(), [&](const Companion& each) { // the next title is there
        const bool isOnPhoto = each.mPhoto.clip && each.mPhoto.clip != each.mClip;      // or on a voice, or a ding
        return std::tuple(!isOnPhoto, inChange(each.mStart).value_or(inChange.start), each.mStart);
    });
    for (const Companion& companion : inCompanions) {
        const ITrackItemRef &clip = companion.mClip, &photo = companion.mPhoto.clip;
        const ITrackItemSelectionRef all = SelectShot(inSequence, clip);
        const auto [now, behind] = photo && photo != clip ? FindPlaceOnPhoto(inSequence, companion, inChange)
                                                          : FindPlaceOnPictures(inSequence, companion, inChange);
        if (behind <= now) {
            transaction.AddAction(ISequenceEditorRef(inSequence)->CreateRemoveItemsAction(all, /*ripple*/ false));
            continue;
        }
        const TickTime frame(1, inSequence->GetVideoFrameRate());
        const TickTime shorter = photo == clip ? clip->GetDuration() - (behind - now) : kTime_Zero;
        TickTime gone; // what is left of a photo shows what it showed there
        while (gone < shorter && inChange(companion.mStart + gone) != now) gone += frame;
        TrimTitle(transaction, inSequence, clip, gone, kTime_Zero);
        LandClip(transaction, inSequence, clip, all, now, behind);
        transaction.AddAction(GroupWithShot{inSequence, clip}); // its old shot can be gone
    }
    for (const Companion& companion : inCompanions) AddFades(transaction, inSequence, companion.mFades);
}

} // namespace Recipes
