#pragma once
#include "FileCache/AudioSourceItem.h"

namespace BE {

class PreProcessContext;

// The previews that a project file has named. Sound goes by another name while its media are missing, so a save does
// not find them then, and names them as the last one did, beside those of the silence that was rendered meanwhile.
class StoredPreviews {
public:
    void Add(const AudioSourceItemRef& inItem) { mItems.push_back(inItem); }
    void PrepareForSave(const PreProcessContext& inContext);
    void AppendMissing(std::vector<AudioSourceItemRef>& ioItems); // in that save, those that it has not found

private:
    std::vector<AudioSourceItemRef> mItems;
    bool mIsPrepared = false;
};

} // namespace BE
