/*
 * Writes float samples into a RIFF/WAVE file and keeps its header in step as the data grows.
 * Create must come first: it writes a header with sizes of zero and sets the header size, frame
 * size and room that Append and Close count with. Append spends the room and patches the sizes;
 * Close cuts the file to whole frames.
 */
#include "Audio/WaveFile.h"

#include <algorithm>
#include <bit>
#include <string>

#include "kelcore/Debug.h"

using ORX::Result;
using ORX::ResultSucceeded;
using ORX::UInt16;
using ORX::UInt32;
using ORX::UInt64;

namespace BE {

namespace {

static_assert(std::endian::native == std::endian::little, "numbers and samples are written as they lie in memory");

constexpr UInt32 kChunkHeaderSize = 8, kSizeFieldSize = 4, kRIFFSizePosition = 4;

// Each field takes as many bytes as its type, without padding, so the casts in the calls fix the
// widths in the file.
template <class... Fields> std::string ToBytes(const Fields&... inFields)
{
    std::string bytes;
    (bytes.append(reinterpret_cast<const char*>(&inFields), sizeof inFields), ...);
    return bytes;
}

// Only 5.1 sound takes the extensible form, which says where the speakers stand.
std::string MakeFormat(UInt32 inNumChannels, UInt32 inRate)
{
    constexpr UInt16 kFloat = 3, kExtensible = 0xFFFE, kBits = 32;
    constexpr UInt32 kSpeakers51 = 0x3F;
    constexpr kelcore::utility::Guid kFloatSubformat{"00000003-0000-0010-8000-00aa00389b71"};

    const bool is51 = inNumChannels == 6;
    const auto frameSize = UInt32(inNumChannels * sizeof(float));
    // The extension takes 2 + 4 + 16 = 22 bytes. Without it the format is 18 bytes and the whole
    // header 46; with it, 40 and 68.
    const std::string extension = is51 ? ToBytes(kBits, kSpeakers51, kFloatSubformat.GetGUID()) : "";
    return ToBytes(is51 ? kExtensible : kFloat, UInt16(inNumChannels), inRate, inRate * frameSize, UInt16(frameSize),
                   kBits, UInt16(extension.size())) +
           extension;
}

} // namespace

Result WaveFile::Create(const kelcore::UTF16String& inPath, UInt32 inNumChannels,
                        const kelmediatypes::FrameRate& inRate)
{
    const std::string format = MakeFormat(inNumChannels, UInt32(ORX::SInt64(inRate.GetValue())));
    const std::string unknownSize = ToBytes(UInt32(0));
    const std::string header =
        "RIFF" + unknownSize + "WAVEfmt " + ToBytes(UInt32(format.size())) + format + "data" + unknownSize;
    mPath = inPath;
    mHeaderSize = header.size();
    mFrameSize = UInt64(inNumChannels) * sizeof(float);
    // Rounded down to whole frames, so that Append never splits one when it runs out of room. In
    // stereo, a largest size of 4294967295 leaves 4294967257 bytes beside the header, which gives
    // 4294967256.
    mRoom = (mLargestSize - (mHeaderSize - kChunkHeaderSize)) / mFrameSize * mFrameSize;

    if (const Result result = mFile.Create(mPath, ORX::kFileMode_Write); !ResultSucceeded(result)) return result;
    const Result result = mFile.Write(header.data(), header.size());
    if (!ResultSucceeded(result)) ORX::File::Delete(mPath);
    return result;
}

Result WaveFile::Append(std::span<const float> inSamples)
{
    const UInt64 size = std::min<UInt64>(inSamples.size_bytes(), mRoom);
    mRoom -= size;
    const Result result = mFile.Write(inSamples.data(), size);
    if (ResultSucceeded(result)) WriteSizes(UInt64(mFile.GetPosition()) - mHeaderSize); // Close tries it again
    if (!ResultSucceeded(result) || size == inSamples.size_bytes()) return result;
    KEL_TRACE("AudioFileWriter", 1, "File exceeds maximum length of ULONG_MAX\r");
    return ORX::kResult_Failure;
}

Result WaveFile::Close(UInt32& outRIFFSize)
{
    outRIFFSize = 0;
    const ORX::SInt64 end = mFile.GetPosition();
    if (end < 0) { // what it holds is unknown, which is no reason to delete it
        mFile.Close();
        return ORX::kResult_Failure;
    }
    // A failed write may have left part of a frame: 20 bytes of stereo samples count as 16, told
    // as a RIFF size of 54. The max keeps a position inside the header from wrapping round to a
    // huge size.
    const UInt64 dataSize = (std::max(UInt64(end), mHeaderSize) - mHeaderSize) / mFrameSize * mFrameSize;
    if (dataSize == 0) {
        mFile.Close();
        return ORX::File::Delete(mPath);
    }

    // Each step is tried, whatever became of the one before.
    outRIFFSize = UInt32(mHeaderSize + dataSize - kChunkHeaderSize);
    // The braced list runs all four calls in this order before the loop looks at a result; the
    // first failure is returned.
    for (const Result result :
         {mFile.SetSize(mHeaderSize + dataSize), WriteSizes(dataSize), mFile.Flush(), mFile.Close()})
        if (!ResultSucceeded(result)) return result;
    return ORX::kResult_Success;
}

Result WaveFile::WriteSizes(UInt64 inDataSize)
{
    const auto dataSize = UInt32(inDataSize), riffSize = UInt32(mHeaderSize + inDataSize - kChunkHeaderSize);
    // The data size is the last field of the header. Append goes on at the file position, so
    // Overwrite has to leave that where it was.
    const Result result = mFile.Overwrite(ORX::SInt64(mHeaderSize - kSizeFieldSize), &dataSize, sizeof dataSize);
    const Result ofRIFF = mFile.Overwrite(kRIFFSizePosition, &riffSize, sizeof riffSize);
    return ResultSucceeded(result) ? ofRIFF : result;
}

} // namespace BE
