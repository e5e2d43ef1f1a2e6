#include "Video/PreviewMediaSerializer.h"

#include "Core/INodePrivate.h"
#include "Core/PostProcessContext.h"
#include "FileCache/FileCache.h"
#include "Media/IMediaPrivate.h"
#include "Video/VideoPreviewCache.h"

namespace BE {

void PreviewMediaSerializer::Set(const Deprecated::IMediaRef& inMedia, const kelcore::utility::Guid& inID,
                                 const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inEnd)
{
    mMedia = inMedia;
    mID = inID;
    mStart = inStart;
    mEnd = inEnd;
}

void PreviewMediaSerializer::Serialize(Archive& ar)
{
    ar.Ref("Media", mMedia);
    ar.Value("Start", mStart);
    ar.Value("End", mEnd);
    ar.Value("ID", mID);
}

void PreviewMediaSerializer::PostProcess(PostProcessContext& ioContext)
{
    if (!ioContext.MarkVisited(PreviewMediaSerializerRef(this))) IMediaPrivateRef(mMedia)->PostProcess(ioContext);
}

void PreviewMediaSerializer::Load(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    if (ioContext.MarkVisitedAndStep(PreviewMediaSerializerRef(this))) return;
    IMediaPrivateRef(mMedia)->PostLoad(inLoadSupport, ioContext, true);
    const ORX::ConstString name = INodePrivateRef(ioContext.GetProject())->GetRootString();
    FileCache::Get()->ClaimFile(name, mMedia->GetFilePath(), IFileOwnerRef(mMedia));
    FileCache::Get()->NoteNamed(name, mMedia->GetFilePath());
    VideoPreviewCache::Get()->Store({mID, mStart, mEnd, mMedia, name});
}

} // namespace BE
