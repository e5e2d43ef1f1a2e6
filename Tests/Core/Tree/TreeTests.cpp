/*
 * Builds small trees of bins and data items, changes them with actions of the tree editor and
 * compares the result as one line of text. Edits mostly run through the executor of the fixture's
 * document, so a test can undo and redo them. Sorting and selection are set directly on a bin or a
 * selection and are no part of that history. The file tests save a tree, change its text and load
 * it again, and rely on the classes being registered first.
 */
#include "BE/Core/DocumentResults.h"
#include "BE/Core/IBinTreeItem.h"
#include "BE/Core/ITreeEditor.h"
#include "BE/Core/SerializationErrors.h"
#include "BE/Core/TreeFactory.h"
#include "BE/Core/TreeItemFactory.h"
#include "Backend/Registration.h"
#include "Support/DocumentTest.h"
#include "Support/TemporaryFolder.h"
#include "kelcore/Contract.h"

namespace BE {

using kelcore::UTF16String;

// A tree with an empty root bin "Root", edited through the executor of a document.
struct TreeTests : DocumentTest {
    const ITreeRef mTree = TreeFactory::CreateTree(u"Root");
    // The editor is another interface of the same tree, so it has to be declared after the tree it
    // is made from.
    const ITreeEditorRef mEditor{mTree};

    static ITreeItemRef Data(const char16_t* inName)
    {
        // The last two arguments are persistent and locked: the helpers make items that are saved
        // and can be moved freely.
        return TreeItemFactory::CreateDataTreeItem(inName, {}, true, false);
    }
    static ITreeItemRef Bin(const char16_t* inName)
    {
        return TreeItemFactory::CreateBinTreeItem(inName, {}, true, false);
    }

    // Returns the added item so that calls can be nested, as in Add(Data(u"y"), Add(Bin(u"D"))).
    // The target alone decides which tree is changed, so this also fills trees other than mTree.
    ITreeItemRef Add(const ITreeItemRef& inItem, const ITreeItemRef& inTarget)
    {
        mDocument->ExecuteAction(mEditor->CreateAddItemAction(inItem, inTarget));
        return inItem;
    }
    ITreeItemRef Add(const ITreeItemRef& inItem) { return Add(inItem, mTree->GetRootBin()); }

