#pragma once
#include "BE/Project/ProjectMessages.h"
#include "Core/MessagePoolers.h"

namespace BE {

// An item that comes into a bin and leaves it again is not mentioned, and neither is one whose bin is.
class ProjectStructureChangedMessagePooler final : public SimpleMessagePooler<ProjectStructureChangedMessage> {
public:
    MessagePtr Prepare(MessagePtr inMessage) const override;

private:
    void Merge(ProjectStructureChangedMessage& ioKept, const ProjectStructureChangedMessage& inSent) const override;
};

} // namespace BE
