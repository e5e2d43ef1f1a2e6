/*
 * Saves whole projects to disk and loads them again, once through the streaming loader and once
 * through the parsed tree, and compares the files as text. A load is followed by PostLoad before
 * the project is looked at closely, as that step completes what was read. Further tests change the
 * text first: older versions, missing elements, damage, rings and extreme numbers. The last ones
 * disturb the save itself with edits, a closed window, a cancel or a full disk, and check that the
 * file on disk is either the whole new one or the untouched old one.
 */
#include <sys/resource.h>

#include <csignal>
#include <random>

#include "BE/Component/IComponentOwner.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Core/DocumentResults.h"
#include "BE/Core/INode.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Core/Serializeable.h"
#include "BE/Core/SerializeableValue.h"
#include "BE/Marker/IMarkers.h"
#include "BE/Marker/MarkerFactory.h"
#include "BE/Project/IWorkspaceSettings.h"
#include "BE/Sequence/ISequencePrivate.h"
#include "BE/Sequence/IVideoTrackGroup.h"
#include "Component/ReadableParam.h"
#include "Core/CannotBeSaved.h"
#include "KTR/Application.h"
#include "Project/Item/ItemList.h"
#include "Project/ProjectFixture.h"
#include "Project/Settings/ScratchDiskSettings.h"
#include "Support/DocumentTexts.h"
#include "Support/Documents.h"
#include "Support/FakeDiscHost.h"
#include "Support/TestImporter.h"
#include "Support/TestProgress.h"

namespace BE::Test {
namespace {

using ORX::ResultSucceeded;

std::string Replaced(std::string inText, std::string_view inOld, std::string_view inNew)
{
    // Replaces the first occurrence only. The old text must be there: otherwise find gives npos
    // and replace throws, so a pattern that no longer fits is noticed.
    return inText.replace(inText.find(inOld), inOld.size(), inNew);
}

std::string UniqueIDOf(const ORX::ORXUnknownRef& inObject)
{
    return IUniqueSerializeableRef(inObject)->GetUniqueID().AsUTF8String();
}

void AwaitMedia(const IProjectItemRef& inItem)
{
    // Bins and files have no clip and are passed over; a clip without content has nothing to wait
    // for.
    if (!IClipProjectItemRef(inItem)) return;
    const IMediaContentRef content(MasterClipOf(inItem)->GetClip(kMediaType_Any, 0)->GetContent());
    EXPECT_TRUE(!content || AwaitRelink(content->GetMedia()));
}

struct ProjectFiles : ProjectFixture {
    ORX::Result Load(const std::string& inText, bool inStreaming, IProjectRef& outProject)
    {
        // The text is adapted to the road, so that the backend itself picks the loader the test
        // asks for.
        WriteWholeFile(mOtherPath, ForRoad(inText, inStreaming ? Road::kStream : Road::kValueTree));
        return GetBackend()->LoadProject(mOtherPath, nullptr, outProject);
    }

