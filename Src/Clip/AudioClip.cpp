#include "Clip/AudioClip.h"

#include <algorithm>

#include "Audio/AudioChannelType.h"
#include "BE/Clip/ClipMessages.h"
#include "BE/Content/ContentMessages.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/BackendLock.h"
#include "BE/Sequence/ISequence.h"
#include "Core/AnsweredEdit.h"

namespace BE {

namespace {

using SetClipGainAction = SetAction<&AudioClip::GetGain, &AudioClip::SetGain>;

// Another sequence may come to hold a cut of the clip, and would then play itself.
bool MayHear(const AudioClip& inClip, const IContentRef& inContent)
{
    const ISequenceContentRef scene(inContent), own(inClip.GetContent());
    return !scene || (own && own->GetSequence() == scene->GetSequence());
}

struct AssignSecondaryContentAction {
    AudioClipRef mClip;
    ChannelSource mSource;
    ORX::UInt64 mClipChannel;

    void Commit(ITransaction& transaction) const
    {
        KEL_REQUIRE(MayHear(*mClip, mSource.content));
        const auto assign = [&](const ChannelSource& inSource) {
            return [inSource, clip = mClip, channel = mClipChannel, count = mClip->GetChannelCount()] {
                if (clip->GetChannelCount() != count) return; // the file of footage has become another one
                clip->AssignSecondaryContent(inSource.content, inSource.channelIndex, channel);
            };
        };
        transaction.AddUndoable(assign(mSource), assign(mClip->GetChannelSource(mClipChannel)));
    }
};

ORX::UInt32 CountChannels(const IAudioRenderableRef& inContent)
{
    return AudioChannelTypeToChannelCount(inContent->GetChannelType());
}

// The file may have become another one, which has not as many.
bool HasChannel(const ChannelSource& inSource)
{
    const IAudioRenderableRef content(inSource.content);
    return content && inSource.channelIndex < CountChannels(content);
}

} // namespace

AudioClipRef AudioClip::Create(const IAudioRenderableRef& inContent, const kelmediatypes::FrameRate& inFrameRate)
{
    const AudioClipRef clip = ORX::NewInstance<AudioClip>();
    clip->Initialize(IContentRef(inContent), inFrameRate);
    clip->ResetSecondaryContents();
    return clip;
}

IClipRef AudioClip::CreateCopy(bool inCloneContent, bool inContentFlag) const
{
    const AudioClipRef copy = ORX::NewInstance<AudioClip>();
    copy->CopyFrom(*this, inCloneContent, inContentFlag);
    copy->mGain = GetGain();
    copy->mSecondaryIndex = mSecondaryIndex;
    copy->SetChannels(GetChannels());
    return copy;
}

AudioClipRef AudioClip::CloneFor(const IContentRef& inContent)
{
    const AudioClipRef copy(Clone());
    copy->ReplaceContent(inContent);
    copy->RebuildTimeTransform();
    copy->ResetSecondaryContents();
    return copy;
}

double AudioClip::GetEffectiveSpeed() const { return GetContent()->GetSpeedRatio(GetFrameRate()) * GetPlaybackSpeed(); }

IActionRef AudioClip::CreateSetGainAction(float inGain) { return CreateAction(SetClipGainAction{this, inGain}); }

void AudioClip::SetGain(float inGain)
{
    mGain = inGain;
    NotifyClipChanged();
}

void AudioClip::DropCaches()
{
    const std::lock_guard lock(mLock);
    mPeak.reset();
    ++mChangeCount;
}

MF::AudioChannelType AudioClip::GetChannelType() const
{
    const std::lock_guard lock(mLock);
    for (const MF::AudioChannelType type : {MF::kAudioChannelType_Mono, MF::kAudioChannelType_51})
        if (GetChannelCount() == AudioChannelTypeToChannelCount(type)) return type;
    return MF::kAudioChannelType_Stereo;
}

void AudioClip::SetChannelType(MF::AudioChannelType inType)
{
    const ORX::UInt32 count = AudioChannelTypeToChannelCount(inType);
    std::vector<ChannelSource> channels = GetChannels();
    if (channels.size() == count) return;
    while (channels.size() < count) {
        const bool isTooNarrow = ORX::SInt32(GetRenderableContent()->GetChannelType()) < ORX::SInt32(inType);
        channels.push_back({GetContent(), isTooNarrow ? 0 : channels.size()});
    }
    channels.resize(count);
    SetChannels(channels);
    SendMessage(AudioClipChannelsChangedMessage(this));
}

std::vector<ChannelSource> AudioClip::GetChannels() const
{
    const std::lock_guard lock(mLock);
    return mSecondaryContent;
}

// The channels of a nested sequence play only that, whatever a copy of it still names.
std::vector<IContentRef> AudioClip::ListContents() const
{
    std::vector<IContentRef> contents{GetContent()};
    if (GetContent()->GetContentType() == kContentType_Sequence) return contents;
    for (const ChannelSource& each : GetChannels())
        if (each.content && std::ranges::count(contents, each.content) == 0) contents.push_back(each.content);
    return contents;
}

// The old channels die after the lock: a content may go with them, and takes the lock of all nodes.
void AudioClip::SetChannels(std::vector<ChannelSource> inChannels)
{
    {
        const std::lock_guard lock(mLock);
        mSecondaryContent.swap(inChannels);
    }
    DropCaches();
}

void AudioClip::ChangeChannels(const std::vector<ChannelSource>& inChannels)
{
    const bool isOtherLayout = inChannels.size() != GetChannelCount();
    SetChannels(inChannels);
    if (isOtherLayout) SendMessage(AudioClipChannelsChangedMessage(this));
    NotifyClipChanged();
}

ChannelSource AudioClip::GetChannelSource(ORX::UInt64 inClipChannel) const
{
    KEL_REQUIRE(inClipChannel < mSecondaryContent.size());
    return mSecondaryContent[inClipChannel];
}

void AudioClip::GetSecondaryContent(IContentRef& outContent, ORX::UInt64 inClipChannel,
                                    ORX::UInt64& outChannelIndex) const
{
    const ChannelSource source = GetChannelSource(inClipChannel), heard = HasChannel(source) ? source : ChannelSource();
    outContent = heard.content;
    outChannelIndex = heard.channelIndex;
}

IActionRef AudioClip::CreateAssignSecondaryContentAction(const IContentRef& inContent, ORX::UInt64 inChannelIndex,
                                                         ORX::UInt64 inChannelToReplace)
{
    // A channel of a nested sequence is silent by its index alone.
    const ORX::UInt64 channelIndex = inContent ? inChannelIndex : kNoSourceChannel;
    return CreateAction(AssignSecondaryContentAction{this, {inContent, channelIndex}, inChannelToReplace});
}

void AudioClip::AssignSecondaryContent(const IContentRef& inContent, ORX::UInt64 inChannelIndex,
                                       ORX::UInt64 inChannelToReplace)
{
    KEL_REQUIRE(inChannelToReplace < mSecondaryContent.size());
    std::vector<ChannelSource> channels = GetChannels();
    channels[inChannelToReplace] = {inContent, inChannelIndex};
    ChangeChannels(channels);
}

std::vector<ChannelSource> AudioClip::ListOwnChannels() const
{
    std::vector<ChannelSource> channels;
    const ORX::UInt32 count = CountChannels(GetRenderableContent());
    for (ORX::UInt64 channel = 0; channel < count; ++channel) channels.push_back({GetContent(), channel});
    return channels;
}

void AudioClip::SetSecondaryIndex(ORX::UInt64 inIndex)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    mSecondaryIndex = inIndex;
}

