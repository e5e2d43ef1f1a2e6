/*
 * Gives a media stream its audio side: the frame rate and channel type in force, a renderer for
 * the importer's audio source, and the values for the render hash. Renderer and hash take the rate
 * and channel type from the same two getters, so they agree on them. With no importer stream
 * attached, the stream renders silence.
 */
#include "Stream/AudioMediaStream.h"

#include "AR/AudioRendererFactory.h"
#include "Audio/StackAudioRenderContextDescender.h"
#include "BE/Audio/AudioHashAccumulator.h"
#include "Stream/OverriddenProperties.h"

namespace BE {

AudioMediaStream::AudioMediaStream() : MediaStream(ORX::NewInstance<OverriddenAudioProperties>()) {}

IMediaStreamRef AudioMediaStream::Create(const ImporterHost::IMediaStreamRef& inStream)
{
    const auto stream = ORX::NewInstance<AudioMediaStream>();
    stream->AttachImporterStream(inStream);
    return stream;
}

void AudioMediaStream::Serialize(Archive& ar)
{
    Node::SerializePart(ar);
    ar.Ref("ORProps", mOverriddenValues);
    // A reference that is missing or of another class after the read gives way to an empty audio
    // set, because MediaStream::GetOverriddenValues needs an object to clone.
    ar.AfterRead([this] {
        if (!ORX::InterfaceRef<OverriddenAudioProperties>(mOverriddenValues))
            mOverriddenValues = ORX::NewInstance<OverriddenAudioProperties>();
    });
}

void AudioMediaStream::GetFrameRate(kelmediatypes::FrameRate& outRate) const
{
    const auto rate = GetInForce(&IMediaSourceProperties::GetFrameRate);
    outRate = rate.mIsSet ? rate.mValue : kelmediatypes::kFrameRate_Audio48000;
}

MF::AudioChannelType AudioMediaStream::GetChannelType() const
{
    const auto count = GetInForce(&Audio::GetChannelCount);
    // A count that is unset or fits neither type ends as mono: 2 gives stereo, 6 gives 5.1, but 4
    // gives mono.
    for (const MF::AudioChannelType type : {MF::kAudioChannelType_Stereo, MF::kAudioChannelType_51})
        if (count.mIsSet && count.mValue == AR::ChannelCountOf(type)) return type;
    return MF::kAudioChannelType_Mono;
}

ORX::Result AudioMediaStream::CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                             AR::IAudioGeneratorRef& outGenerator)
{
    const StackAudioRenderContextDescender descender(inContext);
    if (!mImporterStream) return AR::AudioRendererFactory::CreateSilentRenderer(GetChannelType(), outGenerator);

    const ImporterHost::IAudioSourceProviderRef source(mImporterStream->GetAudioSource(0));
    kelmediatypes::FrameRate rate;
    GetFrameRate(rate);
    return AR::AudioRendererFactory::CreateAudioSourceRenderer(inContext, rate, source->GetBufferedSource(),
                                                               GetChannelType(), AR::kAllChannels, 1.0,
                                                               IMediaStreamRef(this), outGenerator);
}

// The ID is renewed whenever an importer stream is attached, so attaching the same one again still
// changes the hash. The flag is ignored.
void AudioMediaStream::AppendToRenderHash(AudioHashAccumulator& ioHash, bool)
{
    kelmediatypes::FrameRate rate;
    GetFrameRate(rate);
    ioHash.AddValue(mImporterStreamID);
    ioHash.AddValue(rate);
    ioHash.AddValue(GetChannelType());
}

} // namespace BE
