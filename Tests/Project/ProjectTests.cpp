/*
 * Puts a project and the things in it through edits, undo, redo, saving, loading and closing, and
 * checks what is left after each step. The tests work on mProject from the fixture and drive it
 * mostly through actions given to Executor(), so that one undo step answers to one action. What
 * they look at is the dirty state and the messages about it, compile settings, scratch disks,
 * sequence numbers, cached pictures, preview files and the conforming of sound. Two kinds of check
 * come back: the text from Saved() must be the same after an undo, and weak references must be
 * dead after Close(). Most tests depend on the exact number of undo steps, so an extra action in
 * the middle shifts what a later Undo() takes back.
 */
#include <future>

#include "BE/Core/INotification.h"
#include "BE/Core/IPropertyActions.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Core/PreferenceKeys.h"
#include "BE/Core/SerializeableValue.h"
#include "BE/Media/IMediaStream.h"
#include "BE/Project/ICompileSettings.h"
#include "BE/Project/ProjectMessages.h"
#include "BE/Sequence/ISequencePrivate.h"
#include "BE/Sequence/ITrackGroup.h"
#include "BE/Sequence/IVideoTrackGroup.h"
#include "Core/Node.h"
#include "Core/Preferences.h"
#include "ORX/Files.h"
#include "Project/ProjectFixture.h"
#include "Support/FakeDiscHost.h"

namespace BE {
namespace {

using kelcore::UTF16String;
using ORX::ResultSucceeded;

using Projects = ProjectFixture;

// Writes one word for each message of the three kinds, in the order of arrival, so that a test can
// compare kind, number and order in one string. A message about anything but the expected project
// leaves "? " in its place.
struct Ear final : ORX::IWeakReferenceCapable, ORX::Listener {
    ORX_BROKERED_OBJECT(Ear, ORX::IWeakReferenceCapable)
public:
    void OnMessage(const ORX::Message& inMessage) override
    {
        Note<ProjectNameChangedMessage>(inMessage, "name ");
        Note<ProjectDirtyMessage>(inMessage, "dirty ");
        Note<ProjectSettingsChangedMessage>(inMessage, "settings ");
    }
    // Does nothing when the message is of another type, which is why OnMessage can simply try the
    // three types one after the other.
    template <class Message>
    void Note(const ORX::Message& inMessage, const char* inWord)
    {
        if (const auto* message = ORX::MessageAs<Message>(inMessage))
            heard += message->subject.Get() == proxy ? inWord : "? ";
    }

