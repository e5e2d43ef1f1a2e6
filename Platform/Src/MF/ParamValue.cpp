/*
 * Turns parameter values into UTF-16 text. ParamValueText leaves the choice to the overloads of
 * Text, and the instantiations at the end make it available to other sources. A new type therefore
 * needs a line there, and an overload too unless it is an integer.
 */
#include "MF/ParamValue.h"

#include "kelcore/Text.h"

namespace MF {

namespace {

using kelcore::UTF16String;
using kelcore::utility::NumberToString;

template <std::integral T>
UTF16String Text(T inValue)
{
    return NumberToString(inValue);
}
// A bool is integral too, but a plain function is preferred to the template above, so it does not
// come out as a number.
UTF16String Text(bool inValue) { return inValue ? u"true" : u"false"; }
UTF16String Text(float inValue) { return NumberToString(double(inValue), 12); }
UTF16String Text(double inValue) { return NumberToString(inValue, 24); }
UTF16String Text(const UTF16String& inValue) { return inValue; }
UTF16String Text(const BinaryData&) { return u"BinaryData"; }
UTF16String Text(const ORX::ParamPoint<double>& inValue) { return Text(inValue.x) + u":" + Text(inValue.y); }

} // namespace

template <class T>
UTF16String ParamValueText(const T& inValue)
{
    return Text(inValue);
}

template UTF16String ParamValueText(const std::int32_t&);
template UTF16String ParamValueText(const std::uint32_t&);
template UTF16String ParamValueText(const std::int64_t&);
template UTF16String ParamValueText(const std::uint64_t&);
template UTF16String ParamValueText(const float&);
template UTF16String ParamValueText(const double&);
template UTF16String ParamValueText(const UTF16String&);
template UTF16String ParamValueText(const bool&);
template UTF16String ParamValueText(const BinaryData&);
template UTF16String ParamValueText(const ORX::ParamPoint<double>&);

} // namespace MF
