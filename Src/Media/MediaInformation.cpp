#include "AR/AudioWaveform.h"
#include "Audio/AudioChannelType.h"
#include "BE/Core/BackendLock.h"
#include "BE/Media/MediaMessages.h"
#include "Core/DocumentThread.h"
#include "Media/Media.h"
#include "Media/MediaRates.h"
#include "ORX/Files.h"

// How a media follows its file, of which the host tells by information:
//
//     its pictures can be shown, or it has none and can be heard    -> online
//     these are missing, unreadable or gone                         -> offline, until the host's next word finds them
//     the user takes it offline                                     -> offline, whatever the host says
//
// Sound that is missing beside pictures is silent, and its stream has no source. Offline or silent, a media keeps its
// streams and all that was known of the file, so cuts, previews and conformed sound are whole again as soon as the file
// is.
namespace BE {

using namespace Deprecated;
using kelcore::UTF16String;

Media::StreamIndices Media::GetStreamIndices(const IMediaInfoRef& inInfo) const
{
    StreamIndices indices;
    inInfo->GetStreamIndices(mStreamNumber, indices.audio, indices.video);
    return indices;
}

// Those that the file has and the media does not ignore.
Media::StreamIndices Media::GetOfferedStreams(const IMediaInfoRef& inInfo) const
{
    StreamIndices indices = GetStreamIndices(inInfo);
    if (mIgnoreVideo || !inInfo->HasStream(kMediaType_Video)) indices.video = indices.kNone;
    if (mIgnoreAudio || !inInfo->HasStream(kMediaType_Audio)) indices.audio = indices.kNone;
    return indices;
}

// Whether the media can be played with these alone. Pictures need no sound.
bool Media::CanPlayWith(bool inHasVideo, bool inHasAudio) const
{
    return mVideoStream ? inHasVideo : inHasAudio || !mAudioStream;
}

ORX::UInt32 Media::LookForStreams(const IMediaInfoRef& inInfo) const
{
    const StreamIndices inFile = GetStreamIndices(inInfo), offered = GetOfferedStreams(inInfo);
    const bool isEmpty = !inFile.HasVideo() && !inFile.HasAudio();
    const bool hasLostItsPath = inInfo->GetFilePath().empty() && !mFile.path.empty(); // a title may never have had one
    if (isEmpty || hasLostItsPath) return kMediaOffline_Unreadable;
    return CanPlayWith(offered.HasVideo(), offered.HasAudio()) ? kMediaOffline_None : kMediaOffline_StreamMissing;
}

void Media::AddStreams(bool inWithVideo, bool inWithAudio)
{
    if (inWithVideo && !mVideoStream) SetVideoStream(VideoStream::CreateInstance());
    if (inWithAudio && !mAudioStream) SetAudioStream(AudioStream::CreateInstance());
}

// The media listens to the information that it follows, and to no other.
void Media::Follow(const IMediaInfoRef& inInfo)
{
    const ORX::ImmutableString station = inInfo ? inInfo->GetStationName() : ORX::ImmutableString();
    Exchange(mFollowedInfo, inInfo);
    if (station == mInfoStation) return;
    if (!mInfoStation.empty()) ORX::StationUtils::RemoveListener(mInfoStation, this);
    Exchange(mInfoStation, station);
    if (!mInfoStation.empty()) ORX::StationUtils::AddListener(mInfoStation, this);
}

void Media::SetOffline(ORX::UInt32 inReason)
{
    KEL_REQUIRE(inReason > 0);
    const ORX::CriticalSectionLock lock(GetBackendLock());
    if (mAudioStream) mAudioStream->ReleaseSource();
    if (mVideoStream) mVideoStream->ReleaseVideoSource();
    Exchange(mInfo, nullptr);
    mFile.offlineReason = inReason;
    EndRelink();
    SendMessage(MediaOfflineMessage(this));
}

// A new media gets a stream for all that is offered, also for what cannot be opened yet. Another file may have more
// than the last one; what the same file has got since is for a new import.
Media::StreamIndices Media::ChooseStreams(const IMediaInfoRef& inInfo, bool inIsOther)
{
    StreamIndices chosen = GetOfferedStreams(inInfo);
    if (!HasStreams(kMediaType_Any)) AddStreams(chosen.HasVideo(), chosen.HasAudio());
    if (!mVideoStream && !inIsOther) chosen.video = chosen.kNone;
    if (!mAudioStream && !inIsOther) chosen.audio = chosen.kNone;
    return chosen;
}

// Answers why the media is offline with the file.
ORX::UInt32 Media::OpenFile(const IMediaInfoRef& inInfo, bool inIsOther, Sources& outSources)
{
    if (const ORX::UInt32 reason = LookForStreams(inInfo); reason != kMediaOffline_None) return reason;
    outSources = OpenSources(inInfo, ChooseStreams(inInfo, inIsOther));
    const bool hasVideo = bool(outSources.video), hasAudio = bool(outSources.audio);
    AddStreams(hasVideo, hasAudio);
    return CanPlayWith(hasVideo, hasAudio) ? kMediaOffline_None : kMediaOffline_Unreadable;
}

// Goes online with the file, or offline and says so. Answers which.
bool Media::TakeInfo(const IMediaInfoRef& inInfo)
{
    KEL_REQUIRE(inInfo != NULL);
    const bool isNew = !HasStreams(kMediaType_Any), isOther = inInfo != mFollowedInfo;
    Follow(inInfo);
    Sources sources;
    const ORX::UInt32 reason = OpenFile(inInfo, isOther, sources);
    const bool isOnline = reason == kMediaOffline_None;
    if (isOnline || isNew) Play(inInfo, sources);
    if (!isOnline) SetOffline(reason);
    return isOnline;
}

// The importer may throw at any of its calls. Outside of an edit that costs the media its file, and nobody else
// anything.
void Media::ChangeOrGoOffline(const std::function<void()>& inChange)
{
    try {
        inChange();
    } catch (...) {
        SetOffline(kMediaOffline_Unreadable);
    }
}

// Those that fail stay empty.
Media::Sources Media::OpenSources(const IMediaInfoRef& inInfo, const StreamIndices& inWanted)
{
    Sources sources;
    const UTF16String conformedPath = GetConformedPathFor(inInfo);
    if (inWanted.HasVideo()) {
        sources.video = IVideoSourceRef(OpenSource(inInfo, kMediaType_Video, inWanted.video, conformedPath));
        if (!sources.video) sources.video = IVideoSourceRef(inInfo); // what is generated is both
    }
    if (!inWanted.HasAudio()) return sources;

    MF::ISourceRef unconformed;
    inInfo->GetImporterStream(unconformed, kMediaType_Audio, inWanted.audio);
    const AR::IAudioSourceRef sound(unconformed);
    if (!sound || sound->GetFrameRate() <= kelmediatypes::kFrameRate_Zero) return sources;
    mFile.conformedAudioRate = ChooseNativeAudioRate(sound->GetFrameRate());
    if (mAudioStream) mAudioStream->LetGoOfFile(GetImporterPrefs());
    sources.audio = OpenSound(inInfo, conformedPath);
    return sources;
}

MF::ISourceRef Media::OpenSource(const IMediaInfoRef& inInfo, const Guid& inType, ORX::SInt32 inIndex,
                                 const UTF16String& inConformedPath) const
{
    MF::ISourceRef source;
    const ORX::Result result = inInfo->CreateImporterStream(inType, inIndex, GetImporterPrefs(),
                                                            mFile.conformedAudioRate, inConformedPath, source);
    return ORX::ResultSucceeded(result) ? source : nullptr;
}

AR::IAudioSourceRef Media::OpenSound(const IMediaInfoRef& inInfo, const UTF16String& inConformedPath) const
{
    const AR::IAudioSourceRef sound(
        OpenSource(inInfo, kMediaType_Audio, GetStreamIndices(inInfo).audio, inConformedPath));
    const bool isPlayable = sound && sound->GetFrameRate() > kelmediatypes::kFrameRate_Zero &&
                            AudioChannelTypeToChannelCount(sound->GetChannelType()) != 0;
    return isPlayable ? sound : nullptr;
}

// The name and the modification state tell a file that has moved. Without a state its place has to.
bool Media::IsSameFile(const IMediaInfoRef& inInfo, const MF::BinaryData& inKnownState) const
{
    using ORX::PathUtils::GetFullFilePart;
    MF::BinaryData state;
    inInfo->GetModificationState(state);
    const UTF16String path = inInfo->GetFilePath();
    if (state != inKnownState) return false;
    return state.empty() ? path == mFile.path : GetFullFilePart(path) == GetFullFilePart(mFile.path);
}

// Without a state, a file that is played tells only that it has changed.
UTF16String Media::GetConformedPathFor(const IMediaInfoRef& inInfo) const
{
    const bool tellsChanges = inInfo != GetMediaInfo() || !mFile.modificationState.empty();
    const bool fits = mAudioStream && tellsChanges && IsSameFile(inInfo, mFile.conformedState);
    return fits ? mAudioStream->GetFilePath() : UTF16String();
}

// A file that has moved keeps its key, by which its previews are found, and what the user has said of it; another one
// does not. False: it is where it was.
bool Media::TakePath(const UTF16String& inPath)
{
    using ORX::PathUtils::GetFullFilePart;
    const UTF16String oldPath = Exchange(mFile.path, inPath);
    if (GetFullFilePart(oldPath) != GetFullFilePart(inPath)) {
        Exchange(mFile.key, {});
        mFile.startOfUser = kelmediatypes::kTime_Invalid;
        if (mAudioStream) mAudioStream->ForgetChannelType();
    }
    return oldPath != inPath;
}

// A media that is new takes what could be opened, so that there are clips to wait for the rest.
void Media::Play(const IMediaInfoRef& inInfo, const Sources& inSources)
{
    FileFields file = ReadFields(inInfo);
    if (inSources.audio || !mAudioStream) file.conformedState = file.modificationState;
    file.isInfinite = inSources.video && MF::ISourceRef(inSources.video)->GetKind() != 0;
    Exchange(mFile, std::move(file));
    const bool isNewOwner = TakePath(inInfo->GetFilePath()) || inInfo != GetMediaInfo();

    if (inSources.video) {
        mVideoStream->SetVideoSource(inSources.video);
        mVideoStream->DecidePulldownRemoval();
    }
    if (inSources.audio) {
        SetSound(inSources.audio);
        mAudioStream->FollowPictures();
    } else if (mAudioStream) {
        mAudioStream->FallSilent(mVideoStream ? mVideoStream->GetDuration() : TickTime(), mSingleAudioChannel);
    }
    Exchange(mInfo, inInfo);
    EndRelink();
    if (const IMediaFileRef owned{inInfo}; owned && isNewOwner) RegisterWithFileCache(owned->GetFilePath());
}

void Media::SetSound(const AR::IAudioSourceRef& inSound) const
{
    mAudioStream->SetAudioSource(inSound, mSingleAudioChannel);
    mAudioStream->SetWaveformSource(inSound->GetWaveformSource());
}

// All but the path.
Media::FileFields Media::ReadFields(const IMediaInfoRef& inInfo) const
{
    FileFields file = mFile;
    file.implementationID = inInfo->GetImplementationID();
    if (file.actualPath.empty()) file.actualPath = inInfo->GetActualMediaFilePath(mStreamNumber);
    if (file.actualPath.empty()) file.actualPath = inInfo->GetFilePath();
    if (const IMediaLoggingInfoRef logging{inInfo}) {
        file.TakeLoggingInfo(*logging);
        file.usesAlternateStart = logging->UsesAlternateStart();
    }
    file.title = inInfo->GetTitle(mStreamNumber);
    file.offlineReason = kMediaOffline_None;
    inInfo->GetModificationState(file.modificationState);
    return file;
}

void Media::FileFields::TakeLoggingInfo(IMediaLoggingInfo& inLogging)
{
    start = inLogging.GetStart();
    alternateStart = inLogging.GetAlternateStart();
    logComment = inLogging.GetLogComment();
    tapeName = inLogging.GetTapeName();
    alternateTapeName = inLogging.GetAlternateTapeName();
}

// Another file gets its own key, by which previews tell the two apart, and never the conformed sound of the old one.
// The media belongs to it from now on, also while it lacks a stream.
void Media::SetMediaInfo(const IMediaInfoRef& inMediaInfo)
{
    KEL_REQUIRE(inMediaInfo != NULL);
    const bool isSame = IsSameFile(inMediaInfo);
    if (!isSame) Exchange(mFile.key, {});
    const bool isOnline = TakeInfo(inMediaInfo);
    if (mAudioStream && !mAudioStream->GetSourceRef() && !isSame) mAudioStream->StoreConformedAudioPath({});
    if (!isOnline) {
        if (const UTF16String path = inMediaInfo->GetFilePath(); !path.empty()) {
            TakePath(path);
            RegisterWithFileCache(path);
        }
        return;
    }
    if (PlaysAudio()) mAudioStream->StartConform();
    SendMessage(MediaChangedMessage(this));
    NotifyOnline();
}

void Media::NotifyOnline() { SendMessage(MediaOnlineMessage(this)); }

void Media::RefreshFromMediaInfo()
{
    const IMediaInfoRef info = Locked(mFollowedInfo);
    if (info && TakeInfo(info) && mAudioStream) mAudioStream->StartConform();
}

void Media::RefreshAndBroadcast()
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    const bool wasOffline = IsOffline();
    ChangeOrGoOffline([&] { RefreshFromMediaInfo(); });
    ExecuteWithMessagePool(MediaChangedMessage(this));
    if (wasOffline && !IsOffline()) NotifyOnline();
}

