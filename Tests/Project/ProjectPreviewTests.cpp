#include "AR/AudioWaveform.h"
#include "BE/Clip/IAudioClip.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Core/IPreferences.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Media/Relinking.h"
#include "BE/Project/ICompileSettings.h"
#include "BE/Sequence/IVideoTrackGroup.h"
#include "FileCache/PreviewCache.h"
#include "Media/AudioStream.h"
#include "Project/Reel.h"
#include "Sequence/ClipTrack.h"
#include "Support/AudioEffects.h"
#include "Support/TestPreviews.h"
#include "Support/TestProgress.h"
#include "Support/VideoEffects.h"

namespace BE::Test {
namespace {

using kelmediatypes::TickTime;
using testing::ElementsAre;

// Previews are kept by the video track group, so both fixtures add and read pictures through this
// conversion of the generic group.
IVideoTrackGroupRef PicturesOf(const ISequenceRef& inSequence)
{
    return IVideoTrackGroupRef(inSequence->GetTrackGroup(kMediaType_Video));
}

struct ProjectPreviews : ProjectFixture {
    // For each sequence, the names of the files that it plays and that are still there.
    std::vector<std::string> Playing() const
    {
        // The result has one entry for each sequence, in the order of the project, and an empty
        // one where nothing plays. ElementsAre can thus check the number of sequences along with
        // their previews.
        std::vector<ISequenceRef> sequences;
        mProject->GetSequences(sequences);
        std::vector<std::string> playing;
        for (const ISequenceRef& sequence : sequences) {
            std::vector<Deprecated::IMediaRef> previews;
            // Only the first ten seconds are asked for, so a test with a longer film would have to
            // widen the range.
            PicturesOf(sequence)->GetPreviewMediaInRange({}, TickTime(10.0), previews);
            std::string& names = playing.emplace_back();
            // Stems are joined without a separator: A.preview and B.preview give "AB", and a
            // preview listed twice would show as "AAB". Media whose file has gone adds nothing.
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
    // Second 0 puts A.preview at 0 to 1 s and second 1 puts B.preview at 1 to 2 s, which is the
    // "AB" expected below.
    for (const int second : {0, 1}) {
        const kelcore::UTF16String path = mFolder / (second ? u"B.preview" : u"A.preview");
        WriteWholeFile(path, "pictures");
        PicturesOf(original)->AddPreviewMedia(TickTime(0.0 + second), TickTime(1.0 + second),
                                              MakeMedia({.path = path, .audio = kNone}));
    }
    // The copy is made once both previews are in place, so it should play them as well. The test
    // then drops its own reference, since the loop closes the project that owns the original.
    AddSequenceToProject(mProject, original->CreateCopy(), mHost.sourceFactory);
    original = nullptr;

    // A set keeps equal counts once, so a single element at the end means that the file had the
    // same number of '<' after each save. Records that pile up from round to round would add a
    // second count.
    std::set<std::ptrdiff_t> recordCounts;
    // The first round checks the film as made, the next three check what loading has restored from
    // the save of the round before.
    for (int round = 0; round < 4; ++round) {
        EXPECT_THAT(Playing(), ElementsAre("AB", "AB")) << round;
        ASSERT_TRUE(ORX::ResultSucceeded(mProject->Save(mPath, true, nullptr)));
        recordCounts.insert(std::ranges::count(ReadWholeFile(mPath), '<'));
        // Entries are released and the project closed before the load, so that the next round
        // looks at the loaded project and not at the one that was saved.
        mProject->ReleasePreviewCacheEntries();
        Close();
        ASSERT_TRUE(ORX::ResultSucceeded(GetBackend()->LoadProject(mPath, nullptr, mProject)));
        // The vector is a copy that the loop keeps alive. A loop straight over the member would
        // not prolong the life of the object that PostLoad returns.
        for (const auto& media : std::vector(mHost.PostLoad(mProject)->missingMedia)) AwaitRelink(media);
    }
    // Duplicated preview records would not show in Playing() alone if they named the same media,
    // hence this look at the size of the text.
    EXPECT_EQ(recordCounts.size(), 1u);
}

// Runs its tests on a reel and on files below mFolder. The helpers write a real file before they
// make media for it, because the tests judge by what is left on disk. Pictures are previews
// without sound, proxies stand beside the footage of a clip, and rendered sound is counted through
// the files of mHost.sourceFactory.
struct ReelPreviews : ProjectFixture {
    // Relative to mFolder, so it is joined with it before use, while Exists() takes it as it is.
    static constexpr const char16_t* kProxy = u"Film.KTX/proxy";

    // NewProxy writes straight to its path, so the folder has to be there before a test uses
    // kProxy.
    ReelPreviews() { ORX::Directory::CreateOnDisk(mFolder / u"Film.KTX", false); }
    static IMasterClipRef NewShot(const kelcore::UTF16String& inFootage)
    {
        // No file is written for the footage. A test that asserts that footage is still on disk
        // has to write it itself, as is done for other.avi.
        return MasterClipFactory::CreateMasterClip({MakeMedia({.path = inFootage, .duration = Reel::kLength})}, {});
    }
    // Takes a name relative to mFolder, whereas NewProxy takes a whole path. Calling it again with
    // the same name overwrites the file and returns new media for it.
    Deprecated::IMediaRef NewPictures(const kelcore::UTF16String& inName) const
    {
        WriteWholeFile(mFolder / inName, "pictures");
        return MakeMedia({.path = mFolder / inName, .duration = Reel::kLength, .audio = kNone});
    }
    Deprecated::IMediaRef NewProxy(const kelcore::UTF16String& inPath) const
    {
        WriteWholeFile(inPath, "proxy");
        // Audio is left at the default of MakeMedia, unlike for pictures, as one test takes the
        // audio stream of a proxy.
        return MakeMedia({.path = inPath, .duration = Reel::kLength});
    }
    bool Exists(const kelcore::UTF16String& inName) const { return ORX::PathUtils::ExistsOnDisk(mFolder / inName); }
    void Save(const Reel& inReel) const { Save(inReel, mPath); }
    static void Save(const Reel& inReel, const kelcore::UTF16String& inPath)
    {
        // A failed save is reported but does not end the test, so the checks after it still run
        // and may fail in its wake.
        EXPECT_TRUE(ORX::ResultSucceeded(inReel.project->Save(inPath, true, nullptr)));
    }
    // Goes through an action and not through a setter, so the change lands in the history and
    // tests can take it back with Undo and bring it again with Redo.
    static void ChangeFieldType(const Reel& inReel)
    {
        const IProjectSettingsRef settings = inReel.project->CopyProjectSettings();
        settings->GetVideoCompileSettings()->SetVideoFieldType(kelmediatypes::FieldType(1));
        IExecutorRef(inReel.project)->ExecuteAction(inReel.project->CreateSetProjectSettingsAction(settings));
    }
    // The file loses its audio in both cases, and the message makes the difference: "changed"
    // leaves footage that has only lost its sound, "deleted" reports the whole media as gone. The
    // caller still has to save or ask for previews to see the effect.
    static void LoseFootage(const IMasterClipRef& inShot, bool inIsSoundAlone)
    {
        const TestMediaInfoRef info = InfoOf(IMediaContentRef(PictureOf(inShot))->GetMedia());
        info->file.audio = kNone;
        inIsSoundAlone ? info->Announce(Deprecated::MediaInfoChangedMessage())
                       : info->Announce(Deprecated::MediaInfoDeletedMessage());
    }

    // Built after mHost, which belongs to the base, and destroyed before it, so the host outlives
    // the reel.
    Reel mReel{mHost};
};

// Another project keeps the caches alive meanwhile.
TEST_F(ReelPreviews, GoWithTheirProjectAndCanBeRenderedAgain)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    // The file is written before there are any renders and so names none of them. Nothing but the
    // open project holds them when it is closed.
    Save(mReel);
    // The second round renders the same pictures and sound on the reopened film, to show that the
    // first clean-up left nothing behind that stands in the way.
    for (int round = 0; round < 2; ++round) {
        mReel.TakePictures(NewPictures(u"pictures"));
        mReel.RenderSound();
        EXPECT_TRUE(GetBackend()->HasPreviewFiles(kMediaType_Video) && GetBackend()->HasPreviewFiles(kMediaType_Audio));
        mReel.Close();
        EXPECT_FALSE(GetBackend()->HasPreviewFiles(kMediaType_Any));
        EXPECT_THAT(mHost.sourceFactory->GetFiles(), testing::IsEmpty());

        // The reopened film has the shot but no renders: the pictures are not played and the sound
        // of the one clip is pending again.
        mReel = Reel::Open(mHost, mPath);
        EXPECT_FALSE(mReel.GetPlayedFiles().contains(mFolder / u"pictures"));
        EXPECT_EQ(mReel.CountPendingSound(), 1u);
    }
}

// Not even when it is closed: the user may drag a preview from its folder into another project.
TEST_F(ReelPreviews, AreNeverDeletedOnceTheyAreFootage)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    mReel.TakePictures(NewPictures(u"pictures"));
    PictureOf(mReel.GetShots().at(0))->SetProxyMedia(NewProxy(mFolder / kProxy));

