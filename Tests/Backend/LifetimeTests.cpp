/*
 * Tests how the backend is started and stopped, first on a bare Lifetime whose steps write letters
 * to a shared log, then on the real backend through Initialize and Shutdown. The last test runs
 * console commands on a started backend and compares their output.
 */
#include "Backend/Lifetime.h"

#include <gtest/gtest.h>

#include "BE/Backend.h"
#include "BE/Project/IProjectSettings.h"
#include "kelcore/Console.h"

namespace BE {

// Global because the steps are lambdas without captures and can reach nothing else.
std::string sLog;
bool sIsBroken;

// Small letters log a start, capitals a stop. The second step has no stop, so a full stop, which
// runs backwards, logs "CA".
constexpr Lifetime::Step kLoggedSteps[] = {
    {[] { sLog += "a"; }, [] { sLog += "A"; }},
    {[] { sLog += "b"; }},
    {[] { sIsBroken ? throw std::runtime_error("broken") : sLog += "c"; }, [] { sLog += "C"; }},
};

TEST(Lifetime, OnlyTheFirstStartAndTheLastStopCount)
{
    Lifetime lifetime(kLoggedSteps);
    // Clears the log first, so each result shows that one call alone.
    const auto logOf = [&](void (Lifetime::*inCall)()) { return sLog.clear(), (lifetime.*inCall)(), sLog; };

    EXPECT_EQ(logOf(&Lifetime::Stop), ""); // without a start it must not spoil the next one
    EXPECT_EQ(logOf(&Lifetime::Start), "abc");
    EXPECT_EQ(logOf(&Lifetime::Start), "");
    // Two starts came before, so this first stop must do nothing yet.
    EXPECT_EQ(logOf(&Lifetime::Stop), "");
    EXPECT_EQ(logOf(&Lifetime::Stop), "CA");
    EXPECT_EQ(logOf(&Lifetime::Start), "abc");
}

TEST(Lifetime, FailedStartIsUndoneAndCanBeTriedAgain)
{
    Lifetime lifetime(kLoggedSteps);
    sLog.clear();
    sIsBroken = true;
    EXPECT_THROW(lifetime.Start(), std::runtime_error);
    // The step that failed is not stopped itself; only those before it are, hence no "C".
    EXPECT_EQ(sLog, "abA");
    sIsBroken = false;
    lifetime.Start();
    EXPECT_EQ(sLog, "abAabc");
}

TEST(Backend, OutlivesTheShutdownWhileItIsHeld)
{
    Initialize();
    const IBackendRef backend = GetBackend();
    backend->GetPreferences()->SetDefaultSourceChannelMapping(5);
    Shutdown();
    // The reference held above keeps the preferences usable, and the next Initialize must bring
    // back the same value.
    EXPECT_EQ(backend->GetPreferences()->GetDefaultSourceChannelMapping(), 5u);

    Initialize();
    EXPECT_EQ(GetBackend()->GetPreferences()->GetDefaultSourceChannelMapping(), 5u);
    Shutdown();
}

// In a process of its own, since nothing forgets the classes that an Initialize has made known.
TEST(BackendDeathTest, ProjectBeforeTheStartNamesWhatIsMissing)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto create = [] {
        try {
            GetBackend()->CreateProject(u"Film", {});
        } catch (const std::exception& error) {
            std::cerr << error.what();
            std::exit(3);
        }
    };
    // The code 3 shows that the exception was caught; its text must name the missing call.
    EXPECT_EXIT(create(), testing::ExitedWithCode(3), "BE::Initialize");
}

TEST(Commands, ConvertTimecodes)
{
    Initialize();
    // Drop-frame counting skips the numbers 00 and 01 at the first minute, so frame 1800 follows
    // 00;00;59;29 as 00;01;00;02. A range that ends before it starts, such as 25,3, gives its
    // first frame only, and text that is no number counts as 0.
    struct {
        const char16_t *name, *arguments, *output;
    } const cases[] = {
        {u"BE.DropFrameTimeCode", u"1799,1800", u"1799:  00;00;59;29\n1800:  00;01;00;02\n"},
        {u"BE.NonDropFrameTimeCode", u"1800", u"1800:  00:01:00:00\n"},
        {u"BE.FrameTimeCodePAL", u"25,3", u"25:  00:00:01:00\n"},
        {u"BE.FrameTimeCodePAL", u"x,1", u"0:  00:00:00:00\n1:  00:00:00:01\n"},
        {u"BE.FrameTimeCodePAL", u"", u"Please enter a frame or range of frames.\n"},
        {u"BE.DropFrameTimeCodeFrames", u"00;01;00;02", u"00;01;00;02: 1800\n"},
        {u"BE.NonDropFrameTimeCodeFrames", u"00:01:00:00", u"00:01:00:00: 1800\n"},
        {u"BE.PALTimeCodeFrames", u"00:00:01:00", u"00:00:01:00: 25\n"},
        {u"BE.Create16ChannelSequence", u"", u""},
    };
    for (const auto& [name, arguments, output] : cases) {
        const auto command = kelcore::console::CommandRegistry::Create(name);
        ASSERT_TRUE(command);
        EXPECT_TRUE(command->GetHelp().starts_with(command->GetName()));
        kelcore::UTF16StringStream stream;
        command->Execute(arguments, stream);
        EXPECT_EQ(stream.Str(), output);
    }
    Shutdown();
}

} // namespace BE
