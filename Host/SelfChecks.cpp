#include "SelfChecks.h"

#include <functional>
#include <iostream>
#include <optional>
#include <sstream>

#include "Engine.h"
#include "ORX/UnitTesting.h"

namespace {

// Calls a function with each case and its path.
class Walk : public ORX::TestVisitor {
public:
    using Function = std::function<void(ORX::TestCaseBase& inCase, const std::string& inPath)>;

    explicit Walk(Function inFunction) : mFunction(std::move(inFunction))
    {
        for (const auto& root : ORX::TestRegistry::CreateTests()) root->Accept(*this);
    }

private:
    bool EnterSuite(ORX::TestSuite& inSuite) override
    {
        mPath += inSuite.GetName() + "/";
        return true;
    }
    bool VisitCase(ORX::TestCaseBase& inCase) override
    {
        mFunction(inCase, mPath + inCase.GetName());
        return true;
    }
    void LeaveSuite(ORX::TestSuite& inSuite) override { mPath.resize(mPath.size() - inSuite.GetName().size() - 1); }

    Function mFunction;
    std::string mPath;
};

// Answers what went wrong.
std::optional<std::string> RunCase(ORX::TestCaseBase& inCase, ORX::TestContext& ioContext)
{
    try {
        inCase.Run(ioContext);
        Engine::DeliverMessages();
        return {};
    } catch (const ORX::TestFailure& failure) {
        return failure.file + ":" + std::to_string(failure.line) + ": " + failure.condition;
    } catch (const std::exception& error) {
        return error.what();
    }
}

} // namespace

void SelfChecks::List()
{
    Walk([](ORX::TestCaseBase&, const std::string& inPath) { std::cout << inPath << "\n"; });
}

bool SelfChecks::Run(std::string_view inText)
{
    int passed = 0;
    int failed = 0;
    Walk([&](ORX::TestCaseBase& inCase, const std::string& inPath) {
        if (inPath.find(inText) == std::string::npos) return;
        std::ostringstream trace;
        ORX::TestContext context(trace);
        const std::optional<std::string> error = RunCase(inCase, context);
        ++(error ? failed : passed);
        std::cout << (error ? "FAILED  " : "passed  ") << inPath << "\n";
        if (error) std::cout << trace.str() << "        " << *error << "\n";
    });
    std::cout << passed << " passed, " << failed << " failed\n";
    if (passed + failed == 0) std::cerr << "No self-check has \"" << inText << "\" in its path.\n";
    return passed > 0 && failed == 0;
}
