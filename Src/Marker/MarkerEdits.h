#pragma once
#include "Marker/MarkerBase.h"

// The edits of a collection of markers of either kind.
namespace BE {

template <class Collection>
struct AddMarkerAction {
    ORX::InterfaceRef<Collection> mMarkers;
    typename Collection::MarkerRef mMarker;

    void Do() const { mMarkers->InsertMarker(mMarker); }
    void Undo() const { mMarkers->EraseMarker(mMarker); }
};

template <class Collection>
struct RemoveMarkerAction {
    ORX::InterfaceRef<Collection> mMarkers;
    typename Collection::MarkerRef mMarker;

    void Commit(ITransaction& transaction) const
    {
        if (!mMarkers->Holds(mMarker)) return; // or undo would bring in what was never there
        transaction.AddUndoable([*this] { mMarkers->EraseMarker(mMarker); },
                                [*this] { mMarkers->InsertMarker(mMarker); });
    }
};

template <class Collection>
struct RemoveMarkersAction {
    ORX::InterfaceRef<Collection> mMarkers;

    void Commit(ITransaction& transaction) const
    {
        std::vector<typename Collection::MarkerRef> markers;
        mMarkers->GetMarkers(markers);
        for (const auto& marker : markers) transaction.AddAction(RemoveMarkerAction<Collection>{mMarkers, marker});
    }
};

// Undo goes by native time, of which the time on a fast clip keeps only some ticks.
struct SetMarkerTimeAction {
    MarkerBaseRef mMarker;
    kelmediatypes::TickTime mTime;

    void Commit(ITransaction& transaction) const
    {
        const kelmediatypes::TickTime oldTime = mMarker->GetNativeTime();
        transaction.AddUndoable([=, *this] { mMarker->SetTime(mTime); },
                                [=, *this] { mMarker->SetNativeTime(oldTime); });
    }
};

//   a   b   c   ->   b   c   a
// The collection is ordered by time, so the marker leaves it while its time changes.
template <class Collection>
struct MoveMarkerAction {
    ORX::InterfaceRef<Collection> mMarkers;
    typename Collection::MarkerRef mMarker;
    kelmediatypes::TickTime mTime;

    void Commit(ITransaction& transaction) const
    {
        KEL_REQUIRE(mMarkers->Holds(mMarker)); // else two collections would have it
        transaction.AddAction(RemoveMarkerAction<Collection>{mMarkers, mMarker});
        transaction.AddAction(SetMarkerTimeAction{MarkerBaseRef(mMarker), mTime});
        transaction.AddAction(AddMarkerAction<Collection>{mMarkers, mMarker});
    }
};

} // namespace BE
