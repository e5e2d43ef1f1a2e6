#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "BE/Export.h"
#include "ORX/Unknown.h"

namespace BE {

// The objects of a project file that is read as a stream, by the IDs that the file refers to them with. IDs are texts:
// "012" is not "12".
class BE_EXPORT ObjectTable {
public:
    std::vector<ORX::ORXUnknownRef> loaded; // what has read itself, in the order of the file

    // The first object of an ID stays.
    bool Register(std::string_view inID, const ORX::ORXUnknownRef& inObject);

    // Leaves the output alone when the ID is empty or unknown.
    void Find(std::string_view inID, ORX::ORXUnknownRef& outObject) const;

    // How many IDs were registered before this one.
    std::optional<std::size_t> FindPosition(std::string_view inID) const;

private:
    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };

    std::vector<ORX::ORXUnknownRef> mObjects;
    std::vector<std::size_t> mNumbered; // the positions of "1", "2" and so on, as long as they come in that order
    std::unordered_map<std::string, std::size_t, Hash, std::equal_to<>> mOthers;
    bool mHasOtherNumbers = false;
};

} // namespace BE
