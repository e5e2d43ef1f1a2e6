#pragma once
#include "BE/Export.h"
#include "MF/Types.h"

namespace BE {

// Binary data as base64 text. Both answer 0, or a negative result.
BE_EXPORT int EncodeBinaryDataToUTF8String(const MF::BinaryData& inData, kelcore::UTF8String& outText);
BE_EXPORT int DecodeBinaryDataFromUTF8String(const kelcore::UTF8String& inText, MF::BinaryData& outData);

} // namespace BE
