#pragma once
#include "BE/Export.h"
#include "ORX/Unknown.h"

// Where a host begins:
//
//     BE::Initialize();
//     const BE::IBackendRef backend = BE::GetBackend();
//     ...
//     BE::Shutdown();
namespace BE {

// The engine as one object. It also answers IProperties: the application's preferences.
struct IBackend : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IBackend, "e4d69681-c248-11d5-af2d-973b33096674")
    virtual ORX::InterfaceRef<IBackend> GetSelf() = 0;
};
using IBackendRef = ORX::InterfaceRef<IBackend>;

// Every Initialize needs its Shutdown; the first starts the engine and the last stops it. An exception leaves the engine
// as it was before the call.
BE_EXPORT void Initialize();
BE_EXPORT void Shutdown();

// A reference that is held beyond the last Shutdown keeps its backend working.
BE_EXPORT IBackendRef GetBackend();

} // namespace BE