// The importer's settings

void Media::PassOnImporterSettings()
{
    if (const IImporterSettingsTargetRef target{Locked(mFollowedInfo)})
        target->SetDependencies(CopyDependencies(), GetImporterPrefs());
}

void Media::NotifyDependenciesChanged()
{
    PassOnImporterSettings();
    SendMessage(MediaChangedMessage(this));
}

void Media::SetImporterPrefs(const MF::BinaryData& inPrefs)
{
    Exchange(mImporterPrefs, inPrefs);
    PassOnImporterSettings();
    RefreshFromMediaInfo();
}

ORX::Result Media::ChangeImporterSettings(const IMediaInfoProviderRef& inProvider,
                                          const ORX::ORXUnknownRef& inHostArgument, MF::BinaryData& ioImporterPrefs)
{
    const IMediaInfoRef info = GetMediaInfo();
    if (!info) return -1;

    PluginDependencyMap dependencies = CopyDependencies();
    UTF16String newPath;
    const ORX::Result result = info->ChangeImporterSettings(inHostArgument, ioImporterPrefs, dependencies, newPath);
    if (result < 0) return result;
    SetDependencies(dependencies, false);
    if (mAudioStream) mAudioStream->StoreConformedAudioPath({}); // it was made with the old settings

    if (newPath.empty()) {
        RefreshAndBroadcast();
    } else if (const IMediaInfoRef newInfo = OpenOtherFile(inProvider, newPath, ioImporterPrefs)) {
        const ORX::CriticalSectionLock lock(GetBackendLock());
        ChangeOrGoOffline([&] { SetMediaInfo(newInfo); });
    }
    return result;
}

