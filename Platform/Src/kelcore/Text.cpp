/*
 * Converts between UTF-8 and UTF-16, folds case, replaces substrings, and turns numbers into text
 * and back. Both conversions go through Convert, which copies runs of ASCII in blocks and takes
 * the rest by code point through Decode and Encode. Malformed input does not fail but turns into
 * U+FFFD. Numbers use to_chars and from_chars, which ignore the locale; the UTF-16 reader narrows
 * its input and leaves the work to the byte reader.
 */
#include "kelcore/Text.h"

#include <algorithm>
#include <charconv>
#include <clocale>
#include <cstdint>
#include <cstring>
#include <cwctype>
#include <limits>
#include <system_error>
#include <type_traits>

namespace kelcore::utility {

namespace {

constexpr char32_t kReplacement = 0xFFFD;

// Copies the ASCII characters that the input starts with, eight at a time, and answers how many they are.
template <class From, class To>
std::size_t CopyAscii(const From* inFrom, std::size_t inCount, To* outTo)
{
    constexpr std::size_t kBlock = 8;
    std::size_t at = 0;
    for (; at + kBlock <= inCount; at += kBlock) {
        // A unit of 0x80 or more leaves a high bit in the combined value, so one test does for
        // eight units. Unsigned, because char may be negative.
        std::make_unsigned_t<From> all = 0;
        for (std::size_t i = 0; i < kBlock; ++i) all |= std::make_unsigned_t<From>(inFrom[at + i]);
        if (all >= 0x80) break;
        for (std::size_t i = 0; i < kBlock; ++i) outTo[at + i] = To(inFrom[at + i]);
    }
    // Takes the last few units, or those of a mixed block up to its first non-ASCII one.
    for (; at < inCount && std::make_unsigned_t<From>(inFrom[at]) < 0x80; ++at) outTo[at] = To(inFrom[at]);
    return at;
}

struct CodePoint {
    char32_t value;
    std::size_t length; // in units of the input
};

CodePoint Decode(const char* inText, std::size_t inCount)
{
    const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(inText[i]); };
    const unsigned lead = byte(0);
    // 0x80 to 0xBF can't start a character, 0xC0 and 0xC1 would only start overlong forms, and
    // 0xF5 and up lie beyond Unicode. The caller must pass at least one byte.
    const std::size_t length = lead < 0x80   ? 1
                               : lead < 0xC2 ? 0
                               : lead < 0xE0 ? 2
                               : lead < 0xF0 ? 3
                               : lead < 0xF5 ? 4
                                             : 0;
    if (length == 0) return {kReplacement, 1};
    if (length == 1) return {lead, 1};
    // The second byte's limits keep out overlong forms, surrogates and what lies beyond U+10FFFF.
    unsigned least = lead == 0xE0 ? 0xA0 : lead == 0xF0 ? 0x90 : 0x80;
    unsigned most = lead == 0xED ? 0x9F : lead == 0xF4 ? 0x8F : 0xBF;
    // Keeps the payload bits of the lead byte: five, four or three for lengths 2, 3 and 4. C3 A9
    // gives 3, then 3 << 6 | 0x29 = 0xE9.
    char32_t value = lead & (0x7Fu >> length);
    for (std::size_t i = 1; i < length; ++i) {
        // Only the bytes that fitted are used up, so the one that broke the sequence is decoded
        // afresh: E2 82 41 gives U+FFFD and then "A".
        if (i >= inCount || byte(i) < least || byte(i) > most) return {kReplacement, i};
        value = value << 6 | (byte(i) & 0x3F);
        least = 0x80;
        most = 0xBF;
    }
    return {value, length};
}

CodePoint Decode(const char16_t* inText, std::size_t inCount)
{
    const char16_t first = inText[0];
    if (first < 0xD800 || first > 0xDFFF) return {first, 1};
    // A surrogate without its partner uses up one unit, so whatever follows it is kept.
    if (first > 0xDBFF || inCount < 2 || inText[1] < 0xDC00 || inText[1] > 0xDFFF) return {kReplacement, 1};
    return {0x10000 + ((char32_t(first) - 0xD800) << 10) + (char32_t(inText[1]) - 0xDC00), 2};
}

char* Encode(char32_t inValue, char* outText)
{
    if (inValue < 0x80) {
        *outText++ = char(inValue);
        return outText;
    }
    // The number of bytes after the lead. For U+20AC it is 2: the lead is 0xE0 | 2 = E2, and 82
    // and AC follow.
    const int more = inValue < 0x800 ? 1 : inValue < 0x10000 ? 2 : 3;
    *outText++ = char(0xFF00u >> (more + 1) | inValue >> 6 * more);
    for (int i = more - 1; i >= 0; --i) *outText++ = char(0x80 | (inValue >> 6 * i & 0x3F));
    return outText;
}

// For a pair, 0xD7C0 is 0xD800 less 0x10000 >> 10, which takes off the offset in the same step.
// U+1F600 becomes D83D DE00.
char16_t* Encode(char32_t inValue, char16_t* outText)
{
    if (inValue < 0x10000) {
        *outText++ = char16_t(inValue);
        return outText;
    }
    *outText++ = char16_t(0xD7C0 + (inValue >> 10));
    *outText++ = char16_t(0xDC00 + (inValue & 0x3FF));
    return outText;
}

// inGrowth: the most units that one unit of the input can become.
template <class To, class From>
To Convert(std::basic_string_view<From> inText, std::size_t inGrowth)
{
    const std::size_t count = inText.size();
    To result(count, 0);
    std::size_t at = CopyAscii(inText.data(), count, result.data());
    if (at == count) return result;
    // Makes room for the worst case, so Encode can write without checking bounds. The pointer is
    // taken afterwards, as resize may move the text.
    result.resize(at + (count - at) * inGrowth);
    auto* out = result.data() + at;
    while (at < count) {
        const CodePoint point = Decode(inText.data() + at, count - at);
        at += point.length;
        out = Encode(point.value, out);
        const std::size_t ascii = CopyAscii(inText.data() + at, count - at, out);
        at += ascii;
        out += ascii;
    }
    result.resize(std::size_t(out - result.data()));
    return result;
}

char32_t ToLower(char32_t inValue)
{
    // Made once and kept. It is independent of the program's own locale; if the system lacks it,
    // characters outside ASCII keep their case.
    static const locale_t sLocale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return sLocale ? char32_t(towlower_l(wint_t(inValue), sLocale)) : inValue;
}

constexpr bool IsSpace(char16_t c) { return c == u' ' || (c >= u'\t' && c <= u'\r'); }
constexpr bool IsDigit(char16_t c) { return c >= u'0' && c <= u'9'; }

// The largest double has 309 digits before the point.
constexpr int kMostDecimals = 80;
// A sign, 309 digits, the point and 80 decimals make 391, so to_chars has room enough and its
// error code is not looked at.
constexpr std::size_t kNumberLength = 400;

// Without a format to_chars writes a double in the shortest form that reads back as the same
// value.
template <class Number>
UTF16String ToText(Number inNumber, auto... inFormat)
{
    char text[kNumberLength];
    return AsciiToUTF16({text, std::to_chars(text, text + sizeof text, inNumber, inFormat...).ptr});
}

template <class Number>
std::from_chars_result Parse(const char* inBegin, const char* inEnd, Number& outNumber)
{
    const bool negative = *inBegin == '-';
    // from_chars does not accept a plus sign, so it is skipped here. The input must not be empty,
    // as its first character is read unchecked.
    const char* const digits = inBegin + (negative || *inBegin == '+');
    // Keeps out what from_chars reads and a number does not start with: "nan", "inf", a second sign.
    if (digits == inEnd || !(IsDigit(*digits) || (std::is_floating_point_v<Number> && *digits == '.')))
        return {inBegin, std::errc::invalid_argument};
    if constexpr (std::is_signed_v<Number>) return std::from_chars(negative ? inBegin : digits, inEnd, outNumber);
    const auto result = std::from_chars(digits, inEnd, outNumber);
    // An unsigned type wraps round: "-1" gives the largest value, 65535 for unsigned short.
    if (negative) outNumber = Number(0 - outNumber);
    return result;
}

} // namespace

