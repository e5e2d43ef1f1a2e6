#include "MoveAndCloseUp.h"

#include <algorithm>
#include <functional>

#include "BE/DVD/IDVDLayoutTree.h"
#include "BE/Marker/IDVDMarkers.h"
#include "BE/Marker/IMarkers.h"
#include "Clips.h"
#include "Companions.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "PartShots.h"
#include "RippleWithAll.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

// With its notes.
void MovePart(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd,
              const TickTime& inOffset)
{
    const ITrackItemSelectionRef part = SelectPart(inSequence, inStart, inEnd);
    if (ITrackItemGroupRef(part)->GetItemCount() > 0) // or it is a gap
        transaction.AddAction(
            ISequenceEditorRef(inSequence)
                ->CreateMoveItemsAction(part, inOffset, 0, 0, /*insert*/ false, false, false, false, kMediaType_Video));
    const auto moveMarkers = [&]<class Markers>(Markers& markers, auto createMove) {
        std::vector<typename Markers::MarkerRef> all;
        markers.GetMarkers(all);
        for (const auto& marker : all)
            if (marker->GetTime() >= inStart && marker->GetTime() < inEnd)
                transaction.AddAction((markers.*createMove)(marker, marker->GetTime() + inOffset));
    };
    moveMarkers(*IMarkerOwnerRef(inSequence)->GetMarkers(), &IMarkers::CreateMoveMarkerAction);
    moveMarkers(*IDVDMarkerOwnerRef(inSequence)->GetDVDMarkers(), &IDVDMarkers::CreateMoveDVDMarkerAction);
}

// The buttons of a disc lead to them. They have to stand in the order of their times.
void MoveChapterPoints(ITransaction& transaction, const ISequenceRef& inSequence,
                       const std::function<TickTime(const TickTime&)>& inFind)
{
    const IDVDLayoutTreeRef disc = inSequence->GetDVDLayoutTree();
    const IDVDChapterPointsRef points = disc ? disc->GetChapterPoints() : nullptr;
    if (!points) return;
    std::vector<IDVDChapterPointRef> before;
    constexpr ORX::UInt32 kAll = DVDMarkerTypes::kDVDMarkerType_Any;
    for (ORX::UInt32 i = 0; i < points->GetChapterPointCount(kAll); ++i)
        before.push_back(points->GetChapterPoint(i, kAll));
    for (const IDVDChapterPointRef& point : before)
        transaction.AddAction(
            SetAction<&IDVDChapterPoint::GetTime, &IDVDChapterPoint::SetTime>{point, inFind(point->GetTime())});
    std::vector<IDVDChapterPointRef> after = before;
    std::ranges::stable_sort(after, {}, &IDVDChapterPoint::GetTime);
    const auto arrange = [points](const std::vector<IDVDChapterPointRef>& order) {
        for (const IDVDChapterPointRef& point : order) points->RemoveChapterPoint(point);
        for (const IDVDChapterPointRef& point : order) points->AddChapterPoint(point);
    };
    transaction.AddUndoable([=] { arrange(after); }, [=] { arrange(before); });
}

} // namespace

// The part changes places with what lies between it and the new place. Nothing else moves.
void MoveAndCloseUp::Commit(ITransaction& transaction) const
{
    TickTime from = mStart, to = mEnd, place = mPlace; // marks and a mouse lie between two pictures
    for (TickTime* time : {&from, &to, &place}) time->AlignToFrame(mSequence->GetVideoFrameRate());
    const ITrackItemRef target = PictureAt(mSequence, place);
    if (target->GetEnd() == kTrackTime_Max) place = target->GetStart(); // not behind the film
    Expect(from < to, "a picture of the film between the marks");
    Expect(place < from || place > to, "another place");
    const TickTime start = std::min(from, place), end = std::max(to, place), cut = place < from ? from : to;
    ExpectUnlockedShots(mSequence, start);
    for (const TickTime& time : {start, cut, end}) CutAlong(transaction, mSequence, mAlong, time);
    const std::vector<Companion> companions = LiftCompanions(transaction, mSequence);
    for (const TickTime& time : {start, cut, end}) PartShots(transaction, mSequence, time);

    const TickTime length = GetLengthOfClips(mSequence);
    constexpr TickTime kAway(1'001'000.0); // in nobody's way, and whole pictures at each frame rate
    MovePart(transaction, mSequence, start, cut, kAway);
    MovePart(transaction, mSequence, cut, end, start - cut);
    MovePart(transaction, mSequence, start + kAway, cut + kAway, end - cut - kAway);
    ExpectAllOfClips(mSequence, length);
    const auto find = [&](const TickTime& time) {
        if (time < start || time >= end) return time;
        return time < cut ? time + end - cut : time + start - cut;
    };
    MoveChapterPoints(transaction, mSequence, find);
    LandCompanions(transaction, mSequence, companions, find);
}
