/*
 * Checks how project items behave in a tree of bins: paths, copies, sorting, adding, moving,
 * renaming and undo. A test builds its tree with the fixture's helpers, runs actions through an
 * executor, and compares the tree as a line of names in which a bin's contents stand in
 * parentheses. The steps of a test share one project and its undo history, so later expectations
 * rest on earlier edits. The last test mixes such edits at random and then takes them back one by
 * one.
 */
#include <random>

#include "BE/Clip/IClipLoggingInfo.h"
#include "BE/Core/IBinTreeItem.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Core/INode.h"
#include "BE/Project/IClipProjectItem.h"
#include "BE/Project/IOrphanItem.h"
#include "BE/Project/ProjectMessages.h"
#include "Core/INodePrivate.h"
#include "Project/ProjectFixture.h"
#include "Support/DocumentTexts.h"
#include "Support/TestNode.h"

namespace BE {
namespace {

using ProjectItems = ProjectFixture;

TEST_F(ProjectItems, HavePathsAndAreCopiedWithAllThatTheyHold)
{
    const IProjectItemRef bin = Add(NewBin(u"bin")), inner = Add(NewBin(u"inner"), bin);
    const IProjectItemRef file = Add(NewFile(u"C:\\notes\\a/b.txt"), inner), clip = Add(NewClip(), bin);
    // The item is named by what follows the last backslash, so "a/b.txt" keeps its slash and is
    // still one level of the path.
    EXPECT_EQ(file->GetPath(), u"\\Film\\bin\\inner\\a/b.txt");

    const IProjectItemRef copy = bin->Clone();
    EXPECT_EQ(NamesOf(copy), NamesOf(bin));
    // The copy has no parent yet, and it holds copies: the original file is not found in it.
    EXPECT_FALSE(copy->GetParent() || copy->Contains(file));
    // The clip went into the bin after inner, hence index 1. Its copy has a master clip of its
    // own.
    EXPECT_NE(IClipProjectItemRef(ItemsOf(copy)[1])->GetMasterClip(), IClipProjectItemRef(clip)->GetMasterClip());
}

TEST_F(ProjectItems, AreSortedWithTheContentsOfExpandedBins)
{
    struct ByName : IProjectItemSelection::Comparator {
        bool operator()(const IProjectItemRef& a, const IProjectItemRef& b) const
        {
            return a->GetName() < b->GetName();
        }
    };
    struct AllButD : IProjectItemSelection::ExpandPredicate {
        bool operator()(const IProjectItemRef& inBin) const { return inBin->GetName() != u"d"; }
    };
    // Added as c, b, d, and z before y, so insertion order alone cannot give the sorted lists
    // below.
    const IProjectItemRef c = Add(NewFile(u"c")), b = Add(NewBin(u"b")), d = Add(NewBin(u"d"));
    const IProjectItemRef z = Add(NewFile(u"z"), b), y = Add(NewBin(u"y"), b), x = Add(NewFile(u"x"), y);
    Add(NewFile(u"hidden"), d);

    // The contents of b come before c: y, then x from inside y, then z. As d is not expanded,
    // "hidden" does not show up.
    EXPECT_EQ(NamesOf(Select({c, d, b})->CreateSortedSelection(ByName(), false, AllButD())), "b y x z c d");
    // Descending order turns siblings around, but a bin still stands before its contents: b, then
    // z, y, x.
    EXPECT_EQ(NamesOf(Select({c, d, b})->CreateSortedSelection(ByName(), true, AllButD())), "d c b z y x");

    Items topLevel;
    // y and z lie in b, and x lies in y, so b stands for them all.
    IProjectItemContainerRef(Select({c, y, x, b, z}))->GetTopLevelItems(topLevel);
    EXPECT_EQ(topLevel, (Items{b, c}));
    EXPECT_EQ(NamesOf(Select({c, y, x, b, z})->Clone()), "c b"); // which brings the others
}

TEST_F(ProjectItems, AreAllListedByAComparatorThatContradictsItself)
{
    // True both ways round breaks the strict weak ordering that standard sorts demand, and one
    // that relies on it may run past the ends of its range. The order of the result is open; it
    // must only hold the same items.
    struct Always : IProjectItemSelection::Comparator, IProjectItemSelection::ExpandPredicate {
        bool operator()(const IProjectItemRef&, const IProjectItemRef&) const override { return true; }
        bool operator()(const IProjectItemRef&) const override { return true; }
    };
    Items items;
    while (items.size() < 100) items.push_back(NewFile(u"file"));
    // The projection compares pointers, because all the items have the same name.
    EXPECT_TRUE(std::ranges::is_permutation(ItemsOf(Select(items)->CreateSortedSelection(Always(), false, Always())),
                                            items, {}, &IProjectItemRef::Get, &IProjectItemRef::Get));
}

TEST_F(ProjectItems, LieInOneBinOnly)
{
    const IProjectItemRef bin = Add(NewBin(u"bin")), file = Add(NewFile(u"a"));
    EXPECT_THROW(Add(file, bin), exCantAddItemAlreadyInContainer);
    EXPECT_EQ(NamesOf(Root()), "bin() a");

    const IProjectItemRef newBin = NewBin(u"new"), inside = NewFile(u"b");
    // Goes straight into the container, without an action, as newBin does not belong to the
    // project yet.
    IProjectItemContainerRef(newBin)->AddItem(inside);
    const auto canAdd = [&](const Items& items) {
        ORX::UInt32 whyNot = 0;
        return mProject->CanAddProjectItems(Select(items), Root(), whyNot);
    };
    // On its own, inside is refused because it already lies in newBin. Selected along with newBin
    // it is accepted, and comes in once, as part of that bin: "new(b)".
    EXPECT_FALSE(canAdd({inside}));
    EXPECT_TRUE(canAdd({newBin, inside}));
    Executor()->ExecuteAction(mProject->CreateAddProjectItemsAction(Select({newBin, inside}), Root()));
    EXPECT_EQ(NamesOf(Root()), "bin() a new(b)");
    EXPECT_FALSE(canAdd({newBin, inside}));
}

TEST_F(ProjectItems, LeaveTheirNodeIDsBehindWhenTheyComeIn)
{
    const IProjectItemRef clip = NewClip();
    const INodePrivateRef masterClip(IClipProjectItemRef(clip)->GetMasterClip());
    // An ID from before the item came in. The project replaces it with one of its own, and undoing
    // the addition must bring the 7 back.
    masterClip->SetNodeID(7);
    Add(clip);
    EXPECT_EQ(INodeRef(masterClip)->GetNodeID(), 1000000);
    EXPECT_EQ(mProject->FindNode(1000000), masterClip);

    Executor()->Undo();
    EXPECT_EQ(masterClip->PeekID(), 7);
    EXPECT_FALSE(mProject->FindNode(1000000) || mProject->FindNode(7));
}

TEST_F(ProjectItems, TellTheRootWhatHappensFarBelow)
{
    const IProjectItemRef inner = Add(NewBin(u"inner"), Add(NewBin(u"outer"))), clip = Add(NewClip(), inner);
    const IProjectItemRef file = Add(NewFile(u"old"), inner);
    const auto ear = ORX::NewInstance<TestNode>();
    // The ear becomes the parent of the root, so it hears what is passed up from two bins further
    // down.
    ear->Add(INodePrivateRef(Root()));
    std::string heard;
    ear->onChildMessage = [&](const ORX::Message& message) {
        if (const auto* renamed = ORX::MessageAs<ProjectItemRenamedMessage>(message))
            heard += renamed->subject == clip ? "clip " : renamed->subject == file ? "file " : "? ";
        if (ORX::MessageAs<ProjectItemsClipChangedMessage>(message)) heard += "log ";
        if (const auto* structure = ORX::MessageAs<ProjectStructureChangedMessage>(message))
            heard += "+" + std::to_string(structure->added.size()) + "-" + std::to_string(structure->removed.size());
    };
    const ICompoundActionRef renames = CreateCompoundAction();
    // The clip is renamed twice in one compound action, yet "clip" is expected once, in the place
    // of its first renaming.
    for (const IProjectItemRef& item : {clip, file, clip})
        renames->AddAction(IProjectItemActionsRef(item)->CreateRenameItemAction(u"new"));
    Executor()->ExecuteAction(IActionRef(renames));
    const IMasterClipRef masterClip = IClipProjectItemRef(clip)->GetMasterClip();
    // Setting the logging info that is already there is still announced. The move after it is
    // heard as a single message with one item added and one removed, "+1-1".
    Executor()->ExecuteAction(masterClip->CreateSetLoggingInfoAction(masterClip->GetLoggingInfo()));
    Executor()->ExecuteAction(mProject->CreateMoveProjectItemsAction(Select({clip}), Root()));
    EXPECT_EQ(heard, "clip file log +1-1");
}

TEST_F(ProjectItems, AreEditedWithUndoInAnOrphan)
{
    const IProjectItemRef file = NewFile(u"a");
    IOrphanItemRef orphan = OrphanItemFactory::CreateOrphanItem();
    orphan->AddItem(file);
    // File and orphan lead to the same undo history: what is executed through the one is undone
    // through the other.
    IExecutorRef(file)->ExecuteAction(IProjectItemActionsRef(file)->CreateRenameItemAction(u"b"));
    IExecutorRef(orphan)->Undo();
    EXPECT_EQ(file->GetPath(), u"a");
    EXPECT_THROW(Executor()->ExecuteAction(IProjectItemActionsRef(file)->CreateDeleteItemAction()),
                 exProjectItemNotInAContainer);

    // The test still holds the file, but without the orphan it has no root any more.
    orphan = nullptr;
    DeliverAll();
    EXPECT_EQ(INodePrivateRef(file)->GetRoot(), nullptr);
}

TEST_F(ProjectItems, AreNotMovedInOrOutBehindTheBackOfTheProject)
{
    const IProjectItemRef deletedBin = Add(NewBin(u"deleted")), outside = Add(NewSequence(), deletedBin);
    const IProjectItemRef inside = Add(NewSequence());
    Delete({deletedBin});
    // Both pairs cross the border of the project, one inwards and one outwards. The question and
    // the action must refuse alike, and the root must keep just what it had.
    for (const auto& [item, target] : {std::pair(outside, Root()), std::pair(inside, deletedBin)}) {
        ORX::UInt32 whyNot = 0;
        EXPECT_FALSE(mProject->CanMoveProjectItems(Select({item}), target, whyNot));
        EXPECT_THROW(Executor()->ExecuteAction(mProject->CreateMoveProjectItemsAction(Select({item}), target)),
                     exProjectItemNotInThisContainer);
    }
    EXPECT_EQ(ItemsOf(Root()), Items{inside});
}

TEST_F(ProjectItems, RandomEditsAreUndoneToTheSameDocument)
{
    // The fixed seed gives the same numbers in each run.
    std::mt19937 random(5);
    const IProjectItemRef clip = Add(NewClip()), inner = Add(NewSequence()), outer = Add(NewSequence());
    Lay(clip, inner, 0);
    Lay(inner, outer, 0);
    Lay(clip, outer, 5);
    const auto newItem = [&] {
        switch (random() % 6) {
        case 0: return NewClip();
        case 1: return NewFile(u"file");
        case 2: return NewSequence();
        case 3: return NewPieceOf(random() % 2 ? inner : outer);
        default: return NewBin(u"bin");
        }
    };
    // The root is at index 0. The loop below fills the list up to 13 entries, so indices 1 to 12
    // exist from the start and are not the root, which the renaming relies on.
    Items known{Root(), clip, inner, outer};
    while (known.size() <= 12) known.push_back(Add(newItem()));
    const auto any = [&] { return known[random() % known.size()]; };
    const auto anyBin = [&] {
        // Ends sooner or later, since the root is known and is a container.
        for (;;)
            if (const IProjectItemRef item = any(); IProjectItemContainerRef(item)) return item;
    };
    const auto anyEdit = [&] {
        const IProjectItemSelectionRef some = Select({any(), any(), any()});
        switch (random() % 6) {
        // The item joins the list even if the edit is refused, and deleted ones stay in it, so
        // later edits also meet items outside the project.
        case 0: return mProject->CreateAddProjectItemsAction(Select({known.emplace_back(newItem())}), anyBin());
        case 1: return mProject->CreateAddProjectItemsAction(Select({any()}), anyBin());
        case 2: return mProject->CreateDeleteProjectItemsAction(some, true);
        case 3: return IProjectItemActionsRef(known[1 + random() % 12])->CreateRenameItemAction(u"renamed");
        default: return mProject->CreateMoveProjectItemsAction(some, anyBin());
        }
    };

    // An ID that was given once is not given again.
    const auto state = [&] { return BE::Test::WithValue(Saved(), "NextSequenceID", "0"); };
    // More than the setup and 150 edits can fill, so no step drops out of the history before it is
    // undone.
    Executor()->GetUndoStack()->SetMaxUndoDepth(1000);
    std::vector<std::string> states{state()};
    for (int i = 0; i < 150; ++i) {
        try {
            Executor()->ExecuteAction(anyEdit());
            states.push_back(state());
        } catch (const ORX::Exception&) {
            // A refused edit must leave the document as it was.
            ASSERT_EQ(state(), states.back());
        }
        std::vector<ISequenceRef> shown;
        mProject->GetSequences(shown);
        for (const ISequenceRef& sequence : shown) ASSERT_EQ(mProject->FindSequence(sequence->GetID()), sequence);
    }
    // Keeps the test from passing because nearly all edits were refused: at least 50 must have
    // gone through.
    EXPECT_GT(states.size(), 50u);
    // With states s0, s1, s2 the first pop drops s2, one undo must give s1, and the next s0. This
    // counts on each successful edit being one step of undo.
    for (states.pop_back(); !states.empty(); states.pop_back()) {
        Executor()->Undo();
        ASSERT_EQ(state(), states.back());
    }
}

} // namespace
} // namespace BE
