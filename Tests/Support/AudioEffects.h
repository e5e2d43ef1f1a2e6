#pragma once
#include <deque>

#include "BE/Audio/AudioHashAccumulator.h"
#include "BE/Component/ComponentFactory.h"
#include "BE/Component/IAudioProcessor.h"
#include "Support/HostFailure.h"

// Audio plug-ins as a host would bring them.
namespace BE::Test {

// Changes nothing. Its preset n sets all parameters to n / 4.
class AudioFilter : public AR::IAudioFilter, public IAudioProcessor {
    ORX_OBJECT(AudioFilter, AR::IAudioFilter, IAudioProcessor)
public:
    explicit AudioFilter(const std::string& inMatchName, std::vector<float> inValues = {})
        : matchName(inMatchName), values(std::move(inValues))
    {}

    kelcore::UTF16String GetDisplayName() override { return ORX::MakeString("The " + matchName); }
    ORX::ImmutableString GetMatchName() override { return ORX::ImmutableString::CreateDynamic(matchName); }
    bool QueryFilter(ORX::UInt32) override { return false; }

    ORX::UInt32 GetPresetCount() override { return 2; }
    void SelectPreset(ORX::UInt32 inIndex, bool) override { values.assign(values.size(), float(inIndex) / 4); }
    void GetPresetName(kelcore::UTF16String& outName, ORX::UInt32 inIndex) override
    {
        outName = Name("Preset", inIndex);
    }

    ORX::UInt32 GetParamCount() override { return ORX::UInt32(values.size()); }
    float GetParamValue(ORX::UInt32 inIndex) override { return values.at(inIndex); }
    kelcore::UTF16String GetParamName(ORX::UInt32 inIndex) override { return Name("Knob", inIndex); }
    kelcore::UTF16String GetParamUnits(ORX::UInt32) override { return u"%"; }
    void SetParamControls(const std::vector<MF::IControlRef>& inControls) override { controls = inControls; }
    void Detach() override { controls.clear(); }

    void GetOpaqueData(MF::BinaryData& outData) override
    {
        HostFailure::Strike();
        outData = opaqueData;
    }
    void SetOpaqueData(const MF::BinaryData& inData) override { opaqueData = inData; }
    AR::IAudioFilterRef Clone() override { return ORX::NewInstance<AudioFilter>(matchName, values); }
    bool NeedsIsolatedInstance() override { return false; }

    ORX::UInt32 GetDelay() override { return 0; }
    void Process(const kelmediatypes::TickTime&, AR::AudioBuffer&, const std::vector<float>&) override {}
    void ResetProcessing() override {}
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef&, AR::IAudioProcessorRef&) override { return -1; }
    void AppendToRenderHash(AudioHashAccumulator& ioHash, bool) override
    {
        ioHash.AddRange(matchName);
        ioHash.AddRange(opaqueData);
    }

    const std::string matchName;
    std::vector<float> values;
    MF::BinaryData opaqueData;
    std::vector<MF::IControlRef> controls;

private:
    static kelcore::UTF16String Name(const std::string& inWord, ORX::UInt32 inIndex)
    {
        return ORX::MakeString(inWord + ' ' + std::to_string(inIndex));
    }
};

// The volume of a clip. The gain is twice its parameter.
class VolumeFilter final : public AudioFilter {
public:
    explicit VolumeFilter(const std::string& inMatchName = "Internal Volume Stereo") : AudioFilter(inMatchName, {0.5f})
    {}

    AR::IAudioFilterRef Clone() override { return ORX::NewInstance<VolumeFilter>(matchName); }
    void Process(const kelmediatypes::TickTime&, AR::AudioBuffer& ioBuffer, const std::vector<float>& inValues) override
    {
        for (ORX::UInt32 channel = 0; channel < ioBuffer.GetChannelCount(); ++channel) {
            float* const samples = ioBuffer.GetChannel(channel);
            for (ORX::UInt32 i = 0; i < ioBuffer.GetFrameCount(); ++i) samples[i] *= 2 * inValues.at(0);
        }
    }
};

// Makes the sound late by some frames, and says so.
class DelayFilter : public AudioFilter {
public:
    explicit DelayFilter(ORX::UInt32 inFrames) : DelayFilter("Delay", {}, inFrames) {}

    AR::IAudioFilterRef Clone() override { return ORX::NewInstance<DelayFilter>(mFrames); }
    bool NeedsIsolatedInstance() override { return true; }
    ORX::UInt32 GetDelay() override { return mFrames; }
    void ResetProcessing() override { mLines.clear(); }
    void Process(const kelmediatypes::TickTime&, AR::AudioBuffer& ioBuffer, const std::vector<float>& inValues) override
    {
        mLines.resize(ioBuffer.GetChannelCount(), std::deque<float>(mFrames));
        for (ORX::UInt32 channel = 0; channel < ioBuffer.GetChannelCount(); ++channel) {
            float* const samples = ioBuffer.GetChannel(channel);
            for (ORX::UInt32 i = 0; i < ioBuffer.GetFrameCount(); ++i) {
                mLines[channel].push_back(samples[i]);
                samples[i] = Mix(samples[i], mLines[channel].front(), inValues);
                mLines[channel].pop_front();
            }
        }
    }

protected:
    DelayFilter(const std::string& inMatchName, std::vector<float> inValues, ORX::UInt32 inFrames)
        : AudioFilter(inMatchName, std::move(inValues)), mFrames(inFrames)
    {}
    virtual float Mix(float /*inNow*/, float inLate, const std::vector<float>&) const { return inLate; }

    const ORX::UInt32 mFrames;

private:
    std::vector<std::deque<float>> mLines;
};

// Repeats the sound once, as loud as its parameter says. So it has a tail, and no delay.
class EchoFilter final : public DelayFilter {
public:
    explicit EchoFilter(ORX::UInt32 inFrames) : DelayFilter("Echo", {0.5f}, inFrames) {}

    AR::IAudioFilterRef Clone() override { return ORX::NewInstance<EchoFilter>(mFrames); }
    ORX::UInt32 GetDelay() override { return 0; }

private:
    float Mix(float inNow, float inLate, const std::vector<float>& inValues) const override
    {
        return inNow + inValues.at(0) * inLate;
    }
};

// Makes the volume of a clip as it is before a user touches it. There is none for 16 channels.
class IntrinsicAudioEffects final : public IIntrinsicAudioFilterFactory {
    ORX_OBJECT(IntrinsicAudioEffects, IIntrinsicAudioFilterFactory)
public:
    void CreateDefaultVolumeComponent(IComponentRef& outComponent, MF::AudioChannelType inChannelType,
                                      const kelmediatypes::FrameRate& inRate) override
    {
        constexpr const char* kNames[] = {"Internal Volume Mono", "Internal Volume Stereo", "Internal Volume 5.1"};
        outComponent = nullptr;
        if (inChannelType >= std::size(kNames)) return;
        outComponent = ComponentFactory::CreateAudioFilterComponent(
            ORX::NewInstance<VolumeFilter>(kNames[inChannelType]), inChannelType, inRate);
        outComponent->SetIntrinsic(true);
    }
};

} // namespace BE::Test