void Media::Replace(const UTF16String& inNewPath, const UTF16String& inNewTitle, const MF::BinaryData& inImporterPrefs,
                    bool inKeepVideo, bool inKeepAudio, bool inReattachAudio, const MF::BinaryData& inModificationState)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    if (HasBeenReplaced()) return;

    Exchange(mFile.key, {});
    TakePath(inNewPath);
    if (GetInfoFile()) RegisterWithFileCache(inNewPath);
    mFile.title = inNewTitle;
    RemoveStreams(inKeepVideo, inKeepAudio);

    if (const IMediaInfoRef info = GetMediaInfo()) {
        if (inReattachAudio && mAudioStream) {
            if (mAudioStream->GetSourceRef()) {
                MF::ISourceRef source;
                info->GetImporterStream(source, kMediaType_Audio, GetStreamIndices(info).audio);
                mAudioStream->SetAudioSource(AR::IAudioSourceRef(source), mSingleAudioChannel);
            }
            mAudioStream->StoreConformedAudioPath({});
        }
        const MediaReplacement replacement{info, info->IsCacheable(), info->Flag20(), inModificationState};
        Exchange(mReplacement, std::make_shared<MediaReplacement>(replacement));
        Exchange(mInfo, nullptr);
    }
    Follow(nullptr);
    SetImporterPrefs(inImporterPrefs);
    Exchange(mFile.modificationState, inModificationState);
    mFile.conformedState = inModificationState;
    ExecuteWithMessagePool(MediaChangedMessage(this));
}

