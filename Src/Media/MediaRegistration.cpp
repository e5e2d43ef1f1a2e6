#include "Media/MediaRegistration.h"

#include "BE/Media/MediaMessages.h"
#include "Core/MessagePoolers.h"
#include "Media/Media.h"
#include "ORX/ClassFactory.h"

void BE::RegisterMediaClasses()
{
    using namespace ORX::ClassFactory;
    RegisterORXClass(kAudioStreamClassID, "kAudioStreamClassID", "AudioStream", CreateObject<AudioStream>);
    RegisterORXClass(kMediaClassID, "kMediaClassID", "Media", CreateObject<Media>);
    RegisterORXClass(kVideoStreamClassID, "kVideoStreamClassID", "VideoStream", CreateObject<VideoStream>);
}

void BE::RegisterMediaPoolers()
{
    AddPooler<SimpleMessagePooler<Deprecated::MediaChangedMessage>>();
    AddPooler<SimpleMessagePooler<Deprecated::MediaOfflineMessage>>();
    AddPooler<SimpleMessagePooler<Deprecated::MediaOnlineMessage>>();
    AddPooler<SimpleMessagePooler<Deprecated::MediaPropertiesChangedMessage>>();
    AddPooler<SimpleMessagePooler<Deprecated::MediaStreamChangedMessage>>();
}
