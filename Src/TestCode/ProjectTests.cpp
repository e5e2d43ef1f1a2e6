/*
 * Checks the tree of bins and clips in a project, the edits that change it, and its way through a
 * saved document. Small functions pair an action with the answer to the question whether it is
 * allowed; the bench then runs the action, undoes and redoes it, and compares the tree each time.
 * An edit is questioned when it is made and run later, so it has to be made after the edits it
 * builds on have run. The saving cases share one function that builds a sample project and one
 * that checks what was loaded.
 */
#include "TestCode/ProjectTests.h"

#include <algorithm>

#include "BE/Backend.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Core/ClassIDs.h"
#include "BE/Core/IBinTreeItem.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Project/IProjectItemContainer.h"
#include "BE/Project/IProjectItemSelection.h"
#include "BE/Project/IProjectSettings.h"
#include "BE/Project/ProjectItemFactory.h"
#include "Core/Serializer.h"
#include "ORX/ClassFactory.h"
#include "ORX/Files.h"
#include "Project/Loader/ProjectLoader.h"
#include "TestCode/MethodSuite.h"
#include "TestCode/PropertyChecks.h"
#include "TestCode/TestMedia.h"
#include "TestCode/Throws.h"

namespace BE {

using kelcore::UTF16String;

namespace {

using Items = std::vector<IProjectItemRef>;

// The new bin lies in no container until an edit adds it to one.
IProjectItemRef NewBin(const UTF16String& inName) { return ProjectItemFactory::CreateBinProjectItem(inName); }

// Adds the items in the given order. The list must not name an item twice, since a selection
// throws on a repeated item; an empty list gives an empty selection.
IProjectItemSelectionRef Select(const Items& inItems)
{
    const IProjectItemSelectionRef selection(ORX::CreateClassInstanceRef(kProjectItemSelectionClassID));
    for (const IProjectItemRef& item : inItems) selection->AddItem(item);
    return selection;
}

// Takes the most general reference, so that bins and selections can both be passed. The object has
// to offer the container interface, because the conversion is used without a check.
Items ItemsOf(const ORX::ORXUnknownRef& inContainer)
{
    Items items;
    IProjectItemContainerRef(inContainer)->GetItems(items);
    return items;
}

// The very objects, at any depth: a text does not tell a bin from a copy of it.
Items ItemsBelow(const IProjectItemRef& inBin)
{
    // Goes depth first and lists an item before its contents: "Bin A(Clip1) Clip2" gives Bin A,
    // Clip1, Clip2.
    Items items;
    for (const IProjectItemRef& item : ItemsOf(inBin)) {
        items.push_back(item);
        // The container interface is what tells a bin from a clip, so the recursion ends at clips
        // and at empty bins.
        if (IProjectItemContainerRef(item)) std::ranges::copy(ItemsBelow(item), std::back_inserter(items));
    }
    return items;
}

// An action with the answer of its query.
struct Edit {
    IActionRef action;
    // Zero stands for no reason; the query is handed this field by reference and may overwrite it.
    ORX::UInt32 whyNot = 0;
    bool isAllowed = false;
};

// Puts the question at once, while the action is only kept. The answer thus describes the tree as
// it is now, not as it will be when the action runs.
template <class Query>
Edit Asked(const IActionRef& inAction, Query inQuery)
{
    Edit edit{inAction};
    edit.isAllowed = inQuery(edit.whyNot);
    return edit;
}

// The target bin both creates the action and answers the query. The action is created even if the
// answer is no, which lets a case run a refused edit and see it fail. The lambda may capture by
// reference because it is called before this function returns.
Edit Add(const IProjectItemRef& inItem, const IProjectItemRef& inBin)
{
    const IProjectItemContainerActionsRef bin(inBin);
    return Asked(bin->CreateAddItemAction(inItem), [&](auto& whyNot) { return bin->QueryAddItem(inItem, whyNot); });
}

// One action covers the whole selection, so a single undo takes back all of its items.
Edit Add(const IProjectItemSelectionRef& inItems, const IProjectItemRef& inBin)
{
    const IProjectItemContainerActionsRef bin(inBin);
    return Asked(bin->CreateAddItemsAction(inItems), [&](auto& whyNot) { return bin->QueryAddItems(inItems, whyNot); });
}

// Only the target is named. The bin that the item leaves is not an argument, so the action has to
// find it by itself.
Edit Move(const IProjectItemRef& inItem, const IProjectItemRef& inBin)
{
    const IProjectItemContainerActionsRef bin(inBin);
    return Asked(bin->CreateMoveItemAction(inItem), [&](auto& whyNot) { return bin->QueryMoveItem(inItem, whyNot); });
}

Edit Move(const IProjectItemSelectionRef& inItems, const IProjectItemRef& inBin)
{
    const IProjectItemContainerActionsRef bin(inBin);
    return Asked(bin->CreateMoveItemsAction(inItems),
                 [&](auto& whyNot) { return bin->QueryMoveItems(inItems, whyNot); });
}

// Here the item is asked and not a bin, as an item is deleted from wherever it lies.
Edit Delete(const IProjectItemRef& inItem)
{
    const IProjectItemActionsRef item(inItem);
    return Asked(item->CreateDeleteItemAction(), [&](auto& whyNot) { return item->QueryDeleteItem(whyNot); });
}

// A selection may span several bins, so the project creates this action and answers for it.
Edit Delete(const IProjectItemSelectionRef& inItems, const IProjectRef& inProject)
{
    return Asked(inProject->CreateDeleteProjectItemsAction(inItems, true),
                 [&](auto& whyNot) { return inProject->CanDeleteProjectItems(inItems, whyNot); });
}

// A new project, whose bins are compared as texts: "Bin A(Clip1 Clip2) Clip3". Clips are numbered as they are made.
struct Bench {
    explicit Bench(const UTF16String& inName = u"ProjectTests Test Project")
        : project(GetBackend()->CreateProject(
              inName, IProjectSettingsRef(ORX::CreateClassInstanceRef(kProjectSettingsClassID))))
    {}

