#pragma once
#include "BE/Core/IExecutor.h"

namespace BE {

// An executor of a case's own, whose depth does not depend on the user's settings.
IExecutorRef CreateTestExecutor();

} // namespace BE
