#include "Keyframes.h"

#include "Effects.h"
#include "Expect.h"
#include "SourceTime.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

class FittedTimes final : public MF::ITimeTransform {
    ORX_OBJECT(FittedTimes, MF::ITimeTransform)
public:
    FittedTimes(const MF::ITimeTransformRef& inToSource, const TickTime& inOldLength, const TickTime& inLength,
                const Ends& inEnds)
        : mToSource(inToSource), mArrival(inEnds.arrival), mDeparture(inOldLength - inEnds.departure),
          mGrowth(inLength - inOldLength)
    {
        Expect(mArrival <= mDeparture && mArrival <= mDeparture + mGrowth, "time to fly in and out");
    }

    TickTime MapTime(const TickTime& inTime, bool) override
    {
        TickTime growth;
        if (inTime >= mDeparture)
            growth = mGrowth;
        else if (inTime > mArrival)
            growth = mGrowth * ((inTime - mArrival) / (mDeparture - mArrival));
        return mToSource->MapTime(inTime + growth, false);
    }

    // Nobody asks these of a time line to which keyframes go.
    TickTime UnmapTime(const TickTime&, bool) override { return kTime_Invalid; }
    TickTime GetLowerBound(const TickTime&) override { return kTime_Min; }
    TickTime GetUpperBound(const TickTime&) override { return kTime_Max; }
    double GetSpeedAtTime(const TickTime&) override { return 1; }

private:
    const MF::ITimeTransformRef mToSource;
    const TickTime mArrival, mDeparture, mGrowth;
};

void MoveKeyframes(ITransaction& transaction, const ITrackItemRef& inClip, const MF::ITimeTransformRef& inFrom,
                   const MF::ITimeTransformRef& inTo)
{
    for (const IComponentRef& effect : EffectsOf(inClip))
        transaction.AddAction(effect->TransformKeyframes(inFrom, inTo));
}

} // namespace

void KeepPace::Commit(ITransaction& transaction) const
{
    const MF::ITimeTransformRef before = CopyTimes(mClip);
    transaction.AddAction(mEdit);
    MoveKeyframes(transaction, mClip, before, CopyTimes(mClip));
}

void KeepEnds::Commit(ITransaction& transaction) const
{
    std::vector<std::pair<TickTime, MF::ITimeTransformRef>> before;
    for (const ITrackItemRef& clip : mClips) before.emplace_back(clip->GetDuration(), CopyTimes(clip));
    transaction.AddAction(mEdit);
    for (std::size_t i = 0; i < mClips.size(); ++i) {
        const auto& [length, times] = before[i];
        MoveKeyframes(transaction, mClips[i], times, FitEnds(mClips[i], length, mEnds));
    }
}

MF::ITimeTransformRef FitEnds(const ITrackItemRef& inClip, const TickTime& inOldLength, const Ends& inEnds)
{
    return ORX::NewInstance<FittedTimes>(CopyTimes(inClip), inOldLength, inClip->GetDuration(), inEnds);
}
