#include "Backend/Registration.h"

#include "Component/ComponentRegistration.h"
#include "Component/TimeComponentParamClass.h"
#include "Component/VideoComponentParamClasses.h"
#include "Core/CoreRegistration.h"
#include "Core/TreeClasses.h"
#include "Project/ProjectRegistration.h"
#include "XML/XMLClasses.h"

void BE::RegisterClasses()
{
    RegisterCoreClasses();
    RegisterXMLClasses();
    RegisterTreeClasses();
    RegisterVideoComponentParamClasses();
    RegisterTimeComponentParamClass();
}

void BE::RegisterMessagePoolers()
{
    RegisterCorePoolers();
    RegisterComponentPoolers();
    RegisterProjectPoolers();
}
