#pragma once
#include "AR/AudioFilter.h"
#include "BE/Host/Plugins.h"

// Makes the effects that every clip has. A project file leaves out those that nobody has touched, and an opened project
// gets them from here.
class IntrinsicEffects final : public BE::IIntrinsicVideoFilterFactory, public BE::IIntrinsicAudioFilterFactory {
    ORX_OBJECT(IntrinsicEffects, BE::IIntrinsicVideoFilterFactory, BE::IIntrinsicAudioFilterFactory)
public:
    BE::IComponentRef CreateMotionComponent() override;
    BE::IComponentRef CreateOpacityComponent() override;
    void CreateDefaultVolumeComponent(BE::IComponentRef& outComponent, MF::AudioChannelType inChannelType,
                                      const kelmediatypes::FrameRate& inRate) override;

    // The plug-ins alone, for those that a file does hold. Empty for any other name.
    static BE::IVideoFilterRef CreateVideoFilter(std::string_view inMatchName);
    static AR::IAudioFilterRef CreateAudioFilter(std::string_view inMatchName);
};