    // The second project uses the pictures and the proxy of the first as plain footage, which is
    // what has to protect them when the first is closed without a save.
    Reel other(mHost, u"Day");
    for (const char16_t* name : {u"pictures", kProxy, u"other.avi"}) other.AddShot(NewShot(mFolder / name));
    // NewShot has written no file for this one, and the check at the end needs it on disk. The
    // name is the third in the list, hence index 2 below.
    WriteWholeFile(mFolder / u"other.avi", "footage");
    const IContentRef content = PictureOf(other.GetShots().at(2));
    content->SetProxyMedia(IMediaContentRef(content)->GetMedia()); // the very media that the clip has in its bin
    // Here the proxy and the footage are the same media, so deleting the proxy must detach it and
    // leave the file alone.
    content->DeleteProxy();
    Save(other);
    other.Close();
    mReel.Close();
    for (const char16_t* name : {u"pictures", kProxy, u"other.avi"}) EXPECT_TRUE(Exists(name));
}

TEST_F(ReelPreviews, GoWithTheirProjectUnlessAFileNamesThem)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    mReel.TakePictures(NewPictures(u"pictures"));
    mReel.RenderSound();
    PictureOf(mReel.GetShots().at(0))->SetProxyMedia(NewProxy(mFolder / kProxy));
    // The folder does not exist, so the save must fail with a negative result. A failed save
    // leaves no file that names the previews, so it must not protect them from the closing below.
    EXPECT_LT(mReel.project->Save(mFolder / u"no folder/Film.ktproj", true, nullptr), 0);
    mReel.Close();
    EXPECT_FALSE(Exists(u"pictures") || Exists(kProxy));
    EXPECT_THAT(mHost.sourceFactory->GetFiles(), testing::IsEmpty());
}

// Its host may write that to a file of its own.
TEST_F(ReelPreviews, OutliveTheirProjectWhenATextNamesThem)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    mReel.TakePictures(NewPictures(u"pictures"));
    mReel.RenderSound();
    // The test writes the text itself and Save is never called. The project can only know that its
    // text was asked for, and that has to be enough to keep the files.
    WriteWholeFile(mPath, TextOf(mReel.project));
    mReel.Close();
    // The reel is opened from the text written above, so it can play only what that text names and
    // what is still on disk.
    mReel = Reel::Open(mHost, mPath);
    EXPECT_TRUE(mReel.GetPlayedFiles().contains(mFolder / u"pictures"));
    EXPECT_EQ(mReel.CountPendingSound(), 0u);
}

// What the user has attached may be the only one there is, or that of another film.
TEST_F(ReelPreviews, AreTheUsersWhenTheyWereThereBefore)
{
    // Uses the clock of the file system, since last_write_time takes its time points. The offset
    // is 7 * 24 = 168 hours.
    const auto lastWeek = std::filesystem::file_time_type::clock::now() - std::chrono::hours(7 * 24);
    // No row is both new and directly in the film's own Film.KTX folder. Three are new but lie
    // elsewhere, and the one that lies in that folder is old. Either fact has to be enough to keep
    // the file.
    struct {
        const char16_t* path;
        bool isOld;
    } const proxies[] = {{u"from the camera", true},
                         {u"copied from its card today", false},
                         {u"Job.KTX/card/copied today", false},
                         {u"Job.KTV/copied today", false},
                         {kProxy, true}};
    for (const char16_t* folder : {u"Job.KTX/card", u"Job.KTV"}) ORX::Directory::CreateOnDisk(mFolder / folder, true);
    // Each path is tried twice, once still attached when the project closes and once detached by
    // DeleteProxy. Neither way may cost the user the file.
    for (const auto& [name, isOld] : proxies)
        for (const bool isDetached : {false, true}) {
            mReel = Reel(mHost);
            mReel.AddShot(NewShot(mFolder / u"take.avi"));
            const Deprecated::IMediaRef proxy = NewProxy(mFolder / name);
            // NewProxy has just written the file, so its time is set back afterwards, yet before
            // the proxy is attached, so that the clip meets a file that is already old.
            if (isOld) std::filesystem::last_write_time(ORX::NativePath(mFolder / name), lastWeek);
            const IContentRef content = PictureOf(mReel.GetShots().at(0));
            content->SetProxyMedia(proxy);
            if (isDetached) content->DeleteProxy();
            EXPECT_EQ(content->HasProxy(), !isDetached);
            mReel.Close();
            EXPECT_TRUE(Exists(name)) << ORX::MakeStdString(name) << isDetached;
        }
}

// The closing deletes those that no save names, and asks nobody.
TEST_F(ReelPreviews, AreWorkToBeSavedWhenTheyAreProxies)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    const IContentRef content = PictureOf(mReel.GetShots().at(0));
    // Saves the film first, so that the dirty state checked next can only come from attaching the
    // proxy.
    Save(mReel);
    content->SetProxyMedia(NewProxy(mFolder / kProxy));
    EXPECT_TRUE(mReel.project->IsDirty());
    Save(mReel);
    // A film that was just loaded with its proxy must not count as changed, nor must the one that
    // was just saved.
    EXPECT_FALSE(Reel::Open(mHost, mPath).project->IsDirty() || mReel.project->IsDirty());
    content->DeleteProxy();
    EXPECT_TRUE(mReel.project->IsDirty());
}

// A host names them by the footage, so the new one is where the old one was.
TEST_F(ReelPreviews, AreNamedByTheSaveWhenTheyAreRenderedAgain)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    const IContentRef content = PictureOf(mReel.GetShots().at(0));
    content->SetProxyMedia(NewProxy(mFolder / kProxy));
    // This save is the only one. It names the proxy by its path, and that name has to cover the
    // second file written there as well.
    Save(mReel);
    content->DeleteProxy();
    EXPECT_FALSE(Exists(kProxy));
    // The new file is not saved anew. If deleting the old one had also wiped out the claim of the
    // save, closing would take this file with it and leave the saved project without its proxy.
    content->SetProxyMedia(NewProxy(mFolder / kProxy));
    mReel.Close();
    EXPECT_TRUE(Exists(kProxy));
}

TEST_F(ReelPreviews, LeaveNoOlderFileOfTheSameSound)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    for (int round = 0; round < 2; ++round) {
        // Without the release the second round would find the sound already rendered and make no
        // second file. In the first round there is nothing to release yet.
        mReel.project->ReleasePreviewCacheEntries();
        mReel.RenderSound();
        Save(mReel);
    }
    mReel.Close();
    // Two rounds have rendered the same sound, and the last save names one file. The other has to
    // be gone.
    EXPECT_EQ(mHost.sourceFactory->GetFiles().size(), 1u);
}

