#pragma once
#include <string_view>

#include "kelcore/String.h"

namespace kelcore::config {

// Gives texts of the form "$$$/path=Default" their wording. There are no translations: it is the default, with all its
// blanks. Any other text comes back unchanged.
class Localizer {
public:
    static Localizer& Get();
    UTF16String GetText(std::string_view inKey) const;
};

} // namespace kelcore::config
