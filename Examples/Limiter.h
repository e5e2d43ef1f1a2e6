#pragma once
#include <algorithm>
#include <atomic>
#include <cstring>
#include <span>

#include "AR/AudioFilter.h"
#include "BE/Audio/AudioHashAccumulator.h"
#include "BE/Component/IAudioProcessor.h"

// An audio plug-in with a window of its own. The ceiling that is set there is no parameter, so the engine hears nothing
// of it. It is part of the data that a project keeps.
class Limiter final : public AR::IAudioFilter, public BE::IAudioProcessor {
    ORX_OBJECT(Limiter, AR::IAudioFilter, BE::IAudioProcessor)
public:
    static constexpr std::string_view kMatchName = "Example Limiter";

    explicit Limiter(float inCeiling = 1) : mCeiling(inCeiling) {}

    void SetCeiling(float inCeiling) { mCeiling = inCeiling; }

    void GetOpaqueData(MF::BinaryData& outData) override
    {
        const float ceiling = mCeiling;
        outData.resize(sizeof ceiling);
        std::memcpy(outData.data(), &ceiling, sizeof ceiling);
    }
    void SetOpaqueData(const MF::BinaryData& inData) override
    {
        float ceiling;
        if (inData.size() != sizeof ceiling) return; // the project may be a stranger's
        std::memcpy(&ceiling, inData.data(), sizeof ceiling);
        mCeiling = std::max(ceiling, 0.0f);
    }

    void Process(const kelmediatypes::TickTime&, AR::AudioBuffer& ioBuffer, const std::vector<float>&) override
    {
        const float ceiling = mCeiling;
        for (ORX::UInt32 channel = 0; channel < ioBuffer.GetChannelCount(); ++channel)
            for (float& sample : std::span(ioBuffer.GetChannel(channel), ioBuffer.GetFrameCount()))
                sample = std::clamp(sample, -ceiling, ceiling);
    }
    // Sound that was rendered into a file is found by this hash. With a setting left out, the old sound would play on.
    void AppendToRenderHash(BE::AudioHashAccumulator& ioHash, bool) override
    {
        ioHash.AddRange(kMatchName);
        ioHash.AddValue(mCeiling.load());
    }

    ORX::ImmutableString GetMatchName() override { return ORX::ImmutableString::CreateDynamic(kMatchName); }
    kelcore::UTF16String GetDisplayName() override { return u"Limiter"; }
    AR::IAudioFilterRef Clone() override { return ORX::NewInstance<Limiter>(mCeiling); }
    bool NeedsIsolatedInstance() override { return true; } // an export does not hear what the user does in the window

    // What follows serves effects with parameters, a memory or presets.
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef&, AR::IAudioProcessorRef&) override
    {
        return ORX::kResult_Failure;
    }
    ORX::UInt32 GetParamCount() override { return 0; }
    kelcore::UTF16String GetParamName(ORX::UInt32) override { return {}; }
    kelcore::UTF16String GetParamUnits(ORX::UInt32) override { return {}; }
    float GetParamValue(ORX::UInt32) override { return 0; }
    ORX::UInt32 GetDelay() override { return 0; }
    void ResetProcessing() override {}
    bool QueryFilter(ORX::UInt32) override { return false; }
    ORX::UInt32 GetPresetCount() override { return 0; }
    void SelectPreset(ORX::UInt32, bool) override {}
    void GetPresetName(kelcore::UTF16String&, ORX::UInt32) override {}
    void SetParamControls(const std::vector<MF::IControlRef>&) override {}
    void Detach() override {}

private:
    std::atomic<float> mCeiling; // set by the window, and read by the threads that render
};
