#include "Volume.h"

#include <span>

#include "BE/Audio/AudioHashAccumulator.h"

void Volume::Process(const kelmediatypes::TickTime&, AR::AudioBuffer& ioBuffer, const std::vector<float>& inParamValues)
{
    const float gain = inParamValues[0] / kNeutral;
    for (ORX::UInt32 channel = 0; channel < ioBuffer.GetChannelCount(); ++channel)
        for (float& sample : std::span(ioBuffer.GetChannel(channel), ioBuffer.GetFrameCount())) sample *= gain;
}

// Previews are found by this hash. The engine adds the parameters itself.
void Volume::AppendToRenderHash(BE::AudioHashAccumulator& ioHash, bool) { ioHash.AddRange(mMatchName.View()); }
