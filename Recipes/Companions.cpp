/*
 * Takes titles, cutaways, photos and dings off the film before an edit and puts them back where
 * their pictures or words have gone. LiftCompanions measures each clip in place, keeps what lies
 * below it in a Companion, then moves them all away at once. The caller changes the film and hands
 * LandCompanions the Change, which maps an old time to a new one or to nothing. That finds a place
 * by carrier or by pictures, removes a clip with too little left, and trims, moves and groups the
 * others through LandClip and GroupAnew.
 */
#include "Companions.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <tuple>

#include "BE/Clip/IVideoClip.h"
#include "BE/Content/ISequenceContent.h"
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
    // The middle decides, and the ends count only when a gap lies there. The end itself is no
    // longer part of a clip, hence one tick less: a clip from 10 s to 14 s asks at 12 s, at 10 s
    // and just before 14 s.
    for (const TickTime& time : {start + (end - start) / 2, start, end - TickTime::TicksToTime(1)})
        if (const ITrackItemRef shot = PictureAt(inSequence, time); IClipTrackItemRef(shot)) return shot;
    return nullptr;
}

static View ViewOf(const ITrackItemRef& inPicture)
{
    // Two gaps compare equal, both with no footage and camera 0, so a caller that needs a picture
    // has to test the footage as well.
    if (!IClipTrackItemRef(inPicture)) return {};
    const ISequenceContentRef scene(ClipOf(inPicture)->GetContent());
    return {FootageOf(inPicture), scene ? scene->GetSelectedTrackIndex() : 0};
}

// Of a name: how long after its shot it begins, how long it is, and how soon one has to see him again.
constexpr TickTime kEarly(2.0), kName(6.0), kSoon(60.0);

void GroupAnew(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const ITrackItemSelectionRef clip = SelectShot(inSequence, inClip);
    LeaveGroup(transaction, inSequence, inClip); // or both groups would become one
    const ITrackItemRef shot = FindShotUnder(inSequence, inClip);
    if (!shot || shot == inClip) return;
    // A cut can have parted the shot, so each piece of its footage under the clip joins the group,
    // unless it is covered at its start.
    for (const ITrackItemRef& piece : ClipsOf(inSequence, inClip->GetStart(), inClip->GetEnd()))
        if (piece == PictureAt(inSequence, piece->GetStart()) && FootageOf(piece) == FootageOf(shot))
            clip->AddItems(ItemsOf(SelectShot(inSequence, piece)));
    transaction.AddAction(ISequenceEditorRef(inSequence)->CreateGroupAction(clip));
}

void GroupWithShot::Commit(ITransaction& transaction) const
{
    Expect(FindShotUnder(mSequence, mClip) || mSequence->GetGroup(mClip), "a picture under " + NameOf(mClip));
    GroupAnew(transaction, mSequence, mClip);
}

std::string TellTime(const TickTime& inTime)
{
    const int seconds = int(inTime.ToSeconds());
    // Adding 100 and dropping the first digit keeps the leading zero: 65 s gives 105, then 05, so
    // 1:05.
    return std::to_string(seconds / 60) + ':' + std::to_string(100 + seconds % 60).substr(1);
}

void ExpectRoom(const TickTime& inLength, const ITrackItemRef& inSound, const std::string& inReason,
                const TickTime& inStart, const Change& inParting)
{
    std::string wish = " (at " + TellTime(inStart) + ") ";
    const TickTime some(1.0), end = inStart + inSound->GetDuration();
    // A later match replaces an earlier one, so the start of the change is the preferred place for
    // a cut. Only times more than a second from both ends of the sound are offered.
    for (const TickTime& time : {inParting.end, inParting.movedTo, inParting.movedFrom, inParting.start})
        if (inParting.shift >= kTime_Zero && time > inStart + some && time < end - some)
            wish = " cut in its pause at " + TellTime(time) + ", or ";
    // Counted in tenths: 2.34 s becomes 23, then 2.3. The least is 1, since 0.04 s would otherwise
    // read as 0.0 s shorter.
    const int tenths = std::max(int(std::lround(inLength.ToSeconds() * 10)), 1);
    Expect(false, NameOf(inSound) + wish + std::to_string(tenths / 10) + '.' + std::to_string(tenths % 10) +
                      " s shorter, or more silent or muted pictures for it, since " + inReason);
}

