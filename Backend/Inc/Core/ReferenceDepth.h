#pragma once
#include <algorithm>
#include <utility>

#include "BE/Core/SerializationErrors.h"

namespace BE {

// Objects are read, written, rooted and released by recursion, so a chain of references costs stack. No document has
// one of more objects than this.
inline constexpr ORX::UInt32 kLongestChain = 1000;

struct exChainTooLong : exIllegalData {
    exChainTooLong() : exIllegalData(u"The references of the document go too deep.") {}
};

// Watches a walk along the references of a document, in whichever order that meets the objects. A reference that leads
// back to an object which is still being visited adds nothing.
class ReferenceDepth {
public:
    // For a new object. Answers the length of the longest chain that begins with it.
    template <class Visit> ORX::UInt32 Descend(Visit inVisit)
    {
        Reach(1);
        const Level level{*this, std::exchange(mDeepest, ++mOpen)};
        inVisit();
        return mDeepest - mOpen + 1;
    }

    // For an object that was visited before, with what Descend answered then.
    void Reach(ORX::UInt32 inLength)
    {
        if (mOpen + inLength > kLongestChain) throw exChainTooLong();
        mDeepest = std::max(mDeepest, mOpen + inLength);
    }

private:
    struct Level {
        ReferenceDepth& depth;
        ORX::UInt32 deepestBefore;
        ~Level()
        {
            --depth.mOpen;
            depth.mDeepest = std::max(depth.mDeepest, deepestBefore);
        }
    };

    ORX::UInt32 mOpen = 0;    // objects that are being visited
    ORX::UInt32 mDeepest = 0; // the longest chain so far that passes through all of them
};

} // namespace BE
