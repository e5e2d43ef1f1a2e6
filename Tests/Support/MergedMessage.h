#pragma once
#include <gtest/gtest.h>

#include "Core/MessagePoolers.h"

namespace BE {

// What becomes of messages that one node sends one after the other.
template <class Kept>
std::shared_ptr<Kept> Merge(const MessagePoolerBase& inPooler, const std::vector<MessagePtr>& inMessages)
{
    MessagePtr kept;
    for (const MessagePtr& message : inMessages) {
        kept = kept ? inPooler.Combine(kept, message->Clone()) : inPooler.Prepare(message->Clone());
    }
    EXPECT_EQ(kept->GetMessageID(), Kept::GetID());
    return std::static_pointer_cast<Kept>(kept);
}

} // namespace BE
