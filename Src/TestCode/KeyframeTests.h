#pragma once
#include "ORX/UnitTesting.h"

namespace BE {

// Keyframes keep what they are given, and parameters give them back after undoable edits.
struct KeyframeTests {
    static ORX::TestSuite* CreateSuite();

    void Test_CreateComponentParams();
    void Test_InsertRemoveKeyframes();
    void Test_InterpolateKeyframes();
};

} // namespace BE
