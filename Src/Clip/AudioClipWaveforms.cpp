#include <algorithm>
#include <cmath>

#include "AR/AudioPrefetch.h"
#include "Audio/AudioChannelType.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/BackendLock.h"
#include "BE/Host/AudioPreview.h"
#include "BE/Sequence/IAudioTrackGroup.h"
#include "BE/Sequence/ISequence.h"
#include "BE/Sequence/ITrackGroup.h"
#include "Clip/AudioClip.h"
#include "Clip/ClipSources.h"

namespace BE {

using kelmediatypes::TickTime;

namespace {

constexpr ORX::SInt64 kPrerollFrames = 65536;

AR::IAudioWaveformBufferRef CreateBuffer(std::size_t inChannelCount, ORX::UInt64 inEntryCount)
{
    const AR::IAudioWaveformBufferRef buffer = AR::AudioWaveformQueue::CreateAudioWaveformBuffer();
    buffer->GetChannels().assign(inChannelCount, std::vector<ORX::UInt32>(inEntryCount));
    return buffer;
}

// Who draws the waveform of a content, and the sound that may have to be fetched for it.
struct Painter {
    AR::IAudioWaveformGeneratorRef generator;
    AR::IAudioSourceRef sound;
    bool isFlatWithout = true; // else there will be no waveform without a generator
};

Painter FindPainter(const IMediaContent& inContent)
{
    const Deprecated::IMediaRef media = inContent.GetMedia();
    if (!media || media->GetMediaState(true) != kMediaState_Online) return {};
    const Deprecated::IAudioStreamRef stream = GetAudioStream(media);
    if (!stream) return {};
    const AR::IAudioSourceRef sound(Deprecated::IMediaStreamRef(stream)->GetSourceRef());
    return {sound ? AR::IAudioWaveformGeneratorRef(stream->GetWaveformSource()) : nullptr, sound};
}

// A sequence has a waveform once its sound has been rendered.
Painter FindPainter(const ISequenceContent& inContent)
{
    const IAudioTrackGroupRef tracks(inContent.GetSequence()->GetTrackGroup(kMediaType_Audio));
    const AR::IAudioWaveformGeneratorRef generator =
        inContent.IsMulticam() ? tracks->GetClipTrackWaveformSource(inContent.GetSelectedTrackIndex())
                               : tracks->GetMixWaveformSource();
    IAudioPreviewSourceRef preview;
    if (generator && inContent.IsMulticam())
        tracks->GetMulticamPreviewSource(preview, inContent.GetSelectedTrackIndex());
    return {generator, AR::IAudioSourceRef(preview), false};
}

Painter FindPainter(const IContentRef& inContent)
{
    if (!inContent) return {};
    const IMediaContentRef media(inContent);
    return media ? FindPainter(*media) : FindPainter(*ISequenceContentRef(inContent));
}

ORX::UInt32 Amplify(ORX::UInt32 inEntry, float inGain)
{
    const auto amplify = [=](ORX::UInt32 inHalf) -> ORX::UInt32 {
        const float value = std::int16_t(inHalf) * inGain;
        return std::isnan(value) ? 0 : std::uint16_t(std::int16_t(std::clamp(value, -32768.0f, 32767.0f)));
    };
    return amplify(inEntry) | amplify(inEntry >> 16) << 16;
}

class Counted {
public:
    explicit Counted(std::atomic<ORX::UInt32>& ioCount) : mCount(ioCount) { ++mCount; }
    ~Counted() { --mCount; }
    Counted(const Counted&) = delete;

private:
    std::atomic<ORX::UInt32>& mCount;
};

} // namespace

// What a waveform is drawn from: for each content its painter, and where in the clip its sound goes.
struct AudioClip::Sketch {
    struct Part {
        Painter painter;
        Time offset;
        ORX::UInt32 width = 0; // the number of its channels
        std::map<ORX::UInt64, ORX::UInt64> channels;
    };
    std::vector<Part> parts;
    float gain;
};

// The first sound that has to be fetched before a waveform can be finished.
struct AudioClip::MissingSound {
    AR::IAudioSourceRef sound;
    TickTime start, end;