    static void Print(const ITreeItemRef& inItem, std::string& outText)
    {
        outText += kelcore::utility::UTF16to8(inItem->GetName());
        const IBinTreeItemRef bin(inItem);
        if (!bin) return;
        outText += "(";
        std::vector<ITreeItemRef> items;
        bin->GetItems(items);
        for (const char* separator = ""; const ITreeItemRef& item : items) {
            // The exchange yields an empty string for the first item and a blank for the later
            // ones, so no blank stands before the closing bracket.
            outText += std::exchange(separator, " ");
            Print(item, outText);
        }
        outText += ")";
    }
    // "Root(A(a b) c)" is a bin A with two items, and an item beside it.
    static std::string Print(const ITreeRef& inTree)
    {
        std::string text;
        Print(inTree->GetRootBin(), text);
        return text;
    }
};

TEST_F(TreeTests, SavedTreesComeBack)
{
    RegisterClasses();
    const ITreeItemRef data = Data(u"data"), a = Bin(u"A");
    // Both this item and the "a" below refer to the same data object, which has to come back as
    // one object and not as two.
    Add(TreeItemFactory::CreateDataTreeItem(u"b", ISerializeableRef(data), true, true));
    Add(a);
    Add(TreeItemFactory::CreateDataTreeItem(u"a", ISerializeableRef(data), true, false), a);
    // An item that is not persistent is left out of the file, so "gone" is missing after loading.
    Add(TreeItemFactory::CreateDataTreeItem(u"gone", {}, false, false), a);
    IBinTreeItemRef(a)->SetExpanded(true);
    IBinTreeItemRef(mTree->GetRootBin())->SetSorted(true);
    // As "c" the item is sorted in behind "b". Renamed to "a" it stays there, which gives the
    // order "b a A" in a bin that is still sorted.
    mDocument->ExecuteAction(Add(Data(u"c"))->CreateSetNameAction(u"a"));
    // A selection is not saved: the loaded tree has none, and its items do not count as selected.
    mTree->GetSelection()->AddItem(a);

    const TemporaryFolder folder;
    ASSERT_GE(mTree->Save(folder / u"Tree"), 0);
    ITreeRef loaded;
    ASSERT_GE(TreeFactory::LoadTree(folder / u"Tree", loaded), 0);
    EXPECT_EQ(Print(loaded), "Root(b a A(a))"); // a new name changed no order, nor does loading
    const ITreeItemRef first = loaded->FindItem(u"Root\\b"), second = loaded->FindItem(u"Root\\A\\a");
    EXPECT_TRUE(first->IsLocked());
    EXPECT_FALSE(second->IsLocked());
    EXPECT_TRUE(first->GetData());
    EXPECT_EQ(first->GetData(), second->GetData());
    EXPECT_TRUE(IBinTreeItemRef(second->GetParent())->IsExpanded());
    EXPECT_FALSE(second->GetParent()->IsSelected());
    EXPECT_EQ(loaded->GetSelection()->GetItemCount(), 0u);
}

TEST_F(TreeTests, OldAndDamagedFiles)
{
    RegisterClasses();
    Add(Data(u"a"), Add(Bin(u"A")));
    Add(Data(u"b"));
    const TemporaryFolder folder;
    ASSERT_GE(mTree->Save(folder / u"Tree"), 0);
    const std::string file = ReadWholeFile(folder / u"Tree");

    // The numbers in the file follow from the cases below: 1 is the tree, 2 the root bin, 3 the
    // bin A, 4 the item a and 5 the item b.
    const std::string item = "<Item Index=\"0\" ObjectRef=\"4\"/>", node = "<Node Version=\"1\">",
                      base = "<TreeItemBase Version=\"4\">";
    const struct {
        std::string from, to;
        ORX::Result result;
        // A case that names no tree expects a failed load to leave the caller's tree as it was.
        std::string tree = "Root(old)";
    } cases[] = {
        {item, "<Item Index=\"0\" ObjectRef=\"5\"/>", 0, "Root(A(b))"},       // listed twice
        {item, "<Item Index=\"0\" ObjectRef=\"3\"/>", kResult_BadObjectData}, // a bin in itself
        {item, "<Item Index=\"0\" ObjectRef=\"2\"/>", kResult_BadObjectData}, // a ring of bins
        {item, "<Item Index=\"0\" ObjectRef=\"1\"/>", kResult_BadObjectData}, // no tree item
        {item, "<Item Index=\"0\" ObjectRef=\"1\"/><Item Index=\"1\" ObjectRef=\"9\"/>", kResult_BadObjectData},
        {"<Tree ObjectRef=\"1\"/>", "<Tree ObjectRef=\"2\"/>", ORX::kResult_NoInterface},
        {node, node + "<ID>7</ID>", 0, "Root(A(a) b)"},
        {base, "<TreeItemBase Version=\"2\">", 0, "(A(a) b)"},
        {base, "<TreeItemBase Version=\"0\">", kResult_ObjectTooOld},
        {base, base + "<Data ObjectRef=\"9\"/>", kResult_BadObjectData}, // or a save would make the loss final
    };
    for (const auto& [from, to, result, tree] : cases) {
        SCOPED_TRACE(to);
        std::string changed = file;
        // The text to change must occur in the file, or the case would test nothing. Only its
        // first occurrence is replaced.
        ASSERT_NE(changed.find(from), std::string::npos);
        changed.replace(changed.find(from), from.size(), to);
        WriteWholeFile(folder / u"Changed", changed);
        // The reference already holds a tree with the item "old", so a load that fails halfway and
        // still hands out its tree would show up in the last check.
        ITreeRef loaded = TreeFactory::CreateTree(u"Root");
        mDocument->ExecuteAction(ITreeEditorRef(loaded)->CreateAddItemAction(Data(u"old"), loaded->GetRootBin()));
        EXPECT_EQ(TreeFactory::LoadTree(folder / u"Changed", loaded), result);
        EXPECT_EQ(Print(loaded), tree);
    }
}

TEST_F(TreeTests, SortedBins)
{
    const ITreeItemRef root = mTree->GetRootBin();
    for (const char16_t* name : {u"C", u"a"}) Add(Bin(name));
    for (const char16_t* name : {u"D", u"b"}) Add(Data(name));
    IBinTreeItemRef(root)->SetSorted(true);
    // Data items come before bins, and each group is ordered by name without regard to case: b
    // before D, then a before C.
    EXPECT_EQ(Print(mTree), "Root(b D a() C())");
    Add(Data(u"c"));
    Add(Data(u"B")); // equal but for the case: after the one that is there
    Add(Bin(u"B"));
    EXPECT_EQ(Print(mTree), "Root(b B c D a() B() C())");
    // Turning the sorting off keeps the present order; from then on a new item goes to the end.
    IBinTreeItemRef(root)->SetSorted(false);
    Add(Data(u"a"));
    EXPECT_EQ(Print(mTree), "Root(b B c D a() B() C() a)");
}

TEST_F(TreeTests, FindsItemsByTheirPath)
{
    // Two bins share the name A and only the second holds x, so the search for "Root\A\x" must go
    // on after the first A fails.
    const ITreeItemRef a = Add(Bin(u"A")), again = Add(Bin(u"A")), item = Add(Data(u"x"), again);
    EXPECT_EQ(item->GetTreePath(), u"Root\\A\\x");
    EXPECT_EQ(mTree->FindItem(u"Root\\A\\x"), item);
    EXPECT_EQ(mTree->FindItem(u"Root\\A\\"), a);
    EXPECT_EQ(mTree->FindItem(u"Root\\"), mTree->GetRootBin());
    // A path to a bin ends with a backslash and a path to a data item does not. Names are compared
    // with regard to case, so X does not find x.
    for (const char16_t* path : {u"", u"Root", u"Root\\A", u"Root\\A\\X", u"Root\\A\\x\\"})
        EXPECT_FALSE(mTree->FindItem(path));
}

TEST_F(TreeTests, NoItemHoldsItselfOrIsListedTwice)
{
    const ITreeItemRef a = Add(Bin(u"A")), b = Add(Bin(u"B"), a), x = Add(Data(u"x"), b);
    const std::string before = Print(mTree);
    // The tree is Root(A(B(x))). The pairs are a bin in itself, a bin in one below it, an item
    // where it already is, an item already held further down, and the root in its own tree.
    for (const auto& [item, target] : {std::pair{a, a}, {a, b}, {x, b}, {x, a}, {mTree->GetRootBin(), b}}) {
        EXPECT_THROW(Add(item, target), exCantAddItemToItemItContains);
        EXPECT_EQ(Print(mTree), before);
    }
    // A data item as the target fails differently, since it has no bin interface.
    EXPECT_THROW(Add(Data(u"y"), x), ORX::NullInterfaceException);
    EXPECT_EQ(a->GetParent(), mTree->GetRootBin());
    EXPECT_EQ(x->GetParent(), b);
}

TEST_F(TreeTests, ItemsOutliveTheirBin)
{
    const ITreeItemRef item = Data(u"x");
    ITreeRef tree = TreeFactory::CreateTree(u"Short");
    // This runs outside the document, so no undo entry is left that could keep the bin alive when
    // the tree is released below.
    ExecuteActionWithoutUndoOrNotification(ITreeEditorRef(tree)->CreateAddItemAction(item, tree->GetRootBin()));
    EXPECT_EQ(item->GetTreePath(), u"Short\\x");
    tree = nullptr;
    // The item outlives its bin, so its link to the parent must be cleared with the bin; the path
    // then shrinks to the bare name.
    EXPECT_FALSE(item->GetParent());
    EXPECT_EQ(item->GetTreePath(), u"x");
}

TEST_F(TreeTests, RemovedItemsReturnToTheirPlace)
{
    const ITreeItemRef a = Add(Data(u"a")), b = Add(Bin(u"B"));
    Add(Data(u"c"));
    Add(Data(u"x"), b);
    for (const ITreeItemRef& item : {a, b}) mTree->GetSelection()->AddItem(item);
    mDocument->ExecuteAction(mEditor->CreateRemoveSelectedItemsAction());
    EXPECT_EQ(Print(mTree), "Root(c)");
    EXPECT_FALSE(a->GetParent());
    mDocument->Undo();
    EXPECT_EQ(Print(mTree), "Root(a B(x) c)");
    // Undo brings items back to their places but does not select them again.
    EXPECT_FALSE(a->IsSelected());
    mDocument->Redo();
    EXPECT_EQ(Print(mTree), "Root(c)");

    // The root bin lies in no bin that it could be removed from. The action throws, and the
    // selection is kept.
    mTree->GetSelection()->AddItem(mTree->GetRootBin());
    EXPECT_THROW(mDocument->ExecuteAction(mEditor->CreateRemoveSelectedItemsAction()), ORX::NullInterfaceException);
    EXPECT_TRUE(mTree->GetRootBin()->IsSelected());
}

TEST_F(TreeTests, RemovedItemsReturnToTheirPlaceAmongEqualNamesInASortedBin)
{
    IBinTreeItemRef(mTree->GetRootBin())->SetSorted(true);
    const ITreeItemRef first = Add(Data(u"a")), renamed = Add(Data(u"b"));
    for (const char16_t* name : {u"a", u"c"}) Add(Data(name));
    // The order is now a, a, z, c, with z out of its sorted place. Sorting the removed items in
    // again would put the first a behind the second and z behind c, so undo has to use the old
    // positions.
    mDocument->ExecuteAction(renamed->CreateSetNameAction(u"z"));
    std::vector<ITreeItemRef> before, after;
    IBinTreeItemRef(mTree->GetRootBin())->GetItems(before);
    for (const ITreeItemRef& item : {first, renamed}) mTree->GetSelection()->AddItem(item);
    mDocument->ExecuteAction(mEditor->CreateRemoveSelectedItemsAction());
    mDocument->Undo();
    IBinTreeItemRef(mTree->GetRootBin())->GetItems(after);
    // The items themselves are compared, because their names cannot tell the two a's apart.
    EXPECT_TRUE(after == before);
}

TEST_F(TreeTests, RemovedItemsReturnToTheSortedPlaceOfABinThatWasSortedSince)
{
    mTree->GetSelection()->AddItem(Add(Data(u"c")));
    for (const char16_t* name : {u"b", u"a"}) Add(Data(name));
    mDocument->ExecuteAction(mEditor->CreateRemoveSelectedItemsAction());
    // The item c was removed from position 0, but the bin has been sorted to "a b" since. Its old
    // position would break the order, so undo sorts it in at the end.
    IBinTreeItemRef(mTree->GetRootBin())->SetSorted(true);
    mDocument->Undo();
    EXPECT_EQ(Print(mTree), "Root(a b c)");
}

TEST_F(TreeTests, OnlyABinIsTheTargetOfAMove)
{
    // The target is checked when the action is created, even if there is nothing to move.
    EXPECT_THROW(mEditor->CreateMoveItemsAction({}, Add(Data(u"x"))), kelcore::config::Error);
}

TEST_F(TreeTests, MovesAllItemsOrNone)
{
    const ITreeItemRef root = mTree->GetRootBin(), a = Add(Bin(u"A")), b = Add(Bin(u"B"));
    const ITreeItemRef x = Add(Data(u"x"), a), y = Add(Data(u"y"), a), z = Add(Data(u"z"), b);
    const ITreeItemRef locked = Add(TreeItemFactory::CreateBinTreeItem(u"L", {}, true, true));
    const std::string before = Print(mTree);

    const struct {
        std::vector<ITreeItemRef> items;
        ITreeItemRef target;
        bool allowLocked;
        TreeMoveObstacle obstacle;
        // The obstacle and the outcome are separate answers. Locked and DataInRootBin are only
        // reported, and the action still moves the items; AlreadyThere and TargetBelowItem also
        // make it throw.
        const char* after; // null: refused
    } cases[] = {
        {{x, y}, b, false, kTreeMoveObstacle_None, "Root(A() B(z x y) L())"},
        {{y, a}, b, false, kTreeMoveObstacle_None, "Root(B(z y A(x)) L())"},
        {{}, b, false, kTreeMoveObstacle_None, "Root(A(x y) B(z) L())"},
        {{x, z}, b, false, kTreeMoveObstacle_AlreadyThere, nullptr},
        {{x, b}, b, false, kTreeMoveObstacle_AlreadyThere, nullptr},
        {{z, root}, a, false, kTreeMoveObstacle_TargetBelowItem, nullptr},
        {{}, locked, true, kTreeMoveObstacle_Locked, "Root(A(x y) B(z) L())"},
        {{locked}, b, false, kTreeMoveObstacle_Locked, "Root(A(x y) B(z L()))"},
        {{locked}, b, true, kTreeMoveObstacle_None, "Root(A(x y) B(z L()))"},
        {{x}, root, false, kTreeMoveObstacle_DataInRootBin, "Root(A(y) B(z) L() x)"},
    };
    for (const auto& [items, target, allowLocked, obstacle, after] : cases) {
        EXPECT_EQ(mEditor->CanMoveItems(items, target, allowLocked), obstacle);
        const IActionRef action = mEditor->CreateMoveItemsAction(items, target);
        if (after) {
            mDocument->ExecuteAction(action);
            EXPECT_EQ(Print(mTree), after);
            // Undo restores the tree after each move, so every case starts from the same text.
            mDocument->Undo();
        } else {
            // One bad item stops the whole move: in the case {x, z} the item x could go to B, but
            // stays in A because z is there already.
            EXPECT_ANY_THROW(mDocument->ExecuteAction(action));
        }
        EXPECT_EQ(Print(mTree), before);
    }
}

TEST_F(TreeTests, MergesAndPrunes)
{
    const ITreeItemRef b = Add(Bin(u"B"));
    for (const char16_t* name : {u"a", u"a_1", u"C"}) Add(Data(name), b);

    const ITreeRef source = TreeFactory::CreateTree(u"Root");
    const ITreeItemRef sourceB = Add(Bin(u"B"), source->GetRootBin()), sourceC = Add(Bin(u"C"), sourceB);
    for (const char16_t* name : {u"a", u"a", u"a_1", u"new"}) Add(Data(name), sourceB);
    Add(Data(u"x"), sourceC);

    const bool persistent = false, locked = true;
    mDocument->ExecuteAction(mEditor->CreateMergeTreeAction(source, persistent, locked));
    // Bins of the same name are merged, and the bin C may stand beside the data item C. Data items
    // whose name is taken get the next free number: a_1 exists, so the two a's become a_2 and a_3,
    // and a_1 becomes a_1_1.
    EXPECT_EQ(Print(mTree), "Root(B(a a_1 C C(x) a_2 a_3 a_1_1 new))");
    for (const char16_t* path : {u"Root\\B\\new", u"Root\\B\\C\\", u"Root\\B\\C\\x"}) {
        EXPECT_FALSE(mTree->FindItem(path)->IsPersistent());
        EXPECT_TRUE(mTree->FindItem(path)->IsLocked());
    }
    // The two flags apply to what the merge adds; the bin B was there before and keeps its own.
    EXPECT_TRUE(b->IsPersistent());
    EXPECT_FALSE(b->IsLocked());
    EXPECT_EQ(Print(source), "Root(B(C(x) a a a_1 new))");

    mDocument->Undo();
    EXPECT_EQ(Print(mTree), "Root(B(a a_1 C))");
    // Merging a tree into itself must copy only the three items present at the start, not the
    // copies it is adding.
    mDocument->ExecuteAction(mEditor->CreateMergeTreeAction(mTree, true, false));
    EXPECT_EQ(Print(mTree), "Root(B(a a_1 C a_2 a_1_1 C_1))");

    Add(Data(u"y"), Add(Bin(u"D"), Add(Bin(u"E"))));
    Add(Bin(u"F"));
    mTree->GetSelection()->AddItem(mTree->FindItem(u"Root\\B\\C"));
    mTree->GetSelection()->AddItem(mTree->FindItem(u"Root\\E\\D\\"));
    mEditor->RemoveUnselectedItems();
    // A selected item keeps the bins above it, and a selected bin keeps what it holds: C keeps B,
    // and D keeps both E and y. With nothing selected only the root bin is left.
    EXPECT_EQ(Print(mTree), "Root(B(C) E(D(y)))");
    mTree->GetSelection()->Clear();
    mEditor->RemoveUnselectedItems();
    EXPECT_EQ(Print(mTree), "Root()");
}

TEST_F(TreeTests, SelectionsCountTheirItems)
{
    const ITreeItemRef item = Data(u"x");
    // The second tree is a temporary that is let go at the end of this statement; only its
    // selection is held.
    const ITreeItemSelectionRef first = mTree->GetSelection(), second = TreeFactory::CreateTree(u"")->GetSelection();
    first->AddItem(item);
    second->AddItem(item);
    EXPECT_THROW(first->AddItem(item), exCantAddItemAlreadyInContainer);
    first->RemoveItem(item);
    EXPECT_THROW(first->RemoveItem(item), exCantDeleteItemNotInContainer);
    // The item is still in the second selection. Had the refused removal been counted, it would no
    // longer be selected here, and a counted second AddItem would leave it selected at the end.
    EXPECT_TRUE(item->IsSelected());
    EXPECT_TRUE(item->Clone()->IsSelected());
    second->Clear();
    EXPECT_FALSE(item->IsSelected());
}

TEST_F(TreeTests, RenamesCanBeUndone)
{
    const ITreeItemRef item = Data(u"x");
    // The item lies in no tree, so renaming must not depend on a parent.
    CheckSetAction(*item, &ITreeItem::CreateSetNameAction, &ITreeItem::GetName, UTF16String(u"y"));
}

} // namespace BE
