#pragma once
#include <mutex>
#include <unordered_map>
#include <vector>

#include "ORX/Unknown.h"

namespace BE {

// A list of IDs in which one may stand several times, and is found without a walk: an interview has thousands of cuts.
// May be used from several threads.
class ChildClipIDList {
public:
    using Guid = kelcore::utility::Guid;

    // An ID from a file has no clip at first.
    void Append(const Guid& inID, const ORX::WeakReference& inClip = {});
    void RemoveFirst(const Guid& inID);
    void ReplaceFirst(const Guid& inOldID, const Guid& inNewID, const ORX::WeakReference& inClip = {});
    void Clear();

    bool Contains(const Guid& inID) const;
    std::vector<Guid> GetAll() const; // in their order
    ORX::WeakReference GetClip(const Guid& inID) const;

private:
    struct Place {
        ORX::UInt64 number;
        ORX::WeakReference clip;
    };
    using Places = std::unordered_multimap<Guid, Place>;
    Places::iterator FindFirst(const Guid& inID);

    mutable std::mutex mLock;
    Places mPlaces;
    ORX::UInt64 mNextPlace = 0;
};

} // namespace BE
