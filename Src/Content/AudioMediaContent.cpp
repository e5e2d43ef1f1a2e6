/*
 * Lets the audio of a media item be played, previewed and hashed as the content of a clip.
 * GetSource chooses between the two possible stream members, and the preview calls are passed
 * straight on to it. For playback the source makes a generator, which CreateAudioRenderer wraps in
 * a content renderer that knows the rates and boundaries. The render hash combines cached digests
 * of the proxy and the source with the span, and ForgetRenderHashes drops those caches.
 */
#include "Content/AudioMediaContent.h"

#include "AR/AudioRendererFactory.h"
#include "Audio/StackAudioRenderContextDescender.h"
#include "BE/Stream/IMediaStream.h"
#include "Media/AudioStream.h"

namespace BE {

using kelmediatypes::FrameRate;

AudioMediaContentRef AudioMediaContent::Create(const Deprecated::IMediaRef& inMedia,
                                               const Deprecated::IAudioStreamRef& inStream)
{
    const auto content = ORX::NewInstance<AudioMediaContent>();
    content->InitMedia(inMedia, Deprecated::IMediaStreamRef(inStream));
    return content;
}

AudioMediaContentRef AudioMediaContent::CreateFromMediaStream(const IMediaStreamRef& inMediaStream)
{
    const auto content = ORX::NewInstance<AudioMediaContent>();
    content->InitMediaStream(inMediaStream);
    return content;
}

IContentRef AudioMediaContent::Clone(bool inQuiet) const
{
    // Nothing is copied here besides what CopyFrom handles, so a new field that clones should keep
    // has to be added there or here.
    const auto clone = ORX::NewInstance<AudioMediaContent>();
    clone->CopyFrom(*this, inQuiet);
    return clone;
}

IAudioRenderableRef AudioMediaContent::GetSource() const
{
    // A media stream takes precedence over the audio stream. The result is null if neither is set,
    // which GetChannelType answers with mono.
    return mMediaStream ? IAudioRenderableRef(mMediaStream) : IAudioRenderableRef(mStream);
}

MF::AudioChannelType AudioMediaContent::GetChannelType() const
{
    const IAudioRenderableRef source = GetSource();
    return source ? source->GetChannelType() : MF::kAudioChannelType_Mono;
}

double AudioMediaContent::GetSpeedRatio(const FrameRate& inTargetRate) const
{
    FrameRate rate;
    GetFrameRate(rate);
    // Equal rates give exactly 1.0 without a division. Otherwise a rate value of 48000 against a
    // target of 24000 gives 2.0, and a stream speed of 1.5 then makes it 3.0.
    const double ratio = rate == inTargetRate ? 1.0 : rate.GetValue() / inTargetRate.GetValue();
    return ratio * (mStream ? GetStream()->GetSpeed() : mMediaStream->GetSpeedRatio());
}

ORX::UInt32 AudioMediaContent::CountPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                                    CountedSequences& ioCounted)
{
    return GetSource()->CountPendingPreviews(inMode, inSequences, ioCounted);
}

void AudioMediaContent::RenderPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                              const IRenderProgressRef& inProgress)
{
    GetSource()->RenderPendingPreviews(inMode, inSequences, inProgress);
}

ORX::UInt64 AudioMediaContent::GetPreviewFilesSize(NestedSequences& ioSequences)
{
    return GetSource()->GetPreviewFilesSize(ioSequences);
}

ORX::Result AudioMediaContent::CopyPreviewFiles(NestedSequences& ioSequences, const kelcore::UTF16String& inFolder)
{
    return GetSource()->CopyPreviewFiles(ioSequences, inFolder);
}

ORX::Result AudioMediaContent::CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                              AR::IAudioGeneratorRef& outGenerator)
{
    return CreateAudioRenderer(inContext, GetStream()->GetFrameRate(), outGenerator);
}

ORX::Result AudioMediaContent::CreateAudioRenderer(const AR::IAudioRenderContextRef& inContext,
                                                   const FrameRate& inTargetRate, AR::IAudioGeneratorRef& outGenerator)
{
    // The descender has to be a named local: it stays in force until the function returns, and so
    // covers the making of the source's renderer. If that fails, its result is returned and
    // outGenerator is not touched.
    const StackAudioRenderContextDescender descender(inContext);
    AR::IAudioGeneratorRef source;
    if (const ORX::Result result = GetSource()->CreateRenderer(inContext, source); !ORX::ResultSucceeded(result))
        return result;

    FrameRate rate;
    GetFrameRate(rate);
    return AR::AudioRendererFactory::CreateAudioContentRenderer(inContext, rate, inTargetRate, source, HasBoundaries(),
                                                                mStartBoundary, mEndBoundary, IContentRef(this),
                                                                outGenerator);
}

void AudioMediaContent::AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce)
{
    // The parts are gathered in an accumulator of their own, and only its digest reaches the
    // caller's. Their order is part of the hash, so changing it changes the hash of unchanged
    // content.
    AudioHashAccumulator own;
    const auto append = [&](CachedDigest& ioDigest, const IAudioRenderableRef& inSource) {
        ioDigest.AppendTo(own, inForce,
                          [&](AudioHashAccumulator& outBytes) { inSource->AppendToRenderHash(outBytes, inForce); });
    };
    if (IsProxyEnabled()) append(mProxyDigest, IAudioRenderableRef(GetProxyMedia()->GetStream(kMediaType_Audio)));
    append(mSourceDigest, GetSource()); // it is heard even then
    AppendSpanTo(own);
    ioHash.AddDigestOf(own);
}

// Both digests are dropped together, since AppendToRenderHash may use either. A further cached
// digest would have to be invalidated here too.
void AudioMediaContent::ForgetRenderHashes()
{
    mSourceDigest.Invalidate();
    mProxyDigest.Invalidate();
}

Deprecated::IMediaStreamRef AudioMediaContent::CreateMissingStream() const
{
    const AudioStreamRef stream = AudioStream::CreateInstance();
    // The stream has no length and covers all channels at 48 kHz. Its sample type is read from the
    // new instance itself and handed back to it.
    stream->Initialize({.mFrameRate = kelmediatypes::kFrameRate_Audio48000,
                        .mDuration = kelmediatypes::kTime_Zero,
                        .mSampleType = stream->GetSampleType()},
                       Deprecated::kAllAudioChannels);
    return stream;
}

kelcore::UTF16String AudioMediaContent::DescribeMissingStream() const
{
    return u"AudioMediaContent did not find a needed audio stream object.";
}

} // namespace BE
