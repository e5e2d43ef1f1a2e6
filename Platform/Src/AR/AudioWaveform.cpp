#include "AR/AudioWaveform.h"

#include "AR/AudioPrefetch.h"
#include "Frames.h"

namespace AR {

namespace {

// The filled count tells another thread which entries it may read.
class WaveformBuffer final : public IAudioWaveformBuffer {
    ORX_OBJECT(WaveformBuffer, IAudioWaveformBuffer)
public:
    std::vector<std::vector<UInt32>>& GetChannels() override { return mChannels; }
    UInt64 GetEntryCount() override { return mChannels.empty() ? 0 : mChannels.front().size(); }
    UInt64 GetFilledCount() override { return mFilledCount; }
    void SetFilledCount(UInt64 inCount) override { mFilledCount = inCount; }
    bool IsAbandoned() override { return mIsAbandoned; }
    void SetAbandoned(bool inAbandoned) override { mIsAbandoned = inAbandoned; }
    bool HasSamples() override { return mFilledCount > 0; }
    bool HasUpdate() override { return mHasUpdate; }
    void NotifyUpdate() override { mHasUpdate = true; }
    ORX::ImmutableString GetStationName() override { return ORX::ImmutableString::CreateStatic("ar.waveform"); }
    UInt32 GetID() override { return mID; }
    void SetCreationValue(UInt64) override {} // nothing gives it back

private:
    static inline std::atomic<UInt32> sLastID = 0;

    const UInt32 mID = ++sLastID;
    std::vector<std::vector<UInt32>> mChannels;
    std::atomic<UInt64> mFilledCount = 0;
    std::atomic<bool> mIsAbandoned = false, mHasUpdate = false;
};

bool Enqueue(const ORX::IThreadedQueueRequestRef& inRequest)
{
    const auto queue = AudioWaveformQueue::GetQueue();
    return queue && queue->QueueRequest(inRequest);
}

// An exception that left a request would end the process.
class WaveformRequest final : public ORX::IThreadedQueueRequest, public IAudioPrefetchNotify {
    ORX_OBJECT(WaveformRequest, ORX::IThreadedQueueRequest, IAudioPrefetchNotify)
public:
    struct Order {
        IAudioWaveformGeneratorRef generator;
        TickTime start, end;
        UInt64 entryCount;
        IAudioWaveformBufferRef buffer;
        IAudioWaveformWaitableGateHolderRef gate;
    };
    explicit WaveformRequest(Order inOrder) : mOrder(std::move(inOrder)) {}

    void Process() override
    try {
        TickTime readUntil;
        mOrder.generator->GenerateWaveform(mOrder.start, mOrder.end, mOrder.entryCount, mOrder.buffer, false,
                                           mOrder.gate, readUntil);
    } catch (...) {
        GiveUp();
    }

    void PrefetchDone() override
    {
        if (!Enqueue(this)) GiveUp();
    }

private:
    void GiveUp() const
    {
        if (mOrder.buffer) mOrder.buffer->SetAbandoned(true);
        if (mOrder.gate) mOrder.gate->Open();
    }

    const Order mOrder;
};

class PrefetchRequest final : public ORX::IThreadedQueueRequest {
    ORX_OBJECT(PrefetchRequest, ORX::IThreadedQueueRequest)
public:
    PrefetchRequest(IAsyncAudioSourceRef inSource, const TickTime& inStart, UInt64 inFrames,
                    IAudioPrefetchNotifyRef inNotify)
        : mSource(std::move(inSource)), mStart(inStart), mFrames(inFrames), mNotify(std::move(inNotify))
    {}

    void Process() override
    {
        try {
            if (mSource) mSource->Prefetch(mStart, mFrames);
        } catch (...) { // whoever waits finds out by reading
        }
        if (mNotify) mNotify->PrefetchDone();
    }

private:
    const IAsyncAudioSourceRef mSource;
    const TickTime mStart;
    const UInt64 mFrames;
    const IAudioPrefetchNotifyRef mNotify;
};

} // namespace

IAudioWaveformBufferRef AudioWaveformQueue::CreateAudioWaveformBuffer() { return ORX::NewInstance<WaveformBuffer>(); }

ORX::IThreadedQueueRequestRef AudioWaveformRequest::CreateAudioWaveformRequest(
    const IAudioWaveformGeneratorRef& inGenerator, const TickTime& inStart, const TickTime& inEnd, UInt64 inEntryCount,
    const IAudioWaveformBufferRef& inBuffer, const IAudioWaveformWaitableGateHolderRef& inGate)
{
    return ORX::NewInstance<WaveformRequest>(
        WaveformRequest::Order{inGenerator, inStart, inEnd, inEntryCount, inBuffer, inGate});
}

void AudioPrefetch::PrefetchAudio(const IAsyncAudioSourceRef& inSource, const TickTime& inStart, UInt64 inFrames, bool,
                                  const IAudioPrefetchNotifyRef& inNotify)
{
    const auto request = ORX::NewInstance<PrefetchRequest>(inSource, inStart, inFrames, inNotify);
    if (!inSource || !Enqueue(request)) request->Process();
}

} // namespace AR
