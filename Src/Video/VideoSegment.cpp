/*
 * Constructs segments of the timeline and checks that their times lie within plus and minus
 * kTime_Max.
 */
#include "BE/Video/VideoSegment.h"

namespace BE {

VideoSegment::VideoSegment() = default;

VideoSegment::VideoSegment(const kelmediatypes::TickTime& inStart) : mStart(inStart)
{
    KEL_REQUIRE(inStart >= -kelmediatypes::kTime_Max);
    KEL_REQUIRE(inStart <= kelmediatypes::kTime_Max);
}

// Since the end must lie after the start and may not exceed kTime_Max, a start of exactly
// kTime_Max is refused here, though the constructor above accepts it.
VideoSegment::VideoSegment(const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inEnd,
                           const VideoSegmentNodePtr& inTree)
    : mStart(inStart), mEnd(inEnd), mTree(inTree)
{
    KEL_REQUIRE(mStart >= -kelmediatypes::kTime_Max);
    KEL_REQUIRE(mEnd > mStart);
    KEL_REQUIRE(mEnd <= kelmediatypes::kTime_Max);
    KEL_REQUIRE(inTree != NULL);
}

} // namespace BE
