#pragma once
#include "Clip/ChannelGroups.h"
#include "Clip/SecondaryContent.h"

// The sound of a master clip, in the order of its clips. Their channels lie in a row, and keep their places there when
// the clips become others:
//
//     | A: 0 1 | B: 0 |   ->   | A: 0 | C: 0 1 |        A1 is found again as C0, and B0 as C1
namespace BE {

class AudioClip;

// What one audio clip plays, and how wide it is.
struct SoundSource {
    IContentRef content;
    MF::AudioChannelType layout;
    bool operator==(const SoundSource&) const = default;
};
using SoundSources = std::vector<SoundSource>;

SoundSource GetSoundOf(const AudioClip& inClip);
std::vector<SourceChannelMapping> ListChannels(const SoundSources& inSources);

// The same one for as long as its content has it. One that there is not, or no longer, counts on behind its content.
ChannelSource FindAgain(const ChannelSource& inChannel, const SoundSources& inBefore, const SoundSources& inNow);

} // namespace BE
