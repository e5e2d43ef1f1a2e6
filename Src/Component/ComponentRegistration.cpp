#include "Component/ComponentRegistration.h"

#include "BE/Component/IComponentChain.h"
#include "Core/MessagePoolers.h"

void BE::RegisterComponentPoolers()
{
    AddPooler<SimpleMessagePooler<ParamChangedMessage>>();
    AddPooler<SimpleMessagePooler<ComponentChangedMessage>>();
    AddPooler<VectorMessagePooler<ComponentParamChangedMessage, ComponentParamsChangedMessage>>();
    AddPooler<SimpleMessagePooler<ComponentChainChangedMessage>>();
    AddPooler<SimpleMessagePooler<ComponentChainStructureChangedMessage>>();
}
