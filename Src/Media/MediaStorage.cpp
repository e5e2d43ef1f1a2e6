#include "Core/PostProcessContext.h"
#include "Core/PreProcessContext.h"
#include "Media/Media.h"
#include "Utils/StoredDependencies.h"
#include "kelcore/Text.h"

namespace BE {

namespace {

// The importers of media from files that did not name one yet.
constexpr kelcore::utility::Guid kSyntheticImplementationID{"42008e7a-de6f-4270-96de-7e287abb9b4b"};
constexpr kelcore::utility::Guid kFileImplementationID{"1fa18bfa-255c-44b1-ad73-56bcd99fceaf"};

} // namespace

struct Media::StoredForm : StoredDependencies {};

void Media::Serialize(Archive& ar)
{
    if (ar.Version() == 2) mFile.conformedAudioRate = kelmediatypes::kFrameRate_Audio48000;

    Node::SerializePart(ar);
    ar.Value("FilePath", mFile.path);
    ar.ValueOr("RelativePath", mRelativePath, {});
    if (ar.IsWriting()) mRelativePath.clear(); // it holds for this file alone
    SerializeImporter(ar);
    ar.Value("Title", mFile.title);
    ar.Value("FileKey", mFile.key);
    SerializeOverridden(ar, "Start", "OriginalStart", "OverriddenStart", mFile.start, mFile.startOfUser,
                        kelmediatypes::kTime_Invalid);
    ar.Value("AlternateStart", mFile.alternateStart);
    ar.ValueOr("UsesAlternateStart", mFile.usesAlternateStart, false);
    ar.Value("TapeName", mFile.tapeName);
    ar.Value("AlternateTapeName", mFile.alternateTapeName);
    ar.Value("LogComment", mFile.logComment);
    ar.Value("Infinite", mFile.isInfinite);
    ar.Value("OfflineReason", mFile.offlineReason);
    ar.Value("CaptureStatus", mCaptureStatus);
    SerializeStreams(ar);
    ar.Value("ConformedAudioRate", mFile.conformedAudioRate);
    if (ar.Version() >= 4) {
        ar.Value("IgnoreVideo", mIgnoreVideo);
        ar.Value("IgnoreAudio", mIgnoreAudio);
        ar.Value("SingleAudioChannel", mSingleAudioChannel);
    }
    ar.Value("StreamNumber", mStreamNumber);
    ar.Value("ImporterPrefs", mImporterPrefs);
    if (ar.Version() >= 17) {
        ar.Value("IsProxy", mIsProxy);
        ar.Value("ModificationState", mFile.modificationState);
        ar.ValueOr("ConformedModificationState", mFile.conformedState, mFile.modificationState);
    }
    if (ar.Version() >= 19) ar.Value("ActualMediaFilePath", mFile.actualPath);

    if (ar.IsWriting()) {
        StoredDependencies dependencies;
        GetDependencies(dependencies.map);
        return dependencies.Serialize(ar);
    }
    mStoredForm = std::make_shared<StoredForm>();
    if (ar.Version() >= 11) mStoredForm->Serialize(ar);
    ar.AfterRead([this] { TakeStoredForm(); });
}

// Generated media used to have a number in place of a path.
void Media::SerializeImporter(Archive& ar)
{
    bool isSynthetic = mFile.path.empty();
    if (ar.Version() >= 7 && ar.Version() <= 13) ar.ValueOr("Synthetic", isSynthetic, false);

    if (ar.Version() >= 12)
        ar.Value("ImplementationID", mFile.implementationID);
    else
        mFile.implementationID = isSynthetic ? kSyntheticImplementationID : kFileImplementationID;

    if (ar.Version() <= 12 && isSynthetic) {
        ORX::UInt32 streamType = 0;
        ar.Value("StreamType", streamType);
        mFile.path = kelcore::utility::NumberToString(streamType);
    }
}

void Media::SerializeStreams(Archive& ar)
{
    if (ar.Version() > 14) {
        ar.Ref("AudioStream", mAudioStream);
        ar.Ref("VideoStream", mVideoStream);
        return;
    }
    std::vector<Deprecated::IMediaStreamRef> streams;
    ar.Items("Streams", "Stream", streams);
    for (const Deprecated::IMediaStreamRef& stream : streams) {
        if (const VideoStreamRef video{stream}) mVideoStream = video;
        if (const AudioStreamRef audio{stream}) mAudioStream = audio;
    }
}

void Media::TakeStoredForm()
{
    SetDependencies(std::exchange(mStoredForm, nullptr)->map, false);
    for (const MediaStreamOldRef& stream : {MediaStreamOldRef(mVideoStream), MediaStreamOldRef(mAudioStream)}) {
        if (!stream) continue;
        stream->SetOwnerMedia(this);
        AddChild(stream, false);
    }
    // Its file may never be found. A damaged rate shows when it is.
    if (mAudioStream && mVideoStream && mVideoStream->GetFrameRate() != kelmediatypes::kFrameRate_Zero)
        mAudioStream->FollowPictures();
}

void Media::PreSave(PreProcessContext& ioContext)
{
    using namespace ORX::PathUtils;
    if (ioContext.MarkVisited(MediaRef(this))) return;
    if (mVideoStream) mVideoStream->PreSave(ioContext);
    if (mAudioStream) mAudioStream->PreSave(ioContext);

    UTF16String folder;
    const UTF16String path = ToNormalizedPath(mFile.path);
    const bool isRelative = !path.empty() && ArePathsRelative(ToNormalizedPath(ioContext.GetFolder()), path, folder);
    mRelativePath = isRelative ? AddTrailingSlash(folder) + GetFullFilePart(path) : UTF16String();
}

void Media::PostProcess(PostProcessContext& ioContext)
{
    if (!ioContext.MarkVisited(MediaRef(this)) && mVideoStream) mVideoStream->PostProcess(ioContext);
}

void Media::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext, bool inLoadedAsPreview)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    if (ioContext.MarkVisitedAndStep(MediaRef(this))) return;

    mIsLoadedAsPreview = inLoadedAsPreview;
    if (inLoadSupport->GetLoadMode() != kLoadMode_KeepIDs) RegenerateUniqueID();
    if (mFile.offlineReason != kMediaOffline_UserRequest && mFile.offlineReason != kMediaOffline_HostRequest)
        RelinkAfterLoad(inLoadSupport);
    else
        KeepKeyWhileAway();
    mRelativePath.clear();
    if (mVideoStream) mVideoStream->PostLoad(inLoadSupport, ioContext);
}

} // namespace BE
