/*
 * Runs edits of a disc's menus through a document and checks what Execute, Undo and Redo leave
 * behind. A table holds one row for each kind of edit, with a function that builds it and a piece
 * of text that proves it, and several tests walk that table. The fixture puts a disc into a
 * sequence, clears the undo stack and then counts the change messages that concern its own menu.
 * Results are compared as XML, so a difference in any stored value shows.
 */
#include "BE/DVD/DVDMessages.h"
#include "BE/Sequence/ITrackGroup.h"
#include "DiscTest.h"
#include "Sequence/Action/SequenceStateActions.h"
#include "Support/TestNode.h"
#include "Support/TestSequence.h"

namespace BE::Test {
namespace {

// Three different numbers, so that arguments in the wrong order find nothing.
constexpr DVDMenuType kType = kDVDMenuType_Sub;
// kMenu counts only the menus of kType: mMenu is number 2 among them but number 3 in the whole
// tree. Items 0 to 2 are images, which puts the text at 3 and the button at 4.
constexpr UInt32 kMenu = 2, kText = 3, kButton = 4, kImage = 0;

struct Target {
    ISequenceRef sequence;
    UInt32 menu, item;
    IInternalDataRef oldState;
};
// Decides which messages and misses a test expects. kBackground edits ignore the item and send no
// message about the menu, kTextOnly edits leave an image alone, and kTellsFirst edits announce the
// menu even if the item turns out to be missing.
enum Reach { kBackground, kTextOnly, kAnyItem, kTellsFirst };

struct Row {
    const char* name;
    Reach reach;
    std::function<std::unique_ptr<DVDEdit>(const Target&)> create;
    const char* change; // something that the document holds only after the edit
};

template <class Edit, class... Arguments>
std::unique_ptr<DVDEdit> Make(const Arguments&... inArguments)
{
    return std::make_unique<Edit>(inArguments...);
}

// The XML holds ticks, 254016 to the second, so 7 seconds read 1778112 and 8 seconds 2032128 in
// the table. Its colour 0x007700 reads 0,119,0 in the same way.
const TickTime k7(7.0), k8(8.0);
using T = const Target&;
// clang-format off
const Row kRows[] = {
    {"video clip", kBackground, [](T t) { return Make<ChangeDVDBackgroundAction>(DiscTest::MakeClip({u"/new"}), t.sequence, t.menu, kType, kMediaType_Video); }, "/new<"},
    {"audio clip", kBackground, [](T t) { return Make<ChangeDVDBackgroundAction>(DiscTest::MakeClip({u"/new"}), t.sequence, t.menu, kType, kMediaType_Audio); }, "/new<"},
    {"video timing", kBackground, [](T t) { return Make<ChangeDVDBackgroundDurationAction>(k7, k8, t.sequence, t.menu, kType, kMediaType_Video); }, "VideoClipInPoint>1778112"},
    {"audio timing", kBackground, [](T t) { return Make<ChangeDVDBackgroundDurationAction>(k7, k8, t.sequence, t.menu, kType, kMediaType_Audio); }, "AudioClipDuration>2032128"},
    {"dissolve", kBackground, [](T t) { return Make<SetCrossDissolveInDVDBackgroundAction>(t.sequence, t.menu, kType, true, false, kMediaType_Audio); }, "AudioTransition>false"},
    {"still frame", kBackground, [](T t) { return Make<UseStillFrameAsDVDBackgroundAction>(false, t.sequence, t.menu, kType); }, "StillFrame>false"},
    {"motion", kBackground, [](T t) { return Make<ChangeDVDMotionButtonDurationAction>(k7, t.sequence, t.menu, kType); }, "ButtonpDuration>1778112"},
    {"colour", kTextOnly, [](T t) { return Make<ChangeDVDMenuItemTextColorAction>(t.sequence, ORX::ParamColor{0x007700}, kType, t.menu, t.item); }, "TextColor3>0,119,0"},
    {"font", kTextOnly, [](T t) { return Make<ChangeDVDMenuItemTextFontAction>(t.sequence, u"Sans", u"Thin", FontStyle(4), kType, t.menu, t.item); }, "FontStyleName1>Thin"},
    {"justification", kTextOnly, [](T t) { return Make<ChangeDVDMenuItemTextJustificationAction>(t.sequence, TextJustification(9), kType, t.menu, t.item); }, "Justification>9"},
    {"size", kTextOnly, [](T t) { return Make<ChangeDVDMenuItemTextSizeAction>(t.sequence, 40.0, kType, t.menu, t.item); }, "TextSize3>40"},
    {"underline", kTextOnly, [](T t) { return Make<ChangeDVDMenuItemTextUnderlineAction>(t.sequence, true, kType, t.menu, t.item); }, "Underline1>true"},
    {"text", kTellsFirst, [](T t) { return Make<DVDLayoutTextEditAction>(t.sequence, t.menu, kType, t.item, u"Title", u"Me"); }, "CurrentText>Me"},
    {"move", kTellsFirst, [](T t) { return Make<DVDMenuItemMoveAction>(t.sequence, t.menu, kType, t.item, 5, -3); }, "ItemBounds>5,-3,5,-3"},
    {"distort", kAnyItem, [](T t) { return Make<DistortDVDMenuItemAction>(t.sequence, DistortParams{{6}, {}}, t.oldState, kType, t.menu, t.item); }, "ItemBounds>0,0,6,0"},
};
// clang-format on

// A trimmed and synched background, and texts of mixed formats.
struct DiscEdits : DiscTest {
    DiscEdits()
    {
        for (const DVDMenuType type : {kDVDMenuType_Main, kType, kType}) AddMenu(mTree, {.type = type});
        mMenu = AddMenu(mTree, {.type = kType,
                                .video = {MakeClip(), TickTime(1.0), TickTime(2.0), true},
                                .audio = {MakeClip(), TickTime(3.0), TickTime(4.0), true},
                                .isSynched = true,
                                .usesStillFrame = true});
        while (mMenu->GetItemCount() < kText) AddItem(mMenu, DVDFactory::CreateDVDImageItem());
        MixFormats(DataOf(AddItem(mMenu, DVDFactory::CreateDVDTextItem())));
        MixFormats(DataOf(AddItem(mMenu, DVDFactory::CreateDVDButton())));
        DataOf(mMenu->GetItem(kButton)).SetLink({kLinkType_Default, kLinkSubType_None, {}});

        mDocument->Add(INodePrivateRef(mSequence));
        mDocument->ExecuteAction(CreateAction(SequenceAddDVDLayoutTreeAction{SequenceRef(mSequence), mTree}));
        // Putting the disc in was an action too. If it stayed on the stack, CanUndo would still be
        // true after a test has undone its own edit.
        mDocument->ClearUndoStack();
        mDocument->Add(INodePrivateRef(mSequence->GetTrackGroup(kMediaType_Video)));
        mDocument->onChildMessage = [this](const ORX::Message& inMessage) {
            if (const auto* change = ORX::MessageAs<DVDLayoutTreeChangedMessage>(inMessage))
                mMessageCount += change->menus.contains(mMenu);
        };
    }
    // This body runs before the members are destroyed, so the actions go while the sequence and
    // the menu still exist.
    ~DiscEdits() override { mDocument->ClearUndoStack(); }

