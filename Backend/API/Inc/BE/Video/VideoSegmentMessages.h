#pragma once
#include "BE/Core/ChangeMessages.h"
#include "BE/Video/IVideoSegments.h"

namespace BE {

struct SegmentsChangedMessage : RangeChangeMessage<SegmentsChangedMessage, IVideoSegmentsRef> {
    using Base::Base;
};

// Whether the range plays in real time has to be found out again.
struct RefreshRTStatusMessage : RangeChangeMessage<RefreshRTStatusMessage, IVideoSegmentsRef> {
    using Base::Base;
};

// The host reported how the range is drawn now, or previews of it came or went.
struct PreviewStatusChangedMessage : RangeChangeMessage<PreviewStatusChangedMessage, IVideoSegmentsRef> {
    using Time = kelmediatypes::TickTime;
    PreviewStatusChangedMessage(IVideoSegmentsRef inSegments, Time inStart, Time inEnd, bool inIsReported)
        : Base(std::move(inSegments), inStart, inEnd), isReported(inIsReported)
    {}
    bool isReported;
};

} // namespace BE
