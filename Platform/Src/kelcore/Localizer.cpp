/*
 * Takes the built-in text out of a key, so "$$$/a/b=Text" gives "Text"; a key without the prefix
 * or the equals sign comes back whole.
 */
#include "kelcore/Localizer.h"

#include "kelcore/Text.h"

namespace kelcore::config {

Localizer& Localizer::Get()
{
    static Localizer sLocalizer;
    return sLocalizer;
}

UTF16String Localizer::GetText(std::string_view inKey) const
{
    const std::size_t equals = inKey.starts_with("$$$/") ? inKey.find('=') : std::string_view::npos;
    return utility::UTF8to16(equals == std::string_view::npos ? inKey : inKey.substr(equals + 1));
}

} // namespace kelcore::config
