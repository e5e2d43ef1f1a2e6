#include "Project/Loader/ReferenceGraph.h"

#include "Core/ReferenceDepth.h"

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

bool ReferenceGraph::HasOverlongChain(const ObjectTable& inTable) const
try {
    ReferenceDepth depth;
    std::vector<std::optional<ReferenceDepth::Number>> numbers(mObjects.size());
    std::vector<References> path; // those that each object has left to follow
    const auto reach = [&](std::size_t object) {
        if (numbers[object]) return depth.Reach(*numbers[object]);
        numbers[object] = depth.GetNextNumber();
        depth.Enter();
        path.push_back(mObjects[object]);
    };

    for (std::size_t start = 0; start < mObjects.size(); ++start) {
        reach(start);
        while (!path.empty()) {
            if (path.back().first == path.back().end) {
                path.pop_back();
                depth.Leave();
            } else if (const auto next = inTable.FindPosition(GetID(path.back().first++))) {
                reach(*next);
            }
        }
    }
    return false;
} catch (const exChainTooLong&) {
    return true;
}

} // namespace BE::ProjectLoader
