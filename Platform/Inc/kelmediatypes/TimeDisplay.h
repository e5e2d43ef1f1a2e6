#pragma once
#include <cstdint>

namespace kelmediatypes {

// How times are shown. The codes are stored in files.
enum TimeDisplay : std::int32_t {
    kTimeDisplay_24Timecode = 100,
    kTimeDisplay_25Timecode = 101,
    kTimeDisplay_2997DropTimecode = 102,
    kTimeDisplay_2997NonDropTimecode = 103,
    kTimeDisplay_30Timecode = 104,
    kTimeDisplay_50Timecode = 105,
    kTimeDisplay_5994DropTimecode = 106,
    kTimeDisplay_5994NonDropTimecode = 107,
    kTimeDisplay_60Timecode = 108,
    kTimeDisplay_Frames = 109,
    kTimeDisplay_23976Timecode = 110,
    kTimeDisplay_16mmFeetFrames = 111,
    kTimeDisplay_35mmFeetFrames = 112,
    kTimeDisplay_AudioSamplesTimecode = 200,
    kTimeDisplay_AudioMsTimecode = 201,
    kTimeDisplay_None = 999
};

} // namespace kelmediatypes
