#pragma once
#include <vector>

#include "ORX/Unknown.h"
#include "kelcore/Contract.h"

namespace BE {

// The objects that a pass over a graph has been to. It holds them, because the address of one that is gone may come
// back as another.
class VisitedObjects {
public:
    // Whether the object was visited before; now it is.
    bool MarkVisited(const ORX::ORXUnknownRef& inObject) { return Visit(inObject).wasVisited; }

    struct Visited {
        std::size_t position; // how many objects came before its first visit
        bool wasVisited;
    };
    Visited Visit(const ORX::ORXUnknownRef& inObject);

    std::size_t GetVisitedCount() const { return mObjects.size(); }

private:
    ORX::UInt32& FindSlot(const ORX::ORXUnknown* inObject);

    // A pass meets every object of a project, so it allocates nothing for each.
    std::vector<ORX::ORXUnknownRef> mObjects;
    std::vector<ORX::UInt32> mSlots; // a hash table of positions plus one: a power of two, at least half of them free
};

} // namespace BE
