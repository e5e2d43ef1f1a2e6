#include <cmath>
#include <span>

#include "AR/AudioRendererFactory.h"
#include "BE/Audio/AudioHashAccumulator.h"
#include "BE/Component/IComponentParam.h"
#include "BE/Core/BackendLock.h"
#include "BE/Host/AudioPreview.h"
#include "BE/Media/IMediaStream.h"
#include "Clip/AudioClip.h"
#include "Content/AudioMediaContent.h"
#include "Content/AudioSequenceContent.h"
#include "Core/ProgressStage.h"
#include "KTR/Application.h"

namespace BE {

using kelmediatypes::kTime_Zero;

namespace {

// One channel on two loudspeakers is 3 dB louder. One kind of host wants it so.
constexpr float kMonoAsStereoGain = 0.7071f;
constexpr ORX::SInt32 kApplicationWithPlainMonoAsStereo = 7;

constexpr ORX::UInt32 kPeakBlockFrames = 2048, kPeakBlocksAhead = 4;
constexpr float kUnknownPeak = 1.0f; // normalizing to it changes nothing
constexpr float kCancelledPeak = -1.0f;

IAudioPreviewSourceRef GetConformedAudio(const Deprecated::IAudioStreamRef& inStream)
{
    return IAudioPreviewSourceRef(Deprecated::IMediaStreamRef(inStream)->GetSourceRef());
}

bool IsSoundAtHand(const AudioMediaContentRef& inContent)
{
    if (!inContent) return false;
    if (!inContent->GetStream()) return true; // an importer reads it
    const MF::ISourceRef source = Deprecated::IMediaStreamRef(inContent->GetStream())->GetSourceRef();
    const IAudioPreviewSourceRef conformed(source);
    return source && (!conformed || conformed->IsComplete(false)); // some sound is played as it is
}

float FindLoudest(const AR::AudioBuffer& inBlock, ORX::UInt32 inFrames)
{
    float loudest = 0.0f;
    for (ORX::UInt32 channel = 0; channel < inBlock.GetChannelCount(); ++channel)
        for (const float sample : std::span(inBlock.GetChannel(channel), inFrames))
            loudest = std::max(loudest, std::abs(sample));
    return loudest;
}

// By some points between its keyframes too, which tell how it is bent there.
void AppendSpeedCurve(AudioHashAccumulator& ioHash, const ITimeRemappingRef& inCurve)
{
    if (inCurve->IsIdentity()) return;
    std::vector<kelmediatypes::TickTime> times;
    inCurve->GetSpeedParam()->GetKeyframeTimes(kelmediatypes::kTime_Min, kelmediatypes::kTime_Max, times);
    const MF::ITimeTransformRef transform(inCurve);
    for (kelmediatypes::TickTime before = kTime_Zero; const kelmediatypes::TickTime& time : times) {
        ioHash.AddValue(time);
        for (const double share : {0.75, 0.5, 0.25, 0.0})
            ioHash.AddValue(transform->MapTime(time - (time - before) * share, false));
        before = time;
    }
}

// In native time: the earliest sample of its range.
kelmediatypes::TickTime GetRendererStart(const AudioClip& inClip)
{
    return inClip.GetPlayBackwards() ? inClip.GetNativeSourceDuration() - inClip.GetNativeOutPoint()
                                     : inClip.GetNativeInPoint();
}

struct Span {
    kelmediatypes::TickTime start, end;
};

// What is heard of the source. Speed ramps may turn back and leave the points of the clip, so they are asked as often
// as a player asks them.
Span FindPlayedSpan(MF::ITimeTransform& inRamps, const kelmediatypes::TickTime& inDuration)
{
    constexpr kelmediatypes::TickTime kStep(32, kelmediatypes::kFrameRate_Audio48000);
    Span span{kelmediatypes::kTime_Max, kelmediatypes::kTime_Min};
    for (kelmediatypes::TickTime time; time < inDuration + kStep; time += kStep) {
        const kelmediatypes::TickTime played = inRamps.MapTime(std::min(time, inDuration), false);
        span = {std::min(span.start, played), std::max(span.end, played)};
    }
    return span;
}

} // namespace

void AudioClip::GatherSequenceReferences(NestedSequences& ioSequences)
{
    GetRenderableContent()->GatherSequenceReferences(ioSequences);
}

ORX::UInt32 AudioClip::CountPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                            CountedSequences& ioCounted)
{
    return GetRenderableContent()->CountPendingPreviews(inMode, inSequences, ioCounted);
}

void AudioClip::RenderPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                      const IRenderProgressRef& inProgress)
{
    GetRenderableContent()->RenderPendingPreviews(inMode, inSequences, inProgress);
}

ORX::UInt64 AudioClip::GetPreviewFilesSize(NestedSequences& ioSequences)
{
    return GetRenderableContent()->GetPreviewFilesSize(ioSequences);
}

ORX::Result AudioClip::CopyPreviewFiles(NestedSequences& ioSequences, const kelcore::UTF16String& inFolder)
{
    return GetRenderableContent()->CopyPreviewFiles(ioSequences, inFolder);
}

void AudioClip::RequestConformedAudio()
{
    const AudioMediaContentRef content(GetContent());
    if (!content || !content->GetStream()) return;
    if (const IAudioPreviewSourceRef conformed = GetConformedAudio(content->GetStream())) conformed->RequestConform();
}

