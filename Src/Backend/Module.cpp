#include "BE/Module.h"

#include <dlfcn.h>

namespace BE {

void SetModule(const ORX::ObjectPtr<ORX::Module>& inModule)
{
    static ORX::ObjectPtr<ORX::Module> sModule;
    sModule = inModule;
}

namespace {

// Lives from the loading of the library to its unloading.
const struct LoadedModule {
    LoadedModule()
    {
        Dl_info info{};
        dladdr(this, &info);
        SetModule(ORX::Module::Create(info.dli_fbase));
    }
    ~LoadedModule() { SetModule({}); }
} sLoadedModule;

} // namespace

} // namespace BE
