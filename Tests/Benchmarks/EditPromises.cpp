/*
 * Times basic work on a tree of test nodes: changing a child, adding nodes, and releasing or
 * removing nodes that share a child. Each body runs with two sizes that form the sides of a
 * promise. Apart from the edit of one child, both sides handle the same number of nodes in total,
 * so a ratio well above 1 means a cost that grows faster than the work.
 */
#include "BE/Core/Action.h"
#include "Promise.h"
#include "Support/TestNode.h"

namespace BE {
namespace {

// An edit of one child of a parent that has many.
void EditOneOf(benchmark::State& ioState, int inSiblings)
{
    const auto document = ORX::NewInstance<TestDocument>();
    const auto parent = ORX::NewInstance<TestNode>(), child = ORX::NewInstance<TestNode>();
    document->Add(parent);
    parent->Add(child);
    // Starts at 1 because the edited child is already there: 10 siblings means 10 children in all.
    for (int i = 1; i < inSiblings; ++i) parent->Add(ORX::NewInstance<TestNode>());
    int value = 0;
    // The value rises with each iteration, so no edit sets what is already set.
    for (auto _ : ioState) document->ExecuteAction(child->CreateSetValueAction(++value));
}
void EditOneOf10000(benchmark::State& ioState) { EditOneOf(ioState, 10000); }
void EditOneOf10(benchmark::State& ioState) { EditOneOf(ioState, 10); }
const Promise sEdit{"edit one of 10,000 children / one of 10", EditOneOf10000, EditOneOf10, 1.5};

struct AddNodesAction {
    TestNodeRef mParent;
    int mCount;

    void Commit(ITransaction& transaction) const
    {
        for (int i = 0; i < mCount; ++i) {
            const TestNodeRef child = ORX::NewInstance<TestNode>();
            // Both steps outlive Commit, since undo may call them later. They therefore hold the
            // parent and child by value; the copy named parent also keeps the lambdas from
            // capturing this, the action.
            transaction.AddUndoable([=, parent = mParent] { parent->Add(child); },
                                    [=, parent = mParent] { parent->Remove(child); });
            transaction.AddAction(SetTestValueAction{child, i});
        }
    }
};

// 10,000 additions below a new parent, in actions of a given size.
void Add(benchmark::State& ioState, int inPerAction)
{
    for (auto _ : ioState) {
        // Each round has a document of its own, which is also the parent. With 1,000 per action
        // that makes ten documents of 1,000 nodes, with 10,000 a single one.
        for (int i = 0; i < 10000; i += inPerAction) {
            const auto document = ORX::NewInstance<TestDocument>();
            document->ExecuteAction(CreateAction(AddNodesAction{document, inPerAction}));
            document->ClearUndoStack();
        }
    }
}
void AddInOneAction(benchmark::State& ioState) { Add(ioState, 10000); }
void AddInTenActions(benchmark::State& ioState) { Add(ioState, 1000); }
const Promise sAddition{"add 10,000 nodes in one action / in ten", AddInOneAction, AddInTenActions, 1.5};

// 40,000 cuts, and as many media as it takes to give each that many of them. So both sides of a promise fill the same
// memory, and only the number of parents differs.
TestNodeRef CreateCuts(int inParents)
{
    const auto top = ORX::NewInstance<TestNode>();
    TestNodeRef shared;
    for (int i = 0; i < 40000; ++i) {
        // Begins a new shared node after every inParents cuts: 4,000 gives ten of them, at 0,
        // 4,000, 8,000 and so on, while 40,000 gives one.
        if (i % inParents == 0) shared = ORX::NewInstance<TestNode>();
        const auto parent = ORX::NewInstance<TestNode>();
        parent->Add(shared);
        top->Add(parent);
    }
    return top;
}

template <int kParents>
void ReleaseParents(benchmark::State& ioState)
{
    for (auto _ : ioState) {
        ioState.PauseTiming();
        // Built with the clock stopped but destroyed at the end of the loop body, after the clock
        // runs again. So only the release is measured.
        const TestNodeRef top = CreateCuts(kParents);
        ioState.ResumeTiming();
    }
}
const Promise sRelease{"release 40,000 parents of one node / 4,000 of ten", ReleaseParents<40000>, ReleaseParents<4000>,
                       1.5};

template <int kParents>
void RemoveParents(benchmark::State& ioState)
{
    const auto document = ORX::NewInstance<TestDocument>();
    // This reference keeps the nodes alive after Remove, so the loop measures joining and leaving
    // the document, without any release.
    const TestNodeRef top = CreateCuts(kParents);
    for (auto _ : ioState) {
        document->Add(top);
        document->Remove(top);
    }
}
const Promise sRemoval{"remove 40,000 parents of one node / 4,000 of ten", RemoveParents<40000>, RemoveParents<4000>,
                       1.5};

} // namespace
} // namespace BE
