/*
 * Turns stored text into values and values into text. The Result overloads report no failure:
 * integer text without digits gives 0, and numbers out of range are clamped to the 32-bit or
 * 64-bit type they are read as. ValueToUTF8 writes the forms that these overloads read back.
 */
#include "BE/Core/Conversion.h"

#include <algorithm>
#include <charconv>
#include <limits>

#include "Core/FiniteNumber.h"

namespace BE {

namespace {

// The rules of the C runtime on a system where a long has 32 bits.
template <class T>
T ReadInteger(std::string_view inText)
{
    // Text of blanks alone yields npos, which the minimum turns into the end of the text.
    const char* digits = inText.data() + std::min(inText.find_first_not_of(" \t\n\v\f\r"), inText.size());
    const char* const end = inText.data() + inText.size();
    const bool isNegative = digits != end && *digits == '-';
    // Skipped by hand, because from_chars accepts no plus sign, and no minus for an unsigned
    // number.
    if (digits != end && (*digits == '-' || *digits == '+')) ++digits;

    ORX::UInt64 number = 0;
    // On overflow from_chars leaves number at 0, so the error code has to be kept.
    const bool isTooLarge = std::from_chars(digits, end, number).ec == std::errc::result_out_of_range;
    // A negative signed number may reach one further: for SInt32 the limit is 2147483648, so
    // -3000000000 becomes -2147483648.
    const ORX::UInt64 limit = ORX::UInt64(std::numeric_limits<T>::max()) + (std::is_signed_v<T> && isNegative);
    if (isTooLarge || number > limit) return T(limit);
    // For UInt32, -1 wraps to 4294967295.
    return T(isNegative ? 0 - number : number);
}

template <class T>
std::string FormatNumber(T inValue, int inDigits)
{
    // A sign, 309 digits, the point and 24 decimals make 335 characters, so the buffer suffices.
    char text[400]; // the largest double has 309 digits before the point
    // to_chars adds no terminating zero, hence the string is built from both ends. ToFinite comes
    // first because to_chars would write inf or nan as words.
    return {text, std::to_chars(text, std::end(text), ToFinite(inValue), std::chars_format::fixed, inDigits).ptr};
}

} // namespace

namespace Conversion {

void Result(std::string_view inText, ORX::SInt32& outValue) { outValue = ReadInteger<ORX::SInt32>(inText); }
void Result(std::string_view inText, ORX::UInt32& outValue) { outValue = ReadInteger<ORX::UInt32>(inText); }
void Result(std::string_view inText, ORX::SInt64& outValue) { outValue = ReadInteger<ORX::SInt64>(inText); }
void Result(std::string_view inText, ORX::UInt64& outValue) { outValue = ReadInteger<ORX::UInt64>(inText); }
void Result(std::string_view inText, ORX::SInt8& outValue) { outValue = ORX::SInt8(ReadInteger<ORX::SInt32>(inText)); }
// The narrow types are read with 32 bits and then cut, not clamped: 300 becomes 44.
void Result(std::string_view inText, ORX::UInt8& outValue) { outValue = ORX::UInt8(ReadInteger<ORX::UInt32>(inText)); }
void Result(std::string_view inText, ORX::SInt16& outValue)
{
    outValue = ORX::SInt16(ReadInteger<ORX::SInt32>(inText));
}
void Result(std::string_view inText, ORX::UInt16& outValue)
{
    outValue = ORX::UInt16(ReadInteger<ORX::UInt32>(inText));
}
void Result(std::string_view inText, double& outValue) { kelcore::utility::ReadNumber(inText, outValue); }
void Result(std::string_view inText, float& outValue)
{
    double value;
    Result(inText, value);
    outValue = float(value);
}
// Only this exact spelling counts; True and 1 both give false.
void Result(std::string_view inText, bool& outValue) { outValue = inText == "true"; }
void Result(std::string_view inText, kelcore::utility::Guid& outValue) { outValue = kelcore::utility::Guid(inText); }
void Result(std::string_view inText, kelcore::UTF16String& outValue) { outValue = ORX::MakeString(inText); }
void Result(std::string_view inText, std::string& outValue) { outValue = inText; }

} // namespace Conversion

std::string ValueToUTF8(ORX::SInt64 inValue) { return std::to_string(inValue); }
std::string ValueToUTF8(ORX::UInt64 inValue) { return std::to_string(inValue); }
// The count of decimals is fixed, so 1.5 becomes 1.500000000000.
std::string ValueToUTF8(float inValue) { return FormatNumber(inValue, 12); }
std::string ValueToUTF8(double inValue) { return FormatNumber(inValue, 24); }
std::string ValueToUTF8(bool inValue) { return inValue ? "true" : "false"; }
std::string ValueToUTF8(const kelcore::utility::Guid& inValue) { return inValue.AsUTF8String(); }
std::string ValueToUTF8(const kelcore::UTF16String& inValue) { return ORX::MakeStdString(inValue); }

} // namespace BE
