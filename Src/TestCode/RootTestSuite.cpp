/*
 * Gathers the suites of the separate test areas under one suite named "be" and registers it under
 * the same name. Registration hands over the creating function, not a finished suite.
 */
#include "TestCode/RootTestSuite.h"

#include "TestCode/AudioResamplerTests.h"
#include "TestCode/ClipTests.h"
#include "TestCode/CoreTests.h"
#include "TestCode/KeyframeTests.h"
#include "TestCode/ProjectTests.h"
#include "TestCode/Sequence/SequenceTests.h"
#include "TestCode/TimecodeTests.h"
#include "TestCode/UndoTests.h"
#include "TestCode/UtilitiesTests.h"
#include "TestCode/XMLTests.h"

namespace BE {

ORX::Test* CreateRootTestSuite()
{
    auto* const suite = new ORX::TestSuite("be");
    // A further suite needs its header included above and its own AddTest here, or it stays out of
    // the "be" tree.
    suite->AddTest(AudioResamplerTests::CreateSuite());
    suite->AddTest(ClipTests::CreateSuite());
    suite->AddTest(CoreTests::CreateSuite());
    suite->AddTest(KeyframeTests::CreateSuite());
    suite->AddTest(ProjectTests::CreateSuite());
    suite->AddTest(SequenceTests::CreateSuite());
    suite->AddTest(TimecodeTests::CreateSuite());
    suite->AddTest(UndoTests::CreateSuite());
    suite->AddTest(UtilitiesTests::CreateSuite());
    suite->AddTest(XMLTests::CreateSuite());
    return suite;
}

void RegisterRootTestSuite() { ORX::TestRegistry::RegisterTest(u"be", CreateRootTestSuite); }

} // namespace BE
