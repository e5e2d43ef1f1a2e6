/*
 * Renders one track: its input is read, led through the processors, panned, and silenced when solo
 * mutes it. Generate serves a track that plays by itself: it spots jumps, calls Seek and prerolls
 * the chain, then calls Run for the block. A caller that uses Run directly has to call Seek itself
 * at a jump. Seek leaves its frame in mFirstHeard, which ReadInput and the clock of Run go by
 * until OnRest clears it. The factory functions build the renderer over a list of items or over an
 * inlet.
 */
#include "TrackRenderer.h"

#include "ItemList.h"
#include "RenderContext.h"

namespace AR {

// The base is initialized before the members, so the chain and the panner are asked whether they
// can be cloned before they are moved from.
TrackRenderer::TrackRenderer(const Format& inFormat, Generators inInput, Setup inSetup, ProcessorChain inChain,
                             PannerRef inPanner)
    : Generator(inFormat, std::move(inInput), inChain.CanClone() && inPanner->CanClone()), mSetup(std::move(inSetup)),
      mChain(std::move(inChain)), mPanner(std::move(inPanner))
{}

void TrackRenderer::Complete(std::vector<IAudioRecordRef>& ioRecords)
{
    for (const IAudioRecordCompletionRef& recorder : mSetup.recorders) recorder->Complete(ioRecords);
}

// By itself a track runs ahead of its effects' delay, unless it records: what comes in cannot be read ahead.
void TrackRenderer::Generate(const TickTime& inTime, AudioBuffer& outBuffer)
{
    // With a delay of 100 frames, frame 1000 runs the track at 1100, and what leaves the chain is
    // the sound of 1000.
    const SInt64 frame = FrameFrom(inTime, mFormat.rate), lead = IsRecording() ? 0 : mChain.GetDelay();
    if (mContinuity.IsSeek(frame, outBuffer.GetFrameCount())) {
        Seek(frame);
        Scratch swallowed;
        // The chain has just been reset and holds no sound yet, so it is fed first, and what comes
        // out is thrown away.
        Preroll(frame + lead, lead, mFormat.blockFrames,
                [&](SInt64 inFirst, UInt32 inCount) { Run(inFirst, swallowed.Get(mFormat.channels, inCount)); });
    }
    Run(frame + lead, outBuffer);
}

void TrackRenderer::Seek(SInt64 inFrame)
{
    mFirstHeard = inFrame;
    mChain.Reset();
    mPanner->Reset();
    if (!mSetup.hasItems) mInputs[0]->RestAlone(); // empties the delay lines of the inlet
}

// A muted track still runs, so that its meter and its automation keep step.
void TrackRenderer::Run(SInt64 inFrame, AudioBuffer& outBuffer)
{
    // The output buffer can serve as working space only if it has the channels the track has
    // before the panner.
    const bool isInPlace = mPanner->KeepsChannelsApart() && outBuffer.GetChannelCount() == mSetup.channels;
    AudioBuffer& sound = isInPlace ? outBuffer : mSound.Get(mSetup.channels, outBuffer.GetFrameCount());
    const Clock clock{inFrame, mFormat.rate, {}, nullptr, mFirstHeard.value_or(inFrame)};
    ReadInput(inFrame, sound);
    for (const IAudioLateRecordRef& record : mSetup.lateRecords) record->CatchUp();
    mChain.Run(clock, sound);
    // What leaves the chain entered it earlier by its delay, so the panner's clock is set back to
    // match the sound it gets.
    mPanner->Run(clock.From(inFrame - mChain.GetDelay()), sound, outBuffer);
    mWasMuted = mSetup.mutedBySolo->load(std::memory_order_relaxed) != 0;
    if (mWasMuted) Silence(outBuffer);
}

void TrackRenderer::ReadInput(SInt64 inFrame, AudioBuffer& outBuffer)
{
    // The frames of this block that lie before the first heard one. If that is 1000 and a block of
    // 256 starts at 900, the first 100 frames stay silent and the input fills the other 156 from
    // 1000 on.
    const SInt64 unheard = mSetup.hasItems ? mFirstHeard.value_or(inFrame) - inFrame : 0;
    if (unheard <= 0) return mInputs[0]->Render(TickTime(inFrame, mFormat.rate), outBuffer);

    Silence(outBuffer);
    if (unheard >= outBuffer.GetFrameCount()) return;
    Window heard(outBuffer, UInt32(unheard), outBuffer.GetFrameCount());
    mInputs[0]->Render(TickTime(*mFirstHeard, mFormat.rate), heard);
}

GeneratorRef TrackRenderer::CreateCopy(Generators inInputs) const
{
    return ORX::NewInstance<TrackRenderer>(mFormat, std::move(inInputs), mSetup, mChain.Clone(), mPanner->Clone());
}

void TrackRenderer::OnPrepare()
{
    mChain.Prepare();
    mPanner->Prepare();
}

void TrackRenderer::OnFinish()
{
    mChain.Finish();
    mPanner->Finish();
}

void TrackRenderer::OnRest()
{
    // Resets the chain only if there was a Seek since the last rest.
    if (std::exchange(mFirstHeard, std::nullopt)) mChain.Reset();
    mContinuity.Break();
    mSound.Free();
}

namespace {

ORX::Result CreateTrackRenderer(Format inFormat, GeneratorRef inInput, TrackRenderer::Setup inSetup,
                                const AudioProcessors& inProcessors, const IAudioPanProcessorRef& inPanner,
                                IAudioGeneratorRef& outGenerator)
{
    const PannerRef panner = Panner::From(inPanner);
    // A panner that gives 0 leaves the count as it is. With 6 channels before a panner that gives
    // 2, the format has 2 while the chain still works on 6.
    inFormat.channels = panner->GetOutputChannels() ? panner->GetOutputChannels() : inSetup.channels;
    return Make<TrackRenderer>(outGenerator, inFormat, Generators{std::move(inInput)}, std::move(inSetup),
                               ProcessorChain(inProcessors), panner);
}

} // namespace

ORX::Result AudioRendererFactory::CreateAudioClipTrackRenderer(
    Context inContext, Rate inRate, const std::vector<IAudioTrackRenderableItemRef>& inItems, Owner inOwner,
    const SharedValue& inMutedBySolo, const AudioProcessors& inProcessors, const IAudioPanProcessorRef& inPanner,
    MF::AudioChannelType inChannelType, IAudioGeneratorRef& outGenerator)
{
    const auto format = MakeFormat(inContext, inRate, inChannelType);
    if (!format) return ORX::kResult_Failure;

    TrackRenderer::Setup setup{inOwner, Watch(inContext, inMutedBySolo), format->channels, true};
    for (const IAudioTrackRenderableItemRef& item : inItems) {
        // An item may go into both lists or neither. A single recorder is enough for IsRecording,
        // which takes the lead away in Generate.
        if (const IAudioRecordCompletionRef recorder{item}) setup.recorders.push_back(recorder);
        if (const IAudioLateRecordRef record{item}) setup.lateRecords.push_back(record);
    }
    return CreateTrackRenderer(*format, ItemList::Create(*format, inItems), std::move(setup), inProcessors, inPanner,
                               outGenerator);
}

ORX::Result AudioRendererFactory::CreateAudioMixTrackRenderer(
    Context inContext, Rate inRate, const IAudioGeneratorRef& inInlet, Owner inOwner, const SharedValue& inMutedBySolo,
    const AudioProcessors& inProcessors, const IAudioPanProcessorRef& inPanner, MF::AudioChannelType inChannelType,
    IAudioGeneratorRef& outGenerator)
{
    const auto format = MakeFormat(inContext, inRate, inChannelType);
    if (!format) return ORX::kResult_Failure;
    return CreateTrackRenderer(*format, Generator::From(inInlet),
                               {inOwner, Watch(inContext, inMutedBySolo), format->channels, false}, inProcessors,
                               inPanner, outGenerator);
}

} // namespace AR
