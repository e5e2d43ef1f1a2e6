#pragma once
#include "ORX/Types.h"

namespace BE {

// Kinds of controls in which the engine makes a difference. The host gives them to parameters, and has others.
inline constexpr ORX::UInt32 kControlType_Slider = 2;
inline constexpr ORX::UInt32 kControlType_Switch = 4;
inline constexpr ORX::UInt32 kControlType_Point = 6;
inline constexpr ORX::UInt32 kControlType_Arbitrary = 9;
inline constexpr ORX::UInt32 kControlType_Ten = 10; // what it is depends on the family of the plug-in
inline constexpr ORX::UInt32 kControlType_WithSubType = 11;
// Its value counts the tracks from 1; ~0 is none. It stays when tracks come in or leave, and then means another one.
inline constexpr ORX::UInt32 kControlType_Track = 13;
inline constexpr ORX::UInt32 kControlType_TimeRemapping = 21;

} // namespace BE
