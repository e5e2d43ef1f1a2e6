#include <gtest/gtest.h>

#include "MF/PixelAspect.h"
#include "MF/TimeTransform.h"

namespace {

using kelmediatypes::PixelAspectRatio;
using kelmediatypes::TickTime;

TEST(TimeTransform, RunsBackwardsAtNegativeRates)
{
    const auto transform = MF::CreateTimeTransform(TickTime(10.0), -2.0, TickTime(0.0), TickTime(10.0));
    EXPECT_EQ(transform->MapTime(TickTime(1.5), false), TickTime(7.0));
    EXPECT_EQ(transform->UnmapTime(TickTime(7.0), false), TickTime(1.5));
    EXPECT_EQ(transform->MapTime(TickTime(6.0), false), TickTime(0.0));
    const MF::ITimeTransformDataRef data(transform);
    EXPECT_EQ(data->GetOrigin(), TickTime(10.0));
    EXPECT_EQ(data->GetRate(), -2.0);
}

TEST(PixelAspect, RatiosAreCorrectedOnce)
{
    for (const PixelAspectRatio older :
         {PixelAspectRatio(9, 10), {6, 5}, {16, 15}, {64, 45}, {1, 1}, {948, 1000}, {0, 0}}) {
        const PixelAspectRatio corrected = MF::CorrectedPixelAspectRatio(older);
        EXPECT_EQ(MF::CorrectedPixelAspectRatio(corrected), corrected);
    }
    EXPECT_EQ(MF::CorrectedPixelAspectRatio({9, 10}), PixelAspectRatio(10, 11));
}

TEST(PixelAspect, FramesComeBackFromSquarePixels)
{
    const ORX::ParamRect frame{10, 0, 730, 480};
    const ORX::ParamRect square = MF::AdjustPixelAspectRectToSquarePixelRect(frame, {10, 11});
    EXPECT_EQ(square, (ORX::ParamRect{10, 0, 665, 480}));
    EXPECT_EQ(MF::AdjustSquarePixelRectToPixelAspectRect(square, {10, 11}), frame);
    EXPECT_EQ(MF::AdjustPixelAspectRectToSquarePixelRect(frame, {}), frame);
}

} // namespace
