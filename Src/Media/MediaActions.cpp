#include <optional>

#include "BE/Core/ICompoundAction.h"
#include "BE/Media/MediaMessages.h"
#include "Core/Steps.h"
#include "Media/Media.h"

namespace BE {

using namespace Deprecated;

// How a media stands to its file: all that going offline or taking other information changes.
struct Media::Link {
    FileFields file;
    IMediaInfoRef info, followedInfo;
    bool isPending;
    VideoStreamRef video;
    AudioStreamRef audio;
    VideoStream::State videoState;
    AudioStream::State audioState;
};

// The first Do makes the change, or throws and leaves the media as it was. From then on the link before and the link
// after it trade places, so redo brings back the very streams that later edits refer to.
struct Media::ChangeLinkAction {
    MediaRef mMedia;
    std::function<void(Media&)> mChange;
    std::optional<Link> mOtherLink = {};

    void Do()
    {
        const Link before = mMedia->GetLink();
        try {
            mOtherLink ? mMedia->SetLink(*mOtherLink) : mChange(*mMedia);
        } catch (...) {
            mMedia->SetLink(before);
            throw;
        }
        mOtherLink = before;
    }

    void Undo() { Do(); }
};

Media::Link Media::GetLink() const
{
    return {mFile,
            GetMediaInfo(),
            Locked(mFollowedInfo),
            mIsRelinkPending,
            mVideoStream,
            mAudioStream,
            mVideoStream ? mVideoStream->GetState() : VideoStream::State(),
            mAudioStream ? mAudioStream->GetState() : AudioStream::State()};
}

// The importer is called last, when the media is whole. If it throws, that costs the media its file for a while, and
// not the user his way through the history.
void Media::SetLink(const Link& inLink)
{
    if (mAudioStream) TryStep([&] { mAudioStream->ReleaseSource(); });
    SetStreams(inLink.video, inLink.audio);
    if (mVideoStream) mVideoStream->SetState(inLink.videoState);
    if (mAudioStream) mAudioStream->SetState(inLink.audioState);
    Exchange(mFile, inLink.file);
    Follow(inLink.followedInfo);
    Exchange(mInfo, inLink.info);

    EndRelink();
    if (inLink.isPending) {
        BeginRelink();
        RequestRelink(false);
    }
    ChangeOrGoOffline([&] {
        if (mAudioStream) ResumeSound(inLink.audioState);
        // What has happened to the file meanwhile was not heard.
        const bool isWhole = inLink.info && (!mAudioStream || mAudioStream->GetSourceRef());
        if (inLink.followedInfo && !(isWhole && IsSameFile(inLink.info))) RefreshFromMediaInfo();
    });

    SendMessage(MediaChangedMessage(this));
    if (IsOffline())
        SendMessage(MediaOfflineMessage(this));
    else
        NotifyOnline();
}

// The source was told to let go of its file if another one took its place.
void Media::ResumeSound(const AudioStream::State& inState) const
{
    mAudioStream->SetWaveformSource(inState.waveformSource);
    if (const IMediaFileRef file{inState.source})
        file->RefreshFile(file->GetFilePath(), GetImporterPrefs(), CopyDependencies());
    if (!inState.isConformDeferred) mAudioStream->StartConform();
}

IActionRef Media::CreateSetOfflineAction(ORX::UInt32 inReason)
{
    return CreateAction(ChangeLinkAction{this, [=](Media& media) {
                                             media.Follow(nullptr);
                                             media.SetOffline(inReason);
                                         }});
}

IActionRef Media::CreateSetMediaInfoAction(const IMediaInfoRef& inMediaInfo, const FrameRate&)
{
    return CreateAction(ChangeLinkAction{this, [=](Media& media) { media.SetMediaInfo(inMediaInfo); }});
}

using SetImporterPrefsAction = SetAction<&Media::GetImporterPrefs, &Media::ChangeImporterPrefs>;

IActionRef Media::CreateSetImporterPrefsAction(const MF::BinaryData& inPrefs)
{
    return CreateAction(SetImporterPrefsAction{this, inPrefs});
}

// The file is read again, so undo finds what it had with the old ones.
void Media::ChangeImporterPrefs(const MF::BinaryData& inPrefs)
{
    if (mAudioStream) mAudioStream->StoreConformedAudioPath({}); // it was made with the old ones
    ChangeOrGoOffline([&] { SetImporterPrefs(inPrefs); });
    SendMessage(MediaChangedMessage(this));
}

using SetMediaStartAction = SetAction<&Media::GetStartOfUser, &Media::SetStart>;

IActionRef Media::CreateSetStartAction(const TickTime& inStart)
{
    return CreateAction(SetMediaStartAction{this, inStart});
}

void Media::SetStart(const TickTime& inStart)
{
    mFile.startOfUser = inStart;
    SendMessage(MediaChangedMessage(this));
}

IActionRef Media::CreateSetDurationAction(const TickTime& inDuration)
{
    KEL_REQUIRE(inDuration > kelmediatypes::kTime_Zero);
    KEL_REQUIRE(IsOffline());
    const ICompoundActionRef action = CreateCompoundAction();
    if (mVideoStream) action->AddAction(mVideoStream->CreateSetDurationAction(inDuration));
    if (mAudioStream) action->AddAction(mAudioStream->CreateSetDurationAction(inDuration));
    return IActionRef(action);
}

} // namespace BE
