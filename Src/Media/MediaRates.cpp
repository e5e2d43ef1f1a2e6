#include "Media/MediaRates.h"

#include <algorithm>

#include "kelcore/Contract.h"

namespace BE {

using namespace kelmediatypes;

namespace {

constexpr FrameRate kNativeAudioRates[] = {kFrameRate_Audio8000,  kFrameRate_Audio11025, kFrameRate_Audio22050,
                                           kFrameRate_Audio32000, kFrameRate_Audio44100, kFrameRate_Audio48000,
                                           kFrameRate_Audio88200, kFrameRate_Audio96000};
constexpr int kMaxUpsampling = 16;

struct VideoRate {
    FrameRate rate;
    TimeDisplay display, dropFrameDisplay = display;
};
constexpr VideoRate kStandardVideoRates[] = {
    {kFrameRate_23976, kTimeDisplay_23976Timecode},
    {kFrameRate_Film24, kTimeDisplay_24Timecode},
    {kFrameRate_VideoPAL, kTimeDisplay_25Timecode},
    {kFrameRate_VideoNTSC, kTimeDisplay_2997NonDropTimecode, kTimeDisplay_2997DropTimecode},
    {kFrameRate_Video30, kTimeDisplay_30Timecode},
    {kFrameRate_VideoPAL_HD, kTimeDisplay_50Timecode},
    {kFrameRate_VideoNTSC_HD, kTimeDisplay_5994NonDropTimecode, kTimeDisplay_5994DropTimecode},
    {kFrameRate_Video60, kTimeDisplay_60Timecode}};

const VideoRate* FindVideoRate(const FrameRate& inRate)
{
    const auto found = std::ranges::find(kStandardVideoRates, inRate, &VideoRate::rate);
    return found == std::end(kStandardVideoRates) ? nullptr : found;
}

FrameRate FindBestNativeRate(const FrameRate& inRate)
{
    if (IsNativeAudioRate(inRate)) return inRate;
    if (inRate > kFrameRate_Audio96000)
        return inRate == FrameRate(kFrameRate_Audio88200.GetValue() * 2.0) ? kFrameRate_Audio88200
                                                                           : kFrameRate_Audio96000;

    // A whole multiple is the cleanest to resample to.
    const int hertz = int(inRate.GetValue());
    if (hertz < 1) return kFrameRate_Audio8000;
    for (const FrameRate& native : kNativeAudioRates) {
        const int nativeHertz = int(native.GetValue());
        if (native > inRate && nativeHertz % hertz == 0 && nativeHertz / hertz <= kMaxUpsampling) return native;
    }
    return *std::ranges::upper_bound(kNativeAudioRates, inRate);
}

} // namespace

bool IsNativeAudioRate(const FrameRate& inRate) { return std::ranges::count(kNativeAudioRates, inRate) != 0; }

FrameRate ChooseNativeAudioRate(const FrameRate& inRate)
{
    const FrameRate bestNativeRate = FindBestNativeRate(inRate);
    KEL_ENSURE(IsNativeAudioRate(bestNativeRate));
    return bestNativeRate;
}

bool IsStandardVideoRate(const FrameRate& inRate) { return FindVideoRate(inRate) != nullptr; }

std::optional<TimeDisplay> FindTimeDisplay(const FrameRate& inRate, bool inIsDropFrame)
{
    if (const VideoRate* const video = FindVideoRate(inRate))
        return inIsDropFrame ? video->dropFrameDisplay : video->display;
    const bool isAudio =
        inRate == kFrameRate_Audio192000 || (IsNativeAudioRate(inRate) && inRate >= kFrameRate_Audio22050);
    return isAudio ? std::optional(kTimeDisplay_AudioSamplesTimecode) : std::nullopt;
}

TimeDisplay FrameRateCode(const FrameRate& inRate, bool inIsDropFrame)
{
    return FindTimeDisplay(inRate, inIsDropFrame).value_or(kTimeDisplay_2997DropTimecode);
}

} // namespace BE
