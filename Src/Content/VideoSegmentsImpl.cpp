#include "Content/VideoSegmentsImpl.h"

#include "BE/Core/BackendLock.h"

namespace BE {

void VideoSegmentsImpl::InvalidateRange(const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inEnd)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    mDirty.Widen(inStart, inEnd);
}

void VideoSegmentsImpl::Flush(bool inFlag)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    if (mDirty.IsEmpty()) return;
    RebuildSegments(mDirty.start, mDirty.end, inFlag); // when it throws, the range is still to do
    const TimeSpan changed = mDirty.Take();
    SegmentsChanged(changed.start, changed.end);
}

} // namespace BE
