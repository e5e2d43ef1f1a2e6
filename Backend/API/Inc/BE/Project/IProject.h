#pragma once
#include <string>
#include <vector>

#include "BE/Core/Action.h"
#include "BE/Host/Progress.h"
#include "BE/Project/IProjectItem.h"
#include "BE/Sequence/ISequence.h"
#include "kelcore/String.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

enum CompileSettingsType : ORX::SInt32;
struct ICompileSettings;
struct INode;
struct IProjectItemSelection;
struct IProjectLoadSupport;
struct IProjectSettings;
struct IWorkspaceSettings;

// A document: its bins, sequences and settings. It also answers IExecutor, with the history of all its edits. A
// progress may be empty everywhere.
struct IProject : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IProject, "e11b087f-18f2-450e-a711-9ecaf3f73f76")
    using SelectionRef = ORX::InterfaceRef<IProjectItemSelection>;

    // The name is the file part of the path. Until the first save both are the name given at creation.
    virtual kelcore::UTF16String GetPath() const = 0;
    virtual kelcore::UTF16String GetName() const = 0;

    // Files. Only a save that sets the path makes the project clean. Previews that a text names outlive the project, as
    // those of a file do.
    virtual ORX::Result SaveToString(const IProgressRef& inProgress, std::string& outText) = 0;
    virtual ORX::Result Save(const kelcore::UTF16String& inFilePath, bool inSetAsProjectPath,
                             const IProgressRef& inProgress) = 0;
    virtual ORX::UInt32 GetObjectCount() = 0;
    // The host calls it once after a load or a clone. When it throws, release the project.
    virtual void PostLoad(const ORX::InterfaceRef<IProjectLoadSupport>& inLoadSupport,
                          const IProgressRef& inProgress) = 0;
    virtual bool IsDirty() const = 0; // false when the project is what its file holds
    virtual void SetDirty() = 0;      // to be called after every change that has no undo

    // Settings. Those of compiles are copied in and out; the custom ones can be set once.
    virtual ORX::InterfaceRef<IProjectSettings> CopyProjectSettings() const = 0;
    virtual ORX::InterfaceRef<IProjectSettings> GetProjectSettings() const = 0; // the project's own
    virtual IActionRef CreateSetProjectSettingsAction(const ORX::InterfaceRef<IProjectSettings>& inProjectSettings) = 0;
    virtual ORX::InterfaceRef<ICompileSettings> GetCompileSettings(CompileSettingsType inType) const = 0;
    virtual void SetCompileSettings(CompileSettingsType inType,
                                    const ORX::InterfaceRef<ICompileSettings>& inSettings) = 0;
    virtual ORX::InterfaceRef<IWorkspaceSettings> GetWorkspaceSettings() const = 0;
    virtual void SetWorkspaceDefinition(const kelcore::UTF8String& inDefinition) = 0;
    virtual void SetWorkspaceName(const kelcore::UTF8String& inName) = 0;

    // Items. A target is a bin. A query writes its reason only when it refuses.
    virtual IProjectItemRef GetRootItem() const = 0;
    virtual bool CanAddProjectItems(const SelectionRef& inSelection, const IProjectItemRef& inTarget,
                                    ORX::UInt32& outWhyNot) const = 0;
    // The items lie in no bin, and stand for nothing that another project holds. HOSTING.md tells how to import.
    virtual IActionRef CreateAddProjectItemsAction(const SelectionRef& inSelection,
                                                   const IProjectItemRef& inTarget) = 0;
    virtual bool CanMoveProjectItems(const SelectionRef& inSelection, const IProjectItemRef& inTarget,
                                     ORX::UInt32& outWhyNot) const = 0;
    virtual IActionRef CreateMoveProjectItemsAction(const SelectionRef& inSelection,
                                                    const IProjectItemRef& inTarget) = 0;
    virtual bool CanDeleteProjectItems(const SelectionRef& inSelection, ORX::UInt32& outWhyNot) const = 0;
    virtual IActionRef CreateDeleteProjectItemsAction(const SelectionRef& inSelection, bool inDeleteChildClips) = 0;

    // The first two answer an empty reference for an unknown ID; the last appends in the order of the bins.
    virtual ISequenceRef FindSequence(ORX::UInt32 inSequenceID) const = 0;
    virtual ORX::InterfaceRef<INode> FindNode(ORX::SInt64 inNodeID) = 0;
    virtual void GetSequences(std::vector<ISequenceRef>& ioSequences) const = 0;

    // Previews. None of this can be undone. With kMediaType_Any the first one also empties the preview folder that the
    // project has beside it, where renders may lie that nobody plays any more.
    virtual ORX::Result DeletePreviewFiles(const kelcore::utility::Guid& inMediaType) = 0; // of all open projects
    virtual ORX::Result DeleteWorkAreaPreviews(const kelmediatypes::TickTime& inStart,
                                               const kelmediatypes::TickTime& inEnd,
                                               const ISequenceRef& inSequence) = 0;
    virtual void ReleasePreviewCacheEntries() = 0; // as closing does

    virtual ORX::UInt32 GetCurrentVersion() const = 0; // of the files that it writes
    virtual ORX::UInt32 GetStoredVersion() const = 0;  // of the file that it came from

    // Empty when cancelled or failed. The copy has no path and no name. Its history holds it: whoever edits it clears
    // its undo stack.
    virtual ORX::InterfaceRef<IProject> Clone(const IProgressRef& inProgress) = 0;

    // The preferences hold the scratch disks of the project in front. Before another one takes its place, have the old
    // one load them; then have the new one store its own, as opening does. Save a project only while it is in front.
    virtual void LoadScratchDiskSettings() = 0;  // from the preferences
    virtual void StoreScratchDiskSettings() = 0; // into them
    virtual bool GetWorkspaceFlag() const = 0;
};
using IProjectRef = ORX::InterfaceRef<IProject>;

} // namespace BE
