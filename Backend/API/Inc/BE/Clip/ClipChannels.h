#pragma once
#include <vector>

#include "MF/Types.h"
#include "ORX/Types.h"

namespace BE {

inline constexpr ORX::SInt64 kNoSourceClip = -1;
inline constexpr ORX::UInt64 kNoSourceChannel = ~ORX::UInt64(0);

// Where one channel of an audio clip on a track takes its sound from.
struct ClipChannel {
    ORX::SInt64 mSourceClipIndex = kNoSourceClip; // among the audio clips of the master clip
    ORX::UInt64 mSourceChannelIndex = kNoSourceChannel;
    bool operator==(const ClipChannel&) const = default;
};

// A channel group: the channels of one audio clip that is cut from a master clip. Six channels of a file may be three
// stereo groups, and two mono files one.
struct ClipChannelVector {
    std::vector<ClipChannel> mChannels;
    MF::AudioChannelType mChannelType = MF::kAudioChannelType_Mono;
    bool operator==(const ClipChannelVector&) const = default;
};
using ClipChannelGroups = std::vector<ClipChannelVector>;

} // namespace BE
