#pragma once
#include <functional>

#include "Sequence/AudioTrackGroup.h"

namespace BE {

using CreateTrackRenderer = std::function<ORX::Result(AudioTrackImpl& inTrack, AR::IAudioGeneratorRef& outGenerator)>;

// The renderer of the last of some tracks, fed by the others. What plays for a track has that track as its owner.
ORX::Result CreateMixRenderer(const AR::IAudioRenderContextRef& inContext, IAudioRenderable& inMix,
                              const AudioTracks& inTracks, const CreateTrackRenderer& inCreateTrack,
                              AR::IAudioGeneratorRef& outGenerator);

} // namespace BE
