#pragma once
#include "BE/Core/ChangeMessages.h"
#include "BE/Core/IExecutor.h"

namespace BE {

// The document is in another state: edited, undone or redone. It reaches the nodes above the executor and no station;
// listeners hear ProjectDirtyMessage.
struct ExecutorChangeIndexChangedMessage : ChangeMessage<ExecutorChangeIndexChangedMessage, IExecutorRef> {
    using Base::Base;
};

} // namespace BE
