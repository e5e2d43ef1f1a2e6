#pragma once
#include <concepts>
#include <cstddef>
#include <string_view>

#include "kelcore/String.h"

// Text functions that follow no locale of the user.
namespace kelcore::utility {

UTF16String AsciiToUTF16(std::string_view inText); // each byte becomes one unit

// A malformed sequence or lone surrogate becomes U+FFFD.
UTF8String UTF16to8(std::u16string_view inText);
UTF16String UTF8to16(std::string_view inText);

// Lower case, one code point for one, so that texts that differ in case alone become equal.
UTF16String FoldCase(std::u16string_view inText);

// Replaces every occurrence, left to right; inserted text is not searched again.
UTF16String ReplaceInString(UTF16String inText, std::u16string_view inFrom, std::u16string_view inTo);

UTF16String NumberToString(long long inNumber);
UTF16String NumberToString(unsigned long long inNumber);
template <std::integral Number>
UTF16String NumberToString(Number inNumber)
{
    if constexpr (std::signed_integral<Number>)
        return NumberToString(static_cast<long long>(inNumber));
    else
        return NumberToString(static_cast<unsigned long long>(inNumber));
}

UTF16String NumberToString(double inNumber);                  // as few digits as read back exactly
UTF16String NumberToString(double inNumber, int inPrecision); // with so many digits after the point
UTF16String NumberToStringGeneral(double inNumber);           // six significant digits

// Reads the number that the text starts with, after white space; what follows it is ignored. Without a number, or with
// one out of range, outNumber becomes 0 and the answer is false. outConsumed is the length up to the end of the number.
// For int, float and their kin of 16 bits and more. Like a stream, it wraps a negative number that is read as unsigned.
template <class Number>
bool ReadNumber(std::string_view inText, Number& outNumber, std::size_t* outConsumed = nullptr);
template <class Number>
bool ReadNumber(std::u16string_view inText, Number& outNumber, std::size_t* outConsumed = nullptr);

} // namespace kelcore::utility
