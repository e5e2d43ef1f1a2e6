#pragma once
#include <stdexcept>
#include <string>

#include "ORX/Types.h"

// Where a real host would show a dialog, this one gives up.
inline void Expect(bool inIsSo, const std::string& inWhat)
{
    if (!inIsSo) throw std::runtime_error("Expected: " + inWhat);
}

inline void ExpectSuccess(ORX::Result inResult, const std::string& inWhat)
{
    Expect(ORX::ResultSucceeded(inResult), inWhat + ", but the result is " + std::to_string(inResult));
}
