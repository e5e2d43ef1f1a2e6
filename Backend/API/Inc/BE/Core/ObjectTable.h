#pragma once
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "ORX/Unknown.h"

namespace BE {

// The objects of a project file that is read as a stream, by the IDs that the file refers to them with.
class ObjectTable {
public:
    std::vector<ORX::ORXUnknownRef> loaded; // what has read itself, in the order of the file

    // The first object of an ID stays.
    bool Register(std::string inID, const ORX::ORXUnknownRef& inObject)
    {
        return mObjects.try_emplace(std::move(inID), inObject).second;
    }

    // Leaves the output alone when the ID is empty or unknown.
    void Find(std::string_view inID, ORX::ORXUnknownRef& outObject) const
    {
        const auto found = inID.empty() ? mObjects.end() : mObjects.find(inID);
        if (found != mObjects.end()) outObject = found->second;
    }

private:
    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    std::unordered_map<std::string, ORX::ORXUnknownRef, Hash, std::equal_to<>> mObjects;
};

} // namespace BE
