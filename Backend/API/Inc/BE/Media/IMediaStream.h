#pragma once
#include "BE/Core/Action.h"
#include "MF/Source.h"

namespace BE::Deprecated {

struct IMedia;

// The pictures or the sound of a media. It also answers IVideoStream or IAudioStream.
struct IMediaStream : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMediaStream, "228373ce-7619-4bb3-9bf3-15832b224c68")

    virtual kelcore::utility::Guid GetMediaType() const = 0;
    virtual MF::ISourceRef GetSourceRef() const = 0;         // empty while the media is offline or has lost its sound
    virtual ORX::InterfaceRef<IMedia> GetMedia() const = 0;  // empty when it is gone
    virtual kelmediatypes::TickTime GetDuration() const = 0; // at the rate in force
    virtual ORX::InterfaceRef<IMediaStream> Clone() const = 0;

    // The user may have the stream played at another rate than that of the file. Sound that is given none speeds up or
    // slows down with its pictures.
    virtual bool IsFrameRateOverridden() const = 0;
    virtual kelmediatypes::FrameRate GetOverriddenFrameRate() const = 0;
    virtual kelmediatypes::FrameRate GetOriginalFrameRate() const = 0; // without the pulldown that is removed
    virtual IActionRef CreateOverrideFrameRateAction(bool inIsOverridden, const kelmediatypes::FrameRate& inRate) = 0;
};
using IMediaStreamRef = ORX::InterfaceRef<IMediaStream>;

} // namespace BE::Deprecated
