#include "Audio/AudioChannelType.h"
#include "BE/Backend.h"
#include "BE/Clip/ClipMessages.h"
#include "BE/Core/IPreferences.h"
#include "Clip/AudioClip.h"
#include "Clip/ChannelGroups.h"
#include "Clip/ClipSources.h"
#include "Clip/MasterClip.h"
#include "Content/Content.h"
#include "Core/AnsweredEdit.h"
#include "Core/StorageResults.h"
#include "Media/Media.h"

// How the cuts of a master clip keep their sound, whatever becomes of its footage:
//
//     clips of sound    | A: 0 1 | B: 0 |
//     groups            | A0 A1 | B0 -- |    what new cuts get
//     a cut             | A0 A1 |            follows the first group
//
// A cut names what each of its channels plays: a content, and a channel of that. It is silent for as long as the
// content has no such channel. One that the user has silenced names nothing. So neither a file of another width nor the
// return of the old one changes anything in a cut.
namespace BE {

namespace {

// The streams of one file are taken to be as wide as its first: the new ones have not been opened yet.
ClipChannelGroups RebuildGroups(const ClipChannelGroups& inOldGroups, ORX::UInt32 inClipCount,
                                MF::AudioChannelType inLayout)
{
    std::vector<ClipChannel> channels;
    for (const SourceChannelMapping& each : ListSourceChannels(std::vector(inClipCount, inLayout)))
        channels.push_back(each.channel);
    const bool hasLayout = !inOldGroups.empty() && AudioChannelTypeToChannelCount(inOldGroups[0].mChannelType) != 0;
    return DealOutChannels(channels, hasLayout ? inOldGroups[0].mChannelType : MF::kAudioChannelType_Stereo, {});
}

// Another stream of the file that a clip plays, and the same piece of it.
IClipRef CreateClipForStream(AudioClip& ioClip, const Deprecated::IMediaRef& inMedia, ORX::UInt64 inStreamNumber)
{
    Deprecated::IMediaRef media;
    Media::CreateCopy(*MediaRef(inMedia), media, inStreamNumber);
    const IContentRef content = CreateAudioContent(media);
    kelmediatypes::TickTime start, end;
    if (ioClip.GetContent()->GetBoundaries(start, end)) ContentRef(content)->ApplyBoundaries(start, end, false);
    const AudioClipRef clip = ioClip.CloneFor(content);
    clip->SetFrameRate(GetAudioStream(media)->GetFrameRate());
    return clip;
}

MF::AudioChannelType GetLayout(const AudioClip& inClip)
{
    for (const auto type :
         {MF::kAudioChannelType_Mono, MF::kAudioChannelType_Stereo, MF::kAudioChannelType_51, MF::kAudioChannelType_16})
        if (AudioChannelTypeToChannelCount(type) == inClip.GetChannelCount()) return type;
    return MF::kAudioChannelType_None;
}

std::vector<AudioClipRef> SelectSound(const std::vector<IClipRef>& inClips)
{
    std::vector<AudioClipRef> sound;
    for (const IClipRef& clip : inClips)
        if (AudioClipRef audio{clip}) sound.push_back(std::move(audio));
    return sound;
}

std::vector<SourceChannelMapping> ListChannels(const SoundSources& inSources)
{
    std::vector<MF::AudioChannelType> layouts;
    for (const SoundSource& source : inSources) layouts.push_back(source.layout);
    return ListSourceChannels(layouts);
}

// The channels of all sources in a row. One that a source has had, or may get, counts on behind it.
std::optional<ORX::UInt64> FindPlace(const SoundSources& inSources, const ChannelSource& inChannel)
{
    ORX::UInt64 start = 0;
    for (const SoundSource& source : inSources) {
        const ORX::UInt64 width = AudioChannelTypeToChannelCount(source.layout);
        if (source.content == inChannel.content) return start + inChannel.channelIndex;
        start += width;
    }
    return std::nullopt;
}

ChannelSource GetChannelAt(const SoundSources& inSources, ORX::UInt64 inPlace)
{
    for (const SoundSource& source : inSources) {
        const ORX::UInt64 width = AudioChannelTypeToChannelCount(source.layout);
        if (inPlace < width || &source == &inSources.back()) return {source.content, inPlace};
        inPlace -= width;
    }
    return {};
}

// Two channels of one file may be those of two files now, or the other way round.
ChannelSource FindAgain(const ChannelSource& inChannel, const SoundSources& inBefore, const SoundSources& inNow)
{
    const std::optional<ORX::UInt64> place = FindPlace(inBefore, inChannel);
    if (!place) return inChannel;
    const auto now = std::ranges::find(inNow, inChannel.content, &SoundSource::content);
    const bool hasIt = now != inNow.end() && inChannel.channelIndex < AudioChannelTypeToChannelCount(now->layout),
               awaitsIt = now != inNow.end() && *place >= ListChannels(inNow).size();
    return hasIt || awaitsIt ? inChannel : GetChannelAt(inNow, *place);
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
ClipChannelGroups MasterClip::DealOutAsPreferred(const std::vector<SourceChannelMapping>& inChannels) const
{
    const bool isAsInFile = inChannels.empty() || GetSequenceOf(GetContent(kMediaType_Any, 0));
    return BuildChannelGroups(inChannels, isAsInFile
                                              ? kSourceChannels_AsInFile
                                              : GetBackend()->GetPreferences()->GetDefaultSourceChannelMapping());
}

// Answers the channels of the cut, as those of the clips that are added for them.
std::vector<SourceChannelMapping> MasterClip::AddSoundOfCut(AudioClip& inCut)
{
    const ORX::UInt32 firstClip = GetClipCount(kMediaType_Audio);
    const bool isNested = inCut.GetContent()->GetContentType() == kContentType_Sequence; // its channels play only that
    std::vector<IContentRef> contents{inCut.GetContent()};
    std::vector<SourceChannelMapping> channels;
    for (const ChannelSource& source : inCut.GetChannels()) {
        auto content = isNested ? contents.begin() : std::ranges::find(contents, source.content);
        if (source.content && content == contents.end()) content = contents.insert(content, source.content);
        const ClipChannel channel{firstClip + (content - contents.begin()), source.channelIndex};
        channels.push_back({source.content ? channel : ClipChannel(), GetLayout(inCut)});
    }
    for (const IContentRef& content : contents) AddClip(inCut.CloneFor(content->Clone(false)));
    return channels;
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
    for (const AudioClipRef& clip : SelectSound(mMasterClip->FindChildClipsInUse())) {
        const bool hasGroup = clip->GetSecondaryIndex() < mMasterClip->mChannelGroups.size(); // older files forget some
        const ORX::UInt64 secondaryIndex = hasGroup ? clip->GetSecondaryIndex() : mMasterClip->FindGroupOf(*clip);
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
    return CreateAction(AssignChannelGroupsAction{this, ForgetLostClips(inGroups)});
}

void MasterClip::SyncAudioClipsToMedia(const IClipRef& inClip)
{
    const SoundSources before = ListSound();
    const AudioClipRef changed(inClip);
    changed->SyncChannelsToContent();
    if (changed->TakeContentChange()) NotifyBorrowersOf(changed->GetContent());
    const SoundSources now = ListSound();
    if (AnsweredEdit::IsReplay() && now == before) return; // else the step was made for other footage

    ClipChannelGroups groups = RecallLostClips(mChannelGroups);
    if (AddMissingStreams(inClip))
        groups = RebuildGroups(groups, GetClipCount(kMediaType_Audio), now.front().layout);
    else if (now != before && IsAsImported(groups, ListChannels(before)))
        groups = DealOutAsPreferred(ListChannels(now));
    FollowSound(before, groups);
}

// What the user assigned survives where the layout does.
void MasterClip::FollowNewMedia(const SoundSources& inBefore)
{
    const ClipChannelGroups oldGroups = RecallLostClips(mChannelGroups);
    ClipChannelGroups groups = DealOutAsPreferred(ListChannels(ListSound()));
    const bool isSameLayout =
        !groups.empty() && groups.size() == oldGroups.size() && groups[0].mChannelType == oldGroups[0].mChannelType;
    for (std::size_t group = 0; isSameLayout && group < groups.size(); ++group) {
        const std::vector<ClipChannel>& oldChannels = oldGroups[group].mChannels;
        std::vector<ClipChannel>& channels = groups[group].mChannels;
        for (std::size_t i = 0; i < std::min(channels.size(), oldChannels.size()); ++i)
            if (HasSourceChannel(oldChannels[i]) ||
                (oldChannels[i].mSourceClipIndex == kNoSourceClip && oldChannels[i] != kPadding))
                channels[i] = oldChannels[i];
    }
    FollowSound(inBefore, groups);
    if (GetClipCount(kMediaType_Audio) < 2) return;
    // Undo of an older edit may bring back what was made for another number of sounds.
    AnswerEdit(SetChannelGroupsAction{this, mChannelGroups});
    FollowContents(inBefore);
}

void MasterClip::FollowContents(const SoundSources& inBefore)
{
    AnswerEdit(AudioClip::FollowContentsAction{
        SelectSound(FindChildClips()),
        [=, now = ListSound()](const ChannelSource& each) { return FindAgain(each, inBefore, now); }});
}

// The cuts go on with their channels, and each follows the group that has them.
void MasterClip::FollowSound(const SoundSources& inBefore, const ClipChannelGroups& inGroups)
{
    const SoundSources now = ListSound();
    const ClipChannelGroups oldGroups = mChannelGroups;
    if (now == inBefore && inGroups == oldGroups) return; // most edits of the footage
    if (inGroups != oldGroups) AnswerEdit(SetChannelGroupsAction{this, inGroups});
    if (inGroups.empty()) return;

    if (!std::ranges::equal(inBefore, now, {}, &SoundSource::content, &SoundSource::content)) FollowContents(inBefore);
    RecallLostChannels(oldGroups);
    for (const AudioClipRef& cut : SelectSound(FindChildClips())) {
        const ORX::UInt64 index = cut->GetSecondaryIndex();
        if (inGroups == oldGroups && index < inGroups.size()) continue;
        const ORX::UInt64 newIndex = FindGroupOf(*cut);
        if (newIndex != index) AnswerEdit(SetSecondaryIndexAction{cut, newIndex});
    }
}

// Where a group has lost the clip of a channel, the cuts that follow it have lost the channel.
void MasterClip::RecallLostChannels(const ClipChannelGroups& inGroups)
{
    const ClipChannelGroups recalled = RecallLostClips(inGroups);
    if (recalled == inGroups) return;
    for (const AudioClipRef& cut : SelectSound(FindChildClips())) {
        const ORX::UInt64 index = cut->GetSecondaryIndex();
        if (index >= inGroups.size()) continue;
        const std::vector<ClipChannel>& followed = inGroups[index].mChannels;
        const std::vector<ChannelSource> oldChannels = cut->GetChannels();
        std::vector<ChannelSource> channels = oldChannels;
        for (std::size_t i = 0; i < std::min(channels.size(), followed.size()); ++i)
            if (!channels[i].content && HasLostItsClip(followed[i]))
                channels[i] = GetSource(recalled[index].mChannels[i]);
        if (channels != oldChannels) AnswerEdit(ChangeChannelsAction{cut, channels});
    }
}

ORX::UInt64 MasterClip::FindGroupOf(const AudioClip& inCut) const
{
    const std::vector<ChannelSource> channels = inCut.GetChannels();
    const auto hasThem = [&](const ClipChannelVector& inGroup) {
        return std::ranges::equal(inGroup.mChannels, channels, {}, [&](const auto& each) { return GetSource(each); });
    };
    const ORX::UInt64 index = inCut.GetSecondaryIndex() < mChannelGroups.size() ? inCut.GetSecondaryIndex() : 0;
    if (hasThem(mChannelGroups[index])) return index;
    const auto found = std::ranges::find_if(mChannelGroups, hasThem);
    return found == mChannelGroups.end() ? index : ORX::UInt64(found - mChannelGroups.begin());
}

// The file may have more streams of sound than the media that it was imported by. A count beyond all files is the
// failure of an importer.
bool MasterClip::AddMissingStreams(const IClipRef& inChanged)
{
    const AudioClipRef first(GetClip(kMediaType_Audio, 0));
    const Deprecated::IMediaRef media = GetMediaOf(first->GetContent());
    if (!media || (media->GetMediaState(true) == kMediaState_Pending && inChanged != first)) return false;
    const Deprecated::IMediaInfoRef info = media->GetMediaInfo();
    if (!info) return false;

    std::vector<IClipRef> missing;
    TryToAsk([&] {
        const ORX::UInt32 streamCount = info->HasStream(kMediaType_Audio);
        if (streamCount > 1000) return;
        for (ORX::UInt32 stream = GetClipCount(kMediaType_Audio); stream < streamCount; ++stream)
            missing.push_back(CreateClipForStream(*first, media, stream));
    });
    for (const IClipRef& clip : missing) AnswerEdit(AddClipAction{this, clip});
    return !missing.empty();
}

SoundSources MasterClip::ListSound() const
{
    SoundSources sources;
    for (const AudioClipRef& clip : SelectSound(mClips)) sources.push_back({clip->GetContent(), GetLayout(*clip)});
    return sources;
}

// Footage that has lost its sound still sounds in its cuts.
SoundSources MasterClip::ListSoundOfCuts() const
{
    std::vector<AudioClipRef> cuts = SelectSound(FindChildClips());
    std::ranges::stable_sort(cuts, {}, &AudioClip::GetSecondaryIndex);
    SoundSources sources;
    for (const AudioClipRef& cut : cuts)
        for (const auto& [content, channel] : cut->GetChannels())
            if (content && std::ranges::count(sources, content, &SoundSource::content) == 0)
                sources.push_back({content, IAudioRenderableRef(content)->GetChannelType()});
    return sources;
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
    for (const AudioClipRef& clip : SelectSound(FindChildClipsInUse()))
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