// The copy of a film finds the sound that was rendered again for the film, and its own file names the older one.
TEST_F(ReelPreviews, OutliveOnlyTheSavesThatNameThem)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    mReel.RenderSound();
    Save(mReel);
    // Copied on disk, so no save of the project knows of this second file. Like mPath it names the
    // sound of the first render.
    std::filesystem::copy_file(ORX::NativePath(mPath), ORX::NativePath(mOtherPath));
    mReel.project->ReleasePreviewCacheEntries();
    // Renders a second file that no save ever names, since neither reel is saved from here on.
    mReel.RenderSound();
    Reel copy = Reel::Open(mHost, mOtherPath);
    EXPECT_EQ(copy.CountPendingSound(), 0u);
    copy.Close();
    mReel.Close();
    // Two files were rendered, and the one that both project files name is left. The second render
    // goes although the copy has played it too.
    EXPECT_EQ(mHost.sourceFactory->GetFiles().size(), 1u);
}

TEST_F(ReelPreviews, AreClaimedByAllWhoPlayThemWhenTheyAreRenderedAgain)
{
    Reel other(mHost, u"Day");
    // Both reels attach media of their own for the same path. The second NewProxy overwrites the
    // file of the first.
    for (Reel* const reel : {&mReel, &other}) {
        reel->AddShot(NewShot(mFolder / u"take.avi"));
        PictureOf(reel->GetShots().at(0))->SetProxyMedia(NewProxy(mFolder / kProxy));
    }
    // Deletes the file through the cache and not through either clip, so both projects still have
    // their proxy attached when the file is gone.
    GetBackend()->GetFileCache()->DeleteFile(mFolder / kProxy);
    EXPECT_FALSE(Exists(kProxy));
    // Only one project renders it again. The other still plays that path, so the closing of the
    // first must leave the file, and with no save to name it, it goes with the last project.
    PictureOf(other.GetShots().at(0))->SetProxyMedia(NewProxy(mFolder / kProxy));
    other.Close();
    EXPECT_TRUE(Exists(kProxy));
    mReel.Close();
    EXPECT_FALSE(Exists(kProxy));
}

// A host may work with the names alone.
TEST_F(ReelPreviews, OutliveASaveOfTheSameNameInAnotherFolder)
{
    // The current folder belongs to the whole process, so it is kept here and put back before the
    // checks, or later tests would start in the wrong place.
    const std::filesystem::path start = std::filesystem::current_path();
    for (const char16_t* folder : {u"first", u"second"}) {
        ORX::Directory::CreateOnDisk(mFolder / folder, false);
        std::filesystem::current_path(ORX::NativePath(mFolder / folder));
        mReel = Reel(mHost);
        mReel.AddShot(NewShot(mFolder / u"take.avi"));
        mReel.TakePictures(NewPictures(folder + std::u16string(u"/pictures")));
        // Saved by a bare name, so both rounds pass the same string although they write two files.
        // If saves were told apart by that string, the second would count as a newer version of
        // the first, and the pictures that only the first names would be lost.
        EXPECT_TRUE(ORX::ResultSucceeded(mReel.project->Save(u"Film.ktproj", true, nullptr)));
        mReel.Close();
    }
    std::filesystem::current_path(start);
    EXPECT_TRUE(Exists(u"first/pictures") && Exists(u"second/pictures"));
}

TEST_F(ReelPreviews, GoFromWhereTheyAreWhenTheCurrentFolderHasChanged)
{
    const std::filesystem::path start = std::filesystem::current_path();
    const IPreferencesRef preferences = GetBackend()->GetPreferences();
    // Enters a folder, sets the relative project path there and returns the scratch folder for
    // video previews. The path has to be set again after each move, before the scratch folder is
    // asked for, although the text stays the same.
    const auto enter = [&](const char16_t* job) {
        std::filesystem::current_path(ORX::NativePath(mFolder / job));
        kelcore::UTF16String previews;
        preferences->SetProjectPath(u"./Film.ktproj");
        preferences->GetScratchDiskPath(kScratchDiskFolder_PreviewVideo, previews);
        return previews;
    };
    kelcore::UTF16String previews[2];
    // Both folders are made before the first call of enter, as current_path throws for a folder
    // that does not exist.
    for (const char16_t* job : {u"first", u"second"}) ORX::Directory::CreateOnDisk(mFolder / job, false);
    previews[0] = enter(u"first");
    // Saved while still empty, so the project file does not name the pictures that are added
    // later, and closing has to delete them.
    Save(mReel, u"./Film.ktproj");
    mReel.Close();
    mReel = Reel::Open(mHost, u"./Film.ktproj");
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    WriteWholeFile(previews[0] + u"pictures", "pictures");
    mReel.TakePictures(MakeMedia({.path = previews[0] + u"pictures", .duration = Reel::kLength, .audio = kNone}));

    // From here on the current folder is another one, while the open film still has its pictures
    // in the first. A second file with the same name is laid out here to catch a deletion that
    // goes by the current folder.
    previews[1] = enter(u"second");
    WriteWholeFile(previews[1] + u"pictures", "pictures");
    mReel.Close();
    // Both checks run from the second folder, and they can hold together only because the two
    // scratch paths differ.
    EXPECT_FALSE(ORX::PathUtils::ExistsOnDisk(previews[0] + u"pictures"));
    EXPECT_TRUE(ORX::PathUtils::ExistsOnDisk(previews[1] + u"pictures"));
    preferences->ClearProjectPath();
    std::filesystem::current_path(start);
}

// As for an export that is not to hear the next edits.
TEST_F(ReelPreviews, OfACopiedSequenceGoWithTheEngine)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    {
        // The block ends the life of the copied sequence before the checks. The copy never joins a
        // project, so no closing project can clear away its renders.
        const ISequenceRef copy = mReel.GetSequence()->CreateCopy();
        IAudioRenderableRef(MixOf(copy))->RenderPendingPreviews(kPreviewMode_All, {}, nullptr);
        PicturesOf(copy)->AddPreviewMedia({}, copy->GetEnd(), NewPictures(u"pictures"));
    }
    // The sound is still on disk after the sequence has gone. The test demands the deletion only
    // after the engine has been shut down.
    EXPECT_EQ(mHost.sourceFactory->GetFiles().size(), 1u);
    mReel.Close();
    Close();
    Shutdown();
    // Started again because the fixture expects a running engine at its end and the source factory
    // is asked about its files below.
    Initialize();
    EXPECT_THAT(mHost.sourceFactory->GetFiles(), testing::IsEmpty());
    EXPECT_FALSE(Exists(u"pictures"));
}

TEST_F(ReelPreviews, GoWithAClipThatNeverCameIntoAProject)
{
    // The test keeps no reference to the clip, so it ends with this statement, and the proxy has
    // to go without any project being closed.
    PictureOf(NewShot(mFolder / u"take.avi"))->SetProxyMedia(NewProxy(mFolder / kProxy));
    EXPECT_FALSE(Exists(kProxy));
}

TEST_F(ReelPreviews, GoOnlyWithTheirMediaType)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    // The flags say what is left after deleting that type: audio leaves the pictures, video leaves
    // the sound, and any leaves neither. An empty type deletes nothing.
    const struct {
        kelcore::utility::Guid type;
        bool hasPictures, hasSound;
    } cases[] = {
        {{}, true, true}, // a host that has not set it
        {kMediaType_Audio, true, false},
        {kMediaType_Video, false, true},
        {kMediaType_Any, false, false},
    };
    // Pictures and sound are made anew for each case, so that one case does not see what the case
    // before has deleted.
    for (const auto& [type, hasPictures, hasSound] : cases) {
        mReel.TakePictures(NewPictures(u"pictures"));
        mReel.RenderSound();
        // Deleting nothing for the empty type also counts as a success.
        EXPECT_EQ(mReel.project->DeletePreviewFiles(type), ORX::kResult_Success);
        EXPECT_EQ(Exists(u"pictures"), hasPictures) << type.AsUTF8String();
        EXPECT_EQ(!mHost.sourceFactory->GetFiles().empty(), hasSound) << type.AsUTF8String();
    }
}

