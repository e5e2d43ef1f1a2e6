#pragma once
#include <span>

#include "AR/AudioRendererFactory.h"
#include "Clock.h"
#include "Samples.h"

namespace AR {

// The parameters of one processor. Live ones take a step for each block, which may record automation. Render copies
// are read on the grid, so their sound is the same for all sizes of block.
class ParamReader {
public:
    using Values = std::span<const float>; // a switch is 0 or 1

    // inNeutral has the value of each parameter that is missing; further parameters are not read.
    ParamReader(const IAudioRenderContextRef& inContext, const FrameRate& inRate, const RenderableParams& inParams,
                std::vector<float> inNeutral, std::optional<std::size_t> inSwitchIndex = {});
    ParamReader(const ParamReader& inOther); // reads render copies
    ParamReader& operator=(const ParamReader&) = delete;
    ~ParamReader();

    bool IsLive() const { return mIsLive; }
    void Prepare();
    void Reset();
    void Finish();

    // Calls inUse(ramp, from, to) for the stretches of a block, with what inToGains makes of the values at both ends.
    // A live ramp goes on from the last frame of the block before, which ioLast remembers, to that of this one.
    template <class Gains, class ToGains, class Use>
    void ForEachRamp(const Clock& inClock, UInt32 inFrames, std::optional<Gains>& ioLast, const ToGains& inToGains,
                     const Use& inUse)
    {
        if (mIsLive) {
            const Values start = ReadBlock(inClock, inFrames);
            const UInt32 step = ioLast ? 1 : 0;
            if (!ioLast) ioLast = inToGains(start);
            const Gains gains = inToGains(ReadLastFrame(inClock, inFrames));
            inUse(Ramp{0, inFrames, step, std::max(inFrames - 1 + step, 1u)}, *ioLast, gains);
            ioLast = gains;
            return;
        }
        ForEachCell(inClock, inFrames, [&](const Ramp& inCell, Values inValues, std::optional<SInt64> inNextPoint) {
            const Gains from = inToGains(inValues);
            inUse(inCell, from, inNextPoint ? inToGains(Read(inClock.GetTime(*inNextPoint))) : from);
        });
    }

    // Calls inUse(first, count, values) for the stretches of a block, with the values at their start.
    template <class Use>
    void ForEachStep(const Clock& inClock, UInt32 inFrames, const Use& inUse)
    {
        if (mIsLive) return inUse(0, inFrames, ReadBlock(inClock, inFrames));
        ForEachCell(inClock, inFrames, [&](const Ramp& inCell, const std::vector<float>& inValues, auto) {
            inUse(inCell.first, inCell.count, inValues);
        });
    }

private:
    struct Caches;

    // Once nothing moves any more, the rest of the block is one cell without a next point.
    template <class Use>
    void ForEachCell(const Clock& inClock, UInt32 inFrames, const Use& inUse)
    {
        const TickTime lastTime = inClock.GetTime(GridPointAt(inClock.firstFrame + inFrames - 1) + kGridFrames);
        for (UInt32 first = 0; first < inFrames;) {
            const SInt64 point = GridPointAt(inClock.firstFrame + first);
            const std::vector<float>& values = Read(inClock.GetTime(point));
            if (HoldAt(lastTime)) return inUse(Ramp{first, inFrames - first, 0, 1}, values, std::nullopt);

            const auto step = UInt32(inClock.firstFrame + first - point);
            const UInt32 count = std::min(inFrames - first, UInt32(kGridFrames) - step);
            inUse(Ramp{first, count, step, kGridFrames}, values, point + kGridFrames);
            first += count;
        }
    }

    const std::vector<float>& ReadBlock(const Clock& inClock, UInt32 inFrames);
    const std::vector<float>& ReadLastFrame(const Clock& inClock, UInt32 inFrames);
    const std::vector<float>& Read(const TickTime& inTime);
    template <class ReadValue> void ReadEach(const ReadValue& inRead);
    bool HoldAt(const TickTime& inTime) const { return inTime == mReadAt || (inTime > mReadAt && inTime < mHoldUntil); }
    void TakeCopies();

    const IAudioRenderContextRef mContext;
    const FrameRate mRate;
    const std::optional<std::size_t> mSwitchIndex;
    RenderableParams mParams;
    std::vector<float> mValues;
    bool mIsLive = false;
    bool mIsPrepared = false;
    TickTime mReadAt = kelmediatypes::kTime_Invalid, mHoldUntil = kelmediatypes::kTime_Invalid;
    std::unique_ptr<Caches> mCaches;
};

} // namespace AR
