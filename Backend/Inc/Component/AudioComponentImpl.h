#pragma once
#include <span>

#include "AR/AudioProcessor.h"
#include "BE/Component/IAudioComponentConfig.h"
#include "BE/Core/Keys.h"
#include "Component/Component.h"

namespace BE {

class AudioHashAccumulator;
struct ParamSpec;

// The base of every audio component: an effect that knows the rate and the layout of its sound.
class AudioComponentImpl : public Component, public IAudioComponentConfig {
    ORX_PART(AudioComponentImpl, Component, IAudioComponentConfig)
public:
    kelcore::utility::Guid GetMediaType() const override;
    bool IsOffline() const override { return false; }
    void SetParams(const ParamList& inParams) override;

    MF::AudioChannelType GetChannelType() const override { return mChannelType; }
    void SetChannelType(MF::AudioChannelType inType) override { mChannelType = inType; }
    kelmediatypes::FrameRate GetFrameRate() const override { return mFrameRate; }
    void SetFrameRate(const kelmediatypes::FrameRate& inRate) override;
    ORX::UInt32 GetAudioComponentType() const override { return mAudioComponentType; }
    void SetAutomationMode(ORX::UInt32 inMode) override;

    // Neither pass goes on to the parameters.
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void SerializePart(Archive& outer) override;

protected:
    using RenderParamList = std::vector<AR::IRenderableAudioComponentParamRef>;

    explicit AudioComponentImpl(ORX::UInt32 inAudioComponentType = 0) : mAudioComponentType(inAudioComponentType) {}
    void CopyFrom(const AudioComponentImpl& inSource);

    RenderParamList GetRenderParams() const;
    void AppendParamsToRenderHash(AudioHashAccumulator& ioHash) const;

    // Parameters from 0 to the upper bound.
    void AddParams(std::span<const ParamSpec> inSpecs, float inUpperBound = 1.0f, bool inIsRangeLocked = true);
    void AddSwitch(const char* inName); // which is off

    // Files hold values alone. This gives the first parameters their texts again, and throws when they are not there.
    void RestoreTexts(std::span<const ParamSpec> inSpecs, bool inHasSwitchBehind = false);

    // The record of a base class that has had a version from the start.
    static Archive OpenPart(Archive& outer, Key inKey, ORX::UInt32 inVersion, const char* inClassName);

private:
    ORX::UInt32 mAudioComponentType;
    kelmediatypes::FrameRate mFrameRate;
    MF::AudioChannelType mChannelType = MF::kAudioChannelType_None;
};

} // namespace BE
