#pragma once
#include <optional>

#include "AR/AudioBuffer.h"
#include "BE/Audio/IAudioFileWriter.h"

namespace BE {

// What has been written of a take. Up to a second of it waits in memory until it is sure where the take begins.
class TakeFile {
public:
    TakeFile(const IAudioFileWriterRef& inWriter, ORX::UInt32 inChannelCount, const kelmediatypes::FrameRate& inRate);

    ORX::SInt64 GetLength() const { return mLength; }
    void Write(const AR::AudioBuffer& inSamples);
    void WriteSilence(ORX::SInt64 inLength); // up to that length

    bool IsWaiting() const { return mBeginning.has_value(); }
    void BeginAt(ORX::SInt64 inFrame); // leaves out what lies before
    void Finish();                     // writes no more, and only counts

private:
    IAudioFileWriterRef mWriter; // until the end
    AR::AudioBuffer mSilence;
    std::optional<AR::AudioBuffer> mBeginning;
    ORX::SInt64 mLength = 0;
};

} // namespace BE
