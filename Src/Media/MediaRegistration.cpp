#include "Media/MediaRegistration.h"

#include "BE/Media/MediaMessages.h"
#include "Core/MessagePoolers.h"

void BE::RegisterMediaPoolers()
{
    AddPooler<SimpleMessagePooler<Deprecated::MediaChangedMessage>>();
    AddPooler<SimpleMessagePooler<Deprecated::MediaOfflineMessage>>();
    AddPooler<SimpleMessagePooler<Deprecated::MediaOnlineMessage>>();
    AddPooler<SimpleMessagePooler<Deprecated::MediaPropertiesChangedMessage>>();
    AddPooler<SimpleMessagePooler<Deprecated::MediaStreamChangedMessage>>();
}
