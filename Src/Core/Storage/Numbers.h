#pragma once
#include <array>
#include <ctime>

#include "BE/Core/Conversion.h"
#include "BE/Core/SerializationErrors.h"
#include "Core/FiniteNumber.h"
#include "Core/StringTokenizer.h"
#include "ORX/Values.h"
#include "kelmediatypes/VideoFormat.h"

// Values that are stored as one text, several numbers joined by ",". Each type has a pair of functions; the writer,
// both readers and the archive share them.
namespace BE::Numbers {

inline std::array<ORX::SInt32, 4> Split(const ORX::ParamRect& r) { return {r.left, r.top, r.right, r.bottom}; }
inline void Join(const std::array<ORX::SInt32, 4>& n, ORX::ParamRect& r) { r = {n[0], n[1], n[2], n[3]}; }

inline std::array<ORX::SInt32, 2> Split(const ORX::ParamDimension& d) { return {d.width, d.height}; }
inline void Join(const std::array<ORX::SInt32, 2>& n, ORX::ParamDimension& d) { d = {n[0], n[1]}; }

template <class T> std::array<T, 2> Split(const ORX::ParamPoint<T>& p) { return {p.x, p.y}; }
template <class T> void Join(const std::array<T, 2>& n, ORX::ParamPoint<T>& p) { p = {n[0], n[1]}; }

using kelmediatypes::PixelAspectRatio;
inline std::array<ORX::UInt32, 2> Split(const PixelAspectRatio& r) { return {r.GetNumerator(), r.GetDenominator()}; }
inline void Join(const std::array<ORX::UInt32, 2>& n, PixelAspectRatio& r) { r.SetValue(n[0], n[1]); }

inline std::array<ORX::UInt32, 3> Split(const ORX::ParamColor& c)
{
    return {c.value & 0xFF, c.value >> 8 & 0xFF, c.value >> 16 & 0xFF};
}
inline void Join(const std::array<ORX::UInt32, 3>& n, ORX::ParamColor& c)
{
    c.value = (n[0] & 0xFF) | (n[1] & 0xFF) << 8 | (n[2] & 0xFF) << 16;
}

// The day in local time. It comes back as midnight in standard time, which is one o'clock in summer.
inline std::array<ORX::SInt32, 3> Split(const ORX::Date& d)
{
    std::tm day{};
    const std::time_t seconds = d.seconds;
    localtime_r(&seconds, &day);
    return {day.tm_year + 1900, day.tm_mon + 1, day.tm_mday};
}
inline void Join(const std::array<ORX::SInt32, 3>& n, ORX::Date& d)
{
    std::tm day{};
    day.tm_year = int(n[0] - ORX::SInt64(1900));
    day.tm_mon = ORX::UInt16(n[1]) - 1;
    day.tm_mday = ORX::UInt16(n[2]);
    std::tm midnight = day;
    d.seconds = std::mktime(&midnight);
    if (midnight.tm_hour < 12) return;
    day.tm_isdst = -1;             // Ireland's standard time is that of summer: in
    d.seconds = std::mktime(&day); // winter its midnight belongs to the day before
}

template <class T>
kelcore::UTF16String ToText(const T& inValue)
{
    kelcore::UTF16String text;
    for (const auto number : Split(inValue)) {
        if (!text.empty()) text += kDataDelimiter;
        if constexpr (std::is_same_v<decltype(+number), float>)
            text += kelcore::utility::NumberToStringGeneral(ToFinite(number));
        else
            text += kelcore::utility::NumberToString(ToFinite(number));
    }
    return text;
}

// Too few numbers throw and leave the value as it is; further ones are ignored. An empty text holds no value.
template <class T>
bool FromText(ORX::ImmutableString inKey, const kelcore::UTF16String& inText, T& outValue)
{
    if (inText.empty()) return false;
    StringTokenizer tokens(inText, kDataDelimiter, true);
    auto numbers = decltype(Split(outValue)){};
    for (auto& number : numbers) {
        const std::u16string_view token = tokens.GetNextToken();
        if (token.empty()) throw exInvalidDataFormat(inKey, inText);
        number = StringToValue<std::remove_reference_t<decltype(number)>>(token);
    }
    Join(numbers, outValue);
    return true;
}

} // namespace BE::Numbers
