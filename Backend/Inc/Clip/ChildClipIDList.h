#pragma once
#include <mutex>
#include <unordered_map>
#include <vector>

#include "ORX/Types.h"

namespace BE {

// A list of IDs in which one may stand several times, and is found without a walk: an interview has thousands of cuts.
// May be used from several threads.
class ChildClipIDList {
public:
    using Guid = kelcore::utility::Guid;

    void Append(const Guid& inID);
    void RemoveFirst(const Guid& inID);
    void ReplaceFirst(const Guid& inOldID, const Guid& inNewID);
    void Clear();

    bool Contains(const Guid& inID) const;
    std::vector<Guid> GetAll() const; // in their order

private:
    using Places = std::unordered_multimap<Guid, ORX::UInt64>;
    Places::iterator FindFirst(const Guid& inID);

    mutable std::mutex mLock;
    Places mPlaces;
    ORX::UInt64 mNextPlace = 0;
};

} // namespace BE
