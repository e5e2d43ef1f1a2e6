/*
 * Runs the engine's own registered test cases under GoogleTest. A visitor walks each tree of
 * suites and registers one GoogleTest test per case, whose body runs the case and turns a thrown
 * failure into a GoogleTest failure. The walk must come before the run, and the trees must outlive
 * it, since the tests hold references into them.
 */
#include <iostream>

#include <gtest/gtest.h>

#include "BE/Backend.h"
#include "ORX/Messaging.h"
#include "ORX/UnitTesting.h"

namespace {

// A self-check of the engine as a test like any other.
class SelfCheck : public testing::Test {
public:
    explicit SelfCheck(ORX::TestCaseBase& inCase) : mCase(inCase) {}

private:
    void TestBody() override
    {
        try {
            ORX::TestContext context(std::cout);
            mCase.Run(context);
        } catch (const ORX::TestFailure& failure) {
            ADD_FAILURE_AT(failure.file.c_str(), failure.line) << failure.condition << "\nin " << failure.function;
        }
    }

    // No message of one check reaches the next.
    void TearDown() override
    {
        // Repeats until a pass delivers nothing, as handling a message may post another.
        while (ORX::Messaging::DeliverPosted() > 0) {}
    }

    ORX::TestCaseBase& mCase;
};

// Registers each case under the path of its suites, such as "be/keyframe".
class Registrar : public ORX::TestVisitor {
public:
    bool EnterSuite(ORX::TestSuite& inSuite) override
    {
        // The stack holds full paths, so leaving a suite only has to pop one.
        mPaths.push_back(mPaths.empty() ? inSuite.GetName() : mPaths.back() + "/" + inSuite.GetName());
        return true;
    }
    bool VisitCase(ORX::TestCaseBase& inCase) override
    {
        // GoogleTest calls the factory later and deletes what it returns; the case itself stays
        // with its tree.
        testing::RegisterTest(mPaths.back().c_str(), inCase.GetName().c_str(), nullptr, nullptr, __FILE__, __LINE__,
                              [&inCase]() -> testing::Test* { return new SelfCheck(inCase); });
        return true;
    }
    void LeaveSuite(ORX::TestSuite&) override { mPaths.pop_back(); }

private:
    std::vector<std::string> mPaths;
};

} // namespace

int main(int argc, char** argv)
{
    testing::InitGoogleTest(&argc, argv);
    BE::Initialize();
    const auto roots = ORX::TestRegistry::CreateTests();
    Registrar registrar;
    for (const auto& root : roots) root->Accept(registrar);

    const int result = RUN_ALL_TESTS();
    BE::Shutdown();
    return result;
}
