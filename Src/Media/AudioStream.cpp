#include "Media/AudioStream.h"

#include <cmath>

#include "AR/AudioRendererFactory.h"
#include "Audio/StackAudioRenderContextDescender.h"
#include "BE/Audio/AudioHashAccumulator.h"
#include "BE/FileCache/IFileOwner.h"
#include "BE/Media/IVideoStream.h"
#include "Core/PreProcessContext.h"
#include "Core/Steps.h"
#include "Core/StorageResults.h"
#include "FileCache/FileCache.h"

namespace BE {

using namespace Deprecated;
using kelcore::UTF16String;
using kelmediatypes::FrameRate;
using kelmediatypes::TickTime;

namespace {

// Undo gives back what was stored, which a single channel or a speed hides from the plain getters.
using OverrideSpeedAction = SetAction<&AudioStream::GetSpeedOfUser, &AudioStream::OverrideSpeed>;
using SetAudioChannelTypeAction = SetAction<&AudioStream::GetChannelTypeOfUser, &AudioStream::SetChannelType>;
using SetDurationAction = SetAction<&AudioStream::GetStoredDuration, &AudioStream::ChangeDuration>;

struct OverrideFrameRateAction {
    AudioStreamRef mStream;
    bool mIsOverridden;
    FrameRate mRate;

