#include <gtest/gtest.h>

#include "BE/Backend.h"
#include "KTR/Application.h"
#include "ORX/Messaging.h"
#include "ORX/Registry.h"
#include "ORX/UnitTesting.h"
#include "Support/OwnRegistry.h"

namespace BE {
namespace {

struct Runner final : ORX::TestVisitor {
    bool EnterSuite(ORX::TestSuite&) override { return true; }
    void LeaveSuite(ORX::TestSuite&) override {}
    bool VisitCase(ORX::TestCaseBase& inCase) override
    {
        std::ostringstream trace;
        ORX::TestContext context(trace);
        EXPECT_NO_THROW(inCase.Run(context)) << inCase.GetName();
        while (ORX::Messaging::DeliverPosted() > 0) {}
        ++caseCount;
        return true;
    }
    int caseCount = 0;
};

void ChooseSettings(ORX::UInt32 inUndoDepth, ORX::UInt32 inChannelMapping)
{
    ORX::RegistryKey settings;
    settings.Create(ORX::GetRegistrySettingsKey());
    settings.SetUInt32Value("UndoStackDepth", inUndoDepth);
    GetBackend()->GetPreferences()->SetDefaultSourceChannelMapping(inChannelMapping);
}

// All that the engine has written down, once it has shut down.
std::string ReadSettings()
{
    std::map<std::filesystem::path, std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(getenv("XDG_CONFIG_HOME")))
        if (entry.is_regular_file()) files[entry] = ReadWholeFile(entry.path().u16string());
    std::string text;
    for (const auto& [path, content] : files) text += path.string() + '\n' + content;
    return text;
}

TEST(SelfChecks, PassTwiceWhateverTheUserHasChosenAndLeaveNoTrace)
{
    constexpr ORX::UInt32 kAsInTheFile = 0, kMono = 1;
    constexpr std::int32_t kUsual = 0, kWithLoosePieces = 4; // which links and groups otherwise after a cut
    Initialize();
    ChooseSettings(0, kMono);
    Shutdown();
    const std::string settings = ReadSettings();
    const std::filesystem::path usualTemporaries = std::filesystem::temp_directory_path();
    const TemporaryFolder temporaries;
    setenv("TMPDIR", ORX::NativePath(temporaries.GetPath()).c_str(), 1);

    Initialize();
    Runner runner;
    for (const std::int32_t applicationType : {kWithLoosePieces, kUsual}) {
        KTR::SetApplication(applicationType, KTR::GetApplicationName());
        for (const auto& root : ORX::TestRegistry::CreateTests()) root->Accept(runner);
    }
    Shutdown();
    EXPECT_EQ(runner.caseCount, 2 * 398);
    EXPECT_EQ(ReadSettings(), settings);
    EXPECT_TRUE(std::filesystem::is_empty(temporaries.GetPath()));

    setenv("TMPDIR", usualTemporaries.c_str(), 1);
    Initialize();
    ChooseSettings(32, kAsInTheFile);
    Shutdown();
}

} // namespace
} // namespace BE
