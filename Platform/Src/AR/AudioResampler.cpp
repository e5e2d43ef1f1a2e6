#include "AR/AudioResampler.h"

#include <optional>

#include "RateConverter.h"
#include "kelcore/Contract.h"

namespace AR {

using kelmediatypes::FrameRate;
using ORX::UInt32;
using ORX::UInt64;

namespace {

class Resampler final : public IAudioResampler, public IAudioResamplerSpecialized {
    ORX_OBJECT(Resampler, IAudioResampler, IAudioResamplerSpecialized)
public:
    // The quotient of the two rates is the inverse one of the ticks that their frames take.
    void SetUp(const FrameRate& inSource, const FrameRate& inTarget, UInt32 inChannels, bool) override
    {
        mConverter.emplace(UInt64(inTarget.GetTicksPerFrame()), UInt64(inSource.GetTicksPerFrame()), inChannels);
    }

    UInt32 GetInputFrameCount(UInt32 inOutputFrames) override
    {
        KEL_REQUIRE(mConverter.has_value());
        return mConverter->GetInputFrameCount(inOutputFrames);
    }

    void Resample(const AudioBuffer& inInput, AudioBuffer& outOutput, UInt32 inInputFrames,
                  UInt32 inOutputFrames) override
    {
        KEL_REQUIRE(mConverter.has_value());
        mConverter->Convert(inInput, outOutput, inInputFrames, inOutputFrames);
    }

private:
    std::optional<RateConverter> mConverter;
};

} // namespace

IAudioResamplerSpecializedRef AudioResamplerFactory::CreateSpecializedResampler(const FrameRate& inSource,
                                                                                const FrameRate& inTarget,
                                                                                UInt32 inChannels)
{
    if (inSource == kelmediatypes::kFrameRate_Zero || inTarget == kelmediatypes::kFrameRate_Zero) return {};
    const auto resampler = ORX::NewInstance<Resampler>();
    resampler->SetUp(inSource, inTarget, inChannels, false);
    return resampler;
}

IAudioResamplerRef AudioResamplerFactory::CreateAudioResampler(kelmediatypes::RenderQuality)
{
    return ORX::NewInstance<Resampler>();
}

} // namespace AR
