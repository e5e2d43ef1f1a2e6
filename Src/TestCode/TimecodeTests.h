#pragma once
#include "ORX/UnitTesting.h"

namespace BE {

// Has no cases, but its place in the reports of hosts.
struct TimecodeTests {
    static ORX::TestSuite* CreateSuite();
};

} // namespace BE
