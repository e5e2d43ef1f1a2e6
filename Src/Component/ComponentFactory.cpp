#include "BE/Component/ComponentFactory.h"

#include "Component/Audio/AudioFilterComponent.h"
#include "Component/IntrinsicFilterFactories.h"
#include "Component/VideoFilterComponent.h"
#include "kelcore/ProcessWide.h"

namespace BE {

namespace {

// Never released at exit: the code of the host that made them may be gone by then.
struct IntrinsicFilterFactories {
    IIntrinsicVideoFilterFactoryRef video;
    IIntrinsicAudioFilterFactoryRef audio;
};
IntrinsicFilterFactories& GetFactories() { return kelcore::ProcessWide<IntrinsicFilterFactories>(); }

} // namespace

IComponentRef ComponentFactory::CreateVideoFilterComponent(const IVideoFilterRef& inVideoFilter)
{
    KEL_REQUIRE(inVideoFilter != NULL);
    return VideoFilterComponent::CreateFromFilter(inVideoFilter);
}

IComponentRef ComponentFactory::CreateOfflineVideoFilterComponent(const ORX::ImmutableString& inMatchName,
                                                                  ORX::SInt32 inVideoFilterType,
                                                                  const std::vector<OfflineComponentParam>& inParams)
{
    return VideoFilterComponent::CreateOffline(inMatchName, inVideoFilterType, inParams);
}

IComponentRef ComponentFactory::CreateAudioFilterComponent(const AR::IAudioFilterRef& inAudioFilter,
                                                           MF::AudioChannelType inChannelType,
                                                           const kelmediatypes::FrameRate& inFrameRate,
                                                           ORX::SInt32 inFilterIndex)
{
    KEL_REQUIRE(inAudioFilter != NULL);
    return AudioFilterComponent::Create(inAudioFilter, inFilterIndex, inChannelType, inFrameRate);
}

IComponentRef ComponentFactory::CreateOfflineAudioFilterComponent(const ORX::ImmutableString& inMatchName,
                                                                  MF::AudioChannelType inChannelType,
                                                                  const kelmediatypes::FrameRate& inFrameRate,
                                                                  const std::vector<OfflineComponentParam>& inParams)
{
    return AudioFilterComponent::CreateOffline(inMatchName, kNoFilterIndex, inChannelType, inFrameRate, inParams);
}

void ComponentFactory::RegisterIntrinsicVideoFilterFactory(const IIntrinsicVideoFilterFactoryRef& inFactory)
{
    GetFactories().video = inFactory;
}

void ComponentFactory::RegisterIntrinsicAudioFilterFactory(const IIntrinsicAudioFilterFactoryRef& inFactory)
{
    GetFactories().audio = inFactory;
}

IIntrinsicVideoFilterFactoryRef ComponentFactory::GetIntrinsicVideoFilterFactory() { return GetFactories().video; }
IIntrinsicAudioFilterFactoryRef ComponentFactory::GetIntrinsicAudioFilterFactory() { return GetFactories().audio; }

} // namespace BE