UTF16String AsciiToUTF16(std::string_view inText)
{
    UTF16String result(inText.size(), 0);
    // Goes through unsigned char, or a byte above 0x7F could be sign-extended to 0xFFxx.
    std::transform(inText.begin(), inText.end(), result.begin(), [](char c) { return static_cast<unsigned char>(c); });
    return result;
}

// One unit becomes at most three bytes, U+FFFD included; a surrogate pair makes four out of two
// units.
UTF8String UTF16to8(std::u16string_view inText) { return Convert<UTF8String>(inText, 3); }

// Never more units than bytes: four bytes make a pair, and a bad byte makes one U+FFFD.
UTF16String UTF8to16(std::string_view inText) { return Convert<UTF16String>(inText, 1); }

UTF16String FoldCase(std::u16string_view inText)
{
    UTF16String result;
    result.reserve(inText.size());
    for (std::size_t at = 0; at < inText.size();) {
        const char16_t unit = inText[at];
        if (unit < 0x80) {
            result += unit >= u'A' && unit <= u'Z' ? char16_t(unit + 32) : unit;
            ++at;
            continue;
        }
        const CodePoint point = Decode(inText.data() + at, inText.size() - at);
        at += point.length;
        char16_t units[2];
        result.append(units, Encode(ToLower(point.value), units));
    }
    return result;
}

