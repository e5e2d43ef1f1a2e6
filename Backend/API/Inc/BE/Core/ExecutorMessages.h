#pragma once
#include "BE/Core/ChangeMessages.h"
#include "BE/Core/IExecutor.h"

namespace BE {

// The document is in another state: edited, undone or redone. Heard on the station of IExecutor::GetExecutor.
struct ExecutorChangeIndexChangedMessage : ChangeMessage<ExecutorChangeIndexChangedMessage, IExecutorRef> {
    using Base::Base;
};

} // namespace BE
