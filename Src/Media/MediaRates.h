#pragma once
#include "kelmediatypes/TickTime.h"
#include "kelmediatypes/TimeDisplay.h"

namespace BE {

// The rate that the sound of a file is conformed to.
bool IsNativeAudioRate(const kelmediatypes::FrameRate& inRate);
kelmediatypes::FrameRate ChooseNativeAudioRate(const kelmediatypes::FrameRate& inRate);

bool IsStandardVideoRate(const kelmediatypes::FrameRate& inRate);

// How an importer is told to show the times of a stream.
kelmediatypes::TimeDisplay FrameRateCode(const kelmediatypes::FrameRate& inRate, bool inIsDropFrame);

} // namespace BE
