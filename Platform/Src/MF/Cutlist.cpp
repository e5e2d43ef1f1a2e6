#include "MF/Cutlist.h"

#include <mutex>

namespace MF {

namespace {

// Never destroyed: the factory is the host's and may be gone by the time the process ends.
struct InstalledFactory {
    std::mutex mutex;
    IRenderableCutlistFactoryRef factory;
};

InstalledFactory& Installed()
{
    static auto* const sInstalled = new InstalledFactory;
    return *sInstalled;
}

} // namespace

IRenderableCutlistFactoryRef GetCutlistFactory()
{
    const std::lock_guard lock(Installed().mutex);
    return Installed().factory;
}

void SetCutlistFactory(const IRenderableCutlistFactoryRef& inFactory)
{
    IRenderableCutlistFactoryRef factory = inFactory;
    const std::lock_guard lock(Installed().mutex);
    std::swap(Installed().factory, factory); // the old one is released after the lock
}

} // namespace MF
