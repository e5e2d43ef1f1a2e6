#include "Media/Media.h"

#include "BE/Backend.h"
#include "BE/Core/BackendLock.h"
#include "BE/Media/Relinking.h"
#include "Core/Steps.h"
#include "FileCache/FileCache.h"
#include "Media/MediaRates.h"
#include "ORX/Files.h"

namespace BE {

using namespace Deprecated;
using kelcore::UTF16String;
using kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;

Media::Media() : Node("Media") { RegenerateUniqueID(); }

Media::~Media()
{
    if (mInfo && PlaysAudio())
        TryStep([&] {
            if (const IAudioPreviewSourceRef conform = mAudioStream->GetUnfinishedConform()) conform->Stop();
        });
    RemoveChild(mVideoStream);
    RemoveChild(mAudioStream);
    RemoveChild(INodePrivateRef(GetComponentChain()));
}

// While nobody can tell, the last one known.
void Media::GetModificationState(MF::BinaryData& outState)
{
    const bool isPending = GetMediaState(true) == kMediaState_Pending;
    outState = Locked(mFile.modificationState);
    if (const IMediaInfoRef info = GetMediaInfo(); info && !isPending)
        TryStep([&] { info->GetModificationState(outState); });
}

UTF16String Media::GetTapeName() const
{
    return mFile.alternateTapeName.empty() ? mFile.tapeName : mFile.alternateTapeName;
}

PluginDependencyMap Media::CopyDependencies() const
{
    PluginDependencyMap dependencies;
    GetDependencies(dependencies);
    return dependencies;
}

TickTime Media::GetStart() const
{
    if (mFile.usesAlternateStart) return mFile.alternateStart;
    return mFile.startOfUser == kelmediatypes::kTime_Invalid ? mFile.start : mFile.startOfUser;
}

// Streams

TickTime Media::GetDuration() const
{
    TickTime duration = kTime_Zero;
    if (mVideoStream) duration = std::max(duration, mVideoStream->GetDuration());
    if (mAudioStream) duration = std::max(duration, mAudioStream->GetDuration());
    return duration;
}

TickTime Media::GetVideoSourceDuration(const FrameRate& inRate) const
{
    if (!GetMediaInfo() || mIgnoreVideo || !mVideoStream) return kTime_Zero;
    const MF::ISourceRef source = mVideoStream->GetSourceRef();
    return source ? source->GetDuration() * (mVideoStream->GetFrameRate().GetValue() / inRate.GetValue()) : kTime_Zero;
}

ORX::UInt32 Media::GetStreamCount(const Guid& inType) const
{
    if (inType == kMediaType_Any) return GetStreamCount(kMediaType_Video) + GetStreamCount(kMediaType_Audio);
    return GetStream(inType) ? 1 : 0;
}

Deprecated::IMediaStreamRef Media::GetStream(const Guid& inType) const
{
    KEL_REQUIRE(inType != kMediaType_Any);
    if (inType == kMediaType_Video) return Locked(mVideoStream);
    if (inType == kMediaType_Audio) return Locked(mAudioStream);
    return nullptr;
}

void Media::GetChildren(bool, NodeList& ioChildren) const
{
    ioChildren.insert(ioChildren.end(), {mVideoStream, mAudioStream, INodePrivateRef(GetComponentChain())});
}

template <class Stream>
void Media::Attach(ORX::InterfaceRef<Stream>& ioPlace, const ORX::InterfaceRef<Stream>& inStream)
{
    if (ioPlace.Get() == inStream.Get()) return;
    if (inStream) inStream->SetOwnerMedia(this);
    RemoveChild(Exchange(ioPlace, inStream));
    AddChild(inStream, false);
}

void Media::SetStreams(const VideoStreamRef& inVideo, const AudioStreamRef& inAudio)
{
    Attach(mVideoStream, inVideo);
    Attach(mAudioStream, inAudio);
}

void Media::SetAudioStream(const Deprecated::IMediaStreamRef& inAudioStream)
{
    KEL_REQUIRE(mAudioStream == NULL);
    KEL_REQUIRE(inAudioStream != NULL);
    KEL_REQUIRE(inAudioStream->GetMediaType() == kMediaType_Audio);
    Attach(mAudioStream, AudioStreamRef(inAudioStream));
}

void Media::SetVideoStream(const Deprecated::IMediaStreamRef& inVideoStream)
{
    KEL_REQUIRE(mVideoStream == NULL);
    KEL_REQUIRE(inVideoStream != NULL);
    KEL_REQUIRE(inVideoStream->GetMediaType() == kMediaType_Video);
    Attach(mVideoStream, VideoStreamRef(inVideoStream));
}

void Media::RemoveStreams(bool inKeepVideo, bool inKeepAudio)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    SetStreams(inKeepVideo ? mVideoStream : nullptr, inKeepAudio ? mAudioStream : nullptr);
}

