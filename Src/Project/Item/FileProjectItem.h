/*
 * Holds the full path of a file as a project item. The constructor takes the item's name from the
 * end of the path; from then on name and path are separate values, and both are stored.
 */
#pragma once
#include "BE/Project/IFileProjectItem.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "Project/Item/ProjectItemActions.h"

namespace BE {

class FileProjectItem final : public IFileProjectItem,
                              public ProjectItem,
                              public ProjectItemActions,
                              public Stored<FileProjectItem> {
    ORX_BROKERED_OBJECT(FileProjectItem, ProjectItem, IFileProjectItem, ProjectItemActions, StoredObject)
public:
    static constexpr StoredClass kClass{kFileProjectItemClassID, "FileProjectItem", 1};

    explicit FileProjectItem(const kelcore::UTF16String& inFullPath = {});

    kelcore::UTF16String GetFullPath() const override { return mFullPath; }
    // Leaves the item's name as it was.
    void SetFullPath(const kelcore::UTF16String& inFullPath) override { mFullPath = inFullPath; }
    ProjectItemType GetType() const override { return kProjectItemType_File; }
    // Built from the path alone: an item for C:\a\b.txt that was renamed to x gives a copy named
    // b.txt.
    IProjectItemRef Clone() override { return ORX::NewInstance<FileProjectItem>(mFullPath); }
    void Serialize(Archive& ar) override;

private:
    kelcore::UTF16String mFullPath;
};

} // namespace BE
