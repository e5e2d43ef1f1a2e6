#include "Component/ComponentRegistration.h"

#include "BE/Component/ComponentParam.h"
#include "Core/MessagePoolers.h"

void BE::RegisterComponentPoolers()
{
    AddPooler<SimpleMessagePooler<ParamChangedMessage>>();
}
