#include "Clip/ChannelGroups.h"

#include <algorithm>

#include "Audio/AudioChannelType.h"

namespace BE {

namespace {

SourceChannelMode GetModeOfFile(MF::AudioChannelType inType)
{
    if (inType == MF::kAudioChannelType_Stereo) return kSourceChannels_Stereo;
    return inType == MF::kAudioChannelType_51 ? kSourceChannels_51 : kSourceChannels_Mono;
}

} // namespace

std::vector<SourceChannelMapping> ListSourceChannels(const std::vector<MF::AudioChannelType>& inClipLayouts)
{
    std::vector<SourceChannelMapping> mappings;
    for (std::size_t clip = 0; clip < inClipLayouts.size(); ++clip)
        for (ORX::UInt64 channel = 0; channel < AudioChannelTypeToChannelCount(inClipLayouts[clip]); ++channel)
            mappings.push_back({{ORX::SInt64(clip), channel}, inClipLayouts[clip]});
    return mappings;
}

ClipChannelGroups BuildChannelGroups(const std::vector<SourceChannelMapping>& inMappings, ORX::UInt32 inMode)
{
    if (inMappings.empty()) return {};
    if (inMode == kSourceChannels_AsInFile) inMode = GetModeOfFile(inMappings.front().channelType);

    std::vector<ClipChannel> channels;
    for (const SourceChannelMapping& mapping : inMappings)
        channels.insert(channels.end(), inMode == kSourceChannels_MonoAsStereo ? 2 : 1, mapping.channel);
    switch (inMode) {
    case kSourceChannels_Mono: return DealOutChannels(channels, MF::kAudioChannelType_Mono, kPadding);
    case kSourceChannels_MonoAsStereo:
    case kSourceChannels_Stereo: return DealOutChannels(channels, MF::kAudioChannelType_Stereo, kPadding);
    case kSourceChannels_51: return DealOutChannels(channels, MF::kAudioChannelType_51, kPadding);
    default: return {};
    }
}

ClipChannelGroups DealOutChannels(const std::vector<ClipChannel>& inChannels, MF::AudioChannelType inType,
                                  const ClipChannel& inPadding)
{
    const std::size_t width = AudioChannelTypeToChannelCount(inType);
    ClipChannelGroups groups;
    for (std::size_t i = 0; i < inChannels.size(); ++i) {
        if (i % width == 0) groups.push_back({std::vector(width, inPadding), inType});
        groups.back().mChannels[i % width] = inChannels[i];
    }
    return groups;
}

ClipChannelGroups DealOutStreams(const ClipChannelGroups& inOldGroups, ORX::UInt32 inStreamCount,
                                 MF::AudioChannelType inLayout)
{
    std::vector<ClipChannel> channels;
    for (const SourceChannelMapping& each : ListSourceChannels(std::vector(inStreamCount, inLayout)))
        channels.push_back(each.channel);
    const bool hasLayout = !inOldGroups.empty() && AudioChannelTypeToChannelCount(inOldGroups[0].mChannelType) != 0;
    return DealOutChannels(channels, hasLayout ? inOldGroups[0].mChannelType : MF::kAudioChannelType_Stereo, {});
}

ClipChannelGroups KeepAssignments(ClipChannelGroups inGroups, const ClipChannelGroups& inOldGroups,
                                  const std::vector<SourceChannelMapping>& inMappings)
{
    const bool isSameLayout = !inGroups.empty() && inGroups.size() == inOldGroups.size() &&
                              inGroups[0].mChannelType == inOldGroups[0].mChannelType;
    if (!isSameLayout) return inGroups;
    const auto isKept = [&](const ClipChannel& inOld) {
        const bool isSilenced = inOld.mSourceClipIndex == kNoSourceClip && inOld != kPadding;
        return isSilenced || std::ranges::count(inMappings, inOld, &SourceChannelMapping::channel) != 0;
    };
    for (std::size_t group = 0; group < inGroups.size(); ++group) {
        const std::vector<ClipChannel>& oldChannels = inOldGroups[group].mChannels;
        std::vector<ClipChannel>& channels = inGroups[group].mChannels;
        for (std::size_t i = 0; i < std::min(channels.size(), oldChannels.size()); ++i)
            if (isKept(oldChannels[i])) channels[i] = oldChannels[i];
    }
    return inGroups;
}

bool HasLostItsClip(const ClipChannel& inChannel)
{
    return inChannel.mSourceClipIndex == kNoSourceClip &&
           inChannel.mSourceChannelIndex < AudioChannelTypeToChannelCount(MF::kAudioChannelType_16);
}

// It is that of the channel before.
ClipChannelGroups RecallLostClips(ClipChannelGroups inGroups)
{
    ORX::SInt64 clip = 0;
    for (ClipChannelVector& group : inGroups)
        for (ClipChannel& channel : group.mChannels) {
            if (HasLostItsClip(channel)) channel.mSourceClipIndex = clip;
            if (channel.mSourceClipIndex != kNoSourceClip) clip = channel.mSourceClipIndex;
        }
    return inGroups;
}

ClipChannelGroups ForgetLostClips(ClipChannelGroups inGroups)
{
    for (ClipChannelVector& group : inGroups) std::ranges::replace_if(group.mChannels, HasLostItsClip, ClipChannel());
    return inGroups;
}

} // namespace BE
