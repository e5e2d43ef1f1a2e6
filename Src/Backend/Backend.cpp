#include "Backend/Backend.h"

namespace BE {

IBackendRef GetBackend() { return Singleton<Backend>::Get(); }

} // namespace BE