// Which part of a photo or of words carries it. A breath can have been cut out of the words, and one can read a
// subtitle for a moment longer.
static Companion FindPartUnder(const ISequenceRef& inSequence, const ITrackItemRef& inTitle,
                               const ITrackItemRef& inCarrier)
{
    Companion title{inTitle, inTitle->GetStart(), FindFades(inSequence, inTitle), inCarrier};
    const IClipTrackRef track(TrackOf(inSequence, inCarrier));
    // Gives the source time at one edge of the title and, in outWay, how far that edge sticks out
    // of the carrier: negative before it, positive behind. A title from 9 s to 15 s on a photo
    // from 10 s to 14 s gets -1 and 1, which FindPlaceOnPart adds back.
    const auto find = [&](const TickTime& time, const TickTime& within, TickTime& outWay) {
        const ITrackItemRef other = track->GetItemAt(kTrackItemType_Clip, within);
        // The words can lie in several pieces. The one under this edge counts if it has the same
        // source; otherwise the carrier stands in, and the clamp keeps the time within it.
        const ITrackItemRef& piece = HaveOneSource(other, inCarrier) ? other : inCarrier;
        const TickTime edge = std::clamp(time, piece->GetStart(), piece->GetEnd());
        outWay = time - edge;
        return GetSourceTime(IClipTrackItemRef(piece), edge);
    };
    const TickTime start = inTitle->GetStart(), end = inTitle->GetEnd();
    // With both ends alike, mTail only marks this: FindPlaceOnPart then gives the title the whole
    // new length of the carrier.
    if (Hides(inCarrier) && start == inCarrier->GetStart() && end == inCarrier->GetEnd()) title.mTail = inCarrier;
    title.mFrom = find(start, start, title.mBefore);
    title.mTo = find(end, end - TickTime::TicksToTime(1), title.mBehind);
    return title;
}

// What lies below a title, a photo or a ding, and which cuts this meets.
static Companion FindPicturesUnder(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const TickTime start = inClip->GetStart(), end = inClip->GetEnd(), frame(1, inSequence->GetVideoFrameRate());
    const ITrackItemRef shot = FindShotUnder(inSequence, inClip);
    Companion companion{inClip, start, FindFades(inSequence, inClip)};
    companion.mShot = ViewOf(shot);
    // One view for each frame from the start on. FindParts steps through them at the same pace to
    // know the old time of each.
    for (TickTime time = start; time < end; time += frame)
        companion.mPictures.push_back(ViewOf(PictureAt(inSequence, time)));
    if (Hides(inClip)) return companion;
    // A frame inward, so that a title which misses a cut by one frame still counts as beginning or
    // ending with that picture.
    const ITrackItemRef first = PictureAt(inSequence, start + frame), last = PictureAt(inSequence, end - frame);
    if (IClipTrackItemRef(first) && first->GetStart() + frame >= start) companion.mHead = first;
    if (IClipTrackItemRef(last) && last->GetEnd() - frame <= end) companion.mTail = last;
    const bool rings = std::ranges::any_of(ClipsOf(inSequence, start - frame, start + frame),
                                           [&](const auto& clip) { return IsDing(clip); });
    const bool isName = !rings && end - start <= kName && Speaks(inSequence, shot); // with a ding it tells of a moment
    // Also true of a ding early in its shot, whatever its length. It lets FindPlaceOnPictures look
    // for later shots of the same view.
    companion.mIsName = start - shot->GetStart() <= kEarly && (isName || IsDing(inClip));
    if (!companion.mIsName) return companion;
    // Another title on this track over a different shot of the same view, within a minute on
    // either side, can name somebody else. Then isHe accepts just the shots in the clip's own
    // group.
    companion.mHasOther = std::ranges::any_of(ClipsOf(inSequence, start - kSoon, end + kSoon), [&](const auto& title) {
        const ITrackItemRef other = FindShotUnder(inSequence, title);
        return other != shot && ViewOf(other) == companion.mShot &&
               TrackOf(inSequence, title) == TrackOf(inSequence, inClip);
    });
    return companion;
}