    // The clip is recorded here but not put into the project. All clips are made from the same
    // media name, so the position in the list is what tells them apart in a text. The caller gets
    // a reference of its own, which stays good when the list grows.
    IProjectItemRef NewClip()
    {
        const IMasterClipRef masterClip = MasterClipFactory::CreateMasterClip(
            {CreateTestMedia(u"fashion.avi", true, false)}, kelmediatypes::kTimeDisplay_2997DropTimecode);
        return clips.emplace_back(ProjectItemFactory::CreateClipProjectItem(masterClip));
    }

    // The numbers follow the order of the calls: on a new bench, a count of 3 makes Clip1, Clip2
    // and Clip3.
    Items NewClips(std::size_t inCount)
    {
        Items items(inCount);
        for (IProjectItemRef& item : items) item = NewClip();
        return items;
    }

    // Prints the contents of the container and not its own name, so an empty one gives an empty
    // text. Items keep their order, with a space between neighbours.
    std::string Print(const ORX::ORXUnknownRef& inContainer) const
    {
        std::string text;
        for (const IProjectItemRef& item : ItemsOf(inContainer)) {
            if (!text.empty()) text += ' ';
            // An item made by this bench is found by identity and printed as its position plus
            // one. Others appear by name, with brackets if they are containers, so an empty bin
            // reads "Bin A()" and a clip of another project shows its plain name.
            if (const auto clip = std::ranges::find(clips, item); clip != clips.end())
                text += "Clip" + std::to_string(clip - clips.begin() + 1);
            else
                text += ORX::MakeStdString(item->GetName()) +
                        (IProjectItemContainerRef(item) ? "(" + Print(item) + ")" : "");
        }
        return text;
    }

    using State = std::pair<std::string, Items>;
    // The text covers names, order and nesting; the list of objects beside it catches an item
    // replaced by an equal copy.
    State GetState() const { return {Print(root), ItemsBelow(root)}; }

    // Whether the edit is allowed and leaves the root so, also after it was undone and redone.
    bool Gives(const Edit& inEdit, std::string_view inAfter, const std::function<void()>& inMeanwhile = [] {})
    {
        // Stops a refused edit before anything is run.
        ORX_CHECK(inEdit.isAllowed && inEdit.whyNot == 0);
        const State before = GetState();
        executor->ExecuteAction(inEdit.action);
        const State after = GetState();
        // The expected text is compared before the undo; from here on the states, with their
        // objects, are compared with each other.
        if (after.first != inAfter) return false;
        // Runs between the edit and its undo, so a case can change something that the action might
        // still refer to.
        inMeanwhile();
        executor->Undo();
        // Undo has to restore the same objects in the same places, not just a tree that prints
        // alike.
        if (GetState() != before) return false;
        executor->Redo();
        return GetState() == after;
    }

