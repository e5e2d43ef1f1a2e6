#include "Audio/TakePlaces.h"

#include <algorithm>

using ORX::SInt64;

namespace BE {

static SInt64 CountFrames(const AudioInput::Cycle& inEarlier, const AudioInput::Cycle& inLater)
{
    return SInt64(inLater.serial - inEarlier.serial) * inLater.frameCount;
}

void TakePlaces::Play(const Time& inStart, const Time& inEnd, const Cycle& inNewest)
{
    if (!HasBegun()) {
        mOrigins.fill(-Time(inStart).AlignToFrame(mRate));
    } else if (inStart != mBlockEnd && !IsSkip(inStart, inNewest)) {
        mLastSeek = GetEnd();
        const Time origin = mOrigins[0] + mBlockEnd - inStart;
        std::shift_right(mOrigins.begin(), mOrigins.end(), 1);
        mOrigins[0] = origin;
    }
    // In a pause the time stands as well, but then so do the blocks.
    if (mClock != kGoes && mNewest.buffer && inNewest.serial != mNewest.serial)
        mClock = inNewest.time == mNewest.time ? kStands : kGoes;
    mBlockEnd = inEnd;
    mNewest = inNewest;
    mLongestBlock = std::max(mLongestBlock, (inEnd - inStart).ToFrame64(mRate));
}

// Unlike in a seek, the input went through that stretch too.
bool TakePlaces::IsSkip(const Time& inStart, const Cycle& inNewest) const
{
    if (inStart < mBlockEnd || !inNewest.buffer || inNewest.buffer != mNewest.buffer) return false;
    const Time cycle(inNewest.frameCount, inNewest.rate), captured(CountFrames(mNewest, inNewest), inNewest.rate);
    const Time difference = inNewest.time - mNewest.time - captured;
    return -cycle < difference && difference < cycle && inStart - mBlockEnd < captured + cycle;
}

// Without a time, the newest cycle ends with the block.
TakePlaces::Piece TakePlaces::Place(const Cycle& inCycle) const
{
    const SInt64 place =
        HasTime(inCycle) ? Find(inCycle.time) : GetEnd() - CountFrames(inCycle, mNewest) - inCycle.frameCount;
    return {inCycle, place, place};
}

std::optional<TakePlaces::Piece> TakePlaces::GoOn(const Piece& inLast, const Cycle& inNext) const
{
    if (!inNext.buffer || inNext.buffer != inLast.cycle.buffer) return {};
    const SInt64 frames = CountFrames(inLast.cycle, inNext), expected = inLast.byTime + frames;
    const SInt64 byTime = FindNear(inNext, expected), cycle = inNext.frameCount;
    const SInt64 mostEarly = std::max({cycle, mLongestBlock, mRounding});
    const SInt64 mostLate = std::max(cycle - mRounding, mRounding); // else a cycle never came
    if (byTime <= expected - mostEarly || byTime >= expected + mostLate) return {};

    // Rough times are too early, so the latest one counts, as far as the clocks allow.
    const SInt64 start = inLast.start + frames, drift = start / kFramesPerDrift - inLast.start / kFramesPerDrift;
    return Piece{inNext, start, std::max(byTime, expected - drift)};
}

std::optional<TakePlaces::Piece> TakePlaces::PlaceNext(const Piece& inLast, const Cycle& inNext) const
{
    if (!inNext.buffer) return {};
    if (const auto next = GoOn(inLast, inNext)) return next;
    const SInt64 expected = inLast.byTime + CountFrames(inLast.cycle, inNext);
    const SInt64 byTime = HasTime(inNext) ? FindNear(inNext, GetEnd()) : Place(inNext).start; // the last one may err
    const bool goesBack = byTime < inLast.byTime - mRounding; // in a pause it stands still
    const bool mayBeAhead = (goesBack ? expected : byTime) > GetEnd() - mRounding;
    if (mayBeAhead && inNext.serial == inLast.cycle.serial + 1) return {};
    return Piece{inNext, byTime, byTime};
}

SInt64 TakePlaces::FindNear(const Cycle& inCycle, SInt64 inPlace) const
{
    if (!HasTime(inCycle)) {
        const SInt64 byBlocks = Place(inCycle).start, rough = 2 * std::max<SInt64>(mLongestBlock, inCycle.frameCount);
        return std::abs(byBlocks - inPlace) < rough ? inPlace : byBlocks;
    }
    const auto distance = [&](const Time& inOrigin) { return std::abs(ToFrame(inCycle.time + inOrigin) - inPlace); };
    return ToFrame(inCycle.time + *std::ranges::min_element(mOrigins, {}, distance));
}

// The frame in which a time lies, which may be before the take.
SInt64 TakePlaces::ToFrame(const Time& inTime) const
{
    const SInt64 frame = inTime.ToFrame64(mRate);
    return inTime < Time(frame, mRate) ? frame - 1 : frame;
}

} // namespace BE
