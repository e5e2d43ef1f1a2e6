#include "Audio/AudioChannelType.h"
#include "BE/Backend.h"
#include "BE/Clip/ClipMessages.h"
#include "BE/Core/IPreferences.h"
#include "Clip/AudioClip.h"
#include "Clip/ChannelGroups.h"
#include "Clip/ClipSources.h"
#include "Clip/MasterClip.h"
#include "Core/AnsweredEdit.h"
#include "Media/Media.h"

namespace BE {

namespace {

// The streams of one file are taken to be as wide as its first: the new ones have not been opened yet.
ClipChannelGroups RebuildGroups(const ClipChannelGroups& inOldGroups, ORX::UInt32 inClipCount, ORX::UInt64 inWidth)
{
    std::vector<ClipChannel> channels;
    for (ORX::UInt32 clip = 0; clip < inClipCount; ++clip)
        for (ORX::UInt64 channel = 0; channel < inWidth; ++channel) channels.push_back({clip, channel});
    const bool hasLayout = !inOldGroups.empty() && AudioChannelTypeToChannelCount(inOldGroups[0].mChannelType) != 0;
    return DealOutChannels(channels, hasLayout ? inOldGroups[0].mChannelType : MF::kAudioChannelType_Stereo, {});
}

IClipRef CreateClipForStream(const Deprecated::IMediaRef& inMedia, ORX::UInt64 inStreamNumber)
{
    Deprecated::IMediaRef media;
    Media::CreateCopy(*MediaRef(inMedia), media, inStreamNumber);
    return AudioClip::Create(IAudioRenderableRef(CreateAudioContent(media)), GetAudioStream(media)->GetFrameRate());
}

using SetSecondaryIndexAction = SetAction<&AudioClip::GetSecondaryIndex, &AudioClip::SetSecondaryIndex>;
using SetChannelGroupsAction = SetAction<&MasterClip::GetChannelGroups, &MasterClip::SetChannelGroups>;

} // namespace

struct MasterClip::AddClipAction {
    MasterClipRef mMasterClip;
    IClipRef mClip;

    void Do() const { mMasterClip->AddClip(mClip); }
    void Undo() const { mMasterClip->RemoveClip(mClip); }
};

// A sequence has the layout that its author gave it.
void MasterClip::SetInitialSourceChannelMappings(const std::vector<SourceChannelMapping>& inMappings,
                                                 bool inIsFromSequence)
{
    const bool isAsInFile = inIsFromSequence || inMappings.empty();
    mChannelGroups =
        BuildChannelGroups(inMappings, isAsInFile ? kSourceChannels_AsInFile
                                                  : GetBackend()->GetPreferences()->GetDefaultSourceChannelMapping());
}

void MasterClip::SetChannelGroups(const ClipChannelGroups& inGroups)
{
    mChannelGroups = inGroups;
    SendMessage(MasterClipClipChangedMessage(this));
}

// Everything that can be refused is, before the first step.
struct MasterClip::AssignChannelGroupsAction {
    MasterClipRef mMasterClip;
    ClipChannelGroups mGroups;

