/*
 * Exercises a whole sequence: how it is created, copied, saved, loaded, nested, numbered and
 * announced to listeners, and how its presets are stored. Many tests start from clips laid in
 * pairs, some from the richer layout of Furnish. The loading tests write the sequence to a tree or
 * a text, often damage it or mark it as older, read it back by more than one road and finish the
 * load before they look at the result. Edits run through a stage, a document or an executor,
 * mostly so that the undo can be checked as well.
 */
#include "BE/Backend.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Component/IComponentChainEditor.h"
#include "BE/Core/ClassIDs.h"
#include "BE/Marker/MarkerFactory.h"
#include "BE/Sequence/ISequencePreset.h"
#include "BE/Sequence/IVideoTransitionTrackItem.h"
#include "BE/Sequence/SequenceMessages.h"
#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "BE/Sequence/TrackMessages.h"
#include "Core/PostProcessContext.h"
#include "Sequence/Action/NotificationActions.h"
#include "Sequence/Action/SequenceStateActions.h"
#include "Sequence/FrameGrid.h"
#include "Sequence/SceneTest.h"
#include "Sequence/TrackGroup.h"
#include "Sequence/VideoClipTrack.h"
#include "Support/DocumentTexts.h"
#include "Support/Documents.h"
#include "Support/TemporaryFolder.h"
#include "Support/TestNode.h"
#include "Support/VideoEffects.h"

namespace BE::Test {
namespace {

using namespace kelmediatypes;
using kelcore::config::Error;
using testing::ElementsAre;

// Finds the values of a document that have a key, in the order of the file.
void FindValues(const CompositeValue& inRecord, ORX::ImmutableString inKey,
                std::vector<CompositeValue::Child*>& ioFound)
{
    for (const auto& children : {inRecord.GetKeyedValues(), inRecord.GetIndexedValues()})
        for (const CompositeValue::Child& child : children) {
            if (child.key == inKey) ioFound.push_back(const_cast<CompositeValue::Child*>(&child));
            // Nested records are searched, but references to other objects are not followed. A
            // caller that needs what a reference points at has to look up that record itself.
            if (const auto* record = std::get_if<const CompositeValue*>(&child.value))
                FindValues(**record, inKey, ioFound);
        }
}

struct Sequences : SceneTest {
    // Some of everything: "v0: 0>0.5 A 1.5<2>2.5 B 4 C 6; a0: 0 A 2 B 3.5<4>4.5 C 6", with B and C in a group.
    void Furnish()
    {
        Pairs(1, 3, 2);
        LayTransition(sequence, nullptr, Item("v: A"));
        LayTransition(sequence, Item("v: A"), Item("v: B"));
        LayTransition(sequence, Item("a: B"), Item("a: C"));
        SequenceTestUtils::Execute(sequence->CreateGroupItemsAction(Items("B C")));
        SequenceTestUtils::Execute(AddMarker());
        // The ID and the preview format are set to values that a copy, a load or an undo can be
        // checked against: a copy drops the ID but keeps the format.
        sequence->SetID(5);
        sequence->SetPreviewFormatIdentifier(kPreviewFormat);
        stage.Begin(sequence);
    }
    IActionRef AddMarker() const
    {
        return sequence->GetMarkers()->CreateAddMarkerAction(
            MarkerFactory::CreateMarker(u"Here", TickTime(1.0), {}, 1.0, {}, {}));
    }

    static void FinishLoad(const SequenceRef& inSequence, ORX::UInt32 inMode)
    {
        const auto host = ORX::NewInstance<EffectLoadSupport>();
        host->loadMode = inMode;
        // One context serves both steps, and PostLoadWithSupport comes before PostProcess. The
        // load mode of the host decides whether the sequence keeps its unique ID.
        PostProcessContext context(nullptr, host->project);
        inSequence->PostLoadWithSupport(host, context);
        inSequence->PostProcess(context);
        // A sequence with a number must be found in the project under that number; 0 means that it
        // has none and is not looked up.
        EXPECT_TRUE(inSequence->GetID() == 0 || host->project->FindSequence(inSequence->GetID()) == inSequence);
    }
    static std::vector<SequenceRef> Load(const ValueTree& inTree, ORX::UInt32 inMode = kLoadMode_KeepIDs)
    {
        // Reads the tree by two roads, so a test that loops over the result holds for both
        // loaders.
        std::vector<SequenceRef> loaded{SequenceRef(Read(inTree)), SequenceRef(StreamLoader().Read(inTree))};
        for (const SequenceRef& each : loaded) FinishLoad(each, inMode);
        return loaded;
    }
    static CompositeValue& RecordOfSequence(ValueTree& ioTree, const SequenceRef& inSequence)
    {
        // Gives write access to the record, so that a test can damage it or change its version
        // before it is read. A sequence that is not in the tree makes at() throw.
        return const_cast<CompositeValue&>(*ioTree.uniqueObjects.at(inSequence->GetUniqueID()).value);
    }

