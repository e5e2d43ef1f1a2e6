#include "Project/ProjectProxy.h"

#include "BE/Core/INode.h"
#include "BE/Core/INotification.h"
#include "BE/Core/IPreferences.h"
#include "BE/Core/Serializeable.h"
#include "BE/Host/ProjectLoadSupport.h"
#include "BE/Project/ICompileSettings.h"
#include "BE/Project/IProjectSettings.h"
#include "BE/Project/IWorkspaceSettings.h"
#include "BE/Project/ProjectMessages.h"
#include "Core/ExecutorImpl.h"
#include "Core/Preferences.h"
#include "Core/PropertyActionsProxy.h"
#include "Project/IProjectPrivate.h"

using kelcore::UTF16String;
using kelcore::UTF8String;
using kelcore::utility::Guid;
using kelmediatypes::TickTime;

namespace BE {

namespace {

class ProjectProxy final : public IProject,
                           public IProjectPrivate,
                           public ISerializeable,
                           public INotification,
                           public PropertyActionsProxy,
                           public ExecutorImpl,
                           public ORX::IWeakReferenceCapable,
                           public ORX::Listener {
    ORX_BROKERED_OBJECT(ProjectProxy, IProject, IProjectPrivate, ISerializeable, INotification, PropertyActionsProxy,
                        ExecutorImpl, ORX::IWeakReferenceCapable)
public:
    explicit ProjectProxy(const IProjectRef& inTarget) : mTarget(inTarget)
    {
        SetTarget(IPropertyActionsRef(mTarget));
        ORX::StationUtils::AddListener(kPreferencesChangedStation, this);
        ORX::StationUtils::AddListener(INotificationRef(mTarget)->GetStationName(), this);
    }

    ~ProjectProxy() override
    {
        IExecutorRef(mTarget)->GetUndoStack()->Clear();
        ORX::StationRegistry::DisposeStation(mStationName);
    }

    ORX::ImmutableString GetStationName() override { return mStationName; }
    ORX::ImmutableString GetExecutorName() override { return mStationName; }
    IExecutorRef GetExecutor() override { return IExecutorRef(mTarget)->GetExecutor(); }

    // The host hears of the project by way of its proxy alone.
    void OnMessage(const ORX::Message& inMessage) override
    {
        PostAgain<ProjectNameChangedMessage>(inMessage);
        PostAgain<ProjectDirtyMessage>(inMessage);
        PostAgain<ProjectSettingsChangedMessage>(inMessage);
        if (ORX::MessageAs<PreferencesScratchDisksChangedMessage>(inMessage)) SetDirty();
    }

    // All else is the project's. It stays until its work is done, also when the host lets go of it from the progress.
    UTF16String GetPath() const override { return mTarget->GetPath(); }
    UTF16String GetName() const override { return mTarget->GetName(); }
    ORX::Result SaveToString(const IProgressRef& inProgress, std::string& outText) override
    {
        const IProjectRef self(this);
        return mTarget->SaveToString(inProgress, outText);
    }
    ORX::Result Save(const UTF16String& inFilePath, bool inSetAsProjectPath, const IProgressRef& inProgress) override
    try {
        const IProjectRef self(this);
        return mTarget->Save(inFilePath, inSetAsProjectPath, inProgress);
    } catch (const std::bad_alloc&) {
        return ORX::kResult_OutOfMemory;
    }
    ORX::UInt32 GetObjectCount() override { return mTarget->GetObjectCount(); }
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, const IProgressRef& inProgress) override
    {
        const IProjectRef self(this);
        mTarget->PostLoad(inLoadSupport, inProgress);
    }
    bool IsDirty() const override { return mTarget->IsDirty(); }
    void SetDirty() override { mTarget->SetDirty(); }
    IProjectSettingsRef CopyProjectSettings() const override { return mTarget->CopyProjectSettings(); }
    IProjectSettingsRef GetProjectSettings() const override { return mTarget->GetProjectSettings(); }
    IActionRef CreateSetProjectSettingsAction(const IProjectSettingsRef& inProjectSettings) override
    {
        return mTarget->CreateSetProjectSettingsAction(inProjectSettings);
    }
    ICompileSettingsRef GetCompileSettings(CompileSettingsType inType) const override
    {
        return mTarget->GetCompileSettings(inType);
    }
    void SetCompileSettings(CompileSettingsType inType, const ICompileSettingsRef& inSettings) override
    {
        mTarget->SetCompileSettings(inType, inSettings);
    }
    IWorkspaceSettingsRef GetWorkspaceSettings() const override { return mTarget->GetWorkspaceSettings(); }
    void SetWorkspaceDefinition(const UTF8String& inDefinition) override
    {
        mTarget->SetWorkspaceDefinition(inDefinition);
    }
    void SetWorkspaceName(const UTF8String& inName) override { mTarget->SetWorkspaceName(inName); }
    IProjectItemRef GetRootItem() const override { return mTarget->GetRootItem(); }
    bool CanAddProjectItems(const SelectionRef& inSelection, const IProjectItemRef& inTarget,
                            ORX::UInt32& outWhyNot) const override
    {
        return mTarget->CanAddProjectItems(inSelection, inTarget, outWhyNot);
    }
    IActionRef CreateAddProjectItemsAction(const SelectionRef& inSelection, const IProjectItemRef& inTarget) override
    {
        return mTarget->CreateAddProjectItemsAction(inSelection, inTarget);
    }
    bool CanMoveProjectItems(const SelectionRef& inSelection, const IProjectItemRef& inTarget,
                             ORX::UInt32& outWhyNot) const override
    {
        return mTarget->CanMoveProjectItems(inSelection, inTarget, outWhyNot);
    }
    IActionRef CreateMoveProjectItemsAction(const SelectionRef& inSelection, const IProjectItemRef& inTarget) override
    {
        return mTarget->CreateMoveProjectItemsAction(inSelection, inTarget);
    }
    bool CanDeleteProjectItems(const SelectionRef& inSelection, ORX::UInt32& outWhyNot) const override
    {
        return mTarget->CanDeleteProjectItems(inSelection, outWhyNot);
    }
    IActionRef CreateDeleteProjectItemsAction(const SelectionRef& inSelection, bool inDeleteChildClips) override
    {
        return mTarget->CreateDeleteProjectItemsAction(inSelection, inDeleteChildClips);
    }
    ISequenceRef FindSequence(ORX::UInt32 inSequenceID) const override { return mTarget->FindSequence(inSequenceID); }
    INodeRef FindNode(ORX::SInt64 inNodeID) override { return mTarget->FindNode(inNodeID); }
    void GetSequences(std::vector<ISequenceRef>& ioSequences) const override { mTarget->GetSequences(ioSequences); }
    ORX::Result DeletePreviewFiles(const Guid& inMediaType) override
    {
        return mTarget->DeletePreviewFiles(inMediaType);
    }
    ORX::Result DeleteWorkAreaPreviews(const TickTime& inStart, const TickTime& inEnd,
                                       const ISequenceRef& inSequence) override
    {
        return mTarget->DeleteWorkAreaPreviews(inStart, inEnd, inSequence);
    }
    void ReleasePreviewCacheEntries() override { mTarget->ReleasePreviewCacheEntries(); }
    ORX::UInt32 GetCurrentVersion() const override { return mTarget->GetCurrentVersion(); }
    ORX::UInt32 GetStoredVersion() const override { return mTarget->GetStoredVersion(); }
    IProjectRef Clone(const IProgressRef& inProgress) override
    {
        const IProjectRef self(this);
        return mTarget->Clone(inProgress);
    }
    void LoadScratchDiskSettings() override { mTarget->LoadScratchDiskSettings(); }
    void StoreScratchDiskSettings() override { mTarget->StoreScratchDiskSettings(); }
    bool GetWorkspaceFlag() const override { return mTarget->GetWorkspaceFlag(); }

