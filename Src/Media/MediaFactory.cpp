#include "BE/Media/MediaFactory.h"

#include "BE/Backend.h"
#include "Core/StorageResults.h"
#include "Media/Media.h"
#include "Media/RelinkQueue.h"

namespace BE {

using namespace Deprecated;

MediaRef Media::CreateInstance() { return ORX::NewInstance<Media>(); }

ORX::Result MediaFactory::CreateFileMedia(const IMediaInfoRef& inMediaInfo, const MF::BinaryData& inImporterPrefs,
                                          const PluginDependencyMap& inPluginDependencies,
                                          const kelmediatypes::FrameRate&, bool inIgnoreVideo, bool inIgnoreAudio,
                                          ORX::SInt32 inSingleAudioChannel, ORX::UInt64 inStreamNumber,
                                          IMediaRef& outMedia)
{
    KEL_REQUIRE(inMediaInfo != NULL);
    if (inIgnoreAudio && !inMediaInfo->HasStream(kMediaType_Video)) return kResult_NoUsableStreams;
    if (inIgnoreVideo && !inMediaInfo->HasStream(kMediaType_Audio)) return kResult_NoUsableStreams;

    const MediaRef media = Media::CreateInstance();
    media->mIgnoreVideo = inIgnoreVideo;
    media->mIgnoreAudio = inIgnoreAudio;
    media->mSingleAudioChannel = inSingleAudioChannel;
    media->mStreamNumber = inStreamNumber;
    media->mImporterPrefs = inImporterPrefs;
    media->SetDependencies(inPluginDependencies, false);
    media->TakeInfo(inMediaInfo);
    outMedia = media;
    return 0;
}

ORX::Result MediaFactory::CreateOfflineMedia(const OfflineMediaInfo& inOfflineMediaInfo,
                                             ORX::UInt32 inMediaOfflineReason, IMediaRef& outMedia)
{
    KEL_REQUIRE((inOfflineMediaInfo.mVideoStreams.size() + inOfflineMediaInfo.mAudioStreams.size()) > 0);
    KEL_REQUIRE(inOfflineMediaInfo.mVideoStreams.size() <= 1);
    KEL_REQUIRE(inOfflineMediaInfo.mAudioStreams.size() <= 1);
    KEL_REQUIRE(inMediaOfflineReason == kMediaOffline_FileNotFound ||
                inMediaOfflineReason == kMediaOffline_UserRequest);

    const MediaRef media = Media::CreateInstance();
    media->mImporterPrefs = inOfflineMediaInfo.mImporterPrefs;
    Media::FileFields& file = media->mFile;
    file.offlineReason = inMediaOfflineReason;
    file.path = inOfflineMediaInfo.mFilePath;
    file.implementationID = inOfflineMediaInfo.mImplementationID;
    file.title = inOfflineMediaInfo.mTitle;
    file.start = inOfflineMediaInfo.mStart;
    file.isInfinite = inOfflineMediaInfo.mInfinite;
    file.tapeName = inOfflineMediaInfo.mTapeName;
    file.logComment = inOfflineMediaInfo.mLogComment;

    for (const VideoStreamDescription& description : inOfflineMediaInfo.mVideoStreams) {
        const VideoStreamRef video = VideoStream::CreateInstance();
        video->Initialize(description);
        if (description.mIsFrameRateOverridden) video->SetFrameRateOverride(description.mOverriddenFrameRate);
        if (description.mIsNumberedStills) file.isInfinite = false;
        media->SetVideoStream(video);
    }
    for (const AudioStreamDescription& description : inOfflineMediaInfo.mAudioStreams) {
        const AudioStreamRef audio = AudioStream::CreateInstance();
        audio->Initialize(description, kAllAudioChannels);
        media->SetAudioStream(audio);
    }
    outMedia = media;
    return 0;
}

ORX::Result MediaFactory::CreateGeneratedMedia(const kelcore::UTF16String&, const IVideoSourceRef& inSource,
                                               IMediaRef& outMedia)
{
    const IMediaInfoRef info(inSource);
    const MediaRef media = Media::CreateInstance();
    media->SetVideoStream(VideoStream::CreateInstance());
    media->Follow(info);
    media->Play(info, {inSource, nullptr});
    outMedia = media;
    return 0;
}

// Copies

IMediaRef Media::Clone() const
{
    IMediaRef copy;
    CreateCopy(*this, copy, mStreamNumber);
    return copy;
}

void Media::CreateCopy(const Media& inSource, IMediaRef& outMedia, ORX::UInt64 inStreamNumber)
{
    const MediaRef copy = CreateInstance();
    copy->CopyFrom(inSource, inStreamNumber);
    outMedia = copy;
}

// The modification state goes along: without it an offline copy would look changed, and cost the original its proxy.
void Media::CopyFrom(const Media& inSource, ORX::UInt64 inStreamNumber)
{
    CopyPersistentProperties(inSource);
    SetDependencies(inSource.CopyDependencies(), false);
    mFile = inSource.Locked(inSource.mFile);
    mFile.tapeName = mFile.alternateTapeName = mFile.logComment = {};
    mImporterPrefs = inSource.GetImporterPrefs();
    mStreamNumber = inStreamNumber;
    mCaptureStatus = inSource.mCaptureStatus;
    mIgnoreVideo = inSource.mIgnoreVideo;
    mIgnoreAudio = inSource.mIgnoreAudio;
    mSingleAudioChannel = inSource.mSingleAudioChannel;
    mIsLoadedAsPreview = inSource.mIsLoadedAsPreview;
    mConformsAfterRelink = inSource.mConformsAfterRelink;

    // Another number stands for further sound of the same file.
    const bool hasSameStreams = inStreamNumber == inSource.mStreamNumber;
    if (inSource.mVideoStream && hasSameStreams) SetVideoStream(inSource.mVideoStream->Clone());
    if (inSource.mAudioStream)
        SetAudioStream(hasSameStreams ? inSource.mAudioStream->Clone() : AudioStream::CreateInstance());

    if (inSource.mIsRelinkPending) {
        BeginRelink();
        QueueMediaInfoRelink(GetWeakReference(), RelinkLevel::kNormal); // nobody may ever draw it or listen to it
    }
    FollowCopyOfInfo(inSource);
}

void Media::CopyLogFrom(const Media& inSource)
{
    mFile.tapeName = inSource.mFile.tapeName;
    mFile.alternateTapeName = inSource.mFile.alternateTapeName;
    mFile.logComment = inSource.mFile.logComment;
}

// Information that cannot be copied is shared, but no source is: each of the two conforms its own.
void Media::FollowCopyOfInfo(const Media& inSource)
{
    const IMediaInfoRef info = inSource.Locked(inSource.mFollowedInfo);
    if (!info) return;
    IMediaInfoRef copy;
    bool isCopied = false;
    TryToAsk([&] { isCopied = info->CloneWithImporterPrefs(copy, GetImporterPrefs()) >= 0; });
    if (!isCopied || !copy) copy = info;
    Follow(copy);
    if (!inSource.IsOffline()) ChangeOrGoOffline([&] { PlayAsCopy(copy); });
}

void Media::PlayAsCopy(const IMediaInfoRef& inInfo)
{
    Exchange(mInfo, inInfo);
    if (mAudioStream) {
        const AR::IAudioSourceRef sound = OpenSources(inInfo, {.audio = GetOfferedStreams(inInfo).audio}).audio;
        if (!CanPlayWith(bool(mVideoStream), bool(sound))) return SetOffline(kMediaOffline_Unreadable);
        if (sound) SetSound(sound);
        mAudioStream->StartConform();
    }
    if (const IMediaFileRef file{inInfo})
        GetBackend()->GetFileCache()->AddFileOwner(file->GetFilePath(), MediaRef(this));
}

} // namespace BE
