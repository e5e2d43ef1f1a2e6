/*
 * Runs a small tree of suites through the unit test classes and compares the log of a visitor with
 * the expected walk. The visitor decides by its return values what is entered and when to stop,
 * and it keeps the last failure it caught. That failure is then checked for condition, file, line
 * and function.
 */
#include <gmock/gmock.h>

#include <sstream>

#include "ORX/UnitTesting.h"

namespace SelfChecks {

struct ClipTests {
    void Test_Traces(ORX::TestContext& ioContext) { ioContext.TraceOut() << "traced"; }
    // Names the line right after this one, so the failing check must stay directly below it.
    static constexpr int kFailingLine = __LINE__ + 1;
    void Test_Fails() { ORX_CHECK(std::pair<int, int>(1, 2).first == 2); }
};

} // namespace SelfChecks

namespace {

using SelfChecks::ClipTests;

class Runner final : public ORX::TestVisitor {
public:
    bool EnterSuite(ORX::TestSuite& inSuite) override
    {
        log << inSuite.GetName() << "(";
        // Refusing a suite skips its cases and its LeaveSuite too, so the log shows no closing
        // bracket for it. The suites after it are still visited.
        return inSuite.GetName() != "skipped";
    }
    void LeaveSuite(ORX::TestSuite&) override { log << ")"; }
    bool VisitCase(ORX::TestCaseBase& inCase) override
    {
        ORX::TestContext context(log);
        log << inCase.GetName() << ":";
        try {
            inCase.Run(context);
        } catch (const ORX::TestFailure& caught) {
            failure = caught;
        }
        log << " ";
        // Returning false ends the whole walk, but suites already entered are still left, hence
        // the two brackets at the end of the log.
        return inCase.GetName() != "last";
    }

    std::ostringstream log;
    ORX::TestFailure failure;
};

TEST(SelfChecks, RunInOrderAndReportWhatFailed)
{
    ORX::TestRegistry::RegisterTest(u"root", []() -> ORX::Test* {
        auto* const root = new ORX::TestSuite("root");
        for (const char* name : {"skipped", "clip", "never reached"}) {
            auto* const suite = new ORX::TestSuite(name);
            suite->AddTest(new ORX::TestCase<ClipTests>("fails", &ClipTests::Test_Fails));
            suite->AddTest(new ORX::TestCase<ClipTests>("last", &ClipTests::Test_Traces));
            root->AddTest(suite);
        }
        return root;
    });
    const auto tests = ORX::TestRegistry::CreateTests();
    // Counts everything registered in this program, so another registration elsewhere would break
    // it.
    ASSERT_EQ(tests.size(), 1u);

    Runner runner;
    EXPECT_FALSE(tests[0]->Accept(runner));
    EXPECT_EQ(runner.log.str(), "root(skipped(clip(fails: last:traced ))");
    // The condition contains commas outside brackets that the preprocessor respects, and its text
    // must still arrive whole.
    EXPECT_EQ(runner.failure.condition, "std::pair<int, int>(1, 2).first == 2");
    EXPECT_THAT(runner.failure.file, testing::EndsWith("UnitTestingTests.cpp"));
    EXPECT_EQ(runner.failure.line, ClipTests::kFailingLine);
    EXPECT_EQ(runner.failure.function, "SelfChecks::ClipTests::Test_Fails");
}

} // namespace
