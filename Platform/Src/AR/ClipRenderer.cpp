#include "ClipRenderer.h"

#include "RenderContext.h"

namespace AR {

namespace {

// Somebody else's generator does not tell, and may have any channel.
UInt32 CountChannels(const Generator& inContent)
{
    const UInt32 channels = inContent.GetFormat().channels;
    return channels ? channels : ChannelCountOf(MF::kAudioChannelType_16);
}

} // namespace

ClipRenderer::ClipRenderer(const Format& inFormat, Generators inContents, Setup inSetup)
    : Generator(inFormat, std::move(inContents)), mSetup(std::move(inSetup)), mIsWholeContent(IsWholeContent())
{}

bool ClipRenderer::IsWholeContent() const
{
    return mInputs.size() == 1 && mInputs[0]->GetFormat().channels == mFormat.channels &&
           mSetup.feeds.size() == mFormat.channels &&
           std::ranges::all_of(mSetup.feeds, [](const Feed& feed) { return feed.inputChannel == feed.clipChannel; });
}

void ClipRenderer::Generate(const TickTime& inTime, AudioBuffer& outBuffer)
{
    if (mIsWholeContent)
        mInputs[0]->Render(inTime + mSetup.start, outBuffer);
    else
        Gather(inTime + mSetup.start, outBuffer);
    Scale(outBuffer, mSetup.gain);
}

void ClipRenderer::Gather(const TickTime& inMediaTime, AudioBuffer& outBuffer)
{
    UInt32 channels = 0;
    for (const GeneratorRef& input : mInputs) channels = std::max(channels, CountChannels(*input));
    AudioBuffer& content = mContent.Get(channels, outBuffer.GetFrameCount());

    Silence(outBuffer);
    std::optional<UInt32> rendered;
    for (const auto& [input, inputChannel, clipChannel] : mSetup.feeds) {
        if (std::exchange(rendered, input) != input) mInputs[input]->Render(inMediaTime, content);
        if (content.IsSilent() || clipChannel >= outBuffer.GetChannelCount()) continue;
        std::copy_n(content.GetChannel(inputChannel), content.GetFrameCount(), outBuffer.GetChannel(clipChannel));
    }
}

GeneratorRef ClipRenderer::CreateCopy(Generators inInputs) const
{
    return ORX::NewInstance<ClipRenderer>(mFormat, std::move(inInputs), mSetup);
}

ORX::Result AudioRendererFactory::CreateAudioClipRenderer(Context inContext, Rate inRate,
                                                          const AudioGeneratorMap& inContents,
                                                          MF::AudioChannelType inChannelType, Time inStart,
                                                          float inGain, IAudioGeneratorRef& outGenerator)
{
    const auto format = MakeFormat(inContext, inRate, inChannelType);
    if (!format) return ORX::kResult_Failure;

    Generators contents;
    ClipRenderer::Setup setup{{}, inStart, inGain};
    for (const auto& [generator, channelMap] : inContents) {
        const auto input = UInt32(contents.size());
        const UInt32 channels = CountChannels(*contents.emplace_back(Generator::From(generator)));
        for (const auto& [clipChannel, channel] : channelMap)
            if (clipChannel < format->channels)
                setup.feeds.push_back({input, channel < channels ? UInt32(channel) : 0, UInt32(clipChannel)});
    }
    return Make<ClipRenderer>(outGenerator, *format, std::move(contents), std::move(setup));
}

} // namespace AR
