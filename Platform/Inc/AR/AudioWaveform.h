#pragma once
#include <vector>

#include "ORX/Messaging.h"
#include "ORX/Unknown.h"
#include "ORX/WorkQueue.h"
#include "kelmediatypes/TickTime.h"

namespace AR {

// Lets go whoever waits for a waveform.
struct IAudioWaveformWaitableGateHolder : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioWaveformWaitableGateHolder, "46d5f559-4d2e-43c4-83e3-20aa6c689fac")
    virtual void Open() = 0;
};
using IAudioWaveformWaitableGateHolderRef = ORX::InterfaceRef<IAudioWaveformWaitableGateHolder>;

// The drawn outline of some sound. An entry holds the lowest and the highest sample of its span, each as a signed
// 16-bit number with the lowest in the low half.
struct IAudioWaveformBuffer : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioWaveformBuffer, "0f0a3950-d550-4aff-95a0-fdd3e00c3322")
    virtual std::vector<std::vector<ORX::UInt32>>& GetChannels() = 0; // entries of each channel
    virtual ORX::UInt64 GetEntryCount() = 0;
    virtual ORX::UInt64 GetFilledCount() = 0; // entries from the first on that are valid
    virtual void SetFilledCount(ORX::UInt64 inCount) = 0;
    virtual bool IsAbandoned() = 0; // there will be no waveform
    virtual void SetAbandoned(bool inAbandoned) = 0;
    virtual bool HasSamples() = 0; // something came from real sound
    virtual bool HasUpdate() = 0;
    virtual void NotifyUpdate() = 0;
    virtual ORX::ImmutableString GetStationName() = 0; // hears AudioWaveformUpdate
    virtual ORX::UInt32 GetID() = 0;
    virtual void SetCreationValue(ORX::UInt64 inValue) = 0;
};
using IAudioWaveformBufferRef = ORX::InterfaceRef<IAudioWaveformBuffer>;

// Whatever can draw its sound: a clip, a mix, the source of a file.
struct IAudioWaveformGenerator : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioWaveformGenerator, "72f1ba05-8a3e-427e-ba03-c378bb6f615a")
    virtual void CreateWaveformBuffer(IAudioWaveformBufferRef& outBuffer, ORX::UInt64 inEntryCount,
                                      ORX::UInt64 inCreationValue) = 0;

    // Fills the buffer with what is at hand, and the rest later; then AudioWaveformUpdate tells. From any thread,
    // without a lock. The times of a clip are those of its source, whatever its speed.
    virtual void RequestWaveform(const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inEnd,
                                 const IAudioWaveformBufferRef& inBuffer) = 0;
    virtual void RequestWaveform(const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inEnd,
                                 const IAudioWaveformBufferRef& inBuffer,
                                 const IAudioWaveformWaitableGateHolderRef& inGate) = 0;

    // Fills the buffer now. After kResult_WaveformNotReady the sound up to outReadUntil has to be fetched first.
    virtual ORX::Result GenerateWaveform(const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inEnd,
                                         ORX::UInt64 inEntryCount, const IAudioWaveformBufferRef& inBuffer, bool inFlag,
                                         const IAudioWaveformWaitableGateHolderRef& inGate,
                                         kelmediatypes::TickTime& outReadUntil) = 0;
    virtual void Reserved() = 0;
};
using IAudioWaveformGeneratorRef = ORX::InterfaceRef<IAudioWaveformGenerator>;

struct AudioWaveformQueue {
    // Where waveforms that take longer are made. Empty unless the renderer is initialized.
    static ORX::InterfaceRef<ORX::ThreadedWorkQueue> GetQueue();

    static IAudioWaveformBufferRef CreateAudioWaveformBuffer(); // without channels
};

struct AudioWaveformRequest {
    // Calls GenerateWaveform when it is run. It also answers IAudioPrefetchNotify, and queues itself when notified.
    // Should the generator throw, or the request go without being run, the buffer is abandoned and the gate opened.
    static ORX::IThreadedQueueRequestRef CreateAudioWaveformRequest(const IAudioWaveformGeneratorRef& inGenerator,
                                                                    const kelmediatypes::TickTime& inStart,
                                                                    const kelmediatypes::TickTime& inEnd,
                                                                    ORX::UInt64 inEntryCount,
                                                                    const IAudioWaveformBufferRef& inBuffer,
                                                                    const IAudioWaveformWaitableGateHolderRef& inGate);
};

// The buffer with this ID has been filled further.
struct AudioWaveformUpdate : ORX::MessageImpl<AudioWaveformUpdate> {
    explicit AudioWaveformUpdate(ORX::UInt32 inBufferID) : bufferID(inBufferID) {}
    ORX::UInt32 bufferID;
};

// Sent by a host on the station of the media information: the sound of this stream looks different now.
struct AudioWaveformChangedMessage : ORX::MessageImpl<AudioWaveformChangedMessage> {
    explicit AudioWaveformChangedMessage(ORX::UInt64 inStreamNumber) : streamNumber(inStreamNumber) {}
    ORX::UInt64 streamNumber;
};

} // namespace AR
