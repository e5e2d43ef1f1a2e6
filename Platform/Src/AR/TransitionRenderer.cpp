/*
 * Fades between two inputs, each of which is rendered at its own time. Generate puts the outgoing
 * side straight into the output buffer and the incoming one into a scratch, then adds them in
 * place with the gains that GetGains works out for each frame. The scratch buffers are kept from
 * block to block until OnRest frees them.
 */
#include "TransitionRenderer.h"

#include "RenderContext.h"

namespace AR {

namespace {

constexpr UInt32 kOutgoing = 0, kIncoming = 1;

} // namespace

void TransitionRenderer::Generate(const TickTime& inTime, AudioBuffer& outBuffer)
{
    const UInt32 frames = outBuffer.GetFrameCount();
    AudioBuffer& incoming = mIncoming.Get(outBuffer.GetChannelCount(), frames);
    mInputs[kOutgoing]->RenderOnTrack(inTime + mSetup.outgoingStart, outBuffer);
    mInputs[kIncoming]->RenderOnTrack(inTime + mSetup.incomingStart, incoming);
    // The output is already silent here, so the gains need not be worked out.
    if (outBuffer.IsSilent() && incoming.IsSilent()) return;

    const AudioBuffer& gains = GetGains(inTime, frames);
    const float *const outgoingGains = gains.GetChannel(kOutgoing), *const incomingGains = gains.GetChannel(kIncoming);
    for (UInt32 channel = 0; channel < outBuffer.GetChannelCount(); ++channel) {
        float* const mixed = outBuffer.GetChannel(channel);
        const float* const coming = std::as_const(incoming).GetChannel(channel);
        for (std::size_t i = 0; i < frames; ++i) mixed[i] = mixed[i] * outgoingGains[i] + coming[i] * incomingGains[i];
    }
}

const AudioBuffer& TransitionRenderer::GetGains(const TickTime& inTime, UInt32 inFrames)
{
    AudioBuffer& gains = mGains.Get(2, inFrames);
    float *const outgoing = gains.GetChannel(kOutgoing), *const incoming = gains.GetChannel(kIncoming);
    // At least one tick, so that an empty transition does not divide by zero.
    const auto duration = double(std::max<SInt64>(mSetup.duration.GetTicks(), 1));
    for (UInt32 i = 0; i < inFrames; ++i) {
        // Half a second into a transition of two seconds the fraction is 0.25, which gives linear
        // gains of 0.75 and 0.25. Times outside the transition are held at its ends.
        const double fraction =
            std::clamp(double((inTime + TickTime(i, mFormat.rate)).GetTicks()) / duration, 0.0, 1.0);
        outgoing[i] = float(1 - fraction);
        incoming[i] = float(fraction);
        // The linear gains are set first and stand where there is no curve.
        if (mSetup.curve) mSetup.curve->GetGains(fraction, outgoing[i], incoming[i]);
    }
    return gains;
}

GeneratorRef TransitionRenderer::CreateCopy(Generators inInputs) const
{
    return ORX::NewInstance<TransitionRenderer>(mFormat, std::move(inInputs), mSetup);
}

void TransitionRenderer::OnRest()
{
    mIncoming.Free();
    mGains.Free();
}

ORX::Result AudioRendererFactory::CreateAudioTransitionRenderer(
    Context inContext, Rate inRate, const IAudioTransitionRef& inCurve, const IAudioGeneratorRef& inOutgoing,
    const IAudioGeneratorRef& inIncoming, Time inOutgoingOrigin, Time inIncomingOrigin, Time inStart, Time inDuration,
    IAudioGeneratorRef& outGenerator)
{
    if (!IsRate(inRate)) return ORX::kResult_Failure;
    // If the outgoing side has its origin at 10 s and the transition starts at 14 s, time 0 here
    // reads that side at 4 s.
    return Make<TransitionRenderer>(
        outGenerator, Format{inRate, 0, inContext->GetBlockFrames()},
        Generators{Generator::From(inOutgoing), Generator::From(inIncoming)},
        TransitionRenderer::Setup{inCurve, inStart - inOutgoingOrigin, inStart - inIncomingOrigin, inDuration});
}

} // namespace AR
