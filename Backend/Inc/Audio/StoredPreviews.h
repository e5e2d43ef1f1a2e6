#pragma once
#include <functional>
#include <set>

#include "Core/PreProcessContext.h"
#include "FileCache/AudioSourceItem.h"

namespace BE {

// The rendered sounds of an owner: those that its file has named, and those that were rendered since. They go by other
// names while a part of the owner is missing, and are not found while their disk is away, so a save names them as they
// were called before.
class StoredPreviews {
public:
    using Items = std::vector<AudioSourceItemRef>;
    using Names = std::set<kelcore::UTF16String>;

    void AddNamed(const AudioSourceItemRef& inItem, const ORX::ConstString& inContextKey); // by the file that is read
    void AddRendered(const AudioSourceItemRef& inItem, const INodeRef& inOwner); // empty when it was cancelled

    // Before a save. The names are those that the sounds have now.
    void PrepareForSave(PreProcessContext& ioContext, const INodeRef& inOwner,
                        const std::function<Names()>& inFindNames);
    void AppendMissing(Items& ioItems); // in that save, those that it has not found

private:
    void Add(const AudioSourceItemRef& inItem);
    void ForgetDeleted();

    Items mItems;                                   // each name once, the latest last
    Items mNeeded;                                  // by the save that has begun
    std::pair<ORX::ConstString, ORX::UInt32> mSave; // its name and tag
    ORX::UInt64 mDeletionCount = 0;
};

} // namespace BE
