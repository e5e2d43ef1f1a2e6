#pragma once
#include "AR/AudioRendererFactory.h"
#include "BE/Audio/AudioHashAccumulator.h"
#include "BE/Component/IAudioComponentChain.h"
#include "BE/Component/IComponentChain.h"

// What items and tracks do alike with their chains of effects.
namespace BE {

// Appends a renderer for each effect that takes part. Stops at the first failure.
ORX::Result CreateProcessorRenderers(const IAudioComponentChain& inChain, const AR::IAudioRenderContextRef& inContext,
                                     AR::AudioProcessors& ioRenderers);
void AppendProcessorsToHash(const IAudioComponentChain& inChain, AudioHashAccumulator& ioHash, bool inForce);

// The names of the filters besides the volume that every clip has.
std::vector<ORX::ImmutableString> GetAddedFilters(const IComponentChain& inChain);

// A filter or a send of a track, by its number:  | filters | sends | fader | meter | filters | sends |
struct ChainSlot {
    enum Kind { kFilter, kSend } kind;
    ORX::SInt32 number;

    bool Holds(const IComponentRef& inComponent) const;
    std::size_t FindPlace(const std::vector<IComponentRef>& inComponents, bool inPreFader) const;

private:
    bool StandsBefore(const IComponentRef& inComponent) const;
};

// What a preview is filed under: "ID+hash".
kelcore::UTF16String MakeRenderIdentity(const kelcore::utility::Guid& inID, AudioHashAccumulator inHash);

} // namespace BE
