#pragma once
#include "Project/Item/ProjectItem.h"

namespace BE {

// The part of an item that can be renamed and deleted: of every item but the root bin.
class ProjectItemActions : public IProjectItemActions {
    ORX_PART(ProjectItemActions, IProjectItemActions)
public:
    explicit ProjectItemActions(ProjectItem& inItem) : mItem(inItem) {}

    bool QueryRenameItem(const kelcore::UTF16String&, ORX::UInt32&) const override { return true; }
    IActionRef CreateRenameItemAction(const kelcore::UTF16String& inNewName) override;
    bool QueryDeleteItem(ORX::UInt32& outWhyNot) const override;
    IActionRef CreateDeleteItemAction() override;

private:
    ProjectItem& mItem; // the same object
};

} // namespace BE
