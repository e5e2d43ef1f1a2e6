/*
 * Runs small edits of one number through an executor and checks both the number and the undo
 * history after each stage. Counter ties these together: it owns the number and the executor,
 * makes the actions, and compares the state with what is expected in Shows. The number starts at
 * 17 and each simple action adds one, so a value tells how many edits are in effect. Each case
 * builds its own Counter, so no history passes from one case to the next.
 */
#include "TestCode/UndoTests.h"

#include "BE/Core/ClassIDs.h"
#include "BE/Core/ICompoundAction.h"
#include "ORX/ClassFactory.h"
#include "TestCode/MethodSuite.h"
#include "TestCode/TestExecutor.h"
#include "TestCode/Throws.h"

namespace BE {

namespace {

struct exThisActionAlwaysThrows : ORX::Exception {
    exThisActionAlwaysThrows() noexcept : Exception("BE: Unit Test: This action always throws.") {}
};

// Works through a pointer, so the number must outlive each action that refers to it. Do and Undo
// are exact opposites and depend on no earlier value, which lets an action be built long before it
// is executed.
struct MyAction {
    ORX::SInt32* mValue;

    void Do() const { ++*mValue; }
    void Undo() const { --*mValue; }
};

struct MyThrowingAction {
    void Do() const { throw exThisActionAlwaysThrows(); }
    void Undo() const {}
};

// Children are added in list order. The compound is an action itself, so the executor can take the
// whole list as a single entry.
IActionRef Compound(std::initializer_list<IActionRef> inChildren)
{
    const ICompoundActionRef myCompoundAction(ORX::CreateClassInstanceRef(kCompoundActionClassID));
    ORX_CHECK(myCompoundAction != NULL);
    for (const IActionRef& child : inChildren) myCompoundAction->AddAction(child);
    return IActionRef(myCompoundAction);
}

struct History {
    std::size_t back = 0, forward = 0; // entries that can be undone, and redone
};

// Its actions keep the address of value, so a Counter must stay where it is while they are in use.
// The executor is declared after value and is therefore destroyed before it.
struct Counter {
    ORX::SInt32 value = 17;
    const IExecutorRef executor = CreateTestExecutor();

    IActionRef AddOne() { return CreateAction(MyAction{&value}); }
    IActionRef AddThree() { return Compound({AddOne(), AddOne(), AddOne()}); }
    // The throwing child stands between two good ones, so one edit has been made when the
    // exception comes and one has not been tried.
    IActionRef FailHalfWay() { return Compound({AddOne(), CreateAction(MyThrowingAction{}), AddOne()}); }

    void Increment(int inTimes = 1)
    {
        for (int i = 0; i < inTimes; ++i) executor->ExecuteAction(AddOne());
    }

