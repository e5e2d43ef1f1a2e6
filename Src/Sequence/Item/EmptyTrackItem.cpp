#include "Sequence/EmptyTrackItem.h"

#include "BE/Core/MediaTypes.h"
#include "Core/PostProcessContext.h"

namespace BE {

EmptyTrackItem::EmptyTrackItem() : TrackItem(kTrackItemType_Empty) { SetMediaType(kMediaType_Any); }

TrackItemRef EmptyTrackItem::Create() { return ORX::NewInstance<EmptyTrackItem>(); }

TrackItemRef EmptyTrackItem::Create(const Time& inStart, const Time& inEnd, const Guid& inMediaType,
                                    ORX::UInt64 inTrackIndex)
{
    const TrackItemRef gap = Create();
    gap->Initialize(inStart, inEnd, inMediaType, inTrackIndex);
    return gap;
}

TrackItemRef EmptyTrackItem::CreateCopy(const TrackItem& inSource)
{
    const TrackItemRef gap = Create();
    gap->CopyFrom(inSource);
    return gap;
}

void EmptyTrackItem::PostProcess(PostProcessContext& ioContext) { ioContext.MarkVisited(GetSelfReference()); }

void EmptyTrackItem::PostLoad(const IProjectLoadSupportRef&, PostProcessContext& ioContext)
{
    ioContext.MarkVisitedAndStep(GetSelfReference());
}

} // namespace BE
