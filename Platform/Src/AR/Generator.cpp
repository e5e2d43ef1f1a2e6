/*
 * Takes generators through being placed, prepared, rendered, rested, cloned and finished, while
 * what they play is left to Generate. Render compares the rate of the format with that of the
 * place and, where they differ, puts a converter in between, which calls Generate for the source
 * frames it needs. That converter is made at the first such render and stays until Place or a rest
 * drops it. Preparing, finishing, resting and cloning go on to the inputs.
 */
#include "Generator.h"

#include <limits>

#include "RenderContext.h"

namespace AR {

namespace {

class ForeignGenerator final : public Generator {
    ORX_OBJECT(ForeignGenerator, Generator)
public:
    // The empty format has no rate to convert from, so Render hands each block straight on. The
    // false keeps CloneGenerator, here and in a generator that has this one as its input, from
    // reaching CreateCopy, which has nothing to give.
    explicit ForeignGenerator(IAudioGenerator& inGenerator) : Generator({}, {}, false), mGenerator(&inGenerator) {}

private:
    void Generate(const TickTime& inTime, AudioBuffer& outBuffer) override { mGenerator->Render(inTime, outBuffer); }
    GeneratorRef CreateCopy(Generators) const override { return {}; }
    void OnPrepare() override { mGenerator->Prepare(); }
    void OnFinish() override { mGenerator->Finish(); }

