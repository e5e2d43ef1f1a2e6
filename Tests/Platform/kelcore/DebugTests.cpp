/*
 * Checks the debugging helpers: tracing by level, the value database, localized texts, contract
 * checks and console commands. Most of them keep their settings for the whole process, so the
 * tests use names of their own and put back the trace output and the contract hook.
 */
#include <gtest/gtest.h>

#include <sstream>

#include "kelcore/Console.h"
#include "kelcore/Contract.h"
#include "kelcore/Debug.h"
#include "kelcore/Localizer.h"
#include "kelcore/Threads.h"

namespace {

using namespace kelcore;

TEST(Trace, WritesWhatItsLevelAllows)
{
    std::ostringstream output;
    debug::SetTraceOutput(&output);
    int made = 0;
    // Counts how often the text is built. Only levels 6 and 9 let the trace through, so the output
    // ends with pass 2; building the text at a closed level would raise the numbers.
    const auto text = [&] { return "pass " + std::to_string(++made); };
    for (const int level : {0, 5, 6, 9, 0}) {
        debug::SetTraceLevel("Test.Trace", level);
        KEL_TRACE("Test.Trace", 6, text());
    }
    // The stream is local, so tracing must let go of it before the test ends.
    debug::SetTraceOutput(nullptr);
    const std::string start = "<" + std::to_string(threads::GetCurrentThreadID()) + "> <Test.Trace> <6> ";
    EXPECT_EQ(output.str(), start + "pass 1\n" + start + "pass 2\n");
}

TEST(DebugDatabase, AnswersTheDefaultUntilSet)
{
    EXPECT_EQ(debug::GetDatabaseValue("Test.Switch", "true"), "true");
    debug::SetDatabaseValue("Test.Switch", "false");
    EXPECT_EQ(debug::GetDatabaseValue("Test.Switch", "true"), "false");
}

TEST(Localizer, GivesTheTextAfterTheFirstEqualsSign)
{
    // Only keys that begin with $$$ are split, so a=b comes back whole. The cut is at the first
    // equals sign, later ones and trailing spaces belong to the text, and a key without one is
    // returned as it is.
    const struct {
        const char* key;
        const char16_t* text;
    } kCases[] = {{"$$$/Velmora/Send=Send ", u"Send "},
                  {"$$$/a=1 = 1", u"1 = 1"},
                  {"$$$/no text", u"$$$/no text"},
                  {"a=b", u"a=b"},
                  {"$$$/Speed=\u00d7", u"\u00d7"}};
    for (const auto& [key, text] : kCases) EXPECT_EQ(config::Localizer::Get().GetText(key), text) << key;
}

// Lies outside the test because the hook captures nothing.
std::string sHooked;

TEST(Contract, CallsTheHookThenThrowsTheFixedText)
{
    const auto previous = utility::SetContractHook(
        [](const char* inCondition, const char* inFile, int) { sHooked = std::string(inCondition) + " in " + inFile; });
    const void* pointer = nullptr;
    const auto failure = [](const auto& inCheck) -> std::string {
        try {
            inCheck();
        } catch (const config::Error& error) {
            return error.what();
        }
        return "nothing thrown";
    };
    // The condition goes to the hook alone. The exception carries a fixed text, still with its key
    // in front.
    EXPECT_EQ(failure([&] { KEL_REQUIRE(pointer != NULL); }),
              "$$$/kelcore/utility/Error/Contract/InputContractViolation=An input contract violation has occurred!");
    EXPECT_EQ(sHooked, "pointer != NULL in Tests/Platform/kelcore/DebugTests.cpp");
    // Here the hook gets the given name in place of the condition.
    EXPECT_EQ(failure([&] { KEL_ENSURE_AS(pointer, "outPointer"); }),
              "$$$/kelcore/utility/Error/Contract/OutputContractViolation=An output contract violation has occurred!");
    EXPECT_EQ(sHooked, "outPointer in Tests/Platform/kelcore/DebugTests.cpp");
    utility::SetContractHook(previous);
}

struct Echo : console::Command {
    using Command::Command;
    void Execute(const UTF16String& inArguments, UTF16OutputStream& inOutput) override
    {
        // Mixes narrow and wide characters with numbers to show that the stream takes them all.
        inOutput << GetHelp() << ": " << inArguments << ' ' << -3 << u' ' << 0.5 << EndLine;
    }
};

TEST(Console, RunsTheCommandRegisteredLast)
{
    const console::CommandCreator create = [](const UTF16String& inName,
                                              const UTF16String& inHelp) -> console::Command* {
        return new Echo(inName, inHelp);
    };
    console::CommandRegistry::RegisterCommand(u"Test.Echo", u"old", create);
    // The newer creator replaces the older under the same name, so the help text is new and the
    // name is listed once.
    console::CommandRegistry::RegisterCommand(u"Test.Echo", u"new", create);
    UTF16StringStream output;
    console::CommandRegistry::Create(u"Test.Echo")->Execute(u"\u00e9", output);
    EXPECT_EQ(output.Str(), u"new: \u00e9 -3 0.5\n");
    // Expects no other command in this program, so registering one elsewhere would break this
    // line.
    EXPECT_EQ(console::CommandRegistry::GetNames(), std::vector<UTF16String>{u"Test.Echo"});
    // An unknown name gives null, which a caller has to check before Execute.
    EXPECT_EQ(console::CommandRegistry::Create(u"Test.Unknown"), nullptr);
}

} // namespace
