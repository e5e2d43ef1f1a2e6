#pragma once
#include <functional>

#include "Samples.h"
#include "SincFilter.h"

namespace AR {

// Some sound, by the number of its frames.
struct FrameSource {
    std::function<void(SInt64 inFirstFrame, AudioBuffer& outBuffer)> read;
    UInt32 channels;
    UInt32 blockFrames;
};

// Keeps the frames around the place where somebody reads. As long as that moves on, the source is asked for whole
// blocks, one after the other, whatever the reader's own steps are.
class FrameReader {
public:
    explicit FrameReader(FrameSource inSource);

    UInt32 GetChannelCount() const { return mSource.channels; }

    // Makes these frames available to At, until the next call.
    void Fetch(SInt64 inFirst, SInt64 inCount)
    {
        if (inFirst < mFirst || inFirst + inCount > mEnd) Load(inFirst, inFirst + inCount);
    }
    const float* At(UInt32 inChannel, SInt64 inFrame) const { return mSamples[inChannel].data() + (inFrame - mFirst); }

    // Fills the buffer with the frames from inFirst on, or from there back.
    void Read(SInt64 inFirst, bool inIsBackwards, AudioBuffer& outBuffer);

private:
    void Load(SInt64 inFirst, SInt64 inEnd);
    void DropBefore(SInt64 inFrame);

    const FrameSource mSource;
    Scratch mBlock;
    std::vector<std::vector<float>> mSamples;
    SInt64 mFirst = 0, mEnd = 0;
};

// Sound at another rate: its frame n is the source at n * inStep / inPhases. It is not late, and a frame is the same
// however it is reached.
class ConvertingReader {
public:
    ConvertingReader(FrameSource inSource, UInt64 inStep, UInt64 inPhases);
    ConvertingReader(FrameSource inSource, const FrameRate& inFrom, const FrameRate& inTo);

    void Read(SInt64 inFirst, AudioBuffer& outBuffer);

private:
    FrameReader mReader;
    UInt64 mStep, mPhases;
    SincFilter::Ptr mFilter;
};

} // namespace AR
