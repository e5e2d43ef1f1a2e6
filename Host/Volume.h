#pragma once
#include "AR/AudioFilter.h"
#include "BE/Component/IAudioProcessor.h"

// An audio plug-in with one knob, which leaves the sound as it is in its middle position.
class Volume final : public AR::IAudioFilter, public BE::IAudioProcessor {
    ORX_OBJECT(Volume, AR::IAudioFilter, BE::IAudioProcessor)
public:
    explicit Volume(std::string_view inMatchName) : mMatchName(ORX::ImmutableString::CreateDynamic(inMatchName)) {}

    ORX::ImmutableString GetMatchName() override { return mMatchName; }
    kelcore::UTF16String GetDisplayName() override { return u"Volume"; }
    AR::IAudioFilterRef Clone() override { return ORX::NewInstance<Volume>(mMatchName.View()); }

    ORX::UInt32 GetParamCount() override { return 1; }
    kelcore::UTF16String GetParamName(ORX::UInt32) override { return u"Level"; }
    kelcore::UTF16String GetParamUnits(ORX::UInt32) override { return {}; }
    float GetParamValue(ORX::UInt32) override { return kNeutral; }

    void Process(const kelmediatypes::TickTime& inTime, AR::AudioBuffer& ioBuffer,
                 const std::vector<float>& inParamValues) override;
    void AppendToRenderHash(BE::AudioHashAccumulator& ioHash, bool inForce) override;

    // The engine makes the renderer, which calls Process.
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef&, AR::IAudioProcessorRef&) override
    {
        return ORX::kResult_Failure;
    }

    // What follows serves effects with a memory, presets or a window of their own.
    ORX::UInt32 GetDelay() override { return 0; }
    bool NeedsIsolatedInstance() override { return false; }
    void ResetProcessing() override {}
    bool QueryFilter(ORX::UInt32) override { return false; }
    ORX::UInt32 GetPresetCount() override { return 0; }
    void SelectPreset(ORX::UInt32, bool) override {}
    void GetPresetName(kelcore::UTF16String&, ORX::UInt32) override {}
    void GetOpaqueData(MF::BinaryData& outData) override { outData.clear(); }
    void SetOpaqueData(const MF::BinaryData&) override {}
    void SetParamControls(const std::vector<MF::IControlRef>&) override {}
    void Detach() override {}

private:
    static constexpr float kNeutral = 0.5f;

    const ORX::ImmutableString mMatchName;
};