// Notices

// Hosts watch files on any thread. A media changes on that of the document alone, where it is read without a lock; by
// then it may follow another file. The last notice holds, so none overtakes those that are on their way. No other
// thread waits for the backend lock here: an edit that has it may be waiting for that thread to stop conforming.
void Media::OnMessage(const ORX::Message& inMessage)
{
    if (IsDocumentThread() && mNoticesOnTheirWay == 0) {
        const ORX::CriticalSectionLock lock(GetBackendLock());
        return TakeNotice(inMessage);
    }
    ++mNoticesOnTheirWay;
    ORX::AsyncCallFromMainThread([media = MediaRef(this), station = Locked(mInfoStation), message = inMessage.Clone()] {
        const ORX::CriticalSectionLock lock(GetBackendLock());
        --media->mNoticesOnTheirWay;
        if (media->mInfoStation == station) media->TakeNotice(*message);
    });
}

void Media::TakeNotice(const ORX::Message& inMessage)
{
    using ORX::MessageAs;
    if (MessageAs<MediaInfoChangedMessage>(inMessage)) {
        RefreshAndBroadcast();
    } else if (MessageAs<MediaInfoDeletedMessage>(inMessage)) {
        SetOffline(kMediaOffline_FileNotFound);
        SendMessage(MediaChangedMessage(this));
    } else if (MessageAs<MediaMetaDataLoggingInfoChangedMessage>(inMessage)) {
        if (const IMediaLoggingInfoRef logging{GetMediaInfo()}) {
            if (logging->GetStart() != mFile.start) mFile.startOfUser = kelmediatypes::kTime_Invalid; // the last word
            mFile.TakeLoggingInfo(*logging);
            SendMessage(MediaChangedMessage(this));
        }
        ExecuteWithMessagePool(MediaPropertiesChangedMessage(this));
    } else if (MessageAs<MediaMetaDataChangedMessage>(inMessage)) {
        ExecuteWithMessagePool(MediaPropertiesChangedMessage(this));
    } else if (const auto* const waveform = MessageAs<AR::AudioWaveformChangedMessage>(inMessage)) {
        if (waveform->streamNumber == mStreamNumber) ExecuteWithMessagePool(MediaPropertiesChangedMessage(this));
    }
}

void Media::OnChildMessage(const ORX::Message& inMessage)
{
    if (ORX::MessageAs<Deprecated::MediaStreamChangedMessage>(inMessage)) SendMessage(MediaChangedMessage(this));
}

} // namespace BE
