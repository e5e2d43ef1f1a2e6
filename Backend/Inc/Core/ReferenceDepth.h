#pragma once
#include <vector>

#include "BE/Core/SerializationErrors.h"

namespace BE {

// Objects are read, written, rooted and released by recursion, so a chain of references costs stack. No document has
// one of more objects than this.
inline constexpr ORX::UInt32 kLongestChain = 1000;

struct exChainTooLong : exIllegalData {
    exChainTooLong() : exIllegalData(u"The references of the document go too deep.") {}
};

// Watches a walk along the references of a document, in whichever order that meets the objects, and throws
// exChainTooLong. Another walk may take the longest way through a ring, so all objects of a ring count, though for
// less: the menus of a disc are one ring, and a wide one.
class ReferenceDepth {
public:
    using Number = ORX::UInt32; // of an object, in the order in which the walk enters them

    Number GetNextNumber() const { return Number(mLengths.size()); }
    std::size_t GetDepth() const { return mPath.size(); } // of the object that the walk is in; 1 at the first
    void Enter();                                         // a new object
    void Reach(Number inObject); // one that was entered before, whether it has been left or not
    void Leave();

    template <class Visit> void Descend(Visit inVisit)
    {
        try {
            Enter();
            inVisit();
        } catch (...) {
            Settle(); // the caller may go on without the object
            throw;
        }
        Leave();
    }

private:
    // The unsettled objects from the first one on all lead to each other. Mostly it is alone.
    struct Ring {
        Number first;
        ORX::UInt32 longestBelow = 0;
    };

    void Settle();

    std::vector<ORX::UInt32> mLengths; // of the longest chain from each object; 0 while its ring may still grow
    std::vector<Number> mUnsettled;
    std::vector<Number> mPath;
    std::vector<Ring> mRings; // along the path
};

} // namespace BE
