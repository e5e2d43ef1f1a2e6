#pragma once
#include <algorithm>
#include <atomic>
#include <memory>
#include <vector>

#include "ORX/Types.h"

namespace AR {

// The samples that a buffer and its windows share: one row per channel, each aligned to 16 bytes.
struct AudioSamples {
    struct alignas(16) Group {
        float samples[4];
    };

    std::vector<Group> groups;
    std::atomic<bool> isSilent{true}; // set: every sample is 0
};

// A block of sound: 32-bit floats, full scale ±1.0, one array for each channel.
class AudioBuffer {
public:
    explicit AudioBuffer(ORX::UInt32 inMaxChannels = 16, bool inOwnsMemory = true);
    virtual ~AudioBuffer();
    AudioBuffer(const AudioBuffer&) = delete;
    AudioBuffer& operator=(const AudioBuffer&) = delete;

    virtual void Zero();

    // For a writer that kept the pointer to a channel while the buffer was zeroed.
    virtual void SetFilled();

    // Makes room and fills it with silence. Windows onto the old samples keep them.
    void Init(ORX::UInt32 inChannels, ORX::UInt32 inFrames);

    ORX::UInt32 GetChannelCount() const { return mChannelCount; }
    ORX::UInt32 GetFrameCount() const { return mFrameCount; }
    ORX::UInt32 GetCapacity() const { return mCapacity; }
    void SetFrameCount(ORX::UInt32 inFrames) { mFrameCount = std::min(inFrames, mCapacity); }

    // An index beyond the last channel gives the last one; without any channel the answer is null.
    float* GetChannel(ORX::UInt32 inIndex)
    {
        MarkFilled();
        return FindChannel(inIndex);
    }
    const float* GetChannel(ORX::UInt32 inIndex) const { return FindChannel(inIndex); }

    // True only when every sample is 0; a buffer of zeros may answer false.
    bool IsSilent() const { return !mSamples || mSamples->isSilent.load(std::memory_order_relaxed); }

protected:
    void MarkFilled()
    {
        if (mSamples) mSamples->isSilent.store(false, std::memory_order_relaxed);
    }

    ORX::UInt32 mMaxChannels;
    ORX::UInt32 mChannelCount = 0;
    ORX::UInt32 mFrameCount = 0;
    ORX::UInt32 mCapacity = 0;
    std::size_t mRowSize = 0; // from one channel to the next, in samples
    float* mFirstSample = nullptr;
    std::shared_ptr<AudioSamples> mSamples;

private:
    friend class AudioSubBuffer;
    friend class AudioBufferChannel;

    float* FindChannel(ORX::UInt32 inIndex) const
    {
        return mChannelCount ? mFirstSample + std::min(inIndex, mChannelCount - 1) * mRowSize : nullptr;
    }

    const bool mOwnsMemory;
};

// A window onto a stretch of a buffer, whose samples it keeps alive. It serves wherever a buffer does.
class AudioSubBuffer : public AudioBuffer {
public:
    AudioSubBuffer();

    void Zero() override; // the samples of the window alone

    void Init(ORX::UInt32 inChannels); // the most that the window will show

    // Shows everything from the first sample to the buffer's end.
    void Assign(AudioBuffer& inBuffer, ORX::UInt32 inFirstFrame);

    // Moves the start; the end stays where it is.
    void ShiftOffset(ORX::UInt32 inFrames);

    // Kept for whoever sets the window up.
    void SetAligned(bool inAligned) { mIsAligned = inAligned; }
    bool IsAligned() const { return mIsAligned; }

private:
    bool mIsAligned = false;
};

// A window onto one channel of a buffer, whose samples it keeps alive.
class AudioBufferChannel {
public:
    void Assign(AudioBuffer& inBuffer, ORX::UInt32 inChannel);

    ORX::UInt32 GetFrameCount() const { return mFrameCount; }
    float* GetSamples();
    const float* GetSamples() const { return mFirstSample; }

    // Copies as many samples as both sides have.
    void CopyFrom(const AudioBufferChannel& inSource, ORX::UInt32 inSourceFirst, ORX::UInt32 inFirst,
                  ORX::UInt32 inCount);

private:
    ORX::UInt32 mFrameCount = 0;
    float* mFirstSample = nullptr;
    std::shared_ptr<AudioSamples> mSamples;
};

} // namespace AR
