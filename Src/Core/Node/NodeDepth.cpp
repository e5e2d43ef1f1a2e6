#include "Core/NodeDepth.h"

#include <unordered_map>

#include "Core/ReferenceDepth.h"

namespace BE {

namespace {

class DepthWalk {
public:
    explicit DepthWalk(AppendBelow inAppendBelow) : mAppendBelow(inAppendBelow) {}

    void Visit(const Node& inNode)
    {
        if (const auto known = mKnown.find(&inNode); known != mKnown.end()) return mDepth.Reach(known->second);
        const ReferenceDepth::Number number = mDepth.GetNextNumber();
        mDepth.Descend([&] { VisitChildren(inNode); });
        if (mDepth.GetNextNumber() - number > kWorthRemembering) mKnown.emplace(&inNode, number);
    }

private:
    // Nearly all subtrees are small and met once. To walk one again is cheaper than to remember them all.
    static constexpr std::size_t kWorthRemembering = 64;

    void VisitChildren(const Node& inNode)
    {
        const std::size_t first = mOpenChildren.size();
        mAppendBelow(inNode, mOpenChildren);
        while (mOpenChildren.size() > first) {
            const INodePrivateRef child = std::move(mOpenChildren.back());
            mOpenChildren.pop_back();
            if (child) Visit(static_cast<const Node&>(*child));
        }
    }

    const AppendBelow mAppendBelow;
    ReferenceDepth mDepth;
    NodeList mOpenChildren;
    std::unordered_map<const Node*, ReferenceDepth::Number> mKnown; // only once they are left, so a ring has no end
};

} // namespace

void RequireBoundedDepth(const Node& inTop, AppendBelow inAppendBelow) { DepthWalk(inAppendBelow).Visit(inTop); }

} // namespace BE