// Each day has its render, and the file names only the last.
TEST_F(ReelPreviews, OfEarlierDaysGoWhenTheUserDeletesAll)
{
    kelcore::UTF16String folder;
    // The project path is set only to learn which scratch folder belongs to mPath, and is cleared
    // at once so that it does not affect the rest of the test.
    GetBackend()->GetPreferences()->SetProjectPath(mPath);
    GetBackend()->GetPreferences()->GetScratchDiskPath(kScratchDiskFolder_PreviewVideo, folder);
    GetBackend()->GetPreferences()->ClearProjectPath();
    const auto files = [&] { return ORX::Directory(folder).GetContainedFilePaths().size(); };
    // Written straight to the folder without being attached to a project, like renders left over
    // from earlier sessions.
    for (const char16_t* day : {u"Monday", u"Tuesday", u"Wednesday"}) WriteWholeFile(folder + day, "pictures");
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    Save(mReel);
    // Deleting video alone must leave the three files, while deleting any type clears the whole
    // folder, so the count goes from 3 to 0.
    EXPECT_EQ(mReel.project->DeletePreviewFiles(kMediaType_Video), ORX::kResult_Success);
    EXPECT_EQ(files(), 3u); // the sound may lie there, too
    EXPECT_EQ(mReel.project->DeletePreviewFiles(kMediaType_Any), ORX::kResult_Success);
    EXPECT_EQ(files(), 0u);

    WriteWholeFile(folder + u"the best", "pictures");
    // A file in the preview folder is now used as footage. Deleting everything has to spare it and
    // say so with a negative result.
    mReel.AddShot(NewShot(folder + u"the best"));
    EXPECT_LT(mReel.project->DeletePreviewFiles(kMediaType_Any), 0);
    EXPECT_EQ(files(), 1u);
}

// The fixture has a third project of that name.
TEST_F(ReelPreviews, AndWhatAHostFilesUnderAPathStayForAllWhoHadThat)
{
    const Deprecated::IMediaRef peaks = NewPictures(u"peaks");
    // Has the same default name as mReel. The file is registered under a path and not for one
    // project, so each project that had this path at the time is one of its holders.
    Reel other(mHost);
    GetBackend()->GetFileCache()->AddContextFile(mReel.project->GetPath(), peaks->GetFilePath(), peaks);
    other.Close();
    EXPECT_TRUE(Exists(u"peaks"));
    // Neither this save nor the closing of the fixture's own project may end the claim of mReel.
    // The file goes only when mReel, the last holder, is closed.
    Save(mReel);
    Close();
    EXPECT_TRUE(Exists(u"peaks"));
    mReel.Close();
    EXPECT_FALSE(Exists(u"peaks"));
}

TEST_F(ReelPreviews, OfCopiedClipsWaitForThem)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    PictureOf(mReel.GetShots().at(0))->SetProxyMedia(NewProxy(mFolder / kProxy));
    // The copy has its own reference to the clip's media, so the closed project is not the last to
    // use the proxy, and the file has to stay.
    ISequenceRef copy = mReel.GetSequence()->CreateCopy();
    mReel.Close();
    EXPECT_TRUE(Exists(kProxy));

    mReel = Reel(mHost);
    AddSequenceToProject(mReel.project, copy, mHost.sourceFactory);
    // Dropped so that the new project alone holds the sequence. Otherwise the proxy would outlive
    // the closing below and the last check would fail.
    copy = nullptr;
    EXPECT_TRUE(Exists(kProxy));
    mReel.Close();
    EXPECT_FALSE(Exists(kProxy));
}

TEST_F(ReelPreviews, GoThoughTheHostThrows)
{
    for (const char16_t* name : {u"Film.KTX/first", u"Film.KTX/second"}) {
        mReel.AddShot(NewShot(mFolder / (name + std::u16string(u".avi"))));
        const Deprecated::IMediaRef proxy = NewProxy(mFolder / name);
        PictureOf(mReel.GetShots().back())->SetProxyMedia(proxy);
        // Set last, so that making and attaching the proxy do not meet the failure and the closing
        // does. With two such proxies, a failure at the first must not keep the second from being
        // deleted.
        InfoOf(proxy)->callsUntilFailure = 0;
    }
    mReel.Close();
    EXPECT_FALSE(Exists(u"Film.KTX/first") || Exists(u"Film.KTX/second"));
}

TEST_F(ReelPreviews, TakeNoSoundAlongThatBelongsToTheNextFileOfTheirMedia)
{
    const Deprecated::IMediaRef proxy = NewProxy(mFolder / kProxy);
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    PictureOf(mReel.GetShots().at(0))->SetProxyMedia(proxy);
    // The same media now stands for the file "next" in place of kProxy. The project is saved only
    // after that, so its file names "next" and has no claim on kProxy.
    IExecutorRef(mReel.project)
        ->ExecuteAction(proxy->CreateSetMediaInfoAction(NewProxy(mFolder / u"next")->GetMediaInfo(), {}));
    WriteWholeFile(mFolder / u"conformed", "sound");
    // The sound laid on this stream is made after the change of file, so it belongs to "next".
    // Deleting kProxy must not take it along merely because both went through one media object.
    const AudioStreamRef stream(proxy->GetStream(kMediaType_Audio));
    const TestPreviewSource::Job job{IAudioRenderableRef(stream),          {}, {},
                                     kelmediatypes::kFrameRate_Audio48000, {}, mFolder / u"conformed"};
    const TestPreviewSourceRef conformed = new TestPreviewSource(job);
    conformed->job.renderable = nullptr; // the stream holds it in turn
    stream->SetAudioSource(conformed, Deprecated::kAllAudioChannels);
    Save(mReel);
    mReel.Close();
    EXPECT_FALSE(Exists(kProxy));
    EXPECT_TRUE(Exists(u"next") && Exists(u"conformed"));
}

TEST_F(ReelPreviews, AreNotHandedOnByAHostThatHoldsTheirMedia)
{
    // This reference keeps the media in memory after the project is closed and its file deleted,
    // which is what makes the next step a real test.
    const Deprecated::IMediaRef proxy = NewProxy(mFolder / kProxy);
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    PictureOf(mReel.GetShots().at(0))->SetProxyMedia(proxy);
    mReel.Close();
    EXPECT_FALSE(Exists(kProxy));

    mReel = Reel(mHost);
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    const IContentRef content = PictureOf(mReel.GetShots().at(0));
    // The second reel has a shot of the same footage, but the pool must not hand it the media
    // still held above, since its file is gone.
    content->AdoptProxyFromPool();
    EXPECT_FALSE(content->GetProxyMedia());
}

// The two projects reach it by different ways, and one has a sequence in its place.
TEST_F(ReelPreviews, AreMissedByAllWhenAProxyIsDeleted)
{
    // The link leads back to mFolder itself, so link/Film.KTX/proxy and Film.KTX/proxy are one
    // file under two paths. Comparing the paths as text would not show it.
    std::filesystem::create_directory_symlink(ORX::NativePath(mFolder.GetPath()), ORX::NativePath(mFolder / u"link"));
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    const IMasterClipRef nest = MasterClipFactory::CreateMasterClip(mReel.GetSequence(), mHost.sourceFactory);
    Reel other(mHost, u"Day");
    other.AddShot(NewShot(mFolder / u"other.avi"));
    PictureOf(nest)->SetProxyMedia(NewProxy(mFolder / kProxy));
    PictureOf(other.GetShots().at(0))->SetProxyMedia(NewProxy(mFolder / u"link/Film.KTX/proxy"));
    // Cloned after the proxy was attached, so the clone has it too and must lose it along with the
    // others.
    const IMasterClipRef clone = nest->Clone();

    // Deletes by way of the link, in the other project. The nested clip and its clone know the
    // file by the direct path and still have to let go of it.
    PictureOf(other.GetShots().at(0))->DeleteProxy();
    EXPECT_FALSE(Exists(kProxy));
    EXPECT_FALSE(PictureOf(nest)->GetProxyMedia() || PictureOf(clone)->GetProxyMedia());
    other.Close();
}

