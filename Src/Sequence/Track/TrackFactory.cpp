#include "BE/Sequence/TrackFactory.h"

#include "Sequence/VideoClipTrack.h"

namespace BE {

IClipTrackRef TrackFactory::CreateVideoClipTrack(const kelmediatypes::FrameRate& inFrameRate)
{
    KEL_REQUIRE(inFrameRate != kelmediatypes::kFrameRate_Zero);
    return ORX::NewInstance<VideoClipTrack>();
}

} // namespace BE
