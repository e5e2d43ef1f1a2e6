#include "BE/Core/MediaTypes.h"
#include "BE/Sequence/IVideoTrackGroup.h"
#include "Project/ProjectFixture.h"

namespace BE::Test {
namespace {

using kelmediatypes::TickTime;
using testing::ElementsAre;

struct ProjectPreviews : ProjectFixture {
    static IVideoTrackGroupRef PicturesOf(const ISequenceRef& inSequence)
    {
        return IVideoTrackGroupRef(inSequence->GetTrackGroup(kMediaType_Video));
    }

    // For each sequence, the names of the files that it plays and that are still there.
    std::vector<std::string> Playing() const
    {
        std::vector<ISequenceRef> sequences;
        mProject->GetSequences(sequences);
        std::vector<std::string> playing;
        for (const ISequenceRef& sequence : sequences) {
            std::vector<Deprecated::IMediaRef> previews;
            PicturesOf(sequence)->GetPreviewMediaInRange({}, TickTime(10.0), previews);
            std::string& names = playing.emplace_back();
            for (const auto& media : previews)
                if (const std::filesystem::path file(media->GetFilePath()); exists(file)) names += file.stem();
        }
        return playing;
    }
};

TEST_F(ProjectPreviews, OfADuplicatedSequenceOutliveSavesWithoutMultiplying)
{
    mProject = mHost.MakeFilm({.clipCount = 2, .masterClipCount = 2});
    ISequenceRef original = mProject->FindSequence(1);
    original->SetPreviewFormatIdentifier(kelcore::utility::Guid("11111111-2222-3333-4444-555555555555"));
    for (const int second : {0, 1}) {
        const kelcore::UTF16String path = mFolder / (second ? u"B.preview" : u"A.preview");
        WriteWholeFile(path, "pictures");
        PicturesOf(original)->AddPreviewMedia(TickTime(0.0 + second), TickTime(1.0 + second),
                                              MakeMedia({.path = path, .audio = kNone}));
    }
    AddSequenceToProject(mProject, original->CreateCopy(), mHost.sourceFactory);
    original = nullptr;

    std::set<std::ptrdiff_t> recordCounts;
    for (int round = 0; round < 4; ++round) {
        EXPECT_THAT(Playing(), ElementsAre("AB", "AB")) << round;
        ASSERT_TRUE(ORX::ResultSucceeded(mProject->Save(mPath, true, nullptr)));
        recordCounts.insert(std::ranges::count(ReadWholeFile(mPath), '<'));
        mProject->ReleasePreviewCacheEntries();
        Close();
        ASSERT_TRUE(ORX::ResultSucceeded(GetBackend()->LoadProject(mPath, nullptr, mProject)));
        mHost.PostLoad(mProject);
    }
    EXPECT_EQ(recordCounts.size(), 1u);
}

} // namespace
} // namespace BE::Test
