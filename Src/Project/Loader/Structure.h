#pragma once
#include <vector>

#include "ORX/Strings.h"

namespace BE::ProjectLoader {

// An element that holds others, and which of those do so too. Every other child is a text or a reference. What an
// element means is up to the class that reads it.
struct Structure {
    ORX::ImmutableString name;
    std::vector<Structure> children;

    const Structure* FindChild(ORX::ImmutableString inName) const; // or null
};

// The root element of project files. Its children are the objects.
const Structure& GetProjectStructure();

} // namespace BE::ProjectLoader
