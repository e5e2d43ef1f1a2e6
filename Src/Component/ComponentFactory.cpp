#include "BE/Component/ComponentFactory.h"

#include "Component/IntrinsicFilterFactories.h"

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