void AudioClip::ResetSecondaryContents() { SetChannels(ListOwnChannels()); }

void AudioClip::SyncChannelsToContent()
{
    if (CountChannels(GetRenderableContent()) != GetChannelCount())
        AnswerEdit(ChangeChannelsAction{this, ListOwnChannels()});
}

bool AudioClip::CanRemapSecondaryContents(const ContentIndexMap& inMap) const
{
    return std::ranges::all_of(ListContents(), [&](const IContentRef& each) { return inMap.contains(each); });
}

void AudioClip::FollowContentsAction::Do()
{
    mOldChannels.resize(mCuts.size());
    mNewChannels.resize(mCuts.size());
    for (std::size_t i = 0; i < mCuts.size(); ++i) {
        const std::vector<ChannelSource> channels = mCuts[i]->GetChannels();
        if (channels != mOldChannels[i]) { // at first, or after an older edit
            mOldChannels[i] = mNewChannels[i] = channels;
            std::ranges::transform(channels, mNewChannels[i].begin(), mFindAgain);
        }
        mCuts[i]->SetChannels(mNewChannels[i]);
    }
}

void AudioClip::FollowContentsAction::Undo()
{
    for (std::size_t i = 0; i < mCuts.size(); ++i) {
        mNewChannels[i] = mCuts[i]->GetChannels();
        mCuts[i]->SetChannels(mOldChannels[i]);
    }
}

