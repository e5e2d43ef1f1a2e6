#include "Video/VideoRegistration.h"

#include "BE/Video/VideoSegmentMessages.h"
#include "Core/MessagePoolers.h"

void BE::RegisterVideoPoolers()
{
    AddPooler<RangeMessagePooler<SegmentsChangedMessage>>();
    AddPooler<SimpleMessagePooler<RefreshRTStatusMessage>>();
    AddPooler<SimpleMessagePooler<PreviewStatusChangedMessage>>();
}
