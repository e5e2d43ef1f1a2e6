#include "BE/Core/Conversion.h"

#include <clocale>
#include <gtest/gtest.h>
#include <limits>

#include "BE/Core/Keys.h"
#include "BE/Core/SerializeableValue.h"
#include "Core/Storage/Numbers.h"
#include "Core/StringTokenizer.h"

namespace {

using namespace BE;

// Runs under a decimal comma where the system has such a locale.
struct Texts : testing::Test {
    Texts() { std::setlocale(LC_ALL, "de_DE.UTF-8"); }
    ~Texts() override { std::setlocale(LC_ALL, "C"); }
};

template <class T>
T Read(std::string_view inText)
{
    T value{};
    Conversion::Result(inText, value);
    return value;
}

TEST_F(Texts, BecomeValues)
{
    EXPECT_EQ(Read<ORX::SInt32>("99999999999"), 2147483647);
    EXPECT_EQ(Read<ORX::SInt32>("-99999999999"), -2147483647 - 1);
    EXPECT_EQ(Read<ORX::SInt32>(" \t+12abc"), 12);
    EXPECT_EQ(Read<ORX::SInt32>("2.5e3"), 2);
    EXPECT_EQ(Read<ORX::SInt32>("- 1"), 0);
    EXPECT_EQ(Read<ORX::UInt32>("-1"), 4294967295u);
    EXPECT_EQ(Read<ORX::UInt32>("-99999999999"), 4294967295u);
    EXPECT_EQ(Read<ORX::SInt64>("-9223372036854775809"), std::numeric_limits<ORX::SInt64>::min());
    EXPECT_EQ(Read<ORX::UInt64>("18446744073709551616"), 18446744073709551615u);
    EXPECT_EQ(Read<ORX::UInt8>("300"), 44);
    EXPECT_EQ(Read<ORX::SInt8>("200"), -56);
    EXPECT_EQ(Read<ORX::UInt16>("70000"), 4464);
    EXPECT_EQ(Read<double>("2.5e3"), 2500.0);
    EXPECT_EQ(Read<double>("1,5"), 1.0);
    EXPECT_EQ(Read<float>(" 0.5x"), 0.5f);
    EXPECT_EQ(Read<double>(""), 0.0);
    EXPECT_TRUE(Read<bool>("true"));
    for (const char* text : {"TRUE", "1", " true", "true ", ""}) EXPECT_FALSE(Read<bool>(text)) << text;
}

TEST_F(Texts, AreMadeOfValues)
{
    EXPECT_EQ(ValueToUTF8(ORX::SInt8(-1)), "-1");
    EXPECT_EQ(ValueToUTF8(ORX::UInt8(200)), "200");
    EXPECT_EQ(ValueToUTF8(std::numeric_limits<ORX::SInt64>::min()), "-9223372036854775808");
    EXPECT_EQ(ValueToUTF8(0.1f), "0.100000001490");
    EXPECT_EQ(ValueToUTF8(0.5), "0.500000000000000000000000");
    EXPECT_EQ(ValueToUTF8(std::numeric_limits<double>::lowest()).size(), 1u + 309 + 1 + 24);
    EXPECT_EQ(ValueToString(true), u"true");
    EXPECT_EQ(StringToValue<float>(u"7.5 and more"), 7.5f);
    EXPECT_EQ(StringToValue<int>(u"none"), 0);
}

template <class T>
void ExpectInfinitiesReadBackAsTheLargestNumbers()
{
    using Limits = std::numeric_limits<T>;
    EXPECT_EQ(Read<T>(ValueToUTF8(Limits::infinity())), Limits::max());
    EXPECT_EQ(Read<T>(ValueToUTF8(-Limits::infinity())), Limits::lowest());

    ORX::ParamPoint<T> point;
    Numbers::FromText({}, Numbers::ToText(ORX::ParamPoint<T>{Limits::infinity(), -Limits::infinity()}), point);
    EXPECT_GT(point.x, Limits::max() * 0.999); // a point of floats keeps six digits
    EXPECT_EQ(point.y, -point.x);
}

TEST_F(Texts, OfInfinitiesReadBackAsTheLargestNumbers)
{
    ExpectInfinitiesReadBackAsTheLargestNumbers<float>();
    ExpectInfinitiesReadBackAsTheLargestNumbers<double>();
}

TEST(SerializeableValue, TakesValuesOfItsOwnTypeAlone)
{
    const SerializeableValue<ORX::SInt32> number(42);
    SerializeableValue<ORX::SInt32> other;
    const auto clone = number.Clone();
    other.Assign(*clone);
    EXPECT_EQ(other.GetValue(), 42);
    EXPECT_EQ(clone->GetTypeName(), u"sint32");
    EXPECT_THROW(other.Assign(SerializeableValue<ORX::UInt32>(1)), exSerializeableTypeMismatch);
}

TEST(StringTokenizer, SplitsAtAnySeparatorAndSkipsRunsOfASingleOne)
{
    const struct {
        std::u16string_view text, separators;
        bool skip;
        std::vector<std::u16string_view> tokens;
    } cases[] = {
        {u"a+b", u"+", true, {u"a", u"b"}},         {u"a++b++", u"+", true, {u"a", u"b"}},
        {u"a++b+", u"+", false, {u"a", u"", u"b"}}, {u"+a", u"+", true, {u"", u"a"}},
        {u"a;,b", u",;", true, {u"a", u"", u"b"}},  {u"", u"+", true, {u""}},
    };
    for (const auto& [text, separators, skip, tokens] : cases) {
        StringTokenizer tokenizer(text, separators, skip);
        for (const std::u16string_view token : tokens) EXPECT_EQ(tokenizer.GetNextToken(), token);
        EXPECT_TRUE(tokenizer.GetNextToken().empty());
        EXPECT_TRUE(tokenizer.GetNextToken().empty());
    }
}

TEST(Keys, AreMadeOfTextsAndNumbers)
{
    const auto track = ORX::ImmutableString::CreateStatic("Track");
    EXPECT_EQ(CreateKeyWithIndex(track, 0), CreateKey(u"Track0"));
    EXPECT_EQ(CreateKeyWithIndex(track, 4294967295u), CreateKey(u"Track4294967295"));
    EXPECT_EQ(CreateKeyWithSuffix(track, ""), track);
}

} // namespace
