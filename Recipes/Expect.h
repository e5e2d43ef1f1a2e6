#pragma once
#include <stdexcept>
#include <string>

#include "ORX/Types.h"

namespace Recipes {

// An edit that cannot be right throws, and the film stays as it is. Show the user what it expects, such as "room for
// Music". Hosting/CuttingRoom.md tells what helps.
inline void Expect(bool inIsSo, const std::string& inWhat)
{
    if (!inIsSo) throw std::runtime_error("Expected: " + inWhat);
}

inline void ExpectSuccess(ORX::Result inResult, const std::string& inWhat)
{
    Expect(ORX::ResultSucceeded(inResult), inWhat + ", but the result is " + std::to_string(inResult));
}

} // namespace Recipes
