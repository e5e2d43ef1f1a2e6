#include "BE/Core/DataWriter.h"

#include "Numbers.h"

namespace BE {

void DataWriter::WriteString(ORX::ImmutableString inKey, const kelcore::UTF16String& inText)
{
    WriteValue(inKey, SerializeableValue<kelcore::UTF16String>(inText));
}

void DataWriter::WriteRect(ORX::ImmutableString inKey, const ORX::ParamRect& inRect)
{
    WriteString(inKey, Numbers::ToText(inRect));
}

void DataWriter::WriteByteTriple(ORX::ImmutableString inKey, const ORX::ParamColor& inColor)
{
    WriteString(inKey, Numbers::ToText(inColor));
}

void WritePixelAspectRatio(DataWriter& inWriter, ORX::ImmutableString inKey, const kelmediatypes::PixelAspectRatio& inRatio)
{
    inWriter.WriteString(inKey, Numbers::ToText(inRatio));
}

} // namespace BE
