#include "BE/Clip/MultiTimeTransform.h"

#include <algorithm>

namespace BE {

using kelmediatypes::TickTime;

void MultiTimeTransform::AddTimeTransform(MF::ITimeTransformRef inTransform)
{
    mChain.push_back(std::move(inTransform));
}

TickTime MultiTimeTransform::MapTime(const Time& inTime, bool inFirstOnly)
{
    Time time = inTime;
    for (const MF::ITimeTransformRef& transform : mChain) {
        time = transform->MapTime(time, false);
        if (inFirstOnly) break;
    }
    return time;
}

TickTime MultiTimeTransform::UnmapTime(const Time& inTime, bool inFirstOnly)
{
    Time time = inTime;
    for (std::size_t i = inFirstOnly && !mChain.empty() ? 1 : mChain.size(); i-- > 0;)
        time = mChain[i]->UnmapTime(time, false);
    return time;
}

double MultiTimeTransform::GetSpeedAtTime(const Time& inTime)
{
    Time time = inTime;
    double speed = 1.0;
    for (const MF::ITimeTransformRef& transform : mChain) {
        speed *= transform->GetSpeedAtTime(time);
        time = transform->MapTime(time, false);
    }
    return speed;
}

TickTime MultiTimeTransform::GetLowerBound(const Time& inTime)
{
    Time bound = kelmediatypes::kTime_Zero;
    for (const MF::ITimeTransformRef& transform : mChain) bound = std::max(bound, transform->GetLowerBound(inTime));
    return bound;
}

TickTime MultiTimeTransform::GetUpperBound(const Time& inTime)
{
    Time bound = kelmediatypes::kTime_Max;
    for (const MF::ITimeTransformRef& transform : mChain) bound = std::min(bound, transform->GetUpperBound(inTime));
    return bound;
}

TickTime MultiTimeTransform::GetOrigin() { return FindData()->GetOrigin(); }
double MultiTimeTransform::GetRate() { return FindData()->GetRate(); }
TickTime MultiTimeTransform::GetLowerLimit() { return FindData()->GetLowerLimit(); }
TickTime MultiTimeTransform::GetUpperLimit() { return FindData()->GetUpperLimit(); }

MF::ITimeTransformDataRef MultiTimeTransform::FindData() const
{
    using namespace kelmediatypes;
    for (const MF::ITimeTransformRef& transform : mChain)
        if (const MF::ITimeTransformDataRef data{transform}) return data;
    return MF::ITimeTransformDataRef(MF::CreateTimeTransform(kTime_Zero, 1.0, kTime_Min, kTime_Max));
}

} // namespace BE
