#pragma once
#include <cstdint>
#include <exception>
#include <set>

#include "ORX/Unknown.h"

namespace BE {

// What a damaged document is opened without. An object that cannot be read counts as one that is not there, and whoever
// cannot do without it cannot be read either. By then others may have met it half read, so the document is read again
// without all such objects, until there are no more of them.
//
// A vital object keeps the document shut. So do its root, and every fault that is not an object's own.
class UnreadableObjects {
public:
    using Place = std::uintptr_t; // of an object in its document, the same each time that it is read

    template <class Read> ORX::ORXUnknownRef ReadWithout(Read inRead)
    {
        for (;;) {
            mIsAnyNew = false;
            try {
                const ORX::ORXUnknownRef root = inRead();
                if (!root && mFirstFault) std::rethrow_exception(mFirstFault);
                if (!mIsAnyNew) return root;
            } catch (const ReadAgain&) {}
        }
    }

    // Whether the object is read by now. The step reads it, or a part of it.
    template <class Step> bool Try(Place inPlace, const ORX::ORXUnknownRef& inObject, Step inStep)
    {
        if (mPlaces.contains(inPlace)) return false;
        try {
            inStep();
            return true;
        } catch (const ReadAgain&) {
            throw;
        } catch (...) {
            Note(inPlace, inObject);
            return false;
        }
    }

    // To be called before the root takes the document into use.
    void ReadAgainIfAnyIsNew() const
    {
        if (mIsAnyNew) throw ReadAgain();
    }

private:
    struct ReadAgain {};

    void Note(Place inPlace, const ORX::ORXUnknownRef& inObject);

    std::set<Place> mPlaces;
    std::exception_ptr mFirstFault;
    bool mIsAnyNew = false;  // since the document is read from its beginning
    bool mStaysShut = false; // whatever the objects around the fault could do without
};

} // namespace BE
