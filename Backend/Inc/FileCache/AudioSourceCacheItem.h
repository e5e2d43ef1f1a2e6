#pragma once
#include "BE/Host/AudioPreview.h"
#include "FileCache/PreviewCache.h"

namespace BE {

// The place of one preview in the preview cache.
class AudioSourceCacheItem {
public:
    // The descriptor is the name of a renderable, "identity+hash"; the key is the root string of its tree, if any.
    AudioSourceCacheItem(const kelcore::UTF16String& inDescriptor, const ORX::ConstString& inKey);

    // Answers the source that has the place now: another thread may have been faster. One that is not new comes from a
    // project file. Either is kept on the disk while the project is open.
    IAudioPreviewSourceRef StoreOn(const IAudioPreviewSourceRef& inSource, bool inIsNew) const;
    IAudioPreviewSourceRef GetCachedSource() const;

private:
    PreviewCacheRef mPreviewCache;
    kelcore::UTF16String mFirstPart, mSecondPart;
    ORX::ConstString mKey;
};

} // namespace BE
