#include "Notes.h"

#include "BE/Core/IProperties.h"
#include "BE/Core/Keys.h"
#include "BE/Core/SerializeableValue.h"
#include "BE/Marker/MarkerFactory.h"
#include "Steps.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

namespace {

constexpr Key kReviewer{"Room.Reviewer"};

} // namespace

void AddNote(Document& ioDocument, const ISequenceRef& inSequence, const TickTime& inTime, const UTF16String& inText,
             const UTF16String& inReviewer)
{
    const IMarkersRef notes = IMarkerOwnerRef(inSequence)->GetMarkers();
    const IMarkerRef note = MarkerFactory::CreateMarker(
        u"Note", FindFreeTime(notes, inTime, inSequence->GetVideoFrameRate()), 0_s, 1.0, inSequence->GetEnd(), inText);
    IPropertiesRef(note)->SetValue(kReviewer, SerializeableValue(inReviewer), /*persistent*/ true);
    ioDocument.Do(notes->CreateAddMarkerAction(note));
}