    static constexpr kelcore::utility::Guid kPreviewFormat{"11111111-2222-3333-4444-555555555555"};
};

TEST_F(Sequences, ANewOneHasTheSettingsOfItsModelAndNothingElse)
{
    const ISequenceRef model =
        SequenceFactory::CreateSequence(u"Model", kFrameRate_VideoPAL, {0, 0, 720, 576}, {16, 15}, FieldType{1},
                                        kFrameRate_Audio96000, MF::kAudioChannelType_51, nullptr, nullptr, false);
    sequence = SequenceRef(SequenceFactory::CreateSequence(u"New", model, nullptr, true));
    EXPECT_EQ(sequence->GetName(), u"New");
    EXPECT_EQ(sequence->GetVideoFrameRate(), kFrameRate_VideoPAL);
    EXPECT_EQ(sequence->GetVideoFrameRect(), (ORX::ParamRect{0, 0, 720, 576}));
    EXPECT_EQ(sequence->GetVideoPixelAspectRatio(), PixelAspectRatio(16, 15));
    EXPECT_EQ(sequence->GetVideoFieldType(), FieldType{1});
    EXPECT_EQ(sequence->GetAudioFrameRate(), kFrameRate_Audio96000);
    EXPECT_EQ(sequence->GetAudioChannelType(), MF::kAudioChannelType_51);
    // The settings come from the model, but the new sequence is an object of its own with its own
    // unique ID.
    EXPECT_NE(sequence->GetUniqueID(), model->GetUniqueID());

    // As a root it executes, and remembers nothing.
    sequence->ExecuteAction(sequence->CreateSetNameAction(u"Newer"));
    EXPECT_EQ(sequence->GetName(), u"Newer");
    EXPECT_FALSE(sequence->CanUndo());
}

TEST_F(Sequences, ACopySharesNothingWithItsSource)
{
    Furnish();
    // Gives the source a selection, so that the empty selection of the copy at the end means
    // something.
    s.SelectLinks("A");
    const Stage::State before = stage.Capture();
    const SequenceRef copy(sequence->CreateCopy());
    // Making the copy must leave the source as it was.
    EXPECT_EQ(Stage::Describe(before, stage.Capture()), "");
    stage.Begin(copy);
    // Beginning anew with the copy makes the stage describe that one instead. The picture, links
    // and groups match, and what remains is that the items are different objects.
    EXPECT_EQ(Stage::Describe(before, stage.Capture()), "\n  the items are other objects");

    const std::vector<ITrackItemRef> items = stage.Capture().items;
    const PersistentGroupRef group = copy->GetGroups().front();
    // A group that still pointed at the source's items would print the same text, so the links,
    // the group and the links inside it are compared by object.
    for (const TrackItemGroupRef& each :
         std::vector<TrackItemGroupRef>{copy->GetLinks().front(), group, group->GetLinks().front()})
        for (const ITrackItemRef& item : each->GetTrackItems()) EXPECT_THAT(items, testing::Contains(item));
    for (const ITrackItemRef& item : items) EXPECT_THAT(before.items, testing::Not(testing::Contains(item)));
    // The transition must name the copy as its sequence, not the one it was copied from.
    EXPECT_EQ(IVideoTransitionTrackItemRef(Item("v: A.tail"))->GetSequence(), copy);
    EXPECT_NE(copy->GetMarkers()->GetMarkerAtTime(TickTime(1.0)),
              sequence->GetMarkers()->GetMarkerAtTime(TickTime(1.0)));
    EXPECT_TRUE(copy->GetMarkers()->GetMarkerAtTime(TickTime(1.0)));

    const TrackGroupRef video(copy->GetTrackGroup(kMediaType_Video));
    EXPECT_NE(copy->GetUniqueID(), sequence->GetUniqueID());
    EXPECT_EQ(video->GetSequenceID(), copy->GetUniqueID());
    EXPECT_EQ(video->GetPreviewFormatIdentifier(), kPreviewFormat);
    // The number is not copied; the new sequence has 0, which stands for none.
    EXPECT_EQ(copy->GetID(), 0u);
    EXPECT_EQ(Text(copy->GetTrackItemSelection()), "-");
}

TEST_F(Sequences, ComeBackFromAFile)
{
    Furnish();
    SequenceTestUtils::Execute(sequence->CreateSetInUseAction(true)); // as in a project
    const auto tree = Write(sequence);
    for (const SequenceRef& loaded : Load(*tree)) {
        EXPECT_TRUE(loaded->IsInUse());
        EXPECT_EQ(loaded->GetUniqueID(), sequence->GetUniqueID());
        EXPECT_EQ(TrackGroupRef(loaded->GetTrackGroup(kMediaType_Audio))->GetPreviewFormatIdentifier(), kPreviewFormat);
        // A fresh painter knows no names, so the clips print as "?" and the times alone are
        // compared.
        EXPECT_EQ(ToText(Painter().Print(ISequenceRef(loaded))),
                  "v0: 0>0.5 ? 1.5<2>2.5 ? 4 ? 6; a0: 0 ? 2 ? 3.5<4>4.5 ? 6");
        // Just the pair of A is counted here. The links of B and C belong to their group, which
        // counts two.
        EXPECT_EQ(loaded->GetLinkCount(), 1u);
        EXPECT_EQ(loaded->GetGroups().at(0)->GetLinkCount(), 2u);

        // The media are offline until the host has answered.
        EXPECT_EQ(Rewrite(Print(*Write(loaded)), "OfflineReason = 1", "OfflineReason = 0"), Print(*tree));
    }
    // Loading with new IDs renames the sequence, and its track groups must follow, since they hold
    // the unique ID of the sequence they belong to.
    for (const SequenceRef& imported : Load(*Write(sequence), kLoadMode_NewAudioIDs)) {
        EXPECT_NE(imported->GetUniqueID(), sequence->GetUniqueID());
        EXPECT_EQ(TrackGroupRef(imported->GetTrackGroup(kMediaType_Video))->GetSequenceID(), imported->GetUniqueID());
    }
}

TEST_F(Sequences, TheLinkOfASelectionIsNotLoaded)
{
    Pairs(1, 1);
    // Puts a second link over the same two items into the selection before the sequence is
    // written.
    s.SelectLinks("A");
    for (const SequenceRef& loaded : Load(*Write(sequence))) {
        const IClipTrackItemRef item(loaded->GetLinks().at(0)->GetFirstTrackItem());
        EXPECT_TRUE(item->IsLinked());
        SequenceTestUtils::Execute(CreateAction(SequenceUnlinkItemsAction{loaded, loaded->GetLinks().at(0)}));
        // Had the selection's link been loaded as well, the item would still count as linked after
        // the sequence's own link was removed.
        EXPECT_FALSE(item->IsLinked());
    }
}

TEST_F(Sequences, ADamagedLinkLeavesTheOthersWhole)
{
    Pairs(1, 5);
    const auto tree = Write(sequence);
    std::vector<CompositeValue::Child*> links, items;
    FindValues(RecordOfSequence(*tree, sequence), Key("Link"), links);
    // Reads the reference at the time of the call, so it gives the changed value once a link has
    // been overwritten.
    const auto numberOf = [&](std::size_t inLink) { return std::get<ObjectRefValue>(links.at(inLink)->value); };
    FindValues(RecordOf(*tree, numberOf(1).objectID), Key("TrackItem"), items);
    // The first link now points at something that is no link, and the second contains something
    // that is no item.
    links[0]->value = items.at(0)->value = ObjectRefValue{1}; // the markers
    // The third link becomes a second reference to the fourth. Of the five, just those of D and E
    // are left, at 3 and 4 seconds.
    links[2]->value = numberOf(3);

    for (const SequenceRef& loaded : Load(*tree)) {
        stage.Begin(sequence = loaded);
        EXPECT_THAT(stage.Capture().links, ElementsAre("va0: 3 ? 4", "va0: 4 ? 5"));
        // Without their pictures the remaining links must go as well, which shows that they are
        // still tied to their items.
        Run([&] { TakeOff("v: ?").Gives("v0: -").Links({}); });
    }
}

TEST_F(Sequences, WhatADamagedFileLeavesCanBeCopiedAndEdited)
{
    Pairs(2, 3);
    GroupItems("B C");
    GroupItems("E F");
    const std::string text = ToXML(sequence);
    const auto lose = [&](const std::string& inBefore, const std::string& inEntry) {
        // In the replacement "$01" is the first captured part and the last 1 is the new number;
        // written as "$11" it would ask for an eleventh part. The first entry of the list then
        // refers to object 1, which is of the wrong kind.
        return Rewrite(text, "(" + inBefore + R"(\s*<)" + inEntry + R"( Index="0" ObjectRef=")\d+)", "$011");
    };
    // Undamaged there are two free links, A and D, and two groups. Losing the group of B and C
    // takes its inner links along, so the two free ones remain. Losing the first video and audio
    // tracks takes A and that group, which leaves one of each. Losing the first clips takes A and
    // D, and so both free links. A wrong track index costs nothing.
    const struct {
        const char* what;
        std::string text;
        std::size_t links, groups;
    } kCases[] = {
        {"a group", lose("<Groups[^>]*>", "Group"), 2, 1},
        {"the first tracks", lose("<Tracks[^>]*>", "Track"), 1, 1},
        {"the first clip of each track", lose("</Index>\\s*<TrackItems[^>]*>", "TrackItem"), 0, 2},
        {"the indexes of the tracks", Rewrite(text, "<Index>1</Index>", "<Index>7</Index>"), 2, 2},
    };
    for (const auto& each : kCases)
        for (const Road road : kBothRoads) {
            SCOPED_TRACE(each.what);
            // The fixture's sequence is replaced, so that TakeOff works on the loaded one.
            sequence = SequenceRef(FromXML(each.text, road));
            FinishLoad(sequence, kLoadMode_KeepIDs);
            EXPECT_EQ(sequence->GetLinkCount(), each.links);
            EXPECT_EQ(sequence->GetGroupCount(), each.groups);
            // Copying walks through the links and groups, so a leftover reference to something
            // lost would show here.
            EXPECT_NO_THROW(sequence->CreateCopy());
            stage.Begin(sequence);
            // Taking off everything must also empty the links and groups that survived the damage.
            Run([&] { TakeOff("?").Succeeds().Links({}).Groups({}); });
        }
}

TEST_F(Sequences, OldFormsLackWhatCameLater)
{
    Furnish();
    sequence->SetDVDLayoutTree(IDVDLayoutTreeRef(ORX::CreateClassInstanceRef(kDVDLayoutTreeClassID)));
    const kelcore::utility::Guid oldID{"aaaaaaaa-2222-3333-4444-555555555555"};
    // The record is written in the present form and then marked as older, so the reader has to
    // ignore what that version did not have. Version 8, for example, gives the old unique ID and
    // no disc layout; version 10 gives the layout and the new ID, but no preview format.
    for (ORX::UInt32 version = 6; version <= 11; ++version) {
        SCOPED_TRACE(version);
        const auto tree = Write(sequence);
        RecordOfSequence(*tree, sequence).version = version;
        // Earlier versions kept the unique ID under this key. From version 10 on it must be
        // ignored.
        RecordOfSequence(*tree, sequence)
            .AddValue(Key("GUID"), std::string_view("aaaaaaaa-2222-3333-4444-555555555555"));
        if (version < 7) {
            EXPECT_THROW(Read(*tree), exIncomingObjectVersionTooOld);
            continue;
        }
        const SequenceRef old(Read(*tree));
        EXPECT_TRUE(old->GetDVDMarkers());
        EXPECT_EQ(bool(old->GetDVDLayoutTree()), version >= 9);
        EXPECT_EQ(old->GetUniqueID(), version < 10 ? oldID : sequence->GetUniqueID());
        // Writes the sequence again and looks for the first digits of the preview format, which a
        // reader that skipped it cannot have passed on.
        EXPECT_EQ(Print(*Write(old)).find("PreviewFormatIdentifier = 1111") != std::string::npos, version >= 11);
    }
}

TEST_F(Sequences, TellWhatChangedOncePerEdit)
{
    Pairs(1, 7);
    const TestDocumentRef document = ORX::NewInstance<TestDocument>();
    document->Add(sequence);
    // A multiset, because the order of the messages does not matter but their number does: the
    // same message sent twice would be a failure.
    std::multiset<std::string> heard;
    const auto range = [&](const ChangedRange& inRange) {
        const Painter& painter = stage.GetPainter();
        // An empty range prints as "-", and one that runs to the end of time has nothing after the
        // dots. The sound comes first, then the picture.
        return inRange == ChangedRange() ? " -"
                                         : ' ' + painter.Print(inRange.start) + ".." +
                                               (inRange.end == kTime_Max ? "" : painter.Print(inRange.end));
    };
    document->onChildMessage = [&](const ORX::Message& message) {
        if (const auto* changed = ORX::MessageAs<SequenceChangedMessage>(message))
            heard.insert("changed" + range(changed->audio) + range(changed->video));
        if (const auto* info = ORX::MessageAs<SequenceInfoChangedMessage>(message))
            heard.insert("info" + range(info->audio) + range(info->video));
        if (ORX::MessageAs<SequenceStructureChangedMessage>(message)) heard.insert("structure");
        if (ORX::MessageAs<SequenceNameChangedMessage>(message)) heard.insert("name");
    };
    const auto video = [&](double inStart, double inEnd) {
        return CreateAction(SequenceChangedAction(sequence, TickTime(inStart), TickTime(inEnd), true, false));
    };
    const IClipTrackRef track = SequenceTestUtils::CreateClipTrack(kMediaType_Video, kFrameRate_Video30);
    // Ranges of one edit are joined: 0 to 1 and 5 to 6 become 0 to 6. Linking B and D reports 1 to
    // 4, from the start of B to the end of D. Trimming B to 1.5 reports its whole old span, 1 to
    // 2. Two new names in one edit are told once.
    const std::pair<IActionRef, std::multiset<std::string>> kCases[] = {
        {ComposeActions({video(0, 1), video(5, 6)}), {"changed - 0..6"}},
        {sequence->CreateLinkItemsAction(Items("a: B D")), {"info 1..4 -"}},
        {Item("B")->CreateSetEndAction(TickTime(1.5)), {"changed - 1..2", "info - 1..2"}},
        {Item("G")->CreateSetStartAction(TickTime(6.5)), {"changed - 6..7", "info - 6..7"}},
        {AddMarker(), {"changed 0.. 0.."}},
        {CreateAction(SequenceAppendClipTrackAction(sequence, track)), {"changed - 0..", "structure"}},
        {ComposeActions({sequence->CreateSetNameAction(u"One"), sequence->CreateSetNameAction(u"Two")}), {"name"}},
    };
    for (const auto& [action, expected] : kCases) {
        document->ExecuteAction(action);
        // Takes the messages and empties the set, so that those of the undo are counted
        // separately.
        EXPECT_EQ(std::exchange(heard, {}), expected);
        // The undo must tell the same as the edit. It also restores the state for which the next
        // action was made, as the actions were created before any of them ran.
        document->Undo();
        EXPECT_EQ(std::exchange(heard, {}), expected);
    }
    document->ClearUndoStack();
}

TEST_F(Sequences, TheSearchForOneEndsInARing)
{
    const SequenceRef a = MakeEmptyTimeline(1), b = MakeEmptyTimeline(1), c = MakeEmptyTimeline(1),
                      apart = MakeEmptyTimeline(1);
    const auto nest = [&](const SequenceRef& inInner, const SequenceRef& inOuter, double inStart) {
        const IMasterClipRef clip = MasterClipFactory::CreateMasterClip(ISequenceRef(inInner), nullptr);
        const auto items =
            TrackItemSelectionFactory::CreateSelection(clip, kFrameRate_Video30, nullptr, {}, true, false, false);
        LayClips(inOuter, items, inStart, 0);
    };
    const auto contains = [](const SequenceRef& inOuter, const SequenceRef& inInner) {
        // Holds the sequences already searched. It has to be empty at the start of a search.
        ISequence::Visited visited;
        return inOuter->ContainsSequence(inInner, visited);
    };
    LayClips(c, stage.Make(NewClips(1)), 0, 0);
    nest(c, b, 0);
    nest(b, a, 0);
    // A sequence counts as containing itself, and a clip two levels down is found as well.
    EXPECT_TRUE(contains(a, a) && contains(a, c));
    EXPECT_FALSE(contains(c, a));

    EXPECT_ANY_THROW(nest(a, b, 5)); // no edit closes one
    const IMasterClipRef clip = MasterClipFactory::CreateMasterClip(ISequenceRef(a), nullptr);
    const TrackItemRef ring(TrackItemFactory::CreateClipTrackItem(clip->CreateVideoChildClip(0), {}, nullptr, 0));
    // Moves the clip past the one already at the start of that track.
    ring->Shift(TickTime(5.0));
    const ClipTrackRef track = b->GetTrackOf(TrackItemInfo(ITrackItemRef(ring)));
    // Adds the clip to the track directly, since an edit would refuse it. Now a contains b and b
    // contains a.
    track->AddItem(ITrackItemRef(ring));
    EXPECT_TRUE(contains(b, a));
    // The search for one that is not there has to go through everything, so it would run in
    // circles if it did not remember where it has been.
    EXPECT_FALSE(contains(a, apart));
    // Opens the ring again before the sequences are let go.
    track->RemoveItem(ITrackItemRef(ring));
}

TEST_F(Sequences, BeingInUseReachesEveryClip)
{
    Run([&] {
        Pairs(1, 2);
        const IMasterClipRef masterClip = ClipTrackItemRef(Item("B"))->GetChildClip()->GetMasterClip();
        Do(sequence->CreateSetInUseAction(true)).Gives("");
        // The picture and the sound of B count as two. The clips of A belong to another master
        // clip and do not add to it.
        EXPECT_EQ(masterClip->CountChildClipsInUse(kMediaType_Any), 2u);
        s.Undo();
        // The undo must clear both the mark on the sequence and the marks on its clips.
        EXPECT_FALSE(sequence->IsInUse() || masterClip->HasChildClipsInUse(kMediaType_Any));
    });
}

TEST_F(Sequences, ANewIDBindsEffectsAndTransitions)
{
    Furnish();
    const auto filter = ORX::NewInstance<TestFilter>("KT.Blur", std::vector<ParamDefinition>());
    const IComponentChainEditorRef chain(IComponentOwnerRef(Item("v: C"))->GetComponentChain());
    // The filter sits in the component chain of a clip and the transition lies on the track, so
    // the new ID has to reach both places.
    SequenceTestUtils::Execute(chain->CreateAppendAction(ComponentFactory::CreateVideoFilterComponent(filter)));
    Do(sequence->CreateSetSequenceIDAction(9)).Succeeds();
    EXPECT_EQ(sequence->GetID(), 9u);
    // Setting the ID tells effects which sequence they are in; the filter had been added without
    // going through such a change.
    EXPECT_EQ(filter->GetSequence(), sequence);
    EXPECT_EQ(IVideoTransitionTrackItemRef(Item("v: A.head"))->GetSequence(), sequence);
    s.Undo();
    EXPECT_EQ(sequence->GetID(), 5u);
}

TEST_F(Sequences, UndoBringsBackTheDiscLayoutBefore)
{
    Pairs(1, 1);
    const auto create = [] { return IDVDLayoutTreeRef(ORX::CreateClassInstanceRef(kDVDLayoutTreeClassID)); };
    const IDVDLayoutTreeRef first = create();
    Do(SequenceAddDVDLayoutTreeAction{sequence, first}).Succeeds();
    // The second tree replaces the first, so its undo must put the first back rather than leave
    // none.
    Do(SequenceAddDVDLayoutTreeAction{sequence, create()}).Succeeds().Undo();
    EXPECT_EQ(sequence->GetDVDLayoutTree(), first);
}

TEST_F(Sequences, HaveOneTrackGroupOfEachMediaType)
{
    const auto create = [] { return CreateVideoTrackGroup(kFrameRate_Video30, {}, {}, {}); };
    const ITrackGroupRef first = create();
    const IExecutorRef executor = stage.GetExecutor();
    sequence = Sequence::Create(u"Bare", false);
    // The sequence is in use before it has any track group, so a group added later has to take
    // this over.
    sequence->SetInUse(true);
    // The video frame rate comes from the video track group, and without one there is nothing to
    // ask.
    EXPECT_THROW(sequence->GetVideoFrameRate(), ORX::NullInterfaceException);
    executor->ExecuteAction(CreateAction(SequenceAddTrackGroupAction(sequence, first)));
    EXPECT_TRUE(TrackGroupRef(first)->IsInUse());
    // A second group of the same media type is refused and the first stays. The refused action is
    // not recorded either, so the undo below takes back the first one.
    EXPECT_THROW(executor->ExecuteAction(CreateAction(SequenceAddTrackGroupAction(sequence, create()))), Error);
    EXPECT_EQ(sequence->GetTrackGroup(kMediaType_Video), first);
    executor->Undo();
    // After the undo no video group is left, and removing one that is not there throws.
    EXPECT_THROW(sequence->RemoveTrackGroup(kMediaType_Video), exUnrecognizedMediaType);
}

TEST_F(Sequences, BringTimesOntoTheirFrames)
{
    sequence = MakeEmptyTimeline(0);
    const Painter painter;
    // At 30 frames per second a frame has 1600 samples of 48000 a second, so 800s is exactly half
    // a frame. Aligning goes towards zero and outward goes away from it, on both sides: one tick
    // below 0 becomes 0 or -1f. Rounding takes the nearest frame, and a half goes away from zero,
    // so -3f-800s becomes -4f.
    const struct {
        const char *time, *aligned, *outward, *rounded;
    } kCases[] = {{"3f", "3f", "3f", "3f"},
                  {"3f+1t", "3f", "4f", "3f"},
                  {"3f+800s", "3f", "4f", "4f"},
                  {"-3f-800s", "-3f", "-4f", "-4f"},
                  {"-1t", "0", "-1f", "0"}};
    for (const auto& each : kCases) {
        SCOPED_TRACE(each.time);
        const TickTime time = painter.ReadTime(each.time);
        EXPECT_EQ(AlignTimeToMediaFrame(sequence, time, kMediaType_Video), painter.ReadTime(each.aligned));
        EXPECT_EQ(AlignTimeToMediaFrameOutward(sequence, time, kMediaType_Video), painter.ReadTime(each.outward));
        EXPECT_EQ(RoundTimeToMediaFrame(sequence, time, kMediaType_Video), painter.ReadTime(each.rounded));
        // With no particular media type there is no frame to round to, and the time comes back
        // unchanged.
        EXPECT_EQ(RoundTimeToMediaFrame(sequence, time, kMediaType_Any), time);
    }
    // For sound the grid is the sample, so a single tick goes out to 1s and not to a whole frame.
    EXPECT_EQ(AlignTimeToMediaFrameOutward(sequence, painter.ReadTime("1t"), kMediaType_Audio), painter.ReadTime("1s"));
    // The special times must not be rounded like others: an invalid time stays invalid, and one
    // beyond the largest comes back as the largest.
    EXPECT_EQ(RoundTimeToNearestFrame(kTime_Invalid, kFrameRate_Video30), kTime_Invalid);
    EXPECT_EQ(RoundTimeToNearestFrame(kTime_Max + TickTime(1.0), kFrameRate_Video30), kTime_Max);
}

struct SequencePresets : MediaHost, testing::Test {
    SequencePresets()
    {
        // The numbers of tracks and formats all differ, so two fields that were swapped in the
        // file would show.
        preset->SetValues(u"", u"", kSequenceClassID, {0, 0, 720, 576}, kFrameRate_VideoPAL, {16, 15}, FieldType{1},
                          false, true, kFrameRate_Audio48000, MF::kAudioChannelType_51, 101, 200, u"preview.xml", 7, 11,
                          12, 13, 14, 15, 16, 17, {0, 0, 360, 288});
        // The name is given in two languages but the description in one, to test both the choice
        // between texts and the use of the one there is.
        preset->SetName(u"tlh_QO", u"wa'");
        preset->SetName(u"en_US", u"Wide");
        preset->SetDescription(u"aa_DJ", u"inik");
    }

