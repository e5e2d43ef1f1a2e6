#include "FileCache/FileCacheRegistration.h"

#include "FileCache/AudioSourceItem.h"
#include "FileCache/PreviewCache.h"
#include "ORX/ClassFactory.h"

void BE::RegisterFileCacheClasses()
{
    using namespace ORX::ClassFactory;
    RegisterORXClass(kAudioSourceItemClassID, "kAudioSourceItemClassID", "AudioSourceItem",
                     CreateObject<AudioSourceItem>);
    RegisterORXClass(kPreviewCacheClassID, "kPreviewCacheClassID", "PreviewCache",
                     [](ORX::ORXUnknownRef& outObject) { outObject = PreviewCache::Get(); });
}
