#include "ParamReader.h"
#include "Processor.h"
#include "RenderContext.h"

namespace AR {

namespace {

class FaderRenderer final : public Processor {
    ORX_OBJECT(FaderRenderer, Processor)
public:
    FaderRenderer(const IAudioRenderContextRef& inContext, const FrameRate& inRate, const RenderableParams& inParams)
        : Processor(inRate), mParams(inContext, inRate, inParams, {1.0f, 0.0f}, kMute)
    {}
    FaderRenderer(const FrameRate& inRate, const ParamReader& inParams) : Processor(inRate), mParams(inParams) {}

    void Prepare() override { mParams.Prepare(); }
    void Finish() override { mParams.Finish(); }
    void Reset() override
    {
        mParams.Reset();
        mLastGain.reset();
    }
    bool CanClone() const override { return !mParams.IsLive(); }
    ProcessorRef Clone() const override { return ORX::NewInstance<FaderRenderer>(mRate, mParams); }

    void Run(const Clock& inClock, AudioBuffer& ioBuffer) override
    {
        const auto toGain = [](ParamReader::Values inValues) { return inValues[kMute] ? 0.0f : inValues[kVolume]; };
        const auto fade = [&](const Ramp& inRamp, float inFrom, float inTo) {
            if (ioBuffer.IsSilent() || (inFrom == 1.0f && inTo == 1.0f)) return;
            for (UInt32 channel = 0; channel < ioBuffer.GetChannelCount(); ++channel)
                inRamp.ForEachGain(inFrom, inTo, [samples = ioBuffer.GetChannel(channel)](std::size_t i, float inGain) {
                    samples[i] *= inGain;
                });
        };
        mParams.ForEachRamp(inClock, ioBuffer.GetFrameCount(), mLastGain, toGain, fade);
    }

private:
    static constexpr std::size_t kVolume = 0, kMute = 1;

    ParamReader mParams;
    std::optional<float> mLastGain;
};

class SendRenderer final : public Processor, public ISend {
    ORX_OBJECT(SendRenderer, Processor, ISend)
public:
    SendRenderer(const FrameRate& inRate, ORX::ORXUnknownRef inOwner, ProcessorRef inFader, PannerRef inPanner)
        : Processor(inRate), mOwner(std::move(inOwner)), mFader(std::move(inFader)), mPanner(std::move(inPanner))
    {}

    const ORX::ORXUnknown* GetOwner() const override { return mOwner.Get(); }
    const AudioBuffer& GetLastBlock() const override { return mPanned.GetLast(); }

    void Prepare() override
    {
        mFader->Prepare();
        mPanner->Prepare();
    }
    void Reset() override
    {
        mFader->Reset();
        mPanner->Reset();
        mFaded.Free();
        mPanned.Free();
    }
    void Finish() override
    {
        mFader->Finish();
        mPanner->Finish();
    }
    bool CanClone() const override { return mFader->CanClone() && mPanner->CanClone(); }
    ProcessorRef Clone() const override
    {
        return ORX::NewInstance<SendRenderer>(mRate, mOwner, mFader->Clone(), mPanner->Clone());
    }

    void Run(const Clock& inClock, AudioBuffer& ioBuffer) override
    {
        const UInt32 frames = ioBuffer.GetFrameCount(), panned = mPanner->GetOutputChannels();
        AudioBuffer& faded = mFaded.Get(ioBuffer.GetChannelCount(), frames);
        Copy(ioBuffer, faded);
        mFader->Run(inClock, faded);
        mPanner->Run(inClock, faded, mPanned.Get(panned ? panned : ioBuffer.GetChannelCount(), frames));
    }

private:
    const ORX::ORXUnknownRef mOwner;
    const ProcessorRef mFader;
    const PannerRef mPanner;
    Scratch mFaded, mPanned;
};

// Without a meter it does nothing: a render beside playback would disturb what that shows.
class MeterRenderer final : public Processor {
    ORX_OBJECT(MeterRenderer, Processor)
public:
    MeterRenderer(const FrameRate& inRate, IAudioMeterSetterRef inMeter, const TickTime& inRenderAhead)
        : Processor(inRate), mMeter(std::move(inMeter)), mRenderAhead(inRenderAhead)
    {}

    void Prepare() override
    {
        if (mMeter) mMeter->Prepare(mRenderAhead);
    }
    void Run(const Clock&, AudioBuffer& ioBuffer) override
    {
        if (mMeter) mMeter->ProcessBuffer(ioBuffer);
    }
    void Reset() override
    {
        if (mMeter) mMeter->Reset();
    }
    void Finish() override {}
    bool CanClone() const override { return !mMeter; }
    ProcessorRef Clone() const override { return ORX::NewInstance<MeterRenderer>(mRate, nullptr, mRenderAhead); }

private:
    const IAudioMeterSetterRef mMeter;
    const TickTime mRenderAhead;
};

// An effect that cannot be cloned is shared.
IAudioFilterRef CloneFilter(const IAudioFilterRef& inFilter)
{
    const IAudioFilterRef clone = inFilter->Clone();
    return clone ? clone : inFilter;
}

class FilterRenderer final : public Processor {
    ORX_OBJECT(FilterRenderer, Processor)
public:
    FilterRenderer(const IAudioRenderContextRef& inContext, const FrameRate& inRate, const IAudioFilterRef& inFilter,
                   const RenderableParams& inParams)
        : Processor(inRate), mFilter(inFilter),
          mParams(inContext, inRate, inParams, GetNeutralValues(*inFilter), kBypass), mDelayLine(inFilter->GetDelay())
    {}
    explicit FilterRenderer(const FilterRenderer* inOriginal)
        : Processor(inOriginal->mRate), mFilter(CloneFilter(inOriginal->mFilter)), mParams(inOriginal->mParams),
          mDelayLine(inOriginal->mDelayLine.GetDelay())
    {}

