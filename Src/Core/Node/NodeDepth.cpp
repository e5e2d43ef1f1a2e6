#include "Core/NodeDepth.h"

#include <unordered_map>

#include "Core/Node.h"
#include "Core/ReferenceDepth.h"

namespace BE {

namespace {

class DepthWalk {
public:
    void Visit(const Node& inNode)
    {
        if (const auto known = mHeights.find(&inNode); known != mHeights.end()) return mDepth.Reach(known->second);
        const std::size_t visitsBefore = mVisits++;
        const ORX::UInt32 height = mDepth.Descend([&] { VisitChildren(inNode); });
        if (mVisits - visitsBefore > kWorthRemembering) mHeights.emplace(&inNode, height);
    }

private:
    // Nearly all subtrees are small and met once. To walk one again is cheaper than to remember them all.
    static constexpr std::size_t kWorthRemembering = 64;

    void VisitChildren(const Node& inNode)
    {
        const std::size_t first = mOpenChildren.size();
        inNode.GetChildren(false, mOpenChildren);
        while (mOpenChildren.size() > first) {
            const INodePrivateRef child = std::move(mOpenChildren.back());
            mOpenChildren.pop_back();
            if (child) Visit(static_cast<const Node&>(*child));
        }
    }

    ReferenceDepth mDepth;
    NodeList mOpenChildren;
    std::size_t mVisits = 0;
    std::unordered_map<const Node*, ORX::UInt32> mHeights;
};

} // namespace

void RequireBoundedDepth(const Node& inTop) { DepthWalk().Visit(inTop); }

} // namespace BE
