#pragma once
#include "kelcore/String.h"
#include "kelmediatypes/TickTime.h"
#include "kelmediatypes/TimeDisplay.h"

namespace ORX {

// A time as hours, minutes, seconds and frames: "00:00:59:29", or "00;00;59;29" with drop-frame numbers, which leave
// out 00 and 01 in every minute that is no multiple of ten, so that they keep up with the clock at 29.97 frames per
// second. At 59.94 they leave out 00 to 03.
class Timecode {
public:
    Timecode(const kelmediatypes::TickTime& inTime, const kelmediatypes::FrameRate& inRate,
             kelmediatypes::TimeDisplay inDisplay);
    kelcore::UTF16String GetString() const;

    // Takes the last four groups of digits, whatever stands between them; missing groups count as 0.
    static kelmediatypes::TickTime StringToTime(const kelcore::UTF16String& inText,
                                                const kelmediatypes::FrameRate& inRate,
                                                kelmediatypes::TimeDisplay inDisplay, bool inUnused);

private:
    std::int64_t mFrame;
    std::int64_t mFramesPerSecond;
    std::int64_t mDroppedPerMinute;
};

} // namespace ORX
