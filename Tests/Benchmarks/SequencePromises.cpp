#include <algorithm>
#include <deque>

#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "Promise.h"
#include "Support/TestMedia.h"
#include "Support/Timeline.h"

namespace BE {
namespace {

using kelmediatypes::TickTime;

// Linked pairs of a second each on the first tracks, and under each a sound without a link.
struct Film {
    explicit Film(int inCount)
    {
        Stage& stage = scene.GetStage();
        Test::LayClips(sequence, stage.MakeFixture(NewClips(inCount)), 0, 0);
        Test::LayClips(sequence, stage.MakeFixture({.count = inCount, .hasVideo = false}), 0, 1);
    }
    ClipTrackRef Track(const kelcore::utility::Guid& inMediaType, ORX::UInt64 inIndex) const
    {
        return ClipTrackRef(sequence->GetTrackGroup(inMediaType)->GetClipTrack(inIndex));
    }

    Scene scene;
    const SequenceRef sequence = Test::MakeEmptyTimeline(2);
};

// 10,000 pairs in films of one length, which take turns. A short film alone would stay in the processor's cache, and
// the ratio would tell the size of that, not how the work grows.
struct Films : Test::MediaHost {
    explicit Films(int inCount)
    {
        for (int pairs = 0; pairs < 10000; pairs += inCount) all.emplace_back(inCount);
    }
    Film& Next() { return all[turn++ % all.size()]; }

    std::deque<Film> all;
    std::size_t turn = 0;
};

// The same number of places in the middle, where a user works.
template <int kCount>
void FindItems(benchmark::State& ioState)
{
    const Test::MediaHost host;
    const Film film(kCount);
    const ClipTrackRef track = film.Track(kMediaType_Video, 0);
    for (auto _ : ioState)
        for (int i = -25; i < 25; ++i)
            benchmark::DoNotOptimize(track->GetItemAt(kTrackItemType_Clip, TickTime(kCount / 2 + i + 0.5)));
}
const Promise sFindItem{"find the item at a time among 10,000 pairs / 100", FindItems<10000>, FindItems<100>, 2.0};

template <int kCount, ORX::UInt64 kTrack>
void FindLinks(benchmark::State& ioState)
{
    const Test::MediaHost host;
    const Film film(kCount);
    std::vector<ITrackItemRef> items;
    film.Track(kMediaType_Audio, kTrack)
        ->GetItemsInRange(kTrackItemType_Clip, TickTime(kCount / 2 - 25.0), TickTime(kCount / 2 + 25.0), items);
    for (auto _ : ioState)
        for (const ITrackItemRef& item : items) benchmark::DoNotOptimize(film.sequence->GetLink(item, true));
}
const Promise sFindLink{"find the link of an item among 10,000 pairs / 100", FindLinks<10000, 0>, FindLinks<100, 0>,
                        2.0};
const Promise sFindNoLink{"find that an item has no link among 10,000 pairs / 100", FindLinks<10000, 1>,
                          FindLinks<100, 1>, 2.0};

ITrackItemSelectionRef SelectPairs(const Film& inFilm)
{
    const ITrackItemSelectionRef selection = TrackItemSelectionFactory::CreateSelection();
    std::vector<ITrackItemRef> items;
    inFilm.Track(kMediaType_Video, 0)->CollectItems(items);
    for (const ITrackItemRef& item : items) selection->AddLink(inFilm.sequence->GetLink(item, true));
    return selection;
}

template <int kCount>
void SelectAll(benchmark::State& ioState)
{
    Films films(kCount);
    for (auto _ : ioState) benchmark::DoNotOptimize(SelectPairs(films.Next()));
}
const Promise sSelectAll{"select all of 10,000 pairs / 1,000", SelectAll<10000>, SelectAll<1000>, 15.0};

template <int kCount>
void DropLocked(benchmark::State& ioState)
{
    Films films(kCount);
    for (const Film& film : films.all) film.Track(kMediaType_Video, 0)->SetLocked(true);
    std::vector<ITrackItemSelectionRef> selections(films.all.size());
    for (auto _ : ioState) {
        const std::size_t index = films.turn++ % selections.size();
        if (index == 0) {
            ioState.PauseTiming();
            std::ranges::transform(films.all, selections.begin(), SelectPairs);
            ioState.ResumeTiming();
        }
        films.all[index].sequence->RemoveLockedItems(selections[index]);
    }
}
const Promise sDropLocked{"drop the locked half of 10,000 selected pairs / 1,000", DropLocked<10000>, DropLocked<1000>,
                          15.0};

template <int kCount>
void CopyFilm(benchmark::State& ioState)
{
    Films films(kCount);
    // A copy lives until the next turn of its film, or a short one would be made in the same warm memory every time.
    std::deque<ISequenceRef> copies;
    for (const Film& film : films.all) copies.push_back(film.sequence->CreateCopy());
    for (auto _ : ioState) {
        copies.pop_front();
        copies.push_back(films.Next().sequence->CreateCopy());
    }
}
const Promise sCopy{"copy a sequence of 10,000 pairs / 1,000", CopyFilm<10000>, CopyFilm<1000>, 15.0};

template <int kCount>
void FillScene(benchmark::State& ioState)
{
    const Test::MediaHost host;
    std::deque<Scene> scenes;
    for (auto _ : ioState) scenes.emplace_back().Filled(1, kCount);
}
const Promise sFill{"fill a scene with 10,000 pairs / 1,000", FillScene<10000>, FillScene<1000>, 15.0};

template <int kCount>
void PaintFilm(benchmark::State& ioState)
{
    Films films(kCount);
    for (auto _ : ioState) {
        Film& film = films.Next();
        benchmark::DoNotOptimize(film.scene.GetStage().GetPainter().Print(ISequenceRef(film.sequence)));
    }
}
const Promise sPicture{"the picture of 10,000 pairs / 1,000", PaintFilm<10000>, PaintFilm<1000>, 15.0};

} // namespace
} // namespace BE
