#pragma once
#include <optional>
#include <utility>
#include <vector>

#include "AR/AudioBuffer.h"
#include "Frames.h"

// Plain work on blocks of sound. Two buffers have the same number of frames; channels go by number, as far as both
// have them.
namespace AR {

inline constexpr float kHalfPower = 0.70710678f;

void Silence(AudioBuffer& outBuffer);
void SilenceChannels(AudioBuffer& outBuffer, UInt32 inFirstChannel);
void Copy(const AudioBuffer& inSource, AudioBuffer& outBuffer); // further channels become silent
void Add(const AudioBuffer& inSource, AudioBuffer& ioSum);
void Scale(AudioBuffer& ioBuffer, float inGain);

// Some frames of a buffer.
struct Window : AudioSubBuffer {
    Window(AudioBuffer& inBuffer, UInt32 inFirst, UInt32 inCount)
    {
        Assign(inBuffer, inFirst);
        SetFrameCount(inCount);
    }
};

// A buffer that takes memory from its first use until it is freed. It holds what the last use left.
class Scratch {
public:
    AudioBuffer& Get(UInt32 inChannels, UInt32 inFrames);
    const AudioBuffer& GetLast() const { return mBuffer.value(); }
    void Free() { mBuffer.reset(); }

private:
    std::optional<AudioBuffer> mBuffer;
};

// Makes sound late.
class DelayLine {
public:
    explicit DelayLine(UInt32 inFrames = 0) : mFrames(inFrames) {}

    UInt32 GetDelay() const { return mFrames; }
    void Process(AudioBuffer& ioBuffer);
    void Read(UInt32 inFirst, AudioBuffer& outBuffer) const; // what is under way, from the oldest frame on
    void Clear() { mRing = std::vector<float>(); }

private:
    UInt32 mFrames;
    UInt32 mPosition = 0;
    std::vector<float> mRing; // one channel after the other
};

// A stretch of a block over which a gain moves in a straight line. Its frame i has come (step + i) / steps of the way.
struct Ramp {
    UInt32 first, count;
    UInt32 step, steps;

    // Calls inUse(frame of the block, gain). At the last step the gain is exactly inTo.
    template <class Use>
    void ForEachGain(float inFrom, float inTo, const Use& inUse) const
    {
        const std::size_t start = first;
        const auto frames = SInt32(count), stepsLeft = SInt32(steps - step);
        if (inFrom == inTo) {
            for (SInt32 i = 0; i < frames; ++i) inUse(start + std::size_t(i), inTo);
            return;
        }
        const float slope = (inTo - inFrom) / float(steps);
        for (SInt32 i = 0; i < frames; ++i) inUse(start + std::size_t(i), inTo - slope * float(stepsLeft - i));
    }
};

// Calls inRun(first frame, count) for the frames before inEnd that a delay swallows, no more than a block at a time.
template <class Run>
void Preroll(SInt64 inEnd, SInt64 inFrames, UInt32 inBlockFrames, const Run& inRun)
{
    while (inFrames > 0) {
        const auto count = UInt32((inFrames - 1) % inBlockFrames + 1);
        inRun(inEnd - inFrames, count);
        inFrames -= count;
    }
}

// Tells a block that follows the last one from a seek.
class Continuity {
public:
    bool IsSeek(SInt64 inFirstFrame, UInt32 inFrames)
    {
        return std::exchange(mNextFrame, inFirstFrame + inFrames) != inFirstFrame;
    }
    bool IsUnderWay() const { return mNextFrame.has_value(); }
    bool Break() { return std::exchange(mNextFrame, std::nullopt).has_value(); } // false: there was no block

private:
    std::optional<SInt64> mNextFrame;
};

} // namespace AR
