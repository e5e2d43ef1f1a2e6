#pragma once
#include "BE/Export.h"
#include "ORX/Foundation.h"

namespace BE {

// The library as the system has loaded it. Empty while it is being unloaded.
BE_EXPORT void SetModule(const ORX::ObjectPtr<ORX::Module>& inModule);

} // namespace BE
