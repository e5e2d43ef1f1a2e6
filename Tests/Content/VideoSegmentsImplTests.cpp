/*
 * Checks how a provider of video segments collects invalidated ranges and hands them on when
 * flushed. The test double records each report, so the test can compare the whole list at the end.
 */
#include "Content/VideoSegmentsImpl.h"

#include <gtest/gtest.h>

namespace {

using kelmediatypes::TickTime;

struct Provider final : BE::VideoSegmentsImpl {
    ORX_BROKERED_OBJECT(Provider, BE::VideoSegmentsImpl)
public:
    ORX::ParamRect GetFrameRect() const override { return {}; }
    kelmediatypes::PixelAspectRatio GetPixelAspectRatio() const override { return {}; }
    kelmediatypes::FieldType GetFieldType() const override { return {}; }
    ORX::ORXUnknownRef GetSelfReference() override { return BE::IVideoSegmentsRef(this); }
    // The base reports through this override, so the vector shows both the ranges and how many
    // flushes led to a report.
    void SegmentsChanged(const TickTime& inStart, const TickTime& inEnd) override
    {
        reports.emplace_back(inStart, inEnd);
    }

    std::vector<std::pair<TickTime, TickTime>> reports;
};

TEST(VideoSegmentProviders, ReportAllChangesSinceTheLastFlushAsOneRange)
{
    const auto provider = ORX::NewInstance<Provider>();
    provider->Flush(false);
    // The ranges 30 to 40 and 10 to 20 become 10 to 40, with the gap between them included. The
    // flushes without a new change add nothing, and 15 to 16 is reported although it lies inside
    // the earlier range.
    provider->InvalidateRange(TickTime(30.0), TickTime(40.0));
    provider->InvalidateRange(TickTime(10.0), TickTime(20.0));
    provider->Flush(false);
    provider->Flush(false);
    provider->InvalidateRange(TickTime(15.0), TickTime(16.0));
    provider->Flush(false);
    EXPECT_EQ(provider->reports,
              (std::vector{std::pair(TickTime(10.0), TickTime(40.0)), std::pair(TickTime(15.0), TickTime(16.0))}));
}

} // namespace
