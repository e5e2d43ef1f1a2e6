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
// For each block advance, fill the cycle and render. At the end ask the renderer for AR::IAudioRecordCompletion, which
// hands out the files; to put them on the track is an edit like any other.
struct IAudioInputBuffer : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioInputBuffer, "3b8e51c4-7a20-4d9f-b6e3-92c07f5a18d6")

    // Takes one or two channels into use. Each renderer of the generator plays them and writes them into a new file.
    virtual IAudioRenderableRef CreateInputGenerator(ORX::UInt32 inFirstChannel, ORX::UInt32 inChannelCount,
                                                     const kelmediatypes::FrameRate& inRate) = 0;
    virtual void ReleaseChannels(ORX::UInt32 inFirstChannel, ORX::UInt32 inChannelCount) = 0;
    virtual void GetChannels(std::vector<ORX::UInt32>& outChannels) const = 0; // those in use, ascending

    // The buffer holds at least one cycle. Without a buffer, silence is recorded.
    virtual void SetBuffer(const ORX::ObjectPtr<AR::AudioBuffer>& inBuffer, const kelmediatypes::FrameRate& inRate,
                           ORX::UInt32 inFramesPerCycle) = 0;

    // Goes on to the next cycle, whose first frame belongs to this time of the sequence. Fill it before rendering it.
    // Where blocks are rendered on another thread, fill its place in the ring before this call: they may take it at
    // once. Blocks of another size or rate record each cycle once. If the ring goes round between two of them, the
    // recording is silent there, and the render notes an error.
    virtual void Advance(const kelmediatypes::TickTime& inTime) = 0;
    virtual bool GetCurrentCycle(AR::AudioSubBuffer& outCycle) = 0; // true when it starts at a multiple of 4 frames
};
using IAudioInputBufferRef = ORX::InterfaceRef<IAudioInputBuffer>;

BE_EXPORT IAudioInputBufferRef CreateAudioInputBufferRef();

} // namespace BE
