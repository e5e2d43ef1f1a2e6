#pragma once
#include <functional>
#include <map>
#include <set>

#include "Core/PreProcessContext.h"
#include "FileCache/AudioSourceItem.h"

namespace BE {

// The rendered sounds of an owner that its file has named. They go by other names while a part of the owner is missing,
// and are not found while their disk is away, so a save names them as the last one did.
class StoredPreviews {
public:
    using Items = std::vector<AudioSourceItemRef>;
    using Names = std::set<kelcore::UTF16String>;

    void AddNamed(const AudioSourceItemRef& inItem, const ORX::ConstString& inContextKey); // by the file that is read

    // Before a save. The names are those that the sounds have now.
    void PrepareForSave(PreProcessContext& ioContext, const INodeRef& inOwner,
                        const std::function<Names()>& inFindNames);
    void AppendMissing(Items& ioItems); // in that save, those that it has not found

private:
    void Add(const AudioSourceItemRef& inItem);
    void ForgetDeleted();

    std::map<kelcore::UTF16String, AudioSourceItemRef> mItems; // by the names that they had
    Items mNeeded;                                             // by the save that has begun
    std::pair<ORX::ConstString, ORX::UInt32> mSave;            // its name and tag
    ORX::UInt64 mDeletionCount = 0;
};

} // namespace BE