void Media::SetCaptureStatus(ORX::UInt32 inStatus)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    mCaptureStatus = inStatus;
}

void Media::SendStreamSettings(ORX::UInt64 inValue)
{
    const IMediaStreamSettingsSinkRef sink(GetMediaInfo());
    if (!sink) return;

    const IMediaLoggingInfoRef logging(sink);
    const bool isDropFrame = !logging || logging->IsDropFrame();
    const bool isRatioOverridden = mVideoStream && mVideoStream->IsPixelAspectRatioOverridden();
    sink->SetStreamSettings(
        GetImporterPrefs(), mStreamNumber, GetDuration(), mFile.conformedAudioRate, inValue, isRatioOverridden,
        isRatioOverridden ? mVideoStream->GetOverriddenPixelAspectRatio() : kelmediatypes::PixelAspectRatio(),
        mVideoStream ? FrameRateCode(mVideoStream->GetFrameRate(), isDropFrame) : kelmediatypes::kTimeDisplay_None,
        mAudioStream ? FrameRateCode(mAudioStream->GetFrameRate(), false) : kelmediatypes::kTimeDisplay_None,
        mVideoStream && mVideoStream->CarriesPulldown());
}

bool Media::IsCompatibleStream(const IMediaRef& inOther, const Guid& inType) const
{
    if (inType == kMediaType_Video) {
        const IVideoStreamRef other(inOther->GetStream(inType));
        return other->GetFrameRate() == mVideoStream->GetFrameRate() &&
               other->GetDuration() == mVideoStream->GetDuration();
    }
    if (inType != kMediaType_Audio) return true;

    const Deprecated::IMediaStreamRef other = inOther->GetStream(inType);
    if (IAudioStreamRef(other)->GetFrameRate() != mAudioStream->GetOverriddenFrameRate()) return false;
    // Sound that goes with pictures is cut at a frame, which need not be at a sample.
    const TickTime tolerance = mVideoStream ? TickTime(10, mAudioStream->GetFrameRate()) : kTime_Zero;
    const TickTime missing = mAudioStream->GetDuration() - other->GetDuration();
    return missing >= kTime_Zero && missing <= tolerance;
}

// What kind of media it is

bool Media::IsOffline() const
{
    const std::lock_guard lock(mLock);
    return !mInfo && !mReplacement;
}

bool Media::HasBeenReplaced() const { return Locked(mReplacement) != nullptr; }

MediaReplacement Media::GetReplacement() const
{
    KEL_REQUIRE_AS(HasBeenReplaced(), "mHasBeenReplaced != false");
    return *Locked(mReplacement);
}

bool Media::IsFileMedia() const { return !GetMediaInfo() || GetInfoFile(); }

bool Media::HasVideoFile() const { return mVideoStream && !IsInfinite() && GetInfoFile(); }

bool Media::IsStandardRateVideoFile() const
{
    return HasVideoFile() && GetInfoFile()->Flag10() && IsStandardVideoRate(mVideoStream->GetOriginalFrameRate()) &&
           !mVideoStream->CarriesPulldown();
}

bool Media::IsFileOnDisk() const
{
    const IMediaFileRef file = GetInfoFile();
    return file && ORX::PathUtils::ExistsOnDisk(file->GetFilePath());
}

bool Media::IsFilePathOnDisk() const
{
    return (mIsRelinkPending || GetMediaInfo()) && ORX::PathUtils::ExistsOnDisk(GetFilePath());
}

bool Media::GetLoggingFlag() const
{
    const IMediaLoggingInfoRef logging(GetMediaInfo());
    return logging && !mIsLoadedAsPreview && logging->GetLoggingFlag();
}

