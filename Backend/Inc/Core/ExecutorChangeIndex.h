#pragma once
#include <atomic>

#include "BE/Core/ChangeMessages.h"
#include "Core/Node.h"

namespace BE {

// Numbers the states of a document. Every execution leads to a number that was never used before; undo and redo lead
// back to the numbers of the states that they restore.
class ExecutorChangeIndex final : public NodeWithNoChildren {
    ORX_OBJECT(ExecutorChangeIndex, NodeWithNoChildren, ExecutorChangeIndex)
    ORX_INTERFACE_ID(ExecutorChangeIndex, "0f6c6275-225e-4c62-98c7-2ca8701be7bc")
    ExecutorChangeIndex() : NodeWithNoChildren("ExecutorChangeIndex") {}

    ORX::UInt32 GetIndex() const { return mIndex; }
    void SetIndex(ORX::UInt32 inIndex);
    ORX::UInt32 TakeNextIndex() { return mNextIndex++; }

private:
    std::atomic<ORX::UInt32> mIndex{0}, mNextIndex{1};
};
using ExecutorChangeIndexRef = ORX::InterfaceRef<ExecutorChangeIndex>;

struct ChangeIndexChangedMessage : ChangeMessage<ChangeIndexChangedMessage, ExecutorChangeIndexRef> {
    using Base::Base;
};

// The step that moves the index belongs to the execution like any other.
struct UpdateIndexAction {
    ExecutorChangeIndexRef mChangeIndex;

    void Commit(ITransaction& transaction) const;
};

} // namespace BE
