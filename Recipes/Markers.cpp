#include "Markers.h"

#include "BE/Core/IExecutor.h"
#include "BE/Core/IProperties.h"
#include "BE/Core/Keys.h"
#include "BE/Core/SerializeableValue.h"
#include "BE/Marker/ILumoCueMarker.h"
#include "BE/Marker/MarkerFactory.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

constexpr Key kReviewer{"Room.Reviewer"};

} // namespace

void AddNote::Commit(ITransaction& transaction) const
{
    const IMarkersRef notes = IMarkerOwnerRef(mSequence)->GetMarkers();
    const IMarkerRef note =
        MarkerFactory::CreateMarker(u"Note", FindFreeTime(notes, mTime, mSequence->GetVideoFrameRate()), kTime_Zero,
                                    1.0, mSequence->GetEnd(), mText);
    IPropertiesRef(note)->SetValue(kReviewer, SerializeableValue(mReviewer), /*persistent*/ true);
    transaction.AddAction(notes->CreateAddMarkerAction(note));
}

void AddChapter::Commit(ITransaction& transaction) const
{
    const IMarkersRef markers = IMarkerOwnerRef(mSequence)->GetMarkers();
    const IMarkerRef chapter =
        MarkerFactory::CreateLumoCueMarker(FindFreeTime(markers, mTime, mSequence->GetVideoFrameRate()), mName);
    ExecuteActionWithoutUndoOrNotification(ILumoCueMarkerRef(chapter)->CreateSetCueMarkerDataAction(
        MarkerFactory::CreateLumoCueMarkerData(/*navigation*/ true, {})));
    transaction.AddAction(markers->CreateAddMarkerAction(chapter));
}

bool IsChapter(const IMarkerRef& inMarker)
{
    const ILumoCueMarkerDataRef cue = ILumoCueMarkerRef(inMarker)->GetCueMarkerData();
    return cue && cue->IsNavigationType();
}

TickTime FindFreeTime(const IMarkersRef& inMarkers, TickTime inTime, const FrameRate& inRate)
{
    while (inMarkers->GetMarkerAtTime(inTime)) inTime += TickTime(1, inRate);
    return inTime;
}
