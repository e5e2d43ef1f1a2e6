/*
 * Declares the bin at the top of a project. SetProject tells it which project that is, and its
 * name, and so the beginning of the paths below it, comes from there.
 */
#pragma once
#include "BE/Project/IProject.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "Project/Item/Bin.h"

namespace BE {

// The top bin. It bears the name of its project for as long as that lives.
class RootProjectItem final : public Bin, public Stored<RootProjectItem> {
    ORX_BROKERED_OBJECT(RootProjectItem, Bin, StoredObject, RootProjectItem)
    ORX_INTERFACE_ID(RootProjectItem, "6fa82c41-d9e7-4b30-8a5c-13e4f7b09d62")
    static constexpr StoredClass kClass{kRootProjectItemClassID, "RootProjectItem", 1, 0, true};

    using Bin::Bin;
    void SetProject(const IProjectRef& inProject);

    ProjectItemType GetType() const override { return kProjectItemType_Root; }
    kelcore::UTF16String GetName() const override;
    // Asks no parent. The paths of items below build on this one, so they begin with the backslash
    // too.
    kelcore::UTF16String GetPath() const override { return u"\\" + GetName(); }
    IProjectItemRef Clone() override { return CloneAs<RootProjectItem>(); }
    void Serialize(Archive& ar) override { SerializeBin(ar); }

private:
    // Weak, so that the bin does not keep its project alive.
    ORX::WeakReference mProject;
};

} // namespace BE