    // Only compared with the subject of a message and never followed, so it need not keep the
    // project alive. It has to be set before the first message arrives, or each one counts as a
    // stranger's.
    const IProject* proxy = nullptr;
    std::string heard;
};

TEST_F(Projects, AreCleanOnlyInTheStateOfTheirFile)
{
    const auto ear = ORX::NewInstance<Ear>();
    ear->proxy = mProject.Get();
    ORX::StationUtils::AddListener(INotificationRef(mProject)->GetStationName(), ear.Get());
    EXPECT_FALSE(mProject->IsDirty());
    Add(NewBin(u"bin"));
    // With false as the second argument the save is a mere copy: the project stays dirty and does
    // not take the name of that file. Only the save with true below makes it clean.
    ASSERT_TRUE(ResultSucceeded(mProject->Save(mOtherPath, false, nullptr)));
    EXPECT_TRUE(mProject->IsDirty());

    ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
    EXPECT_FALSE(mProject->IsDirty());
    EXPECT_EQ(Root()->GetName(), u"film.ktproj");
    DeliverAll();
    // The first "dirty" comes from adding the bin, "name" and the second "dirty" from the save
    // with true. The copy saved in between must not add a word, nor may a settings message turn
    // up.
    EXPECT_EQ(ear->heard, "dirty name dirty ");

    // The saved state is a place in the undo history: one step back from it is dirty, and the step
    // forward to it is clean again.
    Executor()->Undo();
    EXPECT_TRUE(mProject->IsDirty());
    Executor()->Redo();
    EXPECT_FALSE(mProject->IsDirty());
    // The scratch disks are stored with the project, so a change of them makes it differ from its
    // file although no edit was done. No messages are delivered before the check, so the project
    // has to react during the broadcast itself.
    ORX::StationUtils::BroadcastMessage(kPreferencesChangedStation, PreferencesScratchDisksChangedMessage());
    EXPECT_TRUE(mProject->IsDirty());
}

// The redo brings the name of the edit, not that of the file.
TEST_F(Projects, AreNotCleanAgainWhenAnEditIsRedoneOverAChangeWithoutUndo)
{
    // The name goes from "bin" to "by the edit" as an undo step and then to "in the file" without
    // one, and that last name is saved. Undo and redo lead back to the same depth of the history
    // as at the save, but to "by the edit". A project that compared only the depth would wrongly
    // call itself clean.
    const IProjectItemRef bin = Add(NewBin(u"bin"));
    const auto rename = [&](const char16_t* name) { return IProjectItemActionsRef(bin)->CreateRenameItemAction(name); };
    Executor()->ExecuteAction(rename(u"by the edit"));
    Executor()->ExecuteActionWithoutUndo(rename(u"in the file"), true, false);
    // The second rename leaves no step in the history, so the project is told of the change
    // explicitly before it is saved.
    mProject->SetDirty();
    ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
    EXPECT_FALSE(mProject->IsDirty());
    Executor()->Undo();
    Executor()->Redo();
    EXPECT_EQ(bin->GetName(), u"by the edit");
    EXPECT_TRUE(mProject->IsDirty());
}

TEST_F(Projects, UndoOfNewSettingsBringsBackThePreviewFormat)
{
    // The settings are fetched, changed and then handed back with SetCompileSettings. This gives
    // the previews a format of their own, "HOST", which the undo below must restore.
    const ICompileSettingsRef preview = mProject->GetCompileSettings(kCompileSettingsType_VideoPreview);
    preview->SetCompilerFourCC(MakeFourCC("HOST"));
    mProject->SetCompileSettings(kCompileSettingsType_VideoPreview, preview);
    const std::string before = Saved();

    const IProjectSettingsRef settings = mProject->CopyProjectSettings();
    settings->GetVideoCompileSettings()->SetVideoFileTypeFourCC(MakeFourCC("NEW!"));
    Executor()->ExecuteAction(mProject->CreateSetProjectSettingsAction(settings));
    // New project settings carry their video file type over to the preview format, so "HOST" is
    // replaced by "NEW!" although nobody touched the preview settings directly.
    EXPECT_EQ(mProject->GetCompileSettings(kCompileSettingsType_VideoPreview)->GetCompilerFourCC(), MakeFourCC("NEW!"));
    // The action has to be independent of the object it was made from. If it still looked at this
    // one, the redo would bring "NEXT" instead of "NEW!".
    settings->GetVideoCompileSettings()->SetVideoFileTypeFourCC(MakeFourCC("NEXT")); // the host goes on with them
    Executor()->Undo();
    // Comparing the whole saved text also catches a setting that the undo forgets and that no
    // single check here asks for.
    EXPECT_EQ(Saved(), before);
    Executor()->Redo();
    EXPECT_EQ(mProject->GetCompileSettings(kCompileSettingsType_VideoPreview)->GetCompilerFourCC(), MakeFourCC("NEW!"));
}

TEST_F(Projects, GiveUpTheirPreviewsOnlyForAnotherFieldType)
{
    const IProjectItemRef item = Add(NewSequence());
    Lay(Add(NewClip()), item, 0);
    const Deprecated::IMediaRef preview = BE::Test::MakeMedia();
    // A preview for the first ten seconds, which stays online until the project decides that it no
    // longer fits.
    IVideoTrackGroupRef(SequenceOf(item)->GetTrackGroup(kMediaType_Video))
        ->AddPreviewMedia({}, kelmediatypes::TickTime(10.0), preview);

    const IProjectSettingsRef settings = mProject->CopyProjectSettings();
    // The first round sets new settings with field type 0 and must leave the preview alone, so new
    // settings as such are no reason to drop it. The second round changes only the field type to
    // 1, and the preview goes offline and its files are given up.
    for (const int fieldType : {0, 1}) {
        settings->GetVideoCompileSettings()->SetVideoFieldType(kelmediatypes::FieldType(fieldType));
        Executor()->ExecuteAction(mProject->CreateSetProjectSettingsAction(settings));
        EXPECT_EQ(preview->IsOffline(), fieldType != 0);
        EXPECT_EQ(GetBackend()->HasPreviewFiles(kMediaType_Video), fieldType == 0);
    }
}

TEST_F(Projects, KeepSomeCompileSettingsAndDeriveThoseOfProxies)
{
    // Kind 6 is not read back as it was set but takes its code from here, whatever the rounds
    // below try to give it.
    mProject->GetProjectSettings()->GetVideoProxyCompileSettings()->SetVideoFileTypeFourCC(MakeFourCC("TINY"));
    // Indexed by the kind, from 0 to 8. Kinds 1, 2, 3 and 5 keep the last code they were given,
    // such as 201 for kind 1. Kind 4 keeps the first: it is given 104 and then 204, and 104
    // remains. Kinds 0 and 8 keep none, and 6 and 7 have codes of their own. Only kind 7 exports
    // no video.
    const std::pair<FourCC, bool> codeAndExportsVideo[] = {{0, true},
                                                           {201, true},
                                                           {202, true},
                                                           {203, true},
                                                           {104, true},
                                                           {205, true},
                                                           {MakeFourCC("TINY"), true},
                                                           {MakeFourCC("WAVE"), false},
                                                           {0, true}};
    // Two rounds with different codes are needed to tell a kind that keeps its first code from one
    // that takes each new one. After a single round kinds 4 and 5 would look alike.
    for (const FourCC round : {100, 200}) {
        for (int kind = 0; kind <= 8; ++kind) {
            const ICompileSettingsRef settings = mProject->GetCompileSettings(CompileSettingsType(kind));
            settings->SetCompilerFourCC(round + kind);
            mProject->SetCompileSettings(CompileSettingsType(kind), settings);
        }
    }
    for (int kind = 0; kind <= 8; ++kind) {
        const ICompileSettingsRef settings = mProject->GetCompileSettings(CompileSettingsType(kind));
        EXPECT_EQ(std::pair(settings->GetCompilerFourCC(), settings->GetExportVideo()), codeAndExportsVideo[kind])
            << kind;
    }
}

TEST_F(Projects, CarryTheirScratchDisksThroughThePreferences)
{
    const IPropertiesRef preferences(GetBackend());
    // Each pair is the folder chosen in the preferences and the text that is found there after a
    // save and a load. An ordinary folder comes back unchanged, while the place of the project and
    // the documents of the user come back as words that do not depend on the machine.
    const std::pair<UTF16String, UTF16String> cases[] = {
        {u"/fast", u"/fast"},
        {mPath, u"SameAsProject"},
        {ORX::DirectoryRegistry::FindDirectory("userdocuments"), u"MyDocuments"}};
    for (const auto& [chosen, expected] : cases) {
        SerializeableValue<UTF16String> folder(chosen);
        preferences->SetValue(kPrefsScratchDisksFirstVideoPreviewFolder, folder, true);
        ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
        // Without the preference, a value found after the load can only have come out of the file.
        preferences->RemoveProperty(kPrefsScratchDisksFirstVideoPreviewFolder);

        IProjectRef loaded;
        ASSERT_TRUE(ResultSucceeded(GetBackend()->LoadProject(mPath, nullptr, loaded)));
        // The result of GetValue has to be checked as well. On failure the variable could still
        // hold the chosen folder, and for "/fast" the comparison below would then pass for
        // nothing.
        EXPECT_TRUE(preferences->GetValue(kPrefsScratchDisksFirstVideoPreviewFolder, folder));
        EXPECT_EQ(folder.GetValue(), expected);
    }
}

TEST_F(Projects, LeaveTheScratchDisksOfOthersAlone)
{
    const IPropertiesRef preferences(GetBackend());
    const auto choose = [&](const UTF16String& folder) {
        preferences->SetValue(kPrefsScratchDisksFirstVideoPreviewFolder, SerializeableValue(folder), true);
    };
    // Writes the project as a copy and cuts the text of the first VideoPreviewLocation element out
    // of it, from the end of the opening tag to the next "<". As it saves with false, the project
    // does not move to mPath, and both projects can be looked at through the same file.
    const auto diskIn = [&](const IProjectRef& project) {
        EXPECT_TRUE(ResultSucceeded(project->Save(mPath, false, nullptr)));
        const std::string text = ReadWholeFile(mPath), start = "<VideoPreviewLocation>";
        const std::size_t at = text.find(start) + start.size();
        return text.substr(at, text.find('<', at) - at);
    };
    choose(u"/strange");
    ASSERT_TRUE(ResultSucceeded(mProject->Save(mOtherPath, false, nullptr)));
    choose(u"/fast"); // for a project that has no file yet
    IProjectRef strange;
    // From here on two projects are open with different folders. Loading one must not change what
    // the other saves, and the preference chosen before the load must not replace what came out of
    // the file.
    ASSERT_TRUE(ResultSucceeded(GetBackend()->LoadProject(mOtherPath, nullptr, strange)));
    EXPECT_EQ(diskIn(mProject), "/fast");
    EXPECT_EQ(diskIn(strange), "/strange");
    choose(u"/faster");
    // The preference goes on being followed by mProject while the other project is open.
    EXPECT_EQ(diskIn(mProject), "/faster");

    // A project that is given those of another one keeps them.
    choose(u"/fastest");
    // The order matters: one project first puts its folders into the preferences, and the other
    // then takes them from there. That is how "/strange" gets into mProject in spite of the
    // "/fastest" chosen just before.
    strange->StoreScratchDiskSettings();
    mProject->LoadScratchDiskSettings();
    EXPECT_EQ(diskIn(mProject), "/strange");
}

TEST_F(Projects, KeepASequenceForAsLongAsAnItemStandsForIt)
{
    const IProjectItemRef whole = Add(NewSequence());
    Lay(Add(NewClip()), whole, 0);
    const ISequenceRef sequence = SequenceOf(whole);
    // Sums up the state in one string, such as "ID 1 found in use". The lookup always asks for
    // number 1, the one that the first sequence gets, and a sequence that has left the project
    // falls back to ID 0.
    const auto describe = [&] {
        return "ID " + std::to_string(sequence->GetID()) + (mProject->FindSequence(1) == sequence ? " found" : "") +
               (ISequencePrivateRef(sequence)->IsInUse() ? " in use" : "");
    };
    // A second item for a part of the same sequence, inside a bin. From now on two items have to
    // go before the sequence does.
    const IProjectItemRef piece = Add(NewPieceOf(whole), Add(NewBin(u"bin")));
    EXPECT_EQ(describe(), "ID 1 found in use");
    Delete({whole});
    EXPECT_EQ(describe(), "ID 1 found in use");
    // Deletes the bin and not the item itself, so the project has to look into what it removes to
    // find that the last item of the sequence is going.
    Delete({piece->GetParent()});
    EXPECT_EQ(describe(), "ID 0");
    // Takes back both deletions, and the sequence gets its old number 1 again rather than a fresh
    // one.
    Executor()->Undo(2);
    EXPECT_EQ(describe(), "ID 1 found in use");
    Delete({whole, piece});
    EXPECT_EQ(describe(), "ID 0");

    // This one goes in by a plain action of the container instead of the Add helper, and must be
    // just as easy to delete again.
    const IProjectItemRef unannounced = NewSequence();
    Executor()->ExecuteAction(IProjectItemContainerActionsRef(Root())->CreateAddItemAction(unannounced));
    Delete({unannounced});
    EXPECT_FALSE(unannounced->GetParent());
    // Number 1 is not given to the next sequence although nothing bears it at the moment. An undo
    // could bring back its first owner, as it did above.
    EXPECT_EQ(SequenceOf(Add(NewSequence()))->GetID(), 2u);
}

TEST_F(Projects, KeepASceneInUseForAsLongAsAFilmPlaysIt)
{
    const IProjectItemRef footage = Add(NewClip()), scene = Add(NewSequence()), film = Add(NewSequence());
    Lay(footage, scene, 0);
    Lay(scene, film, 0);
    // The scene was the first sequence to be added and so has number 1. In use means both that the
    // project can find it and that the footage counts its clips as used.
    const auto isInUse = [&] {
        return mProject->FindSequence(1) && MasterClipOf(footage)->HasChildClipsInUse(kMediaType_Any);
    };
    // Only the item goes. The cut in the film stays and still needs the scene and, through it, the
    // footage.
    Delete({scene});
    EXPECT_TRUE(isInUse());
    IProjectRef loaded;
    ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
    ASSERT_TRUE(ResultSucceeded(GetBackend()->LoadProject(mPath, nullptr, loaded)));
    mHost.PostLoad(loaded);
    // The rule has to survive the file too, where the scene exists only as something the film
    // plays. The footage is the first item because it was added first.
    EXPECT_TRUE(MasterClipOf(ItemsOf(loaded->GetRootItem()).front())->HasChildClipsInUse(kMediaType_Any));

    // Two ways to end the use: delete the scene together with the cuts of it, or delete the film
    // along with it. Each round first undoes the deletion before it, so both start with scene and
    // film in the project.
    for (const auto& [items, deletesCuts] : {std::pair(Items{scene}, true), std::pair(Items{scene, film}, false)}) {
        Executor()->Undo();
        EXPECT_TRUE(isInUse());
        Delete(items, deletesCuts);
        EXPECT_FALSE(mProject->FindSequence(1) || MasterClipOf(footage)->HasChildClipsInUse(kMediaType_Any));
    }
}

// Its cuts come and go, as by way of a clipboard, when no item stands for it any more.
TEST_F(Projects, HaveASceneWithoutAnItemInUseOnlyWhileAFilmPlaysIt)
{
    const IProjectItemRef footage = Add(NewClip()), scene = Add(NewSequence()), film = Add(NewSequence());
    Lay(footage, scene, 0);
    Lay(scene, film, 0);
    Delete({scene});
    const auto isInUse = [&] { return MasterClipOf(footage)->HasChildClipsInUse(kMediaType_Any); };
    // The range from zero to 1000 seconds covers the whole film, so its only cut of the scene is
    // lifted out.
    Executor()->ExecuteAction(
        ISequenceEditorRef(SequenceOf(film))->CreateLiftAction({}, kelmediatypes::TickTime(1000.0)));
    EXPECT_FALSE(isInUse());
    Executor()->Undo();
    EXPECT_TRUE(isInUse());
    Executor()->Redo();
    // Lays the scene by an item that has been deleted. The cut alone must put the scene back in
    // use, and deleting the film must end that again.
    Lay(scene, film, 0);
    EXPECT_TRUE(isInUse());
    Delete({film});
    EXPECT_FALSE(isInUse());
}

// Between the steps of one undo each was nested in the other.
TEST_F(Projects, DrawScenesAnewThatHaveChangedPlacesSinceTheLastPicture)
{
    const IProjectItemRef shot = Add(NewClip()), first = Add(NewSequence()), second = Add(NewSequence());
    // Compares the picture list that a scene hands out with one built without anything kept from
    // earlier. Different IDs mean that a scene still shows a list from before the change.
    const auto expectNewPictures = [&](const char* when) {
        for (const IProjectItemRef& scene : {first, second}) {
            const MF::IRenderableCutlistProviderRef pictures(SequenceOf(scene)->GetTrackGroup(kMediaType_Video));
            EXPECT_EQ(pictures->GetRenderableCutlist(true)->GetID(),
                      BE::Test::TestCutlistFactory::BuildFromNothing(pictures)->GetID())
                << when;
        }
    };
    // Taken after the items were added, so that the undo below empties the scenes but does not
    // remove them.
    const ORX::UInt32 count = Executor()->GetUndoCount();
    Lay(shot, first, 0);
    Lay(first, second, 0);
    Executor()->ExecuteAction(
        ISequenceEditorRef(SequenceOf(second))->CreateLiftAction({}, kelmediatypes::TickTime(1000.0)));
    // At the start "second" plays "first", and at the end "first" plays "second". The lift in
    // between keeps the two from containing each other.
    Lay(shot, second, 0);
    Lay(second, first, 20);
    expectNewPictures("done");
    const ORX::UInt32 steps = Executor()->GetUndoCount() - count;
    // One call for all steps, counted rather than assumed. No picture is asked for on the way, so
    // the scenes have to learn from the edits alone that their lists are out of date.
    Executor()->Undo(steps);
    expectNewPictures("undone");
    Executor()->Redo(steps);
    expectNewPictures("done again");
}

TEST_F(Projects, NumberAlsoTheScenesThatComeWithAFilm)
{
    const IProjectItemRef scene = Add(NewSequence()), film = Add(NewSequence());
    Lay(Add(NewClip()), scene, 0);
    Lay(scene, film, 0);
    Delete({scene, film});
    const ISequenceRef played = SequenceOf(scene);
    // Asks with the number the scene has at the moment, since that changes as the scene leaves and
    // returns.
    const auto isFound = [&] { return mProject->FindSequence(played->GetID()) == played; };
    // Another sequence comes in between, so the scene has to get a number that does not collide
    // with it. Only the film is added afterwards; the scene comes along because the film plays it.
    Add(NewSequence());
    Add(film);
    EXPECT_TRUE(isFound());
    Executor()->Undo();
    EXPECT_FALSE(isFound());
    Executor()->Redo();
    EXPECT_TRUE(isFound());
    Delete({film});
    EXPECT_FALSE(isFound());
}

TEST_F(Projects, EndWithTheFilmsWhoseDiscsShowTheFilmsThemselves)
{
    // Each film holds a disc whose menu shows the same film, which is a ring of references that
    // would keep itself alive. The project has to break it at the end.
    std::vector<IProjectItemRef> films{Add(NewSequence()), Add(NewSequence())};
    std::vector<ORX::WeakReference> sequences;
    for (const IProjectItemRef& film : films) {
        const IDVDLayoutTreeRef disc = DVDFactory::CreateDVDLayoutTree();
        BE::Test::AddMenu(disc, {.video = {MasterClipOf(film)}});
        Executor()->ExecuteAction(ISequenceEditorRef(SequenceOf(film))->CreateAddDVDLayoutTreeAction(disc));
        sequences.push_back(ORX::IWeakReferenceCapableRef(SequenceOf(film))->GetWeakReference());
    }
    // Now one film is in the project and the other only in the undo history, and both have to end
    // with Close(). The references of the test itself must go first, or they would keep the films
    // alive.
    Delete({films.back()});
    films.clear();
    Close();
    for (const ORX::WeakReference& sequence : sequences) EXPECT_FALSE(ORX::LockedWeakReference(sequence));
}

TEST_F(Projects, KeepTheDiscOfADeletedFilmForAsLongAsAnItemStandsForIt)
{
    IProjectItemRef film = Add(NewSequence());
    const IProjectItemRef twin = Add(ProjectItemFactory::CreateClipProjectItem(MasterClipOf(film)));
    const ISequenceRef sequence = SequenceOf(film);
    Executor()->ExecuteAction(
        ISequenceEditorRef(sequence)->CreateAddDVDLayoutTreeAction(DVDFactory::CreateDVDLayoutTree()));
    // With room for one step, deleting the twin pushes the deletion of the film out of the
    // history. The film item is then destroyed, for the test has let go of it too, and this must
    // not take the disc from a sequence that the undo of the twin brings back.
    Executor()->GetUndoStack()->SetMaxUndoDepth(1);
    Delete({film});
    film = nullptr;
    Delete({twin}); // and the history forgets the other item
    Executor()->Undo();
    EXPECT_TRUE(sequence->GetDVDLayoutTree());
}

TEST_F(Projects, ConformTheSoundOfMediaOnlyWhileTheyHoldThem)
{
    const auto media = BE::Test::MakeMedia({.audio = BE::Test::AudioFormat{.needsConforming = true}});
    const BE::Test::TestConformingSourceRef conform(media->GetStream(kMediaType_Audio)->GetSourceRef());
    // The clip is put into the bin before the bin joins the project, so adding has to look inside
    // the bin for sound to conform.
    const IProjectItemRef bin = NewBin(u"bin");
    IProjectItemContainerRef(bin)->AddItem(ProjectItemFactory::CreateClipProjectItem(
        MasterClipFactory::CreateMasterClip({media}, kelmediatypes::kTimeDisplay_25Timecode)));
    Add(bin);
    EXPECT_TRUE(conform->isRunning);
    Delete({bin});
    EXPECT_FALSE(conform->isRunning);
    // The first undo takes back the deletion and starts the conforming again; the second takes
    // back the adding and stops it.
    Executor()->Undo();
    EXPECT_TRUE(conform->isRunning);
    Executor()->Undo();
    EXPECT_FALSE(conform->isRunning);
}

// The host may have one thread that conforms the sound and watches the file, and wait for it.
TEST_F(Projects, HearOfAFileWhileTheyStopItsConforming)
{
    const auto media = BE::Test::MakeMedia({.audio = BE::Test::AudioFormat{.needsConforming = true}});
    const BE::Test::TestMediaInfoRef info = BE::Test::InfoOf(media);
    const BE::Test::TestConformingSourceRef conform(media->GetStream(kMediaType_Audio)->GetSourceRef());
    // The future of std::async waits for its task when it is destroyed. Kept out here, it lets the
    // callback return after ten seconds and report a failure instead of blocking inside the stop.
    std::vector<std::future<void>> notices;
    // Called in the middle of the stop, while another thread announces a change of the same file.
    // If the project stopped the conforming under a lock that hearing of the change needs, the
    // notice could not finish and the wait would run out.
    conform->onStop = [&] {
        const auto tell = [&] { info->Announce(Deprecated::MediaInfoChangedMessage()); };
        notices.push_back(std::async(std::launch::async, tell));
        EXPECT_EQ(notices.back().wait_for(std::chrono::seconds(10)), std::future_status::ready);
    };
    const IProjectItemRef clip = Add(ProjectItemFactory::CreateClipProjectItem(
        MasterClipFactory::CreateMasterClip({media}, kelmediatypes::kTimeDisplay_25Timecode)));
    Delete({clip});
    Executor()->Undo();
    Executor()->Undo();
    // One stop by the deletion and one by undoing the adding, with a start in between.
    EXPECT_EQ(notices.size(), 2u);
    // The callback refers to locals of this test and must not be called once they are gone.
    conform->onStop = nullptr;
}

TEST_F(Projects, ConformTheSoundOfOtherFilesForTheirFootage)
{
    const IMasterClipRef footage = MasterClipOf(Add(NewClip()));
    const auto conforms = [](const Deprecated::IMediaRef& inMedia) {
        return BE::Test::TestConformingSourceRef(inMedia->GetStream(kMediaType_Audio)->GetSourceRef())->isRunning;
    };
    const BE::Test::MediaFile file{.audio = BE::Test::AudioFormat{.needsConforming = true}};
    const auto first = BE::Test::MakeMedia(file), second = BE::Test::MakeMedia(file);
    // The footage is in the project already, so media that it gets later must start conforming
    // without being added again.
    footage->ReplaceMedia({first}, kelmediatypes::kTimeDisplay_25Timecode, kelmediatypes::kFrameRate_VideoPAL,
                          kelmediatypes::kFrameRate_Audio48000, false);
    EXPECT_TRUE(conforms(first));
    // Both clips of the footage move over to the second file, the other way by which media can
    // change.
    footage->RelinkClipSources(
        {{footage->GetClip(kMediaType_Video, 0), second}, {footage->GetClip(kMediaType_Audio, 0), second}}, {},
        second->GetDuration(), true, true);
    EXPECT_TRUE(conforms(second));
}

TEST_F(Projects, DeleteTheCutsOfDeletedFootageWhenAsked)
{
    const IProjectItemRef bin = Add(NewBin(u"bin")), gone = Add(NewClip(), bin), kept = Add(NewClip());
    const IProjectItemRef first = Add(NewSequence()), second = Add(NewSequence());
    Lay(kept, first, 0);
    Lay(gone, first, 10);
    Lay(gone, second, 0);
    // Each clip lasts ten seconds. The first sequence holds two in a row and ends at 20, and the
    // second holds one and ends at 10.
    const auto ends = [&] {
        return std::pair(SequenceOf(first)->GetEnd().ToSeconds(), SequenceOf(second)->GetEnd().ToSeconds());
    };
    const std::string before = Saved();

    // Without the cuts only the items go and both sequences keep their length. With them, the clip
    // at 10 seconds leaves the first and the only clip leaves the second, which gives 10 and 0.
    Delete({bin}, false);
    EXPECT_EQ(ends(), std::pair(20.0, 10.0));
    Executor()->Undo();
    Delete({bin}, true);
    EXPECT_EQ(ends(), std::pair(10.0, 0.0));
    EXPECT_FALSE(MasterClipOf(gone)->HasChildClipsInUse(kMediaType_Any));
    Executor()->Undo();
    EXPECT_EQ(Saved(), before);
}

TEST_F(Projects, DeletePreviewsButNeverFromWithinAnEdit)
{
    using kelmediatypes::TickTime;
    const IProjectItemRef item = Add(NewSequence());
    const ISequenceRef sequence = SequenceOf(item);
    const auto pathOf = [&](int i) { return mFolder / ORX::MakeString(std::to_string(i)); };
    for (int i = 0; i < 3; ++i) Lay(Add(NewClip()), item, 10 * i);
    // Three previews lie end to end, and each file contains its own number. A deleted file reads
    // as empty text, so files() shows at a glance which are left, as "02" when the middle one is
    // gone.
    for (int i = 0; i < 3; ++i) {
        WriteWholeFile(pathOf(i), std::to_string(i));
        IVideoTrackGroupRef(sequence->GetTrackGroup(kMediaType_Video))
            ->AddPreviewMedia(TickTime(10.0 * i), TickTime(10.0 * i + 10), BE::Test::MakeMedia({.path = pathOf(i)}));
    }
    const auto files = [&] { return ReadWholeFile(pathOf(0)) + ReadWholeFile(pathOf(1)) + ReadWholeFile(pathOf(2)); };
    const auto deleteWorkArea = [&] {
        return mProject->DeleteWorkAreaPreviews(TickTime(10.0), TickTime(20.0), sequence);
    };

    const auto deleteInAnEdit = [&] {
        EXPECT_FALSE(ResultSucceeded(deleteWorkArea()));
        EXPECT_FALSE(ResultSucceeded(mProject->DeletePreviewFiles(kMediaType_Any)));
    };
    // Runs the deletions as a step of an action. Files that are deleted cannot be brought back by
    // an undo, so both calls have to refuse there, and the files stay as they are.
    Executor()->ExecuteAction(CreateAction(FunctionStep{deleteInAnEdit, [] {}}));
    ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
    // There are only previews of pictures, so no file goes, but the call still succeeds and makes
    // the project that was just saved dirty.
    EXPECT_EQ(mProject->DeletePreviewFiles(kMediaType_Audio), ORX::kResult_Success);
    EXPECT_EQ(files(), "012");
    EXPECT_TRUE(mProject->IsDirty());

    // The work area from 10 to 20 seconds covers the second preview alone.
    EXPECT_EQ(deleteWorkArea(), 0);
    EXPECT_EQ(files(), "02");
    EXPECT_EQ(mProject->DeletePreviewFiles(kMediaType_Video), ORX::kResult_Success);
    EXPECT_EQ(files(), "");
}

TEST_F(Projects, EndWithTheirProxy)
{
    const IProjectItemRef kept = Add(NewFile(u"kept"));
    std::vector<ORX::WeakReference> mortals;
    // The first pair stays in the project and the second is deleted but still held by the undo
    // history. Clip and sequence are local to the round, so only weak references of the test are
    // left.
    for (const bool isDeleted : {false, true}) {
        const IProjectItemRef clip = Add(NewClip()), sequence = Add(NewSequence());
        Lay(clip, sequence, 0);
        for (const INodeRef& node : {INodeRef(MasterClipOf(clip)), INodeRef(SequenceOf(sequence))}) {
            node->GetNodeID();
            mortals.push_back(ORX::IWeakReferenceCapableRef(node)->GetWeakReference());
        }
        if (isDeleted) Delete({clip, sequence}, true);
    }
    mortals.push_back(dynamic_cast<ORX::IWeakReferenceCapable&>(*INodePrivateRef(kept)->GetRoot()).GetWeakReference());
    // Leaves steps in the history that concern the project itself, which could keep it alive in a
    // ring.
    Executor()->ExecuteAction(mProject->CreateSetProjectSettingsAction(mProject->CopyProjectSettings()));
    Executor()->ExecuteAction(IPropertyActionsRef(mProject)->CreateSetPropertyAction(Key("a"), SerializeableValue(1)));

    Close();
    for (const ORX::WeakReference& each : mortals) EXPECT_FALSE(ORX::LockedWeakReference(each));
    // The test still holds this item, so it lives on, but it must no longer point to a parent or a
    // root that has ended.
    EXPECT_FALSE(kept->GetParent() || INodePrivateRef(kept)->GetRoot());
}

} // namespace
} // namespace BE
