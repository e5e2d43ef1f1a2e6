#pragma once
#include "BE/Core/Action.h"
#include "MF/Types.h"
#include "kelmediatypes/TickTime.h"

namespace AR {
struct IAudioWaveformSource;
}

namespace BE::Deprecated {

inline constexpr ORX::SInt32 kAllAudioChannels = -1; // in place of a single channel

// The sound of a media. It also answers IMediaStream and IAudioRenderable.
struct IAudioStream : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioStream, "20c0199a-3ff3-47c0-9217-72c7e2ab62a4")

    virtual ORX::UInt32 GetCodecType() const = 0;
    virtual ORX::UInt32 GetSampleType() const = 0;
    virtual MF::AudioChannelType GetChannelType() const = 0;   // mono when a single channel is chosen
    virtual kelmediatypes::FrameRate GetFrameRate() const = 0; // whatever the speed
    virtual double GetSpeed() const = 0;                       // the overriding rate by the original one
    virtual ORX::InterfaceRef<AR::IAudioWaveformSource> GetWaveformSource() const = 0; // may be empty

    virtual void SetConformedAudioPath(const kelcore::UTF16String& inPath) = 0; // lets go of the source; no undo
    // Goes before that of the file, until the media is linked to one of another name.
    virtual IActionRef CreateSetChannelTypeAction(MF::AudioChannelType inChannelType) = 0;
};
using IAudioStreamRef = ORX::InterfaceRef<IAudioStream>;

struct AudioStreamDescription {
    kelmediatypes::FrameRate mFrameRate;
    kelmediatypes::TickTime mDuration;
    MF::AudioChannelType mChannelType = MF::kAudioChannelType_Mono;
    ORX::UInt32 mSampleType = 0;
};

} // namespace BE::Deprecated
