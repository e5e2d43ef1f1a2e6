#include "Core/ReferenceDepth.h"

#include <algorithm>

namespace BE {

namespace {

// The stack has room for four times the longest chain.
ORX::UInt32 GetLengthOfRing(std::size_t inObjectCount) { return ORX::UInt32((inObjectCount + 3) / 4); }

} // namespace

void ReferenceDepth::Enter()
{
    const Number object = GetNextNumber();
    mLengths.push_back(0);
    mUnsettled.push_back(object);
    mPath.push_back(object);
    mRings.push_back({object});
    if (mPath.size() > kLongestChain) throw exChainTooLong();
}

void ReferenceDepth::Reach(Number inObject)
{
    if (mRings.empty()) return;
    ORX::UInt32 below = mLengths[inObject];
    if (below == 0)
        for (; mRings.back().first > inObject; mRings.pop_back()) below = std::max(below, mRings.back().longestBelow);
    mRings.back().longestBelow = std::max(mRings.back().longestBelow, below);
}

// It does not wait for a ring to be whole: what has been read by then has to be released.
void ReferenceDepth::Leave()
{
    const bool isTooLong = GetLengthOfRing(mUnsettled.size()) + mRings.back().longestBelow > kLongestChain;
    Settle();
    if (isTooLong) throw exChainTooLong();
}

void ReferenceDepth::Settle()
{
    const Number object = mPath.back();
    mPath.pop_back();
    if (mRings.back().first != object) return;

    const auto first = std::ranges::lower_bound(mUnsettled, object);
    const ORX::UInt32 length = GetLengthOfRing(std::size_t(mUnsettled.end() - first)) + mRings.back().longestBelow;
    std::for_each(first, mUnsettled.end(), [&](Number member) { mLengths[member] = length; });
    mUnsettled.erase(first, mUnsettled.end());
    mRings.pop_back();
    Reach(object);
}

} // namespace BE
