/*
 * These tests load project files that have been damaged or forged on purpose, and check that each
 * one is either refused or opens as a project that still works. Most start from the saved text of
 * a good project, swap a piece of it, write the result to disk and load it, usually by both roads,
 * streamed and parsed. Later tests turn to the disk: a forged project may name a user's file as
 * its own preview or proxy, and deleting previews must leave that file alone. Projects are closed
 * before a changed text is loaded, and the good text is never changed itself, so one damage does
 * not carry over into the next.
 */
#include "BE/Project/ICompileSettings.h"
#include "Project/Reel.h"
#include "Support/DocumentTexts.h"

namespace BE::Test {
namespace {

// What loading has to do with the damaged text: fail, or give a project that passes the further
// checks.
enum Outcome { kRefused, kOpens };

// One change to the rich project: from the first object of that name on, whatever stands between two texts. "@" and
// a name stand for the ID of the first such object.
struct Damage {
    // Goes only into the trace of a failing test; the texts below do the work.
    const char* what;
    std::string_view element, before, after, replacement;
    Outcome outcome;

    // Works on its own copy of the text, so the caller can apply many damages to one good text.
    // The texts before and after stay as they are, and only what lies between them is replaced.
    // With "<Clip ObjectRef=\"" and a quote around 12, a replacement of 99999 gives "<Clip
    // ObjectRef=\"99999\"".
    std::string ApplyTo(std::string inText) const
    {
        // The newline, the single tab and the closing space make this match an object at the first
        // level of indentation with exactly that name: "Project" does not stop at
        // "ProjectSettings", nor at a reference nested deeper. If the object is not there, the
        // outer search starts at npos and finds nothing either, so both cases end in the
        // exception.
        const std::size_t found = inText.find(before, inText.find("\n\t<" + std::string(element) + ' '));
        if (found == inText.npos) throw std::logic_error("The rich project has no such place.");
        const std::size_t start = found + before.size();
        // The replacement is worked out from the text before it is changed, so an ID is looked up
        // in the undamaged object list.
        return inText.replace(start, inText.find(after, start) - start, GetReplacement(inText));
    }

