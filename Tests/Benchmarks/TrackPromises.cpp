#include <map>

#include "BE/Clip/MasterClipFactory.h"
#include "BE/Sequence/TrackFactory.h"
#include "Promise.h"
#include "Sequence/ClipTrack.h"
#include "Sequence/VideoClipTrackItem.h"
#include "Sequence/VideoTrackGroup.h"
#include "Support/TestCutlists.h"
#include "Support/TestMedia.h"
#include "Support/TestNode.h"
#include "Video/PreviewID.h"

namespace BE::Test {
namespace {

using kelcore::utility::Guid;
using kelmediatypes::kFrameRate_VideoPAL;
using kelmediatypes::TickTime;

TickTime Second(int inSeconds) { return TickTime(25 * inSeconds, kFrameRate_VideoPAL); }

// Answers a list that is ready, so that only the engine is measured.
struct ReadyFactory final : TestCutlistFactory {
    explicit ReadyFactory(int inSegments)
    {
        TestCutlist::Segments segments;
        for (int i = 0; i < inSegments; ++i) segments.push_back({Second(i), Second(i + 1), {}, Guid::CreateUnique()});
        cutlist = ORX::NewInstance<TestCutlist>(std::move(segments));
    }
    ORX::Result UpdateTrackGroupCutlist(const ORX::ORXUnknownRef&, const Time&, const Time&, Cutlist,
                                        Cutlist& outCutlist) override
    {
        outCutlist = cutlist;
        return 0;
    }
    ORX::Result CreateCutlistWithPreviews(const Cutlist&, const Previews&, Cutlist& outCutlist) override
    {
        outCutlist = cutlist;
        return 0;
    }
    TestCutlistRef cutlist;
};

// A track with a clip and a segment for each second.
struct Film : MediaHost {
    Film(int inClips, int inSegments) : ready(ORX::NewInstance<ReadyFactory>(inSegments))
    {
        const IMasterClipRef master = MasterClipFactory::CreateMasterClip({MakeMedia({.audio = kNone})}, {});
        for (int i = 0; i < inClips; ++i)
            track->AddItem(VideoClipTrackItem::Create(master->CreateVideoChildClip(0), Second(i), Second(i + 1), 0));
        group->AppendClipTrack(track);
        document->Add(group);
    }
    ~Film() { document->ClearUndoStack(); }

    const ORX::InterfaceRef<ReadyFactory> ready;
    const CutlistHost host{ready};
    const TestDocumentRef document = ORX::NewInstance<TestDocument>();
    const VideoTrackGroupRef group = VideoTrackGroup::Create(kFrameRate_VideoPAL, {}, {}, {});
    const ClipTrackRef track{TrackFactory::CreateVideoClipTrack(kFrameRate_VideoPAL)};
};

template <int kClips>
void FindItem(benchmark::State& ioState)
{
    const Film film(kClips, 0);
    for (auto _ : ioState) benchmark::DoNotOptimize(film.track->GetItemAt(kTrackItemType_Clip, Second(kClips / 3)));
}
const Promise sFind{"find the item at a time among 10,000 / 100", FindItem<10000>, FindItem<100>, 2};

template <int kClips>
void TrimAndDraw(benchmark::State& ioState)
{
    const Film film(kClips, kClips);
    const ClipTrackItemRef clip = film.track->FindClipAt(Second(kClips / 2));
    int frames = 0;
    for (auto _ : ioState) {
        const TickTime end = clip->GetStart() + TickTime(1 + ++frames % 20, kFrameRate_VideoPAL);
        film.document->ExecuteAction(ClipTrackItem::CreateTrimEndAction(clip, end));
        benchmark::DoNotOptimize(film.group->GetRenderableCutlist(true));
    }
}
const Promise sTrim{"trim one of 10,000 clips and get the cut list / 100", TrimAndDraw<10000>, TrimAndDraw<100>, 2};

template <int kSegments>
void ReportAndAsk(benchmark::State& ioState)
{
    const Film film(0, kSegments);
    const auto report = [&](int inSecond, int inStatus) {
        film.group->UpdateRenderStatus({{Second(inSecond), Second(inSecond + 1), ORX::UInt32(3 + inStatus % 2)}});
    };
    for (int i = 0; i < kSegments; ++i) report(i, i);
    std::vector<RenderStatusRange> ranges;
    int status = 0;
    for (auto _ : ioState) {
        report(kSegments / 2, ++status);
        ranges.clear();
        film.group->GetRenderStatus(Second(kSegments - 10), Second(kSegments), ranges);
        ORX::Messaging::DeliverPosted();
    }
}
const Promise sStatus{"report and ask a status among 10,000 segments / 100", ReportAndAsk<10000>, ReportAndAsk<100>,
                      2.5};

void BuildPreviewCutlist(benchmark::State& ioState)
{
    const Film film(0, 10000);
    const VideoPreviewCacheRef cache = VideoPreviewCache::Get();
    const Deprecated::IMediaRef media = MakeMedia({.audio = kNone});
    for (std::size_t i = 0; i < 10000; i += 10)
        cache->AddPreview(MakeVideoPreviewID(film.ready->cutlist->segments[i].id, {}, {}), {}, Second(1), media, u"");
    for (auto _ : ioState) {
        film.group->InvalidateAllSegments();
        benchmark::DoNotOptimize(film.group->GetRenderableCutlistWithPreviews(true));
    }
}
void LookUpSegments(benchmark::State& ioState)
{
    const TestCutlistRef cutlist = ORX::NewInstance<ReadyFactory>(10000)->cutlist;
    std::map<Guid, int> previews;
    for (std::size_t i = 0; i < 10000; i += 10) previews[cutlist->segments[i].id];
    for (auto _ : ioState)
        for (const MF::CutlistSegment& segment : cutlist->segments) benchmark::DoNotOptimize(previews.find(segment.id));
}
const Promise sPreviews{"find the previews of 10,000 segments / in a std::map", BuildPreviewCutlist, LookUpSegments, 2};

} // namespace
} // namespace BE::Test