    void AddSequence(const ISequenceRef& inSequence, bool inDefer) override
    {
        IProjectPrivateRef(mTarget)->AddSequence(inSequence, inDefer);
    }

    void SerializeIn(ORX::UInt32 inVersion, DataReader& inReader) override
    {
        Stored()->SerializeIn(inVersion, inReader);
    }
    void SerializeOut(DataWriter& inWriter) const override { Stored()->SerializeOut(inWriter); }
    ORX::UInt32 GetVersion() const override { return Stored()->GetVersion(); }
    Guid GetClassID() const override { return Stored()->GetClassID(); }
    ORX::ImmutableString GetClassName() const override { return Stored()->GetClassName(); }

private:
    ISerializeableRef Stored() const { return ISerializeableRef(mTarget); }

    template <class Message>
    void PostAgain(const ORX::Message& inMessage)
    {
        if (ORX::MessageAs<Message>(inMessage)) ORX::StationUtils::PostMessageToUIThread(mStationName, Message(this));
    }

    const IProjectRef mTarget;
    const ORX::ImmutableString mStationName = ORX::StationRegistry::RegisterUniqueStation();
};

} // namespace

IProjectRef CreateProjectProxy(const IProjectRef& inTarget)
{
    KEL_REQUIRE(inTarget != NULL);
    return ORX::NewInstance<ProjectProxy>(inTarget);
}

} // namespace BE
