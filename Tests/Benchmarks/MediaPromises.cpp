/*
 * Times how long offline media take to come online after a load, and compares two counts of them.
 * Each round builds its media with the clock stopped, runs the clock for the pass and the wait,
 * and stops it again to tear down.
 */
#include "Core/PostProcessContext.h"
#include "Media/IMediaPrivate.h"
#include "Promise.h"
#include "Support/LoadSupport.h"
#include "Support/TestMedia.h"

namespace BE::Test {

namespace {

// From the pass after a load until the last media is online.
void Relink(benchmark::State& ioState, int inCount)
{
    for (auto _ : ioState) {
        ioState.PauseTiming();
        {
            // This block ends while the clock is stopped, so freeing the host and the media is not
            // counted.
            const MediaHost host;
            std::vector<Deprecated::IMediaRef> media(inCount);
            std::ranges::generate(media, [] { return MakeOfflineMedia(); });
            const IProjectLoadSupportRef loadSupport = ORX::NewInstance<HostLoadSupport>();
            PostProcessContext context;
            ioState.ResumeTiming();
            for (const auto& one : media) IMediaPrivateRef(one)->PostLoad(loadSupport, context, false);
            for (const auto& one : media) DeliverUntil([&] { return !one->IsOffline(); });
            ioState.PauseTiming();
        }
        ioState.ResumeTiming();
    }
}
void Relink10000(benchmark::State& ioState) { Relink(ioState, 10000); }
void Relink1000(benchmark::State& ioState) { Relink(ioState, 1000); }
const Promise sRelinking{"relink 10,000 media / 1,000", Relink10000, Relink1000, 12};

} // namespace

} // namespace BE::Test
