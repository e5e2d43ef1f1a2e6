#include "AR/AudioWaveform.h"
#include "BE/Core/BackendLock.h"
#include "BE/Media/MediaMessages.h"
#include "Media/Media.h"
#include "Media/MediaRates.h"
#include "ORX/Files.h"

// How a media follows the host's information about its file.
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

void Media::AddOfferedStreams(const StreamIndices& inOffered)
{
    if (inOffered.video != inOffered.kNone && !mVideoStream) SetVideoStream(VideoStream::CreateInstance());
    if (inOffered.audio != inOffered.kNone && !mAudioStream) SetAudioStream(AudioStream::CreateInstance());
}

// The media listens to the information that it holds, and to no other.
void Media::HoldInfo(const IMediaInfoRef& inInfo)
{
    const ORX::ImmutableString station = inInfo ? inInfo->GetStationName() : ORX::ImmutableString();
    Exchange(mInfo, inInfo);
    if (station == mInfoStation) return;
    if (!mInfoStation.empty()) ORX::StationUtils::RemoveListener(mInfoStation, this);
    mInfoStation = station;
    if (!mInfoStation.empty()) ORX::StationUtils::AddListener(mInfoStation, this);
}

void Media::SetOffline(ORX::UInt32 inReason, bool inOwnPool)
{
    KEL_REQUIRE(inReason > 0);
    const ORX::CriticalSectionLock lock(GetBackendLock());
    if (mAudioStream) mAudioStream->ReleaseSource();
    if (mVideoStream) mVideoStream->ReleaseVideoSource();
    HoldInfo(nullptr);
    mFile.offlineReason = inReason;
    EndRelink();
    if (inOwnPool)
        ExecuteWithMessagePool(MediaOfflineMessage(this));
    else
        SendMessage(MediaOfflineMessage(this));
}

// False when the information does not fit, and the media is offline instead. It has said so then.
bool Media::ApplyMediaInfo(const IMediaInfoRef& inMediaInfo)
{
    KEL_REQUIRE(inMediaInfo != NULL);
    const StreamIndices offered = GetOfferedStreams(inMediaInfo);
    if ((mVideoStream && offered.video == offered.kNone) || (mAudioStream && offered.audio == offered.kNone)) {
        SetOffline(kMediaOffline_StreamMissing, false);
        return false;
    }
    AddOfferedStreams(offered);

    HoldInfo(inMediaInfo);
    if (!UpdateFromMediaInfo(mAudioStream ? mAudioStream->GetFilePath() : UTF16String())) return false;
    if (mVideoStream) mVideoStream->DecidePulldownRemoval(VideoStream::kPulldown_Undecided);
    if (mAudioStream) mAudioStream->FollowPictures();
    EndRelink();
    return true;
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

// Takes the fields and new sources from the information that is held. False as above.
bool Media::UpdateFromMediaInfo(const UTF16String& inConformedPath)
{
    const IMediaInfoRef info = GetMediaInfo();
    mFile.implementationID = info->GetImplementationID();
    if (TakePath(info->GetFilePath()))
        if (const IMediaFileRef file{info}) RegisterWithFileCache(file->GetFilePath());
    if (mFile.actualPath.empty()) mFile.actualPath = info->GetActualMediaFilePath(mStreamNumber);
    if (mFile.actualPath.empty()) mFile.actualPath = mFile.path;
    if (const IMediaLoggingInfoRef logging{info}) {
        TakeLoggingInfo(*logging);
        mFile.usesAlternateStart = logging->UsesAlternateStart();
    }

    const StreamIndices indices = GetStreamIndices(info);
    if (indices.video == indices.kNone && (indices.audio == indices.kNone || mVideoStream)) {
        SetOffline(indices.audio == indices.kNone ? kMediaOffline_Unreadable : kMediaOffline_StreamMissing, false);
        return false;
    }

    const StreamIndices offered = GetOfferedStreams(info);
    if (!mVideoStream)
        mFile.isInfinite = false;
    else if (offered.video != offered.kNone)
        OpenVideoSource(offered.video, inConformedPath);
    if (mAudioStream && offered.audio != offered.kNone) {
        PrepareForNewAudioSource(offered.audio);
        OpenAudioSource(offered.audio, inConformedPath);
    }

    mFile.title = info->GetTitle(mStreamNumber);
    mFile.offlineReason = kMediaOffline_None;
    MF::BinaryData modificationState;
    info->GetModificationState(modificationState);
    Exchange(mFile.modificationState, std::move(modificationState));
    return true;
}

void Media::TakeLoggingInfo(IMediaLoggingInfo& inLogging)
{
    mFile.start = inLogging.GetStart();
    mFile.alternateStart = inLogging.GetAlternateStart();
    mFile.logComment = inLogging.GetLogComment();
    mFile.tapeName = inLogging.GetTapeName();
    mFile.alternateTapeName = inLogging.GetAlternateTapeName();
}

// A stream whose source cannot be opened stays as it is.
MF::ISourceRef Media::OpenSource(const Guid& inType, ORX::SInt32 inIndex, const UTF16String& inConformedPath) const
{
    if (inIndex == StreamIndices::kNone) return nullptr;
    MF::ISourceRef source;
    const ORX::Result result = GetMediaInfo()->CreateImporterStream(inType, inIndex, GetImporterPrefs(),
                                                                    mFile.conformedAudioRate, inConformedPath, source);
    return ORX::ResultSucceeded(result) ? source : nullptr;
}

void Media::OpenVideoSource(ORX::SInt32 inIndex, const UTF16String& inConformedPath)
{
    const MF::ISourceRef source = OpenSource(kMediaType_Video, inIndex, inConformedPath);
    if (!source) return;
    mVideoStream->SetVideoSource(IVideoSourceRef(source));
    mFile.isInfinite = source->GetKind() != 0;
    mVideoStream->DecidePulldownRemoval(VideoStream::kPulldown_OldFile);
}

void Media::PrepareForNewAudioSource(ORX::SInt32 inIndex)
{
    MF::ISourceRef unconformed;
    GetMediaInfo()->GetImporterStream(unconformed, kMediaType_Audio, inIndex);
    mFile.conformedAudioRate = ChooseNativeAudioRate(AR::IAudioSourceRef(unconformed)->GetFrameRate());
    if (const IMediaFileRef old{mAudioStream->GetSourceRef()}) old->ReleaseFile(old->GetFilePath(), GetImporterPrefs());
}

bool Media::OpenAudioSource(ORX::SInt32 inIndex, const UTF16String& inConformedPath)
{
    const MF::ISourceRef source = OpenSource(kMediaType_Audio, inIndex, inConformedPath);
    if (!source) return false;
    const AR::IAudioSourceRef audio(source);
    mAudioStream->SetAudioSource(audio, mSingleAudioChannel);
    mAudioStream->SetWaveformSource(audio->GetWaveformSource());
    return true;
}

// Another file gets its own key, by which previews tell the two apart.
void Media::SetMediaInfo(const IMediaInfoRef& inMediaInfo)
{
    Exchange(mFile.key, {});
    if (!ApplyMediaInfo(inMediaInfo)) return;
    if (const IMediaFileRef file{inMediaInfo}) RegisterWithFileCache(file->GetFilePath());
    if (PlaysAudio()) mAudioStream->StartConform();
    SendMessage(MediaChangedMessage(this));
    NotifyOnline();
}

void Media::NotifyOnline() { SendMessage(MediaOnlineMessage(this)); }

void Media::RefreshFromMediaInfo()
{
    const IMediaInfoRef info = GetMediaInfo();
    if (!info || !UpdateFromMediaInfo({}) || !mAudioStream) return;
    if (GetStreamIndices(info).audio == StreamIndices::kNone) return SetStreams(mVideoStream, nullptr);
    mAudioStream->FollowPictures();
    mAudioStream->StartConform();
}

void Media::RefreshAndBroadcast()
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    RefreshFromMediaInfo();
    ExecuteWithMessagePool(MediaChangedMessage(this));
}

