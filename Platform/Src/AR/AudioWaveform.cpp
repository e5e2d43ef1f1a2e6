#include "AR/AudioWaveform.h"

#include <algorithm>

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

    // How far its sound had come when it was to be filled. It is stuck while that stays as it is.
    void NoteProgress(const TickTime& inReadUntil)
    {
        const std::pair progress(inReadUntil, GetFilledCount());
        mIsFast = inReadUntil - mProgress.first >= TickTime(0.25);
        mIsStuck = std::exchange(mProgress, progress) == progress;
    }
    bool IsStuck() const { return mIsStuck; }

    // Answers the pause until then. Sound that is conformed meanwhile has another piece at every moment, so they are
    // asked for 2 ms apart. One that took longer to fetch, or brought a quarter of a second, needs no pause.
    std::chrono::milliseconds PlanNextPiece()
    {
        using namespace std::chrono;
        if (mIsFast) return {};
        const auto now = steady_clock::now();
        mNextPiece = std::max(now, mNextPiece + milliseconds(2));
        return ceil<milliseconds>(mNextPiece - now);
    }

private:
    static inline std::atomic<UInt32> sLastID = 0;

    const UInt32 mID = ++sLastID;
    std::vector<std::vector<UInt32>> mChannels;
    std::atomic<UInt64> mFilledCount = 0;
    std::atomic<bool> mIsAbandoned = false, mHasUpdate = false, mIsStuck = false, mIsFast = false;
    std::pair<TickTime, UInt64> mProgress;            // for the queue alone
    std::chrono::steady_clock::time_point mNextPiece; // for the request that is under way
};

constexpr std::chrono::milliseconds kPauseBetweenQuestions(50); // a host may have hours of sound to draw

bool Enqueue(const ORX::IThreadedQueueRequestRef& inRequest, std::chrono::milliseconds inPause = {})
{
    const auto queue = AudioWaveformQueue::GetQueue();
    return queue && queue->QueueRequestAfter(inPause, inRequest);
}

// An exception that left a request would end the process.
class WaveformRequest final : public ORX::IThreadedQueueRequest, public IAudioPrefetchNotify {
    ORX_OBJECT(WaveformRequest, ORX::IThreadedQueueRequest, IAudioPrefetchNotify, WaveformRequest)
    ORX_INTERFACE_ID(WaveformRequest, "8d5c2f0e-6b1a-4c37-9e42-7f30a1d9b865")
public:
    struct Order {
        IAudioWaveformGeneratorRef generator;
        TickTime start, end;
        UInt64 entryCount;
        IAudioWaveformBufferRef buffer;
        IAudioWaveformWaitableGateHolderRef gate;
    };
    explicit WaveformRequest(Order inOrder) : mOrder(std::move(inOrder)) {}
    ~WaveformRequest() override
    {
        if (mIsDue) GiveUp(); // a queue that stops drops those that have not begun
    }

    void Process() override
    try {
        mIsDue = false;
        TickTime readUntil;
        mOrder.generator->GenerateWaveform(mOrder.start, mOrder.end, mOrder.entryCount, mOrder.buffer, false,
                                           mOrder.gate, readUntil);
        if (mBuffer) mBuffer->NoteProgress(readUntil);
    } catch (...) {
        GiveUp();
    }

    void PrefetchDone() override
    {
        mIsDue = true;
        const bool isStuck = !mBuffer || mBuffer->IsStuck();
        if (!Enqueue(this, isStuck ? kPauseBetweenQuestions : mBuffer->PlanNextPiece())) GiveUp();
    }

    void GiveUp()
    {
        mIsDue = false;
        if (mOrder.buffer) mOrder.buffer->SetAbandoned(true);
        if (mOrder.gate) mOrder.gate->Open();
    }

private:
    const Order mOrder;
    WaveformBuffer* const mBuffer = dynamic_cast<WaveformBuffer*>(mOrder.buffer.Get()); // none if it is the host's
    bool mIsDue = true;
};

class PrefetchRequest final : public ORX::IThreadedQueueRequest {
    ORX_OBJECT(PrefetchRequest, ORX::IThreadedQueueRequest)
public:
    PrefetchRequest(IAsyncAudioSourceRef inSource, const TickTime& inStart, UInt64 inFrames,
                    IAudioPrefetchNotifyRef inNotify)
        : mSource(std::move(inSource)), mStart(inStart), mFrames(inFrames), mNotify(std::move(inNotify))
    {}

    // A waveform that asked again for sound that cannot be read would ask for ever. Anybody else finds out by reading.
    void Process() override
    {
        const ORX::InterfaceRef<WaveformRequest> waveform(mNotify);
        if (!Fetch() && waveform)
            waveform->GiveUp();
        else if (mNotify)
            mNotify->PrefetchDone();
    }

private:
    bool Fetch() const
    try {
        return !mSource || ORX::ResultSucceeded(mSource->Prefetch(mStart, mFrames));
    } catch (...) {
        return false;
    }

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