TEST_F(ReelPreviews, OutliveAnEarlierProjectWithTheSameFootage)
{
    const kelcore::UTF16String footage = mFolder / u"take.avi";
    mReel.AddShot(NewShot(footage));
    mReel.RenderSound();
    Save(mReel);
    mReel.Close();
    GetBackend()->GetFileCache()->ClearRegisteredFiles(); // as after a new start of the host

    // Uses the same footage as the saved film and is closed without a save. It must not clear away
    // sound found under that footage, because the file at mPath still names it.
    Reel earlier(mHost);
    earlier.AddShot(NewShot(footage));
    earlier.Close();
    EXPECT_EQ(Reel::Open(mHost, mPath).CountPendingSound(), 0u);
}

TEST_F(ReelPreviews, AreNamedBySavesOnDaysWhenSomethingIsMissing)
{
    // The pictures get a folder of their own, which can be renamed below to play a disk that has
    // been unplugged.
    const kelcore::UTF16String footage = mFolder / u"take.avi", pictures = mFolder / u"disk/pictures";
    ORX::Directory::CreateOnDisk(mFolder / u"disk", false);
    mReel.AddShot(NewShot(footage));
    // Appends an effect to the first clip of the first track of that type. Pictures and sound each
    // get one, so that a day without plug-ins touches both renders, which are made only after the
    // effects are in place.
    const auto add = [&](const kelcore::utility::Guid& inMediaType, const IComponentRef& inEffect) {
        const IComponentOwnerRef clip(
            mReel.GetSequence()->GetTrackGroup(inMediaType)->GetClipTrack(0)->GetItemAt(kTrackItemType_Clip, {}));
        IExecutorRef(mReel.project)
            ->ExecuteAction(IComponentChainEditorRef(clip->GetComponentChain())->CreateAppendAction(inEffect));
    };
    add(kMediaType_Video, ComponentFactory::CreateVideoFilterComponent(MakeFilterOfAllTypes()));
    add(kMediaType_Audio, ComponentFactory::CreateAudioFilterComponent(ORX::NewInstance<VolumeFilter>("Echo"),
                                                                       MF::kAudioChannelType_Stereo, kStudioRate));
    mReel.TakePictures(NewPictures(u"disk/pictures"));
    mReel.RenderSound();
    Save(mReel);
    mReel.Close();

    // The second folder is the one in which the rendered sound lies. It can be known only after
    // the render, and moving it hides the sound as well as the pictures.
    const std::filesystem::path disks[] = {
        ORX::NativePath(mFolder / u"disk"),
        std::filesystem::path(ORX::NativePath(mHost.sourceFactory->GetFiles().at(0))).parent_path()};
    // Fields that a row leaves out take their defaults, so "the footage" has its disks and
    // plug-ins and is saved late. "The footage, at first" loses no file, but is saved early,
    // during the opening.
    const struct {
        const char* what;
        std::set<kelcore::UTF16String> missingFiles;
        bool hasDisks = true, hasPlugins = true, isSavedEarly = false;
    } kDays[] = {{"the footage", {footage}},
                 {"the footage, at first", {}, true, true, true},
                 {"the disks of the renders", {pictures}, false},
                 {"all disks", {footage, pictures}, false},
                 {"the plug-ins", {}, true, false}};
    for (const auto& day : kDays) {
        SCOPED_TRACE(day.what);
        mHost.hasPlugins = day.hasPlugins;
        // Holds the day by reference, so it is taken out again before the round ends. The listed
        // paths are reported as not found although nothing is removed from disk.
        mHost.host.provider->script = [&](kelcore::UTF16String& path) {
            return day.missingFiles.contains(path) ? kResult_MediaFileNotFound : ORX::kResult_Success;
        };
        // Renaming the folders makes the renders unreachable without deleting them, and the names
        // are restored before the check with everything in place.
        if (!day.hasDisks)
            for (const auto& disk : disks) rename(disk, disk.string() + ".away");
        const auto saveEarly = [&](const Reel& reel) {
            if (day.isSavedEarly) Save(reel);
        };
        // Opened and saved twice with the same things missing. The second pass starts from what
        // the first has saved, so a name dropped there would be lost for good by the end of the
        // day.
        for (int i = 0; i < 2; ++i) {
            Reel reel = Reel::Open(mHost, mPath, saveEarly);
            if (i == 1 && day.hasDisks) reel.RenderSound(); // of what is there, as hosts do before they play
            if (!day.isSavedEarly) Save(reel);
            reel.Close();
        }
        if (!day.hasDisks)
            for (const auto& disk : disks) rename(disk.string() + ".away", disk);

        // Everything is back before the film is opened once more. It must then play the first
        // pictures and find its sound finished, whatever the poorer saves have gone through.
        mHost.hasPlugins = true;
        mHost.host.provider->script = nullptr;
        Reel whole = Reel::Open(mHost, mPath);
        EXPECT_EQ(whole.CountPendingSound(), 0u);
        EXPECT_TRUE(whole.GetPlayedFiles().contains(pictures));
        Save(whole);
        whole.Close();
        EXPECT_EQ(mHost.sourceFactory->GetFiles().size(), 1u); // what was rendered without the rest has gone
    }
}

// Of clips, of a track, of the mix of a scene and of its cameras.
TEST_F(ReelPreviews, OfTodayAreNamedThoughTheFootageGoesBeforeTheSave)
{
    const auto execute = [&](const IActionRef& action) { IExecutorRef(mReel.project)->ExecuteAction(action); };
    const auto getSounds = [&] {
        // Asked for anew on each call, because mReel is closed and opened again further down and a
        // stored track would belong to the old project.
        return ClipTrackRef(mReel.GetSequence()->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0));
    };
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    // The first scene copies one shot, the second copies the shot and that scene. With lengths of
    // 1, 1 and 2 the film is four shots long, and the first scene starts at one shot length.
    for (const bool isMulticam : {false, true}) {
        mReel.AddShot(MasterClipFactory::CreateMasterClip(mReel.GetSequence()->CreateCopy(), mHost.sourceFactory));
        const ISequenceContentRef scene(getSounds()->FindClipEndingAt(getSounds()->GetEnd())->GetClip()->GetContent());
        execute(scene->CreateSetIsMulticamAction(isMulticam));
    }
    execute(getSounds()->CreateSetLockedAction(true));
    mReel.RenderSound();

    // The scene is tried in another way, and undone.
    const ISequenceContentRef scene(getSounds()->FindClipAt(Reel::kLength)->GetClip()->GetContent());
    const ClipTrackRef inner(scene->GetSequence()->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0));
    // The edit is made inside the nested sequence, so that the sound of the scene becomes pending
    // in the film around it.
    execute(inner->FindClipAt({})->GetClip()->CreateSetPlayBackwardsAction(false));
    EXPECT_GT(mReel.CountPendingSound(), 0u);
    mReel.RenderSound();
    // The film is back at its first state, whose sound was rendered before the edit. The save has
    // to name those earlier files and not the latest ones.
    IExecutorRef(mReel.project)->Undo();

    // The second round runs on the film as reopened after the first, so the sound has to survive
    // two losses and two saves.
    for (const bool isSoundAlone : {false, true}) {
        LoseFootage(mReel.GetShots().at(0), isSoundAlone);
        Save(mReel);
        mReel.Close();
        mReel = Reel::Open(mHost, mPath);
        EXPECT_EQ(mReel.CountPendingSound(), 0u) << isSoundAlone;
    }
}

