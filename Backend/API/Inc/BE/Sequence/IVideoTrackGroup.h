#pragma once
#include <vector>

#include "BE/Video/IVideoSegments.h"
#include "ORX/Values.h"
#include "kelmediatypes/TickTime.h"
#include "kelmediatypes/VideoFormat.h"

namespace BE {

// What the tracks of pictures have besides ITrackGroup. The group also answers IVideoSegments and
// MF::IRenderableCutlistProvider.
struct IVideoTrackGroup : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoTrackGroup, "cceff26c-5014-467a-8bea-9fedd1f58153")
    using Time = kelmediatypes::TickTime;

    virtual ORX::ParamRect GetFrameRect() const = 0;
    virtual kelmediatypes::PixelAspectRatio GetPixelAspectRatio() const = 0;
    virtual kelmediatypes::FieldType GetFieldType() const = 0;
    virtual bool GetEnablePT() const = 0;

    // Answers the format of the group for one of its tracks.
    virtual IVideoSegmentsRef CreateTrackVideoSegments(ORX::UInt64 inTrackIndex) = 0;

    virtual void InvalidateAllSegments() = 0; // the next cut list is built anew
    virtual void RebuildAllSegments() = 0;    // nothing to do: the segments are the host's
};
using IVideoTrackGroupRef = ORX::InterfaceRef<IVideoTrackGroup>;

} // namespace BE
