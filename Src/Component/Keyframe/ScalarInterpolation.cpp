/*
 * Blends two packed colours, the neighbours of the middle keyframe in a window of at least three,
 * channel by channel and writes the result into that middle keyframe.
 */
#include "Component/ScalarInterpolation.h"

#include <algorithm>

#include "BE/Component/ColorParameter.h"

namespace BE {

void KeyframeInterpolator<ORX::UInt64>::Interpolate(Keyframe* ioKeyframes, ORX::UInt32 inCount)
{
    Keyframe& target = ioKeyframes[inCount / 2];
    const Keyframe& previous = ioKeyframes[inCount / 2 - 1];
    const Keyframe& next = ioKeyframes[inCount / 2 + 1];
    const Time start = previous.GetPosition(), end = next.GetPosition();

    target.SetTemporalModeFlags(previous.GetTemporalModeFlags());
    // Also keeps the division below from having a zero length.
    if (start == end || previous.GetTemporalInterpolationMode() == MF::kInterpolation_Hold) {
        target.SetTemporalInterpolationMode(previous.GetTemporalInterpolationMode());
        return target.SetValue(previous.GetValue());
    }
    const bool isOpen = start == kelmediatypes::kTime_Min || end == kelmediatypes::kTime_Max;
    // An open side has no usable length, so the previous colour is taken.
    const double u = isOpen ? 0.0 : std::clamp((target.GetPosition() - start) / (end - start), 0.0, 1.0);

    float from[4], to[4];
    ConvertColorParameterToValue(previous.GetValue(), from[0], from[1], from[2], from[3]);
    ConvertColorParameterToValue(next.GetValue(), to[0], to[1], to[2], to[3]);
    // A channel going from 0.2 to 0.6 gives about 0.3 at u = 0.25.
    for (int i = 0; i < 4; ++i) from[i] = float(BlendValues(from[i], to[i], u, Rounding::kToFloat));
    ORX::UInt64 color = 0;
    ConvertValueToColorParameter(from[0], from[1], from[2], from[3], color);
    // Modes other than hold are all blended evenly, whatever their ease.
    target.SetTemporalInterpolationMode(MF::kInterpolation_Linear);
    target.SetValue(color);
}

} // namespace BE
