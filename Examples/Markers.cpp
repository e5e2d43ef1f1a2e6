#include "Markers.h"

#include "BE/Core/IExecutor.h"
#include "BE/Marker/ILumoCueMarker.h"
#include "BE/Marker/MarkerFactory.h"

using namespace BE;
using namespace kelmediatypes;

void AddNote::Commit(ITransaction& transaction) const
{
    const IMarkerRef note = MarkerFactory::CreateMarker(u"Note", mTime, kTime_Zero, 1.0, mSequence->GetEnd(), mText);
    transaction.AddAction(IMarkerOwnerRef(mSequence)->GetMarkers()->CreateAddMarkerAction(note));
}

void AddChapter::Commit(ITransaction& transaction) const
{
    const IMarkerRef chapter = MarkerFactory::CreateLumoCueMarker(mTime, mName);
    ExecuteActionWithoutUndoOrNotification(ILumoCueMarkerRef(chapter)->CreateSetCueMarkerDataAction(
        MarkerFactory::CreateLumoCueMarkerData(/*navigation*/ true, {})));
    transaction.AddAction(IMarkerOwnerRef(mSequence)->GetMarkers()->CreateAddMarkerAction(chapter));
}
