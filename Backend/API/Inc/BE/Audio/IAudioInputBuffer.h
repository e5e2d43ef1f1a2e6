#pragma once
#include <vector>

#include "BE/Audio/IAudioRenderable.h"
#include "BE/Export.h"
#include "ORX/Sharing.h"

namespace AR {
class AudioBuffer;
class AudioSubBuffer;
} // namespace AR

namespace BE {

// Where the host's audio input lands and tracks record from: a ring of equal cycles, with all input channels. There is
// one for the process, and any thread may use it.
//
// To record, arm a track (IAudioTrack::SetRecordEnabled) and make a renderer of its group in a context for recording.
// Then, for each block:
//
//     write the input into the next place of the ring -> Advance -> render the block
//
// At the end ask the renderer for AR::IAudioRecordCompletion, which hands out the files. To put them on the track is an
// edit like any other.
struct IAudioInputBuffer : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioInputBuffer, "3b8e51c4-7a20-4d9f-b6e3-92c07f5a18d6")

    // An armed track does this by itself. Takes one or two channels into use. Each renderer of the generator plays them
    // and writes them into a new file.
    virtual IAudioRenderableRef CreateInputGenerator(ORX::UInt32 inFirstChannel, ORX::UInt32 inChannelCount,
                                                     const kelmediatypes::FrameRate& inRate) = 0;
    virtual void ReleaseChannels(ORX::UInt32 inFirstChannel, ORX::UInt32 inChannelCount) = 0;
    virtual void GetChannels(std::vector<ORX::UInt32>& outChannels) const = 0; // those in use, ascending

    // The ring. It has to hold all that comes in between two renders, and after the last one. Without a ring, silence
    // is recorded.
    virtual void SetBuffer(const ORX::ObjectPtr<AR::AudioBuffer>& inBuffer, const kelmediatypes::FrameRate& inRate,
                           ORX::UInt32 inFramesPerCycle) = 0;

    // Hands over the next cycle. The time is the one of the sequence that the actor was hearing when he spoke its first
    // sample. The first cycle lies at the start of the ring, and the others follow.
    //
    // Write its samples before the call: another thread may take them at once. Blocks of another size or rate record
    // each cycle once. If the ring goes round between two of them, the recording is silent there, and the render notes
    // an error.
    virtual void Advance(const kelmediatypes::TickTime& inTime) = 0;
    // The cycle that was handed over last. True when it starts at a multiple of 4 samples.
    virtual bool GetCurrentCycle(AR::AudioSubBuffer& outCycle) = 0;
};
using IAudioInputBufferRef = ORX::InterfaceRef<IAudioInputBuffer>;

BE_EXPORT IAudioInputBufferRef CreateAudioInputBufferRef();

} // namespace BE
