#include <array>

#include "BE/Backend.h"
#include "BE/Clip/ClipMessages.h"
#include "BE/Core/IPreferences.h"
#include "Clip/AudioClip.h"
#include "Clip/ClipSources.h"
#include "Clip/MasterClip.h"
#include "Clip/SoundSources.h"
#include "Core/AnsweredEdit.h"

// How the cuts of a master clip keep their sound, whatever becomes of its footage:
//
//     clips of sound    | A: 0 1 | B: 0 |
//     groups            | A0 A1 | B0 -- |    what new cuts get
//     a cut             | A0 A1 |            follows the first group
//
// A cut names what each of its channels plays: a content, and a channel of that. It is silent for as long as the
// content has no such channel. One that the user has silenced names nothing. So neither a file of another width nor the
// return of the old one changes anything in a cut.
//
// When the footage gets other sound, its groups are settled first. Then the cuts follow: a channel whose content is
// gone plays what has its place now, and each cut follows the group that has its channels.
namespace BE {

namespace {

std::vector<AudioClipRef> SelectSound(const std::vector<IClipRef>& inClips)
{
    std::vector<AudioClipRef> sound;
    for (const IClipRef& clip : inClips)
        if (AudioClipRef audio{clip}) sound.push_back(std::move(audio));
    return sound;
}

// The two values trade places: what has become of the property since then outlives an undo and a redo.
template <auto Get, auto Set>
struct ExchangeAction {
    using Setting = SetAction<Get, Set>;
    ORX::InterfaceRef<typename Setting::Object> mObject;
    typename Setting::Value mOtherValue;

    void Do()
    {
        const typename Setting::Value value = std::invoke(Get, *mObject);
        typename Setting::Step{mObject, mOtherValue, value}.Do(); // leaves it as it was when it throws
        mOtherValue = value;
    }
    void Undo() { Do(); }
};

using ExchangeChannelsAction = ExchangeAction<&AudioClip::GetChannels, &AudioClip::ChangeChannels>;
using SetSecondaryIndexAction = ExchangeAction<&AudioClip::GetSecondaryIndex, &AudioClip::SetSecondaryIndex>;
using SetChannelGroupsAction = ExchangeAction<&MasterClip::GetChannelGroups, &MasterClip::SetChannelGroups>;

} // namespace

// A sequence has the layout that its author gave it.
ClipChannelGroups MasterClip::DealOutAsPreferred(const std::vector<SourceChannelMapping>& inChannels) const
{
    const bool isAsInFile = inChannels.empty() || GetSequenceOf(GetContent(kMediaType_Any, 0));
    return BuildChannelGroups(inChannels, isAsInFile
                                              ? kSourceChannels_AsInFile
                                              : GetBackend()->GetPreferences()->GetDefaultSourceChannelMapping());
}

// By one preference or another. But channels that are split, though neither the file nor the preference now would have
// it so, were split by the user.
bool MasterClip::IsAsImported(const ClipChannelGroups& inGroups,
                              const std::vector<SourceChannelMapping>& inChannels) const
{
    return inGroups == DealOutAsPreferred(inChannels) ||
           std::ranges::any_of(std::array{kSourceChannels_AsInFile, kSourceChannels_MonoAsStereo,
                                          kSourceChannels_Stereo, kSourceChannels_51},
                               [&](auto mode) { return inGroups == BuildChannelGroups(inChannels, mode); });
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
    std::vector<ExchangeChannelsAction> changes;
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
    for (const ExchangeChannelsAction& change : changes) transaction.AddAction(change);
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
        groups = DealOutStreams(groups, GetClipCount(kMediaType_Audio), now.front().layout);
    else if (now != before && IsAsImported(groups, ListChannels(before)))
        groups = DealOutAsPreferred(ListChannels(now));
    FollowSound(before, groups);
}

void MasterClip::FollowNewMedia(const SoundSources& inBefore)
{
    const std::vector<SourceChannelMapping> channels = ListChannels(ListSound());
    const ClipChannelGroups groups =
        KeepAssignments(DealOutAsPreferred(channels), RecallLostClips(mChannelGroups), channels);
    FollowSound(inBefore, groups);
    // Undo or redo of an older edit may bring back what was made for another number of sounds.
    const bool hadSeveral = inBefore.size() > 1, hasSeveral = GetClipCount(kMediaType_Audio) > 1;
    if (hadSeveral || hasSeveral) AnswerEdit(SetChannelGroupsAction{this, groups});
    if (hasSeveral) FollowContents(inBefore);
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

void MasterClip::FollowContents(const SoundSources& inBefore)
{
    AnswerEdit(AudioClip::FollowContentsAction{
        SelectSound(FindChildClips()),
        [=, now = ListSound()](const ChannelSource& each) { return FindAgain(each, inBefore, now); }});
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
        if (channels != oldChannels) AnswerEdit(ExchangeChannelsAction{cut, channels});
    }
}

ORX::UInt64 MasterClip::FindGroupOf(const AudioClip& inCut) const
{
    if (mChannelGroups.empty()) return inCut.GetSecondaryIndex(); // among the groups to come
    const std::vector<ChannelSource> channels = inCut.GetChannels();
    const auto hasThem = [&](const ClipChannelVector& inGroup) {
        return std::ranges::equal(inGroup.mChannels, channels, {}, [&](const auto& each) { return GetSource(each); });
    };
    const ORX::UInt64 index = inCut.GetSecondaryIndex() < mChannelGroups.size() ? inCut.GetSecondaryIndex() : 0;
    if (hasThem(mChannelGroups[index])) return index;
    const auto found = std::ranges::find_if(mChannelGroups, hasThem);
    return found == mChannelGroups.end() ? index : ORX::UInt64(found - mChannelGroups.begin());
}

SoundSources MasterClip::ListSound() const
{
    SoundSources sources;
    for (const AudioClipRef& clip : SelectSound(mClips)) sources.push_back(GetSoundOf(*clip));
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
