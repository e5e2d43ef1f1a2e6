#include <cmath>

#include "Generator.h"
#include "RenderContext.h"

namespace AR {

namespace {

// How many frames of a source one frame of its renderer takes.
struct Step {
    UInt64 frames = 1, per = 1;
};

std::optional<Step> MakeStep(const FrameRate& inSourceRate, const FrameRate& inRate, double inSpeed)
{
    if (inSpeed == 1) return Step{UInt64(inRate.GetTicksPerFrame()), UInt64(inSourceRate.GetTicksPerFrame())};
    constexpr double kPrecision = 0x1p40, kLargest = 0x1p62;
    const double frames = std::round(inSpeed * inSourceRate.GetValue() / inRate.GetValue() * kPrecision);
    if (!(frames >= 1 && frames < kLargest)) return {};
    return Step{UInt64(frames), UInt64(kPrecision)};
}

// Plays a file.
class SourceRenderer final : public Generator, public IAudioItemOffset {
    ORX_OBJECT(SourceRenderer, Generator, IAudioItemOffset)
public:
    struct Setup {
        IAudioRenderContextRef context;
        IBufferedAudioSourceRef source;
        ORX::ORXUnknownRef owner;
        UInt32 sourceChannels;
        std::optional<UInt32> singleChannel;
        Step step;
        TickTime offset;
    };
    SourceRenderer(const Format& inFormat, Setup inSetup) : Generator(inFormat), mSetup(std::move(inSetup)) {}

    void SetOffset(const TickTime& inOffset) override { mSetup.offset = inOffset; }
    const ORX::ORXUnknown* GetOwner() const override { return mSetup.owner.Get(); }

private:
    void Generate(const TickTime& inTime, AudioBuffer& outBuffer) override
    {
        const SInt64 frame = FrameFrom(inTime - mSetup.offset, mFormat.rate);
        if (mSetup.step.frames == mSetup.step.per) return ReadChannels(frame, outBuffer);
        if (!mConverter) {
            const FrameSource source{std::bind_front(&SourceRenderer::ReadChannels, this), mFormat.channels,
                                     mFormat.blockFrames};
            mConverter = std::make_unique<ConvertingReader>(source, mSetup.step.frames, mSetup.step.per);
        }
        mConverter->Read(frame, outBuffer);
    }

    void ReadChannels(SInt64 inFrame, AudioBuffer& outBuffer)
    {
        if (!mSetup.singleChannel && outBuffer.GetChannelCount() == mSetup.sourceChannels)
            return Read(inFrame, outBuffer);

        AudioBuffer& all = mAllChannels.Get(mSetup.sourceChannels, outBuffer.GetFrameCount());
        Read(inFrame, all);
        if (!mSetup.singleChannel) return Copy(all, outBuffer);
        Silence(outBuffer);
        if (outBuffer.GetChannelCount() > 0)
            std::copy_n(all.GetChannel(*mSetup.singleChannel), all.GetFrameCount(), outBuffer.GetChannel(0));
    }

    void Read(SInt64 inFrame, AudioBuffer& outBuffer)
    {
        const ORX::Result result = mSetup.source->Read(inFrame, outBuffer);
        if (ORX::ResultSucceeded(result)) return;
        outBuffer.Zero();
        mSetup.context->NoteError(result);
    }

    GeneratorRef CreateCopy(Generators) const override { return ORX::NewInstance<SourceRenderer>(mFormat, mSetup); }
    void OnRest() override
    {
        mConverter.reset();
        mAllChannels.Free();
    }

    Setup mSetup;
    std::unique_ptr<ConvertingReader> mConverter;
    Scratch mAllChannels;
};

// Plays the part of an input that lies between two boundaries, at another rate.
class ContentRenderer final : public Generator {
    ORX_OBJECT(ContentRenderer, Generator)
public:
    struct Setup {
        FrameRate inputRate;
        bool hasBoundaries;
        TickTime start, end;
        SharedValue selectedInput; // empty: there is just one
    };
    ContentRenderer(const Format& inFormat, Generators inInputs, Setup inSetup)
        : Generator(inFormat, std::move(inInputs)), mSetup(std::move(inSetup))
    {}

private:
    void Generate(const TickTime& inTime, AudioBuffer& outBuffer) override
    {
        if (!mSetup.hasBoundaries) return Convert(FrameFrom(inTime, mFormat.rate), outBuffer);

        const SInt64 first = FrameFrom(inTime + mSetup.start, mFormat.rate), end = first + outBuffer.GetFrameCount();
        const SInt64 from = std::max(first, FrameFrom(mSetup.start, mFormat.rate));
        const SInt64 to = std::min(end, FrameFrom(mSetup.end, mFormat.rate));
        if (from == first && to == end) return Convert(first, outBuffer);
        Silence(outBuffer);
        if (from >= to) return;
        Window inside(outBuffer, UInt32(from - first), UInt32(to - from));
        Convert(from, inside);
    }

    void Convert(SInt64 inFrame, AudioBuffer& outBuffer)
    {
        if (mSetup.inputRate == mFormat.rate) return ReadInput(inFrame, outBuffer);
        if (!mConverter) {
            const FrameSource source{std::bind_front(&ContentRenderer::ReadInput, this), GetChannelsFor(outBuffer),
                                     mFormat.blockFrames};
            mConverter = std::make_unique<ConvertingReader>(source, mSetup.inputRate, mFormat.rate);
        }
        mConverter->Read(inFrame, outBuffer);
    }

