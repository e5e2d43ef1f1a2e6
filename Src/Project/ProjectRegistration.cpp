#include "Project/ProjectRegistration.h"

#include "Project/ProjectItemMessagePoolers.h"

void BE::RegisterProjectPoolers()
{
    AddPooler<SimpleMessagePooler<ProjectDirtyMessage>>();
    AddPooler<VectorMessagePooler<ProjectItemClipChangedMessage, ProjectItemsClipChangedMessage>>();
    AddPooler<SimpleMessagePooler<ProjectItemRenamedMessage>>();
    AddPooler<ProjectStructureChangedMessagePooler>();
}