std::vector<Companion> LiftCompanions(ITransaction& transaction, const ISequenceRef& inSequence,
                                      const ITrackItemGroup::Items& inClips, const TickTime& inAway)
{
    std::vector<Companion> companions;
    const ITrackItemSelectionRef clips = TrackItemSelectionFactory::CreateSelection();
    ITrackItemGroup::Items items = inClips;
    // The loop below skips the voice itself, but the subtitles over its words have to come along,
    // so they join the list first.
    for (const ITrackItemRef& voice : inClips) // its subtitles
        if (IsVoice(inSequence, voice))
            std::ranges::copy_if(ClipsOf(inSequence, voice->GetStart(), voice->GetEnd()), std::back_inserter(items),
                                 [&](const ITrackItemRef& each) { return IsSubtitle(inSequence, each); });
    for (const ITrackItemRef& item : items) {
        if (!MovesWithFilm(TrackOf(inSequence, item)) || !IsCompanion(inSequence, item) || IsVoice(inSequence, item))
            continue;
        const ITrackItemGroup::Items all = ItemsOf(SelectShot(inSequence, item));
        const auto picture = std::ranges::find(all, kMediaType_Video, &ITrackItem::GetMediaType);
        const ITrackItemRef clip = picture != all.end() ? *picture : item; // the sound of a cutaway comes with it
        if (ITrackItemGroupRef(clips)->FindItem(clip)) continue;           // two pieces of a shot have the same title
        const ITrackItemRef photo = FindPhoto(inSequence, clip);
        // A title on another clip, be it a photo or words, is tied to times in the footage of
        // that. The rest, a photo itself included, is tied to the pictures below.
        if (photo && photo != clip) {
            companions.push_back(FindPartUnder(inSequence, clip, photo));
        } else {
            if (!FindShotUnder(inSequence, clip)) continue;
            companions.push_back(FindPicturesUnder(inSequence, clip));
            companions.back().mPhoto = photo;
        }
        clips->AddItems(all);
    }
    // One move at the end, since each clip is measured against others that still have to lie in
    // their old places.
    MoveInTime(transaction, inSequence, clips, inAway);
    return companions;
}

std::vector<Companion> LiftSubtitles(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inStart,
                                     const TickTime& inEnd)
{
    ITrackItemGroup::Items subtitles = ClipsOf(inSequence, inStart, inEnd);
    std::erase_if(subtitles, [&](const ITrackItemRef& each) { return !IsSubtitle(inSequence, each); });
    return LiftCompanions(transaction, inSequence, subtitles, kWithinDay);
}

// Both values are differences of time: a positive head cuts off the beginning, a negative tail the
// end.
static void TrimTitle(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inTitle,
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
    const bool isSound = inClip->GetMediaType() == kMediaType_Audio;
    const TickTime first = std::max(inStart, kTime_Zero);
    TickTime start = first, end = isSound ? first + inClip->GetDuration() : inEnd; // a ding can ring out
    if (!isSound || IsDing(inClip)) {
        // What began earlier pushes the start back, and what begins later cuts the end. A 6 s
        // title wanted from 20 s to 24 s, with another clip up to 21 s, starts at 21 s: TrimTitle
        // gets 1 and 24 - 20 - 6 = -2, which leaves 3 s.
        for (const ITrackItemRef& other : ClipsOf(inSequence, first, end))
            if (TrackOf(inSequence, other) == TrackOf(inSequence, inClip))
                other->GetStart() < first ? start = std::max(start, other->GetEnd())
                                          : end = std::min(end, other->GetStart());
        Expect(start < end,
               "another track for " + NameOf(inClip) + ", since another clip lies there at " + TellTime(first));
        TrimTitle(transaction, inSequence, inClip, start - inStart, end - inStart - inClip->GetDuration());
    }
    const TickTime offset = start - inClip->GetStart(); // a cutaway can be heard before it is seen
    // A voice was not trimmed above, so whatever is in its way makes the edit throw here. The
    // sound of a cutaway is tested too, at its own start plus the offset.
    for (const ITrackItemRef& clip : ItemsOf(inAll))
        if (const ITrackItemRef other = FindInWay(inSequence, clip, clip->GetStart() + offset))
            Expect(false, "another track for " + NameOf(clip) + ", since " + NameOf(other) + " is heard there at " +
                              TellTime(other->GetStart()));
    MoveInTime(transaction, inSequence, inAll, offset);
}

