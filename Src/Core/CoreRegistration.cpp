#include "Core/CoreRegistration.h"

#include "Core/CompoundAction.h"
#include "Core/ExecutorChangeIndex.h"
#include "Core/MessagePoolers.h"
#include "Core/Preferences.h"
#include "Core/PropertyActions.h"
#include "Core/PropertyMap.h"
#include "Core/UndoStack.h"
#include "ORX/ClassFactory.h"

void BE::RegisterCoreClasses()
{
    using namespace ORX::ClassFactory;
    RegisterORXClass(kCompoundActionClassID, "kCompoundActionClassID", "CompoundAction", CreateObject<CompoundAction>);
    RegisterORXClass(kPreferencesClassID, "kPreferencesClassID", "Preferences", CreateObject<Preferences>);
    RegisterORXClass(kPropertyActionsClassID, "kPropertyActionsClassID", "PropertyActions", CreateObject<PropertyActions>);
    RegisterORXClass(kPropertyMapClassID, "kPropertyMapClassID", "PropertyMap", CreateObject<PropertyMap>);
    RegisterORXClass(kUndoStackClassID, "kUndoStackClassID", "UndoStack", CreateObject<UndoStack>);
}

void BE::RegisterCorePoolers()
{
    AddPooler<SimpleMessagePooler<ChangeIndexChangedMessage>>();
    AddPooler<VectorMessagePooler<PropertyChangedMessage, PropertiesChangedMessage>>();
}
