#include "Audio/AudioChannelType.h"
#include "BE/Backend.h"
#include "BE/Clip/ClipMessages.h"
#include "BE/Core/BackendLock.h"
#include "BE/Core/IPreferences.h"
#include "Clip/AudioClip.h"
#include "Clip/ChannelGroups.h"
#include "Clip/ClipSources.h"
#include "Clip/MasterClip.h"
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

} // namespace

// A sequence has the layout that its author gave it.
void MasterClip::SetInitialSourceChannelMappings(const std::vector<SourceChannelMapping>& inMappings,
                                                 bool inIsFromSequence)
{
    const bool isAsInFile = inIsFromSequence || inMappings.empty();
    mChannelGroups =
        BuildChannelGroups(inMappings, isAsInFile ? kSourceChannels_AsInFile
                                                  : GetBackend()->GetPreferences()->GetDefaultSourceChannelMapping());
}

void MasterClip::SetAudioClipChannelGroups(const ClipChannelGroups& inClipChannelGroup)
{
    PushChannelGroups(inClipChannelGroup, false);
    SendMessage(MasterClipClipChangedMessage(this));
}

// A repair follows every change of an audio clip, even of its in point, and cannot be refused. So it leaves alone what
// is right, and gives the first group to a clip whose own is gone.
void MasterClip::PushChannelGroups(const ClipChannelGroups& inClipChannelGroup, bool inIsRepair)
{
    struct Assignment {
        AudioClipRef clip;
        ORX::UInt64 clipChannel;
        ChannelSource source;
    };
    std::vector<Assignment> assignments;
    for (const IClipRef& child : FindChildClipsInUse()) {
        const AudioClipRef clip(child);
        if (!clip || (inIsRepair && inClipChannelGroup.empty())) continue;
        if (inIsRepair && clip->GetSecondaryIndex() >= inClipChannelGroup.size()) clip->SetSecondaryIndex(0);
        const ORX::UInt64 secondaryIndex = clip->GetSecondaryIndex();
        KEL_ENSURE(secondaryIndex < inClipChannelGroup.size());

        const std::vector<ClipChannel>& channels = inClipChannelGroup[secondaryIndex].mChannels;
        for (ORX::UInt64 i = 0; i < std::min<ORX::UInt64>(channels.size(), clip->GetChannelCount()); ++i) {
            ChannelSource source;
            if (const auto& [clipIndex, channelIndex] = channels[i]; clipIndex != kNoSourceClip)
                source = {GetClip(kMediaType_Audio, ORX::UInt32(clipIndex))->GetContent(), channelIndex};
            if (!inIsRepair || source != clip->GetChannelSource(i)) assignments.push_back({clip, i, source});
        }
    }

    // Only now that nothing can be refused any more.
    mChannelGroups = inClipChannelGroup;
    for (const auto& [clip, clipChannel, source] : assignments)
        clip->AssignSecondaryContent(source.content, source.channelIndex, clipChannel);
}

void MasterClip::SyncAudioClipsToMedia(const IClipRef& inClip)
{
    const ORX::CriticalSectionLock lock(GetBackendLock()); // messages are delivered without it
    const AudioClipRef changed(inClip);
    changed->SyncChannelsToContent();
    if (changed->TakeContentChange()) NotifyBorrowersOf(changed->GetContent());

    const AudioClipRef first(GetClip(kMediaType_Audio, 0));
    const Deprecated::IMediaRef media = GetMediaOf(first->GetContent());
    if (!media || (media->GetMediaState(true) == kMediaState_Pending && inClip != first)) return;
    const Deprecated::IMediaInfoRef info = media->GetMediaInfo();
    if (!info) return;

    const ORX::UInt32 clipCount = GetClipCount(kMediaType_Audio), streamCount = info->HasStream(kMediaType_Audio);
    for (ORX::UInt32 stream = clipCount; stream < streamCount; ++stream) AddClip(CreateClipForStream(media, stream));
    if (streamCount > clipCount)
        return PushChannelGroups(RebuildGroups(mChannelGroups, streamCount, first->GetChannelCount()), true);

    ClipChannelGroups groups = mChannelGroups;
    for (ClipChannelVector& group : groups)
        for (ClipChannel& channel : group.mChannels)
            if (!HasSourceChannel(channel)) channel.mSourceClipIndex = kNoSourceClip;
    PushChannelGroups(groups, true);
}

// A clip hears only its own content. One that makes a pair of two files learns of the second one here.
void MasterClip::NotifyBorrowersOf(const IContentRef& inContent) const
{
    if (GetClipCount(kMediaType_Audio) < 2) return;
    for (const IClipRef& child : FindChildClipsInUse())
        if (const AudioClipRef clip{child}; clip && clip->BorrowsFrom(inContent)) clip->NotifyClipChanged();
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
