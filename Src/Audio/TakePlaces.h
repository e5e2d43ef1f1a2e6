#pragma once
#include <array>
#include <optional>

#include "Audio/AudioInput.h"

namespace BE {

// Says where in a take the cycles of the input lie, in frames of its file. A take holds what was played, in that order:
//
//     sequence     |---a---|         |--b--|         a seek, and then a loop
//     take         |---a---|--b--|--b--|--b--|
//
// A cycle goes on where the last one ended, unless its time says for sure that it lies elsewhere: hosts know that time
// exactly, in whole milliseconds, or only as the start of the block that plays, which several cycles may share. Their
// input may also have a clock of its own. A time that stands while the blocks play on tells nothing, so that the blocks
// tell where the input is.
class TakePlaces {
public:
    using Time = kelmediatypes::TickTime;
    using Rate = kelmediatypes::FrameRate;
    using Cycle = AudioInput::Cycle;

    struct Piece {
        Cycle cycle;
        ORX::SInt64 start = 0;
        ORX::SInt64 byTime = 0; // where it would start if input and output had one clock

        ORX::SInt64 GetEnd() const { return start + cycle.frameCount; }
    };

    explicit TakePlaces(const Rate& inRate) : mRate(inRate) {}

    // A block plays. The newest cycle tells a seek from blocks that a busy host left out.
    void Play(const Time& inStart, const Time& inEnd, const Cycle& inNewest);
    bool HasBegun() const { return mBlockEnd != kelmediatypes::kTime_Invalid; }
    ORX::SInt64 GetLastSeek() const { return mLastSeek; }
    ORX::SInt64 GetEnd() const { return Find(mBlockEnd); }

    bool KnowsTime() const { return mClock == kGoes; } // of the input, since it has moved
    bool HasTime(const Cycle& inCycle) const { return mClock != kStands || inCycle.time != mNewest.time; }

    // Where a time of the sequence lies since the last seek.
    ORX::SInt64 Find(const Time& inTime) const { return ToFrame(inTime + mOrigins[0]); }
    Piece Place(const Cycle& inCycle) const;

    // The next piece, if it goes on where the last one ended.
    std::optional<Piece> GoOn(const Piece& inLast, const Cycle& inNext) const;
    // The next piece, wherever it lies. None as long as the blocks may have yet to follow it there.
    std::optional<Piece> PlaceNext(const Piece& inLast, const Cycle& inNext) const;

private:
    static constexpr std::size_t kSeeks = 8;             // that the blocks may be ahead of the input
    static constexpr ORX::SInt64 kFramesPerDrift = 4000; // in which two clocks part by less than a frame

    bool IsSkip(const Time& inStart, const Cycle& inNewest) const;
    ORX::SInt64 FindNear(const Cycle& inCycle, ORX::SInt64 inPlace) const;
    ORX::SInt64 ToFrame(const Time& inTime) const;

    const Rate mRate;
    const ORX::SInt64 mRounding = Time(0.001).ToFrame64(mRate) + 1; // to milliseconds
    std::array<Time, kSeeks> mOrigins; // where in the take the sequence would begin: now, and before the last seeks
    Time mBlockEnd = kelmediatypes::kTime_Invalid;       // in the sequence
    Cycle mNewest;                                       // at the last block
    enum { kUnknown, kStands, kGoes } mClock = kUnknown; // of the input
    ORX::SInt64 mLastSeek = 0, mLongestBlock = 0;
};

} // namespace BE