// Nobody knows whether they would play again as long as its pictures are missing.
TEST_F(ReelPreviews, OfEarlierCutsGoThoughANestedShotHasLostItsSound)
{
    for (const bool isSoundAlone : {false, true}) {
        mReel = Reel(mHost);
        const IMasterClipRef shot = NewShot(mFolder / u"take.avi");
        mReel.AddShot(shot);
        const ISequenceRef scene = mReel.GetSequence()->CreateCopy();
        for (int i = 0; i < 2; ++i) IExecutorRef(mReel.project)->Undo(); // the film has the shot in its scene alone
        mReel.AddShot(MasterClipFactory::CreateMasterClip(scene, mHost.sourceFactory));
        // Rendered while the film has just the nested scene. The next shot changes the cut, which
        // makes these pictures those of an earlier one.
        mReel.TakePictures(NewPictures(u"old"));
        mReel.AddShot(NewShot(mFolder / u"other.avi"));
        mReel.TakePictures(NewPictures(u"new"));

        LoseFootage(shot, isSoundAlone);
        const Reel::Paths named = Reel::GetNamedFiles(TextOf(mReel.project));
        // With the whole footage gone, the old pictures must still be named. With only the sound
        // lost, the pictures can be judged, and the outdated render is dropped.
        EXPECT_EQ(named.contains(mFolder / u"old"), !isSoundAlone);
        EXPECT_TRUE(named.contains(mFolder / u"new"));
    }
}

// Out of the film it does not hear of its file.
TEST_F(ReelPreviews, OfADeletedShotAreOutdatedByItsNextDelivery)
{
    const IMasterClipRef shot = NewShot(mFolder / u"take.avi");
    mReel.AddShot(shot);
    mReel.RenderSound();
    const IExecutorRef history(mReel.project);
    // The test still holds the shot, so it survives its deletion from the project and can be
    // brought back by Undo.
    history->ExecuteAction(
        mReel.project->CreateDeleteProjectItemsAction(Select({ItemsOf(mReel.project->GetRootItem()).back()}), true));
    EXPECT_TRUE(mReel.GetShots().empty());
    const TestMediaInfoRef info = InfoOf(IMediaContentRef(PictureOf(shot))->GetMedia());
    // The file changes while the shot is outside the film. After the Undo the sound rendered from
    // the earlier state must count as outdated, so one piece is pending.
    info->file.modificationState = {2};
    info->Announce(Deprecated::MediaInfoChangedMessage());
    history->Undo();
    EXPECT_EQ(mReel.CountPendingSound(), 1u);
}

TEST_F(ReelPreviews, OfTheFilmAreNamedByItsBackupThatPlaysThem)
{
    const kelcore::UTF16String pictures = mFolder / u"pictures";
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    Save(mReel);
    mReel.TakePictures(NewPictures(u"pictures"));
    // The file opened here was saved before the pictures existed. The backup can play them only
    // because the film, still open, shares them.
    Reel backup = Reel::Open(mHost, mPath);
    EXPECT_TRUE(backup.GetPlayedFiles().contains(pictures));
    InfoOf(IMediaContentRef(PictureOf(backup.GetShots().at(0)))->GetMedia())
        ->Announce(Deprecated::MediaInfoDeletedMessage());
    // The film itself is never saved with its pictures, so this save alone keeps them, and it has
    // to name them although the footage of the backup has just been reported as deleted.
    Save(backup);
    mReel.Close();
    backup.Close();
    EXPECT_TRUE(Reel::Open(mHost, mPath).GetPlayedFiles().contains(pictures));
}

TEST_F(ReelPreviews, OfTheFilmStayForItsBackupWhenTheFilmReleasesThem)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    Save(mReel);
    mReel.TakePictures(NewPictures(u"pictures"));
    mReel.RenderSound();
    const Reel backup = Reel::Open(mHost, mPath);
    // The first round shows that the backup shares the renders at all. The second shows that a
    // release by the film ends only the film's own use of them.
    for (const bool isReleased : {false, true}) {
        if (isReleased) mReel.project->ReleasePreviewCacheEntries();
        EXPECT_TRUE(backup.GetPlayedFiles().contains(mFolder / u"pictures")) << isReleased;
        EXPECT_EQ(backup.CountPendingSound(), 0u) << isReleased;
    }
}

// It files its sound among that of the film, which has the same clips.
TEST_F(ReelPreviews, OfAClosedBackupAreRenderedAgainForTheFilm)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    Save(mReel);
    const IClipTrackItemRef sound(
        mReel.GetSequence()->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0)->GetItemAt(kTrackItemType_Clip, {}));
    // The film was saved before this change of gain, so the backup opened below has the clip at
    // its old gain and renders a sound of its own.
    IExecutorRef(mReel.project)
        ->ExecuteAction(IAudioClipRef(sound->GetChildClip()->GetClip())->CreateSetGainAction(0.5f));
    mReel.RenderSound();
    Reel backup = Reel::Open(mHost, mPath);
    backup.RenderSound();
    backup.Close();
    // The film now has the same clips as the closed backup had. It must be able to render that
    // sound for itself and not wait on an entry left by a project that is gone.
    IExecutorRef(mReel.project)->Undo();
    mReel.RenderSound();
    EXPECT_EQ(mReel.CountPendingSound(), 0u);
}

// The user stops while that of a clip, of a scene, of its cameras or of the whole track is rendered, and goes on with
// the film. Its backup is as it was.
TEST_F(ReelPreviews, ThatAreStillToBeRenderedReadTheProjectThatAsksForThem)
{
    const auto execute = [&](const ORX::ORXUnknownRef& action) {
        IExecutorRef(mReel.project)->ExecuteAction(IActionRef(action));
    };
    const auto trackOf = [](const ISequenceRef& sequence) {
        return ClipTrackRef(sequence->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0));
    };
    // Renders what is pending and then listens to three shot lengths: the shot itself and the two
    // nested sequences, each a copy made while the film had one shot.
    const auto hear = [](const Reel& reel) {
        reel.RenderSound();
        return Listen(MixOf(reel.GetSequence()), {}, 3 * Reel::kLength.ToFrame64(kStudioRate));
    };
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    const ISequenceRef film = mReel.GetSequence(), scene = film->CreateCopy(), cameras = film->CreateCopy();
    for (const ISequenceRef& nested : {scene, cameras})
        mReel.AddShot(MasterClipFactory::CreateMasterClip(nested, mHost.sourceFactory));
    const IContentRef last = trackOf(film)->FindClipEndingAt(film->GetEnd())->GetClip()->GetContent();
    execute(ISequenceContentRef(last)->CreateSetIsMulticamAction(true));
    execute(trackOf(film)->CreateSetLockedAction(true));
    const Samples whole = hear(mReel);
    // Keeps the film without the edit below, so that each backup opened in the loop has to sound
    // like "whole".
    Save(mReel);

    // One compound action halves the gain of the first clip in all three sequences, so a single
    // Undo takes back the whole change.
    const ICompoundActionRef edit = CreateCompoundAction();
    for (const ISequenceRef& sequence : {film, scene, cameras})
        edit->AddAction(IAudioClipRef(trackOf(sequence)->FindClipAt({})->GetClip())->CreateSetGainAction(0.5f));
    // Lets the render go on for 1, 10, 19 and more questions, so that it stops at ever later
    // stages. The loop ends with the first render that finishes with questions to spare.
    for (int questions = 1, left = 0; left <= 0; questions += 9) {
        // Deletes the sound of the round before, or the render would find it finished and not stop
        // midway.
        mReel.project->DeletePreviewFiles(kMediaType_Audio);
        const auto progress = ORX::NewInstance<StopAfter>(questions);
        IAudioRenderableRef(MixOf(film))->RenderPendingPreviews(kPreviewMode_All, {}, progress);
        left = progress->questions;
        // The film changes while its half-finished renders are known to the caches. The backup
        // opened next must render from its own unedited clips and not from those of the film.
        execute(edit);
        Reel backup = Reel::Open(mHost, mPath);
        EXPECT_EQ(hear(backup), whole) << questions;
        // The step of 9 is odd, so the count changes between odd and even: the backup is closed
        // before the Undo after 1 question and still open after 10.
        if (questions % 2) backup.Close();
        IExecutorRef(mReel.project)->Undo();
        EXPECT_EQ(hear(mReel), whole) << questions;
    }
}

