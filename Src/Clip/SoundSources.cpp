#include "Clip/SoundSources.h"

#include <algorithm>
#include <array>
#include <optional>

#include "Audio/AudioChannelType.h"
#include "Clip/AudioClip.h"

namespace BE {

namespace {

std::optional<ORX::UInt64> FindPlace(const SoundSources& inSources, const ChannelSource& inChannel)
{
    ORX::UInt64 start = 0;
    for (const SoundSource& source : inSources) {
        if (source.content == inChannel.content) return start + inChannel.channelIndex;
        start += AudioChannelTypeToChannelCount(source.layout);
    }
    return std::nullopt;
}

ChannelSource GetChannelAt(const SoundSources& inSources, ORX::UInt64 inPlace)
{
    for (const SoundSource& source : inSources) {
        const ORX::UInt64 width = AudioChannelTypeToChannelCount(source.layout);
        if (inPlace < width || &source == &inSources.back()) return {source.content, inPlace};
        inPlace -= width;
    }
    return {};
}

} // namespace

SoundSource GetSoundOf(const AudioClip& inClip)
{
    constexpr std::array kLayouts{MF::kAudioChannelType_Mono, MF::kAudioChannelType_Stereo, MF::kAudioChannelType_51,
                                  MF::kAudioChannelType_16};
    const auto layout = std::ranges::find(kLayouts, inClip.GetChannelCount(), AudioChannelTypeToChannelCount);
    return {inClip.GetContent(), layout == kLayouts.end() ? MF::kAudioChannelType_None : *layout};
}

std::vector<SourceChannelMapping> ListChannels(const SoundSources& inSources)
{
    std::vector<MF::AudioChannelType> layouts;
    for (const SoundSource& source : inSources) layouts.push_back(source.layout);
    return ListSourceChannels(layouts);
}

ChannelSource FindAgain(const ChannelSource& inChannel, const SoundSources& inBefore, const SoundSources& inNow)
{
    const std::optional<ORX::UInt64> place = FindPlace(inBefore, inChannel);
    if (!place) return inChannel;
    const auto now = std::ranges::find(inNow, inChannel.content, &SoundSource::content);
    const bool hasIt = now != inNow.end() && inChannel.channelIndex < AudioChannelTypeToChannelCount(now->layout),
               awaitsIt = now != inNow.end() && *place >= ListChannels(inNow).size();
    return hasIt || awaitsIt ? inChannel : GetChannelAt(inNow, *place);
}

} // namespace BE