    // The file of a project that is closed again. An empty scratch folder would come back as its default.
    std::string SaveRichProject()
    {
        for (const ScratchDisk& disk : kScratchDisks)
            IPropertiesRef(GetBackend())
                ->SetValue(disk.preferenceKey, SerializeableValue(mHost.folder.GetPath()), true);
        mProject = mHost.MakeRichProject();
        EXPECT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
        Close();
        return ReadWholeFile(mPath);
    }
};

TEST_F(ProjectFiles, BringBackAllThatAProjectCanHold)
{
    const std::string first = SaveRichProject();
    std::vector<std::string> saved;
    // Both rounds start from the same first file, not from each other's output, so a difference
    // can be traced to one road.
    for (const bool isStreaming : {true, false}) {
        ASSERT_TRUE(ResultSucceeded(Load(first, isStreaming, mProject)));
        const auto status = mHost.PostLoad(mProject);
        EXPECT_THAT(status->lines, testing::IsEmpty());
        ForEachItemBelow({Root()}, AwaitMedia); // previews of sound are known by what they play
        // Neither the load nor the media that arrive after it may count as an edit.
        EXPECT_FALSE(mProject->IsDirty());
        ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
        saved.push_back(ReadWholeFile(mPath));
        Close();
    }
    EXPECT_EQ(saved[0], saved[1]);
    // Stock effects are left out, and count as new when they come back.
    EXPECT_EQ(WithValue(saved[0], "NextComponentID", "0"), WithValue(first, "NextComponentID", "0"));
}

// Keeps the test above complete when a class is added.
TEST_F(ProjectFiles, OfTheRichProjectHoldEveryClassAndNoRecordThatTheLoaderLacks)
{
    const std::set<std::string_view> kNoObjectsOfNewFiles = {
        "DVDChapterPoints",            // written inside their disc
        "EmptyTrackItem",              // gaps are not stored
        "Knot",                        // made up by the tests of the loader
        "VideoPreviewCompileSettings", // no sequence keeps them
    };
    mProject = mHost.MakeRichProject();
    const std::string text = Saved();
    for (const auto& entry : ORX::ClassFactory::GetRegisteredClasses()) {
        const StoredObjectRef object(ORX::CreateClassInstanceRef(entry.id));
        // Skips classes that are not stored as objects and those whose element the loader has no
        // place for. The rest must appear in the file by their ID.
        if (!object || !ProjectLoader::GetProjectStructure().FindChild(object->GetClassName())) continue;
        if (kNoObjectsOfNewFiles.contains(entry.className)) continue;
        EXPECT_NE(text.find(entry.id.AsUTF8String()), text.npos) << entry.className << ' ' << entry.id.AsUTF8String();
    }
    // The other direction: whatever the writer puts out, the loader must know.
    EXPECT_NO_THROW(StreamLoader().Read(*Write(mProject)));
}

TEST_F(ProjectFiles, TellInAdvanceHowManyObjectsAreCompletedAfterALoad)
{
    ASSERT_TRUE(ResultSucceeded(Load(SaveRichProject(), true, mProject)));
    // Asked before PostLoad, since a host needs the number to size its progress in advance.
    const ORX::UInt32 count = mProject->GetObjectCount();
    const auto progress = ORX::NewInstance<TestProgress>();
    mProject->PostLoad(ORX::NewInstance<DiscLoadSupport>(), progress);
    EXPECT_EQ(ORX::UInt32(progress->steps), count);
}

TEST_F(ProjectFiles, GiveTheirClipsStockEffectsThatAreSharedUntilChanged)
{
    const std::string text = TextOf(mHost.MakeFilm({.clipCount = 3, .hasStockEffects = true}));
    for (const bool isStreaming : {true, false}) {
        ASSERT_TRUE(ResultSucceeded(Load(text, isStreaming, mProject)));
        mHost.PostLoad(mProject);
        // Looks the param up anew on each call, so that one which the edit puts in place of the
        // shared one is seen.
        const auto opacityAt = [&](double time) {
            const IClipTrackRef track = mProject->FindSequence(1)->GetTrackGroup(kMediaType_Video)->GetClipTrack(0);
            const IComponentOwnerRef item(track->GetItemAt(kTrackItemType_Clip, kelmediatypes::TickTime(time)));
            return item->GetComponentChain()->GetComponent(0)->GetParam(0);
        };
        // Locking is a change to the first clip only. The second must stay unlocked, though both
        // started from the same stock effect.
        Executor()->ExecuteAction(IComponentParamEditorRef(opacityAt(0))->CreateSetLockedAction(true));
        EXPECT_TRUE(opacityAt(0)->IsLocked());
        EXPECT_FALSE(opacityAt(1)->IsLocked());
        EXPECT_TRUE(KeyframedParamBase::IsCurrent(opacityAt(1), opacityAt(2)));
    }
}

TEST_F(ProjectFiles, ComeBackOnBothRoadsAndAsClones)
{
    // Tabs and angle brackets in names must survive being written as markup.
    Add(NewFile(u"a\tb"), Add(NewBin(u"<bin>")));
    Add(NewClip());
    mProject->SetWorkspaceDefinition("windows");
    ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
    const std::string first = Saved();

    for (const bool isStreaming : {true, false}) {
        IProjectRef loaded;
        ASSERT_TRUE(ResultSucceeded(Load(first, isStreaming, loaded)));
        loaded->PostLoad(ORX::NewInstance<HostLoadSupport>(), nullptr);
        EXPECT_FALSE(loaded->IsDirty());
        EXPECT_EQ(NamesOf(loaded->GetRootItem()), NamesOf(Root()));
        EXPECT_EQ(loaded->GetObjectCount(), mProject->GetObjectCount());
        // The root takes its name from the file it was loaded from, here the other path.
        EXPECT_EQ(loaded->GetRootItem()->GetPath(), u"\\other.ktproj");
    }

    std::string cloned;
    EXPECT_TRUE(ResultSucceeded(GetBackend()->CloneProject(mProject, nullptr)->SaveToString(nullptr, cloned)));
    // A clone must save to the very text of its original; one that is stopped at the first step
    // gives no project at all.
    EXPECT_EQ(cloned, first);
    EXPECT_FALSE(GetBackend()->CloneProject(mProject, ORX::NewInstance<TestProgress>(1)));
}

TEST_F(ProjectFiles, AreReadAsFarAsTheirVersionGoes)
{
    mProject->SetWorkspaceDefinition("windows");
    // The same project with and without its workspace element, to tell an element that is ignored
    // from one that is absent.
    const std::string with = Saved(), without = Rewrite(with, "<ProjectWorkspace [^>]*>", "");
    const struct {
        const std::string& text;
        // In the table, "none" means that there are no workspace settings and "" that there are
        // some without a definition. Versions 15 and 20 give "" even though the text has the
        // element, so it counts from 21 on. Without the element, version 21 gives settings only in
        // application type 5.
        int version, applicationType;
        const char* workspace;
    } cases[] = {{with, 15, 0, ""},        {with, 20, 5, ""},    {with, 21, 0, "windows"},
                 {without, 21, 0, "none"}, {without, 21, 5, ""}, {with, 22, 5, "windows"}};
    for (const auto& [text, version, applicationType, workspace] : cases) {
        SCOPED_TRACE(testing::Message() << version << " in application " << applicationType);
        KTR::SetApplication(applicationType, KTR::GetApplicationName());
        const ORX::Result result = Load(WithVersion(text, "Project", version), true, mProject);
        // Set back before the assertion, which would leave the test at once and hand the type on
        // to later ones.
        KTR::SetApplication(0, KTR::GetApplicationName());
        ASSERT_TRUE(ResultSucceeded(result));
        std::string definition = "none";
        if (const auto settings = mProject->GetWorkspaceSettings()) settings->GetWorkspaceDefinition(definition);
        EXPECT_EQ(definition, workspace);
        EXPECT_EQ(mProject->GetStoredVersion(), ORX::UInt32(version));
        EXPECT_EQ(mProject->GetWorkspaceFlag(), applicationType == 5 && version >= 21);
        // Whatever version was read, the project is saved as 23.
        EXPECT_THAT(Saved(), testing::HasSubstr("Version=\"23\""));
    }
}

TEST_F(ProjectFiles, WithoutTheLengthsOfTheirSourcesGetThemFromThose)
{
    const IProjectItemRef scene = Add(NewSequence()), film = Add(NewSequence());
    Lay(Add(NewClip()), scene, 0);
    // The film plays the scene, which plays the clip, so the ten seconds must travel up through
    // two levels.
    Lay(scene, film, 0);
    const std::string text = Rewrite(Saved(), "<OriginalDuration>[^<]*</OriginalDuration>", "");
    for (const bool isStreaming : {true, false}) {
        ASSERT_TRUE(ResultSucceeded(Load(text, isStreaming, mProject)));
        mHost.PostLoad(mProject);
        for (const IProjectItemRef& item : ItemsOf(Root()))
            EXPECT_EQ(MasterClipOf(item)->GetClip(kMediaType_Video, 0)->GetContent()->GetDuration(),
                      kelmediatypes::TickTime(10.0));
    }
}

TEST_F(ProjectFiles, TellFootageOfCutsThatItsStoredListLacks)
{
    const IProjectItemRef footage = Add(NewClip()), film = Add(NewSequence());
    Lay(footage, film, 0);
    // The "[^]*?" also runs across line breaks but stops at the first end tag. Without this list,
    // the one cut in the film has to be found by looking at the film itself.
    const std::string text = Rewrite(Saved(), "<ChildClipIDs [^]*?</ChildClipIDs>", "");
    for (const bool isStreaming : {true, false}) {
        ASSERT_TRUE(ResultSucceeded(Load(text, isStreaming, mProject)));
        mHost.PostLoad(mProject);
        EXPECT_EQ(MasterClipOf(ItemsOf(Root()).front())->CountChildClipsInUse(kMediaType_Any), 1u);
    }
}

TEST_F(ProjectFiles, GetNewIDsWhereTheyLackThemOrTheHostAsks)
{
    const IProjectItemRef nested = Add(NewSequence()), film = Add(NewSequence()), bin = Add(NewBin(u"bin"));
    Lay(Add(NewClip(), bin), nested, 0);
    Lay(nested, film, 0);
    Delete({nested}); // the film still plays its sequence, which has no number in older files
    // Done past the undo history and without messages, as it only prepares the text of an older
    // file.
    ExecuteActionWithoutUndoOrNotification(ISequencePrivateRef(SequenceOf(nested))->CreateSetSequenceIDAction(0));
    const std::string text = Saved();
    for (const ORX::UInt32 mode : {kLoadMode_KeepIDs, kLoadMode_NewAudioIDs}) {
        IProjectRef loaded;
        ASSERT_TRUE(ResultSucceeded(Load(text, true, loaded)));
        const auto support = ORX::NewInstance<HostLoadSupport>();
        support->loadMode = mode;
        support->sourceFactory = mHost.sourceFactory;
        loaded->PostLoad(support, nullptr);
        // With nested deleted, the root holds film and bin, so the bin is at index 1. Its unique
        // ID survives in one mode and is replaced in the other.
        EXPECT_EQ(UniqueIDOf(ItemsOf(loaded->GetRootItem())[1]) == UniqueIDOf(bin), mode == kLoadMode_KeepIDs);
        // The two sequences had 1 and 2. The one without a number gets 3, the next free one, and
        // not the 1 it once had. This mending does not make the project dirty.
        EXPECT_TRUE(loaded->FindSequence(3) && !loaded->FindSequence(1));
        EXPECT_FALSE(loaded->IsDirty());
    }
}

TEST_F(ProjectFiles, ThatAreDamagedAreRefusedOrMended)
{
    // Leaves the closing quote off. It fits references only, since the object itself is written
    // with ObjectUID.
    const auto referenceTo = [](const ORX::ORXUnknownRef& item) { return "ObjectURef=\"" + UniqueIDOf(item); };
    const IProjectItemRef a = Add(NewBin(u"a")), x = Add(NewFile(u"x"), a);
    const IProjectItemRef y = Add(NewFile(u"y"), Add(NewBin(u"b")));
    const std::string good = Saved();
    // The versions 14 and 24 lie just outside the range that loads. Then bin a is made to hold
    // itself, then the root, and finally the project has no root at all.
    const std::pair<std::string, ORX::Result> refused[] = {
        {Replaced(good, "Version=\"23\"", "Version=\"24\""), kResult_ObjectTooNew},
        {Replaced(good, "Version=\"23\"", "Version=\"14\""), kResult_ObjectTooOld},
        {Replaced(good, referenceTo(x), referenceTo(a)), kResult_BadObjectData},
        {Replaced(good, referenceTo(x), referenceTo(Root())), kResult_BadObjectData},
        {Replaced(good, "<RootProjectItem ObjectURef", "<Nothing ObjectURef"), kResult_BadObjectData},
    };
    for (const bool isStreaming : {true, false}) {
        IProjectRef loaded;
        for (const auto& [text, result] : refused) EXPECT_EQ(Load(text, isStreaming, loaded), result);
        EXPECT_FALSE(loaded);

        // Now both bins name x. That is mended rather than refused: x ends up in one of them,
        // whichever it is, and y in none.
        ASSERT_TRUE(ResultSucceeded(Load(Replaced(good, referenceTo(y), referenceTo(x)), isStreaming, loaded)));
        EXPECT_THAT(NamesOf(loaded->GetRootItem()), testing::AnyOf("a(x) b()", "a() b(x)"));
    }
}

TEST_F(ProjectFiles, ThatAreCutOffNeverLoadAndSpoiltOnesDoNoHarm)
{
    Add(NewClip(), Add(NewBin(u"bin")));
    const std::string good = Saved();
    IProjectRef loaded;
    // Tries each length within the last 500 bytes and every 53rd before that. A step of 53 from
    // above 60 cannot go below zero, where the unsigned size would wrap around.
    for (std::size_t size = good.rfind('>'); size > 60; size -= size + 500 > good.size() ? 1 : 53)
        ASSERT_FALSE(ResultSucceeded(Load(good.substr(0, size), true, loaded))) << size;
    // A crashed disk leaves stretches of zeros.
    for (std::size_t at = 0; at + 64 < good.size(); at += good.size() / 30)
        for (const bool isStreaming : {true, false}) {
            std::string zeroed = good;
            zeroed.replace(at, 64, 64, '\0');
            ASSERT_FALSE(ResultSucceeded(Load(zeroed, isStreaming, loaded))) << at;
        }
    EXPECT_FALSE(loaded);

    std::mt19937 random(3);
    for (int i = 0; i < 200; ++i) {
        std::string spoilt = good;
        // The search starts before the last reference, so it finds one. The character five places
        // on is the first of its ID.
        spoilt[spoilt.find("Ref=\"", random() % spoilt.rfind("Ref=\"")) + 5] = char('1' + random() % 9);
        // Rounds 0 and 1 of each four also get a random byte, past the first 60. The road
        // alternates with every round, so both roads see both kinds of damage.
        if (i % 4 < 2) spoilt[60 + random() % (spoilt.size() - 60)] = char(random());
        // The result is left open here: a spoilt file may load or not, but nothing may be thrown.
        EXPECT_NO_THROW(Load(spoilt, i % 2, loaded));
    }
}

TEST_F(ProjectFiles, ThatAreMadeUpDoNoHarm)
{
    const IProjectItemRef bin = Add(NewBin(u"bin")), file = Add(NewFile(u"file"), bin);
    const IProjectItemRef inner = Add(NewSequence()), outer = Add(NewSequence());
    Lay(Add(NewClip()), inner, 0);
    Lay(inner, outer, 0);

    // What lies in no bin is saved for its cuts.
    const IProjectItemRef lost = Add(NewSequence()), leaf = Add(NewSequence());
    Lay(Add(NewClip()), leaf, 0);
    Lay(leaf, lost, 0);
    Lay(lost, outer, 20);
    Delete({lost, leaf});
    const std::string good = Saved(), end = "</KestraneData>";

    std::string nested;
    for (int i = 0; i < 2000; ++i) nested = "<Node Version=\"1\">" + nested + "</Node>";

    // Cuts out the element of the bin as a pattern for the copies below.
    const std::size_t binStart = good.find("<BinProjectItem ObjectUID");
    const std::string binText = good.substr(binStart, good.find("</BinProjectItem>") - binStart) + "</BinProjectItem>";
    std::string chain, next = UniqueIDOf(file);
    for (int i = 0; i < 20'000; ++i) {
        const std::string id = kelcore::utility::Guid::CreateUnique().AsUTF8String();
        // The first copy holds the file, and each later one holds the copy before it: exchange
        // hands out the previous ID and keeps the new one. In the end next is the outermost copy,
        // which the bin is then made to hold in place of the file.
        chain += Replaced(Replaced(binText, UniqueIDOf(bin), id), UniqueIDOf(file), std::exchange(next, id));
    }

    // As above, an open prefix. Swapping one such source for another makes a sequence play one
    // that contains it.
    const auto sourceOf = [](const IProjectItemRef& item) {
        return "<Sequence ObjectURef=\"" + UniqueIDOf(SequenceOf(item));
    };
    constexpr ORX::Result kLoaded = 0, kFailed = ProjectLoader::kResult_LoadFailed;
    // The two roads may differ: the streaming loader refuses a sequence in itself, while the
    // parsed tree loads it. Both accept the huge ID, because object and references change
    // together. The counters stand at the largest signed 64-bit and unsigned 32-bit numbers, where
    // adding one would overflow.
    const struct {
        const char* what;
        std::string text;
        ORX::Result streamed, parsed;
    } cases[] = {
        {"2,000 open elements", Replaced(good, "<NextID>", nested + "<NextID>"), kFailed, kResult_BadDocument},
        {"a chain of 20,000 bins",
         Replaced(Replaced(good, "URef=\"" + UniqueIDOf(file), "URef=\"" + next), end, chain + end), kFailed,
         kResult_BadObjectData},
        {"a sequence in itself", Rewrite(good, sourceOf(inner), sourceOf(outer)), kResult_BadObjectData, kLoaded},
        {"a sequence in itself and in no bin", Rewrite(good, sourceOf(leaf), sourceOf(lost)), kResult_BadObjectData,
         kLoaded},
        {"a huge ID", Rewrite(good, "(ObjectID|ObjectRef)=\"2\"", "$1=\"4000000000\""), kLoaded, kLoaded},
        {"counters at their ends",
         WithValue(WithValue(good, "NextID", "9223372036854775807"), "NextSequenceID", "4294967295"), kLoaded, kLoaded},
        {"an unknown class", Replaced(good, kWorkspaceSettingsClassID.AsUTF8String(), UniqueIDOf(bin)), kLoaded,
         kLoaded},
    };
    for (const auto& [what, text, streamed, parsed] : cases) {
        for (const bool isStreaming : {true, false}) {
            SCOPED_TRACE(std::string(what) + (isStreaming ? ", streamed" : ", parsed"));
            // The previous case must be gone first, as the loads share the member that holds the
            // project.
            Close();
            const ORX::Result result = Load(text, isStreaming, mProject);
            // Failures are negative and successes may be above 0; the minimum turns each success
            // into 0 and leaves failures as they are.
            EXPECT_EQ(std::min(result, kLoaded), isStreaming ? streamed : parsed) << std::hex << result;
            ASSERT_EQ(bool(mProject), ResultSucceeded(result));
            if (!mProject) continue;
            mHost.PostLoad(mProject);
            // A project that did load must still be fit for work: new sequences need IDs under
            // which they, and not others, are found, even with the counters at their ends.
            for (int i = 0; i < 3; ++i) {
                const ISequenceRef sequence = SequenceOf(Add(NewSequence()));
                EXPECT_EQ(mProject->FindSequence(sequence->GetID()), sequence);
                EXPECT_EQ(mProject->FindNode(INodeRef(sequence)->GetNodeID()), sequence);
            }
        }
    }
}

// Calls back at each step with its number, counted from 0 across all stages, and lets the work go
// on. The tests use it to act in the middle of a save.
struct MeddlingProgress final : IProgress {
    ORX_OBJECT(MeddlingProgress, IProgress)
public:
    explicit MeddlingProgress(std::function<void(int inStep)> inMeddle) : meddle(std::move(inMeddle)) {}
    void Begin(ORX::UInt64, ORX::UInt64) override {}
    bool Step(ORX::UInt64) override
    {
        meddle(steps++);
        return false;
    }
    void End() override {}

