/*
 * Gives tests a small node tree: a node with children and one integer, and a document root that
 * carries an executor. SetValue stores the number and then sends the message, so a listener that
 * asks for the value gets the new one. The undoable path uses the same getter and setter through
 * CreateSetValueAction. What children report ends in onChildMessage, if a test has set it.
 */
#pragma once
#include <functional>

#include "BE/Core/ChangeMessages.h"
#include "Core/Executor.h"

namespace BE {

class TestNode;
using TestNodeRef = ORX::InterfaceRef<TestNode>;

struct TestNodeChangedMessage : ChangeMessage<TestNodeChangedMessage, TestNodeRef> {
    using Base::Base;
};

// A node with children and one undoable value.
class TestNode : public Node {
    ORX_OBJECT(TestNode, Node, TestNode)
    ORX_INTERFACE_ID(TestNode, "b0a0f3d5-64a9-4b52-8b32-6f4c5a8a0a11")
    explicit TestNode(std::string inName = "") : Node("TestNode"), mName(std::move(inName)) {}
    // Unlinks the children here, since mChildren is gone by the time the base destructor runs.
    ~TestNode() override { RemoveChildNodes(*this, mChildren.begin(), mChildren.end()); }

    const std::string& GetName() const { return mName; }

    void Add(const INodePrivateRef& inChild)
    {
        mChildren.push_back(inChild);
        AddChild(inChild, false);
    }
    void Remove(const INodePrivateRef& inChild)
    {
        RemoveChild(inChild);
        // Erases every entry equal to the child, so one Remove also clears a child that was added
        // twice.
        std::erase(mChildren, inChild);
    }
    void GetChildren(bool, NodeList& ioChildren) const override
    {
        ioChildren.insert(ioChildren.end(), mChildren.begin(), mChildren.end());
    }

    int GetValue() const { return mValue; }
    void SetValue(int inValue)
    {
        mValue = inValue;
        SendMessage(TestNodeChangedMessage(this));
    }
    IActionRef CreateSetValueAction(int inValue);

    std::function<void(const ORX::Message&)> onChildMessage;

private:
    void OnChildMessage(const ORX::Message& inMessage) override
    {
        if (onChildMessage) onChildMessage(inMessage);
    }

    const std::string mName;
    NodeList mChildren;
    int mValue = 0;
};

using SetTestValueAction = SetAction<&TestNode::GetValue, &TestNode::SetValue>;
inline IActionRef TestNode::CreateSetValueAction(int inValue)
{
    return CreateAction(SetTestValueAction{this, inValue});
}

// The root of a document with an executor; gives IDs from 1 on.
class TestDocument : public TestNode {
public:
    TestDocument() : TestNode("document")
    {
        SetRoot(this);
        // Members are initialised before the constructor body, so the executor exists when it
        // becomes the first child.
        Add(mExecutor);
    }

    IExecutorRef GetExecutor() override { return mExecutor; }
    ORX::SInt64 NewNodeID() override { return ++mLastID; }

private:
    const ORX::InterfaceRef<Executor> mExecutor = ORX::NewInstance<Executor>();
    ORX::SInt64 mLastID = 0;
};
using TestDocumentRef = ORX::InterfaceRef<TestDocument>;

} // namespace BE