// The importer's settings

void Media::PassOnImporterSettings()
{
    if (const IImporterSettingsTargetRef target{GetMediaInfo()})
        target->SetDependencies(CopyDependencies(), GetImporterPrefs());
}

void Media::NotifyDependenciesChanged()
{
    PassOnImporterSettings();
    SendMessage(MediaChangedMessage(this));
}

void Media::SetImporterPrefs(const MF::BinaryData& inPrefs, bool inNotify)
{
    Exchange(mImporterPrefs, inPrefs);
    PassOnImporterSettings();
    RefreshFromMediaInfo();
    if (inNotify) SendMessage(MediaChangedMessage(this));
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

    if (newPath.empty()) {
        RefreshAndBroadcast();
    } else if (const IMediaInfoRef newInfo = OpenOtherFile(inProvider, newPath, ioImporterPrefs)) {
        const ORX::CriticalSectionLock lock(GetBackendLock());
        Exchange(mFile.key, {});
        ApplyMediaInfo(newInfo);
        ExecuteWithMessagePool(MediaChangedMessage(this));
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
            MF::ISourceRef source;
            info->GetImporterStream(source, kMediaType_Audio, GetStreamIndices(info).audio);
            mAudioStream->SetAudioSource(AR::IAudioSourceRef(source), mSingleAudioChannel);
            mAudioStream->StoreConformedAudioPath({});
        }
        const MediaReplacement replacement{info, info->IsCacheable(), info->Flag20(), inModificationState};
        Exchange(mReplacement, std::make_shared<MediaReplacement>(replacement));
        HoldInfo(nullptr);
    }
    SetImporterPrefs(inImporterPrefs, false);
    Exchange(mFile.modificationState, inModificationState);
    ExecuteWithMessagePool(MediaChangedMessage(this));
}

// Notices

void Media::OnMessage(const ORX::Message& inMessage)
{
    using ORX::MessageAs;
    const ORX::CriticalSectionLock lock(GetBackendLock());
    if (MessageAs<MediaInfoChangedMessage>(inMessage)) {
        RefreshAndBroadcast();
    } else if (MessageAs<MediaInfoDeletedMessage>(inMessage)) {
        SetOffline(kMediaOffline_FileNotFound, false);
        SendMessage(MediaChangedMessage(this));
    } else if (MessageAs<MediaMetaDataLoggingInfoChangedMessage>(inMessage)) {
        if (const IMediaLoggingInfoRef logging{GetMediaInfo()}) {
            if (logging->GetStart() != mFile.start) mFile.startOfUser = kelmediatypes::kTime_Invalid; // the last word
            TakeLoggingInfo(*logging);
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
