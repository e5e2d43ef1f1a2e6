#pragma once
#include <atomic>
#include <vector>

#include "Audio/WaveFile.h"
#include "BE/Audio/IAudioFileWriter.h"
#include "ORX/WorkQueue.h"

namespace BE {

// The producer fills a ring of frames, and a thread of the writer's own empties it block by block. Each of them moves
// one of the two counts, so the ring needs no lock.
class AudioFileWriter final : public IAudioFileWriter {
    ORX_OBJECT(AudioFileWriter, IAudioFileWriter)
public:
    static constexpr ORX::UInt32 kRingFrames = 1 << 19, kBlockFrames = 1 << 16;

    explicit AudioFileWriter(ORX::UInt32 inLargestSize = WaveFile::kLargestSize);
    ~AudioFileWriter() override;

    ORX::Result Open(const kelcore::UTF16String& inPath, ORX::UInt32 inNumChannels,
                     const kelmediatypes::FrameRate& inRate);

    bool Write(const AR::AudioBuffer& inBuffer) override;
    ORX::UInt32 Close() override;
    kelcore::UTF16String GetPath() const override { return mFile.GetPath(); }
    ORX::Result GetStatus() const override { return mStatus; }

private:
    class Worker;

    void Interleave(const AR::AudioBuffer& inBuffer, ORX::UInt32 inFirst, ORX::UInt32 inCount);
    bool IsBlockDue() const { return mFramesTaken - mFramesStored > kBlockFrames; }
    void StoreDueBlocks();
    void Store(ORX::UInt64 inFrames);
    void NoteResult(ORX::Result inResult);

    WaveFile mFile; // the worker's until the queue has stopped
    ORX::UInt32 mNumChannels = 0;
    std::vector<float> mRing;
    std::atomic<ORX::UInt64> mFramesTaken = 0, mFramesStored = 0; // from the beginning
    std::atomic<ORX::Result> mStatus = ORX::kResult_Success;

    const ORX::IThreadedQueueRequestRef mWorker;
    std::atomic<bool> mIsWorkerQueued = false;
    ORX::InterfaceRef<ORX::ThreadedWorkQueue> mQueue; // while the file is open
};

} // namespace BE