    void ReadInput(SInt64 inFrame, AudioBuffer& outBuffer)
    {
        const UInt32 selected = mSetup.selectedInput ? UInt32(mSetup.selectedInput->load()) : 0;
        const UInt32 before = std::exchange(mSelectedBefore, selected);
        if (before != selected && before < mInputs.size()) mInputs[before]->Rest();
        if (selected >= mInputs.size()) return Silence(outBuffer);
        mInputs[selected]->Render(TickTime(inFrame, mSetup.inputRate), outBuffer);
    }

    GeneratorRef CreateCopy(Generators inInputs) const override
    {
        return ORX::NewInstance<ContentRenderer>(mFormat, std::move(inInputs), mSetup);
    }
    void OnRest() override { mConverter.reset(); }

    const Setup mSetup;
    UInt32 mSelectedBefore = 0;
    std::unique_ptr<ConvertingReader> mConverter;
};

struct SourceFormat {
    FrameRate rate;
    MF::AudioChannelType channelType;
};

ORX::Result CreateSourceRenderer(const IAudioRenderContextRef& inContext, const FrameRate& inRate,
                                 IBufferedAudioSource& inSource, const SourceFormat& inSourceFormat,
                                 SInt32 inSingleChannel, double inSpeed, const ORX::ORXUnknownRef& inOwner,
                                 IAudioGeneratorRef& outGenerator)
{
    auto format = MakeFormat(inContext, inRate, inSourceFormat.channelType);
    if (!format || !IsRate(inSourceFormat.rate)) return ORX::kResult_Failure;
    const auto step = MakeStep(inSourceFormat.rate, inRate, inSpeed);
    if (!step) return ORX::kResult_Failure;

    SourceRenderer::Setup setup{inContext, &inSource, inOwner, format->channels, {}, *step, {}};
    if (inSingleChannel != kAllChannels) {
        setup.singleChannel = UInt32(inSingleChannel) < format->channels ? UInt32(inSingleChannel) : 0;
        format->channels = 1;
    }
    return Make<SourceRenderer>(outGenerator, *format, std::move(setup));
}

ORX::Result CreateContentRenderer(const IAudioRenderContextRef& inContext, const FrameRate& inRate,
                                  const AudioGenerators& inInputs, ContentRenderer::Setup inSetup,
                                  IAudioGeneratorRef& outGenerator)
{
    Format format{inRate, 0, inContext->GetBlockFrames()};
    Generators inputs;
    for (const IAudioGeneratorRef& input : inInputs)
        format.channels = std::max(format.channels, inputs.emplace_back(Generator::From(input))->GetFormat().channels);

    // What can never sound needs no rate: media that is offline may have none.
    const bool isSilent = std::ranges::all_of(inputs, [](const GeneratorRef& input) { return input->IsSilent(); });
    if (isSilent) inSetup.inputRate = inRate;
    if (!IsRate(inRate) || !IsRate(inSetup.inputRate)) return ORX::kResult_Failure;
    return Make<ContentRenderer>(outGenerator, format, std::move(inputs), std::move(inSetup));
}

} // namespace

ORX::Result AudioRendererFactory::CreateAudioStreamRenderer(Context inContext, Rate inRate,
                                                            const IAudioSourceRef& inSource, SInt32 inSingleChannel,
                                                            double inSpeed, Owner inOwner,
                                                            IAudioGeneratorRef& outGenerator)
{
    if (!inSource) return CreateSilentRenderer(MF::kAudioChannelType_None, outGenerator);
    return CreateSourceRenderer(inContext, inRate, *IBufferedAudioSourceRef(inSource),
                                {inSource->GetFrameRate(), inSource->GetChannelType()}, inSingleChannel, inSpeed,
                                inOwner, outGenerator);
}

ORX::Result AudioRendererFactory::CreateAudioSourceRenderer(Context inContext, Rate inRate,
                                                            const IBufferedAudioSourceRef& inSource,
                                                            MF::AudioChannelType inChannelType, SInt32 inSingleChannel,
                                                            double inSpeed, Owner inOwner,
                                                            IAudioGeneratorRef& outGenerator)
{
    if (!inSource) return CreateSilentRenderer(inChannelType, outGenerator);
    return CreateSourceRenderer(inContext, inRate, *inSource, {inRate, inChannelType}, inSingleChannel, inSpeed,
                                inOwner, outGenerator);
}

ORX::Result AudioRendererFactory::CreateAudioContentRenderer(Context inContext, Rate inContentRate, Rate inTargetRate,
                                                             const IAudioGeneratorRef& inSource, bool inHasBoundaries,
                                                             Time inStart, Time inEnd, Owner,
                                                             IAudioGeneratorRef& outGenerator)
{
    return CreateContentRenderer(inContext, inTargetRate, {inSource},
                                 {inContentRate, inHasBoundaries, inStart, inEnd, {}}, outGenerator);
}

ORX::Result AudioRendererFactory::CreateAudioContentMulticamRenderer(Context inContext, Rate inContentRate,
                                                                     Rate inTargetRate,
                                                                     const AudioGenerators& inCameras,
                                                                     const SharedValue& inSelectedIndex,
                                                                     bool inHasBoundaries, Time inStart, Time inEnd,
                                                                     IAudioGeneratorRef& outGenerator)
{
    return CreateContentRenderer(inContext, inTargetRate, inCameras,
                                 {inContentRate, inHasBoundaries, inStart, inEnd, Watch(inContext, inSelectedIndex)},
                                 outGenerator);
}

} // namespace AR
