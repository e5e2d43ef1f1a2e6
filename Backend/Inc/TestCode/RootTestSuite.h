#pragma once
#include "ORX/UnitTesting.h"

namespace BE {

// All checks that the engine carries with it, for a host that wants to run them.
ORX::Test* CreateRootTestSuite();
void RegisterRootTestSuite();

} // namespace BE
