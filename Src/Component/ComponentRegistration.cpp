#include "Component/ComponentRegistration.h"

#include "BE/Component/IComponentChain.h"
#include "Component/Audio/AudioFilterComponent.h"
#include "Component/Audio/AudioMeter.h"
#include "Component/Audio/AudioParamClasses.h"
#include "Component/Audio/PannerKinds.h"
#include "Component/AudioComponentChain.h"
#include "Component/AudioFader.h"
#include "Component/AudioSend.h"
#include "Component/FilterPreset.h"
#include "Component/TimeComponentParamClass.h"
#include "Component/VideoComponentChain.h"
#include "Component/VideoComponentParamClasses.h"
#include "Core/MessagePoolers.h"
#include "ORX/ClassFactory.h"

void BE::RegisterComponentClasses()
{
    using namespace ORX::ClassFactory;
    RegisterAudioComponentParamClasses();
    RegisterVideoComponentParamClasses();
    RegisterTimeComponentParamClass();
    RegisterORXClass(kFilterPresetClassID, "kFilterPresetClassID", "FilterPreset", CreateObject<FilterPreset>);
    RegisterORXClass(kVideoComponentChainClassID, "kVideoComponentChainClassID", "VideoComponentChain",
                     CreateObject<VideoComponentChain>);
    RegisterORXClass(kVideoFilterComponentClassID, "kVideoFilterComponentClassID", "VideoFilterComponent",
                     CreateObject<VideoFilterComponent>);
    RegisterORXClass(kAudioComponentChainClassID, "kAudioComponentChainClassID", "AudioComponentChain",
                     CreateObject<AudioComponentChain>);
    RegisterORXClass(kAudioFaderClassID, "kAudioFaderClassID", "AudioFader", CreateObject<AudioFader>);
    RegisterORXClass(kAudioFilterClassID, "kAudioFilterClassID", "AudioFilterComponent",
                     CreateObject<AudioFilterComponent>);
    RegisterORXClass(kAudioMeterClassID, "kAudioMeterClassID", "AudioMeter", CreateObject<AudioMeter>);
    RegisterORXClass(kAudioSendClassID, "kAudioSendClassID", "AudioSend", CreateObject<AudioSend>);
    RegisterPanProcessorClasses();
}

void BE::RegisterComponentPoolers()
{
    AddPooler<SimpleMessagePooler<ParamChangedMessage>>();
    AddPooler<SimpleMessagePooler<ComponentChangedMessage>>();
    AddPooler<VectorMessagePooler<ComponentParamChangedMessage, ComponentParamsChangedMessage>>();
    AddPooler<SimpleMessagePooler<ComponentChainChangedMessage>>();
    AddPooler<SimpleMessagePooler<ComponentChainStructureChangedMessage>>();
}
