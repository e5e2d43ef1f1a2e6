#include "Project/Project.h"

#include "BE/Backend.h"
#include "BE/Clip/MasterClipUtils.h"
#include "BE/Project/IClipProjectItem.h"
#include "BE/Project/ProjectMessages.h"
#include "BE/Sequence/ISequencePrivate.h"
#include "BE/Video/IVideoPreviewCache.h"
#include "Clip/AudioClip.h"
#include "Clip/ChildClip.h"
#include "Clip/VideoClip.h"
#include "Core/NodeDepth.h"
#include "Core/PostProcessContext.h"
#include "Core/StorageResults.h"
#include "FileCache/FileCache.h"
#include "KTR/Application.h"
#include "ORX/ClassFactory.h"
#include "Project/Settings/CompileSettings.h"
#include "Project/Settings/ProjectSettings.h"
#include "Project/Settings/ScratchDiskSettings.h"
#include "Project/Settings/WorkspaceSettings.h"
#include "Sequence/AudioClipTrackItem.h"
#include "Sequence/Sequence.h"
#include "Sequence/VideoClipTrackItem.h"

namespace BE {

namespace {

constexpr std::int32_t kApplicationType_KeepsWorkspaces = 5;

template <class Map>
typename Map::mapped_type FindIn(const Map& inMap, typename Map::key_type inID)
{
    const auto found = inMap.find(inID);
    return found == inMap.end() ? nullptr : found->second;
}

// The counter comes from a file, so it may wrap, or stand before IDs that are taken.
template <class Map, class ID>
ID TakeFreeID(ID& ioCounter, const Map& inTaken)
{
    for (;;) {
        const ID id = std::exchange(ioCounter, ID(ORX::UInt64(ioCounter) + 1));
        if (id != 0 && !inTaken.contains(id)) return id;
    }
}

} // namespace

Project::Project()
    : Node("Project"), mFileCache(GetBackend()->GetFileCache()),
      mAudioPreviews(ORX::CreateClassInstanceRef(kPreviewCacheClassID)),
      mVideoPreviews(ORX::CreateClassInstanceRef(kVideoPreviewCacheClassID)),
      mScratchDisks(ORX::NewInstance<ScratchDiskSettings>()), mWorkspace(ORX::NewInstance<WorkspaceSettings>())
{
    if (!mAudioPreviews) kelcore::config::ThrowError("A project needs BE::Initialize first");
    CompleteSettings();
    AddChild(mExecutor, false);
}

// A damaged file may lack some.
void Project::CompleteSettings()
{
    if (!mProjectSettings) mProjectSettings = ORX::NewInstance<ProjectSettings>();
    for (ICompileSettingsRef& settings : mCompileSettings)
        if (!settings) settings = ORX::NewInstance<CompileSettings>();
}

// The nodes take leave of the registry as they lose their root, so that has to happen while it is there. Whoever still
// plays a file then is a clip on a clipboard. The others are asked to delete theirs, and wait for that.
Project::~Project()
{
    const std::vector<IFileOwnerRef> owners = FileCacheRef(mFileCache)->GetContextOwners(mContextKey);
    ReleaseDiscs();
    RemoveChild(mExecutor);
    RemoveChild(mRootBin);
    mSequences.clear();
    mRootBin = nullptr;
    ReleaseFiles();
    FileCacheRef(mFileCache)->MoveProject(mPath, {});
}

// The menus of a disc may show the film that it belongs to, and then they hold each other.
void Project::ReleaseDiscs() const
{
    for (const auto& [id, each] : mSequences)
        if (const SequenceRef sequence{each}; sequence->GetRoot() == this) sequence->ClearDVDLayoutTree();
}

void Project::Initialize(const kelcore::UTF16String& inName, const IProjectSettingsRef& inProjectSettings)
{
    KEL_REQUIRE(inProjectSettings != NULL);
    FileCacheRef(mFileCache)->MoveProject({}, inName);
    mPath = mName = inName;
    mProjectSettings = inProjectSettings;
    CompileSettingsFor(kCompileSettingsType_VideoPreview) = DerivePreviewSettings(inProjectSettings);
    mRootBin = ORX::NewInstance<RootProjectItem>(u"Root Bin");
    mRootBin->SetProject(this);
    BecomeRoot();
}

void Project::BecomeRoot()
{
    TellPreviewFieldType();
    AddChild(mRootBin, false);
    SetRoot(this);
}

void Project::SetDirty() { mExecutor->EnterNewState(); }

void Project::OnChildMessage(const ORX::Message& inMessage)
{
    if (ORX::MessageAs<ExecutorChangeIndexChangedMessage>(inMessage)) SendMessage(ProjectDirtyMessage(this));
}

ORX::UInt32 Project::GetObjectCount()
{
    if (!mRootBin) return 1;
    PostProcessContext context;
    mRootBin->PostProcess(context);
    return ORX::UInt32(context.GetVisitedCount());
}

void CollectSequences(const ProjectItems& inItems, std::vector<ISequenceRef>& ioSequences,
                      const ProjectItemSet& inSkipped)
{
    const auto collect = [&](const IProjectItemRef& item) {
        const IClipProjectItemRef clipItem(item);
        if (!clipItem) return;
        if (ISequenceRef sequence = MasterClipUtils::GetSequence(clipItem->GetMasterClip()))
            ioSequences.push_back(std::move(sequence));
    };
    ForEachItemBelow(inItems, collect, inSkipped);
}

void Project::GetSequences(std::vector<ISequenceRef>& ioSequences) const { CollectSequences({mRootBin}, ioSequences); }

ISequenceRef Project::FindSequence(ORX::UInt32 inSequenceID) const { return FindIn(mSequences, inSequenceID); }

ORX::UInt32 Project::TakeNextSequenceID() { return TakeFreeID(mNextSequenceID, mSequences); }

void Project::AddSequence(const ISequenceRef& inSequence, bool inDefer)
{
    KEL_REQUIRE(inSequence != NULL);
    const ISequenceRef known = FindSequence(inSequence->GetID());
    if (inSequence->GetID() == 0 || (known && known != inSequence)) {
        if (inDefer) return mPendingSequences.push_back(inSequence);
        const IActionRef setID = ISequencePrivateRef(inSequence)->CreateSetSequenceIDAction(TakeNextSequenceID());
        mExecutor->ExecuteActionWithoutUndo(setID, true, false);
    }
    if (inSequence->GetID() != 0) mSequences.emplace(inSequence->GetID(), inSequence);
}

void Project::RemoveSequence(const ISequenceRef& inSequence)
{
    KEL_REQUIRE(inSequence != NULL);
    KEL_REQUIRE(inSequence->GetID() != 0);
    mSequences.erase(inSequence->GetID());
}

INodeRef Project::FindNode(ORX::SInt64 inNodeID)
{
    return inNodeID != 0 && inNodeID == PeekID() ? INodeRef(this) : FindIn(mNodes, inNodeID);
}

ORX::SInt64 Project::NewNodeID() { return TakeFreeID(mNextNodeID, mNodes); }

// The project would hold itself.
void Project::RegisterNodeWithRoot(const INodeRef& inNode)
{
    KEL_REQUIRE(inNode != NULL);
    if (inNode.Get() != this) mNodes.emplace(inNode->GetNodeID(), inNode);
}

void Project::UnregisterNodeWithRoot(const INodeRef& inNode)
{
    KEL_REQUIRE(inNode != NULL);
    const ORX::SInt64 id = INodePrivateRef(inNode)->PeekID();
    KEL_REQUIRE_AS(id != 0, "inNode->GetID() != 0");
    if (FindIn(mNodes, id) == inNode) mNodes.erase(id);
}

void Project::GetChildren(bool inOwnedOnly, NodeList& ioChildren) const
{
    ioChildren.emplace_back(mRootBin);
    if (!inOwnedOnly) ioChildren.emplace_back(mExecutor);
}

static void AppendSequence(const IContentRef& inContent, NodeList& ioNodes)
{
    if (inContent && inContent->GetContentType() == kContentType_Sequence) ioNodes.emplace_back(inContent);
}

// Below a clip on a track that is a sequence, if it plays one: media, effects, markers and speed curves end after a few
// levels. The master clip of a cut may lie in no bin, and a channel may play another content than the clip's own.
static void AppendDeepNodes(const Node& inNode, NodeList& ioNodes)
{
    const std::type_info& type = typeid(inNode);
    if (type == typeid(VideoClipTrackItem) || type == typeid(AudioClipTrackItem)) {
        ioNodes.emplace_back(static_cast<const ClipTrackItem&>(inNode).GetChildClip());
    } else if (type == typeid(ChildClip)) {
        const auto& cut = static_cast<const ChildClip&>(inNode);
        ioNodes.insert(ioNodes.end(), {INodePrivateRef(cut.GetClip()), INodePrivateRef(cut.GetMasterClip())});
    } else if (type == typeid(VideoClip)) {
        AppendSequence(static_cast<const VideoClip&>(inNode).GetContent(), ioNodes);
    } else if (type == typeid(AudioClip)) {
        const auto& clip = static_cast<const AudioClip&>(inNode);
        AppendSequence(clip.GetContent(), ioNodes);
        for (ORX::UInt64 channel = 0; channel < clip.GetChannelCount(); ++channel)
            AppendSequence(clip.GetChannelSource(channel).content, ioNodes);
    } else {
        inNode.GetChildren(false, ioNodes);
    }
}

bool Project::HasBoundedDepth() const
try {
    RequireBoundedDepth(*mRootBin, AppendDeepNodes);
    return true;
} catch (const exIllegalData&) {
    LogFault(DescribeBadData());
    return false;
}

void Project::Serialize(Archive& ar)
{
    if (ar.IsReading()) {
        mStoredVersion = ar.StoredVersion();
        if (mStoredVersion > kClass.version) throw exIncomingObjectVersionUnsupported("Project", mStoredVersion);
        mWorkspaceFlag = KTR::GetApplicationType() == kApplicationType_KeepsWorkspaces && mStoredVersion >= 21;
    }
    Node::SerializePart(ar);
    ar.Ref("RootProjectItem", mRootBin);
    ar.Ref("ProjectSettings", mProjectSettings);
    ar.Ref("MovieCompileSettings", CompileSettingsFor(kCompileSettingsType_Movie));
    ar.Ref("StillCompileSettings", CompileSettingsFor(kCompileSettingsType_Still));
    ar.Ref("AudioCompileSettings", CompileSettingsFor(kCompileSettingsType_AudioOnly));
    ar.Ref("CustomCompileSettings", CompileSettingsFor(kCompileSettingsType_Custom));
    ar.Value("NextSequenceID", mNextSequenceID);
    ar.Value("NextID", mNextNodeID);
    ar.Ref("VideoPreviewCompileSettings", CompileSettingsFor(kCompileSettingsType_VideoPreview));
    if (ar.Version() >= 20) ar.Ref("ScratchDiskSettings", mScratchDisks);
    if (ar.Version() >= 21) ar.Ref("ProjectWorkspace", mWorkspace);

    ar.AfterRead([this] {
        if (!mRootBin) throw exIllegalData(u"The project has no root bin.");
        CompleteSettings();
        if (!mWorkspace && mWorkspaceFlag) mWorkspace = ORX::NewInstance<WorkspaceSettings>();
        if (!HasBoundedDepth()) throw exIllegalData(u"The project goes too deep, or round in a ring.");
        BecomeRoot();
    });
}

} // namespace BE
