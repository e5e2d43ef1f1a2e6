/*
 * Times the life of a marker list in a new document, at two sizes. Markers are added one action at
 * a time, each is looked up by its time, and one more action offsets them. The undo stack is
 * emptied before the round ends.
 */
#include "BE/Marker/MarkerFactory.h"
#include "Marker/Markers.h"
#include "Promise.h"
#include "Support/TestNode.h"

namespace BE {
namespace {

using kelmediatypes::TickTime;

void UseMarkers(benchmark::State& ioState, int inCount)
{
    for (auto _ : ioState) {
        const auto document = ORX::NewInstance<TestDocument>();
        const auto markers = ORX::NewInstance<Markers>();
        document->Add(markers);
        for (int i = 0; i < inCount; ++i) {
            const IMarkerRef marker = MarkerFactory::CreateMarker(u"m", TickTime(double(i)), {}, 1.0, {}, {});
            document->ExecuteAction(markers->CreateAddMarkerAction(marker));
        }
        for (int i = 0; i < inCount; ++i) benchmark::DoNotOptimize(markers->GetMarkerAtTime(TickTime(double(i))));
        document->ExecuteAction(markers->CreateOffsetMarkersWithNativeTimeAction(TickTime(1.0)));
        document->ClearUndoStack();
    }
}
// Ten times the markers at a linear cost give a ratio of 10, at a quadratic cost 100.
const Promise sMarkers{"add, find and offset 50,000 markers / 5,000", [](auto& state) { UseMarkers(state, 50000); },
                       [](auto& state) { UseMarkers(state, 5000); }, 15.0};

} // namespace
} // namespace BE
