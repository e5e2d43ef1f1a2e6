/*
 * Turns times into timecode text and back by way of whole frame numbers. The constructor lifts
 * negative times to zero and stores the frame; GetString splits it into hours, minutes, seconds
 * and frames. Drop-frame displays skip some numbers at each minute except every tenth, so
 * GetString adds the skipped numbers and StringToTime takes them off again.
 */
#include "ORX/Timecode.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "kelcore/Text.h"

namespace ORX {

using namespace kelmediatypes;

namespace {

// With drop-frame numbers, for each number that a minute leaves out: 29.97 leaves out two, 59.94 four.
constexpr std::int64_t kFramesInTenMinutes = 8991;
// 60 * 30 - 2 = 1798 = 899 * 2, and ten minutes give 18000 - 18 = 17982 = 8991 * 2.
constexpr std::int64_t kFramesInMinute = 899;

// Rounds 29.97 to 30. The result is at least 1, as GetString divides by it.
std::int64_t WholeFramesPerSecond(const FrameRate& inRate) { return std::max(1L, std::lround(inRate.GetValue())); }

std::int64_t DroppedPerMinute(TimeDisplay inDisplay)
{
    if (inDisplay == kTimeDisplay_2997DropTimecode) return 2;
    return inDisplay == kTimeDisplay_5994DropTimecode ? 4 : 0;
}

} // namespace

Timecode::Timecode(const TickTime& inTime, const FrameRate& inRate, TimeDisplay inDisplay)
    : mFrame(std::max(inTime, kTime_Zero).ToFrame64(inRate)), mFramesPerSecond(WholeFramesPerSecond(inRate)),
      mDroppedPerMinute(DroppedPerMinute(inDisplay))
{}

kelcore::UTF16String Timecode::GetString() const
{
    std::int64_t number = mFrame;
    if (const std::int64_t dropped = mDroppedPerMinute) {
        const std::int64_t tens = mFrame / (kFramesInTenMinutes * dropped);
        const std::int64_t rest = mFrame % (kFramesInTenMinutes * dropped);
        // The first minute of ten skips nothing and is longer by dropped. Frame 1799 gives 1797 /
        // 1798 = 0; frame 1800 gives 1, so its number is 1802, shown as 00;01;00;02.
        const std::int64_t minutes = std::max<std::int64_t>(rest - dropped, 0) / (kFramesInMinute * dropped);
        number += (tens * 9 + minutes) * dropped;
    }
    const long long seconds = number / mFramesPerSecond, frames = number % mFramesPerSecond;
    char text[100];
    const char* const format = mDroppedPerMinute ? "%02lld;%02lld;%02lld;%02lld" : "%02lld:%02lld:%02lld:%02lld";
    std::snprintf(text, sizeof text, format, seconds / 3600, seconds / 60 % 60, seconds % 60, frames);
    return kelcore::utility::AsciiToUTF16(text);
}

TickTime Timecode::StringToTime(const kelcore::UTF16String& inText, const FrameRate& inRate, TimeDisplay inDisplay,
                                bool)
{
    constexpr std::u16string_view kDigits = u"0123456789";
    std::uint32_t groups[4] = {}; // hours, minutes, seconds, frames
    std::u16string_view text = inText;
    // Filled from the right, so "12:05" means 12 seconds and 5 frames, and groups that are absent
    // stay zero.
    for (int group = 3; group >= 0; --group) {
        const std::size_t last = text.find_last_of(kDigits);
        if (last == text.npos) break;
        const std::size_t before = text.find_last_not_of(kDigits, last);
        const std::size_t first = before == text.npos ? 0 : before + 1;
        kelcore::utility::ReadNumber(text.substr(first, last + 1 - first), groups[group]);
        text = text.substr(0, first);
    }
    const std::int64_t minutes = std::int64_t(groups[0]) * 60 + groups[1];
    std::int64_t frame = (minutes * 60 + groups[2]) * WholeFramesPerSecond(inRate) + groups[3];
    // For 00;01;00;02 this takes 2 * (1 - 0) from 1802 and is back at 1800.
    frame -= DroppedPerMinute(inDisplay) * (minutes - minutes / 10);
    return TickTime(frame, inRate);
}

} // namespace ORX