// Pictures below a clip that still lie together.
struct Part {
    // Times after the change, with end just past the last picture. A place added only because the
    // speaker is seen there has all three equal and a count of 0.
    TickTime start, end, last; // of its own shot
    int count = 0;             // of those
};
static std::vector<Part> FindParts(const ISequenceRef& inSequence, const Companion& inCompanion, const Change& inChange)
{
    const TickTime frame(1, inSequence->GetVideoFrameRate());
    const std::vector<View>& pictures = inCompanion.mPictures;
    const auto viewAt = [&](const TickTime& time) { return ViewOf(PictureAt(inSequence, time)); };
    const auto isOwn = [&](const auto& picture) { return picture == inCompanion.mShot || inCompanion.mPhoto; };
    // A clip that hides the pictures may run on over a gap between them, if that is no longer than
    // the clip and begins with the view before or behind it.
    const auto goesOn = [&](const TickTime& end, const TickTime& now) { // or a shot below it is longer now
        const View next = viewAt(end);
        return now == end || (Hides(inCompanion.mClip) && now > end && now <= end + inCompanion.mClip->GetDuration() &&
                              (next == viewAt(end - frame) || next == viewAt(now)));
    };
    std::vector<Part> parts;
    TickTime old = inCompanion.mStart;
    for (const View& picture : pictures) {
        const std::optional<TickTime> now = inChange(old);
        old += frame;
        if (!now || !picture.footage || viewAt(*now) != picture) continue;
        if (parts.empty() || (!goesOn(parts.back().end, *now) && !inChange.IsOfSpeed()))
            parts.push_back({*now, *now, *now});
        // By now old is one frame further, so at half speed this reaches to where the next picture
        // begins, two frames on.
        parts.back().end = inChange.IsOfSpeed() ? inChange(old).value_or(*now + frame) : *now + frame;
        if (!isOwn(picture)) continue;
        parts.back().last = *now;
        ++parts.back().count;
    }
    TickTime left;
    for (const Part& part : parts) left += frame * part.count;
    const TickTime all = frame * std::ranges::count_if(pictures, isOwn);
    // Only pictures of its own shot count, and no more than 4 s of them are asked for: a title
    // that had 12 s goes with 1 s left or less, one that had 2 s with 0.5 s or less.
    if (left * 4 <= std::min(all, TickTime(4.0))) return {};
    std::erase_if(parts, [&](const Part& part) {
        return part.count == 0 || part.end <= part.start + frame; // it pointed at that
    });
    return parts;
}