    const std::function<void(int)> meddle;
    int steps = 0;
};

// Knows of each stage how many of its steps are left.
struct Bar final : IProgress {
    ORX_OBJECT(Bar, IProgress)
public:
    void Begin(ORX::UInt64 inWeight, ORX::UInt64 inSteps) override
    {
        weights.push_back(inWeight);
        left.push_back(ORX::SInt64(inSteps));
    }
    bool Step(ORX::UInt64 inCount) override
    {
        // Signed, so that a stage which takes more steps than it announced goes below zero instead
        // of wrapping around.
        left.back() -= ORX::SInt64(inCount);
        return false;
    }
    void End() override
    {
        // A finished stage must have used up its steps. It then counts in the stage around it with
        // its weight: one of four steps with inner stages of weights 3 and 1 comes to 0. The
        // weight is needed for that and so is removed last.
        EXPECT_EQ(left.back(), 0) << "in a stage at depth " << left.size();
        left.pop_back();
        if (!left.empty()) left.back() -= ORX::SInt64(weights.back());
        weights.pop_back();
    }

    std::vector<ORX::UInt64> weights;
    std::vector<ORX::SInt64> left;
};

TEST_F(ProjectFiles, TellInAdvanceHowLongTheirSaveIs)
{
    // First the nearly empty project of the fixture, then the rich one, since the announced
    // numbers depend on the contents.
    EXPECT_TRUE(ResultSucceeded(mProject->Save(mPath, false, ORX::NewInstance<Bar>())));
    Close();
    mProject = mHost.MakeRichProject();
    EXPECT_TRUE(ResultSucceeded(mProject->Save(mPath, false, ORX::NewInstance<Bar>())));
}

// A host may serve its event loop while it shows the progress.
TEST_F(ProjectFiles, HoldNothingOfAnEditThatComesDuringTheSave)
{
    const IProjectItemRef bin = Add(NewBin(u"bin")), scene = Add(NewSequence());
    for (int i = 0; i < 5; ++i) Add(NewClip(), bin);
    Lay(ItemsOf(bin).back(), scene, 0);
    const IMarkersRef markers = IMarkerOwnerRef(SequenceOf(scene))->GetMarkers();
    const auto mark = [&](double time) {
        return markers->CreateAddMarkerAction(
            MarkerFactory::CreateMarker(u"", kelmediatypes::TickTime(time), {}, 1, kelmediatypes::kTime_Max, u""));
    };
    // Gives the last edit below something to remove.
    for (int i = 0; i < 5; ++i) Executor()->ExecuteAction(mark(i));

    const std::function<void()> edits[] = {
        [&] { Delete({ItemsOf(bin).front()}); },
        [&] {
            for (int i = 0; i < 9; ++i) Add(NewBin(u"new"));
        },
        [&] { Lay(ItemsOf(bin).front(), scene, 20); },
        [&] {
            Executor()->ExecuteAction(ISequenceEditorRef(SequenceOf(scene))
                                          ->CreateAppendClipTrackAction(
                                              TrackFactory::CreateVideoClipTrack(kelmediatypes::kFrameRate_VideoPAL)));
        },
        [&] { Executor()->ExecuteAction(markers->CreateRemoveMarkersAction()); },
    };
    for (const auto& edit : edits) {
        // Tries the steps 0, 1, 3, 7 and so on. When the number reaches the count of steps, the
        // edit did not run, the project stays clean, and the loop ends.
        for (int editAt = 0;; editAt = 2 * editAt + 1) {
            ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
            const std::string file = ReadWholeFile(mPath);
            const auto progress = ORX::NewInstance<MeddlingProgress>([&](int step) {
                if (step == editAt) edit();
            });
            ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, true, progress)));
            // The file must match the one from before the edit, byte for byte. Compared as a bool,
            // so a failure prints the step and not two whole files.
            EXPECT_TRUE(ReadWholeFile(mPath) == file) << editAt;
            // An edit during the save is not in the file, so the project must be dirty afterwards.
            // Undoing until it is clean then leads back to the state that was saved.
            ASSERT_EQ(mProject->IsDirty(), editAt < progress->steps) << editAt;
            if (editAt >= progress->steps) break;
            while (mProject->IsDirty()) Executor()->Undo(1);
        }
    }
}

