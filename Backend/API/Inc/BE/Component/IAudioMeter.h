#pragma once
#include "MF/Types.h"
#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

// Shows how loud the sound is that is being heard. Any thread may read it, and none waits.
struct IAudioMeter : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioMeter, "d7808a3e-f13f-448a-a0fe-b9cd67097b26")
    using Time = kelmediatypes::TickTime;

    virtual MF::AudioChannelType GetChannelType() const = 0;

    // Both setters throw eIllegalTimeValue.
    virtual void SetMeterInterval(const Time& inInterval) = 0; // above 0.0001 s and below the hold time
    virtual Time GetMeterInterval() const = 0;
    virtual void SetPeakHoldTime(const Time& inHoldTime) = 0; // above 0.1 s and no less than the interval
    virtual Time GetPeakHoldTime() const = 0;

    // Full scale is 1.0, or 0 dB. A channel that is not there is silent.
    virtual float GetLevel(ORX::UInt32 inChannel) const = 0; // the largest sample of one interval
    virtual float GetLevelDB(ORX::UInt32 inChannel) const = 0;
    virtual float GetPeak(ORX::UInt32 inChannel) const = 0; // the level that is being held
    virtual float GetPeakDB(ORX::UInt32 inChannel) const = 0;
    virtual float GetMaxPeak(ORX::UInt32 inChannel) const = 0; // since the last reset
    virtual float GetMaxPeakDB(ORX::UInt32 inChannel) const = 0;

    virtual void Reset() = 0;
    virtual void SetEnabled(bool inIsEnabled) = 0; // a new meter is not, nor is that of an opened project
};
using IAudioMeterRef = ORX::InterfaceRef<IAudioMeter>;

struct eIllegalTimeValue : ORX::Exception {
    eIllegalTimeValue() noexcept : Exception("The specified time value is illegal.") {}
};

} // namespace BE