UTF16String ReplaceInString(UTF16String inText, std::u16string_view inFrom, std::u16string_view inTo)
{
    // An empty search text would match without ever moving on, so it changes nothing.
    std::size_t found = inFrom.empty() ? UTF16String::npos : inText.find(inFrom);
    if (found == UTF16String::npos) return inText;
    UTF16String result;
    std::size_t at = 0;
    for (; found != UTF16String::npos; found = inText.find(inFrom, at)) {
        result.append(inText, at, found - at).append(inTo);
        // Goes on behind the match and never searches the inserted text: "aaa" with "aa" replaced
        // by "b" gives "ba".
        at = found + inFrom.size();
    }
    return result.append(inText, at);
}

UTF16String NumberToString(long long inNumber) { return ToText(inNumber); }

UTF16String NumberToString(unsigned long long inNumber) { return ToText(inNumber); }

UTF16String NumberToString(double inNumber) { return ToText(inNumber); }

UTF16String NumberToString(double inNumber, int inPrecision)
{
    return ToText(inNumber, std::chars_format::fixed, std::clamp(inPrecision, 0, kMostDecimals));
}

UTF16String NumberToStringGeneral(double inNumber) { return ToText(inNumber, std::chars_format::general, 6); }

template <class Number>
bool ReadNumber(std::string_view inText, Number& outNumber, std::size_t* outConsumed)
{
    // Failure, which includes a number out of range, leaves zero in both outputs. Text behind the
    // number is no failure: " 42px" gives 42 with 3 characters consumed, the blank among them.
    outNumber = 0;
    if (outConsumed) *outConsumed = 0;
    const auto begin = std::find_if_not(inText.begin(), inText.end(), IsSpace);
    if (begin == inText.end()) return false;
    const char* const end = inText.data() + inText.size();
    const auto result = Parse(inText.data() + (begin - inText.begin()), end, outNumber);
    if (result.ec != std::errc()) {
        outNumber = 0;
        return false;
    }
    if (outConsumed) *outConsumed = std::size_t(result.ptr - inText.data());
    return true;
}

template <class Number>
bool ReadNumber(std::u16string_view inText, Number& outNumber, std::size_t* outConsumed)
{
    const auto begin = std::find_if_not(inText.begin(), inText.end(), IsSpace);
    // Stops at the first character that can't belong to a number, so what is left is ASCII and
    // narrowing to char loses nothing.
    const auto end = std::find_if_not(begin, inText.end(), [](char16_t c) {
        return IsDigit(c) || c == u'.' || c == u'-' || c == u'+' || c == u'e' || c == u'E';
    });
    char buffer[kNumberLength];
    UTF8String longText;
    const auto length = std::size_t(end - begin);
    char* text = buffer;
    // Long runs of digits go to the heap instead of being cut short.
    if (length > sizeof buffer) {
        longText.resize(length);
        text = longText.data();
    }
    std::transform(begin, end, text, [](char16_t c) { return char(c); });
    const bool read = ReadNumber(std::string_view(text, length), outNumber, outConsumed);
    // The byte reader saw the text without its leading blanks, so they are added back.
    if (read && outConsumed) *outConsumed += std::size_t(begin - inText.begin());
    return read;
}

// The templates are defined here, so other files can link only to the types instantiated below.
#define KEL_READS(Number)                                              \
    template bool ReadNumber(std::string_view, Number&, std::size_t*); \
    template bool ReadNumber(std::u16string_view, Number&, std::size_t*);
KEL_READS(short)
KEL_READS(unsigned short)
KEL_READS(int)
KEL_READS(unsigned)
KEL_READS(long)
KEL_READS(unsigned long)
KEL_READS(long long)
KEL_READS(unsigned long long)
KEL_READS(float)
KEL_READS(double)
#undef KEL_READS

} // namespace kelcore::utility
