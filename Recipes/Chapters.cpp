#include "Chapters.h"

#include <algorithm>
#include <ranges>

#include "BE/Marker/ILumoCueMarker.h"
#include "BE/Marker/IMarkers.h"
#include "Clips.h"
#include "MoveInTime.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

TickTime LimitOfFilm(const ISequenceRef& inSequence)
{
    const TickTime end = ITrackRef(inSequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(0))->GetEnd();
    return end > kTime_Zero ? end : kAway;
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

// A photo alone before a moving shot, such as a map.
static bool IsAlone(const ITrackItemRef& inPicture, const ITrackItemRef& inNext)
{
    return IClipTrackItemRef(inPicture) && IsStill(FootageOf(inPicture)) && IClipTrackItemRef(inNext) &&
           !IsStill(FootageOf(inNext));
}

void MoveNote(ITransaction& transaction, const ISequenceRef& inSequence, const IMarkerRef& inNote,
              const TickTime& inWish)
{
    const IMarkersRef markers = IMarkerOwnerRef(inSequence)->GetMarkers();
    TickTime time = inWish; // no two may ever begin at the same one
    while (markers->GetMarkerAtTime(time)) time += TickTime(1, inSequence->GetVideoFrameRate());
    transaction.AddAction(markers->CreateMoveMarkerAction(inNote, time));
}

void RemoveChapters(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inStart,
                    const TickTime& inEnd)
{
    const IMarkersRef markers = IMarkerOwnerRef(inSequence)->GetMarkers();
    TickTime time = FindChapter(inSequence, inStart);
    while (time < inEnd) {
        const TickTime next = FindChapter(inSequence, time + TickTime(1, inSequence->GetVideoFrameRate()));
        const TickTime rest = std::min(next, LimitOfFilm(inSequence)) - inEnd;
        if (rest < inEnd - time)
            transaction.AddAction(markers->CreateRemoveMarkerAction(markers->GetMarkerAtTime(time)));
        time = next;
    }
}

// A note goes with its picture. A chapter that loses its first one begins with the next, if it has any left. If a part
// of it goes into another chapter, or changes places within it, it stays; but a card takes it along.
void MoveNotes(ITransaction& transaction, const ISequenceRef& inSequence, const Change& inChange)
{
    const TickTime frame(1, inSequence->GetVideoFrameRate());
    const TickTime end = LimitOfFilm(inSequence);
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
        if (from == to || to > next) return find(time, next);
        const TickTime behind = std::min(next, end);
        const bool isLittle = (to - from) * 5 <= (behind - time) * 2;
        const bool isRest = from == time && to < behind && (isLittle || !isBetween || place == next);
        if (!isRest && from <= time) return find(time, next);
        const ITrackItemRef first = PictureAt(inSequence, inChange(time).value_or(time));
        ITrackItemRef follows; // where it is now; or where it was, if it has moved alone
        if (!isRest)
            follows = PictureAt(inSequence, first->GetEnd());
        else if (first->GetDuration() + frame >= to - from)
            follows = PictureAt(inSequence, inChange(to).value_or(to));
        if (!Hides(first) || (time > kTime_Zero && IsAlone(first, follows))) return find(time, next); // a card
        const std::optional<TickTime> now = find(isRest ? to : time, next);
        return now && *inChange(from) + (to - from) == *now ? inChange(from) : now;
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

} // namespace Recipes
