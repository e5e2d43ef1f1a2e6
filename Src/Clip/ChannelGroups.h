#pragma once
#include "BE/Clip/ClipChannels.h"

// How the channels of a source are dealt out to the audio clips that are cut from it.
namespace BE {

// One channel of a source, with the layout of the stream that it belongs to.
struct SourceChannelMapping {
    ClipChannel channel;
    MF::AudioChannelType channelType;
};

// The values of the preference.
enum SourceChannelMode : ORX::UInt32 {
    kSourceChannels_AsInFile = 0,
    kSourceChannels_Mono = 1,
    kSourceChannels_MonoAsStereo = 2,
    kSourceChannels_Stereo = 3,
    kSourceChannels_51 = 4
};

// All channels of the audio clips with these layouts.
std::vector<SourceChannelMapping> ListSourceChannels(const std::vector<MF::AudioChannelType>& inClipLayouts);

// None for a mode that is not known.
ClipChannelGroups BuildChannelGroups(const std::vector<SourceChannelMapping>& inMappings, ORX::UInt32 inMode);

inline constexpr ClipChannel kPadding{kNoSourceClip, 0xFFFFFFFF}; // until the source has more channels

// Groups of one layout, which must have channels. The last one is filled up with the padding.
ClipChannelGroups DealOutChannels(const std::vector<ClipChannel>& inChannels, MF::AudioChannelType inType,
                                  const ClipChannel& inPadding);

// In groups as wide as the old ones. The streams of one file are taken to be as wide as its first: the new ones have
// not been opened yet.
ClipChannelGroups DealOutStreams(const ClipChannelGroups& inOldGroups, ORX::UInt32 inStreamCount,
                                 MF::AudioChannelType inLayout);

// The groups of other sound, with what the user had assigned in the old ones where the layout is the same.
ClipChannelGroups KeepAssignments(ClipChannelGroups inGroups, const ClipChannelGroups& inOldGroups,
                                  const std::vector<SourceChannelMapping>& inMappings);

// Older versions forgot the clip of a channel that its footage had lost, and kept the number. A channel that the user
// has silenced has neither.
bool HasLostItsClip(const ClipChannel& inChannel);
ClipChannelGroups RecallLostClips(ClipChannelGroups inGroups);
ClipChannelGroups ForgetLostClips(ClipChannelGroups inGroups); // they are meant to be silent

} // namespace BE
