/*
 * Makes the video classes known to the class factory by their IDs and adds the poolers for the
 * video messages. Objects and poolers can be had only after the matching function has run.
 */
#include "Video/VideoRegistration.h"

#include "BE/Video/VideoSegmentMessages.h"
#include "Core/MessagePoolers.h"
#include "ORX/ClassFactory.h"
#include "Video/PreviewMediaSerializer.h"
#include "Video/VideoPreviewCache.h"
#include "Video/VideoPreviewCompileSettings.h"

void BE::RegisterVideoClasses()
{
    using namespace ORX::ClassFactory;
    RegisterORXClass(kPreviewMediaSerializerClassID, "kPreviewMediaSerializerClassID", "PreviewMediaSerializer",
                     CreateObject<PreviewMediaSerializer>);
    // Unlike its neighbours this one creates no object through CreateObject but hands out what Get
    // returns.
    RegisterORXClass(kVideoPreviewCacheClassID, "kVideoPreviewCacheClassID", "VideoPreviewCache",
                     [](ORX::ORXUnknownRef& outObject) { outObject = VideoPreviewCache::Get(); });
    // The ID has to stay the one named in VideoPreviewCompileSettings::kClass.
    RegisterORXClass(kVideoPreviewCompileSettingsClassID, "kVideoPreviewCompileSettingsClassID",
                     "VideoPreviewCompileSettings", CreateObject<VideoPreviewCompileSettings>);
}

void BE::RegisterVideoPoolers()
{
    AddPooler<RangeMessagePooler<SegmentsChangedMessage>>();
    AddPooler<SimpleMessagePooler<RefreshRTStatusMessage>>();
    AddPooler<SimpleMessagePooler<PreviewStatusChangedMessage>>();
}
