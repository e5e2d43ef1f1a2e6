#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceTests::CreateSuite()
{
    auto* const suite = new ORX::TestSuite("sequence");
    suite->AddTest(SequenceCoreTests::CreateSuite());
    suite->AddTest(SequenceTrackTests::CreateSuite());
    suite->AddTest(SequenceTrackItemTests::CreateSuite());
    suite->AddTest(SequenceSelectionTests::CreateSuite());
    suite->AddTest(SequenceLinkTests::CreateSuite());
    suite->AddTest(SequenceTransitionTests::CreateSuite());
    return suite;
}

ORX::TestSuite* SequenceTransitionTests::CreateSuite()
{
    auto* const suite = new ORX::TestSuite("transition");
    suite->AddTest(SequenceTransitionCoreTests::CreateSuite());
    return suite;
}

} // namespace BE
