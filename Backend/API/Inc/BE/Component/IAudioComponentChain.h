#pragma once
#include "AR/AudioFilter.h"
#include "AR/Types.h"
#include "BE/Component/AutomationMode.h"
#include "BE/Component/IAudioMeter.h"
#include "BE/Component/IAudioProcessor.h"
#include "BE/Component/IComponent.h"

namespace BE {

// The chain of an audio clip or track. Whatever comes into it takes its layout, rate and automation mode.
struct IAudioComponentChain : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioComponentChain, "74831c7f-5d0a-49a9-b864-8079f460f6e6")

    // Appends those that are not bypassed.
    virtual void GetAudioProcessors(std::vector<IAudioProcessorRef>& ioProcessors) const = 0;

    // In samples; bypassed components count. For each send, its target and the delay from it to the end are appended.
    virtual ORX::UInt32 GetTotalDelay() const = 0;
    virtual void GetSendDelays(std::vector<AR::DelayDependency>& ioDelays) const = 0;

    virtual void SetAutomationMode(ORX::UInt32 inMode) = 0; // at once, without undo

    // There are five slots for filters, 0 to 4. A new filter replaces that of its slot, and stands by its number:
    //   | filters | sends | fader | meter | filters | sends |
    virtual void CreateSetIntrinsicFilterAction(IActionRef& outAction, ORX::SInt32 inIndex,
                                                const AR::IAudioFilterRef& inFilter, bool inIsPreFader) = 0;
    virtual void CreateRemoveIntrinsicFilterAction(IActionRef& outAction, ORX::SInt32 inIndex) = 0;

    // The first one, or an empty reference.
    virtual void GetFader(IComponentRef& outFader) const = 0;
    virtual void GetMeter(IAudioMeterRef& outMeter) const = 0;

    virtual ORX::UInt32 GetAutomationMode() const = 0;
};
using IAudioComponentChainRef = ORX::InterfaceRef<IAudioComponentChain>;

} // namespace BE
