/*
 * Checks the settings that previews are rendered with: each property is edited through an action,
 * values that cannot be rendered are refused, and settings taken from a project survive storage on
 * their way to an export. The fixture gives every test a document and a blank settings object. The
 * last test follows the data all the way, from project settings to preview settings, to a stored
 * tree, back to preview settings and on to compile settings.
 */
#include "BE/Video/IVideoPreviewCompileSettings.h"

#include "BE/Core/ClassIDs.h"
#include "BE/Project/IProjectSettings.h"
#include "Backend/Registration.h"
#include "Core/ClassIDs.h"
#include "Support/DocumentTest.h"
#include "Support/Documents.h"

namespace {

using namespace BE;
using namespace BE::Test;
using namespace kelmediatypes;
using kelcore::config::Error;

struct PreviewFormats : DocumentTest {
    static void SetUpTestSuite() { RegisterClasses(); }
    // Made anew for each test, as GoogleTest constructs the fixture each time. The classes must be
    // registered by then, which holds because SetUpTestSuite runs before the first fixture is
    // constructed.
    const IVideoPreviewCompileSettingsRef mBlank{ORX::CreateClassInstanceRef(kVideoPreviewCompileSettingsClassID)};
};

// The blank one holds values that no edit may set.
TEST_F(PreviewFormats, UndoEveryEditAlsoOneThatRepairsThem)
{
    using I = IVideoPreviewCompileSettings;
    // Each call pairs the method that creates an action with the getter that must show its effect,
    // so an action wired to another property is noticed.
    CheckSetAction(*mBlank, &I::CreateSetFrameSizeAction, &I::GetFrameSize, ORX::ParamRect{0, 0, 16, 9});
    CheckSetAction(*mBlank, &I::CreateSetFrameRateAction, &I::GetFrameRate, kFrameRate_Film24);
    CheckSetAction(*mBlank, &I::CreateSetPixelAspectRatioAction, &I::GetPixelAspectRatio, PixelAspectRatio(3, 2));
    CheckSetAction(*mBlank, &I::CreateSetFieldTypeAction, &I::GetFieldType, FieldType(2));
    CheckSetAction(*mBlank, &I::CreateSetDepthAction, &I::GetDepth, 7u);
    CheckSetAction(*mBlank, &I::CreateSetUseMaxBitDepthAction, &I::GetUseMaxBitDepth, true);
    CheckSetAction(*mBlank, &I::CreateSetVideoCompilerClassIDAction, &I::GetVideoCompilerClassID, 7u);
    CheckSetAction(*mBlank, &I::CreateSetVideoFileTypeAction, &I::GetVideoFileType, 7u);
    CheckSetAction(*mBlank, &I::CreateSetCompressorAction, &I::GetCompressor, 7u);
    CheckSetAction(*mBlank, &I::CreateSetVideoCompilerPrefsDataAction, &I::GetVideoCompilerPrefsData,
                   MF::BinaryData{1});
    CheckSetAction(*mBlank, &I::CreateSetVideoCodecPrefsDataAction, &I::GetVideoCodecPrefsData, MF::BinaryData{1});
}

TEST_F(PreviewFormats, RefuseWhatCannotBeRendered)
{
    // A zero frame rate and a rectangle of no width (5 to 5) are refused as soon as the action is
    // created.
    EXPECT_THROW(mBlank->CreateSetFrameRateAction(kFrameRate_Zero), Error);
    EXPECT_THROW(mBlank->CreateSetFrameSizeAction({5, 0, 5, 9}), Error);
    // These actions can be created, and only executing them throws. The list is built outside
    // EXPECT_THROW, so an exception at creation would fail the test.
    for (const IActionRef& action :
         {mBlank->CreateSetFrameSizeAction({0, 0, 10, 0}), mBlank->CreateSetFieldTypeAction(kFieldType_Invalid)})
        EXPECT_THROW(mDocument->ExecuteAction(action), Error);
    EXPECT_THROW(
        CreateVideoPreviewCompileSettings({0, 0, 16, 9}, kFrameRate_Zero, {1, 1}, {}, 0, false, 0, 0, 0, {}, {}),
        Error);
}

TEST_F(PreviewFormats, ComeFromAProjectAndGoToAnExport)
{
    const IProjectSettingsRef project(ORX::CreateClassInstanceRef(kProjectSettingsClassID));
    project->GetVideoSettings()->SetFrameSize({0, 0, 16, 9});
    project->GetVideoSettings()->SetFrameRate(kFrameRate_Film24);
    project->GetVideoSettings()->SetPixelAspectRatio({3, 2});
    project->GetVideoSettings()->SetMaximumBitDepth(true);
    project->SetCompilerPrefsData({1});
    const IVideoCompileSettingsRef source = project->GetVideoCompileSettings();
    source->SetVideoFieldType(FieldType(2));
    source->SetDepth(32);
    // The numbers 4, 5 and 6 and the data 1 and 7 all differ, so that two values swapped on the
    // way show up below.
    source->SetVideoCompilerClassIDFourCC(4);
    source->SetVideoFileTypeFourCC(5);
    source->SetCompressor(6);
    source->SetCodecPrivateData({7});

    const auto tree = Write(CreateVideoPreviewCompileSettings(project));
    // The same tree is read in two ways, and both objects must pass all checks.
    for (const ORX::ORXUnknownRef& object : {Read(*tree), StreamLoader().Read(*tree)}) {
        const IVideoPreviewCompileSettingsRef preview(object);
        EXPECT_TRUE(preview->GetDepth() == 32 && preview->GetUseMaxBitDepth());
        const ICompileSettingsRef compile = preview->CreateCompileSettings();
        EXPECT_TRUE(compile->GetExportVideo() && !compile->GetExportAudio() && !compile->GetAddToProjectWhenFinished());
        // The file type 5 arrives in two places: here as the compiler's code and below as the file
        // type of the video settings.
        EXPECT_TRUE(compile->GetCompilerClassIDFourCC() == 4 && compile->GetCompilerFourCC() == 5);
        EXPECT_EQ(compile->GetCompilerPrefsData(), MF::BinaryData{1});
        const IVideoCompileSettingsRef video = compile->GetVideoCompileSettings();
        EXPECT_TRUE(video->GetVideoFieldType() == 2 && video->GetVideoFileTypeFourCC() == 5 &&
                    video->GetCompressor() == 6);
        EXPECT_EQ(video->GetCodecPrivateData(), MF::BinaryData{7});
        const IVideoSettingsRef picture = video->GetVideoSettings();
        EXPECT_EQ(picture->GetFrameSize(), ORX::ParamRect(0, 0, 16, 9));
        EXPECT_EQ(picture->GetFrameRate(), kFrameRate_Film24);
        EXPECT_EQ(picture->GetPixelAspectRatio(), PixelAspectRatio(3, 2));
    }
}

} // namespace