    void Commit(ITransaction& transaction) const
    {
        std::optional<double> speed; // without one the sound follows the pictures
        if (mIsOverridden) speed = mRate.GetValue() / mStream->GetOriginalFrameRate().GetValue();
        const double oldSpeed = mStream->GetSpeed();
        transaction.AddAction(OverrideSpeedAction{mStream, speed});
        mStream->StretchClips(transaction, oldSpeed / mStream->GetSpeed());
    }
};

// That of the rate that the user gave them.
double GetSpeedOfPictures(const IMediaRef& inMedia)
{
    const IMediaStreamRef video = inMedia ? inMedia->GetStream(kMediaType_Video) : nullptr;
    if (!video || !video->IsFrameRateOverridden()) return 1.0;
    const double original = video->GetOriginalFrameRate().GetValue();
    return original == 0 ? 1.0 : video->GetOverriddenFrameRate().GetValue() / original;
}

// Projects name previews by these bytes. So whatever else comes to be told is left out where it is as usual.
void AppendOnlineMedia(AudioHashAccumulator& ioHash, IMedia& inMedia, double inSpeed)
{
    MF::BinaryData modificationState;
    inMedia.GetModificationState(modificationState);
    ioHash.AddRange(inMedia.GetFileKey());
    ioHash.AddRange(modificationState);
    ioHash.AddRange(inMedia.GetImporterPrefs());
    if (inMedia.GetFileKey().empty()) ioHash.AddRange(inMedia.GetFilePath());

    // A file may hold several sounds. The first, taken whole, goes by the file alone.
    if (inMedia.GetStreamNumber() != 0 || inMedia.GetSingleAudioChannel() != kAllAudioChannels) {
        ioHash.AddValue(inMedia.GetStreamNumber());
        ioHash.AddValue(inMedia.GetSingleAudioChannel());
    }

    if (const Deprecated::IMediaStreamRef video = inMedia.GetStream(kMediaType_Video)) {
        const FrameRate rate = IVideoStreamRef(video)->GetFrameRate();
        if (rate != video->GetOriginalFrameRate()) ioHash.AddValue(rate);
    }
    if (inSpeed != GetSpeedOfPictures(&inMedia)) ioHash.AddValue(inSpeed);
}

} // namespace

AudioStreamRef AudioStream::CreateInstance() { return ORX::NewInstance<AudioStream>(); }

void AudioStream::Serialize(Archive& ar)
{
    State state = GetState();
    auto sampleType = ORX::SInt32(state.sampleType);
    ar.Value("SampleType", sampleType);
    ar.Value("FrameRate", state.frameRate);
    SerializeOverridden(ar, "ChannelType", "OriginalChannelType", "OverriddenChannelType", state.channelType,
                        state.channelTypeOfUser, MF::kAudioChannelType_None);
    if (ar.Version() >= 5) ar.Value("SingleChannel", state.singleChannel);
    ar.Value("CodecType", state.codecType);
    ar.Value("Duration", state.duration);
    ar.Value("ConformedAudioPath", state.conformedPath);
    const bool isOwnSpeed = state.speedOfUser && *state.speedOfUser != GetSpeedOfPictures(GetMedia());
    double speedOfUser = isOwnSpeed ? *state.speedOfUser : 0;
    ar.ValueOr("OverriddenSpeed", speedOfUser, 0);
    if (ar.IsWriting()) return;

    state.sampleType = ORX::UInt32(sampleType);
    state.duration = std::min(state.duration, kMaxStoredMediaDuration);
    if (std::isfinite(speedOfUser) && speedOfUser > 0) state.speedOfUser = speedOfUser;
    SetState(std::move(state));
}

AudioStream::State AudioStream::GetState() const
{
    const std::lock_guard lock(mLock);
    return mState;
}

void AudioStream::SetState(State inState)
{
    const std::lock_guard lock(mLock);
    std::swap(mState, inState);
}

void AudioStream::Initialize(const AudioStreamDescription& inDescription, ORX::SInt32 inSingleChannel)
{
    Set(&State::source, nullptr);
    Set(&State::singleChannel, inSingleChannel);
    Set(&State::frameRate, inDescription.mFrameRate);
    Set(&State::duration, inDescription.mDuration);
    Set(&State::channelType, inDescription.mChannelType);
    Set(&State::sampleType, inDescription.mSampleType);
}

void AudioStream::CopyFrom(const AudioStream& inSource)
{
    MediaStreamOld::CopyFrom(inSource);
    State state = inSource.GetState();
    state.source = Get(&State::source);
    state.conformedPath = Get(&State::conformedPath);
    state.waveformSource = Get(&State::waveformSource);
    state.isConformDeferred = Get(&State::isConformDeferred);
    SetState(std::move(state));
}

Deprecated::IMediaStreamRef AudioStream::Clone() const
{
    const AudioStreamRef copy = CreateInstance();
    copy->CopyFrom(*this);
    return copy;
}

TickTime AudioStream::ToPlayedTime(const TickTime& inTime) const
{
    const double speed = GetSpeed();
    return speed == 1.0 ? inTime : inTime / speed;
}

FrameRate AudioStream::GetOverriddenFrameRate() const
{
    const double speed = GetSpeed();
    return speed == 1.0 ? GetFrameRate() : FrameRate(GetFrameRate().GetValue() * speed);
}

MF::AudioChannelType AudioStream::GetChannelType() const
{
    const std::lock_guard lock(mLock);
    if (mState.singleChannel != kAllAudioChannels) return MF::kAudioChannelType_Mono;
    return mState.channelTypeOfUser == MF::kAudioChannelType_None ? mState.channelType : mState.channelTypeOfUser;
}

void AudioStream::GetFrameRate(FrameRate& outRate) const
{
    const AR::IAudioSourceRef source = GetSource();
    outRate = source ? source->GetFrameRate() : GetFrameRate();
}

// Edits

IActionRef AudioStream::CreateOverrideFrameRateAction(bool inIsOverridden, const FrameRate& inRate)
{
    return CreateAction(OverrideFrameRateAction{this, inIsOverridden, inRate});
}

IActionRef AudioStream::CreateSetChannelTypeAction(MF::AudioChannelType inChannelType)
{
    return CreateAction(SetAudioChannelTypeAction{this, inChannelType});
}

IActionRef AudioStream::CreateSetDurationAction(const TickTime& inDuration)
{
    return CreateAction(SetDurationAction{this, inDuration});
}

double AudioStream::GetSpeed() const
{
    const std::lock_guard lock(mLock);
    return mState.speedOfUser.value_or(mState.speedOfPictures);
}

void AudioStream::FollowPictures()
{
    const double speed = GetSpeedOfPictures(GetMedia());
    KEL_REQUIRE(speed != 0);
    Set(&State::speedOfPictures, speed);
    TellSpeed();
}

void AudioStream::OverrideSpeed(std::optional<double> inSpeed)
{
    KEL_REQUIRE(inSpeed != 0.0);
    Set(&State::speedOfUser, inSpeed);
    TellSpeed();
    SendChanged();
}

void AudioStream::TellSpeed() const
{
    if (const AR::IAudioWaveformSourceRef waveform = GetWaveformSource()) waveform->SetSpeed(GetSpeed());
}

void AudioStream::ChangeDuration(const TickTime& inDuration)
{
    Set(&State::duration, inDuration);
    SendChanged();
}

void AudioStream::SetChannelType(MF::AudioChannelType inChannelType)
{
    Set(&State::channelTypeOfUser, inChannelType);
    SendChanged();
}

// The source

void AudioStream::SetAudioSource(const AR::IAudioSourceRef& inSource, ORX::SInt32 inSingleChannel)
{
    Set(&State::source, inSource);
    Set(&State::singleChannel, inSingleChannel);
    Set(&State::frameRate, inSource->GetFrameRate());
    Set(&State::duration, KnownDuration(MF::ISourceRef(inSource)->GetDuration(), GetStoredDuration()));
    Set(&State::channelType, inSource->GetChannelType());
    Set(&State::sampleType, inSource->GetSampleType());
    const IAudioPreviewSourceRef conform(inSource);
    const UTF16String path = conform ? conform->GetFilePath() : UTF16String();
    const FileCacheRef files = FileCache::Get();
    if (conform && !files->IsSameFile(path, GetFilePath()))
        files->NoteMade(path); // not the one that a project has named
    StoreConformedAudioPath(path);
}

void AudioStream::SetWaveformSource(const AR::IAudioWaveformSourceRef& inSource)
{
    Set(&State::waveformSource, inSource);
    if (!inSource) return;
    inSource->SetSpeed(GetSpeed());
    inSource->SetSingleChannel(Get(&State::singleChannel));
}

// The path stays: the same sound is wanted when the file is back.
void AudioStream::ReleaseSource()
{
    if (const IAudioPreviewSourceRef conform{GetSource()}) TryStep([&] { conform->Stop(); });
    Set(&State::source, nullptr);
    Set(&State::waveformSource, nullptr);
}

// Until the file has the sound, which may never have been known. It goes no further than the pictures, or a new cut
// would cover the sound behind them.
void AudioStream::FallSilent(const TickTime& inDurationOfPictures, ORX::SInt32 inSingleChannel)
{
    if (GetFrameRate() == kelmediatypes::kFrameRate_Zero)
        Initialize({kelmediatypes::kFrameRate_Audio48000, {}, MF::kAudioChannelType_Stereo}, inSingleChannel);
    ReleaseSource();
    FollowPictures();
    const TickTime ofPictures = inDurationOfPictures * GetSpeed(), known = GetStoredDuration();
    Set(&State::duration, known == kelmediatypes::kTime_Zero ? ofPictures : std::min(known, ofPictures));
}

void AudioStream::LetGoOfFile(const MF::BinaryData& inPrefs) const
{
    if (const IAudioPreviewSourceRef conform = GetUnfinishedConform()) conform->Stop();
    if (const IMediaFileRef file{GetSource()}) file->ReleaseFile(file->GetFilePath(), inPrefs);
}

void AudioStream::SetConformedAudioPath(const UTF16String& inPath)
{
    StoreConformedAudioPath(inPath);
    Set(&State::source, nullptr);
}

IAudioPreviewSourceRef AudioStream::GetUnfinishedConform() const
{
    const IAudioPreviewSourceRef conform(GetSource());
    return conform && !conform->IsComplete(false) ? conform : nullptr;
}

void AudioStream::StartConform() const
{
    if (const IAudioPreviewSourceRef conform = GetUnfinishedConform()) conform->Start(false);
}

// While the footage is away nobody else names its sound, which the closing of the project would then delete.
void AudioStream::PreSave(PreProcessContext& ioContext)
{
    const AR::IAudioSourceRef source = GetSource();
    if (!source) return FileCache::Get()->NameInSave(ioContext.GetSave(), GetFilePath());
    const IAudioPreviewSourceRef conform(source);
    TryToAsk([&] {
        if (!conform || !conform->IsComplete(false)) return;
        StoreConformedAudioPath(conform->GetFilePath());
        conform->PrepareForSave(ioContext.GetName(), ioContext.GetNumber());
    });
}

void AudioStream::ReleaseFile(const UTF16String& inPath, const MF::BinaryData&)
{
    if (const IFileOwnerRef owner{GetSource()}) owner->ReleaseFile(inPath);
}

ORX::Result AudioStream::RefreshFile(const UTF16String& inPath, const MF::BinaryData&, const PluginDependencyMap&)
{
    const AR::IAudioSourceRef source = GetSource();
    const IFileOwnerRef owner(source);
    if (!owner) return 0;
    owner->RefreshFromFile(inPath);
    SetWaveformSource(source->GetWaveformSource());
    if (!Get(&State::isConformDeferred)) StartConform();
    return 0;
}

ORX::Result AudioStream::DeleteFile(const UTF16String& inPath, const MF::BinaryData&)
{
    const IFileOwnerRef owner(GetSource());
    if (!owner) return 0;
    const IAudioPreviewSourceRef conform(owner);
    return conform ? FileCache::Get()->DeleteOwnFile(conform->GetFilePath(), owner) : owner->DeleteFile(inPath);
}

// Rendering

ORX::Result AudioStream::CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                        AR::IAudioGeneratorRef& outGenerator)
{
    using Factory = AR::AudioRendererFactory;
    const IMediaRef media = GetMedia();
    if (!media) return ORX::kResult_Failure;

    const StackAudioRenderContextDescender descender(inContext);
    const bool ignoresConform = inContext->IgnoresUnfinishedConform();
    const State state = GetState();
    if (media->GetMediaState(true) != kMediaState_Online || !state.source)
        return Factory::CreateSilentRenderer(GetChannelType(), outGenerator);

    const ORX::Result result =
        Factory::CreateAudioStreamRenderer(inContext, state.source->GetFrameRate(), state.source, state.singleChannel,
                                           GetSpeed(), AudioStreamRef(this), outGenerator);
    if (result < 0 || ignoresConform) return result;
    if (const IAudioPreviewSourceRef conform = GetUnfinishedConform(); conform && conform->GetStatus() >= 0)
        conform->NoteRenderContext(inContext->GetName());
    return result;
}

void AudioStream::AppendToRenderHash(AudioHashAccumulator& ioHash, bool)
{
    const IMediaRef media = GetMedia();
    if (!media) return;
    const bool isSilent = media->GetMediaState(true) != kMediaState_Online || !GetSource();
    AudioHashAccumulator own;
    own.Reserve(128);
    own.AddValue(isSilent);
    if (!isSilent) AppendOnlineMedia(own, *media, GetSpeed());
    ioHash.AddDigestOf(own);
}

} // namespace BE