// A user who closes the window while it shows the progress has the host let go of the project.
TEST_F(ProjectFiles, AreWrittenWholeThoughTheHostLetsGoMeanwhile)
{
    Lay(Add(NewClip()), Add(NewSequence()), 0);
    const std::string text = Saved();
    std::string whole;
    // The count is not known before the first save, so 1 lets the loop begin, and each pass sets
    // it from its own progress.
    for (int closeAt = 0, stepCount = 1; closeAt < stepCount; closeAt = 2 * closeAt + 1) {
        ASSERT_TRUE(ResultSucceeded(Load(text, true, mProject)));
        mHost.PostLoad(mProject);
        if (whole.empty()) {
            // The yardstick comes from the loaded project, saved without disturbance, as the ones
            // below are loaded too.
            ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
            whole = ReadWholeFile(mPath);
        }
        const auto progress = ORX::NewInstance<MeddlingProgress>([&](int step) {
            // Drops the test's reference while Save is still running on that object, so Save
            // itself has to keep alive what it needs.
            if (step == closeAt) Close();
        });
        EXPECT_TRUE(ResultSucceeded(mProject->Save(mPath, true, progress)));
        EXPECT_FALSE(mProject);
        EXPECT_TRUE(ReadWholeFile(mPath) == whole) << closeAt;
        stepCount = progress->steps;
    }
}

