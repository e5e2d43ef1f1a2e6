#include "TestCode/RootTestSuite.h"

#include "TestCode/KeyframeTests.h"

namespace BE {

ORX::Test* CreateRootTestSuite()
{
    auto* const suite = new ORX::TestSuite("be");
    suite->AddTest(KeyframeTests::CreateSuite());
    return suite;
}

void RegisterRootTestSuite() { ORX::TestRegistry::RegisterTest(u"be", CreateRootTestSuite); }

} // namespace BE