    const IAudioGeneratorRef mGenerator;
};

class SilentRenderer final : public Generator {
    ORX_OBJECT(SilentRenderer, Generator)
public:
    explicit SilentRenderer(UInt32 inChannels) : Generator({{}, inChannels}) {}
    bool IsSilent() override { return true; }

private:
    void Generate(const TickTime&, AudioBuffer& outBuffer) override { Silence(outBuffer); }
    GeneratorRef CreateCopy(Generators) const override { return ORX::NewInstance<SilentRenderer>(mFormat.channels); }
};

} // namespace

// The check reads the member, as the argument has been moved from by then. This needs mInputs to
// be declared before mCanClone.
Generator::Generator(const Format& inFormat, Generators inInputs, bool inCanClone)
    : mFormat(inFormat), mInputs(std::move(inInputs)),
      mCanClone(inCanClone && std::ranges::all_of(mInputs, [](const auto& input) { return input->CanClone(); }))
{}

GeneratorRef Generator::From(const IAudioGeneratorRef& inGenerator)
{
    if (GeneratorRef ours{inGenerator}) return ours;
    return ORX::NewInstance<ForeignGenerator>(*inGenerator);
}

// An item is also the input of its transitions, so both calls may come several times.
void Generator::Prepare()
{
    // The flag changes before the inputs are reached, and OnPrepare runs once until Finish clears
    // it.
    if (std::exchange(mIsPrepared, true)) return;
    for (const GeneratorRef& input : mInputs) input->Prepare();
    OnPrepare();
}

void Generator::Finish()
{
    if (!std::exchange(mIsPrepared, false)) return;
    for (const GeneratorRef& input : mInputs) input->Finish();
    OnFinish();
}

void Generator::Render(const TickTime& inTime, AudioBuffer& outBuffer)
{
    if (outBuffer.GetFrameCount() == 0) return;
    if (mPlace.rate == mFormat.rate || !IsRate(mPlace.rate) || !IsRate(mFormat.rate))
        return Generate(inTime, outBuffer);

    if (!mConverter) {
        // The converter counts its frames from the zero, so its grid does not depend on where a
        // render starts. Generate adds the zero itself where it needs it, hence it is taken off
        // here.
        const auto read = [this](SInt64 inFrame, AudioBuffer& out) {
            Generate(TickTime(inFrame, mFormat.rate) - GetZero(), out);
        };
        mConverter = std::make_unique<ConvertingReader>(
            FrameSource{read, GetChannelsFor(outBuffer), mFormat.blockFrames}, mFormat.rate, mPlace.rate);
    }
    // From 44100 to 48000 frames a second, one second after the zero is frame 48000 here, which
    // the converter makes from the source around frame 44100.
    mConverter->Read(FrameFrom(inTime + GetZero(), mPlace.rate), outBuffer);
}

void Generator::RenderOnTrack(const TickTime& inTime, AudioBuffer& outBuffer)
{
    Render(inTime, outBuffer);
    if (mFormat.channels != 1 || outBuffer.GetChannelCount() < 2 || outBuffer.IsSilent()) return;
    float* const left = outBuffer.GetChannel(0);
    float* const right = outBuffer.GetChannel(1);
    for (UInt32 frame = 0; frame < outBuffer.GetFrameCount(); ++frame) right[frame] = left[frame] *= kHalfPower;
}

void Generator::Place(const TickTime& inStart, const TickTime& inEnd, const TickTime& inOrigin, const FrameRate& inRate)
{
    // Rounds down, also below zero, so that two items that share a cut share its frame as well.
    // The origin stays exact.
    const auto align = [&](const TickTime& inTime) {
        return IsRate(inRate) ? TickTime(FrameAt(inTime, inRate), inRate) : inTime;
    };
    mPlace = {align(inStart), align(inEnd), inOrigin, inRate};
    mConverter.reset();
}

UInt32 Generator::GetFrameCount()
{
    if (!IsRate(mPlace.rate)) return 0;
    const SInt64 frames = FrameAt(mPlace.end, mPlace.rate) - FrameAt(mPlace.start, mPlace.rate);
    // An end before the start counts as 0 frames.
    return UInt32(std::clamp<SInt64>(frames, 0, std::numeric_limits<UInt32>::max()));
}

UInt32 Generator::GetChannelsFor(const AudioBuffer& inBuffer) const
{
    return mFormat.channels ? mFormat.channels : inBuffer.GetChannelCount();
}

void Generator::GoOnFrom(Generator& inBefore)
{
    // Inputs are paired by their index; those without a partner are left as they are.
    for (std::size_t index = 0; index < std::min(mInputs.size(), inBefore.mInputs.size()); ++index)
        mInputs[index]->GoOnFrom(*inBefore.mInputs[index]);
}

void Generator::Rest()
{
    RestAlone();
    for (const GeneratorRef& input : mInputs) input->Rest();
}

void Generator::RestAlone()
{
    mConverter.reset();
    OnRest();
}

GeneratorRef Generator::Clone() const
{
    Generators inputs;
    inputs.reserve(mInputs.size());
    for (const GeneratorRef& input : mInputs) inputs.push_back(input->Clone());
    return CloneWith(std::move(inputs));
}

GeneratorRef Generator::CloneWith(Generators inInputs) const
{
    // The clone gets the place, but neither the prepared state nor the converter: it has to be
    // prepared on its own.
    GeneratorRef clone = CreateCopy(std::move(inInputs));
    clone->mPlace = mPlace;
    return clone;
}

std::optional<Format> MakeFormat(const IAudioRenderContextRef& inContext, const FrameRate& inRate,
                                 MF::AudioChannelType inChannelType)
{
    const Format format{inRate, ChannelCountOf(inChannelType), inContext->GetBlockFrames()};
    if (!IsRate(inRate) || format.channels == 0) return {};
    return format;
}

IAudioTrackRenderableItemRef CreateSilentAudioTrackRenderableItem(const TickTime& inStart, const TickTime& inEnd,
                                                                  const FrameRate& inRate)
{
    const IAudioTrackRenderableItemRef item = ORX::NewInstance<SilentRenderer>(0u);
    item->Place(inStart, inEnd, inStart, inRate);
    return item;
}

// Media that is offline may have no layout, and is still to be played.
ORX::Result AudioRendererFactory::CreateSilentRenderer(MF::AudioChannelType inChannelType,
                                                       IAudioGeneratorRef& outGenerator)
{
    return Make<SilentRenderer>(outGenerator, ChannelCountOf(inChannelType));
}

} // namespace AR
