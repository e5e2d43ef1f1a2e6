/*
 * Turns what a node appends about itself into a hash value, for a given time, rate and speed or
 * for none in particular. AppendHash adds that finished value to the data of another hash.
 */
#include "BE/Video/VideoSegmentNode.h"

namespace BE {

using kelmediatypes::FrameRate;
using kelmediatypes::TickTime;

VideoSegmentNode::~VideoSegmentNode() = default;

void VideoSegmentNode::Hash(ORX::HashValue& outValue, const TickTime& inTime, const FrameRate& inRate,
                            double inSpeed) const
{
    // Only spares the buffer from growing; longer data is hashed in full.
    constexpr std::size_t kEnoughForMostNodes = 1000;
    ORX::HashData data;
    data.reserve(kEnoughForMostNodes);
    AppendHashData(data, inTime, inRate, inSpeed);
    // Cleared first so that nothing the caller left in it enters the hash.
    outValue = {};
    ORX::MixHash::MixInData(outValue, data.data(), data.size());
}

void VideoSegmentNode::Hash(ORX::HashValue& outValue) const
{
    Hash(outValue, kelmediatypes::kTime_Invalid, FrameRate(), 1.0);
}

void VideoSegmentNode::AppendHash(ORX::HashData& ioData, const TickTime& inTime, const FrameRate& inRate,
                                  double inSpeed) const
{
    ORX::HashValue value;
    Hash(value, inTime, inRate, inSpeed);
    ioData.Append(&value, sizeof value);
}

} // namespace BE
