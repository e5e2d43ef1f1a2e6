#pragma once
#include "BE/Export.h"
#include "ORX/Sharing.h"

namespace BE {

// Held while a document changes. Take it on another thread to see a consistent document. Whoever has waited longest
// gets it next. It can be used before the library starts and after it stops.
BE_EXPORT ORX::CriticalSection& GetBackendLock();

} // namespace BE
