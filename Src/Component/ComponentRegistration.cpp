#include "Component/ComponentRegistration.h"

#include "BE/Component/IComponentChain.h"
#include "Component/FilterPreset.h"
#include "Component/TimeComponentParamClass.h"
#include "Component/VideoComponentChain.h"
#include "Component/VideoComponentParamClasses.h"
#include "Core/MessagePoolers.h"
#include "ORX/ClassFactory.h"

void BE::RegisterComponentClasses()
{
    using namespace ORX::ClassFactory;
    RegisterVideoComponentParamClasses();
    RegisterTimeComponentParamClass();
    RegisterORXClass(kFilterPresetClassID, "kFilterPresetClassID", "FilterPreset", CreateObject<FilterPreset>);
    RegisterORXClass(kVideoComponentChainClassID, "kVideoComponentChainClassID", "VideoComponentChain",
                     CreateObject<VideoComponentChain>);
    RegisterORXClass(kVideoFilterComponentClassID, "kVideoFilterComponentClassID", "VideoFilterComponent",
                     CreateObject<VideoFilterComponent>);
}

void BE::RegisterComponentPoolers()
{
    AddPooler<SimpleMessagePooler<ParamChangedMessage>>();
    AddPooler<SimpleMessagePooler<ComponentChangedMessage>>();
    AddPooler<VectorMessagePooler<ComponentParamChangedMessage, ComponentParamsChangedMessage>>();
    AddPooler<SimpleMessagePooler<ComponentChainChangedMessage>>();
    AddPooler<SimpleMessagePooler<ComponentChainStructureChangedMessage>>();
}
