#include "Marker/MarkerBase.h"

#include "kelcore/Contract.h"

using kelmediatypes::TickTime;

namespace BE {

void MarkerBase::Place(const TickTime& inTime, const MarkerClock& inClock)
{
    KEL_REQUIRE(inTime >= kelmediatypes::kTime_Zero);
    mTime = inTime;
    mClock = inClock;
}

void MarkerBase::SetTime(const TickTime& inTime)
{
    KEL_REQUIRE(inTime >= kelmediatypes::kTime_Zero);
    SetNativeTime(mClock.ToNativeTime(inTime));
}

void MarkerBase::SetNativeTime(const TickTime& inTime) { Change(mTime, inTime); }

void MarkerBase::CopyFrom(const MarkerBase& inSource)
{
    CopyPersistentProperties(inSource);
    mName = inSource.mName;
    mTime = inSource.mTime;
    mClock = inSource.mClock;
}

} // namespace BE
