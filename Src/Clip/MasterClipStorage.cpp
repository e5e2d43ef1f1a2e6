#include "Audio/AudioChannelType.h"
#include "BE/Clip/IClipLoggingInfo.h"
#include "BE/Project/ICaptureSettings.h"
#include "Clip/AudioClip.h"
#include "Clip/ClipSources.h"
#include "Clip/MasterClip.h"
#include "Clip/MasterClipRecords.h"
#include "Content/IContentPrivate.h"
#include "Core/PostProcessContext.h"
#include "Core/PreProcessContext.h"
#include "Media/Media.h"

namespace BE {

namespace {

bool HaveOneLayout(const std::vector<IClipRef>& inClips)
{
    std::set<MF::AudioChannelType> layouts;
    for (const IClipRef& clip : inClips)
        if (const IAudioClipRef audio{clip}) layouts.insert(audio->GetChannelType());
    return layouts.size() <= 1;
}

// Before there were groups each audio clip was one, and a clip itself played a mono file on two channels. The groups of
// a damaged file may be gone too.
ClipChannelGroups DeriveChannelGroups(const std::vector<IClipRef>& inAudioClips, bool inKeepMonoAsStereo)
{
    ClipChannelGroups groups;
    for (const IClipRef& each : inAudioClips) {
        const AudioClipRef clip(each);
        const auto index = ORX::SInt64(groups.size());
        if (clip->CollapseMonoAsStereo() && inKeepMonoAsStereo) {
            groups.push_back({{{index, 0}, {index, 0}}, MF::kAudioChannelType_Stereo});
            continue;
        }
        ClipChannelVector& group = groups.emplace_back(ClipChannelVector{{}, clip->GetChannelType()});
        for (ORX::UInt64 channel = 0; channel < AudioChannelTypeToChannelCount(group.mChannelType); ++channel)
            group.mChannels.push_back({index, channel});
    }
    return groups;
}

} // namespace

// What a file holds in place of the members.
struct MasterClip::StoredForm {
    ORX::UInt32 version = kClass.version;
    ORX::InterfaceRef<SharedClipVector> subClips; // version 1
    std::vector<IClipRef> childClips;             // versions 2 to 4
    std::vector<ORX::InterfaceRef<ChildClipIDSerializer>> childClipIDs;
    IClipLoggingInfoRef loggingInfo;
    ORX::InterfaceRef<ClipChannelGroupVectorSerializer> channelGroups;
};

void MasterClip::Serialize(Archive& ar)
{
    const auto stored = std::make_shared<StoredForm>(ar.IsWriting() ? MakeStoredForm() : StoredForm());
    if (ar.IsReading()) mStored = stored;
    stored->version = ar.Version();

    Node::SerializePart(ar);
    ar.Value("Name", mName);
    ar.Items("Clips", "Clip", mClips);
    if (ar.Version() >= 5)
        ar.Items("ChildClipIDs", "ChildClipID", stored->childClipIDs);
    else if (ar.Version() >= 2)
        ar.Items("ChildClips", "Clip", stored->childClips);
    else
        ar.Ref("SubClips", stored->subClips);
    ar.Ref("LoggingInfo", stored->loggingInfo);
    ar.Ref("CaptureSettings", mCaptureSettings);
    if (ar.Version() >= 4) ar.Ref("AudioClipChannelGroups", stored->channelGroups);
    ar.AfterRead([this] { TakeStoredForm(); });
}

MasterClip::StoredForm MasterClip::MakeStoredForm() const
{
    StoredForm stored;
    for (const kelcore::utility::Guid& id : mChildClipIDs.GetAll())
        if (Clip::FindInUseClip(id, this)) stored.childClipIDs.push_back(ORX::NewInstance<ChildClipIDSerializer>(id));
    stored.loggingInfo = mLoggingInfo;
    stored.channelGroups = ORX::NewInstance<ClipChannelGroupVectorSerializer>(mChannelGroups);
    return stored;
}

void MasterClip::TakeStoredForm()
{
    const std::shared_ptr<StoredForm> stored = std::move(mStored);
    std::erase(mClips, nullptr);
    AddChildNodes(*this, mClips.begin(), mClips.end());

    const std::vector<IClipRef>& childClips = stored->subClips ? stored->subClips->clips : stored->childClips;
    for (const IClipRef& clip : childClips)
        if (clip) AddChildClipID(clip);
    for (const auto& record : stored->childClipIDs)
        if (record) mChildClipIDs.Append(record->id);

    if (stored->loggingInfo) mLoggingInfo = stored->loggingInfo;
    mIsFromOldFile = stored->version < 3;
    mChannelGroups = stored->channelGroups ? stored->channelGroups->GetGroups()
                                           : DeriveChannelGroups(GetClips(kMediaType_Audio), HaveOneLayout(childClips));
}

void MasterClip::PreProcess(PreProcessContext& ioContext)
{
    if (ioContext.MarkVisited(GetSelfReference())) return;
    for (const IClipRef& clip : GetClips(kMediaType_Any)) IClipPrivateRef(clip)->PreProcess(ioContext);
}

void MasterClip::PostProcess(PostProcessContext& ioContext)
{
    if (ioContext.MarkVisited(GetSelfReference())) return;
    for (const IClipRef& clip : GetClips(kMediaType_Any)) IClipPrivateRef(clip)->PostProcess(ioContext);
}

// The list is walked as a copy: a media that comes online may bring further audio clips.
void MasterClip::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    if (ioContext.MarkVisitedAndStep(GetSelfReference())) return;
    if (inLoadSupport->GetLoadMode() != kLoadMode_KeepIDs) RegenerateUniqueID();

    const Deprecated::IMediaRef shared =
        std::exchange(mIsFromOldFile, false) ? GetMediaOf(GetContent(kMediaType_Any, 0)) : nullptr;
    const Deprecated::IMediaRef ownMedia = shared ? shared->Clone() : nullptr;
    if (ownMedia) MediaRef(ownMedia)->CopyLogFrom(*MediaRef(shared));
    for (const IClipRef& clip : GetClips(kMediaType_Any)) {
        if (ownMedia) IContentPrivateRef(clip->GetContent())->Retarget(ownMedia);
        IClipPrivateRef(clip)->PostLoad(inLoadSupport, ioContext);
    }
    if (!ownMedia) return;
    for (const IClipRef& clip : FindChildClipsInUse()) IContentPrivateRef(clip->GetContent())->Retarget(ownMedia);
}

} // namespace BE
