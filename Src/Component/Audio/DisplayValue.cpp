/*
 * Turns the plain number of a control into the text of its box.
 */
#include "Component/Audio/DisplayValue.h"

#include <cmath>

#include "kelcore/Text.h"

namespace BE {

namespace {

kelcore::UTF16String Format(double inNumber, bool inHasPlus = false)
{
    return (inHasPlus ? u"+" : u"") + kelcore::utility::NumberToString(inNumber, 2);
}

} // namespace

kelcore::UTF16String DisplayValue::Decibels(float inGain)
{
    // Zero is caught first, as it has no finite logarithm.
    return inGain == 0.0f ? u"-oo" : Format(20.0 * std::log10(inGain), inGain > 1.0f);
}

kelcore::UTF16String DisplayValue::Position(float inFraction)
{
    // 0.75 gives 0.25 * 200 = "+50.00"; the middle, 0.5, gets no sign.
    return Format((inFraction - 0.5f) * 200.0f, inFraction > 0.5f);
}

kelcore::UTF16String DisplayValue::Percent(float inFraction) { return Format(inFraction * 100.0f); }

} // namespace BE