    // The executor and its undo stack must agree on whether there is a way back and forward. The
    // stack lists both directions together, so {.back = 3, .forward = 3} expects six infos; the
    // flags only tell whether a side is empty.
    bool Shows(ORX::SInt32 inValue, History inHistory) const
    {
        const IUndoStackRef undoStack = executor->GetUndoStack();
        const bool canGoBack = inHistory.back > 0, canGoForward = inHistory.forward > 0;
        return value == inValue && executor->CanUndo() == canGoBack && undoStack->CanGoBack() == canGoBack &&
               executor->CanRedo() == canGoForward && undoStack->CanGoForward() == canGoForward &&
               undoStack->GetUndoInfos().size() == inHistory.back + inHistory.forward;
    }
};

} // namespace

ORX::TestSuite* UndoTests::CreateSuite()
{
    // clang-format off
    return MakeMethodSuite<UndoTests>("undo", {
        {"AddAnAction", &UndoTests::Test_AddAnAction},
        {"UndoAnAction", &UndoTests::Test_UndoAnAction},
        {"RedoAnAction", &UndoTests::Test_RedoAnAction},
        {"AddMultipleActions", &UndoTests::Test_AddMultipleActions},
        {"AddACompoundAction", &UndoTests::Test_AddACompoundAction},
        {"UndoACompoundAction", &UndoTests::Test_UndoACompoundAction},
        {"RedoACompoundAction", &UndoTests::Test_RedoACompoundAction},
        {"AddAThrowingCompoundAction", &UndoTests::Test_AddAThrowingCompoundAction},
        {"MultipleUndosAndRedos", &UndoTests::Test_MultipleUndosAndRedos},
        {"ExceedTheMaxUndoDepth", &UndoTests::Test_ExceedTheMaxUndoDepth},
        {"CantCreateACircularCompoundAction", &UndoTests::Test_CantCreateACircularCompoundAction},
        {"SetMaxUndoDepthToZero", &UndoTests::Test_SetMaxUndoDepthToZero},
    });
    // clang-format on
}

void UndoTests::Test_AddAnAction()
{
    Counter counter;
    counter.Increment();
    ORX_CHECK(counter.Shows(18, {.back = 1}));
}

void UndoTests::Test_UndoAnAction()
{
    Counter counter;
    counter.Increment();
    ORX_CHECK(counter.Shows(18, {.back = 1}));
    counter.executor->Undo();
    ORX_CHECK(counter.Shows(17, {.forward = 1}));
}

void UndoTests::Test_RedoAnAction()
{
    Counter counter;
    counter.Increment();
    ORX_CHECK(counter.Shows(18, {.back = 1}));
    counter.executor->Undo();
    counter.executor->Redo();
    ORX_CHECK(counter.Shows(18, {.back = 1}));
}

void UndoTests::Test_AddMultipleActions()
{
    Counter counter;
    counter.Increment(5);
    ORX_CHECK(counter.Shows(22, {.back = 5}));
}

void UndoTests::Test_AddACompoundAction()
{
    Counter counter;
    counter.executor->ExecuteAction(counter.AddThree());
    ORX_CHECK(counter.Shows(20, {.back = 1}));
}

void UndoTests::Test_UndoACompoundAction()
{
    Counter counter;
    counter.executor->ExecuteAction(counter.AddThree());
    counter.executor->Undo();
    ORX_CHECK(counter.Shows(17, {.forward = 1}));
}

void UndoTests::Test_RedoACompoundAction()
{
    Counter counter;
    counter.executor->ExecuteAction(counter.AddThree());
    counter.executor->Undo();
    counter.executor->Redo();
    ORX_CHECK(counter.Shows(20, {.back = 1}));
}

void UndoTests::Test_AddAThrowingCompoundAction()
{
    Counter counter;
    ORX_CHECK(Throws<exThisActionAlwaysThrows>([&] { counter.executor->ExecuteAction(counter.FailHalfWay()); }));
    // The first child had raised 17 to 18 before the second threw. Seeing 17 again with an empty
    // history shows that the compound took its finished part back and that the failed action was
    // not recorded.
    ORX_CHECK(counter.Shows(17, {}));
}

void UndoTests::Test_MultipleUndosAndRedos()
{
    Counter counter;
    // Built while the number is 17 but executed at 20, where it has to give 23.
    const IActionRef addThree = counter.AddThree();
    counter.Increment();
    ORX_CHECK(counter.Shows(18, {.back = 1}));
    counter.executor->Undo();
    ORX_CHECK(counter.Shows(17, {.forward = 1}));
    counter.executor->Redo();
    ORX_CHECK(counter.Shows(18, {.back = 1}));
    counter.Increment(2);
    ORX_CHECK(counter.Shows(20, {.back = 3}));
    counter.executor->ExecuteAction(addThree);
    counter.Increment(2);
    ORX_CHECK(counter.Shows(25, {.back = 6}));
    // Takes back two single edits and then the compound: 25, 24, 23, 20. The compound counts as
    // one step, although it changes the number by three.
    for (int i = 0; i < 3; ++i) counter.executor->Undo();
    ORX_CHECK(counter.Shows(20, {.back = 3, .forward = 3}));
    counter.executor->Redo();
    ORX_CHECK(counter.Shows(23, {.back = 4, .forward = 2}));
    // A new edit after an undo drops what could still be redone: four entries back and two forward
    // become five back and none forward.
    counter.Increment();
    ORX_CHECK(counter.Shows(24, {.back = 5}));
}

void UndoTests::Test_ExceedTheMaxUndoDepth()
{
    Counter counter;
    const IUndoStackRef undoStack = counter.executor->GetUndoStack();
    undoStack->SetMaxUndoDepth(10);
    ORX_CHECK(undoStack->GetMaxUndoDepth() == 10);
    // Twelve edits bring 17 to 29, but only ten entries are kept. Dropping the two oldest must not
    // undo them, and neither must Clear below.
    counter.Increment(12);
    ORX_CHECK(counter.Shows(29, {.back = 10}));
    undoStack->Clear();
    ORX_CHECK(counter.Shows(29, {}));
    counter.Increment();
    ORX_CHECK(counter.Shows(30, {.back = 1}));
}

void UndoTests::Test_CantCreateACircularCompoundAction()
{
    Counter counter;
    const IActionRef outer = counter.AddThree(), inner = counter.FailHalfWay();
    // Once inner is a child of outer, adding outer to inner would close a loop, and that second
    // call has to throw. Neither compound is executed here, so the throwing child plays no part.
    ICompoundActionRef(outer)->AddAction(inner);
    ORX_CHECK(Throws<exCantCreateCircularAction>([&] { ICompoundActionRef(inner)->AddAction(outer); }));
}

void UndoTests::Test_SetMaxUndoDepthToZero()
{
    Counter counter;
    const IUndoStackRef undoStack = counter.executor->GetUndoStack();
    undoStack->SetMaxUndoDepth(0);
    ORX_CHECK(undoStack->GetMaxUndoDepth() == 0);
    // With a depth of zero an edit still takes effect, but leaves nothing to undo.
    counter.Increment();
    ORX_CHECK(counter.Shows(18, {}));
    counter.Increment();
    ORX_CHECK(counter.Shows(19, {}));
}

} // namespace BE
