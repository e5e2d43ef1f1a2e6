/*
 * Keeps test factories by name in one shared table and leads a visitor through the tests.
 * RegisterTest fills the table, CreateTests makes new objects from it, and a suite hands the
 * visitor on to its tests in order. A failed check leaves the test by throwing TestFailure.
 */
#include "ORX/UnitTesting.h"

#include <algorithm>
#include <mutex>

namespace ORX {

bool TestSuite::Accept(TestVisitor& ioVisitor)
{
    // A visitor that declines the suite skips its tests and gets no LeaveSuite, but the run goes
    // on.
    if (!ioVisitor.EnterSuite(*this)) return true;
    bool goesOn = true;
    // The first false ends the loop and is passed up; LeaveSuite is still called.
    for (std::size_t i = 0; goesOn && i < mTests.size(); ++i) goesOn = mTests[i]->Accept(ioVisitor);
    ioVisitor.LeaveSuite(*this);
    return goesOn;
}

namespace {

struct RegisteredTests {
    std::mutex lock;
    std::vector<std::pair<kelcore::UTF16String, Test* (*)()>> factories;

    static RegisteredTests& Get()
    {
        static RegisteredTests sTests;
        return sTests;
    }
};

} // namespace

void TestRegistry::RegisterTest(const kelcore::UTF16String& inName, Test* (*inFactory)())
{
    RegisteredTests& tests = RegisteredTests::Get();
    const std::lock_guard lock(tests.lock);
    const auto known = std::find_if(tests.factories.begin(), tests.factories.end(),
                                    [&](const auto& test) { return test.first == inName; });
    // A name registered twice keeps its place and takes the newer factory.
    if (known == tests.factories.end())
        tests.factories.emplace_back(inName, inFactory);
    else
        known->second = inFactory;
}

std::vector<std::unique_ptr<Test>> TestRegistry::CreateTests()
{
    RegisteredTests& registered = RegisteredTests::Get();
    // Held while the factories run, so a factory must not register tests itself.
    const std::lock_guard lock(registered.lock);
    std::vector<std::unique_ptr<Test>> tests;
    for (const auto& [name, factory] : registered.factories) tests.emplace_back(factory());
    return tests;
}

void ThrowTestFailure(const char* inCondition, const char* inFile, int inLine, const char* inFunction)
{
    throw TestFailure{inCondition, inFile, inLine, inFunction};
}

void ReportFailedCheck(const char* inCondition, const char* inFile, int inLine, const char* inSignature)
{
    // "void BE::ClipTests::Test_Copy(ORX::TestContext&)" -> "BE::ClipTests::Test_Copy"
    const std::string_view signature(inSignature);
    const std::string_view head = signature.substr(0, signature.find('('));
    // Without a space rfind gives npos, and npos + 1 is 0, which keeps the whole head.
    ThrowTestFailure(inCondition, inFile, inLine, std::string(head.substr(head.rfind(' ') + 1)).c_str());
}

} // namespace ORX