    // Expects the refusal twice: the query says no with the given reason, and running the action
    // all the same throws and leaves the tree as it was. The order of the operands matters. An
    // edit that the query allowed is not run at all, and the state is read last, after the
    // attempt.
    bool Refuses(const Edit& inEdit, ORX::UInt32 inWhyNot)
    {
        const State before = GetState();
        return !inEdit.isAllowed && inEdit.whyNot == inWhyNot &&
               Throws<exCantAddItemToItemItContains>([&] { executor->ExecuteAction(inEdit.action); }) &&
               GetState() == before;
    }

    // Has to be declared before the root, which is initialised from it; members are initialised in
    // the order of their declaration.
    const IProjectRef project;
    // Not const, because some cases put a free bin here. Edits are then watched in that bin and
    // not in the project.
    IProjectItemRef root = project->GetRootItem();
    const IExecutorRef executor = CreateTestExecutor();
    // The order gives the clips their numbers, so items may only be appended.
    Items clips;
};

// Only chooses a path when it is made. The destructor removes the file when the scope is left, so
// the object has to outlive every use of the path.
struct ScratchFile {
    const UTF16String path = ORX::File::MakeUniqueTempPath(u"testprojectfile");
    ~ScratchFile() { ORX::File::Delete(path); }
};

// One property of each type; the last two are set without an action.
template <class ByAction, class Directly>
void ForEachSampleProperty(ByAction inByAction, Directly inDirectly)
{
    // Writing and checking both walk this list, so keys and values cannot drift apart. The
    // callbacks deduce the type from the argument, which is why the integers are cast: a bare
    // literal would be stored and read back as an int.
    inByAction(Key("SInt16.prop"), ORX::SInt16(-14));
    inByAction(Key("UInt16.prop"), ORX::UInt16(803));
    inByAction(Key("SInt32.prop"), ORX::SInt32(-410));
    inByAction(Key("UInt32.prop"), ORX::UInt32(6090000));
    // Neither this number nor the double below has an exact binary form, so the saved text must
    // keep enough digits to give back the very same value.
    inByAction(Key("Float32.prop"), 3.494f);
    inByAction(Key("Float64.prop"), 5001.7);
    inByAction(Key("bool.prop"), true);
    inByAction(Key("string.prop"), UTF16String(u"String"));
    inByAction(Key("guid.prop"), kPropertyMapClassID);
    // This number and the next do not fit into 32 bits, so a store that narrows them would be
    // noticed.
    inDirectly(Key("sint64"), ORX::SInt64(-80000000000));
    inDirectly(Key("uint64"), ORX::UInt64(999999999999));
}

// Builds two bins with a clip each and one empty bin. The sample properties go to the first clip
// alone. The bench ends with this function, while the returned reference keeps the project.
IProjectRef CreateAProjectToSerialize()
{
    Bench b(u"ProjectTests Project 1");
    const IProjectItemRef binA = NewBin(u"Bin A"), binB = NewBin(u"Bin B"), binC = NewBin(u"Bin C");
    const Items clips = b.NewClips(2);
    const IPropertyActionsRef actions(clips[0]);
    ForEachSampleProperty(
        [&](Key key, auto value) {
            b.executor->ExecuteAction(actions->CreateSetPropertyAction(key, SerializeableValue(value)));
        },
        [&](Key key, auto value) { SetProperty(IPropertiesRef(actions), key, value, kPersistent); });
    // The clips go into bins that are not yet part of the project. The bins enter the root last,
    // in one edit, and the check there covers the whole tree.
    b.executor->ExecuteAction(Add(Select({clips[0]}), binA).action);
    b.executor->ExecuteAction(Add(Select({clips[1]}), binB).action);
    ORX_CHECK(b.Gives(Add(Select({binA, binB, binC}), b.root), "Bin A(Clip1) Bin B(Clip2) Bin C()"));
    return b.project;
}

void CheckSerializedProject(const IProjectRef& inProject)
{
    const IProjectItemRef root = inProject->GetRootItem();
    // The new bench only lends its printing. It has made no clips, so the loaded ones are not
    // found in its list and appear by name, both as "fashion.avi".
    ORX_CHECK(Bench().Print(root) == "Bin A(fashion.avi) Bin B(fashion.avi) Bin C()");
    // The first item of the first bin is the clip that was given the sample properties.
    const IPropertiesRef properties(ItemsOf(ItemsOf(root).front()).front());
    const auto check = [&](Key key, auto value) { ORX_CHECK(GetProperty<decltype(value)>(properties, key) == value); };
    // Passed for both callbacks, since a loaded property has to read the same whether an action
    // set it or not.
    ForEachSampleProperty(check, check);
}

} // namespace

ORX::TestSuite* ProjectTests::CreateSuite()
{
    // clang-format off
    return MakeMethodSuite<ProjectTests>("project", {
        {"CreateProject", &ProjectTests::Test_CreateProject},
        {"GetTheRoot", &ProjectTests::Test_GetTheRoot},
        {"GetTheRootName", &ProjectTests::Test_GetTheRootName},
        {"CreateABin", &ProjectTests::Test_CreateABin},
        {"CreateAClipItem", &ProjectTests::Test_CreateAClipItem},
        {"CreateAnItemSelection", &ProjectTests::Test_CreateAnItemSelection},
        {"AddABinToAnItemSelection", &ProjectTests::Test_AddABinToAnItemSelection},
        {"AddAClipItemToAnItemSelection", &ProjectTests::Test_AddAClipItemToAnItemSelection},
        {"CantAddAClipToAnItemSelectionTwice", &ProjectTests::Test_CantAddAClipToAnItemSelectionTwice},
        {"AddFourClipsToAnItemSelection", &ProjectTests::Test_AddFourClipsToAnItemSelection},
        {"AddAClipToTheRoot", &ProjectTests::Test_AddAClipToTheRoot},
        {"AddABinToTheRoot", &ProjectTests::Test_AddABinToTheRoot},
        {"AddFourClipsToABin", &ProjectTests::Test_AddFourClipsToABin},
        {"CantAddABinToItself", &ProjectTests::Test_CantAddABinToItself},
        {"CantAddABinToABinItContains", &ProjectTests::Test_CantAddABinToABinItContains},
        {"RenameAnItem", &ProjectTests::Test_RenameAnItem},
        {"SetAnItemPropertyWithoutUndo", &ProjectTests::Test_SetAnItemPropertyWithoutUndo},
        {"SetAnItemPropertyWithUndo", &ProjectTests::Test_SetAnItemPropertyWithUndo},
        {"MoveAClipFromTheRootToASubBin", &ProjectTests::Test_MoveAClipFromTheRootToASubBin},
        {"MoveThreeClipsFromOneBinToAnother", &ProjectTests::Test_MoveThreeClipsFromOneBinToAnother},
        {"MoveTwoSeparateClipsIntoAThirdBin", &ProjectTests::Test_MoveTwoSeparateClipsIntoAThirdBin},
        {"CantMoveABinToABinItContains", &ProjectTests::Test_CantMoveABinToABinItContains},
        {"CantMoveASelectionToABinItContains", &ProjectTests::Test_CantMoveASelectionToABinItContains},
        {"ChangingASelectionAfterMovingDoesntAffectUndo",
         &ProjectTests::Test_ChangingASelectionAfterMovingDoesntAffectUndo},
        {"DeleteAnItemFromTheRoot", &ProjectTests::Test_DeleteAnItemFromTheRoot},
        {"DeleteFourItemsFromTheRoot", &ProjectTests::Test_DeleteFourItemsFromTheRoot},
        {"DeleteNestedItems", &ProjectTests::Test_DeleteNestedItems},
        {"CantDeleteTheSameItemTwice", &ProjectTests::Test_CantDeleteTheSameItemTwice},
        {"WriteAProjectToDisk", &ProjectTests::Test_WriteAProjectToDisk},
        {"LoadAProjectFromDisk", &ProjectTests::Test_LoadAProjectFromDisk},
        {"WriteAProjectToString", &ProjectTests::Test_WriteAProjectToString},
    });
    // clang-format on
}

void ProjectTests::Test_CreateProject() { ORX_CHECK(Bench().project != NULL); }

void ProjectTests::Test_GetTheRoot() { ORX_CHECK(Bench().root != NULL); }

void ProjectTests::Test_GetTheRootName()
{
    const IProjectItemRef root = Bench().root; // outlives its project
    ORX_CHECK(root->GetName() == ORX_STR("Root Bin"));
}

void ProjectTests::Test_CreateABin() { ORX_CHECK(NewBin(u"New Bin")->GetName() == ORX_STR("New Bin")); }

void ProjectTests::Test_CreateAClipItem() { ORX_CHECK(Bench().NewClip() != NULL); }

// A selection is printed as a container too, so an empty one must give an empty text.
void ProjectTests::Test_CreateAnItemSelection() { ORX_CHECK(Bench().Print(Select({})) == ""); }

void ProjectTests::Test_AddABinToAnItemSelection()
{
    const IProjectItemRef bin = NewBin(u"New Bin");
    ORX_CHECK(ItemsOf(Select({bin})) == Items{bin});
}

void ProjectTests::Test_AddAClipItemToAnItemSelection()
{
    Bench b;
    ORX_CHECK(b.Print(Select({b.NewClip()})) == "Clip1");
}

void ProjectTests::Test_CantAddAClipToAnItemSelectionTwice()
{
    Bench b;
    const IProjectItemRef clip = b.NewClip();
    const IProjectItemSelectionRef selection = Select({clip});
    // The second attempt must throw, and the check below sees that the clip is still there just
    // once.
    ORX_CHECK(Throws<exItemAlreadyInSelection>([&] { selection->AddItem(clip); }));
    ORX_CHECK(b.Print(selection) == "Clip1");
}

void ProjectTests::Test_AddFourClipsToAnItemSelection()
{
    Bench b;
    ORX_CHECK(b.Print(Select(b.NewClips(4))) == "Clip1 Clip2 Clip3 Clip4");
}

void ProjectTests::Test_AddAClipToTheRoot()
{
    Bench b;
    ORX_CHECK(b.Gives(Add(b.NewClip(), b.root), "Clip1"));
}

void ProjectTests::Test_AddABinToTheRoot()
{
    Bench b;
    const IProjectItemRef bin = NewBin(u"New Bin");
    ORX_CHECK(b.Gives(Add(bin, b.root), "New Bin()"));
    // The text shows only the name; this asks for the very bin that was added.
    ORX_CHECK(ItemsOf(b.root) == Items{bin});
}

void ProjectTests::Test_AddFourClipsToABin()
{
    Bench b;
    b.root = NewBin(u"New Bin"); // in no project
    // The bin is the root of the bench now, so only its contents appear in the text.
    ORX_CHECK(b.Gives(Add(Select(b.NewClips(4)), b.root), "Clip1 Clip2 Clip3 Clip4"));
}

void ProjectTests::Test_CantAddABinToItself()
{
    Bench b;
    b.root = NewBin(u"Bin");
    // The bin is the item and the target at once. This has a reason code of its own, though
    // running it throws the same exception as the deeper case.
    ORX_CHECK(b.Refuses(Add(b.root, b.root), kCannotAddAProjectItemToItself));
}

void ProjectTests::Test_CantAddABinToABinItContains()
{
    Bench b;
    b.root = NewBin(u"Bin A");
    const IProjectItemRef binB = NewBin(u"Bin B");
    // Bin B has to lie in Bin A before the next step can try the reverse.
    ORX_CHECK(b.Gives(Add(binB, b.root), "Bin B()"));
    // If this went through, the two bins would contain each other, and a walk down the tree would
    // find no end.
    ORX_CHECK(b.Refuses(Add(b.root, binB), kCannotAddAProjectItemToAnItemItContains));
}

// Does its undo and redo by hand, because the bench prints its clips by number and a new name
// would not show in the text.
void ProjectTests::Test_RenameAnItem()
{
    Bench b;
    const IProjectItemRef clip = b.NewClip();
    const IProjectItemActionsRef actions(clip);
    // The old name is kept as a value of its own before the rename, for the comparison after the
    // undo.
    const UTF16String oldName = clip->GetName(), newName = u"Candlestick";
    ORX::UInt32 whyNot = 0;
    ORX_CHECK(actions->QueryRenameItem(newName, whyNot) && whyNot == 0);
    b.executor->ExecuteAction(actions->CreateRenameItemAction(newName));
    ORX_CHECK(clip->GetName() == newName);
    b.executor->Undo();
    ORX_CHECK(clip->GetName() == oldName);
    b.executor->Redo();
    ORX_CHECK(clip->GetName() == newName);
}

void ProjectTests::Test_SetAnItemPropertyWithoutUndo()
{
    CheckTransientValue<ORX::UInt32>(IPropertiesRef(Bench().NewClip()), "long.property", 1500);
}

void ProjectTests::Test_SetAnItemPropertyWithUndo()
{
    CheckUndoableValue<ORX::UInt32>(IPropertiesRef(Bench().NewClip()), "long.prop", 66, {17, 33, 44, 55});
}

void ProjectTests::Test_MoveAClipFromTheRootToASubBin()
{
    Bench b;
    const IProjectItemRef bin = NewBin(u"New Bin"), clip = b.NewClip();
    ORX_CHECK(b.Gives(Add(Select({bin, clip}), b.root), "New Bin() Clip1"));
    // The clip must also disappear from the root, where the text would otherwise list it a second
    // time.
    ORX_CHECK(b.Gives(Move(clip, bin), "New Bin(Clip1)"));
}

void ProjectTests::Test_MoveThreeClipsFromOneBinToAnother()
{
    Bench b;
    const IProjectItemRef binA = NewBin(u"Bin A"), binB = NewBin(u"Bin B");
    const Items clips = b.NewClips(3);
    ORX_CHECK(b.Gives(Add(Select({binA, binB}), b.root), "Bin A() Bin B()"));
    ORX_CHECK(b.Gives(Add(Select(clips), binA), "Bin A(Clip1 Clip2 Clip3) Bin B()"));
    // The clips keep their order in the new bin, and undo has to bring them back to the old one in
    // that order.
    ORX_CHECK(b.Gives(Move(Select(clips), binB), "Bin A() Bin B(Clip1 Clip2 Clip3)"));
}

void ProjectTests::Test_MoveTwoSeparateClipsIntoAThirdBin()
{
    Bench b;
    const IProjectItemRef binA = NewBin(u"Bin A"), binB = NewBin(u"Bin B"), binC = NewBin(u"Bin C");
    const Items clips = b.NewClips(2);
    ORX_CHECK(b.Gives(Add(Select({binA, binB, binC}), b.root), "Bin A() Bin B() Bin C()"));
    ORX_CHECK(b.Gives(Add(clips[0], binA), "Bin A(Clip1) Bin B() Bin C()"));
    ORX_CHECK(b.Gives(Add(clips[1], binB), "Bin A(Clip1) Bin B(Clip2) Bin C()"));
    // The two clips come from different bins, so undo has to return each to its own: Clip1 to Bin
    // A and Clip2 to Bin B.
    ORX_CHECK(b.Gives(Move(Select(clips), binC), "Bin A() Bin B() Bin C(Clip1 Clip2)"));
}

void ProjectTests::Test_CantMoveABinToABinItContains()
{
    Bench b;
    const IProjectItemRef binA = NewBin(u"Bin A"), binB = NewBin(u"Bin B");
    ORX_CHECK(b.Gives(Add(binA, b.root), "Bin A()"));
    ORX_CHECK(b.Gives(Add(binB, binA), "Bin A(Bin B())"));
    // A move is refused for the same reason as an add, although the item would leave its old
    // place.
    ORX_CHECK(b.Refuses(Move(binA, binB), kCannotAddAProjectItemToAnItemItContains));
}

void ProjectTests::Test_CantMoveASelectionToABinItContains()
{
    Bench b;
    const IProjectItemRef binA = NewBin(u"Bin A"), binB = NewBin(u"Bin B"), binC = NewBin(u"Bin C");
    ORX_CHECK(b.Gives(Add(Select({binA, binC}), b.root), "Bin A() Bin C()"));
    ORX_CHECK(b.Gives(Add(binB, binA), "Bin A(Bin B()) Bin C()"));
    // Only Bin A contains the target; Bin C could have moved by itself. One such item refuses the
    // whole selection, and Bin C must stay where it is.
    ORX_CHECK(b.Refuses(Move(Select({binA, binC}), binB), kCannotAddAProjectItemToAnItemItContains));
}

void ProjectTests::Test_ChangingASelectionAfterMovingDoesntAffectUndo()
{
    Bench b;
    const IProjectItemRef binA = NewBin(u"Bin A"), binB = NewBin(u"Bin B");
    const Items clips = b.NewClips(3);
    ORX_CHECK(b.Gives(Add(Select({binA, binB}), b.root), "Bin A() Bin B()"));
    ORX_CHECK(b.Gives(Add(Select(clips), binA), "Bin A(Clip1 Clip2 Clip3) Bin B()"));
    // Kept in a variable so that it can be changed after the move.
    const IProjectItemSelectionRef moved = Select(clips);
    // The selection loses Clip1 after the move and before the undo. An action that still read the
    // live selection would bring back only Clip2 and Clip3, and the comparison with the earlier
    // state would fail.
    ORX_CHECK(b.Gives(Move(moved, binB), "Bin A() Bin B(Clip1 Clip2 Clip3)", [&] { moved->RemoveItem(clips[0]); }));
}

void ProjectTests::Test_DeleteAnItemFromTheRoot()
{
    Bench b;
    const IProjectItemRef bin = NewBin(u"New Bin");
    ORX_CHECK(b.Gives(Add(bin, b.root), "New Bin()"));
    ORX_CHECK(b.Gives(Delete(bin), ""));
}

void ProjectTests::Test_DeleteFourItemsFromTheRoot()
{
    Bench b;
    const IProjectItemSelectionRef clips = Select(b.NewClips(4));
    ORX_CHECK(b.Gives(Add(clips, b.root), "Clip1 Clip2 Clip3 Clip4"));
    // The same selection serves for adding and deleting, as running an edit leaves its items in
    // it.
    ORX_CHECK(b.Gives(Delete(clips, b.project), ""));
}

void ProjectTests::Test_DeleteNestedItems()
{
    Bench b;
    const IProjectItemRef binA = NewBin(u"Bin A"), binB = NewBin(u"Bin B");
    ORX_CHECK(b.Gives(Add(binA, b.root), "Bin A()"));
    ORX_CHECK(b.Gives(Add(binB, binA), "Bin A(Bin B())"));
    // Bin B goes with Bin A and is also selected itself. The delete has to cope with that overlap,
    // and undo has to give back "Bin A(Bin B())" and not two bins side by side.
    ORX_CHECK(b.Gives(Delete(Select({binA, binB}), b.project), ""));
}

void ProjectTests::Test_CantDeleteTheSameItemTwice()
{
    Bench b;
    const IProjectItemRef clip = b.NewClip();
    ORX_CHECK(b.Gives(Add(clip, b.root), "Clip1"));
    const ICompoundActionRef twice = CreateCompoundAction();
    const IActionRef deleteItemAction = Delete(clip).action;
    twice->AddAction(deleteItemAction);
    // The same action a second time: when its turn comes, the first has already taken the clip out
    // of the root, so it finds no container and throws.
    twice->AddAction(deleteItemAction);
    ORX_CHECK(Throws<exProjectItemNotInAContainer>([&] { b.executor->ExecuteAction(IActionRef(twice)); }));
    // The delete that had succeeded must be taken back when the second one fails, so the compound
    // leaves the tree as it found it.
    ORX_CHECK(b.Print(b.root) == "Clip1");
}

void ProjectTests::Test_WriteAProjectToDisk()
{
    const ScratchFile file;
    ORX_CHECK(ORX::ResultSucceeded(CreateAProjectToSerialize()->Save(file.path, true, nullptr)));
    // Looks only for a file that is not empty; what is in it is checked by the loading case.
    ORX::UInt64 size = 0;
    ORX_CHECK(ORX::ResultSucceeded(ORX::File::SizeOnDisk(file.path, size)) && size > 0);
}

void ProjectTests::Test_LoadAProjectFromDisk()
{
    const ScratchFile file;
    // Saves a file of its own, so this case does not depend on another having run before.
    ORX_CHECK(ORX::ResultSucceeded(CreateAProjectToSerialize()->Save(file.path, true, nullptr)));
    ORX::ORXUnknownRef loaded; // not by the backend, which would make the project's scratch disks the user's
    ORX_CHECK(ORX::ResultSucceeded(ProjectLoader::LoadProject(file.path, nullptr, loaded)));
    CheckSerializedProject(IProjectRef(loaded));
}

void ProjectTests::Test_WriteAProjectToString()
{
    std::string document;
    ORX_CHECK(ORX::ResultSucceeded(CreateAProjectToSerialize()->SaveToString(nullptr, document)));
    ORX::ORXUnknownRef loaded;
    // The loader is given the key of the document's root object, here a project and not a bare
    // property map.
    ORX_CHECK(ORX::ResultSucceeded(Serializer::LoadFromString(document, Key("Project"), nullptr, loaded)));
    CheckSerializedProject(IProjectRef(loaded));
}

} // namespace BE
