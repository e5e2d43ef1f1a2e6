#include "Core/ElementNames.h"

#include <xercesc/util/XMLChar.hpp>

#include <algorithm>
#include <array>

#include "BE/Core/Conversion.h"
#include "BE/Core/SerializationErrors.h"

using ORX::ImmutableString;

namespace BE {

namespace {

// Stands before a key that is encoded. No property has such a name.
constexpr std::string_view kMark = "_.";

bool IsDigit(char16_t c) { return c >= u'0' && c <= u'9'; }
bool IsPlain(char16_t c) { return IsDigit(c) || c == u'.' || (c >= u'A' && c <= u'Z') || (c >= u'a' && c <= u'z'); }

// Whether the key can stand as it is. Nearly all are letters with digits, and need no parser.
bool IsName(std::string_view inKey)
{
    static constexpr auto kIsPlain = [] {
        std::array<bool, 256> isPlain{};
        for (const auto& [first, last] : {std::pair('A', 'Z'), {'a', 'z'}, {'0', '9'}, {'.', '.'}, {'_', '_'}})
            std::fill(isPlain.begin() + first, isPlain.begin() + last + 1, true);
        return isPlain;
    }();
    const bool startsWithLetter = !inKey.empty() && inKey.front() >= 'A' && inKey.front() != '_';
    if (startsWithLetter && std::ranges::all_of(inKey, [](unsigned char c) { return kIsPlain[c]; })) return true;
    const kelcore::UTF16String name = ORX::MakeString(inKey);
    return xercesc::XMLChar1_0::isValidName(name.data(), name.size()) && ORX::MakeStdString(name) == inKey &&
           !inKey.starts_with(kMark);
}

} // namespace

ImmutableString ElementNames::Encode(ImmutableString inKey)
{
    std::string name;
    for (const char16_t c : ORX::MakeString(inKey.View())) {
        const bool mayStandHere = !name.empty() || !(IsDigit(c) || c == u'.');
        name += IsPlain(c) && mayStandHere ? std::string(1, char(c)) : '_' + std::to_string(c) + '_';
    }
    return ImmutableString::CreateDynamic(name);
}

ImmutableString ElementNames::Decode(ImmutableString inName)
{
    kelcore::UTF16String key;
    for (std::string_view rest = inName.View(); !rest.empty();) {
        if (IsPlain(rest[0])) {
            key += char16_t(rest[0]);
            rest.remove_prefix(1);
            continue;
        }
        const std::size_t end = rest.find_first_not_of("0123456789", 1);
        if (rest[0] != '_' || end == 1 || end == std::string_view::npos || rest[end] != '_') throw exInvalidKey(inName);
        ORX::UInt32 code = 0;
        Conversion::Result(rest.substr(1, end - 1), code);
        if (code > 0xFFFF) throw exInvalidKey(inName);
        key += char16_t(code);
        rest.remove_prefix(end + 1);
    }
    return ImmutableString::CreateDynamic(key);
}

ImmutableString ElementNames::FromKey(ImmutableString inKey)
{
    if (IsName(inKey.View())) return inKey;
    return ImmutableString::CreateDynamic(std::string(kMark).append(Encode(inKey).View()));
}

ImmutableString ElementNames::ToKey(ImmutableString inName)
{
    if (!inName.View().starts_with(kMark)) return inName;
    return Decode(ImmutableString::CreateDynamic(inName.View().substr(kMark.size())));
}

} // namespace BE
