#include "Clip/ClipRegistration.h"

#include "BE/Clip/ClipMessages.h"
#include "Clip/ClipLoggingInfo.h"
#include "Core/MessagePoolers.h"
#include "ORX/ClassFactory.h"

void BE::RegisterClipClasses()
{
    using namespace ORX::ClassFactory;
    RegisterORXClass(kClipLoggingInfoClassID, "kClipLoggingInfoClassID", "ClipLoggingInfo",
                     CreateObject<ClipLoggingInfo>);
}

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
