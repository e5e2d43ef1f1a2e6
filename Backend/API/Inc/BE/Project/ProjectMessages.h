#pragma once
#include "BE/Core/ChangeMessages.h"
#include "BE/Project/IProject.h"
#include "BE/Project/IProjectItem.h"

namespace BE {

struct ProjectNameChangedMessage : ChangeMessage<ProjectNameChangedMessage, IProjectRef> {
    using Base::Base;
};
struct ProjectSettingsChangedMessage : ChangeMessage<ProjectSettingsChangedMessage, IProjectRef> {
    using Base::Base;
};

// The project may have become dirty, or clean.
struct ProjectDirtyMessage : ChangeMessage<ProjectDirtyMessage, IProjectRef> {
    using Base::Base;
};

struct ProjectItemRenamedMessage : ChangeMessage<ProjectItemRenamedMessage, IProjectItemRef> {
    using Base::Base;
};

// The clip of an item changed. Listeners hear of all such items at once, in the plural message.
struct ProjectItemClipChangedMessage : ChangeMessage<ProjectItemClipChangedMessage, IProjectItemRef> {
    using Base::Base;
};
struct ProjectItemsClipChangedMessage
    : PluralChangeMessage<ProjectItemsClipChangedMessage, ProjectItemClipChangedMessage> {
    using Base::Base;
};

struct ProjectItemPlacement {
    IProjectItemRef item;
    IProjectItemRef parent; // empty when what holds the item is no item itself
    bool operator==(const ProjectItemPlacement&) const = default;
};

// Items came into bins or left them. A bin stands for all that came or left with it.
struct ProjectStructureChangedMessage : ORX::MessageImpl<ProjectStructureChangedMessage> {
    using Placements = std::vector<ProjectItemPlacement>;
    ProjectStructureChangedMessage(Placements inAdded, Placements inRemoved)
        : added(std::move(inAdded)), removed(std::move(inRemoved))
    {}
    Placements added, removed;
};

} // namespace BE