// Each end keeps to its picture. One has to read a title: it lasts as long as before, if its speaker is seen as long.
static std::pair<TickTime, TickTime> FindPlaceOnPictures(const ISequenceRef& inSequence, const Companion& inCompanion,
                                                         const Change& inChange)
{
    const ITrackItemRef &clip = inCompanion.mClip, &head = inCompanion.mHead, &tail = inCompanion.mTail;
    const IClipTrackRef track(TrackOf(inSequence, clip));
    const TickTime frame(1, inSequence->GetVideoFrameRate()), length = clip->GetDuration();
    if (IsDing(clip) && head && IsThere(inSequence, head)) return {head->GetStart(), head->GetStart() + length};
    if (IsDing(clip) && tail && IsThere(inSequence, tail)) return {tail->GetEnd() - length, tail->GetEnd()};
    std::vector<Part> parts = FindParts(inSequence, inCompanion, inChange);
    // If the start is gone, the search for the speaker begins behind what was changed.
    const TickTime next = inChange(inCompanion.mStart).value_or(inChange.end + inChange.shift);
    const auto isHe = [&](const ITrackItemRef& picture) {
        return inCompanion.mIsName && ViewOf(picture) == inCompanion.mShot && !inChange.IsOfSpeed() &&
               (!inCompanion.mHasOther || std::ranges::count(ShotsOf(inSequence->GetGroup(clip)), picture) > 0);
    };
    // Adds places for a name: the open stretches of his shots in the next minute. With a cutaway
    // from 103 s to 106 s over a shot from 100 s to 110 s, these begin at 100 s and 106 s.
    for (const ITrackItemRef& shot : ClipsOf(inSequence, next, next + kSoon)) {
        if (!isHe(shot) || shot != PictureAt(inSequence, shot->GetStart())) continue;
        TickTime time = std::max(next, shot->GetStart());
        for (const ITrackItemRef& other : ClipsOf(inSequence, time, shot->GetEnd())) {
            if (!Hides(other) || !IsCompanion(inSequence, other)) continue; // or it is a close-up over his face
            if (time < other->GetStart()) parts.push_back({time, time, time});
            time = other->GetEnd();
        }
        if (time < shot->GetEnd()) parts.push_back({time, time, time});
    }
    for (Part& part : parts) // a name waits for the heading of a chapter
        if (const ITrackItemRef other = track->GetItemAt(kTrackItemType_Clip, part.start);
            IClipTrackItemRef(other) && !Hides(clip) && other->GetEnd() < PictureAt(inSequence, part.last)->GetEnd())
            part.start = other->GetEnd();
    std::ranges::stable_sort(parts, {}, &Part::start);
    if (parts.empty()) return {};
    const auto findEnd = [&](const Part& part) {
        const TickTime wish = part.start + length;
        ITrackItemRef shot = PictureAt(inSequence, part.last), after;
        const IClipTrackItemRef seen(shot); // arrows point at a freeze
        const bool isHeld = part.start < part.last && GetSourceTime(seen, part.start) == GetSourceTime(seen, part.last);
        if (inChange.IsOfSpeed() && Hides(clip) && !IsStill(FootageOf(clip))) return std::min(part.end, wish);
        if (Hides(clip) || isHeld) return part.end;
        const IVideoClipRef held(tail && PictureAt(inSequence, part.start) == tail ? ClipOf(tail) : nullptr);
        if (held && held->GetFrameHold()) return tail->GetEnd();
        if (IsDing(clip)) return wish;
        while (isHe(after = ItemBeside(inSequence, shot, kSequenceTrimType_Tail))) shot = after;
        // A title keeps its length as long as he is seen without a break, so it may outlast the
        // pictures it had.
        TickTime last = std::min(wish, shot->GetEnd());
        for (const ITrackItemRef& other : ClipsOf(inSequence, part.end, last)) // it would lie on another face
            if (other->GetStart() >= part.end && Hides(other) && IsCompanion(inSequence, other))
                last = std::min(last, other->GetStart());
        return std::max(part.end, last);
    };
    // More than half the title's length earns nothing extra, and a place without its old pictures
    // counts 2 s at most. For a 6 s name, 3.5 s and 6 s on old pictures both count 3, so the
    // earlier wins, and both beat a new place.
    const Part part = *std::ranges::max_element(parts, {}, [&](const Part& each) { // rather the first one
        return std::min({findEnd(each) - each.start, length / 2, each.count > 0 ? length : TickTime(2.0)});
    });
    TickTime start = part.start, end = findEnd(part);
    if (head && PictureAt(inSequence, start) == head) {
        end -= start - head->GetStart();
        start = head->GetStart();
    }
    if (head && tail && PictureAt(inSequence, end - frame) == tail) end = tail->GetEnd();
    return {start, end};
}

