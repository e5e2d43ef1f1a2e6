#include "Clip/ClipRegistration.h"

#include "BE/Clip/ClipMessages.h"
#include "Core/MessagePoolers.h"

void BE::RegisterClipPoolers()
{
    AddPooler<RangeMessagePooler<ClipChangedMessage>>();
    AddPooler<SimpleMessagePooler<ClipInfoChangedMessage>>();
    AddPooler<RangeMessagePooler<ChildClipChangedMessage>>();
    AddPooler<SimpleMessagePooler<ChildClipInfoChangedMessage>>();
    AddPooler<SimpleMessagePooler<MasterClipNameChangedMessage>>();
    AddPooler<SimpleMessagePooler<MasterClipClipChangedMessage>>();
    AddPooler<SimpleMessagePooler<MasterClipLoggingInfoChangedMessage>>();
    AddPooler<SimpleMessagePooler<MasterClipCaptureSettingsChangedMessage>>();
}
