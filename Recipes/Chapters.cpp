/*
 * Keeps the notes of a film on their pictures after an edit, and removes those whose pictures are
 * gone. MoveNotes wants a film that is already edited but whose notes still have their old times:
 * Change turns old times into new ones, and PictureAt then looks there. It walks from the last
 * note to the first to know where each chapter ends, so the list has to be in order of time. A
 * note that moves is parked kAway later, and comes back in a second pass.
 */
#include "Chapters.h"

#include <algorithm>
#include <ranges>
#include <tuple>

#include "BE/Marker/ILumoCueMarker.h"
#include "BE/Marker/IMarkers.h"
#include "Clips.h"
#include "MoveInTime.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

Change Change::WithShorterPart() const
{
    Change change = *this;
    const TickTime cut = GetCut();
    // The cut divides the range into two parts, and the shorter becomes the moved one. With a
    // start of 0, a cut at 3 and an end of 10 that is 0 to 3. If both are equally long, it is the
    // second.
    if (IsMove())
        std::tie(change.movedFrom, change.movedTo) =
            cut - start < end - cut ? std::pair(start, cut) : std::pair(cut, end);
    return change;
}

TickTime LimitOfFilm(const ISequenceRef& inSequence)
{
    const TickTime end = ITrackRef(inSequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(0))->GetEnd();
    // For sound alone this is so late that no note on it counts as behind the film.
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
    // Stays so if no chapter follows.
    TickTime next = kTime_Max;
    for (const IMarkerRef& note : notes)
        if (note->GetTime() >= inTime && IsChapter(note)) next = std::min(next, note->GetTime());
    return next;
}

void MoveNote(ITransaction& transaction, const ISequenceRef& inSequence, const IMarkerRef& inNote,
              const TickTime& inWish)
{
    const IMarkersRef markers = IMarkerOwnerRef(inSequence)->GetMarkers();
    // The place where the note lies now counts as taken, too, so ask only for another time.
    TickTime time = inWish; // no two may ever begin at the same one
    while (markers->GetMarkerAtTime(time)) time += TickTime(1, inSequence->GetVideoFrameRate());
    transaction.AddAction(markers->CreateMoveMarkerAction(inNote, time));
}

// A note goes with its picture, and a chapter begins with the first of its pictures. What the user drags out of it
// counts only if it is the beginning, and most of it. But a chapter goes along with its card.
void MoveNotes(ITransaction& transaction, const ISequenceRef& inSequence, const Change& inChange)
{
    const TickTime frame(1, inSequence->GetVideoFrameRate()), end = LimitOfFilm(inSequence);
    std::vector<IMarkerRef> notes;
    IMarkerOwnerRef(inSequence)->GetMarkers()->GetMarkers(notes);
    const Change ofShorterPart = inChange.WithShorterPart();
    TickTime next = kAway; // chapter
    for (const IMarkerRef& note : notes | std::views::reverse) {
        const TickTime time = note->GetTime();
        const bool isDragged = time >= inChange.movedFrom && time < inChange.movedTo;
        const Change& change = isDragged ? ofShorterPart : inChange; // past a shorter shot it only changes places
        const TickTime from = change.movedFrom, to = change.movedTo, place = change.GetPlace();
        const std::optional<TickTime> there = inChange(time);
        const ITrackItemRef first = there ? PictureAt(inSequence, *there) : nullptr;
        const bool isChapter = IsChapter(note), isCard = IClipTrackItemRef(first) && !Hides(first);
        // A chapter reaches to the next one, any other note over one frame. The film limits both,
        // and where it got shorter, its old end does: a new end of 90 and a shift of -10 give 100.
        const TickTime behind = isChapter ? std::exchange(next, time) : time + frame,
                       last = std::min(behind, end - std::min(inChange.shift, kTime_Zero));
        const bool isWithin = std::min(from, place) + frame > time && std::max(to, place) < last + frame;
        // Of a chapter from 10 to 20, a part from 10 to 16 takes the note along, as 12 > 10. One
        // from 10 to 14 does not.
        const bool goesAlong = from <= time && (std::min(to, last) - time) * 2 > last - time;
        std::optional<TickTime> now = isCard || time >= end ? inChange(time) : std::nullopt;
        // The end itself is looked at, too: when the beginning is deleted, that is the first
        // picture left.
        const TickTime until = time < inChange.start ? time : std::max(time, inChange.end); // the rest moves alike
        for (TickTime picture = time; picture < last && picture <= until && !isCard; picture += frame)
            if (const auto there = inChange(picture);
                there && (isWithin || (picture >= from && picture < to) == goesAlong))
                now = std::min(now.value_or(*there), *there);
        // If 10 to 16 is deleted from a chapter that lasts from 10 to 20, the 4 that remain are
        // less than the 6 that went, and the chapter goes, too.
        const bool losesMost = inChange.shift < kTime_Zero && !inChange.find && time >= inChange.start &&
                               std::min(behind, end - inChange.shift) - inChange.end < inChange.end - time;
        if (!now || losesMost || (isChapter && *now >= end)) // its last picture was that of the film
            transaction.AddAction(IMarkerOwnerRef(inSequence)->GetMarkers()->CreateRemoveMarkerAction(note));
        else if (isChapter && PictureAt(inSequence, *now)->GetStart() == time)
            continue; // its shot has got a longer head
        else if (*now != time)
            MoveNote(transaction, inSequence, note, *now + kAway);
    }
    // Only now have all left their old places, so none is pushed aside by a note that was still to
    // move.
    for (const IMarkerRef& note : notes | std::views::reverse)
        if (note->GetTime() >= kAway) MoveNote(transaction, inSequence, note, note->GetTime() - kAway);
}

} // namespace Recipes