// Makes every write beyond a size fail, as a full disk does.
class FileSizeLimit {
public:
    explicit FileSizeLimit(rlim_t inSize)
    {
        getrlimit(RLIMIT_FSIZE, &mOldLimit);
        // Lowers the soft limit only. The hard one stays, because a process without privileges
        // could not raise it again. The limit holds for the whole process, so it should live no
        // longer than the write it is meant for.
        const rlimit limit{inSize, mOldLimit.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FileSizeLimit()
    {
        // The limit goes before the handler. The other way round, a write in between could raise
        // the signal, which ends the process by default.
        setrlimit(RLIMIT_FSIZE, &mOldLimit);
        std::signal(SIGXFSZ, mOldHandler);
    }

private:
    rlimit mOldLimit;
    // Set before the body of the constructor runs, so the signal is already ignored when the limit
    // takes hold. A write beyond it then returns an error instead.
    void (*const mOldHandler)(int) = std::signal(SIGXFSZ, SIG_IGN);
};

// The file names a preview that the project no longer needs.
struct InterruptedSaves : ProjectFixture {
    InterruptedSaves()
    {
        // Ends with a file that names the preview and a project that has since moved on: the clip
        // laid last covers the stretch the preview was made for. The project is therefore dirty,
        // and mOldFile is what a failed save must leave.
        const IProjectItemRef sequence = Add(NewSequence());
        Lay(Add(NewClip()), sequence, 0);
        EXPECT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr))); // previews belong to the path of their time
        WriteWholeFile(mPreview, "pictures");
        IVideoTrackGroupRef(SequenceOf(sequence)->GetTrackGroup(MF::kMediaType_Video))
            ->AddPreviewMedia({}, kelmediatypes::TickTime(10.0), MakeMedia({.path = mPreview}));
        EXPECT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
        mOldFile = ReadWholeFile(mPath);
        Lay(Add(NewClip()), sequence, 0);
    }

    void ExpectNoTrace(const TestProgress& inProgress) const
    {
        EXPECT_EQ(inProgress.openStages, 0);
        EXPECT_TRUE(ReadWholeFile(mPath) == mOldFile);
        EXPECT_TRUE(mProject->IsDirty() && mProject->GetPath() == mPath);
        // A single entry is left in the folder; a half-written file beside the old one would be a
        // second.
        EXPECT_EQ(std::ranges::distance(std::filesystem::directory_iterator(ORX::NativePath(mFolder.GetPath()))), 1);
    }
    bool KeepsPreviewWhenClosed()
    {
        // The history could bring the preview back and so would still have a use for it. Closing
        // ends the project, so this comes last in a test.
        mHost.document->ClearUndoStack();
        Close();
        return ORX::PathUtils::ExistsOnDisk(mPreview);
    }

    const kelcore::UTF16String mPreview = mHost.folder / u"pictures.preview";
    std::string mOldFile;
};

