/*
 * Simulates hosts that play in blocks and record in cycles, and checks that TakePlaces lays each
 * recorded cycle exactly at the end of the one before. Host works out the time that a cycle
 * reports, with the roughness of its kind of clock. ExpectNoSeam then announces each played block
 * through Play before it places the cycles that arrived with it, since that is the order the test
 * relies on.
 */
#include "Audio/TakePlaces.h"

#include <cmath>
#include <gtest/gtest.h>

#include "AR/AudioBuffer.h"

namespace BE {
namespace {

using kelmediatypes::kFrameRate_Audio48000;
using kelmediatypes::TickTime;
using ORX::SInt64;
using ORX::UInt32;

constexpr SInt64 kSecond = 48000;

struct Host {
    enum Clock { kExact, kMilliseconds, kPlayingBlock, kStanding } clock;
    UInt32 cycle, block;
    SInt64 latency, loop; // 0: none
    double speed = 1;     // of the input's clock

    // What arrives now was sung to what was heard a latency ago.
    TickTime GetTime(SInt64 inCaptured, SInt64 inPlayed) const
    {
        if (clock == kStanding) return {};
        // With kPlayingBlock, all cycles that arrive during one block report the same time.
        const SInt64 sung = (clock == kPlayingBlock ? inPlayed : SInt64(double(inCaptured) / speed)) - latency;
        // Until the latency has passed the place is negative and is not folded: 1000 captured at a
        // latency of 3000 gives -2000.
        const SInt64 place = loop && sung > 0 ? sung % loop : sung;
        // Rounds down to whole milliseconds: frame 95 becomes 1 ms, which is frame 48.
        if (clock == kMilliseconds) return TickTime(std::floor(double(place) / 48) / 1000);
        return {place, kFrameRate_Audio48000};
    }
};

// Plays and records for a while. Each cycle is to lie where the one before it ends.
void ExpectNoSeam(const Host& inHost, SInt64 inLength)
{
    TakePlaces places(kFrameRate_Audio48000);
    const auto buffer = std::make_shared<AR::AudioBuffer>();
    AudioInput::Cycle cycle{buffer, kFrameRate_Audio48000, {}, 0, inHost.cycle, 0};
    std::optional<TakePlaces::Piece> last;
    SInt64 captured = 0;
    for (SInt64 played = 0, frames = 0; played < inLength; played += frames) {
        const SInt64 start = inHost.loop ? played % inHost.loop : played;
        // A block is cut at the loop's end: with a loop of 4800 and blocks of 1024, the fifth has
        // 704 frames.
        frames = inHost.loop ? std::min<SInt64>(inHost.block, inHost.loop - start) : inHost.block;
        std::vector<AudioInput::Cycle> cycles;
        // A block may bring several cycles or none. At a speed of 0.9999, ten minutes bring about
        // 2880 frames fewer than were played.
        for (; double(captured) < double(played + frames) * inHost.speed; captured += inHost.cycle) {
            cycle.time = inHost.GetTime(captured, played);
            ++cycle.serial;
            cycles.push_back(cycle);
        }
        places.Play({start, kFrameRate_Audio48000}, {start + frames, kFrameRate_Audio48000}, cycle);
        for (const AudioInput::Cycle& next : cycles) {
            const auto piece = last ? places.PlaceNext(*last, next) : places.Place(next);
            ASSERT_TRUE(piece) << "after " << captured;
            if (last) {
                // The host's time jumps back with the loop, but the places must run on.
                ASSERT_EQ(piece->start, last->GetEnd()) << "after " << captured;
            }
            last = piece;
        }
    }
}

TEST(TakePlaces, LeaveNoSeamHoweverRoughlyTheHostKnowsTheTime)
{
    const Host hosts[] = {
        {Host::kExact, 2064, 1024, 0, 4800}, // cycles of almost half a loop
        {Host::kExact, 512, 512, 3000, 70001},
        {Host::kExact, 480, 480, 0, 0, 0.9999},
        {Host::kExact, 480, 480, 1500, 70001, 1.0001},
        {Host::kMilliseconds, 64, 64, 0, 0, 0.9999},
        {Host::kMilliseconds, 512, 128, 1557, 78771, 1.0001},
        {Host::kMilliseconds, 3700, 64, 1911, 4800},
        {Host::kPlayingBlock, 1024, 1024, 0, 70001},
        {Host::kPlayingBlock, 128, 1024, 1800, 0},
        {Host::kPlayingBlock, 480, 1000, 2486, 88546},
        {Host::kStanding, 480, 1000, 0, 0},
        {Host::kStanding, 1024, 441, 0, 70001},
    };
    for (const Host& host : hosts) {
        SCOPED_TRACE(&host - hosts);
        ExpectNoSeam(host, 600 * kSecond);
    }
}

} // namespace
} // namespace BE
