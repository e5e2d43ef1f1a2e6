/*
 * Offers the base64 conversion of the MF library under BE, passing arguments and result codes
 * through unchanged.
 */
#include "BE/Core/BinaryText.h"

#include "MF/Base64.h"

int BE::EncodeBinaryDataToUTF8String(const MF::BinaryData& inData, kelcore::UTF8String& outText)
{
    return MF::EncodeBinaryDataToUTF8String(inData, outText);
}

int BE::DecodeBinaryDataFromUTF8String(const kelcore::UTF8String& inText, MF::BinaryData& outData)
{
    return MF::DecodeBinaryDataFromUTF8String(inText, outData);
}
