/*
 * Registers the two stream classes and the two property sets with the class factory, each with its
 * ID, names and a function that creates an object.
 */
#include "Stream/StreamRegistration.h"

#include "ORX/ClassFactory.h"
#include "Stream/AudioMediaStream.h"
#include "Stream/OverriddenProperties.h"
#include "Stream/VideoMediaStream.h"

void BE::RegisterStreamClasses()
{
    using namespace ORX::ClassFactory;
    RegisterORXClass(kAudioMediaStreamClassID, "kAudioMediaStreamClassID", "AudioMediaStream",
                     CreateObject<AudioMediaStream>);
    RegisterORXClass(kVideoMediaStreamClassID, "kVideoMediaStreamClassID", "VideoMediaStream",
                     CreateObject<VideoMediaStream>);
    // The ID and class name must stay the same as in the kClass of the class, here and for the
    // video set.
    RegisterORXClass(kOverriddenAudioPropertiesClassID, "kOverriddenAudioPropertiesClassID",
                     "OverriddenAudioProperties", CreateObject<OverriddenAudioProperties>);
    RegisterORXClass(kOverriddenVideoPropertiesClassID, "kOverriddenVideoPropertiesClassID",
                     "OverriddenVideoProperties", CreateObject<OverriddenVideoProperties>);
}
