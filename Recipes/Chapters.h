#pragma once
#include "BE/Editing.h"
#include "BE/Marker/IMarker.h"
#include "Change.h"

namespace Recipes {

bool IsChapter(const BE::IMarkerRef& inNote);
kelmediatypes::TickTime FindChapter(const BE::ISequenceRef& inSequence,
                                    const kelmediatypes::TickTime& inTime); // that begins there, or next
void MoveNote(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const BE::IMarkerRef& inNote,
              const kelmediatypes::TickTime& inWish); // or the next picture that has none
void MoveNotes(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const Change& inChange);

} // namespace Recipes
