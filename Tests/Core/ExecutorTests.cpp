/*
 * Runs an undoable action against a minimal document. The document is its own root and owns the
 * executor as a child, and the action changes its value through a getter and setter pair.
 */
#include <gtest/gtest.h>

#include "Core/Executor.h"

namespace BE::ExecutorTests {

// A root with one value, which can be made to fail.
class Document final : public Node {
    ORX_OBJECT(Document, Node, Document)
    ORX_INTERFACE_ID(Document, "b0a0f3d5-64a9-4b52-8b32-6f4c5a8a0a11")
    Document() : Node("Document")
    {
        SetRoot(this);
        AddChild(mExecutor, true);
    }
    // Detaches the executor while it is still alive, as members are destroyed after this body has
    // run.
    ~Document() override { RemoveChild(mExecutor); }

    IExecutorRef GetExecutor() override { return IExecutorRef(mExecutor); }
    void GetChildren(bool, NodeList& ioChildren) const override { ioChildren.emplace_back(mExecutor); }

    int GetValue() const { return mValue; }
    void SetValue(int inValue)
    {
        // Throws before the assignment, so a refused value leaves the old one in place.
        if (inValue < 0) throw std::runtime_error("negative");
        mValue = inValue;
    }

private:
    const ORX::InterfaceRef<Executor> mExecutor = ORX::NewInstance<Executor>();
    int mValue = 0;
};
using DocumentRef = ORX::InterfaceRef<Document>;
using SetValueAction = SetAction<&Document::GetValue, &Document::SetValue>;

TEST(Executor, UndoesAndRedoes)
{
    const auto document = ORX::NewInstance<Document>();
    const IExecutorRef executor(document);
    // The value goes from 0 to 17. Undo must bring back the 0 that was there before, and redo the
    // 17.
    EXPECT_EQ(executor->ExecuteAction(CreateAction(SetValueAction{document, 17})), 0);
    EXPECT_EQ(document->GetValue(), 17);
    executor->Undo();
    EXPECT_EQ(document->GetValue(), 0);
    executor->Redo();
    EXPECT_EQ(document->GetValue(), 17);
}

} // namespace BE::ExecutorTests
