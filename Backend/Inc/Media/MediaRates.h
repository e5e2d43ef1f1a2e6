#pragma once
#include <optional>

#include "kelmediatypes/TickTime.h"
#include "kelmediatypes/TimeDisplay.h"

namespace BE {

// The rate that the sound of a file is conformed to.
bool IsNativeAudioRate(const kelmediatypes::FrameRate& inRate);
kelmediatypes::FrameRate ChooseNativeAudioRate(const kelmediatypes::FrameRate& inRate);

bool IsStandardVideoRate(const kelmediatypes::FrameRate& inRate);

// How the times of a stream are counted; nothing for a rate that has no timecode. An importer is always told one.
std::optional<kelmediatypes::TimeDisplay> FindTimeDisplay(const kelmediatypes::FrameRate& inRate, bool inIsDropFrame);
kelmediatypes::TimeDisplay FrameRateCode(const kelmediatypes::FrameRate& inRate, bool inIsDropFrame);

} // namespace BE
