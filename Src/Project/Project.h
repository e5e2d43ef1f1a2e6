#pragma once
#include <array>
#include <map>
#include <optional>
#include <unordered_map>

#include "BE/FileCache/IFileCache.h"
#include "BE/FileCache/IPreviewCache.h"
#include "BE/Project/ICompileSettings.h"
#include "BE/Project/IProject.h"
#include "BE/Project/IProjectSettings.h"
#include "BE/Project/IScratchDiskSettings.h"
#include "BE/Project/IWorkspaceSettings.h"
#include "Core/Executor.h"
#include "Project/IProjectPrivate.h"
#include "Project/Item/RootProjectItem.h"

namespace BE {

class Project;
using ProjectRef = ORX::InterfaceRef<Project>;
struct IVideoPreviewCache;
struct ScratchDisk;

// The root of a document. Hosts get it behind a ProjectProxy.
class Project final : public IProject,
                      public IProjectPrivate,
                      public ORX::IWeakReferenceCapable,
                      public Node,
                      public Stored<Project> {
    ORX_BROKERED_OBJECT(Project, IProject, IProjectPrivate, ORX::IWeakReferenceCapable, StoredObject, Node, Project)
    ORX_INTERFACE_ID(Project, "bbcc9d48-2522-47b5-add8-a43af716272c")
    static constexpr StoredClass kClass{kProjectClassID, "Project", 23, 15, true};

    Project();
    ~Project() override;
    void Initialize(const kelcore::UTF16String& inName, const IProjectSettingsRef& inProjectSettings); // of a new one

    kelcore::UTF16String GetPath() const override { return mPath; }
    kelcore::UTF16String GetName() const override { return mName; }
    bool IsDirty() const override { return mExecutor->GetChangeIndex() != mSavedState; }
    void SetDirty() override;
    IProjectItemRef GetRootItem() const override { return mRootBin; }
    ORX::UInt32 GetObjectCount() override;
    ISequenceRef FindSequence(ORX::UInt32 inSequenceID) const override;
    INodeRef FindNode(ORX::SInt64 inNodeID) override;
    void GetSequences(std::vector<ISequenceRef>& ioSequences) const override;
    void ReleasePreviewCacheEntries() override;
    ORX::UInt32 GetCurrentVersion() const override { return kClass.version; }
    ORX::UInt32 GetStoredVersion() const override { return mStoredVersion; }
    bool GetWorkspaceFlag() const override { return mWorkspaceFlag; }

    void AddSequence(const ISequenceRef& inSequence, bool inDefer) override;
    void RemoveSequence(const ISequenceRef& inSequence);
    bool HoldsSequence(const ISequenceRef& inSequence) const { return FindSequence(inSequence->GetID()) == inSequence; }
    ORX::UInt32 TakeNextSequenceID();

    IExecutorRef GetExecutor() override { return mExecutor; }
    ORX::ConstString GetRootString() override { return mContextKey; }
    ORX::SInt64 NewNodeID() override;
    void RegisterNodeWithRoot(const INodeRef& inNode) override;
    void UnregisterNodeWithRoot(const INodeRef& inNode) override;
    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override;
    void Serialize(Archive& ar) override;

    // ProjectFiles.cpp
    static ORX::Result Load(const kelcore::UTF16String& inFilePath, const IProgressRef& inProgress,
                            ProjectRef& outProject);
    ORX::LateListeners& GetLateListeners() { return mLateListeners; } // until PostLoad has returned
    void PostLoad(const IProjectLoadSupportRef& inProjectLoadSupport, const IProgressRef& inProgress) override;
    ORX::Result Save(const kelcore::UTF16String& inFilePath, bool inSetAsProjectPath,
                     const IProgressRef& inProgress) override;
    ORX::Result SaveToString(const IProgressRef& inProgress, std::string& outText) override;
    IProjectRef Clone(const IProgressRef& inProgress) override;

    // ProjectSettingsOperations.cpp
    IProjectSettingsRef CopyProjectSettings() const override;
    IProjectSettingsRef GetProjectSettings() const override { return mProjectSettings; }
    IActionRef CreateSetProjectSettingsAction(const IProjectSettingsRef& inProjectSettings) override;
    void SetProjectSettings(const IProjectSettingsRef& inProjectSettings, const ICompileSettingsRef& inPreviewSettings);
    ICompileSettingsRef GetCompileSettings(CompileSettingsType inType) const override;
    void SetCompileSettings(CompileSettingsType inType, const ICompileSettingsRef& inSettings) override;
    IWorkspaceSettingsRef GetWorkspaceSettings() const override { return mWorkspace; }
    void SetWorkspaceDefinition(const kelcore::UTF8String& inText) override
    {
        mWorkspace->SetWorkspaceDefinition(inText);
    }
    void SetWorkspaceName(const kelcore::UTF8String& inName) override { mWorkspace->SetWorkspaceName(inName); }
    void LoadScratchDiskSettings() override;
    void StoreScratchDiskSettings() override;

    // ProjectActions.cpp
    bool CanAddProjectItems(const SelectionRef& inSelection, const IProjectItemRef& inTarget,
                            ORX::UInt32& outWhyNot) const override;
    IActionRef CreateAddProjectItemsAction(const SelectionRef& inSelection, const IProjectItemRef& inTarget) override;
    bool CanMoveProjectItems(const SelectionRef& inSelection, const IProjectItemRef& inTarget,
                             ORX::UInt32& outWhyNot) const override;
    IActionRef CreateMoveProjectItemsAction(const SelectionRef& inSelection, const IProjectItemRef& inTarget) override;
    bool CanDeleteProjectItems(const SelectionRef& inSelection, ORX::UInt32& outWhyNot) const override;
    IActionRef CreateDeleteProjectItemsAction(const SelectionRef& inSelection, bool inDeleteChildClips) override;

    // ProjectPreviews.cpp
    ORX::Result DeletePreviewFiles(const kelcore::utility::Guid& inMediaType) override;
    ORX::Result DeleteWorkAreaPreviews(const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inEnd,
                                       const ISequenceRef& inSequence) override;

private:
    struct SetProjectSettingsAction;

    using WriteFunction = std::function<ORX::Result(const IProgressRef& inProgress)>;
    ORX::Result Write(const kelcore::UTF16String& inContextKey, const kelcore::UTF16String& inFilePath,
                      const IProgressRef& inProgress, const WriteFunction& inWrite);

    static ICompileSettingsRef DerivePreviewSettings(const IProjectSettingsRef& inProjectSettings);
    void CompleteSettings();
    ICompileSettingsRef& CompileSettingsFor(CompileSettingsType inType) { return mCompileSettings[inType - 1]; }
    void SetPath(const kelcore::UTF16String& inPath);
    void ReleaseDiscs() const;
    void SetScratchDisk(const ScratchDisk& inDisk, const kelcore::UTF16String& inFolder);
    void TakeChosenScratchDisks(); // what the user has changed in the preferences since the last time
    void ReleaseFiles();
    std::vector<ORX::ConstString> GetContextKeys() const;
    void BecomeRoot();
    void TellPreviewFieldType();
    bool HasBoundedDepth() const; // or neither a save nor a load could walk the document
    void OnChildMessage(const ORX::Message& inMessage) override;

    // Held, since a project may outlive the backend, and the caches live only while somebody has them.
    const IFileCacheRef mFileCache;
    const IPreviewCacheRef mAudioPreviews;
    const ORX::InterfaceRef<IVideoPreviewCache> mVideoPreviews;

    const ORX::InterfaceRef<Executor> mExecutor = ORX::NewInstance<Executor>();
    ORX::InterfaceRef<RootProjectItem> mRootBin;

    IProjectSettingsRef mProjectSettings;
    std::array<ICompileSettingsRef, kCompileSettingsType_VideoPreview> mCompileSettings;
    bool mAreCustomCompileSettingsSet = false;
    IScratchDiskSettingsRef mScratchDisks;
    ORX::UInt64 mLastDiskChoice = 0; // of the user's that it knows
    IWorkspaceSettingsRef mWorkspace;
    bool mWorkspaceFlag = false;

    // Paths do not tell projects apart: one may be open twice, and new ones share a name.
    const ORX::ConstString mContextKey = kelcore::utility::Guid::CreateUnique().AsString();
    kelcore::UTF16String mPath, mName;
    ORX::UInt32 mStoredVersion = kClass.version;
    std::optional<ORX::UInt32> mSavedState = mExecutor->GetChangeIndex(); // that the file holds

    ORX::UInt32 mNextSequenceID = 1;
    ORX::SInt64 mNextNodeID = 1000000;
    std::map<ORX::UInt32, ISequenceRef> mSequences;
    std::vector<ISequenceRef> mPendingSequences; // read without an ID
    ORX::LateListeners mLateListeners;
    std::unordered_map<ORX::SInt64, INodeRef> mNodes;
};

// Appends the sequences that the items stand for, and those below them.
void CollectSequences(const ProjectItems& inItems, std::vector<ISequenceRef>& ioSequences,
                      const ProjectItemSet& inSkipped = {});

} // namespace BE
