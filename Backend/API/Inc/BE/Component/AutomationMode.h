#pragma once
#include "ORX/Types.h"

namespace BE {

// What an audio parameter does with its control while sound plays. Any other number reads. What is recorded ends with
// the renderer, unless IComponentParamEditor::WriteAutomation has made keyframes of it. A muted clip track records no
// moves, unless it records a voice.
inline constexpr ORX::UInt32 kAutomationMode_Off = 0;   // leaves it alone, and the keyframes unheard
inline constexpr ORX::UInt32 kAutomationMode_Read = 1;  // makes it follow the keyframes
inline constexpr ORX::UInt32 kAutomationMode_Latch = 2; // records it from its first move to the last block played
inline constexpr ORX::UInt32 kAutomationMode_Touch = 3; // records it while it is held, and its way back
inline constexpr ORX::UInt32 kAutomationMode_Write = 4; // records it all the time

} // namespace BE
