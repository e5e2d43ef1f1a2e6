#include "Content/ContentRegistration.h"

#include "BE/Content/ContentMessages.h"
#include "Content/AudioMediaContent.h"
#include "Content/AudioSequenceContent.h"
#include "Content/VideoMediaContent.h"
#include "Content/VideoSequenceContent.h"
#include "Core/MessagePoolers.h"
#include "ORX/ClassFactory.h"

void BE::RegisterContentClasses()
{
    using namespace ORX::ClassFactory;
    RegisterORXClass(kAudioMediaContentClassID, "kAudioMediaContentClassID", "AudioMediaContent",
                     CreateObject<AudioMediaContent>);
    RegisterORXClass(kAudioSequenceContentClassID, "kAudioSequenceContentClassID", "AudioSequenceContent",
                     CreateObject<AudioSequenceContent>);
    RegisterORXClass(kVideoMediaContentClassID, "kVideoMediaContentClassID", "VideoMediaContent",
                     CreateObject<VideoMediaContent>);
    RegisterORXClass(kVideoSequenceContentClassID, "kVideoSequenceContentClassID", "VideoSequenceContent",
                     CreateObject<VideoSequenceContent>);
}

void BE::RegisterContentPoolers()
{
    AddPooler<RangeMessagePooler<ContentChangedMessage>>();
    AddPooler<SimpleMessagePooler<ContentInfoChangedMessage>>();
    AddPooler<SimpleMessagePooler<SequenceSourceCompleteMessage>>();
}