ORX::Result AudioClip::CreateRenderer(const AR::IAudioRenderContextRef& inContext, AR::IAudioGeneratorRef& outGenerator)
{
    const std::vector<Feed> feeds = GetFeeds();
    AR::AudioGeneratorMap generators;
    for (const auto& [content, channels] : feeds) {
        if (!content) continue;
        AR::IAudioGeneratorRef generator;
        const AudioSequenceContentRef nested(content);
        const ORX::Result result =
            nested ? nested->CreateAudioRenderer(inContext, GetFrameRate(), generator)
                   : AudioMediaContentRef(content)->CreateAudioRenderer(inContext, GetFrameRate(), generator);
        if (!ORX::ResultSucceeded(result)) return result;
        generators[generator].insert(channels.begin(), channels.end());
    }

    const bool isLowered = IsMonoAsStereo(feeds) && KTR::GetApplicationType() != kApplicationWithPlainMonoAsStereo;
    const float gain = GetGain() * (isLowered ? kMonoAsStereoGain : 1.0f);
    return AR::AudioRendererFactory::CreateAudioClipRenderer(inContext, GetFrameRate(), generators, GetChannelType(),
                                                             GetRendererStart(*this), gain, outGenerator);
}

void AudioClip::AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce)
{
    ioHash.AddDigestOf(CollectRenderHash({GetGain(), GetInPoint(), GetOutPoint()}, inForce));
}

bool AudioClip::GoesOnFrom(AudioClip& inBefore, const Time& inPlayed)
{
    const Time gap = GetInPoint() - inBefore.GetInPoint() - inPlayed, rounding = Time(1, GetFrameRate()) / 512;
    const auto digest = [](AudioClip& inClip) { return inClip.CollectRenderHash({}, false).GetDigest(); };
    return gap <= rounding && gap >= -rounding && digest(*this) == digest(inBefore);
}

AudioHashAccumulator AudioClip::CollectRenderHash(const Cut& inCut, bool inForce)
{
    AudioHashAccumulator own;
    own.AddValue(GetEffectiveSpeed());
    own.AddValue(GetPlayBackwards());
    own.AddValue(GetMaintainAudioPitch());
    own.AddValue(inCut.gain);
    own.AddValue(inCut.in);
    own.AddValue(inCut.out);
    AppendSpeedCurve(own, GetTimeRemapping());

    const std::vector<Feed> feeds = GetFeeds();
    for (const Feed& feed : feeds)
        if (feed.content) IAudioRenderableRef(feed.content)->AppendToRenderHash(own, inForce);
    for (const ChannelSource& source : GetChannels()) own.AddValue(source.channelIndex);

    // The order of the contents does not tell which channels each feeds, nor which are silent.
    if (feeds.size() > 1)
        for (const Feed& feed : feeds)
            for (const auto& [clipChannel, sourceChannel] : feed.channels)
                if (feed.content) own.AddValue(ORX::UInt64(&feed - feeds.data()) << 32 | clipChannel);
    return own;
}

float AudioClip::ComputePeakAmplitude(const IProgressRef& inProgress)
{
    std::unique_lock lock(mLock);
    if (mPeak) return *mPeak;
    const ORX::UInt32 changeCount = mChangeCount;
    lock.unlock();

    const std::optional<float> peak = ScanPeak(inProgress);
    lock.lock();
    if (peak != kCancelledPeak && mChangeCount == changeCount) mPeak = peak;
    return peak.value_or(kUnknownPeak);
}

// Nothing when the sound cannot be read. The renderer of a clip knows no speed, so this runs in native time.
std::optional<float> AudioClip::ScanPeak(const IProgressRef& inProgress)
{
    std::unique_lock lock(GetBackendLock()); // a host may ask on a thread of its own
    if (!IsSoundAtHand(AudioMediaContentRef(GetContent()))) return std::nullopt;
    const Time start = GetRendererStart(*this), length = GetNativeOutPoint() - GetNativeInPoint();
    AR::IAudioRenderContextRef context;
    AR::IAudioGeneratorRef generator;
    AR::AudioRendererFactory::CreateAudioRenderContext(kPeakBlockFrames, false, false, kTime_Zero, length,
                                                       kPeakBlocksAhead, kTime_Zero, {}, {}, false, false, false, false,
                                                       context);
    if (!context || !ORX::ResultSucceeded(CreateRenderer(context, generator))) return std::nullopt;
    context->FinishBuild();

    AR::AudioBuffer block;
    block.Init(ORX::UInt32(std::clamp<std::size_t>(GetChannels().size(), 1, 16)), kPeakBlockFrames);
    const kelmediatypes::FrameRate rate = GetFrameRate();
    const MF::ITimeTransformRef transform = CopyTimeTransform();
    const Time silence = GetSourceDuration() + NativeToClipTime(GetNativeSourceDuration()); // nothing is heard later
    const Time duration = std::min(GetOutPoint(), silence) - GetInPoint();
    lock.unlock();

    const Span span = MF::IsLinear(transform) ? Span{start, start + length} : FindPlayedSpan(*transform, duration);
    const ORX::SInt64 frames = std::max(span.end - span.start, kTime_Zero).ToFrame64(rate);
    ProgressStage stage(inProgress, 1, frames / kPeakBlockFrames + 1);
    float peak = 0.0f;
    bool isCancelled = false;
    generator->Prepare();
    for (ORX::SInt64 frame = 0; frame < frames && !isCancelled; frame += kPeakBlockFrames) {
        generator->Render(span.start - start + Time(frame, rate), block);
        peak = std::max(peak, FindLoudest(block, ORX::UInt32(std::min<ORX::SInt64>(kPeakBlockFrames, frames - frame))));
        isCancelled = stage.Step(1);
    }
    generator->Finish();
    if (isCancelled) return kCancelledPeak;
    return ORX::ResultSucceeded(context->GetError()) ? std::optional(peak) : std::nullopt;
}

} // namespace BE
