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
    // those of a file do. The engine knows only the files that it has saved, by their paths. So make copies by a save:
    // if the user copies or renames a file himself, new previews of it can be deleted.
    //
    // Two texts of an unchanged project can differ in NextSequenceID, NextComponentID, NextTrackID, OfflineReason,
    // LinkRefCount, GroupRefCount and Timestamp: leave these out when you compare them.
    virtual ORX::Result SaveToString(const IProgressRef& inProgress, std::string& outText) = 0;
    virtual ORX::Result Save(const kelcore::UTF16String& inFilePath, bool inSetAsProjectPath,
                             const IProgressRef& inProgress) = 0;
    virtual ORX::UInt32 GetObjectCount() = 0;
    // The host calls it once after a load or a clone. When it throws, release the project. A project that nobody else
    // knows yet may be completed on the thread that has loaded it, while others load theirs.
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
    // No item may lie in a bin yet. Take those of another project out of that first, and close it afterwards:
    // see Examples/ImportScenes.cpp.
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

    // Previews. None of this can be undone. The first call deletes those of all open projects, not of this one alone.
    // With kMediaType_Any it also empties the preview folder beside this project, but for footage that is played.
    virtual ORX::Result DeletePreviewFiles(const kelcore::utility::Guid& inMediaType) = 0;
    virtual ORX::Result DeleteWorkAreaPreviews(const kelmediatypes::TickTime& inStart,
                                               const kelmediatypes::TickTime& inEnd,
                                               const ISequenceRef& inSequence) = 0;
    virtual void ReleasePreviewCacheEntries() = 0; // as closing does

    // If the file that it came from has a smaller version than those that it writes, an older engine has saved it, and
    // that refuses what this one saves. Equal versions promise nothing: single objects have versions of their own.
    virtual ORX::UInt32 GetCurrentVersion() const = 0; // of the files that it writes
    virtual ORX::UInt32 GetStoredVersion() const = 0;  // of the file that it came from

    // Empty when cancelled or failed. The copy has no path and no name. Its history holds it: whoever edits it clears
    // its undo stack.
    virtual ORX::InterfaceRef<IProject> Clone(const IProgressRef& inProgress) = 0;

    // Each project has scratch disks of its own, and saves them without these calls. The preferences hold those of the
    // project that was loaded last: a load puts them there by itself, also when several threads load. What the user
    // chooses there goes into every open project at its next save. To keep a choice out of project B, do this when the
    // user goes from project A to B:
    // 1. Call LoadScratchDiskSettings of A, before B is loaded.
    // 2. Call StoreScratchDiskSettings of B. A load of B does that by itself.
    virtual void LoadScratchDiskSettings() = 0;  // the project takes over what the preferences hold
    virtual void StoreScratchDiskSettings() = 0; // the preferences get what the project has
    virtual bool GetWorkspaceFlag() const = 0;
};
using IProjectRef = ORX::InterfaceRef<IProject>;

} // namespace BE
