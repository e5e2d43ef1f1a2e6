#include "Core/ReplacementFile.h"

#include <gmock/gmock.h>

#include "Support/TemporaryFolder.h"

namespace BE {
namespace {

using kelcore::UTF16String;

// A process that is killed while it saves leaves its file behind. Another may be saving the same one now.
TEST(ReplacementFiles, TakeAwayWhatAKilledProcessHasLeft)
{
    const TemporaryFolder folder;
    const UTF16String film = folder / u"Film.ktproj", other = folder / u"Other.ktproj";
    const UTF16String left = ORX::File::MakeUniqueTempPath(film), leftOfOther = ORX::File::MakeUniqueTempPath(other);
    const UTF16String users = film + u" a copy, and as long as one that the engine.tmp";
    for (const UTF16String& path : {left, leftOfOther, users}) WriteWholeFile(path, "half a film");

    ReplacementFile living, next;
    ASSERT_EQ(living.Create(film), ORX::kResult_Success);
    living.GetFile().Write("first", 5);
    living.GetFile().Close(); // it is whole, and has still to get its name
    ASSERT_EQ(next.Create(film), ORX::kResult_Success);
    next.GetFile().Write("second", 6);
    EXPECT_EQ(next.Commit(), ORX::kResult_Success);
    EXPECT_EQ(living.Commit(), ORX::kResult_Success);
    EXPECT_THAT(ORX::Directory(folder.GetPath()).GetContainedFilePaths(),
                testing::UnorderedElementsAre(film, leftOfOther, users));
}

} // namespace
} // namespace BE
