#pragma once
#include "BE/Component/AutomationMode.h"
#include "MF/KeyframeContainers.h"
#include "ORX/Unknown.h"

namespace BE {

class AudioHashAccumulator;

// What its component asks of an audio parameter.
struct IAudioComponentParamPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioComponentParamPrivate, "9371ceea-6f24-4232-9403-165421225608")

    virtual void SetAutomationMode(ORX::UInt32 inMode) = 0; // from the next render on
    virtual ORX::UInt32 GetAutomationMode() const = 0;

    // One block of a render: the control follows the keyframes, or its value is recorded. The cache may be null.
    virtual void RecordAutomation(const kelmediatypes::TickTime& inTime, MF::KeyframeCacheBase* ioCache) = 0;

    virtual void AppendToRenderHash(AudioHashAccumulator& ioHash) const = 0;
};
using IAudioComponentParamPrivateRef = ORX::InterfaceRef<IAudioComponentParamPrivate>;

} // namespace BE
