#pragma once
#include <iosfwd>

#include "MF/Types.h"

namespace MF {

// The text holds a character that is no base64, or ends within one. The output is left empty then.
inline constexpr std::int32_t kResult_BadBase64 = std::int32_t(0xA00C0067);

// All answer 0 on success, and -1 when the stream fails. White space is passed over and the closing "=" may be missing.
struct Base64 {
    static std::int32_t Encode(const BinaryData& inData, std::ostream& inOutput);
    static std::int32_t Decode(std::istream& inInput, BinaryData& outData);
};
std::int32_t EncodeBinaryDataToUTF8String(const BinaryData& inData, kelcore::UTF8String& outText);
std::int32_t DecodeBinaryDataFromUTF8String(const kelcore::UTF8String& inText, BinaryData& outData);

} // namespace MF