// As when a copy of the film is exported, and then the film goes on.
TEST_F(ReelPreviews, OfAClosedBackupStayForTheFilmThatHasAskedForThem)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    Save(mReel);
    // The question comes before the backup renders, so the film already knows its sound as
    // pending. It must later see that sound as finished without having rendered it, even after the
    // backup is closed.
    EXPECT_EQ(mReel.CountPendingSound(), 1u);
    Reel backup = Reel::Open(mHost, mPath);
    backup.RenderSound();
    backup.Close();
    EXPECT_EQ(mReel.CountPendingSound(), 0u);
}

// A player that starts looks for thousands, and a host may ask its disk for each.
TEST_F(ReelPreviews, ArePlayedWithoutAQuestionWhetherTheyAreRendered)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    Save(mReel);
    mReel.RenderSound();
    const auto expectNoQuestion = [](const Reel& reel) {
        // The counter is shared by all sources, so it is reset before listening. Samples have to
        // come back as well, since silence without a question would prove nothing.
        TestPreviewSource::sCompletionQueries = 0;
        EXPECT_FALSE(Listen(MixOf(reel.GetSequence()), {}, 100).empty());
        EXPECT_EQ(TestPreviewSource::sCompletionQueries, 0);
    };
    expectNoQuestion(mReel);
    const Reel backup = Reel::Open(mHost, mPath);
    // Counting pending sound may itself ask whether sources are finished, so it stays outside the
    // measured part.
    EXPECT_EQ(backup.CountPendingSound(), 0u);
    expectNoQuestion(mReel);
    expectNoQuestion(backup);
}

TEST_F(ReelPreviews, OfASceneAreDrawnWhoeverHasRenderedThem)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    mReel.AddShot(MasterClipFactory::CreateMasterClip(mReel.GetSequence()->CreateCopy(), mHost.sourceFactory));
    Save(mReel);
    const IClipTrackRef track = mReel.GetSequence()->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0);
    const ISequenceContentRef scene(ClipTrackRef(track)->FindClipAt(Reel::kLength)->GetClip()->GetContent());
    const Reel backup = Reel::Open(mHost, mPath);
    // The backup renders first, so the film finds the sound already there. The mix of its own
    // nested scene still needs a source to draw the waveform from.
    backup.RenderSound();
    mReel.RenderSound();
    EXPECT_TRUE(MixOf(scene->GetSequence())->GetMixWaveformSource());
}

// A project has a key of its own, and hosts know it by its path.
TEST_F(ReelPreviews, ThatAHostHasFiledStayForTheBackupThatPlaysThem)
{
    const auto sound = ORX::NewInstance<TestConformingSource>(AudioFormat{}, TickTime(1.0));
    sound->isComplete = true;
    const PreviewCacheRef cache = PreviewCache::Get();
    // Looks the item up in the name of "Backup", a context that filed nothing itself.
    const auto isPlayed = [&] {
        ORX::ORXUnknownRef played;
        cache->FindItem(played, u"track", u"1", u"Backup");
        return bool(played);
    };
    cache->AddItem(u"track", u"1", u"/Film", ORX::ORXUnknownRef(sound));
    cache->AddItem(u"track", u"2", u"Film", ORX::ORXUnknownRef(sound));
    // This lookup has to come before the closing, because by playing the item the backup becomes
    // one of its holders. Afterwards the item must outlast both contexts under which the film
    // filed its sounds.
    EXPECT_TRUE(isPlayed());
    cache->CloseContexts({u"Film", u"/Film"});
    EXPECT_TRUE(isPlayed());
}

// Pictures that were rendered for the one do not fit the other.
TEST_F(ReelPreviews, ChangePlacesWithThoseOfAnotherFieldType)
{
    Reel other(mHost, u"Day");
    other.AddShot(NewShot(mFolder / u"take.avi"));
    other.TakePictures(NewPictures(u"day"));
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    mReel.TakePictures(NewPictures(u"old"));

    // A function and not a stored reference, since mReel is closed and opened again below.
    const auto history = [&] { return IExecutorRef(mReel.project); };
    // Compares the whole set and not just one name. The other project, which uses the same
    // footage, must go on playing its own pictures through each step.
    const auto expect = [&](const Reel::Paths& inPlayed) {
        EXPECT_EQ(mReel.GetPlayedFiles(), inPlayed);
        EXPECT_EQ(other.GetPlayedFiles(), Reel::Paths{mFolder / u"day"});
    };
    // Nothing rendered so far fits the new field type, so the film plays no pictures. The old ones
    // are kept for the Undo and come back with it.
    ChangeFieldType(mReel);
    expect({});
    mReel.TakePictures(NewPictures(u"new"));
    history()->Undo();
    expect({mFolder / u"old"});
    history()->Redo();
    expect({mFolder / u"new"});
    Save(mReel);
    // After this Undo the film is saved again, so the latest file names "old" and no longer "new".
    // That is why closing deletes "new".
    history()->Undo();
    expect({mFolder / u"old"});
    Save(mReel);
    mReel.Close();
    EXPECT_FALSE(Exists(u"new"));

    mReel = Reel::Open(mHost, mPath);
    expect({mFolder / u"old"});
    ChangeFieldType(mReel);
    mReel.Close();
    EXPECT_TRUE(Exists(u"old")); // its file still names them
}

// The film and its backups play what one of the backups has rendered, until the film gets another field type.
TEST_F(ReelPreviews, AreSharedByProjectsOfOneFieldTypeAlone)
{
    // The preview format gets its field type before the film is saved, so both backups opened from
    // that file start out alike.
    const ICompileSettingsRef format = mReel.project->GetCompileSettings(kCompileSettingsType_VideoPreview);
    format->GetVideoCompileSettings()->SetVideoFieldType(kelmediatypes::FieldType(2));
    mReel.project->SetCompileSettings(kCompileSettingsType_VideoPreview, format);
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    Save(mReel);
    Reel backup = Reel::Open(mHost, mPath), other = Reel::Open(mHost, mPath);
    backup.TakePictures(NewPictures(u"old"));
    // Looks both at what the reel plays and at what its save names. Each call overwrites mPath, so
    // the text read back is that of the reel just checked.
    const auto expectOldOnes = [&](const Reel& inReel, bool inAreShared) {
        EXPECT_EQ(inReel.GetPlayedFiles().contains(mFolder / u"old"), inAreShared);
        Save(inReel);
        EXPECT_EQ(Reel::GetNamedFiles(ReadWholeFile(mPath)).contains(mFolder / u"old"), inAreShared);
    };
    for (const Reel* reel : {&mReel, &other}) expectOldOnes(*reel, true);
    ChangeFieldType(mReel);
    expectOldOnes(mReel, false);
    IExecutorRef(mReel.project)->Undo();
    expectOldOnes(mReel, true);
    // Leaves the film with the changed field type for the steps below, while the two backups still
    // have the first one.
    IExecutorRef(mReel.project)->Redo();

    mReel.TakePictures(NewPictures(u"new"));
    // The film deletes its own new pictures. The old ones lie over the same range but belong to
    // projects of the other type, and must stay.
    mReel.project->DeleteWorkAreaPreviews({}, Reel::kLength, mReel.GetSequence());
    expectOldOnes(backup, true);
    mReel.project->ReleasePreviewCacheEntries();
    expectOldOnes(mReel, false);
    backup.Close();
    expectOldOnes(mReel, false);
    // The backup that rendered the pictures is closed, yet the second one keeps them, because it
    // has played and saved them.
    expectOldOnes(other, true);

    mReel.TakePictures(NewPictures(u"new"));
    // The other project now has the film's field type too, so it has to find the pictures that the
    // film has rendered for it.
    ChangeFieldType(other);
    EXPECT_TRUE(other.GetPlayedFiles().contains(mFolder / u"new"));
}

