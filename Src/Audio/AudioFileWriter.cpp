/*
 * Writes audio to a wave file without making the producer wait for the disk, unless the ring is
 * full. Write copies samples into the ring and raises one count, and the worker stores whole
 * blocks from it and raises the other. Open has to succeed before Write or Close is called. Close
 * stops the worker first, and then stores the rest on the calling thread. The first failure is
 * kept as the status, which ends further writing.
 */
#include "Audio/AudioFileWriter.h"

#include <algorithm>

#include "AR/AudioBuffer.h"
#include "BE/Backend.h"
#include "kelcore/Contract.h"

using kelcore::UTF16String;
using ORX::Result;
using ORX::ResultSucceeded;
using ORX::UInt32;
using ORX::UInt64;

namespace BE {

static Result MakeCapturePath(UTF16String& outPath)
{
    UTF16String folder;
    const Result result = GetBackend()->GetPreferences()->GetScratchDiskPath(kScratchDiskFolder_CaptureAudio, folder);
    if (ResultSucceeded(result))
        outPath =
            ORX::PathUtils::MakeUniqueFilename(folder + kelcore::utility::Guid::CreateUnique().AsString() + u".wav");
    return result;
}

// Answers null if the queue or the file could not be set up. An empty path asks for a new file in
// the capture folder.
IAudioFileWriterRef AudioFileFactory::CreateAudioFileWriter(const UTF16String& inPath, UInt32 inNumChannels,
                                                            const kelmediatypes::FrameRate& inRate)
{
    const auto writer = ORX::NewInstance<AudioFileWriter>();
    if (!ResultSucceeded(writer->Open(inPath, inNumChannels, inRate))) return nullptr;
    return writer;
}

// It does not count its writer, which stops the queue before it goes.
class AudioFileWriter::Worker final : public ORX::IThreadedQueueRequest {
    ORX_OBJECT(Worker, ORX::IThreadedQueueRequest)
public:
    explicit Worker(AudioFileWriter& inWriter) : mWriter(inWriter) {}
    void Process() override { mWriter.StoreDueBlocks(); }

private:
    AudioFileWriter& mWriter;
};

AudioFileWriter::AudioFileWriter(UInt32 inLargestSize) : mFile(inLargestSize), mWorker(ORX::NewInstance<Worker>(*this))
{}

AudioFileWriter::~AudioFileWriter()
{
    // The queue is set only after a successful Open, so a writer that never opened, or is closed
    // already, has nothing to do here.
    if (mQueue) Close();
}

Result AudioFileWriter::Open(const UTF16String& inPath, UInt32 inNumChannels, const kelmediatypes::FrameRate& inRate)
{
    KEL_REQUIRE_AS(!mQueue, "!mFile.IsOpen()");
    KEL_REQUIRE(inNumChannels != 0);
    KEL_REQUIRE(inRate != kelmediatypes::kFrameRate_Zero);
    mNumChannels = inNumChannels;
    mRing.resize(std::size_t(inNumChannels) * kRingFrames);

    constexpr ORX::SInt32 kPriority = 4;
    const auto queue = ORX::NewInstance<ORX::ThreadedWorkQueue>();
    // The queue comes before the file, so that a failure here leaves no empty file behind.
    if (!queue->Initialize(kPriority, 0, u"BE::AudioFileWriter", u"Backend")) return ORX::kResult_Failure;

    UTF16String path = inPath;
    Result result = path.empty() ? MakeCapturePath(path) : ORX::kResult_Success;
    if (ResultSucceeded(result)) result = mFile.Create(path, inNumChannels, inRate);
    if (ResultSucceeded(result)) mQueue = queue;
    return result;
}

bool AudioFileWriter::Write(const AR::AudioBuffer& inBuffer)
{
    ORX::ThreadedWorkQueue& queue = *mQueue;
    for (UInt32 done = 0; done < inBuffer.GetFrameCount() && ResultSucceeded(mStatus);) {
        const UInt64 taken = mFramesTaken, stored = mFramesStored;
        // Limited by the free frames and by the end of the ring, so each copy is one straight
        // piece. With 524000 taken and 100000 stored, 100288 are free, but only 288 fit before the
        // end. The next round goes on at the front.
        const UInt64 room = std::min(kRingFrames - (taken - stored), kRingFrames - taken % kRingFrames);
        if (room == 0) {
            // Only a full ring gives no room, and then blocks are due and the worker has been
            // asked. The wait ends at once if the count has moved on since it was read, so no
            // wake-up is missed.
            mFramesStored.wait(stored);
            continue;
        }
        const auto count = UInt32(std::min<UInt64>(room, inBuffer.GetFrameCount() - done));
        Interleave(inBuffer, done, count);
        done += count;
        // Raised after the samples are in place, since the worker may read whatever lies below
        // this count.
        mFramesTaken = taken + count;

        // Queueing locks and allocates, which a real-time thread should seldom do.
        if (IsBlockDue() && !mIsWorkerQueued.exchange(true)) queue.QueueRequest(mWorker);
    }
    return ResultSucceeded(mStatus);
}

void AudioFileWriter::Interleave(const AR::AudioBuffer& inBuffer, UInt32 inFirst, UInt32 inCount)
{
    // Relies on the count not being raised yet, as it says where the new frames begin. A channel
    // without samples becomes silence.
    float* const frames = &mRing[mFramesTaken % kRingFrames * mNumChannels];
    for (UInt32 channel = 0; channel < mNumChannels; ++channel) {
        const float* const samples = inBuffer.GetChannel(channel);
        for (std::size_t frame = 0; frame < inCount; ++frame)
            frames[frame * mNumChannels + channel] = samples ? samples[inFirst + frame] : 0;
    }
}

void AudioFileWriter::StoreDueBlocks()
{
    mIsWorkerQueued = false; // first, so that no block becomes due unseen
    while (IsBlockDue()) Store(kBlockFrames);
}

// At most a block, which never crosses the end of the ring. After a failure the frames are dropped, so that a producer
// that waits for room goes on.
void AudioFileWriter::Store(UInt64 inFrames)
{
    // A ring is 8 blocks, and until the last call each one stores a full block. So the position is
    // a multiple of a block, and a block from there ends at the end of the ring at the latest.
    if (ResultSucceeded(mStatus))
        NoteResult(mFile.Append({&mRing[mFramesStored % kRingFrames * mNumChannels], inFrames * mNumChannels}));
    mFramesStored += inFrames;
    mFramesStored.notify_one();
}

void AudioFileWriter::NoteResult(Result inResult)
{
    // Later results do not replace the first failure, which is the one that explains the rest.
    if (ResultSucceeded(mStatus) && !ResultSucceeded(inResult)) mStatus = inResult;
}

UInt32 AudioFileWriter::Close()
{
    // Nothing else touches the file or the counts once the queue has stopped. The producer must
    // have finished, too.
    std::exchange(mQueue, nullptr)->Stop();
    StoreDueBlocks();
    // At most one block is left, because a block is due only when there is more than one. Of
    // 150000 frames two blocks of 65536 go first, and 18928 remain for this call.
    Store(mFramesTaken - mFramesStored);
    mRing = std::vector<float>();
    UInt32 size = 0;
    // The file is closed after a failure as well, and a failure in closing shows in the status,
    // not in the size.
    NoteResult(mFile.Close(size));
    return size;
}

} // namespace BE
