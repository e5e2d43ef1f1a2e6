#include "IntrinsicEffects.h"

#include <algorithm>

#include "BE/Component/ComponentFactory.h"
#include "VideoEffect.h"
#include "Volume.h"

namespace {

// The engine knows an untouched effect by these match names and default values.
constexpr VideoEffect::Point kMiddle{0.5, 0.5};

constexpr VideoEffect::Param kMotionParams[] = {
    {u"Position", kMiddle},
    {u"Scale", 100.0f, 0, 600},
    {u"Scale Width", 100.0f, 0, 600},
    {u"Uniform Scale", true},
    {u"Rotation", 0.0f, -32768, 32767},
    {u"Anchor Point", kMiddle},
    {u"Anti-flicker Filter", 0.0f, 0, 1},
};
constexpr VideoEffect::Definition kMotion{"QX.VRLK Motion", u"Motion", kMotionParams};

constexpr VideoEffect::Param kOpacityParams[] = {{u"Opacity", 100.0f, 0, 100}, {u"Blend Mode", 18, 0, 31}};
constexpr VideoEffect::Definition kOpacity{"QX.VRLK Opacity", u"Opacity", kOpacityParams};

// By MF::AudioChannelType.
constexpr std::string_view kVolumes[] = {"Internal Volume Mono", "Internal Volume Stereo", "Internal Volume 5.1"};

BE::IComponentRef AsIntrinsic(const BE::IComponentRef& inComponent)
{
    inComponent->SetIntrinsic(true);
    return inComponent;
}

} // namespace

BE::IComponentRef IntrinsicEffects::CreateMotionComponent()
{
    return AsIntrinsic(BE::ComponentFactory::CreateVideoFilterComponent(ORX::NewInstance<VideoEffect>(kMotion)));
}

BE::IComponentRef IntrinsicEffects::CreateOpacityComponent()
{
    return AsIntrinsic(BE::ComponentFactory::CreateVideoFilterComponent(ORX::NewInstance<VideoEffect>(kOpacity)));
}

void IntrinsicEffects::CreateDefaultVolumeComponent(BE::IComponentRef& outComponent, MF::AudioChannelType inChannelType,
                                                    const kelmediatypes::FrameRate& inRate)
{
    outComponent = nullptr;
    if (inChannelType >= std::size(kVolumes)) return;
    const auto volume = ORX::NewInstance<Volume>(kVolumes[inChannelType]);
    outComponent = AsIntrinsic(BE::ComponentFactory::CreateAudioFilterComponent(volume, inChannelType, inRate));
}

BE::IVideoFilterRef IntrinsicEffects::CreateVideoFilter(std::string_view inMatchName)
{
    for (const VideoEffect::Definition& definition : {kMotion, kOpacity})
        if (definition.matchName == inMatchName) return ORX::NewInstance<VideoEffect>(definition);
    return nullptr;
}

AR::IAudioFilterRef IntrinsicEffects::CreateAudioFilter(std::string_view inMatchName)
{
    if (std::ranges::count(kVolumes, inMatchName) == 0) return nullptr;
    return ORX::NewInstance<Volume>(inMatchName);
}