    UInt32 GetDelay() override { return mDelayLine.GetDelay(); }
    void Prepare() override { mParams.Prepare(); }
    void Finish() override { mParams.Finish(); }
    void Reset() override
    {
        mParams.Reset();
        mDelayLine.Clear();
        mSpare.Free();
        mFilter->ResetProcessing();
        mWasBypassed = false;
    }
    bool CanClone() const override { return !mParams.IsLive(); }
    ProcessorRef Clone() const override { return ORX::NewInstance<FilterRenderer>(this); }

    // What comes out is older than what goes in, and so is the time at which the parameters are read.
    void Run(const Clock& inClock, AudioBuffer& ioBuffer) override
    {
        const UInt32 frames = ioBuffer.GetFrameCount();
        AudioBuffer& spare = mSpare.Get(ioBuffer.GetChannelCount(), GetDelay() ? frames : 0);
        const Clock heard = inClock.From(inClock.firstFrame - GetDelay());
        mParams.ForEachStep(heard, frames, [&](UInt32 inFirst, UInt32 inCount, const std::vector<float>& inValues) {
            Window part(ioBuffer, inFirst, inCount);
            const bool isBypassed = inValues[kBypass], wasBypassed = std::exchange(mWasBypassed, isBypassed);
            if (isBypassed) return mDelayLine.Process(part);

            const Clock clock = inClock.From(inClock.firstFrame + inFirst);
            mValues.assign(inValues.begin() + 1, inValues.end());
            if (wasBypassed) StartAgain(clock, spare);
            Window unchanged(spare, inFirst, inCount);
            Copy(part, unchanged);
            mDelayLine.Process(unchanged);
            mFilter->Process(clock.GetTime(), part, mValues);
        });
    }

private:
    static constexpr std::size_t kBypass = 0;

    static std::vector<float> GetNeutralValues(IAudioFilter& inFilter)
    {
        std::vector<float> values(std::size_t(inFilter.GetParamCount()) + 1);
        for (UInt32 index = 0; index + 1 < values.size(); ++index) values[index + 1] = inFilter.GetParamValue(index);
        return values;
    }

    // With the sound that went past the effect while it was off, and is not heard yet.
    void StartAgain(const Clock& inClock, AudioBuffer& outSpare)
    {
        mFilter->ResetProcessing();
        Preroll(GetDelay(), GetDelay(), outSpare.GetFrameCount(), [&](SInt64 inFirst, UInt32 inCount) {
            Window past(outSpare, 0, inCount);
            mDelayLine.Read(UInt32(inFirst), past);
            mFilter->Process(inClock.GetTime(inClock.firstFrame - GetDelay() + inFirst), past, mValues);
        });
    }

    const IAudioFilterRef mFilter;
    ParamReader mParams;
    std::vector<float> mValues; // of the effect alone
    DelayLine mDelayLine;       // always fed, so that switching the effect off does not move the sound
    Scratch mSpare;
    bool mWasBypassed = false;
};

} // namespace

// Processors only hand their rate on to the parameters, so any will do; on a track they go by the track's.

ORX::Result AudioRendererFactory::CreateAudioFaderRenderer(Context inContext, Rate inRate,
                                                           const RenderableParams& inParams,
                                                           IAudioProcessorRef& outProcessor)
{
    return Make<FaderRenderer>(outProcessor, inContext, inRate, inParams);
}

ORX::Result AudioRendererFactory::CreateAudioMeterRenderer(Context inContext, Rate inRate,
                                                           const IAudioMeterSetterRef& inMeter,
                                                           IAudioProcessorRef& outProcessor)
{
    const bool isShown = !inContext->IsIsolated() && RenderContext::Claim(inContext, inMeter);
    return Make<MeterRenderer>(outProcessor, inRate, isShown ? inMeter : nullptr, inContext->GetRenderAhead());
}

ORX::Result AudioRendererFactory::CreateAudioFilterRenderer(Context inContext, Rate inRate,
                                                            const IAudioFilterRef& inFilter,
                                                            const RenderableParams& inParams,
                                                            IAudioProcessorRef& outProcessor)
{
    const IAudioFilterRef filter = RenderContext::Claim(inContext, inFilter) ? inFilter : CloneFilter(inFilter);
    return Make<FilterRenderer>(outProcessor, inContext, inRate, filter, inParams);
}

ORX::Result AudioRendererFactory::CreateAudioSendRenderer(Context inContext, Rate inRate, Owner inSend,
                                                          const RenderableParams& inParams,
                                                          const IAudioPanProcessorRef& inPanner,
                                                          IAudioProcessorRef& outProcessor)
{
    const PannerRef panner = Panner::From(inPanner);
    return Make<SendRenderer>(outProcessor, inRate, inSend,
                              ORX::NewInstance<FaderRenderer>(inContext, inRate, inParams), panner);
}

} // namespace AR
