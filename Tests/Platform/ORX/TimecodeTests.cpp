/*
 * Checks the conversion between frame numbers and timecode text in both directions. A table fixes
 * the labels around the minutes where drop timecode skips numbers, and a long run of frames then
 * has to survive the way to text and back. Shorter and untidy texts are read separately.
 */
#include <gtest/gtest.h>

#include "ORX/Timecode.h"

namespace {

using namespace kelmediatypes;
using ORX::Timecode;

TEST(Timecode, WritesAndReadsFrameNumbers)
{
    // At 29.97 drop, labels 00 and 01 are left out at each minute except every tenth, so frame
    // 1800 is labelled 00;01;00;02. Ten minutes hold 10 * 1800 - 9 * 2 = 17982 frames and an hour
    // six times that, 107892. At 59.94 four labels are left out, which gives 36000 - 36 = 35964,
    // and frame 35967 is the third after it.
    const struct {
        TimeDisplay display;
        FrameRate rate;
        std::int64_t frame;
        const char16_t* text;
    } kCases[] = {{kTimeDisplay_2997DropTimecode, kFrameRate_VideoNTSC, 1799, u"00;00;59;29"},
                  {kTimeDisplay_2997DropTimecode, kFrameRate_VideoNTSC, 1800, u"00;01;00;02"},
                  {kTimeDisplay_2997DropTimecode, kFrameRate_VideoNTSC, 17981, u"00;09;59;29"},
                  {kTimeDisplay_2997DropTimecode, kFrameRate_VideoNTSC, 17982, u"00;10;00;00"},
                  {kTimeDisplay_2997DropTimecode, kFrameRate_VideoNTSC, 107892, u"01;00;00;00"},
                  {kTimeDisplay_5994DropTimecode, kFrameRate_VideoNTSC_HD, 3599, u"00;00;59;59"},
                  {kTimeDisplay_5994DropTimecode, kFrameRate_VideoNTSC_HD, 3600, u"00;01;00;04"},
                  {kTimeDisplay_5994DropTimecode, kFrameRate_VideoNTSC_HD, 35963, u"00;09;59;59"},
                  {kTimeDisplay_5994DropTimecode, kFrameRate_VideoNTSC_HD, 35967, u"00;10;00;03"},
                  {kTimeDisplay_5994DropTimecode, kFrameRate_VideoNTSC_HD, 215784, u"01;00;00;00"},
                  {kTimeDisplay_5994NonDropTimecode, kFrameRate_VideoNTSC_HD, 3600, u"00:01:00:00"},
                  {kTimeDisplay_2997NonDropTimecode, kFrameRate_VideoNTSC, 1800, u"00:01:00:00"},
                  {kTimeDisplay_25Timecode, kFrameRate_VideoPAL, 90024, u"01:00:00:24"}};
    for (const auto& [display, rate, frame, text] : kCases) {
        const TickTime time(frame, rate);
        EXPECT_EQ(Timecode(time, rate, display).GetString(), text) << frame;
        EXPECT_EQ(Timecode::StringToTime(text, rate, display, false), time) << frame;
    }
    // Covers more than three blocks of 17982 frames, so minutes with and without skipped labels
    // both occur. The assertion stops at the first mismatch.
    for (std::int64_t frame = 0; frame < 60000; ++frame) {
        const TickTime time(frame, kFrameRate_VideoNTSC);
        const Timecode timecode(time, kFrameRate_VideoNTSC, kTimeDisplay_2997DropTimecode);
        ASSERT_EQ(
            Timecode::StringToTime(timecode.GetString(), kFrameRate_VideoNTSC, kTimeDisplay_2997DropTimecode, false),
            time);
    }
}

TEST(Timecode, TakesMissingGroupsAsZero)
{
    // Groups are filled from the right: at 25 frames a second 1:05 is 25 + 5 = 30. In the last
    // text the leading 9 and the trailing x do not count, which leaves 2 * 25 + 1 = 51.
    const struct {
        const char16_t* text;
        std::int64_t frame;
    } kCases[] = {{u"", 0}, {u"7", 7}, {u"1:05", 30}, {u"9 00:00:02:01x", 51}};
    for (const auto& [text, frame] : kCases)
        EXPECT_EQ(Timecode::StringToTime(text, kFrameRate_VideoPAL, kTimeDisplay_25Timecode, false)
                      .ToFrame64(kFrameRate_VideoPAL),
                  frame);
}

} // namespace
