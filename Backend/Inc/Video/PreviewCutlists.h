#pragma once
#include "Video/KnownPreviews.h"
#include "Video/VideoPreviewCache.h"

namespace BE {

// The two cut lists of a sequence in which rendered previews play: one with all of them, one with those that match.
// Each is built when it is asked for, and again when the cache has lost a preview. The backend lock guards them.
class PreviewCutlists {
public:
    using Guid = kelcore::utility::Guid;

    // The base list itself when the factory fails. The name is that of the project. What plays comes to be known.
    MF::IRenderableCutlistRef Get(const MF::IRenderableCutlistRef& inBase, bool inIncludeAll, const Guid& inSequenceID,
                                  const Guid& inPreviewFormat, const ORX::ConstString& inName, KnownPreviews& ioKnown);
    void Drop() { mAll = mMatching = nullptr; } // for a new base list, a new preview or another format

    // Held from the first use on, since it forgets everything when nobody holds it.
    VideoPreviewCache& GetCache();

private:
    MF::IRenderableCutlistRef mAll, mMatching;
    VideoPreviewCacheRef mCache;
    ORX::UInt64 mRemovalCount = 0;
};

} // namespace BE
