#include "Video/VideoRegistration.h"

#include "BE/Video/VideoSegmentMessages.h"
#include "Core/MessagePoolers.h"
#include "ORX/ClassFactory.h"
#include "Video/VideoPreviewCompileSettings.h"

void BE::RegisterVideoClasses()
{
    using namespace ORX::ClassFactory;
    RegisterORXClass(kVideoPreviewCompileSettingsClassID, "kVideoPreviewCompileSettingsClassID",
                     "VideoPreviewCompileSettings", CreateObject<VideoPreviewCompileSettings>);
}

void BE::RegisterVideoPoolers()
{
    AddPooler<RangeMessagePooler<SegmentsChangedMessage>>();
    AddPooler<SimpleMessagePooler<RefreshRTStatusMessage>>();
    AddPooler<SimpleMessagePooler<PreviewStatusChangedMessage>>();
}
