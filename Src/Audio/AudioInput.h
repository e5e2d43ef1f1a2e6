#pragma once
#include <map>
#include <mutex>
#include <vector>

#include "AR/AudioBuffer.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

// The host's audio input. Its lock is held only to change or copy the fields, never while samples are moved.
class AudioInput {
public:
    // What the host captured at one time. It keeps its buffer alive.
    struct Cycle {
        std::shared_ptr<AR::AudioBuffer> buffer; // may be empty
        kelmediatypes::FrameRate rate;
        kelmediatypes::TickTime time;
        ORX::UInt32 firstFrame = 0, frameCount = 0;
        ORX::UInt64 serial = 0; // tells it from an earlier one at the same place

        // Fills the buffer from a frame of the cycle on. What lies outside the cycle or its channels stays as it is.
        void CopyTo(AR::AudioBuffer& ioBuffer, ORX::UInt32 inFirstChannel, ORX::SInt64 inOffset) const;
    };

    static std::shared_ptr<AudioInput> Get();

    void TakeChannels(ORX::UInt32 inFirst, ORX::UInt32 inCount);
    void ReleaseChannels(ORX::UInt32 inFirst, ORX::UInt32 inCount);
    std::vector<ORX::UInt32> GetChannels() const;

    void SetBuffer(std::shared_ptr<AR::AudioBuffer> inBuffer, const kelmediatypes::FrameRate& inRate,
                   ORX::UInt32 inFramesPerCycle);
    void Advance(const kelmediatypes::TickTime& inTime);
    Cycle GetCycle() const; // the current one, even before it has come

    // The first one from a serial on that has come and is still in the ring; else one without a buffer.
    Cycle FindCycle(ORX::UInt64 inSerial) const;

private:
    mutable std::mutex mLock;
    std::map<ORX::UInt32, ORX::UInt32> mChannelUsers;
    Cycle mCycle;
    std::vector<kelmediatypes::TickTime> mTimes; // of the cycles in the ring, by their place
    ORX::UInt64 mFirstSerial = 1;                // of this buffer
};

} // namespace BE
