#include "MoveAndCloseUp.h"

#include <algorithm>
#include <ranges>
#include <tuple>

#include "Belonging.h"
#include "Clips.h"
#include "CutWithWords.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "Music.h"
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
        MoveInTime(transaction, mSequence, part, kAway);
        transaction.AddAction(
            ISequenceEditorRef(mSequence)->CreateExtractTrackAction(kMediaType_Video, 0, mStart, mEnd));
        transaction.AddAction(MakeRoom(mSequence, mPlace, mPlace + mEnd - mStart));
        MoveInTime(transaction, mSequence, part, mPlace - mStart - kAway);
    }
};

// Silent pictures can change places while somebody speaks on, but not into the next chapter or song.
ITrackItemGroup::Items FindSpeechUnderPhotos(const ISequenceRef& inSequence, const TickTime& inStart,
                                             const TickTime& inEnd)
{
    if (CountNext(inSequence, inStart + TickTime(0.1), inEnd) > 0) return {};
    ITrackItemGroup::Items speech = ClipsOf(inSequence, inStart, inEnd);
    for (const ITrackItemRef& clip : speech)
        if (clip == PictureAt(inSequence, clip->GetStart()) &&
            (!IsSilent(inSequence, clip) || Speaks(inSequence, clip)))
            return {}; // it can speak beside its picture alone
    std::erase_if(speech,
                  [&](const ITrackItemRef& clip) { return !IsHeard(inSequence, clip) || !IsOfShot(inSequence, clip); });
    return speech;
}

// Photos with one name can change places under it.
bool IsNameOfAll(const ISequenceRef& inSequence, const ITrackItemRef& inClip, const TickTime& inStart,
                 const TickTime& inEnd)
{
    return !Hides(inClip) && FindPhoto(inSequence, inClip) == inClip &&
           PictureAt(inSequence, inClip->GetStart())->GetStart() <= inStart &&
           PictureAt(inSequence, inClip->GetEnd() - TickTime::TicksToTime(1))->GetEnd() >= inEnd;
}

// A score keeps to its pictures. But a label over both parts that change places stays.
void CutLabels(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inStart,
               const TickTime& inTime, const TickTime& inEnd)
{
    const TickTime least(0.7); // less would flash
    for (const ITrackItemRef& label : ClipsOf(inSequence, inTime, inTime))
        if (label->GetMediaType() == kMediaType_Video && !BelongsToShot(inSequence, label) &&
            !FindChapterOf(inSequence, label) && MovesWithFilm(TrackOf(inSequence, label)) &&
            GetShared(label, inStart, inEnd) < inEnd - inStart && label->GetStart() + least < inTime &&
            label->GetEnd() - least > inTime)
            CutTracks(transaction, inSequence, {TrackOf(inSequence, label)}, inTime);
}

} // namespace

// | A | B | C |  ->  | B | C | A |
void MoveAndCloseUp::Commit(ITransaction& transaction) const
{
    TickTime from = mStart, to = FindEndOfPart(mSequence, mEnd), place = mPlace; // marks lie between two pictures
    const TickTime last = std::min(LimitOfFilm(mSequence), mSequence->GetEnd());
    for (TickTime* time : {&from, &to, &place}) // not behind the film
        (*time = std::min(*time, last)).AlignToFrame(mSequence->GetVideoFrameRate());
    Expect(from < to, "a picture of the film between the marks");
    if (place >= from && place <= to) return; // it is there
    const auto speaks = [&](const ITrackItemRef& shot) { return !IsSilent(mSequence, shot); };
    const auto speaksAt = [&](const TickTime& time) { return speaks(PictureAt(mSequence, time)); };
    for (const auto& [time, next, before] :
         {std::tuple(&from, &to, &place), {&to, &place, &from}, {&place, &from, &to}}) {
        const TickTime old = *time, film = LimitOfFilm(mSequence);
        *time = CutWithWords(
            transaction, mSequence, old,
            {.before = speaksAt(*before - TickTime::TicksToTime(1)),
             .behind = speaksAt(*next) || CountNext(mSequence, std::min(old, *next), *next + TickTime(0.01)) > 0});
        for (TickTime* other : {next, before})
            if (*other > old) *other += LimitOfFilm(mSequence) - film;
    }
    const TickTime start = std::min(from, place), end = std::max(to, place), cut = place < from ? from : to;
    const ITrackItemGroup::Items speech = FindSpeechUnderPhotos(mSequence, start, end);
    ITrackItemGroup::Items steady = ClipsOf(mSequence, start, end);
    std::erase_if(steady, [&](const ITrackItemRef& clip) {
        const ITrackItemRef words = IsSubtitle(mSequence, clip) ? FindPhoto(mSequence, clip) : clip;
        return std::ranges::count(speech, words) == 0 && !IsNameOfAll(mSequence, clip, start, end);
    });
    for (const ITrackItemRef& clip : steady) MoveInTime(transaction, mSequence, SelectOne(clip), kAway);
    if (speech.empty() && std::ranges::none_of(ShotsOf(SelectPart(mSequence, from, to)), speaks))
        ExpectNoPause(mSequence, place);
    Words words;
    for (const TickTime& time : {start, cut, end}) {
        if (speech.empty())
            PartShots(transaction, mSequence, time, &words, mAlong);
        else
            CutTracks(transaction, mSequence, {TrackOf(mSequence, PictureAt(mSequence, start))}, time);
        CutLabels(transaction, mSequence, start, time, end);
    }
    for (const auto& [first, last] : {std::pair(start, cut), {cut, end}}) ExpectWholeWords(mSequence, first, last);
    ITrackItemGroup::Items along = ClipsOf(mSequence, start - TickTime(10.0), end + TickTime(10.0));
    std::erase_if(along, [&](const ITrackItemRef& clip) {
        return std::ranges::count(mAlong, TrackOf(mSequence, clip)) == 0 || BelongsToShot(mSequence, clip);
    });
    std::vector<Fade> fades;
    for (const ITrackItemRef& clip : along) std::ranges::copy(FindFades(mSequence, clip), std::back_inserter(fades));
    for (const ITrackItemRef& clip : along) MoveInTime(transaction, mSequence, SelectOne(clip), kAway);

    const auto find = [=](const TickTime& time) { return time < cut ? time + end - cut : time + start - cut; };
    const Change change{start, end, kTime_Zero, find, from, to};
    const Change moved = change.WithShorterPart();
    std::tie(from, to, place) = std::tuple(moved.movedFrom, moved.movedTo, moved.GetPlace());
    const ChangePlaces edit{mSequence, from, to, place < from ? place : place - (to - from)};
    transaction.AddAction(
        RippleWithAll{mSequence, CreateAction(edit), end, /*black is wanted*/ false, change,
                      /*songs are parted*/ std::ranges::any_of(ShotsOf(SelectPart(mSequence, from, to)), speaks)});
    RunOn(transaction, mSequence, words);
    for (const ITrackItemRef& clip : steady) MoveInTime(transaction, mSequence, SelectOne(clip), -kAway);
    for (const ITrackItemRef& clip : along) {
        const TickTime old = clip->GetStart() + clip->GetDuration() / 2 - kAway;
        MoveInTime(transaction, mSequence, SelectOne(clip), (speech.empty() ? *change(old) : old) - old - kAway);
    }
    AddFades(transaction, mSequence, fades);
}

} // namespace Recipes
