#pragma once
#include "BE/Project/IProject.h"

namespace BE {

// What the host holds of a project. The steps of a project's history hold the project, so it would never end by
// itself; the proxy is held by none of them, and its end clears that history.
IProjectRef CreateProjectProxy(const IProjectRef& inTarget);

} // namespace BE
