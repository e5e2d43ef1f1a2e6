#include "Core/CoreRegistration.h"

#include "Core/ClassIDs.h"
#include "Core/CompoundAction.h"
#include "Core/ExecutorChangeIndex.h"
#include "Core/MessagePoolers.h"
#include "Core/UndoStack.h"
#include "ORX/ClassFactory.h"

void BE::RegisterCoreClasses()
{
    using namespace ORX::ClassFactory;
    RegisterORXClass(kCompoundActionClassID, "kCompoundActionClassID", "CompoundAction", CreateObject<CompoundAction>);
    RegisterORXClass(kUndoStackClassID, "kUndoStackClassID", "UndoStack", CreateObject<UndoStack>);
}

void BE::RegisterCorePoolers()
{
    AddPooler<SimpleMessagePooler<ChangeIndexChangedMessage>>();
}
