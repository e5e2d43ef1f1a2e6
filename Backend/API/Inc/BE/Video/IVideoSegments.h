#pragma once
#include <vector>

#include "ORX/Unknown.h"
#include "ORX/Values.h"
#include "kelmediatypes/TickTime.h"
#include "kelmediatypes/VideoFormat.h"

namespace BE {

// How the host draws a range of a time line. The codes are the host's.
struct RenderStatusRange {
    kelmediatypes::TickTime start, end;
    ORX::UInt32 status = 0;
    bool isPreviewBacked = false; // only in answers
    bool operator==(const RenderStatusRange&) const = default;
};

// Whatever can be seen: it tells the renderer of the host what has to be drawn anew.
struct IVideoSegments : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoSegments, "dd0d9eea-2665-4332-af1b-8c9e56ece56d")
    virtual ORX::ParamRect GetFrameRect() const = 0;
    virtual kelmediatypes::PixelAspectRatio GetPixelAspectRatio() const = 0;
    virtual kelmediatypes::FieldType GetFieldType() const = 0;

    // What a renderer reports. Only the video track group of a sequence keeps a status.
    virtual void NotifyRenderStarted() {}
    virtual void NotifyRenderFinished() {}
    virtual void UpdateRenderStatus(const std::vector<RenderStatusRange>& /*inRanges*/) {}
    virtual void RefreshRTStatus(const kelmediatypes::TickTime& /*inStart*/, const kelmediatypes::TickTime& /*inEnd*/)
    {}
};
using IVideoSegmentsRef = ORX::InterfaceRef<IVideoSegments>;

} // namespace BE
