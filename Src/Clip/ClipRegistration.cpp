/*
 * Makes the clip classes and the clip messages known to the rest of the program through two
 * separate functions. One gives the class factory a creation function for each class ID, and the
 * other adds a pooler for each message type. Neither creates a clip or sends a message.
 */
#include "Clip/ClipRegistration.h"

#include "BE/Clip/ClipMessages.h"
#include "Clip/AudioClip.h"
#include "Clip/ChildClip.h"
#include "Clip/ClipLoggingInfo.h"
#include "Clip/MasterClip.h"
#include "Clip/MasterClipRecords.h"
#include "Clip/TimeRemapping.h"
#include "Clip/VideoClip.h"
#include "Core/MessagePoolers.h"
#include "ORX/ClassFactory.h"

// A class has to be registered before the factory can create it by its ID. A new clip class that
// is created that way needs an entry here.
void BE::RegisterClipClasses()
{
    using namespace ORX::ClassFactory;
    // Each entry pairs the ID with its constant's name as text, the class name and a creation
    // function. CreateObject is passed and not called, so no object is made here. The texts are
    // not derived from the types, so a renamed class or constant needs its text changed by hand.
    RegisterORXClass(kClipLoggingInfoClassID, "kClipLoggingInfoClassID", "ClipLoggingInfo",
                     CreateObject<ClipLoggingInfo>);
    RegisterORXClass(kAudioClipClassID, "kAudioClipClassID", "AudioClip", CreateObject<AudioClip>);
    RegisterORXClass(kSecondaryContentClassID, "kSecondaryContentClassID", "SecondaryContent",
                     CreateObject<SecondaryContent>);
    RegisterORXClass(kVideoClipClassID, "kVideoClipClassID", "VideoClip", CreateObject<VideoClip>);
    RegisterORXClass(kTimeRemappingClassID, "kTimeRemappingClassID", "TimeRemapping", CreateObject<TimeRemapping>);
    RegisterORXClass(kChildClipClassID, "kChildClipClassID", "ChildClip", CreateObject<ChildClip>);
    RegisterORXClass(kMasterClipClassID, "kMasterClipClassID", "MasterClip", CreateObject<MasterClip>);
    RegisterORXClass(kChildClipIDSerializerClassID, "kChildClipIDSerializerClassID", "ChildClipIDSerializer",
                     CreateObject<ChildClipIDSerializer>);
    RegisterORXClass(kClipChannelSerializerClassID, "kClipChannelSerializerClassID", "ClipChannelSerializer",
                     CreateObject<ClipChannelSerializer>);
    RegisterORXClass(kClipChannelVectorSerializerClassID, "kClipChannelVectorSerializerClassID",
                     "ClipChannelVectorSerializer", CreateObject<ClipChannelVectorSerializer>);
    RegisterORXClass(kClipChannelGroupVectorSerializerClassID, "kClipChannelGroupVectorSerializerClassID",
                     "ClipChannelGroupVectorSerializer", CreateObject<ClipChannelGroupVectorSerializer>);
    RegisterORXClass(kSharedClipVectorClassID, "kSharedClipVectorClassID", "SharedClipVector",
                     CreateObject<SharedClipVector>);
}

// The pooler is chosen by message type: ClipChangedMessage and ChildClipChangedMessage get the
// range pooler, and the other messages here get the simple one.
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
