#pragma once
#include "BE/Video/VideoSegmentNode.h"

namespace BE {

// A span of a time line in which the same tree of nodes draws every frame.
class BE_EXPORT VideoSegment {
public:
    VideoSegment();
    explicit VideoSegment(const kelmediatypes::TickTime& inStart); // to search with: no end and no tree
    VideoSegment(const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inEnd,
                 const VideoSegmentNodePtr& inTree);

    const kelmediatypes::TickTime& GetStart() const { return mStart; }
    const kelmediatypes::TickTime& GetEnd() const { return mEnd; } // the first time after it
    VideoSegmentNodePtr GetTree() const { return mTree; }

private:
    kelmediatypes::TickTime mStart, mEnd;
    VideoSegmentNodePtr mTree;
};

} // namespace BE
