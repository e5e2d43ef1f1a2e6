#pragma once
#include "BE/Export.h"
#include "ORX/Hash.h"
#include "ORX/Sharing.h"
#include "ORX/Values.h"
#include "kelmediatypes/TickTime.h"
#include "kelmediatypes/VideoFormat.h"

namespace BE {

class VideoSegmentNode;
using VideoSegmentNodePtr = ORX::ObjectPtr<VideoSegmentNode>;

// One step of drawing a frame; a host derives its own kinds. A node never changes, so any thread may read it.
class BE_EXPORT VideoSegmentNode {
public:
    virtual ~VideoSegmentNode();

    ORX::UInt32 GetNodeType() const { return mNodeType; }
    virtual bool Empty() const = 0;
    // Whether it covers the rectangle and lets nothing through.
    virtual bool Opaque(const ORX::ParamRect& inRect, const kelmediatypes::PixelAspectRatio& inRatio) const = 0;
    virtual VideoSegmentNodePtr Clone() const = 0;
    virtual bool IsCacheable() const { return true; }

    // Appends all that decides the picture, calling AppendHash for each child. kTime_Invalid stands for all times.
    virtual void AppendHashData(ORX::HashData& ioData, const kelmediatypes::TickTime& inTime,
                                const kelmediatypes::FrameRate& inRate, double inSpeed) const = 0;

    // The same for trees that draw the same: at one time, or at all.
    void Hash(ORX::HashValue& outValue, const kelmediatypes::TickTime& inTime, const kelmediatypes::FrameRate& inRate,
              double inSpeed) const;
    void Hash(ORX::HashValue& outValue) const;
    void AppendHash(ORX::HashData& ioData, const kelmediatypes::TickTime& inTime,
                    const kelmediatypes::FrameRate& inRate, double inSpeed) const;

protected:
    explicit VideoSegmentNode(ORX::UInt32 inNodeType) : mNodeType(inNodeType) {}
    VideoSegmentNode(const VideoSegmentNode&) = default;

private:
    const ORX::UInt32 mNodeType;
};

} // namespace BE
