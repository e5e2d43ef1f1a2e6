/*
 * Reads keyframes from text in the formats of several versions. Up to kLastVersionWithBlanks the
 * values stand between blanks and go through the Take overloads; later versions go through
 * KeyframeTextReader, with or without ease. ParseKeyframes splits a list, has ParseKeyframe read
 * each entry, and converts the speeds of the one version that stored them doubled.
 */
#include "Component/KeyframeSerializer.h"

#include "kelcore/Text.h"

namespace BE {

namespace {

constexpr std::u16string_view kBlanks = u" \t\n\v\f\r";
constexpr ORX::UInt32 kLastVersionWithBlanks = 5;
constexpr ORX::UInt32 kVersionWithoutEase = 6;
constexpr ORX::UInt32 kVersionWithDoubleSpeed = 7;

// Takes a value off the front of a text whose values have blanks between them.
template <class Number>
bool Take(std::u16string_view& ioText, Number& outValue)
{
    // Stays zero if ReadNumber does not set it, so that no text is cut off then.
    std::size_t length = 0;
    const bool isRead = kelcore::utility::ReadNumber(ioText, outValue, &length);
    ioText.remove_prefix(length);
    return isRead;
}
// Accepts just 0 and 1. Another number, such as 2, gives false and counts as unreadable, which
// ends the chain in ParseValuesBetweenBlanks.
bool Take(std::u16string_view& ioText, bool& outValue)
{
    ORX::SInt32 number = 0;
    const bool isRead = Take(ioText, number) && (number == 0 || number == 1);
    outValue = isRead && number == 1;
    return isRead;
}
bool Take(std::u16string_view& ioText, kelcore::UTF16String& outValue)
{
    // The search gives npos when only blanks are left, and remove_prefix must not go past the end,
    // hence the minimum. A string read this way cannot contain blanks, and an empty one counts as
    // unreadable.
    ioText.remove_prefix(std::min(ioText.find_first_not_of(kBlanks), ioText.size()));
    outValue = ioText.substr(0, ioText.find_first_of(kBlanks));
    ioText.remove_prefix(outValue.size());
    return !outValue.empty();
}

// After a value that cannot be read the rest is zero.
template <class T>
MF::Keyframe<T> ParseValuesBetweenBlanks(std::u16string_view inText)
{
    double seconds = 0.0;
    T value{};
    ORX::UInt32 mode = 0;
    // The && chain fixes the order and stops at the first failure. "2.5 7 1" gives 2.5 seconds,
    // the value 7 and the mode 1.
    Take(inText, seconds) && Take(inText, value) && Take(inText, mode);

    MF::Keyframe<T> keyframe;
    keyframe.SetPosition(kelmediatypes::TickTime(seconds));
    keyframe.SetValue(value);
    keyframe.SetTemporalInterpolationMode(mode);
    return keyframe;
}

// Brings speeds to the scale that BezierSegment expects, which multiplies them by 2 itself: a
// stored 6 becomes 3. Linear keyframes also lose their influence, since BezierSegment counts them
// among those with handles.
void HalveSpeeds(MF::KeyframeBase& ioKeyframe)
{
    for (const ORX::UInt32 direction : {MF::kfDirection_Incoming, MF::kfDirection_Outgoing}) {
        MF::TemporalEaseData& ease = ioKeyframe.GetTemporalEase(direction);
        ease.SetSpeed(ease.GetSpeed() / 2.0);
        if (ioKeyframe.GetTemporalInterpolationMode() == MF::kInterpolation_Linear) ease.SetInfluence(0.0);
    }
}

} // namespace

template <class T, Decimals kDecimals>
MF::Keyframe<T> KeyframeSerializer<T, kDecimals>::ParseKeyframe(std::u16string_view inText, ORX::UInt32 inVersion)
{
    if (inVersion <= kLastVersionWithBlanks) return ParseValuesBetweenBlanks<T>(inText);
    Keyframe keyframe;
    KeyframeTextReader reader(inText);
    reader.ReadValue(keyframe);
    // Fields are read in sequence, so the ease can only come after the value. Without it the
    // keyframe keeps the ease it was constructed with.
    if (inVersion != kVersionWithoutEase) reader.ReadEase(keyframe);
    return keyframe;
}

template <class T, Decimals kDecimals>
void KeyframeSerializer<T, kDecimals>::ParseKeyframes(std::u16string_view inText, ORX::UInt32 inVersion,
                                                      Set& ioKeyframes)
{
    ReadKeyframeList(inText, ioKeyframes, [inVersion](std::u16string_view inKeyframe) {
        Keyframe keyframe = ParseKeyframe(inKeyframe, inVersion);
        if (inVersion == kVersionWithDoubleSpeed) HalveSpeeds(keyframe);
        return keyframe;
    });
}

// The templates are defined in this source file, so a type used elsewhere must be listed here or
// the program will not link.
template struct KeyframeSerializer<ORX::SInt32>;
template struct KeyframeSerializer<ORX::UInt32>;
template struct KeyframeSerializer<ORX::SInt64>;
template struct KeyframeSerializer<ORX::UInt64>;
template struct KeyframeSerializer<float>;
template struct KeyframeSerializer<double>;
template struct KeyframeSerializer<double, Decimals::kAll>;
template struct KeyframeSerializer<bool>;
template struct KeyframeSerializer<kelcore::UTF16String>;

} // namespace BE
