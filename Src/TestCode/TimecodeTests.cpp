/*
 * Makes a new suite named timecode and adds nothing to it.
 */
#include "TestCode/TimecodeTests.h"

namespace BE {

ORX::TestSuite* TimecodeTests::CreateSuite() { return new ORX::TestSuite("timecode"); }

} // namespace BE
