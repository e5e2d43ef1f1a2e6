#include "BE/Core/DataReader.h"

#include "Numbers.h"

namespace BE {

namespace {

template <class T>
ORX::Result ReadNumbers(DataReader& inReader, ORX::ImmutableString inKey, T& ioValue)
{
    kelcore::UTF16String text;
    inReader.ReadString(inKey, text);
    return Numbers::FromText(inKey, text, ioValue) ? 0 : kResult_KeyNotFound;
}

} // namespace

ORX::Result DataReader::ReadRect(ORX::ImmutableString inKey, ORX::ParamRect& ioRect) { return ReadNumbers(*this, inKey, ioRect); }
ORX::Result DataReader::ReadPoint(ORX::ImmutableString inKey, ORX::ParamPoint<ORX::SInt32>& ioPoint) { return ReadNumbers(*this, inKey, ioPoint); }
ORX::Result DataReader::ReadDimension(ORX::ImmutableString inKey, ORX::ParamDimension& ioDimension) { return ReadNumbers(*this, inKey, ioDimension); }
ORX::Result DataReader::ReadFPoint32(ORX::ImmutableString inKey, ORX::ParamPoint<float>& ioPoint) { return ReadNumbers(*this, inKey, ioPoint); }
ORX::Result DataReader::ReadFPoint64(ORX::ImmutableString inKey, ORX::ParamPoint<double>& ioPoint) { return ReadNumbers(*this, inKey, ioPoint); }
ORX::Result DataReader::ReadColor(ORX::ImmutableString inKey, ORX::ParamColor& ioColor) { return ReadNumbers(*this, inKey, ioColor); }
ORX::Result DataReader::ReadPAR(ORX::ImmutableString inKey, kelmediatypes::PixelAspectRatio& ioRatio) { return ReadNumbers(*this, inKey, ioRatio); }
ORX::Result DataReader::ReadDate(ORX::ImmutableString inKey, ORX::Date& ioDate) { return ReadNumbers(*this, inKey, ioDate); }

ORX::Result DataReader::ReadPixelAspectRatio(ORX::ImmutableString inKey, kelmediatypes::PixelAspectRatio& ioRatio)
{
    const ORX::Result result = ReadPAR(inKey, ioRatio);
    if (result == 0) ioRatio = {ioRatio.GetNumerator(), ORX::UInt16(ioRatio.GetDenominator())};
    return result;
}

ORX::Result DataReader::ReadString(ORX::ImmutableString inKey, kelcore::UTF16String& ioText)
{
    SerializeableValue value(ioText);
    const ORX::Result result = ReadValue(inKey, value);
    ioText = value.GetValue();
    return result;
}

ORX::Result DataReader::ReadTime(ORX::ImmutableString inKey, kelmediatypes::TickTime& ioTime)
{
    SerializeableValue<ORX::SInt64> value(ioTime.GetTicks());
    const ORX::Result result = ReadValue(inKey, value);
    ioTime = kelmediatypes::TickTime::TicksToTime(value.GetValue());
    return result;
}

} // namespace BE
