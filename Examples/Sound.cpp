#include "Sound.h"

#include <filesystem>
#include <fstream>

#include "ORX/Files.h"

Samples ReadWave(const kelcore::UTF16String& inPath)
{
    struct {
        char name[4];
        ORX::UInt32 size;
    } chunk;
    struct {
        ORX::UInt16 code, channelCount;
        ORX::UInt32 rate, byteRate;
        ORX::UInt16 frameSize, bits;
    } format{};
    constexpr int kFirstChunk = 12, kFormatField = 20;
    constexpr ORX::UInt16 kFloat = 3, kBits = 32; // whole numbers would be heard as loud noise

    std::ifstream file(ORX::NativePath(inPath), std::ios::binary);
    file.seekg(kFormatField);
    file.read(reinterpret_cast<char*>(&format), sizeof format);
    if (format.code != kFloat || format.bits != kBits || format.channelCount != kChannelCount ||
        format.rate != kAudioRate.GetValue())
        return {};

    file.seekg(kFirstChunk);
    while (file.read(reinterpret_cast<char*>(&chunk), sizeof chunk) && std::string_view(chunk.name, 4) != "data")
        file.ignore(chunk.size);
    if (!file || chunk.size > std::filesystem::file_size(ORX::NativePath(inPath))) return {};

    Samples samples(chunk.size / sizeof(float));
    file.read(reinterpret_cast<char*>(samples.data()), std::streamsize(samples.size() * sizeof(float)));
    return file ? samples : Samples();
}

bool Sound::Open(const kelcore::UTF16String& inPath)
{
    mSamples = ReadWave(inPath);
    return !mSamples.empty();
}

ORX::Result Sound::Read(ORX::SInt64 inFirstFrame, AR::AudioBuffer& outBuffer)
{
    outBuffer.Zero();
    const ORX::SInt64 first = std::max<ORX::SInt64>(inFirstFrame, 0);
    const ORX::SInt64 end = std::min(inFirstFrame + outBuffer.GetFrameCount(), GetFrameCount());
    for (ORX::UInt32 channel = 0; channel < kChannelCount; ++channel) {
        float* const samples = outBuffer.GetChannel(channel);
        for (ORX::SInt64 frame = first; frame < end; ++frame)
            samples[frame - inFirstFrame] = mSamples[frame * kChannelCount + channel];
    }
    return ORX::kResult_Success;
}
