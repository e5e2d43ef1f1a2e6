#pragma once
#include <functional>
#include <optional>

#include "BE/Editing.h"
#include "BE/Marker/IMarker.h"

namespace Recipes {

// Where the pictures of a film lie after an edit. Those before the start have not moved, and all from the end on have
// moved as far. Those between both are gone, unless the function tells their place.
struct Change {
    kelmediatypes::TickTime start, end, shift;
    std::function<std::optional<kelmediatypes::TickTime>(const kelmediatypes::TickTime&)> find = {};
    kelmediatypes::TickTime movedFrom = {}, movedTo = {}; // one of two parts that change places

    std::optional<kelmediatypes::TickTime> operator()(const kelmediatypes::TickTime& inTime) const
    {
        if (inTime < start) return inTime;
        if (inTime >= end) return inTime + shift;
        return find ? find(inTime) : std::nullopt;
    }
    bool IsMove() const { return movedFrom < movedTo; }
    bool IsOfSpeed() const { return find && !IsMove(); }
    kelmediatypes::TickTime GetCut() const { return movedFrom == start ? movedTo : movedFrom; } // between both parts
    kelmediatypes::TickTime GetPlace() const { return movedFrom == start ? end : start; }       // where this one goes

    // Music, titles and voices do not care which one the user has dragged. Chapters do.
    Change WithShorterPart() const;
};

kelmediatypes::TickTime LimitOfFilm(const BE::ISequenceRef& inSequence); // its last picture; none for sound alone
bool IsChapter(const BE::IMarkerRef& inNote);
kelmediatypes::TickTime FindChapter(const BE::ISequenceRef& inSequence,
                                    const kelmediatypes::TickTime& inTime); // that begins there, or next
void MoveNote(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const BE::IMarkerRef& inNote,
              const kelmediatypes::TickTime& inWish); // or the next picture that has none
void MoveNotes(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const Change& inChange);

} // namespace Recipes
