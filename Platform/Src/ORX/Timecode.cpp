#include "ORX/Timecode.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "kelcore/Text.h"

namespace ORX {

using namespace kelmediatypes;

namespace {

constexpr std::int64_t kFramesInTenMinutes = 17982; // with drop-frame numbers
constexpr std::int64_t kFramesInMinute = 1798;

std::int64_t WholeFramesPerSecond(const FrameRate& inRate) { return std::max(1L, std::lround(inRate.GetValue())); }

bool IsDropFrame(TimeDisplay inDisplay) { return inDisplay == kTimeDisplay_2997DropTimecode; }

} // namespace

Timecode::Timecode(const TickTime& inTime, const FrameRate& inRate, TimeDisplay inDisplay)
    : mFrame(std::max(inTime, kTime_Zero).ToFrame64(inRate)), mFramesPerSecond(WholeFramesPerSecond(inRate)),
      mIsDropFrame(IsDropFrame(inDisplay))
{}

kelcore::UTF16String Timecode::GetString() const
{
    std::int64_t number = mFrame;
    if (mIsDropFrame) {
        const std::int64_t rest = mFrame % kFramesInTenMinutes;
        number += mFrame / kFramesInTenMinutes * 18 + (rest < 2 ? 0 : (rest - 2) / kFramesInMinute * 2);
    }
    const long long seconds = number / mFramesPerSecond, frames = number % mFramesPerSecond;
    char text[100];
    const char* const format = mIsDropFrame ? "%02lld;%02lld;%02lld;%02lld" : "%02lld:%02lld:%02lld:%02lld";
    std::snprintf(text, sizeof text, format, seconds / 3600, seconds / 60 % 60, seconds % 60, frames);
    return kelcore::utility::AsciiToUTF16(text);
}

TickTime Timecode::StringToTime(const kelcore::UTF16String& inText, const FrameRate& inRate, TimeDisplay inDisplay,
                                bool)
{
    constexpr std::u16string_view kDigits = u"0123456789";
    std::uint32_t groups[4] = {}; // hours, minutes, seconds, frames
    std::u16string_view text = inText;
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
    if (IsDropFrame(inDisplay)) frame -= 2 * (minutes - minutes / 10);
    return TickTime(frame, inRate);
}

} // namespace ORX
