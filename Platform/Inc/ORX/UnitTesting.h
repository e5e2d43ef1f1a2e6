#pragma once
#include <iosfwd>
#include <memory>
#include <string>
#include <vector>

#include "ORX/Strings.h"

namespace ORX {

class TestCaseBase;
class TestSuite;

// Walks a tree of self-checks.
class TestVisitor {
public:
    virtual ~TestVisitor() = default;
    virtual bool EnterSuite(TestSuite& inSuite) = 0;  // false: pass over what is in it
    virtual bool VisitCase(TestCaseBase& inCase) = 0; // false: end the walk
    virtual void LeaveSuite(TestSuite& inSuite) = 0;  // for each suite that was entered
};

class Test {
public:
    explicit Test(std::string inName) : mName(std::move(inName)) {}
    virtual ~Test() = default;
    Test(const Test&) = delete;
    Test& operator=(const Test&) = delete;

    virtual bool Accept(TestVisitor& ioVisitor) = 0; // false when the visitor has ended the walk
    const std::string& GetName() const noexcept { return mName; }

private:
    std::string mName;
};

class TestSuite final : public Test {
public:
    using Test::Test;
    void AddTest(Test* inTest) { mTests.emplace_back(inTest); } // takes it over
    bool Accept(TestVisitor& ioVisitor) override;

private:
    std::vector<std::unique_ptr<Test>> mTests;
};

// What a running case receives.
class TestContext {
public:
    explicit TestContext(std::ostream& inTrace) : mTrace(inTrace) {}
    std::ostream& TraceOut() const noexcept { return mTrace; } // UTF-8, shown with the result of the case

private:
    std::ostream& mTrace;
};

class TestCaseBase : public Test {
public:
    explicit TestCaseBase(const StdConstString& inName) : Test(inName) {}
    bool Accept(TestVisitor& ioVisitor) override { return ioVisitor.VisitCase(*this); }
    virtual void Run(TestContext& ioContext) = 0;
};

// A method of a fixture, which is made anew for each run.
template <class T>
class TestCase final : public TestCaseBase {
public:
    TestCase(const StdConstString& inName, void (T::*inMethod)(TestContext&)) : TestCaseBase(inName), mMethod(inMethod)
    {}
    TestCase(const StdConstString& inName, void (T::*inMethod)()) : TestCaseBase(inName), mPlainMethod(inMethod) {}

    void Run(TestContext& ioContext) override
    {
        T fixture{};
        if (mMethod)
            (fixture.*mMethod)(ioContext);
        else
            (fixture.*mPlainMethod)();
    }

private:
    void (T::*mMethod)(TestContext&) = nullptr;
    void (T::*mPlainMethod)() = nullptr;
};

// The tests that a host can run. Registering a name again replaces its entry.
namespace TestRegistry {
void RegisterTest(const kelcore::UTF16String& inName, Test* (*inFactory)());
std::vector<std::unique_ptr<Test>> CreateTests();
} // namespace TestRegistry

// Thrown by a check that does not hold. Derives from nothing, so that no handler in a case swallows it.
struct TestFailure {
    std::string condition;
    std::string file;
    int line;
    std::string function;
};

[[noreturn]] void ThrowTestFailure(const char* inCondition, const char* inFile, int inLine, const char* inFunction);

// The same for the full signature of the function.
[[noreturn, gnu::cold]] void ReportFailedCheck(const char* inCondition, const char* inFile, int inLine,
                                               const char* inSignature);

#define ORX_CHECK(...) \
    ((__VA_ARGS__) ? (void)0 : ::ORX::ReportFailedCheck(#__VA_ARGS__, __FILE__, __LINE__, __PRETTY_FUNCTION__))

} // namespace ORX