    void Commit(ITransaction& transaction) const;
};

void MasterClip::AssignChannelGroupsAction::Commit(ITransaction& transaction) const
{
    std::vector<ChangeChannelsAction> changes;
    for (const AudioClipRef& clip : mMasterClip->FindSoundInUse()) {
        const ORX::UInt64 secondaryIndex = clip->GetSecondaryIndex();
        KEL_ENSURE_AS(secondaryIndex < mGroups.size(), "secondaryIndex < inClipChannelGroup.size()");
        const std::vector<ClipChannel>& group = mGroups[secondaryIndex].mChannels;
        std::vector<ChannelSource> channels = clip->GetChannels();
        for (std::size_t i = 0; i < std::min(group.size(), channels.size()); ++i) {
            channels[i] = mMasterClip->GetSource(group[i]);
            if (!channels[i].content && group[i].mSourceClipIndex != kNoSourceClip) throw ORX::NullInterfaceException();
        }
        changes.push_back({clip, channels});
    }
    transaction.AddAction(SetChannelGroupsAction{mMasterClip, mGroups});
    for (const ChangeChannelsAction& change : changes) transaction.AddAction(change);
}

void MasterClip::SetAudioClipChannelGroups(const ClipChannelGroups& inGroups)
{
    const TransactionRef unkept = ORX::NewInstance<Transaction>();
    unkept->AddAction(AssignChannelGroupsAction{this, inGroups});
}

IActionRef MasterClip::CreateSetAudioClipChannelGroupsAction(const ClipChannelGroups& inGroups)
{
    return CreateAction(AssignChannelGroupsAction{this, inGroups});
}

// Follows every change of an audio clip, even of its in point. A cut goes on to follow its group, and gets the first
// one when its own is gone. What the user has chosen for that cut alone stays, but a silent channel takes what is
// there.
void MasterClip::RepairChannelGroups(const ClipChannelGroups& inNewGroups)
{
    const ClipChannelGroups oldGroups = mChannelGroups;
    if (inNewGroups != oldGroups) RepairAfterEdit(SetChannelGroupsAction{this, inNewGroups});
    if (inNewGroups.empty()) return;

    for (const AudioClipRef& clip : FindSoundInUse()) {
        const ORX::UInt64 oldIndex = clip->GetSecondaryIndex(), index = oldIndex < inNewGroups.size() ? oldIndex : 0;
        if (index != oldIndex) RepairAfterEdit(SetSecondaryIndexAction{clip, index});

        const std::vector<ClipChannel>& group = inNewGroups[index].mChannels;
        const std::vector<ClipChannel> followed =
            oldIndex < oldGroups.size() ? oldGroups[oldIndex].mChannels : std::vector<ClipChannel>();
        const std::vector<ChannelSource> oldChannels = clip->GetChannels();
        std::vector<ChannelSource> channels = oldChannels;
        for (std::size_t i = 0; i < std::min(group.size(), channels.size()); ++i) {
            const bool isFollower = i < followed.size() && channels[i] == GetSource(followed[i]);
            if (isFollower || !channels[i].content) channels[i] = GetSource(group[i]);
        }
        if (channels != oldChannels) RepairAfterEdit(ChangeChannelsAction{clip, channels});
    }
}

void MasterClip::SyncAudioClipsToMedia(const IClipRef& inClip)
{
    const AudioClipRef changed(inClip);
    const ORX::UInt64 oldWidth = changed->GetChannelCount();
    changed->SyncChannelsToContent();
    if (changed->TakeContentChange()) NotifyBorrowersOf(changed->GetContent());

    const AudioClipRef first(GetClip(kMediaType_Audio, 0));
    const Deprecated::IMediaRef media = GetMediaOf(first->GetContent());
    if (!media || (media->GetMediaState(true) == kMediaState_Pending && inClip != first)) return;
    const Deprecated::IMediaInfoRef info = media->GetMediaInfo();
    if (!info) return;

    const ORX::UInt32 clipCount = GetClipCount(kMediaType_Audio), streamCount = info->HasStream(kMediaType_Audio);
    for (ORX::UInt32 stream = clipCount; stream < streamCount; ++stream)
        RepairAfterEdit(AddClipAction{this, CreateClipForStream(media, stream)});
    if (streamCount > clipCount)
        return RepairChannelGroups(RebuildGroups(mChannelGroups, streamCount, first->GetChannelCount()));

    // A channel that is gone keeps its number. So it comes back with a file that has it, if no other clip can be meant.
    ClipChannelGroups groups = mChannelGroups;
    for (ClipChannelVector& group : groups)
        for (ClipChannel& channel : group.mChannels) {
            if (clipCount == 1 && channel.mSourceChannelIndex >= oldWidth) channel.mSourceClipIndex = 0;
            if (!HasSourceChannel(channel)) channel.mSourceClipIndex = kNoSourceClip;
        }
    RepairChannelGroups(groups);
}

std::vector<AudioClipRef> MasterClip::FindSoundInUse() const
{
    std::vector<AudioClipRef> clips;
    for (const IClipRef& child : FindChildClipsInUse())
        if (AudioClipRef clip{child}) clips.push_back(std::move(clip));
    return clips;
}

ChannelSource MasterClip::GetSource(const ClipChannel& inChannel) const
{
    const IContentRef content = GetContent(kMediaType_Audio, ORX::UInt32(inChannel.mSourceClipIndex));
    return content ? ChannelSource{content, inChannel.mSourceChannelIndex} : ChannelSource();
}

// A clip hears only its own content. One that makes a pair of two files learns of the second one here.
void MasterClip::NotifyBorrowersOf(const IContentRef& inContent) const
{
    if (GetClipCount(kMediaType_Audio) < 2) return;
    for (const AudioClipRef& clip : FindSoundInUse())
        if (clip->BorrowsFrom(inContent)) clip->NotifyClipChanged();
}

bool MasterClip::HasSourceChannel(const ClipChannel& inChannel) const
{
    const AudioClipRef clip(GetClip(kMediaType_Audio, ORX::UInt32(inChannel.mSourceClipIndex)));
    return clip && inChannel.mSourceChannelIndex < clip->GetChannelCount();
}

bool MasterClip::HasDefaultChannelMapping() const
{
    const std::vector<IClipRef> clips = GetClips(kMediaType_Audio);
    if (clips.empty()) return true;
    if (clips.size() != 1 || mChannelGroups.size() != 1) return false;
    const auto& [channels, channelType] = mChannelGroups.front();
    for (std::size_t i = 0; i < channels.size(); ++i)
        if (channels[i].mSourceChannelIndex != i) return false;
    return IAudioClipRef(clips.front())->GetChannelType() == channelType;
}

} // namespace BE
