#pragma once
#include <functional>
#include <optional>

#include "BE/Editing.h"

namespace Recipes {

// Where the pictures of a film lie after an edit. Those before the start have not moved, and all from the end on have
// moved as far. Those between both are gone, unless the function tells their place.
struct Change {
    kelmediatypes::TickTime start, end, shift;
    std::function<std::optional<kelmediatypes::TickTime>(const kelmediatypes::TickTime&)> find = {};
    kelmediatypes::TickTime movedFrom = {}, movedTo = {}; // the part that goes to another place

    std::optional<kelmediatypes::TickTime> operator()(const kelmediatypes::TickTime& inTime) const
    {
        if (inTime < start) return inTime;
        if (inTime >= end) return inTime + shift;
        return find ? find(inTime) : std::nullopt;
    }
};

} // namespace Recipes
