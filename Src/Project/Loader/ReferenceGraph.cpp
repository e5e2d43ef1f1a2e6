#include "Project/Loader/ReferenceGraph.h"

#include <algorithm>

namespace BE::ProjectLoader {

void ReferenceGraph::AddReference(std::string_view inID)
{
    mIDs += inID;
    mIDEnds.push_back(mIDs.size());
}

std::string_view ReferenceGraph::GetID(std::size_t inReference) const
{
    const std::size_t start = inReference == 0 ? 0 : mIDEnds[inReference - 1];
    return std::string_view(mIDs).substr(start, mIDEnds[inReference] - start);
}

std::size_t ReferenceGraph::MeasureLongestChain(const ObjectTable& inTable) const
{
    struct Visit {
        std::size_t object, nextReference;
        std::size_t longestBelow = 0;
    };
    std::vector<Visit> path;
    std::vector<bool> isMet(mObjects.size());
    std::vector<std::size_t> lengths(mObjects.size()); // 0 while an object is on the path
    const auto enter = [&](std::size_t object) {
        isMet[object] = true;
        path.push_back({object, mObjects[object].first});
    };

    for (std::size_t start = 0; start < mObjects.size(); ++start) {
        if (!isMet[start]) enter(start);
        while (!path.empty()) {
            Visit& visit = path.back();
            if (visit.nextReference == mObjects[visit.object].end) {
                const std::size_t length = lengths[visit.object] = visit.longestBelow + 1;
                path.pop_back();
                if (!path.empty()) path.back().longestBelow = std::max(path.back().longestBelow, length);
            } else if (const auto next = inTable.FindPosition(GetID(visit.nextReference++))) {
                visit.longestBelow = std::max(visit.longestBelow, lengths[*next]);
                if (!isMet[*next]) enter(*next);
            }
        }
    }
    return lengths.empty() ? 0 : std::ranges::max(lengths);
}

} // namespace BE::ProjectLoader
