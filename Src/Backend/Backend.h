#pragma once
#include "BE/Backend.h"
#include "Core/SimpleExecutor.h"

namespace BE {

class Backend final : public IBackend {
    ORX_ANSWERS(Backend, IBackend, Backend)
    ORX_INTERFACE_ID(Backend, "94c62189-d9f2-43a0-b7df-f6428b11ebd8")
    void AddRef() noexcept override { Singleton<Backend>::AddRef(); }
    void Release() noexcept override { Singleton<Backend>::Release(); }

    IBackendRef GetSelf() override { return this; }

private:
    friend class Singleton<Backend>;
    Backend() = default;
    ~Backend() override = default;

    // Every object that belongs to no document asks for it; while it is held it need not be built each time.
    const IExecutorRef mSimpleExecutor = SimpleExecutor::Get();
};

} // namespace BE