    // Saves it, changes a text of the file, and loads it.
    ISequencePresetRef Reload(std::string_view inOld = "", std::string_view inNew = "")
    {
        const kelcore::UTF16String path = folder / u"wide.xml";
        EXPECT_TRUE(ORX::ResultSucceeded(preset->SaveToFile(path)));
        std::string text = ReadWholeFile(path);
        // Replaces every occurrence and goes on behind the new text, so nothing that was just
        // inserted is replaced again. An empty search text would match everywhere without end, so
        // it is left alone and the file is written back unchanged.
        for (std::size_t at = 0; !inOld.empty() && (at = text.find(inOld, at)) != text.npos; at += inNew.size())
            text.replace(at, inOld.size(), inNew);
        WriteWholeFile(path, text);
        // Stays null when the file cannot be loaded, and that is how a caller sees the failure.
        ISequencePresetRef loaded;
        GetBackend()->LoadSequencePreset(path, loaded);
        return loaded;
    }

    const ISequencePresetRef preset{ORX::CreateClassInstanceRef(kSequencePresetClassID)};
    const TemporaryFolder folder;
};

TEST_F(SequencePresets, ComeBackFromTheirFile)
{
    const ISequencePresetRef loaded = Reload();
    // Compares the whole written form, so a field that has no check of its own below is covered
    // too.
    EXPECT_EQ(Print(*Write(loaded)), Print(*Write(preset)));
    EXPECT_EQ(loaded->GetName(), u"Wide");
    // The only description is in another language than the name that was chosen, and it is used
    // rather than an empty text.
    EXPECT_EQ(loaded->GetDescription(), u"inik");
    EXPECT_THAT(
        (std::vector{loaded->GetVideoTimeDisplay(), loaded->GetAudioTimeDisplay(), loaded->GetPreviewPresetVideoCodec(),
                     loaded->GetInitialNumberOfVideoTracks(), loaded->GetInitialNumberOfMonoTracks(),
                     loaded->GetInitialNumberOfStereoTracks(), loaded->GetInitialNumberOfFiveOneTracks(),
                     loaded->GetInitialNumberOfMonoSubmixTracks(), loaded->GetInitialNumberOfStereoSubmixTracks(),
                     loaded->GetInitialNumberOfFiveOneSubmixTracks()}),
        ElementsAre(101, 200, 7, 11, 12, 13, 14, 15, 16, 17));
    EXPECT_TRUE(loaded->GetVideoUseMaxRenderQuality());
}

TEST_F(SequencePresets, OldAndDamagedFiles)
{
    // The preset was saved with this set, so an old file must give false even if the value is in
    // it.
    EXPECT_FALSE(Reload("Version=\"2\"", "Version=\"1\"")->GetVideoUseMaxRenderQuality());
    // Without a preview size of its own, the preset takes the full frame size, 720 by 576, instead
    // of the saved 360 by 288.
    EXPECT_EQ(Reload("PreviewVideoFrameSize", "Unknown")->GetPreviewVideoFrameSize(), preset->GetVideoFrameSize());
    // The file name is stored per platform and the entry for Windows is the one read here, so
    // losing it gives an empty name, while losing the one for Mac changes nothing.
    EXPECT_EQ(Reload(".Win", ".Unknown")->GetPreviewPresetFileName(), u"");
    EXPECT_EQ(Reload(".Mac", ".Unknown")->GetPreviewPresetFileName(), u"preview.xml");
    // Gives the name twice in the same language, and a file like that is refused.
    EXPECT_FALSE(Reload("tlh_QO", "en_US"));
}

} // namespace
} // namespace BE::Test
