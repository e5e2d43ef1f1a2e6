#pragma once
#include <string>
#include <string_view>

#include "BE/Export.h"
#include "ORX/Strings.h"
#include "kelcore/Text.h"

namespace BE {

// Joins the numbers of a value that is stored as one text: a rectangle, a point, a colour, a date.
inline constexpr char16_t kDataDelimiter[] = u",";

namespace Conversion {

// Reads the text of a stored value; a text that is none gives 0, false or an empty value. An integer ends at the first
// character that does not fit and stays within 32 or 64 bits, of which the small types keep the low ones.
BE_EXPORT void Result(std::string_view inText, ORX::SInt8& outValue);
BE_EXPORT void Result(std::string_view inText, ORX::UInt8& outValue);
BE_EXPORT void Result(std::string_view inText, ORX::SInt16& outValue);
BE_EXPORT void Result(std::string_view inText, ORX::UInt16& outValue);
BE_EXPORT void Result(std::string_view inText, ORX::SInt32& outValue);
BE_EXPORT void Result(std::string_view inText, ORX::UInt32& outValue);
BE_EXPORT void Result(std::string_view inText, ORX::SInt64& outValue);
BE_EXPORT void Result(std::string_view inText, ORX::UInt64& outValue);
BE_EXPORT void Result(std::string_view inText, float& outValue);
BE_EXPORT void Result(std::string_view inText, double& outValue);
BE_EXPORT void Result(std::string_view inText, bool& outValue); // true for "true" alone
BE_EXPORT void Result(std::string_view inText, kelcore::utility::Guid& outValue);
BE_EXPORT void Result(std::string_view inText, kelcore::UTF16String& outValue);
BE_EXPORT void Result(std::string_view inText, std::string& outValue);

} // namespace Conversion

// The text of a value, in UTF-8. A float has 12 digits after the point, a double 24. An infinity is written
// as the largest number of its sign.
BE_EXPORT std::string ValueToUTF8(ORX::SInt64 inValue);
BE_EXPORT std::string ValueToUTF8(ORX::UInt64 inValue);
BE_EXPORT std::string ValueToUTF8(float inValue);
BE_EXPORT std::string ValueToUTF8(double inValue);
BE_EXPORT std::string ValueToUTF8(bool inValue);
BE_EXPORT std::string ValueToUTF8(const kelcore::utility::Guid& inValue);
BE_EXPORT std::string ValueToUTF8(const kelcore::UTF16String& inValue);
template <class T>
    requires(std::is_integral_v<T>)
std::string ValueToUTF8(T inValue)
{
    return ValueToUTF8(std::conditional_t<std::is_signed_v<T>, ORX::SInt64, ORX::UInt64>(inValue));
}

template <class T>
kelcore::UTF16String ValueToString(const T& inValue)
{
    return ORX::MakeString(ValueToUTF8(inValue));
}

// The number at the start of a text, or 0.
template <class T>
T StringToValue(std::u16string_view inText)
{
    T value{};
    kelcore::utility::ReadNumber(inText, value);
    return value;
}

} // namespace BE
