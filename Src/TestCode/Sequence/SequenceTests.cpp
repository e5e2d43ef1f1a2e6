/*
 * Builds the tree of suites for the time line by calling the CreateSuite of the single test files
 * and adding what they return to a parent. The root is "sequence", and "transition" is a second
 * parent hung below it. Nothing registers itself: a new suite needs its declaration in the header
 * and a line here, and without that line it still compiles but is not reached from this root.
 */
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceTests::CreateSuite()
{
    // Allocated with new and handed to the caller as a raw pointer; it is not deleted here.
    auto* const suite = new ORX::TestSuite("sequence");
    suite->AddTest(SequenceCoreTests::CreateSuite());
    suite->AddTest(SequenceTrackGroupTests::CreateSuite());
    suite->AddTest(SequenceTrackTests::CreateSuite());
    suite->AddTest(SequenceAudioTrackTests::CreateSuite());
    suite->AddTest(SequenceTrackItemTests::CreateSuite());
    suite->AddTest(SequenceRazorTests::CreateSuite());
    suite->AddTest(SequenceLiftTests::CreateSuite());
    suite->AddTest(SequenceExtractTests::CreateSuite());
    suite->AddTest(SequenceQueryAddTests::CreateSuite());
    suite->AddTest(SequenceOverwriteTests::CreateSuite());
    suite->AddTest(SequenceInsertTests::CreateSuite());
    suite->AddTest(SequenceRemoveTests::CreateSuite());
    suite->AddTest(SequenceMoveTests::CreateSuite());
    suite->AddTest(SequenceSelectionTests::CreateSuite());
    suite->AddTest(SequenceQueryTrimTests::CreateSuite());
    suite->AddTest(SequenceTrimTests::CreateSuite());
    suite->AddTest(SequenceQuerySlipTests::CreateSuite());
    suite->AddTest(SequenceSlipTests::CreateSuite());
    suite->AddTest(SequenceQuerySlideTests::CreateSuite());
    suite->AddTest(SequenceSlideTests::CreateSuite());
    suite->AddTest(SequenceQueryRollTests::CreateSuite());
    suite->AddTest(SequenceRollTests::CreateSuite());
    suite->AddTest(SequenceLinkTests::CreateSuite());
    suite->AddTest(SequenceGroupTests::CreateSuite());
    // This child is itself a parent, built by the second function below, so the tree is one level
    // deeper here.
    suite->AddTest(SequenceTransitionTests::CreateSuite());
    suite->AddTest(SequenceRippleDeleteTests::CreateSuite());
    suite->AddTest(SequenceLockTrackTests::CreateSuite());
    return suite;
}

// Called by the root suite above. A suite about transitions belongs here and not in the root as
// well, or its scenarios would be added twice.
ORX::TestSuite* SequenceTransitionTests::CreateSuite()
{
    auto* const suite = new ORX::TestSuite("transition");
    suite->AddTest(SequenceTransitionCoreTests::CreateSuite());
    suite->AddTest(SequenceTransitionQueryAddTests::CreateSuite());
    suite->AddTest(SequenceTransitionAddTests::CreateSuite());
    suite->AddTest(SequenceTransitionRemoveTests::CreateSuite());
    suite->AddTest(SequenceTransitionQueryMoveTests::CreateSuite());
    suite->AddTest(SequenceTransitionMoveTests::CreateSuite());
    suite->AddTest(SequenceTransitionRazorTests::CreateSuite());
    return suite;
}

} // namespace BE
