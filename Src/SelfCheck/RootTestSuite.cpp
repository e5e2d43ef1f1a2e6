/*
 * Registers the function that creates the "be" suite, not a suite.
 */
#include "SelfCheck/RootTestSuite.h"

namespace BE {

ORX::Test* CreateRootTestSuite() { return new ORX::TestSuite("be"); }

void RegisterRootTestSuite() { ORX::TestRegistry::RegisterTest(u"be", CreateRootTestSuite); }

} // namespace BE
