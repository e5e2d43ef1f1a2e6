/*
 * Mixes whatever feeds a mix track into one buffer. Connected paths are asked for a finished
 * block, which goes through a delay line if the path has a delay; the inputs are rendered here,
 * into the same scratch buffer, and added after them.
 */
#include "InletRenderer.h"

#include "RenderContext.h"

namespace AR {

void InletRenderer::Generate(const TickTime& inTime, AudioBuffer& outBuffer)
{
    AudioBuffer& summand = mSummand.Get(mFormat.channels, outBuffer.GetFrameCount());
    Silence(outBuffer);
    for (auto& [signal, delayLine] : mPaths) {
        const AudioBuffer* block = signal();
        if (delayLine.GetDelay() > 0) {
            // Silence has to pass through the delay line too, or what it still holds would come
            // out late.
            block ? Copy(*block, summand) : Silence(summand);
            delayLine.Process(summand);
            block = &summand;
        }
        if (block) Add(*block, outBuffer);
    }
    for (const GeneratorRef& input : mInputs) {
        input->Render(inTime, summand);
        Add(summand, outBuffer);
    }
}

GeneratorRef InletRenderer::CreateCopy(Generators inInputs) const
{
    // The paths are not copied, only the owners. The copy plays its inputs alone until somebody
    // calls Connect.
    return ORX::NewInstance<InletRenderer>(mFormat, std::move(inInputs), mOwners);
}

void InletRenderer::OnRest()
{
    for (Path& path : mPaths) path.delayLine.Clear();
    mSummand.Free();
}

ORX::Result AudioRendererFactory::CreateAudioTrackInletRenderer(Context inContext, Rate inRate,
                                                                const std::vector<ORX::ORXUnknownRef>& inSources,
                                                                MF::AudioChannelType inChannelType,
                                                                IAudioGeneratorRef& outGenerator)
{
    const auto format = MakeFormat(inContext, inRate, inChannelType);
    if (!format) return ORX::kResult_Failure;

    Generators inputs;
    std::vector<ORX::ORXUnknownRef> owners;
    for (const ORX::ORXUnknownRef& source : inSources) {
        // What can render becomes an input, anything else an owner whose path is connected later;
        // null is skipped.
        if (const IAudioGeneratorRef generator{source})
            inputs.push_back(Generator::From(generator));
        else if (source)
            owners.push_back(source);
    }
    return Make<InletRenderer>(outGenerator, *format, std::move(inputs), std::move(owners));
}

} // namespace AR
