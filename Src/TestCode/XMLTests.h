#pragma once
#include "ORX/UnitTesting.h"

namespace BE {

// Documents give back what was put in, and nothing else.
struct XMLTests {
    static ORX::TestSuite* CreateSuite();

    void Test_KeyNotFound();
    void Test_XMLSerializer();
};

} // namespace BE
