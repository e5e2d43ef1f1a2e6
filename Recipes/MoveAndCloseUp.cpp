#include "MoveAndCloseUp.h"

#include <algorithm>
#include <ranges>

#include "Clips.h"
#include "Companions.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "PartShots.h"
#include "RippleWithAll.h"
#include "SelectPart.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

// The part waits aside while the film closes up, and opens where it comes in again.
struct ChangePlaces {
    ISequenceRef mSequence;
    TickTime mStart, mEnd, mPlace; // the place after the film has closed up

    void Commit(ITransaction& transaction) const
    {
        const ITrackItemSelectionRef part = SelectPart(mSequence, mStart, mEnd);
        const TickTime length = mEnd - mStart;
        MoveInTime(transaction, mSequence, part, kAway);
        transaction.AddAction(
            ISequenceEditorRef(mSequence)->CreateExtractTrackAction(kMediaType_Video, 0, mStart, mEnd));
        transaction.AddAction(MakeRoom(mSequence, mPlace, mPlace + length));
        MoveInTime(transaction, mSequence, part, mPlace - mStart - kAway);
    }
};

// Silent pictures can change places while somebody speaks on.
ITrackItemGroup::Items FindSpeechUnderPhotos(const ISequenceRef& inSequence, const TickTime& inStart,
                                             const TickTime& inEnd)
{
    ITrackItemGroup::Items speech = ClipsOf(inSequence, inStart, inEnd);
    for (const ITrackItemRef& clip : speech)
        if (clip == PictureAt(inSequence, clip->GetStart()) &&
            (!IsSilent(inSequence, clip) || Speaks(inSequence, clip)))
            return {}; // it can speak beside its picture alone
    std::erase_if(speech, [&](const ITrackItemRef& clip) {
        return clip->GetMediaType() != kMediaType_Audio || IClipTrackItemRef(clip)->IsMuted() ||
               !IsOfShot(inSequence, clip);
    });
    return speech;
}

// It goes along with all of its pictures, and stays if these change places. Where others come between, it goes with the
// first one, unless twice as many are elsewhere.
TickTime FindWayOfVoice(const Companion& inVoice, const Change& inChange, const TickTime& inFrame)
{
    const TickTime start = std::max(inVoice.mStart, inVoice.mFirst);
    const TickTime end = std::min(inVoice.mStart + inVoice.mClip->GetDuration(), inVoice.mEnd);
    const TickTime first = inVoice.mFirst > inVoice.mStart ? inVoice.mFirst : inVoice.mShot.start;
    const bool goesAlong = start >= inChange.movedFrom && end <= inChange.movedTo;
    if (!goesAlong && inChange.start >= first && inChange.end <= inVoice.mEnd) return kTime_Zero;
    std::pair<int, TickTime> best(-1, kTime_Zero);
    for (const TickTime& picture : {start, inChange.end, inChange.start, inChange.end - inFrame}) {
        const TickTime way = *inChange(picture) - picture;
        int count = 0, all = 0;
        for (TickTime old = start; old < end; old += inFrame, ++all)
            if (const TickTime now = *inChange(old) - way; now >= start && now < end) ++count;
        if (count > best.first * 2 || (count * 5 >= all * 4 && count > best.first)) best = {count, way};
    }
    const TickTime last = inVoice.mStart + inVoice.mClip->GetDuration();
    TickTime behind; // the pictures that were under it
    for (TickTime old = inVoice.mStart; old < last; old += inFrame) behind = std::max(behind, *inChange(old) + inFrame);
    return std::min(best.second, std::max(behind - last, kTime_Zero));
}

// A song goes along with two thirds of the pictures under it, and plays on until the last of them.
std::pair<TickTime, TickTime> FindPlaceOfSong(const ISequenceRef& inSequence, const Companion& inSong,
                                              const Change& inChange)
{
    const TickTime frame(1, inSequence->GetVideoFrameRate()), start = inSong.mStart;
    std::vector<TickTime> places, moved;
    int weight = 0;
    TickTime old = inSong.mFirst;
    while (old > start) old -= frame; // it can begin before its pictures
    for (; old < inSong.mEnd - frame / 2; old += frame) {
        const bool isMoved = old >= inChange.movedFrom && old < inChange.movedTo;
        if (old >= inSong.mFirst) (isMoved ? moved : places).push_back(*inChange(old));
        weight += isMoved ? 1 : -2;
    }
    if (weight >= 0) std::swap(places, moved);
    if (places.empty()) return {};
    std::ranges::sort(places); // they can have changed places among each other
    std::pair<TickTime, TickTime> part(places.front(), places.back() + frame);
    TickTime head = PictureAt(inSequence, part.first)->GetStart(); // the moved ones lie beside the same shots
    for (const TickTime& place : moved | std::views::reverse)
        if (place < head && place + frame * 2 > head) part.first = head = place;
    TickTime tail = PictureAt(inSequence, part.second - frame)->GetEnd();
    for (const TickTime& place : moved)
        if (place + frame / 2 > tail && place < tail + frame) part.second = tail = place + frame;
    return part;
}

} // namespace

// | A | B | C |  ->  | B | C | A |
void MoveAndCloseUp::Commit(ITransaction& transaction) const
{
    TickTime from = mStart, to = FindEndOfPart(mSequence, mEnd), place = mPlace; // marks lie between two pictures
    const ITrackItemGroup::Items shots = ShotsOf(mSequence);
    const TickTime last = shots.empty() ? mSequence->GetEnd() : shots.back()->GetEnd();
    for (TickTime* time : {&from, &to, &place}) // not behind the film
        (*time = std::min(*time, last)).AlignToFrame(mSequence->GetVideoFrameRate());
    Expect(from < to, "a picture of the film between the marks");
    if (place >= from && place <= to) return; // it is there
    const TickTime start = std::min(from, place), end = std::max(to, place), cut = place < from ? from : to;
    const ITrackItemGroup::Items speech = FindSpeechUnderPhotos(mSequence, start, end);
    for (const ITrackItemRef& sound : speech) MoveInTime(transaction, mSequence, SelectOne(sound), kAway);
    Words words;
    for (const TickTime& time : {start, cut, end})
        if (speech.empty())
            PartShots(transaction, mSequence, time, &words, mAlong);
        else
            CutTracks(transaction, mSequence, {TrackOf(mSequence, PictureAt(mSequence, start))}, time);
    for (const auto& [first, last] : {std::pair(start, cut), {cut, end}}) ExpectWholeWords(mSequence, first, last);
    const auto find = [=](const TickTime& time) { return time < cut ? time + end - cut : time + start - cut; };
    const ChangePlaces edit{mSequence, from, to, place < from ? place : place - (to - from)};
    const Change places{start, end, kTime_Zero, find, from, to};
    Change change = places;
    change.findSound = [=, film = mSequence](const Companion& sound) {
        if (!sound.mIsVoice) return FindPlaceOfSong(film, sound, places);
        const TickTime now = sound.mStart + FindWayOfVoice(sound, places, TickTime(1, film->GetVideoFrameRate()));
        return std::pair(now, now + sound.mClip->GetDuration());
    };
    transaction.AddAction(RippleWithAll{mSequence, CreateAction(edit), end, /*black is wanted*/ false, change});
    RunOn(transaction, mSequence, words);
    for (const ITrackItemRef& sound : speech) MoveInTime(transaction, mSequence, SelectOne(sound), -kAway);
}

} // namespace Recipes
