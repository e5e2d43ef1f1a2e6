#include "Sequence/Action/RippleActions.h"

#include "Sequence/Action/Brackets.h"
#include "Sequence/Action/CutActions.h"
#include "Sequence/Action/NotificationActions.h"
#include "Sequence/FrameGrid.h"
#include "Sequence/Query/RippleRoom.h"

namespace BE {

using kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;

namespace {

void RippleAndAnnounce(ITransaction& transaction, const SequenceRef& inSequence, const TickTime& inPosition,
                       const TickTime& inAlignedOffset)
{
    const bool isBackward = inAlignedOffset < kTime_Zero;
    const RippleStarts starts = CollectRippleItems(*inSequence, inPosition, isBackward);
    Ripple(transaction, *inSequence, starts, inPosition, inAlignedOffset);
    const TickTime changedFrom = std::clamp(inPosition + inAlignedOffset, kTime_Zero, inPosition);
    transaction.AddAction(SequenceChangedAction{inSequence, changedFrom, kelmediatypes::kTime_Max, true, true});
}

// A time within the part that closes ends up at its start.
void Follow(RippleDeletePositionTracker& ioTracker, const TickTime& inStart, const TickTime& inOffset)
{
    TickTime& position = ioTracker.adjustedPosition;
    if (position > inStart) position = std::max(position + inOffset, inStart);
}

} // namespace

TickTime AlignRippleOffset(const SequenceRef& inSequence, const TickTime& inOffset)
{
    const auto align = inOffset > kTime_Zero ? AlignTimeToMediaFrameOutward : AlignTimeToMediaFrame;
    return align(inSequence, inOffset, GetEditGrid(*inSequence));
}

void Ripple(ITransaction& transaction, const Sequence& inSequence, const RippleStarts& inStarts,
            const TickTime& inPosition, const TickTime& inOffset)
{
    for (const auto& [mediaType, trackGroup] : inSequence.GetTrackGroups())
        transaction.AddAction(trackGroup->CreateRippleAction(inStarts, inPosition, inOffset));
}

void SequenceRippleAction::Commit(ITransaction& transaction) const
{
    KEL_REQUIRE_AS(mPosition >= kTime_Zero, "inPosition >= kelmediatypes::kTime_Zero");
    const TickTime offset = AlignRippleOffset(mSequence, mOffset);
    if (offset == kTime_Zero) return;
    Sorted(transaction, mSequence, [&] { RippleAndAnnounce(transaction, mSequence, mPosition, offset); });
}

void SequenceInsertAction::Commit(ITransaction& transaction) const
{
    if (mEnd == mStart) return;
    transaction.AddAction(SequenceRazorAction{mSequence, mStart, mTrackTargets});
    // From a start between two frames the second pieces might stay behind, and be overwritten.
    const SequenceRippleAction ripple{mSequence, GetCutPosition(mSequence, mStart), mEnd - mStart};
    WithSyncLock(transaction, mSequence, GetUnlockedTracks(*mSequence, mTrackTargets),
                 [&] { transaction.AddAction(ripple); });
}

void SequenceRippleDeleteAction::Commit(ITransaction& transaction) const
{
    if (mTracker) mTracker->adjustedPosition = mTracker->initialPosition;
    std::vector<CoverageRange> stretches;
    mGroup->GetCoverage(stretches);

    // From the last to the first, so that those still to come stay where they are.
    const auto closeAll = [&] {
        for (auto stretch = stretches.rbegin(); stretch != stretches.rend(); ++stretch) {
            const TickTime room = ComputeRippleDeleteOffset(*mSequence, stretch->start, stretch->end);
            const TickTime offset = AlignRippleOffset(mSequence, room);
            if (offset == kTime_Zero) continue;
            if (mTracker) Follow(*mTracker, stretch->start, offset);
            RippleAndAnnounce(transaction, mSequence, stretch->start, offset);
        }
    };
    WithSyncLock(transaction, mSequence, GetTracksOf(*mSequence, *mGroup),
                 [&] { Sorted(transaction, mSequence, closeAll); });
}

} // namespace BE
