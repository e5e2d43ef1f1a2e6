#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "BE/Core/ObjectTable.h"

namespace BE::ProjectLoader {

// Who refers to whom in a file, noted while it is read, so that its depth is known before any object holds another.
class ReferenceGraph {
public:
    std::size_t GetReferenceCount() const { return mIDEnds.size(); }
    void AddReference(std::string_view inID);

    // The object that was just registered. Its references are all from that number on.
    void AddObject(std::size_t inFirstReference) { mObjects.push_back({inFirstReference, mIDEnds.size()}); }

    bool HasOverlongChain(const ObjectTable& inTable) const;

private:
    struct References {
        std::size_t first, end;
    };

    std::string_view GetID(std::size_t inReference) const;

    std::string mIDs; // one after the other
    std::vector<std::size_t> mIDEnds;
    std::vector<References> mObjects; // by their positions in the table
};

} // namespace BE::ProjectLoader
