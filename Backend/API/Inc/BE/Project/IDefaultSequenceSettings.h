#pragma once
#include "MF/Types.h"
#include "ORX/Unknown.h"

namespace BE {

// How many tracks a new sequence begins with.
struct IDefaultSequenceSettings : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDefaultSequenceSettings, "2c32c030-b4c5-4133-9ccb-4f6c2affb78e")
    virtual ORX::UInt32 GetTotalVideoTracks() const = 0;
    virtual void SetTotalVideoTracks(ORX::UInt32 inCount) = 0;

    // Every layout but mono and stereo means 5.1.
    virtual void SetAudioTrackCount(bool inIsSubmix, ORX::UInt32 inCount, MF::AudioChannelType inType) = 0;
    virtual ORX::UInt32 GetAudioTrackCount(bool inIsSubmix, MF::AudioChannelType inType) const = 0;

    // An empty reference stands for the defaults.
    virtual void CopyFrom(const ORX::InterfaceRef<IDefaultSequenceSettings>& inDefaultSequenceSettings) = 0;
};
using IDefaultSequenceSettingsRef = ORX::InterfaceRef<IDefaultSequenceSettings>;

} // namespace BE
