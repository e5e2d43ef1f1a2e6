#include "BE/Core/BackendLock.h"
#include "BE/Core/MediaTypes.h"
#include "Core/ScratchDisks.h"
#include "FileCache/FileCache.h"
#include "FileCache/PreviewCache.h"
#include "Project/Project.h"
#include "Sequence/VideoTrackGroup.h"
#include "Video/VideoPreviewCache.h"

using kelcore::UTF16String;
using kelmediatypes::TickTime;
using ORX::Result;

namespace BE {

namespace {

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

// Files cannot be brought back, so this is an edit without undo. A file that stays does not keep the others.
template <class Delete>
Result RunDeletion(Project& ioProject, Result inSuccess, Delete inDelete)
{
    Result result = inSuccess;
    const auto run = [&] {
        if (const Result failure = inDelete(); failure < 0) result = failure;
    };
    const Result executed = ioProject.ExecuteActionWithoutUndo(CreateAction(FunctionStep{run, [] {}}), true, false);
    ioProject.SetDirty();
    return ORX::ResultSucceeded(executed) ? result : executed;
}

} // namespace

Result Project::DeletePreviewFiles(const kelcore::utility::Guid& inMediaType)
{
    return RunDeletion(*this, ORX::kResult_Success, [&] {
        Result result = ORX::kResult_Success;
        const auto note = [&](Result inResult) {
            if (inResult < 0) result = inResult;
        };
        const bool isForAll = inMediaType == kMediaType_Any;
        if (isForAll || inMediaType == kMediaType_Audio) note(PreviewCacheRef(mAudioPreviews)->DeleteFiles());
        if (isForAll || inMediaType == kMediaType_Video) note(mVideoPreviews->DeleteAllPreviewFiles());
        if (isForAll) // those that nobody plays any more, and that no save names
            for (const UTF16String& path : FindPreviewsBeside(mPath))
                note(FileCacheRef(mFileCache)->DeleteOwnFile(path, nullptr));

        std::vector<ISequenceRef> sequences;
        GetSequences(sequences);
        for (const ISequenceRef& sequence : sequences)
            if (const auto tracks = GetVideoTracks(sequence)) RefreshPreviews(*tracks);
        return result;
    });
}

// A preview that only touches the work area stays.
Result Project::DeleteWorkAreaPreviews(const TickTime& inStart, const TickTime& inEnd, const ISequenceRef& inSequence)
{
    return RunDeletion(*this, 0, [&] {
        Result lastFailure = 0;
        const auto tracks = GetVideoTracks(inSequence);
        if (!tracks) return lastFailure;
        const TickTime frame(1, inSequence->GetVideoFrameRate());
        VideoTrackGroup::MediaList previews;
        tracks->GetPreviewMediaInRange(inStart + frame, inEnd - frame, previews);
        for (const auto& media : previews)
            if (const Result result = mVideoPreviews->RemovePreviewMedia(media); result < 0) lastFailure = result;
        RefreshPreviews(*tracks);
        return lastFailure;
    });
}

void Project::ReleasePreviewCacheEntries()
{
    const std::vector<ORX::ConstString> keys = GetContextKeys();
    PreviewCacheRef(mAudioPreviews)->CloseContexts(keys);
    VideoPreviewCacheRef(mVideoPreviews)->CloseProject(keys);
}

// Nobody looks a preview up before all is done.
void Project::ReleaseFiles()
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    for (const ORX::ConstString& key : GetContextKeys()) mFileCache->PurgeContext(key);
    ReleasePreviewCacheEntries();
    VideoPreviewCacheRef(mVideoPreviews)->ForgetFieldType(mContextKey);
}

// A host knows the project by its path alone, and files under that what it adds by itself.
std::vector<ORX::ConstString> Project::GetContextKeys() const
{
    if (mPath.empty() || FileCacheRef(mFileCache)->CountProjects(mPath) > 1) return {mContextKey};
    return {mContextKey, mPath};
}

} // namespace BE
