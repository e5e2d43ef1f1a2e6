#include "MF/TimeTransform.h"

#include <algorithm>

namespace MF {

namespace {

using kelmediatypes::TickTime;

class LinearTimeTransform final : public ITimeTransform, public ITimeTransformData {
    ORX_OBJECT(LinearTimeTransform, ITimeTransform, ITimeTransformData)
public:
    LinearTimeTransform(const TickTime& inOrigin, double inRate, const TickTime& inLowerLimit,
                        const TickTime& inUpperLimit)
        : mOrigin(inOrigin), mRate(inRate), mLowerLimit(inLowerLimit), mUpperLimit(inUpperLimit)
    {}

    TickTime MapTime(const TickTime& inTime, bool) override
    {
        return std::max(mLowerLimit, std::min(mOrigin + inTime * mRate, mUpperLimit));
    }
    TickTime GetLowerBound(const TickTime&) override { return mLowerLimit; }
    TickTime GetUpperBound(const TickTime&) override { return mUpperLimit; }
    TickTime UnmapTime(const TickTime& inTime, bool) override { return (inTime - mOrigin) / mRate; }
    double GetSpeedAtTime(const TickTime&) override { return mRate; }

    TickTime GetOrigin() override { return mOrigin; }
    double GetRate() override { return mRate; }
    TickTime GetLowerLimit() override { return mLowerLimit; }
    TickTime GetUpperLimit() override { return mUpperLimit; }

private:
    const TickTime mOrigin;
    const double mRate;
    const TickTime mLowerLimit, mUpperLimit;
};

} // namespace

ITimeTransformRef CreateTimeTransform(const TickTime& inOrigin, double inRate, const TickTime& inLowerLimit,
                                      const TickTime& inUpperLimit)
{
    return ORX::NewInstance<LinearTimeTransform>(inOrigin, inRate, inLowerLimit, inUpperLimit);
}

bool IsLinear(const ITimeTransformRef& inTransform) { return dynamic_cast<LinearTimeTransform*>(inTransform.Get()); }

} // namespace MF
