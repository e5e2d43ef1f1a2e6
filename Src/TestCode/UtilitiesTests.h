#pragma once
#include "ORX/UnitTesting.h"

namespace BE {

// GUIDs as texts, byte orders, and long runs of time arithmetic.
struct UtilitiesTests {
    static ORX::TestSuite* CreateSuite();

    void Test_GUIDConverter();
    void Test_EndianConverter();
    void Test_TimeToFramePerformance();
    void Test_TimeAddFramesPerformance();
};

} // namespace BE
