#pragma once
#include "BE/Core/ChangeMessages.h"
#include "BE/Project/IProjectItem.h"

namespace BE {

struct ProjectItemRenamedMessage : ChangeMessage<ProjectItemRenamedMessage, IProjectItemRef> {
    using ChangeMessage::ChangeMessage;
};

// The clip of an item changed. Listeners hear of all such items at once, in the plural message.
struct ProjectItemClipChangedMessage : ChangeMessage<ProjectItemClipChangedMessage, IProjectItemRef> {
    using ChangeMessage::ChangeMessage;
};
struct ProjectItemsClipChangedMessage : PluralChangeMessage<ProjectItemsClipChangedMessage, ProjectItemClipChangedMessage> {
    using PluralChangeMessage::PluralChangeMessage;
};

struct ProjectItemPlacement {
    IProjectItemRef item;
    IProjectItemRef parent;                                         // empty when what holds the item is no item itself
    bool operator==(const ProjectItemPlacement&) const = default;
};

// Items came into bins or left them. A bin stands for all that came or left with it.
struct ProjectStructureChangedMessage : ORX::MessageImpl<ProjectStructureChangedMessage> {
    using Placements = std::vector<ProjectItemPlacement>;
    ProjectStructureChangedMessage(Placements inAdded, Placements inRemoved)
        : added(std::move(inAdded)), removed(std::move(inRemoved)) {}
    Placements added, removed;
};

} // namespace BE
