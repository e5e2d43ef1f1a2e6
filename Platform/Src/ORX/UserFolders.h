#pragma once
#include "kelcore/String.h"

namespace ORX {

// The folder that the environment variable names, else the one below the user's home folder. Ends with a separator;
// empty when neither is known.
kelcore::UTF16String GetUserFolder(const char* inVariable, const char* inBelowHome);

} // namespace ORX
