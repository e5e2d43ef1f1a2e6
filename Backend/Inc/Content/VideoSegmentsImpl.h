#pragma once
#include "BE/Video/IVideoSegments.h"
#include "Core/TimeSpan.h"

namespace BE {

// Collects the changes of something that can be seen in one range, until its description is needed. All of it happens
// under the backend lock.
class VideoSegmentsImpl : public IVideoSegments, public ORX::IWeakReferenceCapable {
    ORX_PART(VideoSegmentsImpl, IVideoSegments, ORX::IWeakReferenceCapable, VideoSegmentsImpl)
    ORX_INTERFACE_ID(VideoSegmentsImpl, "6b0c7a0e-51d3-4f0b-8f6e-2d94c3a7e518")

    virtual ORX::ORXUnknownRef GetSelfReference() = 0;

    virtual void InvalidateRange(const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inEnd);
    void InvalidateAll() { InvalidateRange(kelmediatypes::kTime_Min, kelmediatypes::kTime_Max); }

    // Rebuilds and reports what has been invalidated, if anything. The flag is for RebuildSegments.
    virtual void Flush(bool inFlag);

protected:
    // For a class that keeps segments of its own.
    virtual void RebuildSegments(const kelmediatypes::TickTime& /*inStart*/, const kelmediatypes::TickTime& /*inEnd*/,
                                 bool /*inFlag*/)
    {}
    virtual void SegmentsChanged(const kelmediatypes::TickTime& /*inStart*/, const kelmediatypes::TickTime& /*inEnd*/)
    {}

private:
    TimeSpan mDirty;
};
using VideoSegmentsImplRef = ORX::InterfaceRef<VideoSegmentsImpl>;

} // namespace BE
