#pragma once
#include "ORX/UnitTesting.h"

namespace BE {

// The resampler for small ratios gives the signal of the general one.
struct AudioResamplerTests {
    static ORX::TestSuite* CreateSuite();

    void Test_2to3Resample(ORX::TestContext& ioContext);
    void Test_1to2Resample(ORX::TestContext& ioContext);
};

} // namespace BE
