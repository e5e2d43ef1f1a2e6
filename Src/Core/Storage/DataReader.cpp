/*
 * Builds typed reads on top of ReadValue. Rectangles, points, colors, ratios and dates are stored
 * as one text, which ReadNumbers fetches and Numbers::FromText takes apart, while a time is stored
 * as ticks. A result of 0 means success.
 */
#include "BE/Core/DataReader.h"

#include "Core/Storage/Numbers.h"

using ORX::ImmutableString;
using ORX::ParamPoint;
using ORX::Result;
using kelmediatypes::PixelAspectRatio;

namespace BE {

namespace {

template <class T>
Result ReadNumbers(DataReader& inReader, ImmutableString inKey, T& ioValue)
{
    kelcore::UTF16String text;
    // The result is not needed: when no text arrives it is FromText that decides. A missing key
    // and a text that cannot be parsed thus both end as kResult_KeyNotFound.
    inReader.ReadString(inKey, text);
    return Numbers::FromText(inKey, text, ioValue) ? 0 : kResult_KeyNotFound;
}

} // namespace

Result DataReader::ReadRect(ImmutableString inKey, ORX::ParamRect& ioValue)
{
    return ReadNumbers(*this, inKey, ioValue);
}
Result DataReader::ReadPoint(ImmutableString inKey, ParamPoint<ORX::SInt32>& ioValue)
{
    return ReadNumbers(*this, inKey, ioValue);
}
Result DataReader::ReadDimension(ImmutableString inKey, ORX::ParamDimension& ioValue)
{
    return ReadNumbers(*this, inKey, ioValue);
}
Result DataReader::ReadFPoint32(ImmutableString inKey, ParamPoint<float>& ioValue)
{
    return ReadNumbers(*this, inKey, ioValue);
}
Result DataReader::ReadFPoint64(ImmutableString inKey, ParamPoint<double>& ioValue)
{
    return ReadNumbers(*this, inKey, ioValue);
}
Result DataReader::ReadColor(ImmutableString inKey, ORX::ParamColor& ioValue)
{
    return ReadNumbers(*this, inKey, ioValue);
}
Result DataReader::ReadPAR(ImmutableString inKey, PixelAspectRatio& ioValue)
{
    return ReadNumbers(*this, inKey, ioValue);
}
Result DataReader::ReadDate(ImmutableString inKey, ORX::Date& ioValue) { return ReadNumbers(*this, inKey, ioValue); }

Result DataReader::ReadPixelAspectRatio(ImmutableString inKey, PixelAspectRatio& ioValue)
{
    const Result result = ReadPAR(inKey, ioValue);
    // Cuts the denominator to 16 bits, so 65546 would become 10. ReadPAR gives it uncut.
    if (result == 0) ioValue = {ioValue.GetNumerator(), ORX::UInt16(ioValue.GetDenominator())};
    return result;
}

Result DataReader::ReadString(ImmutableString inKey, kelcore::UTF16String& ioText)
{
    // Starts with the caller's text, which is copied back whatever the result, so a default
    // survives if ReadValue leaves the value alone.
    SerializeableValue value(ioText);
    const Result result = ReadValue(inKey, value);
    ioText = value.GetValue();
    return result;
}

Result DataReader::ReadTime(ImmutableString inKey, kelmediatypes::TickTime& ioTime)
{
    // The caller's time goes in as ticks and comes back the same way, so it too can serve as a
    // default.
    SerializeableValue<ORX::SInt64> value(ioTime.GetTicks());
    const Result result = ReadValue(inKey, value);
    ioTime = kelmediatypes::TickTime::TicksToTime(value.GetValue());
    return result;
}

} // namespace BE
