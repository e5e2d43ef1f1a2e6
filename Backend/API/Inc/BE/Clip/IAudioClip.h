#pragma once
#include "BE/Clip/ClipChannels.h"
#include "BE/Content/IContent.h"
#include "BE/Core/Action.h"
#include "BE/Host/Progress.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

// What a clip of sound has besides IClip. It also answers IAudioRenderable and AR::IAudioWaveformGenerator.
struct IAudioClip : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioClip, "5f2b8c47-9d1e-4a63-b0c5-7e3a41d9f286")
    virtual kelmediatypes::FrameRate GetFrameRate() const = 0;

    // Mono for one channel, 5.1 for six, else stereo. Setting adds or drops channels at once, without undo.
    virtual MF::AudioChannelType GetChannelType() const = 0;
    virtual void SetChannelType(MF::AudioChannelType inType) = 0;

    virtual double GetEffectiveSpeed() const = 0; // with that of the content at the clip's rate
    virtual float GetGain() const = 0;            // a factor
    virtual IActionRef CreateSetGainAction(float inGain) = 0;

    // The loudest sample that the clip plays of its source, with the gain; 1 when the sound is not at hand, and -1 when
    // the user cancels. The progress may be empty.
    virtual float ComputePeakAmplitude(const IProgressRef& inProgress) = 0;
    virtual void RequestConformedAudio() = 0;

    // Each channel of the clip plays a channel of some content, or nothing; of sequences only that of the clip.
    virtual IActionRef CreateAssignSecondaryContentAction(const IContentRef& inContent, ORX::UInt64 inChannelIndex,
                                                          ORX::UInt64 inChannelToReplace) = 0;
    virtual void GetSecondaryContent(IContentRef& outContent, ORX::UInt64 inClipChannel,
                                     ORX::UInt64& outChannelIndex) const = 0;

    // Which channel group of its master clip it follows. Set at once, without undo.
    virtual void SetSecondaryIndex(ORX::UInt64 inIndex) = 0;
    virtual ORX::UInt64 GetSecondaryIndex() const = 0;
};
using IAudioClipRef = ORX::InterfaceRef<IAudioClip>;

} // namespace BE
