#pragma once
#include <vector>

#include "AR/Types.h"
#include "BE/Core/Action.h"
#include "ORX/Messaging.h"
#include "kelmediatypes/TickTime.h"

namespace AR {
struct IAudioFilter;
}

namespace BE {

struct IAudioComponentConfig;
struct IAudioMeter;
struct IComponent;
struct ITrackItem;

enum AudioTrackType : ORX::UInt32 {
    kAudioTrackType_None = 0,
    kAudioTrackType_Standard = 1, // holds clips
    kAudioTrackType_Submix = 2,
    kAudioTrackType_Master = 3
};

// The output assignment of a track that feeds nothing, and the target of a send that is to go.
inline constexpr ORX::UInt32 kAudioTrackID_None = 0;

// A track of sound: one with clips, a submix or the master track. It also answers ITrack, IAudioRenderable, IAudioPan
// and IComponentOwner.
//
//     clips or inlet -> filters -> sends -> fader -> meter -> filters -> sends -> panner -> output
struct IAudioTrack : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioTrack, "cd6f6130-5f22-4e12-9ff5-55bed1dc3ca4")
    virtual AudioTrackType GetSubType() const = 0;
    virtual MF::AudioChannelType GetChannelType() const = 0;
    virtual kelmediatypes::FrameRate GetFrameRate() const = 0;

    virtual ORX::InterfaceRef<IComponent> GetFader() const = 0; // its parameters are the level, a factor, and a mute
    virtual ORX::InterfaceRef<IAudioMeter> GetMeter() const = 0;

    // Empty for a clip track in no sequence. Into stereo, mono sound in the middle has 0.7071 of its level on each
    // side. Into 5.1 its parameters go from 0 to 1: left to right (0.5 by default), front to rear (0.5), how much of
    // the middle comes from the centre loudspeaker (1 for mono, 0 for stereo), and the level in the LFE (0).
    virtual ORX::InterfaceRef<IAudioComponentConfig> GetPanner() const = 0;
    virtual ORX::UInt32 GetOutputAssignment() const = 0; // the ID of the mix track that it feeds

    virtual ORX::UInt32 GetAutomationMode() const = 0;
    virtual void SetAutomationMode(ORX::UInt32 inMode) = 0; // without undo
    virtual IActionRef CreateSetAutomationModeAction(ORX::UInt32 inMode) = 0;

    // The five filter slots of the mixer, 0 to 4.
    virtual IActionRef CreateSetIntrinsicFilterAction(ORX::SInt32 inSlot,
                                                      const ORX::InterfaceRef<AR::IAudioFilter>& inFilter,
                                                      bool inPreFader) = 0;
    virtual IActionRef CreateRemoveIntrinsicFilterAction(ORX::SInt32 inSlot) = 0;

    // Move a filter or a send to its place before or behind the fader. Empty when it is there, or there is none.
    virtual IActionRef CreatePlaceFilterAction(ORX::SInt32 inSlot, bool inPreFader) = 0;
    virtual IActionRef CreatePlaceSendAction(ORX::UInt32 inSendIndex, bool inPreFader) = 0;

    virtual ORX::UInt32 GetID() const = 0;

    // Mono and stereo clip tracks record, from the record channel on. A project does not save that they do.
    virtual bool CanRecord() const = 0;
    virtual void SetRecordEnabled(bool inIsEnabled) = 0;
    virtual bool IsRecordEnabled() const = 0;
    virtual void SetRecordChannel(ORX::UInt32 inChannel) = 0; // without undo
    virtual IActionRef CreateSetRecordChannelIndexAction(ORX::UInt32 inChannel) = 0;
    virtual ORX::UInt32 GetRecordChannel() const = 0;

    virtual bool IsSolo() const = 0;     // set through the group
    virtual bool HasSources() const = 0; // a mix track that something feeds

    // Whether the item stays silent until its preview has been rendered.
    virtual bool IsPreviewPending(const ORX::InterfaceRef<ITrackItem>& inItem) = 0;

    virtual void SetFaderUpperBound(float inGain) = 0; // without undo
    virtual void SendMessage(const ORX::Message& inMessage) = 0;
    virtual ORX::UInt32 GetMaxChannelCount() const = 0;                                      // always 6
    virtual void GetInletDependencies(std::vector<AR::DelayDependency>& ioTracks) const = 0; // adds those that feed it
    virtual bool PlaysFromPreview() const = 0;
    virtual ORX::UInt32 GetChangeIndex() = 0;
    virtual void NotifyChanged() = 0; // over all of time

    // After an export a locked track without sends plays from the file that was rendered for that (kPreviewMode_All).
    // Its fader does nothing then, and the solo of another track silences it only in the next renderer. To mix it,
    // unlock it and make a new renderer.
    virtual bool IsLocked() const = 0;
};
using IAudioTrackRef = ORX::InterfaceRef<IAudioTrack>;

} // namespace BE
