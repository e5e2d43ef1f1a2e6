#pragma once
#include "BE/Export.h"
#include "BE/Sequence/IAudioTrack.h"
#include "BE/Sequence/IClipTrack.h"
#include "MF/Types.h"

namespace BE {

namespace Deprecated {
struct ISourceFactory;
}

// Makes tracks that are in no group yet.
class BE_EXPORT TrackFactory {
public:
    static IClipTrackRef CreateVideoClipTrack(const kelmediatypes::FrameRate& inFrameRate);

    // Mono, stereo or 5.1; an empty reference for any other layout.
    static IClipTrackRef CreateAudioClipTrack(MF::AudioChannelType inChannelType,
                                              const kelmediatypes::FrameRate& inFrameRate,
                                              const ORX::InterfaceRef<Deprecated::ISourceFactory>& inSourceFactory);

    // A submix.
    static IAudioTrackRef CreateAudioMixTrack(MF::AudioChannelType inChannelType,
                                              const kelmediatypes::FrameRate& inFrameRate,
                                              const ORX::InterfaceRef<Deprecated::ISourceFactory>& inSourceFactory);
};

} // namespace BE
