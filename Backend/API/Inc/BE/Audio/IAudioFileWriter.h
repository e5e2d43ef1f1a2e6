#pragma once
#include "BE/Export.h"
#include "ORX/Unknown.h"
#include "kelcore/String.h"
#include "kelmediatypes/TickTime.h"

namespace AR {
class AudioBuffer;
}

namespace BE {

// Writes sound into a WAVE file of 32-bit floats, without a time stamp, from one thread, while another does the
// storing. On a full disk and at the format's limit of 4 GB the file ends, and keeps what it has. When the program
// dies, the file can be read, and lacks the last second or two.
struct IAudioFileWriter : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioFileWriter, "6d1f0c7a-93b4-4e58-a2c6-5b8e7d40f931")

    // Waits only when the disk is half a million samples behind. False once storing has failed.
    virtual bool Write(const AR::AudioBuffer& inBuffer) = 0;

    // Answers the size of the file less 8. One without sound is deleted, and the answer is 0. The last release closes
    // too.
    virtual ORX::UInt32 Close() = 0;

    virtual kelcore::UTF16String GetPath() const = 0;
    virtual ORX::Result GetStatus() const = 0; // the first failure, also one of Close
};
using IAudioFileWriterRef = ORX::InterfaceRef<IAudioFileWriter>;

namespace AudioFileFactory {

// Without a path, a new file in the folder for captured audio. Empty when the file cannot be created.
BE_EXPORT IAudioFileWriterRef CreateAudioFileWriter(const kelcore::UTF16String& inPath, ORX::UInt32 inNumChannels,
                                                    const kelmediatypes::FrameRate& inRate);

} // namespace AudioFileFactory

} // namespace BE