    void Execute(const DVDEdit& inEdit) { mDocument->ExecuteAction(ORX::NewInstance<HostAction>(inEdit)); }
    void Execute(const Row& inRow, UInt32 inMenu, UInt32 inItem)
    {
        const IDVDMenuItemRef item = mMenu->GetItem(inItem);
        mMessageCount = 0;
        // The edit lives only until the end of this statement, while the tests undo and redo it
        // later, so the HostAction cannot lean on it.
        Execute(*inRow.create({mSequence, inMenu, inItem, item ? item->GetInternalData()->Clone() : nullptr}));
    }

    const TestDocumentRef mDocument = ORX::NewInstance<TestDocument>();
    ISequenceRef mSequence = MakeSequence();
    IDVDMenuRef mMenu;
    int mMessageCount = 0;
};

TEST_F(DiscEdits, AreUndoneExactly)
{
    const std::string before = ToXML(mMenu);
    for (const Row& row : kRows)
        for (const auto& [item, selected] : {std::pair{kText, mMenu->GetItem(kImage)}, {kButton, nullptr}}) {
            SCOPED_TRACE(row.name);
            DataOf(mMenu).selected = selected;
            Execute(row, kMenu, item);
            const std::string after = ToXML(mMenu);
            EXPECT_NE(after.find(row.change), std::string::npos);
            mDocument->Undo();
            // The text to compare with is taken once for all rounds, so a leftover would spoil the
            // later ones; hence the ASSERT.
            ASSERT_EQ(ToXML(mMenu), before);
            mDocument->Redo();
            EXPECT_EQ(ToXML(mMenu), after);
            mDocument->Undo();
            // One message each for the edit, Undo, Redo and the second Undo makes 4.
            EXPECT_EQ(mMessageCount, row.reach == kBackground ? 0 : 4);
            // A move leaves its item selected even after Undo, while the other edits keep the
            // earlier selection. The std::string is needed because == on two char pointers
            // compares addresses.
            EXPECT_EQ(DataOf(mMenu).selected, row.name == std::string("move") ? mMenu->GetItem(item) : selected);
        }
}

TEST_F(DiscEdits, ChangeWhatTheHostHasChosenForANewBackground)
{
    mMenu->SetMotionButtonDuration(k8);
    for (const auto setClip : {&IDVDMenu::SetBackgroundVideoClip, &IDVDMenu::SetBackgroundAudioClip}) {
        ((*mMenu).*setClip)(MakeClip());
        EXPECT_NE(mMenu->GetMotionButtonDuration(), k8);
        mMenu->SetMotionButtonDuration(k8);
        EXPECT_EQ(mMenu->GetMotionButtonDuration(), k8);
    }
}

TEST_F(DiscEdits, DoNothingWithoutTheirTarget)
{
    const std::string before = ToXML(mTree);
    for (const Row& row : kRows) {
        SCOPED_TRACE(row.name);
        const auto expectNothing = [&](UInt32 inMenu, UInt32 inItem, int inMessageCount) {
            Execute(row, inMenu, inItem);
            EXPECT_EQ(ToXML(mTree), before);
            mDocument->Undo();
            EXPECT_EQ(ToXML(mTree), before);
            EXPECT_EQ(mMessageCount, inMessageCount);
        };
        // Menu 3 of kType does not exist, but menu 3 of the whole tree is mMenu, so an edit that
        // forgot the type would be caught.
        expectNothing(kMenu + 1, kText, 0);
        // Edits that tell first report once on Execute and once on Undo, though nothing changes:
        // 2.
        if (row.reach != kBackground) expectNothing(kMenu, 99, row.reach == kTellsFirst ? 2 : 0);
        if (row.reach == kTextOnly) expectNothing(kMenu, kImage, 0);
    }
    Execute(ChangeDVDMenuItemTextUnderlineAction());
    Execute(DVDMenuItemMoveAction());

    for (const Row& row : kRows) Execute(row, kMenu, kText);
    const std::string after = ToXML(mTree);
    // The exchange empties the fixture's own reference as well. The tree lives on in mTree, and
    // undoing the rows without their sequence must leave it as it is.
    mDocument->Remove(INodePrivateRef(std::exchange(mSequence, {})));
    ORX::Messaging::DeliverPosted();
    mDocument->Undo(std::size(kRows));
    EXPECT_EQ(ToXML(mTree), after);
}

TEST_F(DiscEdits, UnderlineWhatIsThereWhenTheyAreCommitted)
{
    FakeItem& text = DataOf(mMenu->GetItem(kText));
    // Made while only the third and fourth letter are underlined. If it noted the old state now,
    // Undo would bring back that mix instead of the full underline set next.
    const ChangeDVDMenuItemTextUnderlineAction edit(mSequence, false, kType, kMenu, kText);
    text.SetUnderline(0, 5, true);
    text.formatCalls = 0;
    Execute(edit);
    mDocument->Undo();
    EXPECT_TRUE(text.GetUnderline());
    EXPECT_EQ(text.formatCalls, 2); // a uniform text needs no more
}

TEST_F(DiscEdits, AreTakenBackWholeWhenTheHostFails)
{
    int failures = 0;
    // Lets Undo fail at the first host call, then at the second and so on, until it gets through
    // and the stack is empty. After each failure the menu must look as the edit left it, and the
    // edit must still be there to undo.
    const auto failThenUndo = [&](const char* inWhat, int& outCallsUntilFailure) {
        const std::string after = ToXML(mMenu);
        for (int calls = 0; mDocument->CanUndo(); ++calls) {
            outCallsUntilFailure = calls;
            try {
                mDocument->Undo();
            } catch (const std::runtime_error&) {
                ++failures;
                EXPECT_EQ(ToXML(mMenu), after) << inWhat << " after " << calls;
            }
        }
        outCallsUntilFailure = -1;
    };
    const std::string before = ToXML(mMenu);
    DataOf(mMenu->GetItem(kText)).formatsUntilFailure = 0;
    // Takes the last row, so the distort edit has to stay at the end of the table.
    EXPECT_THROW(Execute(kRows[std::size(kRows) - 1], kMenu, kText), std::runtime_error); // half distorted
    EXPECT_EQ(ToXML(mMenu), before);
    for (const Row& row : kRows) {
        Execute(row, kMenu, kText);
        failThenUndo(row.name, row.reach == kBackground ? DataOf(mMenu).timingsUntilFailure
                                                        : DataOf(mMenu->GetItem(kText)).formatsUntilFailure);
        EXPECT_EQ(ToXML(mMenu), before) << row.name;
    }
    // Without this the test would also pass if the host never failed.
    EXPECT_GT(failures, 10);
}

TEST_F(DiscEdits, PutTheSelectionBackWhenTheHostFails)
{
    // The old state is null, so the edit itself works but its Undo throws. Nothing was selected
    // before, and nothing may be selected afterwards.
    Execute(DistortDVDMenuItemAction(mSequence, {}, {}, kType, kMenu, kText));
    EXPECT_THROW(mDocument->Undo(), ORX::NullInterfaceException);
    EXPECT_FALSE(DataOf(mMenu).selected);
}

TEST_F(DiscEdits, GiveBackTheDiscThatAnotherReplaced)
{
    // An empty disc takes the place of mTree. The message names mMenu when its disc goes and again
    // when it returns, hence 1 and then 2.
    mDocument->ExecuteAction(
        CreateAction(SequenceAddDVDLayoutTreeAction{SequenceRef(mSequence), DVDFactory::CreateDVDLayoutTree()}));
    EXPECT_EQ(mMessageCount, 1);
    mDocument->Undo();
    EXPECT_EQ(mMessageCount, 2);
    EXPECT_EQ(mSequence->GetDVDLayoutTree(), mTree);
}

} // namespace
} // namespace BE::Test
