#include "BE/Core/BackendLock.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Sequence/ITrackGroup.h"
#include "FileCache/PreviewCache.h"
#include "Project/Project.h"
#include "Sequence/VideoTrackGroup.h"
#include "Video/VideoPreviewCache.h"

using kelmediatypes::TickTime;
using ORX::Result;

namespace BE {

namespace {

struct DeletePreviewsException : ORX::Exception {
    explicit DeletePreviewsException(Result inResult) noexcept
        : Exception("BE: Preview files could not be deleted."), result(inResult)
    {}
    Result result;
};

ORX::InterfaceRef<VideoTrackGroup> GetVideoTracks(const ISequenceRef& inSequence)
{
    return ORX::InterfaceRef<VideoTrackGroup>(inSequence->GetTrackGroup(kMediaType_Video));
}

void RefreshPreviews(VideoTrackGroup& ioTracks)
{
    ioTracks.InvalidateAll();
    ioTracks.GetRenderableCutlist(true);
    ioTracks.RefreshPreviewStatus();
}

// Files cannot be brought back, so this is an edit without undo.
template <class Delete>
Result RunDeletion(Project& ioProject, Result inSuccess, Delete inDelete)
{
    Result result = inSuccess;
    try {
        const Result executed =
            ioProject.ExecuteActionWithoutUndo(CreateAction(FunctionStep{inDelete, [] {}}), true, false);
        if (!ORX::ResultSucceeded(executed)) result = executed;
    } catch (const DeletePreviewsException& failure) {
        result = failure.result;
    }
    ioProject.SetDirty();
    return result;
}

} // namespace

Result Project::DeletePreviewFiles(const kelcore::utility::Guid& inMediaType)
{
    return RunDeletion(*this, ORX::kResult_Success, [&] {
        if (inMediaType == kMediaType_Audio || inMediaType == kMediaType_Any) mAudioPreviews->DeleteAllPreviewFiles();
        if (inMediaType == kMediaType_Video || inMediaType == kMediaType_Any)
            if (const Result result = mVideoPreviews->DeleteAllPreviewFiles(); !ORX::ResultSucceeded(result))
                throw DeletePreviewsException(result);

        std::vector<ISequenceRef> sequences;
        GetSequences(sequences);
        for (const ISequenceRef& sequence : sequences)
            if (const auto tracks = GetVideoTracks(sequence)) RefreshPreviews(*tracks);
    });
}

// A preview that only touches the work area stays.
Result Project::DeleteWorkAreaPreviews(const TickTime& inStart, const TickTime& inEnd, const ISequenceRef& inSequence)
{
    return RunDeletion(*this, 0, [&] {
        const auto tracks = GetVideoTracks(inSequence);
        if (!tracks) return;
        const TickTime frame(1, inSequence->GetVideoFrameRate());
        VideoTrackGroup::MediaList previews;
        tracks->GetPreviewMediaInRange(inStart + frame, inEnd - frame, previews);
        for (const auto& media : previews) mVideoPreviews->RemovePreviewMedia(media);
        RefreshPreviews(*tracks);
    });
}

void Project::ReleasePreviewCacheEntries()
{
    for (const ORX::ConstString& key : GetContextKeys()) {
        mAudioPreviews->RemoveContext(key);
        mVideoPreviews->RemovePreviewsNamed(key);
    }
}

// Nobody looks a preview up before all is done.
void Project::ReleaseFiles()
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    for (const ORX::ConstString& key : GetContextKeys()) {
        mFileCache->PurgeContext(key);
        PreviewCacheRef(mAudioPreviews)->CloseContext(key);
        VideoPreviewCacheRef(mVideoPreviews)->CloseProject(key);
    }
}

// A host knows the project by its path alone, and files under that what it adds by itself.
std::vector<ORX::ConstString> Project::GetContextKeys() const
{
    if (mPath.empty()) return {mContextKey};
    return {mContextKey, mPath};
}

} // namespace BE