bool Media::GetInfoFlag15() const
{
    const IMediaInfoRef info = GetMediaInfo();
    return info && info->Flag15();
}

bool Media::GetInfoFlag16() const
{
    const IMediaInfoRef info = GetMediaInfo();
    return info && !mIsLoadedAsPreview && info->Flag16();
}

bool Media::GetInfoFlag17() const
{
    const IMediaInfoRef info = GetMediaInfo();
    return info && info->Flag17();
}

// Conforming the sound

void Media::StartAudioConform()
{
    if (!GetMediaInfo() || !PlaysAudio() || GetRootString().empty()) return;
    const IAudioPreviewSourceRef conform = mAudioStream->GetUnfinishedConform();
    if (!conform) return;
    mAudioStream->SetConformDeferred(false);
    conform->Start(false);
}

void Media::RestartAudioConform()
{
    const IMediaInfoRef info = GetMediaInfo();
    if (!info || !PlaysAudio() || !GetRootString().empty()) return;
    const IAudioPreviewSourceRef conform = mAudioStream->GetUnfinishedConform();
    if (!conform) return;
    conform->Stop();
    if (conform->GetConformedTime() == kTime_Zero) return;
    const AR::IAudioSourceRef sound = OpenSound(info, {});
    if (!sound) return;
    SetSound(sound);
    mAudioStream->SetConformDeferred(true);
}

void Media::CompleteAudioConform()
{
    if (!PlaysAudio()) return;
    const IAudioPreviewSourceRef conform(mAudioStream->GetSourceRef());
    if (conform && conform->IsComplete(false)) conform->CompleteConform();
}

// As the owner of a file

// The cache may know the file by the key of another project. A media that has one keeps it, as its previews do.
void Media::RegisterWithFileCache(const UTF16String& inPath)
{
    const IFileCacheRef cache = GetBackend()->GetFileCache();
    UTF16String key;
    cache->RegisterFile(inPath, GetFileKey(), key);
    if (GetFileKey().empty()) Exchange(mFile.key, key);
    cache->AddFileOwner(inPath, MediaRef(this));
}

void Media::ReleaseFile(const UTF16String& inPath)
{
    const MF::BinaryData prefs = GetImporterPrefs();
    if (const IMediaFileRef file{Locked(mFollowedInfo)}) file->ReleaseFile(inPath, prefs);
    if (const AudioStreamRef audio = Locked(mAudioStream)) audio->ReleaseFile(audio->GetFilePath(), prefs);
}

ORX::Result Media::RefreshFromFile(const UTF16String& inPath)
{
    const MF::BinaryData prefs = GetImporterPrefs();
    const PluginDependencyMap dependencies = CopyDependencies();
    ORX::Result result = 0;
    const IMediaInfoRef info = Locked(mFollowedInfo);
    const AudioStreamRef audio = Locked(mAudioStream);
    if (const IMediaFileRef file{info}) {
        result = file->RefreshFile(inPath, prefs, dependencies);
        const bool isUnreadable = result == kResult_MediaUnreadable;
        const ORX::UInt32 reason = isUnreadable ? kMediaOffline_Unreadable : LookForStreams(info);
        if (reason != kMediaOffline_None) {
            SetOffline(reason);
            return result;
        }
        const bool hasSound = GetOfferedStreams(info).HasAudio(); // it may have come or gone
        const bool hasChanged = IsOffline() || (audio && bool(audio->GetSourceRef()) != hasSound);
        if (hasChanged && ORX::ResultSucceeded(result)) RefreshAndBroadcast();
    }
    if (audio && result != kResult_MediaFileNotFound) audio->RefreshFile(inPath, prefs, dependencies);
    return result;
}

// Without a file to ask it has not been deleted, and the cache has to do that itself. The file may be one that the
// media was linked to before; the conformed sound is that of the one it has now.
ORX::Result Media::DeleteFile(const UTF16String& inPath)
{
    const MF::BinaryData prefs = GetImporterPrefs();
    const IMediaFileRef file = GetInfoFile();
    const ORX::Result result = file ? file->DeleteFile(inPath, prefs) : ORX::kResult_Failure;
    const AudioStreamRef audio = Locked(mAudioStream);
    if (audio && FileCache::Get()->IsSameFile(inPath, GetFilePath())) audio->DeleteFile(inPath, prefs);
    return result;
}

} // namespace BE
