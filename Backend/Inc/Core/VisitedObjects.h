#pragma once
#include <unordered_map>

#include "ORX/Unknown.h"
#include "kelcore/Contract.h"

namespace BE {

// The objects that a pass over a graph has been to. It holds them, because the address of one that is gone may come
// back as another.
class VisitedObjects {
public:
    // Whether the object was visited before; now it is.
    bool MarkVisited(const ORX::ORXUnknownRef& inObject)
    {
        KEL_REQUIRE(inObject != NULL);
        return !mObjects.try_emplace(inObject.Get(), inObject).second;
    }
    std::size_t GetVisitedCount() const { return mObjects.size(); }

private:
    std::unordered_map<ORX::ORXUnknown*, ORX::ORXUnknownRef> mObjects;
};

} // namespace BE
