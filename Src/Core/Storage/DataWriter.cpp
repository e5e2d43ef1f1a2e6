#include "BE/Core/DataWriter.h"

#include "Core/Storage/Numbers.h"

using ORX::ImmutableString;

namespace BE {

void DataWriter::WriteString(ImmutableString inKey, const kelcore::UTF16String& inText)
{
    WriteValue(inKey, SerializeableValue<kelcore::UTF16String>(inText));
}

void DataWriter::WriteRect(ImmutableString inKey, const ORX::ParamRect& inRect)
{
    WriteString(inKey, Numbers::ToText(inRect));
}

void DataWriter::WriteByteTriple(ImmutableString inKey, const ORX::ParamColor& inColor)
{
    WriteString(inKey, Numbers::ToText(inColor));
}

void WritePixelAspectRatio(DataWriter& inWriter, ImmutableString inKey, const kelmediatypes::PixelAspectRatio& inRatio)
{
    inWriter.WriteString(inKey, Numbers::ToText(inRatio));
}

} // namespace BE
