#include <gtest/gtest.h>

#include <sstream>

#include "MF/Base64.h"

namespace {

TEST(Base64, EncodesAndDecodesEveryLength)
{
    MF::BinaryData bytes;
    const auto expectRoundTrip = [&](const char* inExpected) {
        std::string text;
        ASSERT_EQ(MF::EncodeBinaryDataToUTF8String(bytes, text), 0);
        if (inExpected) {
            EXPECT_EQ(text, inExpected);
        }
        std::stringstream stream;
        ASSERT_EQ(MF::Base64::Encode(bytes, stream), 0);
        EXPECT_TRUE(stream.str() == text);

        MF::BinaryData fromText{9}, fromStream{9};
        EXPECT_EQ(MF::DecodeBinaryDataFromUTF8String(text, fromText), 0);
        EXPECT_EQ(MF::Base64::Decode(stream, fromStream), 0);
        EXPECT_TRUE(fromText == bytes);
        EXPECT_TRUE(fromStream == bytes);
    };
    for (const char* expected : {"", "+w==", "+/8=", "+/9h", "+/9hAA=="}) {
        expectRoundTrip(expected);
        bytes.push_back("\xFB\xFF\x61\x00\x01"[bytes.size()]);
    }
    for (int i = 0; i < 300001; ++i) bytes.push_back(std::uint8_t(i * 7 + i / 256));
    expectRoundTrip(nullptr);
}

TEST(Base64, ReadsWhatOtherWritersMakeAndRefusesTheRest)
{
    const struct {
        const char* text;
        std::int32_t result;
        const char* bytes;
    } cases[] = {
        {" SGVs\r\nbG8h\n", 0, "Hello!"},
        {"SG\tVsbG8", 0, "Hello"},
        {"SGVsbA=\n=", 0, "Hell"},
        {"SGVs*G8=", MF::kResult_BadBase64, ""},
        {"SGVs\xC3\xA4G8=", MF::kResult_BadBase64, ""},
        {"SGVsb", MF::kResult_BadBase64, ""},
        {"SGVsbA==SGVs", MF::kResult_BadBase64, ""},
    };
    for (const auto& test : cases) {
        MF::BinaryData bytes{1, 2, 3};
        EXPECT_EQ(MF::DecodeBinaryDataFromUTF8String(test.text, bytes), test.result) << test.text;
        EXPECT_EQ(std::string(bytes.begin(), bytes.end()), test.bytes);
    }
    std::stringstream closed;
    closed.setstate(std::ios::badbit);
    MF::BinaryData bytes{1};
    EXPECT_EQ(MF::Base64::Encode(bytes, closed), -1);
    EXPECT_EQ(MF::Base64::Decode(closed, bytes), -1);
}

} // namespace