TEST_F(InterruptedSaves, ByTheUserLeaveNoTrace)
{
    // A cancelled save under another name must not move the project there; the checks below expect
    // the old path.
    EXPECT_EQ(mProject->Save(mOtherPath, true, ORX::NewInstance<TestProgress>(2)), kResult_OperationCanceled);
    // Stops at step 1, 2, 3 and so on until a save has fewer steps than that and succeeds, so each
    // point of cancelling is covered.
    for (int step = 1;; ++step) {
        const auto progress = ORX::NewInstance<TestProgress>(step);
        const ORX::Result result = mProject->Save(mPath, true, progress);
        if (ResultSucceeded(result)) break;
        ASSERT_EQ(result, kResult_OperationCanceled);
        ExpectNoTrace(*progress);
    }
}

TEST_F(InterruptedSaves, ByAFullDiskOrAnImporterLeaveNoTrace)
{
    const auto progress = ORX::NewInstance<TestProgress>(1);
    EXPECT_EQ(mProject->Save(mPath, true, progress), kResult_OperationCanceled);
    // No room, room for half the old file, and room for nine tenths of the new text, so the write
    // fails at the start, midway and near the end. The sizes are worked out before a limit is in
    // force.
    for (const std::size_t room : {std::size_t(0), mOldFile.size() / 2, Saved().size() / 10 * 9}) {
        // The temporary lives to the end of the full expression: the limit covers the save and is
        // gone before the checks.
        const ORX::Result result = (FileSizeLimit(room), mProject->Save(mPath, true, progress));
        EXPECT_FALSE(ResultSucceeded(result)) << room;
        ExpectNoTrace(*progress);
    }
    // A clip made from an importer's stream cannot be written, so this save ends in an exception
    // rather than a result, and must clean up all the same.
    Add(ProjectItemFactory::CreateClipProjectItem(
        MasterClipFactory::CreateMasterClip({ImporterHost::IMediaStreamRef(MakeImporterStream(kMediaType_Video))},
                                            kelmediatypes::kTimeDisplay_25Timecode)));
    EXPECT_THROW(mProject->Save(mPath, true, progress), exCannotBeSaved);
    ExpectNoTrace(*progress);
    // The old file still names the preview, so closing must not remove it, even though the project
    // itself no longer uses it.
    EXPECT_TRUE(KeepsPreviewWhenClosed());
}

TEST_F(InterruptedSaves, AloneKeepWhatTheOldFileNames)
{
    // Once a save goes through, the file on disk does not name the preview any more, and closing
    // the project removes it.
    ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
    EXPECT_FALSE(KeepsPreviewWhenClosed());
}

} // namespace
} // namespace BE::Test
