/*
 * Builds one renderer for a mix from the renderers of its tracks. CreateMixRenderer asks the
 * caller for each track's generator, in list order, and CompensateDelays works out how long each
 * path has to wait so that sound arriving by different routes stays together. Generators, paths
 * and latencies share the index of the track, so the three lists must keep the same order and
 * length.
 */
#include "Sequence/Audio/AudioMix.h"

#include <unordered_map>

#include "Audio/StackAudioRenderContextDescender.h"

using kelmediatypes::FrameRate;
using kelmediatypes::TickTime;
using ORX::SInt32;

namespace BE {

namespace {

struct Delays {
    std::vector<std::vector<AR::DelayDependency>> paths;
    std::vector<TickTime> latencies;
};

// From the last track back: each is as late as its slowest path makes it, and its other paths make up the difference.
Delays CompensateDelays(const AudioTracks& inTracks, const FrameRate& inRate)
{
    Delays delays{std::vector<std::vector<AR::DelayDependency>>(inTracks.size()),
                  std::vector<TickTime>(inTracks.size())};
    std::unordered_map<SInt32, std::size_t> indexByID;
    for (std::size_t index = 0; index < inTracks.size(); ++index)
        indexByID.emplace(SInt32(inTracks[index]->GetID()), index);

    // Goes backwards because a path needs the latency of its target, which is to come later in the
    // list. A path whose target is not in the list counts as 0.
    for (std::size_t index = inTracks.size(); index-- > 0;) {
        const ORX::UInt32 ownDelay = inTracks[index]->GetDelayDependencies(delays.paths[index]);
        SInt32 slowest = 0;
        for (AR::DelayDependency& path : delays.paths[index]) {
            const auto target = indexByID.find(path.mTargetTrackID);
            path.mCompensation = target == indexByID.end() ? 0
                                                           : TickTime(delays.latencies[target->second])
                                                                 .AddFrames(-ORX::SInt64(path.mOffset), inRate)
                                                                 .ToFrame32(inRate);
            slowest = std::max(slowest, path.mCompensation);
        }
        // With an own delay of 10 and paths of 100 and 40 frames, the first waits 0 and the second
        // 60, and the latency of the track becomes 110.
        for (AR::DelayDependency& path : delays.paths[index])
            path.mCompensation = SInt32(ORX::SInt64(slowest) - path.mCompensation);
        delays.latencies[index] = TickTime(ORX::SInt64(ownDelay) + slowest, inRate);
    }
    return delays;
}

} // namespace

ORX::Result CreateMixRenderer(const AR::IAudioRenderContextRef& inContext, IAudioRenderable& inMix,
                              const AudioTracks& inTracks, const CreateTrackRenderer& inCreateTrack,
                              AR::IAudioGeneratorRef& outGenerator)
{
    const StackAudioRenderContextDescender descender(inContext);
    AR::AudioGenerators generators;
    // The first track that fails ends the mix, and its result is returned.
    for (const AudioTrackImplRef& track : inTracks)
        if (const ORX::Result result = inCreateTrack(*track, generators.emplace_back()); !ORX::ResultSucceeded(result))
            return result;

    FrameRate rate;
    inMix.GetFrameRate(rate);
    const Delays delays = CompensateDelays(inTracks, rate);
    return AR::AudioRendererFactory::CreateAudioTrackGroupRenderer(inContext, rate, generators, delays.paths,
                                                                   delays.latencies, inMix.GetChannelType(),
                                                                   IAudioRenderableRef(&inMix), outGenerator);
}

} // namespace BE
