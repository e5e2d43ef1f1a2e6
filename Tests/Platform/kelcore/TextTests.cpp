#include <gtest/gtest.h>

#include <cfloat>

#include "kelcore/Text.h"

namespace {

using namespace kelcore;
using namespace kelcore::utility;

TEST(Text, ConvertsBetweenUTF8AndUTF16)
{
    const struct {
        UTF8String narrow;
        UTF16String wide;
    } kCases[] = {{"", u""},
                  {"plain text, longer than one block", u"plain text, longer than one block"},
                  {"Gr\u00fc\u00dfe aus K\u00f6ln", u"Gr\u00fc\u00dfe aus K\u00f6ln"},
                  {"\u20ac 5 \U0001F3AC end", u"\u20ac 5 \U0001F3AC end"},
                  {UTF8String("a\0b", 3), UTF16String(u"a\0b", 3)},
                  {"\U0010FFFF", u"\U0010FFFF"}};
    for (const auto& [narrow, wide] : kCases) {
        EXPECT_EQ(UTF8to16(narrow), wide) << narrow;
        EXPECT_EQ(UTF16to8(wide), narrow) << narrow;
    }
}

TEST(Text, PutsAMarkInPlaceOfMalformedSequences)
{
    const struct {
        const char* narrow;
        const char16_t* wide;
    } kCases[] = {{"a\x80z", u"a\uFFFDz"},
                  {"\xC3", u"\uFFFD"},
                  {"\xE2\x82z", u"\uFFFDz"},
                  {"\xC0\xAF", u"\uFFFD\uFFFD"},
                  {"\xED\xA0\x80", u"\uFFFD\uFFFD\uFFFD"},
                  {"\xF4\x90\x80\x80", u"\uFFFD\uFFFD\uFFFD\uFFFD"}};
    for (const auto& [narrow, wide] : kCases) EXPECT_EQ(UTF8to16(narrow), wide) << testing::PrintToString(narrow);
    const char16_t lone[] = {u'a', 0xD83C, u'b', 0xDFAC, 0};
    EXPECT_EQ(UTF16to8(lone), "a\uFFFDb\uFFFD");
}

TEST(Text, FoldsCaseBeyondAscii)
{
    EXPECT_EQ(FoldCase(u"Take 2 \u00c4\u00d6 \u0416 \U00010400"), u"take 2 \u00e4\u00f6 \u0436 \U00010428");
}

TEST(Text, ReplacesWithoutSearchingWhatItInserted)
{
    EXPECT_EQ(ReplaceInString(u"@0 and @0", u"@0", u"x@0"), u"x@0 and x@0");
    EXPECT_EQ(ReplaceInString(u"aaa", u"aa", u"b"), u"ba");
    EXPECT_EQ(ReplaceInString(u"same", u"", u"b"), u"same");
}

TEST(Text, WritesNumbers)
{
    EXPECT_EQ(NumberToString(-3), u"-3");
    EXPECT_EQ(NumberToString(INT64_MIN), u"-9223372036854775808");
    EXPECT_EQ(NumberToString(UINT64_MAX), u"18446744073709551615");
    EXPECT_EQ(NumberToString(0.5, 24), u"0.500000000000000000000000");
    EXPECT_EQ(NumberToString(-1.005, 2), u"-1.00");
    EXPECT_EQ(NumberToString(-DBL_MAX, 24).size(), 335u);
    EXPECT_EQ(NumberToStringGeneral(1234567.0), u"1.23457e+06");
    EXPECT_EQ(NumberToStringGeneral(0.1), u"0.1");
}

template <class Number>
void ExpectNumber(const char* inText, bool inRead, Number inValue, std::size_t inConsumed)
{
    SCOPED_TRACE(inText);
    const UTF16String wide = AsciiToUTF16(inText);
    std::size_t consumed = 99;
    Number number = 77;
    EXPECT_EQ(ReadNumber(inText, number, &consumed), inRead);
    EXPECT_EQ(number, inValue);
    EXPECT_EQ(consumed, inConsumed);
    EXPECT_EQ(ReadNumber(wide, number, &consumed), inRead);
    EXPECT_EQ(number, inValue);
    EXPECT_EQ(consumed, inConsumed);
}

TEST(Text, ReadsNumbersLikeAStream)
{
    ExpectNumber<int>(" 12.7x", true, 12, 3);
    ExpectNumber<double>(" 12.7x", true, 12.7, 5);
    ExpectNumber<int>("\t+5", true, 5, 3);
    ExpectNumber<int>("-2147483648", true, INT32_MIN, 11);
    ExpectNumber<double>("-.5e1,3", true, -5.0, 5);
    ExpectNumber<std::uint32_t>("-1", true, 0xFFFFFFFF, 2);
    ExpectNumber<int>("2147483648", false, 0, 0);
    ExpectNumber<double>("1e999", false, 0.0, 0);
    for (const char* none : {"", "  ", "abc", "+-5", "-", "."}) ExpectNumber<int>(none, false, 0, 0);
    for (const char* none : {"", "nan", "-inf", "+", ".", "- 5"}) ExpectNumber<double>(none, false, 0.0, 0);
    ExpectNumber<double>((std::string(500, '0') + "7").c_str(), true, 7.0, 501);
}

} // namespace
