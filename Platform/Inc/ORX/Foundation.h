#pragma once
#include "ORX/Sharing.h"

namespace ORX {

// Nothing here needs setting up. The two calls mark where the layer's lifetime begins and ends.
namespace Foundation {
inline void Initialize() {}
inline void Terminate() {}
} // namespace Foundation

// Keeps the handle under which the system loaded a library.
class Module {
public:
    explicit Module(void* inHandle) : mHandle(inHandle) {}
    static ObjectPtr<Module> Create(void* inHandle) { return std::make_shared<Module>(inHandle); }
    void* GetHandle() const { return mHandle; }

private:
    void* mHandle;
};

} // namespace ORX