    // Plain text is returned as it stands. "@Markers" becomes the ObjectID of the first Markers
    // object, which gives a reference that leads to a real object, though often one of the wrong
    // class.
    std::string GetReplacement(const std::string& inText) const
    {
        if (!replacement.starts_with('@')) return std::string(replacement);
        const std::string tag = "\n\t<" + std::string(replacement.substr(1)) + " ObjectID=\"";
        // Ten characters are cut out without looking for the closing quote, because stoi stops at
        // the first character that is no digit: "12\" Class" gives 12.
        return std::to_string(std::stoi(inText.substr(inText.find(tag) + tag.size(), 10)));
    }
};

// Where the text after follows directly on the text before, nothing is removed and the replacement
// is an insertion. "<ProjectS" and "ettings" with "-s" between them give "<ProjectS-settings", so
// the element is there under a name that nobody looks for. The entry for IsLocked removes the
// closing bracket of the tag together with the value, which is why its replacement brings a
// bracket of its own.
const Damage kDamages[] = {
    {"a sequence without the tracks that a clip plays", "Sequence", "<TrackGroup Version=\"1\" Index=\"1\">", "<Second",
     "<First>11111111-1111-1111-1111-111111111111</First>", kOpens},
    {"a parameter of another class", "VideoFilterComponent", "<Param Index=\"1\" ObjectRef=\"", "\"", "2", kOpens},
    {"a channel that plays its own sequence", "AudioClipTrackItem", "<Content ObjectRef=\"", "\"",
     "@AudioSequenceSource", kRefused},
    {"pictures in a clip of sound", "AudioClipTrackItem", "<Clip ObjectRef=\"", "\"", "@VideoClip", kOpens},
    {"a clip of sound without its clip", "AudioClipTrackItem", "<Clip ObjectRef=\"", "\"", "@Markers", kOpens},
    {"video effects on sound", "AudioClipTrackItem", "<Components ObjectRef=\"", "\"", "@VideoComponentChain", kOpens},
    {"a panner among effects", "AudioComponentChain", "<Component Index=\"1\" ObjectRef=\"", "\"",
     "@DefaultPanProcessor", kOpens},
    {"a video clip on an audio track", "AudioClipTrack", "<TrackItem Index=\"0\" ObjectRef=\"", "\"",
     "@VideoClipTrackItem", kOpens},
    {"sound in a clip of pictures", "VideoClipTrackItem", "<Clip ObjectRef=\"", "\"", "@AudioClip", kOpens},
    {"audio effects on pictures", "VideoClipTrackItem", "<Components ObjectRef=\"", "\"", "@AudioComponentChain",
     kOpens},
    {"an audio effect among those of pictures", "VideoComponentChain", "<Component Index=\"0\" ObjectRef=\"", "\"",
     "@AudioFilterComponent", kOpens},
    {"a fade of sound on a video track", "VideoTransitionTrackItem", "ClassID=\"", "\"",
     "23f687b6-9c5a-42f4-bea1-e7b3e28e7082", kOpens},
    {"a project without its settings", "Project", "<ProjectS", "ettings", "-s", kOpens},
    {"a project without those of an export", "Project", "<MovieCompile", "Settings", "-", kOpens},
    {"a project whose settings are lost", "Project", "<ProjectSettings ObjectRef=\"", "\"", "99999", kOpens},
    {"a sequence without the record of its links", "Sequence", "</PersistentGroupContainer>", "<TrackGroups", "",
     kOpens},
    {"a track without its effects", "AudioClipTrack", "<Components ObjectRef=\"", "\"", "99999", kOpens},
    {"a clip whose transition is lost", "VideoClipTrackItem", "<TailTransition ObjectRef=\"", "\"", "99999", kOpens},
    {"a sequence without its pictures", "Sequence", "<Second ObjectRef=\"", "\"", "99999", kOpens},
    {"a shot that has lost who plays it", "MasterClip", "<ChildClipID Index=\"0\" ObjectRef=\"", "\"", "99999", kOpens},
    {"a channel of a sequence", "ClipChannelVectorSerializer", "ObjectRef=\"", "\"", "99999", kOpens},
    {"a record where a track says that it is locked", "AudioClipTrack", "<IsLocked", "</", " Version=\"1\">", kOpens},
    {"a transition before the beginning", "VideoTransitionTrackItem", "<Start>", "</", "-254016000000", kOpens},
    {"sound that claims to be pictures", "AudioClipTrackItem", "<MediaType>", "</",
     "2907de25-50bc-48a7-8618-85c880050eb3", kOpens},
};

// The worst would be a project that opens, is worked on, and then cannot be saved.
using HostileFiles = ProjectFixture;
TEST_F(HostileFiles, AreRefusedOrCanBeSavedAgain)
{
    // The project is kept in the fixture's member, so the first Close() in the loop closes this
    // one and later calls close the project of the pass before.
    const std::string good = TextOf(mProject = mHost.MakeRichProject());
    for (const Damage& damage : kDamages) {
        for (const Road road : kBothRoads) {
            SCOPED_TRACE(std::string(damage.what) + (road == Road::kStream ? ", streamed" : ", parsed"));
            Close();
            WriteWholeFile(mPath, ForRoad(damage.ApplyTo(good), road));
            EXPECT_EQ(ORX::ResultSucceeded(GetBackend()->LoadProject(mPath, nullptr, mProject)),
                      damage.outcome == kOpens);
            // Covers refused projects as well as those that failed unexpectedly: the check above
            // does not end the test, and what follows needs a project.
            if (!mProject) continue;
            // Asked before PostLoad, while the damaged objects are still as loading left them.
            EXPECT_NO_THROW(mProject->GetObjectCount());
            mHost.PostLoad(mProject);
            EXPECT_NO_THROW(mProject->CopyProjectSettings());
            EXPECT_NO_THROW(mProject->GetCompileSettings(kCompileSettingsType_Movie));
            std::vector<ISequenceRef> sequences;
            mProject->GetSequences(sequences);
            // The damages hit parts of sequences, never the right to exist of a whole one, so the
            // number stays the same for each project that opens.
            EXPECT_EQ(sequences.size(), 3u);
            // Holds even for the sequence whose reference to its pictures was lost: a group of
            // video tracks must be there all the same.
            for (const ISequenceRef& each : sequences) EXPECT_TRUE(each->GetTrackGroup(kMediaType_Video));
            Saved();
        }
    }
}

// The settings have their own in its place, so that nobody who asks for it goes without.
TEST_F(HostileFiles, CostSettingsNoMoreThanTheirDamagedParts)
{
    // Each settings object with the parts it refers to. All parts of one object are damaged
    // together, so none of them can stand in for another.
    const std::pair<const char*, std::vector<std::string>> kSettings[] = {
        {"ProjectSettings",
         {"VideoSettings", "AudioSettings", "VideoCompileSettings", "AudioCompileSettings", "VideoProxyCompileSettings",
          "AudioProxyCompileSettings", "CaptureSettings", "DefaultSequenceSettings"}},
        {"CompileSettings", {"VideoCompileSettings", "AudioCompileSettings"}},
        {"VideoCompileSettings", {"VideoSettings"}},
        {"AudioCompileSettings", {"AudioSettings"}}};
    // Here the text before is only the tail that follows the part's name. In the last entry it is
    // empty and the next space ends the gap at once, so "<VideoSettings ObjectRef" becomes
    // "<VideoSettings- ObjectRef" and the part is no longer mentioned.
    const struct {
        const char *what, *before, *after, *replacement;
    } kLosses[] = {{"lost", " ObjectRef=\"", "\"", "99999"},
                   {"of another kind", " ObjectRef=\"", "\"", "@Markers"},
                   {"not mentioned", "", " ", "-"}};
    const std::string good = TextOf(mProject = mHost.MakeRichProject());
    for (const auto& [settings, parts] : kSettings)
        for (const auto& loss : kLosses)
            for (const Road road : kBothRoads) {
                SCOPED_TRACE(std::string(settings) + " with parts " + loss.what +
                             (road == Road::kStream ? ", streamed" : ", parsed"));
                std::string text = good;
                // The damages add up in one text, each applied to the result of the last.
                for (const std::string& part : parts) {
                    // Needs a name of its own: Damage holds only views, and this string has to
                    // live until ApplyTo is done.
                    const std::string before = '<' + part + loss.before;
                    text = Damage{part.c_str(), settings, before, loss.after, loss.replacement, kOpens}.ApplyTo(text);
                }
                Close();
                WriteWholeFile(mPath, ForRoad(text, road));
                // Ends the test on failure, since the lines below use the project without asking
                // whether there is one.
                ASSERT_TRUE(ORX::ResultSucceeded(GetBackend()->LoadProject(mPath, nullptr, mProject)));
                mHost.PostLoad(mProject);
                EXPECT_NO_THROW(mProject->CopyProjectSettings());
                EXPECT_TRUE(mProject->GetProjectSettings()->GetDefaultSequenceSettings());
                // Counts through the enumerators from the first to the last, so it relies on their
                // values being consecutive.
                for (int type = kCompileSettingsType_Movie; type <= kCompileSettingsType_AudioProxy; ++type)
                    EXPECT_NO_THROW(mProject->GetCompileSettings(CompileSettingsType(type)));
            }
}

// A host that gives up as soon as PostLoad asks it for the source factory, which leaves the
// project loaded but only partly set up.
struct FailingHost final : HostLoadSupport {
    ORX_OBJECT(FailingHost, HostLoadSupport)
public:
    Deprecated::ISourceFactoryRef GetSourceFactory() override { throw NotAsked(); }
};

TEST_F(HostileFiles, AndHostsThatFailHalfwayLeaveAProjectThatCanBeSaved)
{
    WriteWholeFile(mPath, TextOf(mHost.MakeRichProject()));
    ASSERT_TRUE(ORX::ResultSucceeded(GetBackend()->LoadProject(mPath, nullptr, mProject)));
    // The host's exception has to come through to the caller rather than be swallowed. The project
    // is then used on, without a second PostLoad.
    EXPECT_THROW(mProject->PostLoad(ORX::NewInstance<FailingHost>(), nullptr), LoadSupport::NotAsked);
    EXPECT_NO_THROW(DeliverAll());
    Saved();
}

TEST_F(HostileFiles, KeepTheClipsThatLackTheirEffects)
{
    // Reads the fixture's project at the time of the call, so the same lambda serves the good
    // project and each damaged one loaded later. It adds up the clips on the video and audio
    // tracks of all sequences.
    const auto countClips = [&] {
        std::size_t count = 0;
        std::vector<ISequenceRef> sequences;
        mProject->GetSequences(sequences);
        for (const ISequenceRef& sequence : sequences)
            for (const auto& mediaType : {kMediaType_Video, kMediaType_Audio})
                for (const IClipTrackRef& track : sequence->GetTrackGroup(mediaType)->CopyClipTracks()) {
                    IClipTrack::ItemList items;
                    track->GetItems(kTrackItemType_Clip, items);
                    // Counts by the type that the items themselves report, so anything else in the
                    // list does not raise the number.
                    count += std::size_t(std::ranges::count(items, kTrackItemType_Clip, &ITrackItem::GetType));
                }
        return count;
    };
    const std::string good = TextOf(mProject = mHost.MakeRichProject());
    const std::size_t clipCount = countClips();
    // Each kind of clip gets a reference that leads nowhere, a chain of the other medium and a
    // chain of its own medium. In all three cases the clip has to stay on its track.
    for (const char* item : {"VideoClipTrackItem", "AudioClipTrackItem"})
        for (const char* effects : {"99999", "@AudioComponentChain", "@VideoComponentChain"})
            for (const Road road : kBothRoads) {
                SCOPED_TRACE(std::string(item) + " with " + effects + (road == Road::kStream ? ", streamed" : ""));
                Close();
                const Damage damage{"", item, "<Components ObjectRef=\"", "\"", effects, kOpens};
                WriteWholeFile(mPath, ForRoad(damage.ApplyTo(good), road));
                ASSERT_TRUE(ORX::ResultSucceeded(GetBackend()->LoadProject(mPath, nullptr, mProject)));
                EXPECT_NO_THROW(mProject->GetObjectCount()); // hosts ask before, to show the progress
                mHost.PostLoad(mProject);
                EXPECT_EQ(countClips(), clipCount);
            }
}

// A stranger's project names a file of the user's in the place of one that the engine has made.
enum OwnFile { kPictures, kSound, kProxy };
// The path in usersFile is relative to the test's folder and takes the place of the path of
// ownFile in the saved project. The flag goes says whether deleting previews and proxies is
// allowed to remove the file.
struct Trap {
    const char* what;
    OwnFile ownFile;
    const char16_t* usersFile;
    bool goes = false;
};
// Only plain files inside the project's own KTV and KTX folders may go. A path that leaves such a
// folder through ".." or a link must be kept, and so must a link outside that leads into one.
const Trap kTraps[] = {
    {"a letter as pictures", kPictures, u"letter.txt"},
    {"a recording as rendered sound", kSound, u"interview.wav"},
    {"footage as its own proxy", kProxy, u"take.avi"},
    {"a letter, by way of the previews", kPictures, u"Film.ktproj.KTV/../letter.txt"},
    {"a letter, by a link among the proxies", kProxy, u"Film.ktproj.KTX/link"},
    {"a preview, by a link of the user's", kPictures, u"best"},
    {"a preview from an earlier day", kPictures, u"Film.ktproj.KTV/pictures", true},
    {"sound from an earlier day", kSound, u"Film.ktproj.KTV/sound", true},
    {"a proxy from an earlier day", kProxy, u"Film.ktproj.KTX/proxy", true},
};

// The paths are UTF-16 and the project text is not, so the text is converted for the replacement
// and back again.
std::string Replaced(const std::string& inText, const kelcore::UTF16String& inOld, const kelcore::UTF16String& inNew)
{
    return ORX::MakeStdString(kelcore::utility::ReplaceInString(ORX::MakeString(inText), inOld, inNew));
}

TEST_F(HostileFiles, CostTheUserNothingButPreviewsAndProxies)
{
    // Writes the file and makes media that describes it. A different state for the same path makes
    // the file look changed since the project was saved.
    const auto put = [&](const kelcore::UTF16String& path, const std::string& text, ORX::UInt8 state = 1) {
        WriteWholeFile(path, text);
        return MakeMedia({.path = path, .duration = Reel::kLength, .modificationState = {state}});
    };
    const kelcore::UTF16String footage = mFolder / u"take.avi";
    // Indexed by OwnFile, so the order has to follow that enum. The sound has no path until it has
    // been rendered, and its place is filled in below.
    kelcore::UTF16String own[] = {mFolder / u"own pictures", {}, mFolder / u"own proxy"};
    Reel reel(mHost);
    reel.AddShot(MasterClipFactory::CreateMasterClip({put(footage, "footage")}, {}));
    PictureOf(reel.GetShots().at(0))->SetProxyMedia(put(own[kProxy], "proxy"));
    reel.TakePictures(put(own[kPictures], "pictures"));
    reel.RenderSound();
    own[kSound] = mHost.sourceFactory->GetFiles().at(0);
    const std::string sound = ReadWholeFile(own[kSound]);
    ASSERT_TRUE(ORX::ResultSucceeded(reel.project->Save(mPath, true, nullptr)));
    const std::string good = ReadWholeFile(mPath);
    reel.Close();

    for (const char16_t* folder : {u"Film.ktproj.KTV", u"Film.ktproj.KTX"})
        ORX::Directory::CreateOnDisk(mFolder / folder, false);
    // The folder has to exist before a link can be put into it, but the targets need not: neither
    // letter.txt nor best has been written at this point.
    std::filesystem::create_symlink(ORX::NativePath(mFolder / u"letter.txt"),
                                    ORX::NativePath(mFolder / u"Film.ktproj.KTX/link"));
    std::filesystem::create_symlink(ORX::NativePath(mFolder / u"Film.ktproj.KTV/best"),
                                    ORX::NativePath(mFolder / u"best"));
    for (const Trap& trap : kTraps)
        for (const Road road : kBothRoads) {
            SCOPED_TRACE(std::string(trap.what) + (road == Road::kStream ? ", streamed" : ", parsed"));
            const kelcore::UTF16String path = mFolder / trap.usersFile;
            // Written anew in each pass, because a pass whose trap may go has deleted it.
            put(path, sound);
            const std::string text = ForRoad(Replaced(good, own[trap.ownFile], path), road);

            // The source of the proxy has changed, so the project drops that by itself.
            put(footage, "footage", 2);
            WriteWholeFile(mOtherPath, WithValue(text, "FileKey", "one for all"));
            Reel::Open(mHost, mOtherPath).Close();
            // A different project is asked to delete its previews here, so the file has to survive
            // whatever the trap says, even where goes is true.
            MakeProject()->DeletePreviewFiles(kMediaType_Any);
            EXPECT_TRUE(ORX::PathUtils::ExistsOnDisk(path));

            // Back to the first state, so that the proxy counts as current again and is not
            // dropped on opening.
            put(footage, "footage");
            WriteWholeFile(mOtherPath, text);
            reel = Reel::Open(mHost, mOtherPath);
            // Without this the test could pass for the wrong reason: a project that ignored the
            // forged path would leave the file alone too.
            EXPECT_TRUE(reel.GetPlayedFiles().contains(path));
            // Proxies and previews are deleted by separate calls. Both are made for each trap, so
            // a file is also tried by the call that is not meant for its kind.
            PictureOf(reel.GetShots().at(0))->DeleteProxy();
            reel.project->DeletePreviewFiles(kMediaType_Any);
            reel.Close();
            EXPECT_EQ(ORX::PathUtils::ExistsOnDisk(path), !trap.goes);
        }
}

// The media is still being looked for, so nobody has opened the file yet.
TEST_F(HostileFiles, DeleteNoFootageThatLiesAmongThePreviews)
{
    ORX::Directory::CreateOnDisk(mFolder / u"Film.ktproj.KTV", false);
    const kelcore::UTF16String footage = mFolder / u"Film.ktproj.KTV/take.avi", own = mFolder / u"pictures";
    for (const auto& path : {footage, own}) WriteWholeFile(path, "footage");
    Reel reel(mHost);
    reel.AddShot(MasterClipFactory::CreateMasterClip({MakeMedia({.path = footage, .duration = Reel::kLength})}, {}));
    reel.TakePictures(MakeMedia({.path = own, .duration = Reel::kLength}));
    ASSERT_TRUE(ORX::ResultSucceeded(reel.project->Save(mPath, true, nullptr)));
    reel.Close();
    // From here on one path is both the footage of the shot and the preview of the sequence. It
    // lies in the previews folder, so its place alone would allow the deletion.
    WriteWholeFile(mPath, Replaced(ReadWholeFile(mPath), own, footage));

    Close();
    Shutdown(); // the next start knows of nothing
    Initialize();
    // The deletion runs inside the callback, not after Open has returned, since only then is the
    // media still unsettled.
    Reel::Open(mHost, mPath, [](const Reel& open) { open.project->DeletePreviewFiles(kMediaType_Any); }).Close();
    EXPECT_TRUE(ORX::PathUtils::ExistsOnDisk(footage));
}

// It lies in a folder that is named like one for previews.
TEST_F(HostileFiles, DoNotDeleteThemselvesAsTheirOwnPreviews)
{
    ORX::Directory::CreateOnDisk(mFolder / u"Job.KTV", false);
    const kelcore::UTF16String own = mFolder / u"pictures", project = mFolder / u"Job.KTV/Film.ktproj";
    WriteWholeFile(own, "pictures");
    Reel reel(mHost);
    reel.AddShot(MasterClipFactory::CreateMasterClip({MakeMedia({.duration = Reel::kLength})}, {}));
    reel.TakePictures(MakeMedia({.path = own, .duration = Reel::kLength}));
    ASSERT_TRUE(ORX::ResultSucceeded(reel.project->Save(mPath, true, nullptr)));
    reel.Close();
    // Saved elsewhere first, then written to its final place with the preview's path changed to
    // the project's own.
    WriteWholeFile(project, Replaced(ReadWholeFile(mPath), own, project));

    reel = Reel::Open(mHost, project);
    // A negative result is a failure, so the refusal has to be reported and not just passed over.
    EXPECT_LT(reel.project->DeletePreviewFiles(kMediaType_Any), 0);
    reel.Close();
    EXPECT_TRUE(ORX::PathUtils::ExistsOnDisk(project));
}

// The project must not become the root of items that their bin then gives up.
TEST_F(HostileFiles, WithAProjectThatIsNotTheirRootAreRefused)
{
    const IProjectItemRef first = Add(NewClip()), second = Add(NewClip());
    // The result is not used; the call is made for its effect on the clip before the project is
    // saved.
    INodeRef(MasterClipOf(second))->GetNodeID();
    // Points the file's root entry at object 2 instead of object 1. The next step then breaks the
    // reference of the first item in a list, where $1 puts back the matched beginning and only the
    // ID turns into "none".
    std::string text = Rewrite(Saved(), "<Project ObjectRef=\"1\"", "<Project ObjectRef=\"2\"");
    text = Rewrite(text, "(<Item Index=\"0\" ObjectURef=\")[^\"]*", "$1none");
    for (const Road road : kBothRoads) {
        // Declared anew for each road, so nothing from the first attempt can reach the second.
        IProjectRef project;
        WriteWholeFile(mPath, ForRoad(text, road));
        EXPECT_FALSE(ORX::ResultSucceeded(GetBackend()->LoadProject(mPath, nullptr, project)));
    }
}

} // namespace
} // namespace BE::Test
