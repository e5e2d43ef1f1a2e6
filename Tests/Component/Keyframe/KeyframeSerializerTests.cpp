/*
 * Checks the text form of keyframes in both directions, for each value type and for several
 * versions of the format. ExpectReadsBack writes a set of keyframes and parses the text again,
 * while other tests compare exact text or feed in older and damaged forms. One test runs under a
 * global locale with other number punctuation, because the text must not depend on it. Times are
 * written as ticks in the current form, with 254016000000 to the second.
 */
#include <gtest/gtest.h>

#include <cfloat>
#include <cmath>
#include <locale>

#include "Component/KeyframeSerializer.h"
#include "Component/TestKeyframes.h"
#include "ORX/Strings.h"

namespace {

using BE::Decimals;
using BE::KeyframeSerializer;
using kelcore::UTF16String;
using kelmediatypes::TickTime;

// The version of the form that is written now, in which eases are read as they stand.
constexpr ORX::UInt32 kCurrent = 8;

void SetEase(MF::KeyframeBase& ioKeyframe, double inSpeedIn, double inInfluenceIn, double inSpeedOut,
             double inInfluenceOut)
{
    ioKeyframe.GetTemporalEase(MF::kfDirection_Incoming).SetSpeed(inSpeedIn);
    ioKeyframe.GetTemporalEase(MF::kfDirection_Incoming).SetInfluence(inInfluenceIn);
    ioKeyframe.GetTemporalEase(MF::kfDirection_Outgoing).SetSpeed(inSpeedOut);
    ioKeyframe.GetTemporalEase(MF::kfDirection_Outgoing).SetInfluence(inInfluenceOut);
}

// Numbers of streams get a decimal comma and a point between thousands.
class CommaLocale {
    struct Punctuation : std::numpunct<char> {
        char do_decimal_point() const override { return ','; }
        char do_thousands_sep() const override { return '.'; }
        std::string do_grouping() const override { return "\3"; }
    };
    // Setting the global locale returns the one before it, which is kept for the destructor. The
    // new locale owns the Punctuation object and deletes it.
    std::locale mBefore = std::locale::global(std::locale(std::locale(), new Punctuation));

public:
    ~CommaLocale() { std::locale::global(mBefore); }
};

template <class T>
void ExpectReadsBack(std::initializer_list<T> inValues)
{
    typename KeyframeSerializer<T>::Set keyframes, read;
    for (const T& value : inValues) {
        // Times start at -1.5 s and rise by one second, so negative times are covered and no two
        // keyframes share a time.
        auto keyframe = MakeKeyframe(double(keyframes.size()) - 1.5, value, 5, 4);
        // One third has no finite decimal form, so the comparison below also shows that enough
        // digits are written.
        SetEase(keyframe, -1.0 / 3.0, 1.0, 1e6, 0.1);
        keyframes.insert(keyframe);
    }
    const UTF16String text = KeyframeSerializer<T>::KeyframesToString(keyframes);
    KeyframeSerializer<T>::ParseKeyframes(text, kCurrent, read);
    EXPECT_EQ(read, keyframes) << ORX::MakeStdString(text);
}

TEST(KeyframeSerializer, EveryTypeReadsBackAsItWasWritten)
{
    // With this punctuation a number such as 1234567 would come out as 1.234.567, and a decimal
    // comma would split a field in two.
    const CommaLocale locale;
    ExpectReadsBack<ORX::SInt32>({INT32_MIN, 0, INT32_MAX});
    ExpectReadsBack<ORX::UInt32>({0, 1234567, UINT32_MAX});
    ExpectReadsBack<ORX::SInt64>({INT64_MIN, INT64_MAX});
    // Numbers this large are not exact in a double, so they must not pass through one.
    ExpectReadsBack<ORX::UInt64>({0, UINT64_MAX});
    ExpectReadsBack<float>({0.1f, -1234.5f, FLT_MAX, -FLT_MAX});
    ExpectReadsBack<double>({0.1, -1234.5, 1.0 / 3.0, DBL_MAX, -DBL_MAX});
    ExpectReadsBack<bool>({true, false});
    // Commas, semicolons and percent signs have a meaning in the text and must be escaped. A value
    // that already looks escaped, such as %25%2C%, must come back unchanged as well.
    ExpectReadsBack<UTF16String>({u"", u"%", u"a,b;c%", u"%25%2C%", u"true, \u00fcber; ", u"100 % off"});
}

TEST(KeyframeSerializer, AnInfinityReadsBackAsTheLargestNumberOfItsType)
{
    const auto readBack = []<class T>(const MF::Keyframe<T>& inKeyframe) {
        return KeyframeSerializer<T>::ParseKeyframe(KeyframeSerializer<T>::KeyframeToString(inKeyframe), kCurrent);
    };
    EXPECT_EQ(readBack(MakeKeyframe(1.0, HUGE_VALF)).GetValue(), FLT_MAX);
    EXPECT_EQ(readBack(MakeKeyframe(1.0, -HUGE_VAL)).GetValue(), -DBL_MAX);
}

TEST(KeyframeSerializer, WritesTheFieldsInOrderAndAsShortAsTheyMayBe)
{
    auto keyframe = MakeKeyframe(1.0, -3, 5, 2);
    SetEase(keyframe, 12.5, 0.5, 1.0 / 3.0, 0.25);
    // The fields are time, value, mode, flags, then speed and influence of the incoming ease and
    // those of the outgoing one.
    EXPECT_EQ(KeyframeSerializer<int>::KeyframeToString(keyframe),
              u"254016000000,-3,5,2,12.5,0.5,0.333333333333333314829616,0.25");
    // The float nearest to 0.1 is 0.100000001490116..., and the 11 decimals written are enough to
    // get the same float back.
    EXPECT_EQ(KeyframeSerializer<float>::KeyframeToString(MakeKeyframe(0.0, 0.1f)), u"0,0.10000000149,0,0,0,0,0,0");

    const UTF16String zero = u",0.000000000000000000000000";
    // With kAll the trailing zeros stay in the value and the eases, but not in the time, mode and
    // flags. Each keyframe of a list ends with a semicolon.
    EXPECT_EQ((KeyframeSerializer<double, Decimals::kAll>::KeyframesToString({MakeKeyframe(1.0, 1.0, 6)})),
              u"254016000000,1.000000000000000000000000,6,0" + zero + zero + zero + zero + u";");
}

TEST(KeyframeSerializer, FormFollowsTheVersion)
{
    const auto read = [](std::u16string_view inText, ORX::UInt32 inVersion) {
        KeyframeSerializer<double>::Set keyframes;
        KeyframeSerializer<double>::ParseKeyframes(inText, inVersion, keyframes);
        return std::vector(keyframes.begin(), keyframes.end());
    };
    const auto linear = MakeKeyframe(1.5, 2.5), bezier = MakeKeyframe(3.0, -4.0, 5);
    const std::vector plain{linear, bezier};
    // Version 5 has times in seconds and blanks between the fields; 1.5 s is 381024000000 ticks in
    // the later forms.
    EXPECT_EQ(read(u"1.5 2.5 0;3 -4\t5;", 5), plain);
    EXPECT_EQ(read(u"381024000000,2.5,0;762048000000,-4,5;", 6), plain);
    EXPECT_EQ(read(u"381024000000,2.5,0;762048000000,-4,5;", kCurrent), plain);

    const std::u16string_view eased = u"381024000000,2.5,0,0,3,0.5,5,1;762048000000,-4,5,0,3,0.5,5,1;";
    std::vector expected = plain;
    // Version 6 ignores the eases even if the text has them.
    EXPECT_EQ(read(eased, 6), plain);
    for (auto& keyframe : expected) SetEase(keyframe, 3.0, 0.5, 5.0, 1.0);
    EXPECT_EQ(read(eased, kCurrent), expected);
    // A list of version 7 has its speeds halved, 3 to 1.5 and 5 to 2.5. The linear keyframe also
    // loses its influences, while the Bezier one keeps them.
    SetEase(expected[0], 1.5, 0.0, 2.5, 0.0);
    SetEase(expected[1], 1.5, 0.5, 2.5, 1.0);
    EXPECT_EQ(read(eased, 7), expected);
    SetEase(expected[1], 3.0, 0.5, 5.0, 1.0); // a start keyframe is left as it is
    EXPECT_EQ(KeyframeSerializer<double>::ParseKeyframe(u"762048000000,-4,5,0,3,0.5,5,1", 7), expected[1]);
}

TEST(KeyframeSerializer, WhatCannotBeReadIsZero)
{
    const auto read = []<class T>(T, std::u16string_view inText, ORX::UInt32 inVersion) {
        return KeyframeSerializer<T>::ParseKeyframe(inText, inVersion);
    };
    // A number is read as far as it goes, so 12.7x gives 12 for an integer. The unreadable mode
    // becomes 0 without harming the flags after it.
    EXPECT_EQ(read(0, u"254016000000, 12.7x,mode,3", kCurrent), MakeKeyframe(1.0, 12, 0, 3));
    EXPECT_EQ(read(0, u"254016000000,,5", kCurrent), MakeKeyframe(1.0, 5)); // an empty field does not count
    // Too large for 32 bits, which gives 0 and not the nearest limit.
    EXPECT_EQ(read(0, u"254016000000,99999999999", kCurrent), MakeKeyframe(1.0, 0));
    for (const char16_t* number : {u"0,nan", u"0,inf", u"0,x10", u"0,1e999", u""})
        EXPECT_EQ(read(0.0, number, kCurrent), MF::Keyframe<double>()) << ORX::MakeStdString(number);
    // In the form with blanks, the first field that cannot be read ends the reading, so the mode
    // stays 0 and does not become 4.
    EXPECT_EQ(read(0, u"1 x 4", 5), MakeKeyframe(1.0, 0));
    // An influence of 1.5 is out of range and throws, unlike text that is merely unreadable.
    EXPECT_THROW(read(0, u"0,0,0,0,0,1.5", kCurrent), kelcore::config::Error);

    // The two forms differ for truth values: a 1 counts as false in the current one and as true in
    // version 5, where the word true cannot be read and also costs the mode.
    EXPECT_EQ(read(true, u"0,1,4", kCurrent), MakeKeyframe(0.0, false, 4));
    EXPECT_EQ(read(true, u"0 1 4", 5), MakeKeyframe(0.0, true, 4));
    EXPECT_EQ(read(true, u"0 true 4", 5), MakeKeyframe(0.0, false));
    // A blank ends the text in version 5, so only the first word is left.
    EXPECT_EQ(read(UTF16String(), u"1 two words", 5), MakeKeyframe<UTF16String>(1.0, u"two"));
}

TEST(KeyframeSerializer, ListEndsAtItsFirstEmptyPiece)
{
    const struct {
        const char16_t* text;
        std::vector<ORX::SInt64> values;
    } cases[] = {
        {u"", {}}, {u";0,1;", {}}, {u";;", {}}, {u"0,1;;9,2", {1, 2}}, {u"9,1;0,2;9,3", {2, 1}},
    };
    for (const auto& test : cases) {
        // The set is ordered by time and keeps the first of two keyframes at the same time:
        // 9,1;0,2;9,3 gives the values 2 and 1, and the 3 is dropped.
        KeyframeSerializer<ORX::SInt64>::Set keyframes;
        KeyframeSerializer<ORX::SInt64>::ParseKeyframes(test.text, kCurrent, keyframes);
        std::vector<ORX::SInt64> values;
        for (const auto& keyframe : keyframes) values.push_back(keyframe.GetValue());
        EXPECT_EQ(values, test.values) << ORX::MakeStdString(test.text);
    }
}

} // namespace
