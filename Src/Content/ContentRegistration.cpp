#include "Content/ContentRegistration.h"

#include "BE/Content/ContentMessages.h"
#include "Core/MessagePoolers.h"

void BE::RegisterContentPoolers()
{
    AddPooler<RangeMessagePooler<ContentChangedMessage>>();
    AddPooler<SimpleMessagePooler<ContentInfoChangedMessage>>();
    AddPooler<SimpleMessagePooler<SequenceSourceCompleteMessage>>();
}
