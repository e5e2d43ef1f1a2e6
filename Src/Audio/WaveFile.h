#pragma once
#include <span>

#include "ORX/Files.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

// A RIFF/WAVE file of 32-bit floats while it is written.
class WaveFile {
public:
    static constexpr ORX::UInt32 kLargestSize = 0xFFFFFFFF; // that the header can tell

    explicit WaveFile(ORX::UInt32 inLargestSize) : mLargestSize(inLargestSize) {}

    // Leaves no file when it fails.
    ORX::Result Create(const kelcore::UTF16String& inPath, ORX::UInt32 inNumChannels,
                       const kelmediatypes::FrameRate& inRate);
    const kelcore::UTF16String& GetPath() const { return mPath; }

    // Whole frames, interleaved. The header tells of them at once, so that a crash leaves a file that plays. A failure
    // may have written some of them, and nothing may be appended after it.
    ORX::Result Append(std::span<const float> inSamples);

    // Makes the header true for the whole frames that have reached the file. Without any, the file is deleted.
    ORX::Result Close(ORX::UInt32& outRIFFSize);

private:
    ORX::Result WriteSizes(ORX::UInt64 inDataSize);

    const ORX::UInt32 mLargestSize;
    ORX::File mFile;
    kelcore::UTF16String mPath;
    ORX::UInt64 mHeaderSize = 0, mFrameSize = 0, mRoom = 0; // in bytes
};

} // namespace BE