// Where its part of a photo or of words is now, and not where these come once more. Some can be gone.
static std::pair<TickTime, TickTime> FindPlaceOnPart(const ISequenceRef& inSequence, const Companion& inTitle,
                                                     const Change& inChange)
{
    const ITrackItemRef& carrier = inTitle.mPhoto;
    const TickTime &first = inTitle.mFrom, &last = inTitle.mTo, old = inTitle.mStart,
                   length = inTitle.mClip->GetDuration(), beside(10.0);
    const auto now = [&](const TickTime& time) { return inChange(time).value_or(inChange.start); };
    const bool isThere = IsThere(inSequence, carrier);
    if (isThere && inTitle.mTail) return {carrier->GetStart(), carrier->GetEnd()};
    const TickTime told = now(old); // an arrow points at that
    if (isThere && Hides(carrier) && told >= carrier->GetStart() && told < carrier->GetEnd())
        return {told, std::min(told + length, carrier->GetEnd() + inTitle.mBehind)};
    const ITrackItemRef changed = PictureAt(inSequence, inChange.start);
    if (inChange.IsOfSpeed() && IClipTrackItemRef(changed) &&
        std::ranges::count(ItemsOf(SelectShot(inSequence, changed)), FootageOf(carrier), FootageOf) > 0)
        return {told, now(old + length)};
    // The middle of the words tells where to look. If it no longer falls inside the carrier, the
    // Change gives the middle of the title instead.
    const TickTime heard = isThere ? FindTime(carrier, first + (last - first) / 2) : kTime_Zero;
    const bool isWithin = isThere && heard > carrier->GetStart() && heard < carrier->GetEnd(); // or on another piece
    const TickTime middle = isWithin ? heard : now(old + length / 2);
    std::pair<TickTime, TickTime> place, part;
    TickTime best;
    for (const ITrackItemRef& piece : ClipsOf(inSequence, middle - beside, middle + beside)) {
        if (piece->GetMediaType() != carrier->GetMediaType() || FootageOf(piece) != FootageOf(carrier)) continue;
        if (GetSourceTime(IClipTrackItemRef(piece), piece->GetEnd()) <= first) continue; // it can stand still there
        const FrameRate rate = inSequence->GetVideoFrameRate();
        const TickTime start = FindTime(piece, first).AlignToFrame(rate),
                       end = FindTime(piece, last).AlignToFrame(rate);
        if (start >= end) continue;
        // Pieces that meet make one part, so words from which a breath was cut keep one title
        // across the cut.
        part = {start == part.second ? part.first : start, end};
        const TickTime way = part.first + (part.second - part.first) / 2 - middle;
        // Length counts for a part, and distance from the expected middle against it. 3 s at 1 s
        // away are worth 2; 4 s at 5 s away are worth -1 and lose even alone, as best starts at
        // zero.
        const TickTime worth = part.second - part.first - std::max(way, -way);
        if (worth > best) std::tie(place, best) = std::pair(part, worth);
    }
    if (best <= kTime_Zero) return {}; // it is gone
    return {place.first + inTitle.mBefore, place.second + inTitle.mBehind};
}

void LandCompanions(ITransaction& transaction, const ISequenceRef& inSequence, std::vector<Companion> inCompanions,
                    const Change& inChange)
{
    // std::greater puts true and late times first. So photos land before the titles on them, which
    // look for their carrier, and a later title is already there to limit the one before it.
    std::ranges::stable_sort(inCompanions, std::greater(), [&](const Companion& each) { // the next title is there
        const bool isOnPhoto = each.mPhoto && each.mPhoto != each.mClip;                // or on words
        return std::tuple(!isOnPhoto, !IsDing(each.mClip), inChange(each.mStart).value_or(inChange.start), each.mStart);
    });
    for (const Companion& companion : inCompanions) {
        const ITrackItemRef &clip = companion.mClip, &photo = companion.mPhoto;
        const ITrackItemSelectionRef all = SelectShot(inSequence, clip);
        const auto [now, behind] = photo && photo != clip ? FindPlaceOnPart(inSequence, companion, inChange)
                                                          : FindPlaceOnPictures(inSequence, companion, inChange);
        // An empty place has length 0 and is removed here, too. A 6 s title goes below 0.5 s, one
        // of 0.6 s below 0.3 s.
        if (behind - now < std::min(clip->GetDuration() / 2, TickTime(0.5))) { // it would flash
            transaction.AddAction(ISequenceEditorRef(inSequence)->CreateRemoveItemsAction(all, /*ripple*/ false));
            continue;
        }
        const TickTime frame(1, inSequence->GetVideoFrameRate());
        const TickTime shorter = photo == clip ? clip->GetDuration() - (behind - now) : kTime_Zero;
        // If the first 2 s of a 6 s photo were cut away, the loop steps on until the old time 2 s
        // in maps to the new start, and gone is 2. It ends at the whole loss at the latest.
        TickTime gone; // what is left of a photo shows what it showed there
        while (gone < shorter && inChange(companion.mStart + gone) != now) gone += frame;
        TrimTitle(transaction, inSequence, clip, gone, kTime_Zero);
        LandClip(transaction, inSequence, clip, all, now, behind);
        GroupAnew(transaction, inSequence, clip);
    }
    // Fades come last, when the clips that share one have landed with their final lengths.
    for (const Companion& companion : inCompanions) AddFades(transaction, inSequence, companion.mFades);
}

} // namespace Recipes