// A host may set the format of what is rendered next, as the film goes on.
TEST_F(ReelPreviews, StayForTheBackupWhenTheFilmGetsAnotherFormatForTheNextOnes)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    Save(mReel);
    mReel.TakePictures(NewPictures(u"old"));
    Reel backup = Reel::Open(mHost, mPath);
    EXPECT_TRUE(backup.GetPlayedFiles().contains(mFolder / u"old"));
    const ICompileSettingsRef format = mReel.project->GetCompileSettings(kCompileSettingsType_VideoPreview);
    format->GetVideoCompileSettings()->SetVideoFieldType(kelmediatypes::FieldType(1));
    // Sets the format for renders to come, in contrast to ChangeFieldType, which changes the
    // settings of the project itself. Pictures that are already there must therefore stay with
    // both.
    mReel.project->SetCompileSettings(kCompileSettingsType_VideoPreview, format);
    for (const Reel* reel : {&mReel, &backup}) EXPECT_TRUE(reel->GetPlayedFiles().contains(mFolder / u"old"));
}

TEST_F(ReelPreviews, AndFootageOfAClosedBackupTakeNoMemoryOnceTheNextIsOpened)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    PictureOf(mReel.GetShots().at(0))->SetProxyMedia(NewProxy(mFolder / kProxy));
    Save(mReel);
    Reel backup = Reel::Open(mHost, mPath);
    std::vector<std::weak_ptr<ORX::ReferenceBroker>> remains;
    {
        // The strong references end with this block. Otherwise the test itself would keep the
        // media alive.
        const IContentRef picture = PictureOf(backup.GetShots().at(0));
        for (const auto& media : {IMediaContentRef(picture)->GetMedia(), picture->GetProxyMedia()})
            remains.emplace_back(ORX::IWeakReferenceCapableRef(media)->GetWeakReference());
    }
    backup.Close();
    for (const auto& each : remains) // a relink thread may hold its media a little longer
        EXPECT_TRUE(DeliverUntil([&] { return !ORX::LockedWeakReference(each.lock()); }));
    backup = Reel::Open(mHost, mPath);
    // Two stages are checked: after the closing the media objects must be gone, and after the next
    // opening even the small brokers behind their weak references, so that no table goes on
    // holding them.
    for (const auto& each : remains) EXPECT_TRUE(DeliverUntil([&] { return each.expired(); }));
}

// The film keeps the render of a part of its shot, though it plays that of the whole.
TEST_F(ReelPreviews, OfTheFilmDoNotMultiplyWithItsBackups)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    // One fifth of the shot, in spite of the name. The part runs from there to the end, and the
    // later render covers the whole shot.
    const TickTime middle = TickTime::TicksToTime(Reel::kLength.GetTicks() / 5);
    PicturesOf(mReel.GetSequence())->AddPreviewMedia(middle, Reel::kLength, NewPictures(u"part"));
    mReel.TakePictures(NewPictures(u"pictures"));
    Save(mReel);
    std::set<std::ptrdiff_t> recordCounts;
    for (int round = 0; round < 4; ++round) {
        Reel backup = Reel::Open(mHost, mPath);
        // Four rounds save once with the backup open and once with it closed. All eight texts must
        // have the same number of '<', or records would grow with each backup.
        for (const bool isClosed : {false, true}) {
            if (isClosed) backup.Close();
            EXPECT_TRUE(mReel.GetPlayedFiles().contains(mFolder / u"part"));
            Save(mReel);
            recordCounts.insert(std::ranges::count(ReadWholeFile(mPath), '<'));
        }
    }
    EXPECT_EQ(recordCounts.size(), 1u);
}

TEST_F(ReelPreviews, DoNotKeepADamagedProjectFromBeingSaved)
{
    mReel.AddShot(NewShot(mFolder / u"take.avi"));
    PictureOf(mReel.GetShots().at(0))->SetProxyMedia(NewProxy(mFolder / kProxy));
    mReel.RenderSound();
    Save(mReel);
    // Taken while the film is open and as plain text, just as the paths stand in the file, so that
    // they can be cut out of it below.
    const std::string sound = ORX::MakeStdString(mHost.sourceFactory->GetFiles().at(0)),
                      proxy = ORX::MakeStdString(mFolder / kProxy);
    mReel.Close();
    const std::string whole = ReadWholeFile(mPath);
    for (const std::string& lost : {sound, proxy}) {
        std::string text = whole;
        // Cuts out each occurrence of the path and leaves the records around it, now without a
        // name. The path must not be empty, since find would then succeed at once each time and
        // the loop would not end.
        for (std::size_t at; (at = text.find(lost)) != text.npos;) text.erase(at, lost.size());
        WriteWholeFile(mPath, text);
        mReel = Reel::Open(mHost, mPath);
        Save(mReel);
        mReel.Close();
    }

    // Starts from the undamaged text again, as the loop has left a damaged one that was saved
    // over.
    WriteWholeFile(mPath, whole);
    mReel = Reel::Open(mHost, mPath);
    // A proxy without streams has nothing left to play. The save must succeed all the same, and
    // the reopened clip has no proxy.
    PictureOf(mReel.GetShots().at(0))->GetProxyMedia()->RemoveStreams(false, false);
    Save(mReel);
    mReel.Close();
    EXPECT_FALSE(PictureOf(Reel::Open(mHost, mPath).GetShots().at(0))->HasProxy());
}

TEST_F(ReelPreviews, OfTheWorkAreaGoAndTellOfTheOneThatStays)
{
    // A folder with another folder inside stands where a preview file should be, so it cannot be
    // deleted like a file.
    const kelcore::UTF16String stuck = mFolder / u"Folder";
    ORX::Directory::CreateOnDisk(stuck + u"/Inside", true);
    for (const char16_t* name : {u"1.avi", u"2.avi"}) mReel.AddShot(NewShot(mFolder / name));
    const ISequenceRef sequence = mReel.GetSequence();
    const IVideoTrackGroupRef pictures(sequence->GetTrackGroup(kMediaType_Video));
    pictures->AddPreviewMedia({}, Reel::kLength, MakeMedia({.path = stuck, .duration = Reel::kLength, .audio = kNone}));
    pictures->AddPreviewMedia(Reel::kLength, sequence->GetEnd(), NewPictures(u"pictures"));
    // The first preview fails, and the second must still be deleted. The negative result is how
    // the caller learns that something has stayed.
    EXPECT_LT(mReel.project->DeleteWorkAreaPreviews({}, sequence->GetEnd(), sequence), 0);
    EXPECT_FALSE(ORX::PathUtils::ExistsOnDisk(mFolder / u"pictures"));
}

// Takes the place of the renderer's factory and throws an exception from the standard library
// where the caller would expect a result code.
struct BrokenCutlists final : TestCutlistFactory {
    ORX::Result UpdateTrackGroupCutlist(const ORX::ORXUnknownRef&, const TickTime&, const TickTime&, Cutlist,
                                        Cutlist&) override
    {
        throw std::domain_error("the renderer's own");
    }
};

TEST_F(ProjectPreviews, AreAllThatABrokenRendererCostsASave)
{
    mProject = mHost.MakeFilm({.clipCount = 1});
    // Named, so that it lives to the end of the test. A temporary would be gone before the save.
    const CutlistHost broken(ORX::NewInstance<BrokenCutlists>());
    EXPECT_TRUE(ORX::ResultSucceeded(mProject->Save(mPath, true, nullptr)));
    // The clips have to be in the file although the renderer threw, since the failure may cost the
    // save its previews but not the film.
    EXPECT_NE(ReadWholeFile(mPath).find("<VideoClipTrackItem "), std::string::npos);
}

} // namespace
} // namespace BE::Test
