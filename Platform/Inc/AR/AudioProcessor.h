#pragma once
#include "AR/AudioBuffer.h"
#include "MF/KeyframeContainers.h"
#include "MF/ParamValue.h"
#include "ORX/Unknown.h"

namespace AR {

// Changes sound on its way through a clip or track.
struct IAudioProcessor : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioProcessor, "50fff90a-9b04-4f86-a7ed-6f76059ebec8")
    virtual void Prepare() = 0;
    virtual void Process(const kelmediatypes::TickTime& inTime, AudioBuffer& ioBuffer) = 0;
    virtual ORX::UInt32 GetDelay() = 0; // in samples
    virtual void Reset() = 0;           // after a seek
    virtual void Finish() = 0;
};
using IAudioProcessorRef = ORX::InterfaceRef<IAudioProcessor>;

// Leads the sound of a track into another channel layout.
struct IAudioPanProcessor : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioPanProcessor, "a96b1d2b-d0f3-43bc-84f7-7733413f834c")
    virtual void Prepare() = 0;
    virtual void Process(const kelmediatypes::TickTime& inTime, const AudioBuffer& inBuffer,
                         AudioBuffer& outBuffer) = 0;
    virtual ORX::UInt32 GetDelay() = 0; // in samples
    virtual void Reset() = 0;           // after a seek
    virtual void Finish() = 0;
};
using IAudioPanProcessorRef = ORX::InterfaceRef<IAudioPanProcessor>;

// Measures the sound that passes a meter.
struct IAudioMeterSetter : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioMeterSetter, "b17ef36c-1b79-4f13-a261-817fa5bf2ea9")
    virtual void Prepare(const kelmediatypes::TickTime& inRenderAhead) = 0;
    virtual void ProcessBuffer(AudioBuffer& inBuffer) = 0;
    virtual void Reset() = 0;
};
using IAudioMeterSetterRef = ORX::InterfaceRef<IAudioMeterSetter>;

// The curve of an audio transition.
struct IAudioTransition : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioTransition, "1a10e170-2ddd-430c-bee9-0287de7a25bd")
    virtual void GetGains(double inFraction, float& outOutgoing, float& outIncoming) = 0;
};
using IAudioTransitionRef = ORX::InterfaceRef<IAudioTransition>;

// An effect parameter as a render reads it, between PrepareRender and EndRender. A live one gets exactly one
// GetBlockKeyframe at the start of each block, since each may record automation. A render copy records nothing: it is
// read on a grid of 32 samples, wherever GetNextChangeTime says that it moves.
struct IRenderableAudioComponentParam : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IRenderableAudioComponentParam, "ba862339-158a-474f-ab55-a11c84b9a494")
    virtual void CloneForRender(ORX::InterfaceRef<IRenderableAudioComponentParam>& outParam, bool inIsRenderCopy) = 0;
    virtual void PrepareRender(ORX::UInt32 inBlockFrames, const kelmediatypes::FrameRate& inRate, bool inReadOnly) = 0;
    virtual void GetRenderKeyframe(const kelmediatypes::TickTime& inTime, MF::KeyframeCacheBase* ioCache,
                                   MF::KeyframeBase* outKeyframe) = 0;

    // Both ends are times of the parameter, which a clip's speed tells from the duration of the block.
    virtual void GetBlockKeyframe(const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& /*inEnd*/,
                                  const kelmediatypes::TickTime& /*inDuration*/, MF::KeyframeCacheBase* ioCache,
                                  MF::KeyframeBase* outKeyframe)
    {
        GetRenderKeyframe(inStart, ioCache, outKeyframe);
    }

    // After that: where the keyframes have the value at a later sample of the block. One that does not follow them
    // stays.
    virtual void FollowKeyframes(const kelmediatypes::TickTime& /*inTime*/, MF::KeyframeCacheBase* /*ioCache*/,
                                 MF::KeyframeBase* /*ioKeyframe*/)
    {}
    virtual void GetNextChangeTime(kelmediatypes::TickTime& outTime, const kelmediatypes::TickTime& inTime,
                                   MF::KeyframeCacheBase* ioCache) = 0;
    virtual bool IsWritingAutomation() = 0;
    virtual void SetCurrentValueObject(const ORX::ObjectPtr<MF::ParamValueBase>& inValue, bool inKeepValue) = 0;
    virtual void EndRender() = 0;
};
using IRenderableAudioComponentParamRef = ORX::InterfaceRef<IRenderableAudioComponentParam>;

} // namespace AR