bool AudioClip::CollapseMonoAsStereo()
{
    if (!IsMonoAsStereo(GetFeeds())) return false;
    SetChannels({{GetChannelSource(0).content, 0}});
    return true;
}

bool AudioClip::BorrowsFrom(const IContentRef& inContent) const
{
    return inContent != GetContent() && std::ranges::count(GetChannels(), inContent, &ChannelSource::content) != 0;
}

bool AudioClip::IsMonoAsStereo(const std::vector<Feed>& inFeeds)
{
    if (inFeeds.size() != 1) return false;
    const auto& channels = inFeeds.front().channels;
    return channels.size() == 2 && channels.at(0) == channels.at(1);
}

std::vector<AudioClip::Feed> AudioClip::GetFeeds() const
{
    // No clip plays a sequence that is not its own, though the channels of a copy still name the one before. So do
    // those of cuts in some older projects.
    const IContentRef ownContent = GetContent();
    const bool isNested = ownContent->GetContentType() == kContentType_Sequence;

    std::vector<Feed> feeds;
    ORX::UInt64 clipChannel = 0;
    for (const ChannelSource& source : GetChannels()) {
        IContentRef content = isNested || ISequenceContentRef(source.content) ? ownContent : source.content;
        if (!HasChannel({content, source.channelIndex})) content = nullptr;
        auto feed = std::find_if(feeds.begin(), feeds.end(), [&](const Feed& each) { return each.content == content; });
        if (feed == feeds.end()) feed = feeds.insert(feed, {content, {}});
        feed->channels[clipChannel++] = source.channelIndex;
    }
    return feeds;
}

void AudioClip::OnChildMessage(const ORX::Message& inMessage)
{
    if (ORX::MessageAs<ContentChangedMessage>(inMessage)) mHasContentChanged = true;
    Clip::OnChildMessage(inMessage);
}

void AudioClip::Serialize(Archive& ar)
{
    Clip::SerializePart(ar);
    ar.Value("Gain", mGain);

    if (ar.Version() >= 4)
        SerializeChannels(ar);
    else if (bool isMonoAsStereo = false; ar.Value("MonoAsStereo", isMonoAsStereo) && isMonoAsStereo)
        SetChannels({{GetContent(), 0}, {GetContent(), 0}});
    else
        ResetSecondaryContents();
    if (ar.Version() >= 5) ar.Value("SecondaryIndex", mSecondaryIndex);
}

void AudioClip::SerializeChannels(Archive& ar)
{
    std::vector<SecondaryContentRef> written;
    if (ar.IsWriting())
        for (const ChannelSource& source : GetChannels()) written.push_back(ORX::NewInstance<SecondaryContent>(source));
    ar.Items("SecondaryContents", "SecondaryContentItem", ar.IsWriting() ? written : mReadRecords);

    // A damaged record silences its channel; the others keep their places.
    ar.AfterRead([this] {
        std::vector<ChannelSource> channels;
        for (const SecondaryContentRef& record : std::exchange(mReadRecords, {}))
            channels.push_back(record ? record->GetSource() : ChannelSource());
        SetChannels(std::move(channels));
    });
}

} // namespace BE
