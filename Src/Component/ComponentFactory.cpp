#include "BE/Component/ComponentFactory.h"

#include "Component/IntrinsicFilterFactories.h"
#include "Component/VideoFilterComponent.h"

namespace BE {

namespace {

// Never destroyed: at exit the code of the host that made the factory may be gone already.
template <class FactoryRef>
FactoryRef& Registered()
{
    alignas(FactoryRef) static std::byte sStorage[sizeof(FactoryRef)];
    static FactoryRef* const sFactory = new (sStorage) FactoryRef;
    return *sFactory;
}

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

void ComponentFactory::RegisterIntrinsicVideoFilterFactory(const IIntrinsicVideoFilterFactoryRef& inFactory)
{
    Registered<IIntrinsicVideoFilterFactoryRef>() = inFactory;
}

void ComponentFactory::RegisterIntrinsicAudioFilterFactory(const IIntrinsicAudioFilterFactoryRef& inFactory)
{
    Registered<IIntrinsicAudioFilterFactoryRef>() = inFactory;
}

IIntrinsicVideoFilterFactoryRef ComponentFactory::GetIntrinsicVideoFilterFactory()
{
    return Registered<IIntrinsicVideoFilterFactoryRef>();
}

IIntrinsicAudioFilterFactoryRef ComponentFactory::GetIntrinsicAudioFilterFactory()
{
    return Registered<IIntrinsicAudioFilterFactoryRef>();
}

} // namespace BE
