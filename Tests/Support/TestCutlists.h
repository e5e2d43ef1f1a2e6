#pragma once
#include <utility>

#include "MF/Cutlist.h"

// The part of a renderer that turns tracks into cut lists.
namespace BE::Test {

// A run of segments. Those with a preview answer MF::IPreviewRenderable.
class TestCutlist final : public MF::IRenderableCutlist {
    ORX_OBJECT(TestCutlist, MF::IRenderableCutlist, TestCutlist)
    ORX_INTERFACE_ID(TestCutlist, "3ebc5471-9bff-44c0-92d1-f14983d09c53")
    using Guid = kelcore::utility::Guid;
    using Segments = std::vector<MF::CutlistSegment>;

    explicit TestCutlist(Segments inSegments = {});

    Guid GetID() override { return mID; } // the same for the same segments
    ORX::Result GetSegment(std::uint32_t inIndex, MF::CutlistSegment& outSegment) override;
    ORX::Result GetSegmentAtTime(const kelmediatypes::TickTime& inTime, MF::CutlistSegment& outSegment) override;
    MF::ISegmentRenderableRef GetSegmentRenderable(const Guid& inSegmentID) override;

    const Segments segments;
    std::map<Guid, ORX::ORXUnknownRef> previews; // by segment ID
    std::uint32_t flags = MF::kSegmentFlag_PreviewBySourceTime;

private:
    Guid mID;
};
using TestCutlistRef = ORX::InterfaceRef<TestCutlist>;

// Makes a segment wherever something is seen, with an ID that is hashed from all that is seen there. It rebuilds only
// the range that it is given, so a change that nobody announced stays missing from its lists.
class TestCutlistFactory : public MF::IRenderableCutlistFactory {
    ORX_OBJECT(TestCutlistFactory, MF::IRenderableCutlistFactory)
public:
    using Cutlist = MF::IRenderableCutlistRef;
    using Previews = std::map<kelcore::utility::Guid, std::vector<MF::PreviewRecord>>;
    using Range = std::pair<Time, Time>;

    static TestCutlistRef BuildFromNothing(const ORX::ORXUnknownRef& inGroupOrTrack);

    ORX::Result UpdateTrackGroupCutlist(const ORX::ORXUnknownRef& inTrackGroup, const Time& inStart, const Time& inEnd,
                                        Cutlist inPrevious, Cutlist& outCutlist) override;
    ORX::Result UpdateClipTrackCutlist(const ORX::ORXUnknownRef& inClipTrack, const Time& inStart, const Time& inEnd,
                                       Cutlist inPrevious, Cutlist& outCutlist) override;
    // A segment plays the last preview that was filed under its own ID.
    ORX::Result CreateCutlistWithPreviews(const Cutlist& inCutlist, const Previews& inPreviews,
                                          Cutlist& outCutlist) override;

    // These answer a list without segments.
    ORX::Result CreateMulticamCutlist(ORX::ORXUnknownRef&, const ORX::ORXUnknownRef&, const ORX::ORXUnknownRef&,
                                      const std::map<Time, std::uint64_t>&, bool, bool, Cutlist& outCutlist) override
    {
        return Empty(outCutlist);
    }
    ORX::Result CreateClipTrackItemCutlist(const ORX::ORXUnknownRef&, Cutlist& out) override { return Empty(out); }
    ORX::Result CreateClipCutlist(const ORX::ORXUnknownRef&, Cutlist& out) override { return Empty(out); }
    ORX::Result CreateMediaContentCutlist(const ORX::ORXUnknownRef&, Cutlist& out) override { return Empty(out); }
    ORX::Result CreateVideoStreamCutlist(const ORX::ORXUnknownRef&, Cutlist& out) override { return Empty(out); }

    std::vector<Range> updates; // the ranges that it was given
    Previews lastPreviews;
    ORX::Result result = 0; // of updates and of lists with previews

private:
    static ORX::Result Empty(Cutlist& outCutlist);
};

// Installs a factory for as long as it lives.
struct CutlistHost {
    explicit CutlistHost(
        const ORX::InterfaceRef<TestCutlistFactory>& inFactory = ORX::NewInstance<TestCutlistFactory>())
        : factory(inFactory)
    {
        MF::SetCutlistFactory(factory);
    }
    ~CutlistHost() { MF::SetCutlistFactory(nullptr); }
    CutlistHost(const CutlistHost&) = delete;
    CutlistHost& operator=(const CutlistHost&) = delete;

    const ORX::InterfaceRef<TestCutlistFactory> factory;
};

} // namespace BE::Test