    void Fetch(const TickTime& inPreroll, const AR::IAudioPrefetchNotifyRef& inNotify) const
    {
        const TickTime from = std::max(start - inPreroll, kelmediatypes::kTime_Zero);
        const ORX::SInt64 frames = sound && end > from ? (end - from).ToFrame64(sound->GetFrameRate()) : 0;
        AR::AudioPrefetch::PrefetchAudio(AR::IAsyncAudioSourceRef(sound), from, frames, false, inNotify);
    }
};

void AudioClip::CreateWaveformBuffer(AR::IAudioWaveformBufferRef& outBuffer, ORX::UInt64 inEntryCount,
                                     ORX::UInt64 inCreationValue)
{
    outBuffer = CreateBuffer(GetChannels().size(), inEntryCount);
    outBuffer->SetCreationValue(inCreationValue);
}

void AudioClip::RequestWaveform(const Time& inStart, const Time& inEnd, const AR::IAudioWaveformBufferRef& inBuffer)
{
    RequestWaveform(inStart, inEnd, inBuffer, nullptr);
}

void AudioClip::RequestWaveform(const Time& inStart, const Time& inEnd, const AR::IAudioWaveformBufferRef& inBuffer,
                                const AR::IAudioWaveformWaitableGateHolderRef& inGate)
{
    KEL_REQUIRE(inEnd > inStart);
    const ORX::UInt64 entryCount = inBuffer->GetEntryCount();

    // What is missing is left to the queued request: a second one would still write when the gate is open.
    std::optional<MissingSound> missing;
    if (mWaveformsUnderWay == 0) DrawWaveform(inStart, inEnd, entryCount, inBuffer, true, nullptr, missing);

    if (!inBuffer->IsAbandoned() && (missing || inBuffer->GetFilledCount() != entryCount)) {
        // It gives up by itself when nobody runs it.
        const ORX::IThreadedQueueRequestRef request =
            AR::AudioWaveformRequest::CreateAudioWaveformRequest(this, inStart, inEnd, entryCount, inBuffer, inGate);
        if (const auto queue = AR::AudioWaveformQueue::GetQueue()) queue->QueueRequest(request);
        return;
    }
    if (inGate) inGate->Open();
}

ORX::Result AudioClip::GenerateWaveform(const Time& inStart, const Time& inEnd, ORX::UInt64 inEntryCount,
                                        const AR::IAudioWaveformBufferRef& inBuffer, bool inFlag,
                                        const AR::IAudioWaveformWaitableGateHolderRef& inGate, Time& outReadUntil)
{
    std::optional<MissingSound> missing;
    const ORX::Result result = DrawWaveform(inStart, inEnd, inEntryCount, inBuffer, inFlag, inGate, missing);
    if (!missing) return result;
    outReadUntil = inStart + missing->end - missing->start;

    const AR::IAudioPrefetchNotifyRef again(
        AR::AudioWaveformRequest::CreateAudioWaveformRequest(this, inStart, inEnd, inEntryCount, inBuffer, inGate));
    missing->Fetch(Time(kPrerollFrames, GetFrameRate()), again); // and the next one then
    return result;
}

// The document may change while the waveform is drawn, so all that is asked of it is asked here.
AudioClip::Sketch AudioClip::MakeSketch() const
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    Sketch sketch{{}, GetGain()};
    for (const auto& [content, channels] : GetFeeds()) {
        Sketch::Part& part = sketch.parts.emplace_back(FindPainter(content));
        part.channels = channels;
        if (!content) continue;
        part.width = AudioChannelTypeToChannelCount(IAudioRenderableRef(content)->GetChannelType());
        part.offset = GetStartOfPiece(*content);
    }
    return sketch;
}

ORX::Result AudioClip::DrawWaveform(const Time& inStart, const Time& inEnd, ORX::UInt64 inEntryCount,
                                    const AR::IAudioWaveformBufferRef& inBuffer, bool inFlag,
                                    const AR::IAudioWaveformWaitableGateHolderRef& inGate,
                                    std::optional<MissingSound>& outMissing)
{
    const Counted underWay(mWaveformsUnderWay);
    const Sketch sketch = MakeSketch();
    auto& output = inBuffer->GetChannels();
    ORX::Result result = 0;
    ORX::UInt64 filledCount = inEntryCount; // as far as all channels are
    bool isAbandoned = false;

    for (const auto& [painter, offset, width, channels] : sketch.parts) {
        const AR::IAudioWaveformBufferRef part = CreateBuffer(std::max(width, 1u), inEntryCount);
        if (painter.generator) {
            Time readUntil; // The gate stays here: it would be opened when only this part is drawn.
            result = painter.generator->GenerateWaveform(inStart + offset, inEnd + offset, inEntryCount, part, inFlag,
                                                         nullptr, readUntil);
            if (result == AR::kResult_WaveformNotReady && !outMissing)
                outMissing = {painter.sound, inStart + offset, readUntil};
        } else if (painter.isFlatWithout) {
            part->SetFilledCount(inEntryCount);
        } else {
            part->SetAbandoned(true);
        }

        // The clip may have got more channels since the buffer was made.
        for (const auto& [clipChannel, sourceChannel] : channels) {
            if (clipChannel >= output.size()) continue;
            const auto& entries = part->GetChannels().at(sourceChannel < width ? sourceChannel : 0);
            output[clipChannel].resize(entries.size());
            std::ranges::transform(entries, output[clipChannel].begin(),
                                   [&](ORX::UInt32 inEntry) { return Amplify(inEntry, sketch.gain); });
        }
        if (part->HasUpdate()) inBuffer->NotifyUpdate();
        isAbandoned |= part->IsAbandoned();
        filledCount = std::min(filledCount, part->GetFilledCount());
    }
    inBuffer->SetAbandoned(isAbandoned);
    inBuffer->SetFilledCount(filledCount);

    if (!outMissing) {
        if (inGate) inGate->Open();
        ORX::StationUtils::PostMessageToUIThread(inBuffer->GetStationName(),
                                                 AR::AudioWaveformUpdate(inBuffer->GetID()));
    }
    return result;
}

} // namespace BE
