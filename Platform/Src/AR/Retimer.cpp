#include "Retimer.h"

#include <array>
#include <cmath>
#include <numbers>

namespace AR {

namespace {

class Reverser final : public Retimer {
public:
    explicit Reverser(FrameSource inMedia) : mMedia(std::move(inMedia)) {}

    void Render(const Clock& inClock, AudioBuffer& outBuffer) override
    {
        mMedia.Read(FrameFrom(inClock.GetTime(), inClock.rate) - 1, true, outBuffer);
    }

private:
    FrameReader mMedia;
};

// Like a tape: the pitch follows the speed. The transform is asked on the grid, and taken as straight between.
class SpeedChanger final : public Retimer {
public:
    SpeedChanger(FrameSource inMedia, bool inIsBackwards) : mMedia(std::move(inMedia)), mIsBackwards(inIsBackwards) {}

    void Render(const Clock& inClock, AudioBuffer& outBuffer) override
    {
        Silence(outBuffer);
        const SInt64 end = inClock.firstFrame + outBuffer.GetFrameCount();
        for (SInt64 point = GridPointAt(inClock.firstFrame); point < end; point += kGridFrames)
            RenderCell(inClock, point, outBuffer);
    }

private:
    void RenderCell(const Clock& inClock, SInt64 inPoint, AudioBuffer& outBuffer)
    {
        const TickTime from = inClock.GetTime(inPoint), to = inClock.GetTime(inPoint + kGridFrames);
        const auto ticksPerFrame = double(inClock.rate.GetTicksPerFrame());
        const double step = double((to - from).GetTicks()) / ticksPerFrame / kGridFrames;
        if (step == 0 || std::abs(step) > SincFilter::kMaxStep) return; // it stands still, or nothing audible is left

        const SincFilter& filter = GetFilter(std::abs(step));
        const SInt64 taps = filter.GetTaps(), frame = FrameAt(from, inClock.rate);
        const double fraction = double((from - TickTime(frame, inClock.rate)).GetTicks()) / ticksPerFrame;
        const UInt32 channels = std::min(mMedia.GetChannelCount(), outBuffer.GetChannelCount());
        const SInt64 end = std::min(inPoint + kGridFrames, inClock.firstFrame + outBuffer.GetFrameCount());
        for (SInt64 n = std::max(inPoint, inClock.firstFrame); n < end; ++n) {
            const double place = fraction + step * double(n - inPoint), whole = std::floor(place);
            const SInt64 window = frame - mIsBackwards + SInt64(whole) - taps / 2 + 1;
            mMedia.Fetch(window, taps);
            for (UInt32 channel = 0; channel < channels; ++channel)
                outBuffer.GetChannel(channel)[n - inClock.firstFrame] =
                    filter.Apply(mMedia.At(channel, window), place - whole);
        }
    }

    // Looking a filter up takes a lock, so steps are compared as far as the rounding of ticks leaves them alike.
    const SincFilter& GetFilter(double inStep)
    {
        const double step = std::round(std::max(inStep, 1.0) * 256) / 256;
        if (std::exchange(mFilterStep, step) != step) mFilter = SincFilter::Find(step);
        return *mFilter;
    }

    FrameReader mMedia;
    const bool mIsBackwards;
    double mFilterStep = 0;
    SincFilter::Ptr mFilter;
};

// Fades from one grain of the media to the next, each played at its natural speed:
//
//     grain n    ..--^^--..
//     grain n+1        ..--^^--..
//                    | hop |
//
// A grain is moved a little, to where it best continues the one before; else the fades would bend the pitch. Every so
// often one has to stay where it is, so that a seek need not go back further. Until then the others get there bit by
// bit:
//
//     best places    .     .      .       .         .     ->   .     .     .      .      .
//     must stay      |                              |          |                         |
class TimeStretcher final : public Retimer {
public:
    TimeStretcher(FrameSource inMedia, bool inIsBackwards)
        : mMedia(std::move(inMedia)), mDirection(inIsBackwards ? -1 : 1)
    {}

    void Render(const Clock& inClock, AudioBuffer& outBuffer) override
    {
        Silence(outBuffer);
        const SInt64 end = inClock.firstFrame + outBuffer.GetFrameCount();
        for (SInt64 frame = inClock.firstFrame; frame < end;) {
            const SInt64 hop = DivideDown(frame, SInt64(kHop)), run = DivideDown(hop, kRun);
            if (std::exchange(mRun, run) != run) LoadRun(inClock, run * kRun);
            const auto first = UInt32(frame - hop * kHop);
            const UInt32 count = UInt32(std::min<SInt64>(end - frame, kHop - first));
            Window part(outBuffer, UInt32(frame - inClock.firstFrame), count);
            Fade(std::size_t(hop - run * kRun), first, part);
            frame += count;
        }
    }

private:
    static constexpr UInt32 kHop = 1024;
    static constexpr UInt32 kMaxShift = 256; // to either side: half a period of the lowest voices
    static constexpr UInt32 kCompared = 512; // frames in the middle of a fade
    static constexpr SInt64 kRun = 128;      // hops, so that the way back bends the pitch by less than can be heard
    static constexpr UInt32 kMargin = 2 * kMaxShift, kGrain = 2 * (kHop + kMargin);

    struct Grain {
        AudioBuffer sound; // with a margin on both sides
        SInt64 shift = 0;

        const float* At(UInt32 inChannel, SInt64 inFrameFromCenter) const
        {
            return sound.GetChannel(inChannel) + kGrain / 2 + shift + inFrameFromCenter;
        }
    };

    void LoadRun(const Clock& inClock, SInt64 inFirstGrain)
    {
        for (std::size_t index = 0; index < mGrains.size(); ++index) {
            const TickTime center = inClock.GetTime((inFirstGrain + SInt64(index)) * kHop);
            const SInt64 first = FrameFrom(center, inClock.rate) - mDirection * (kGrain / 2) - (mDirection < 0);
            Grain& grain = mGrains[index];
            grain.sound.Init(mMedia.GetChannelCount(), kGrain);
            mMedia.Read(first, mDirection < 0, grain.sound);
            grain.shift = 0;
            if (index > 0) grain.shift = FindBestShift(mGrains[index - 1], grain);
        }
        const SInt64 excess = mGrains.back().shift;
        for (std::size_t index = 0; index < mGrains.size(); ++index)
            mGrains[index].shift -= excess * SInt64(index) / kRun;
    }

    SInt64 FindBestShift(const Grain& inGoing, const Grain& inComing) const
    {
        constexpr SInt64 kFirst = (kHop - kCompared) / 2;
        std::array<float, 2 * kMaxShift> likeness{};
        for (UInt32 channel = 0; channel < mMedia.GetChannelCount(); ++channel) {
            for (SInt64 i = kFirst; i < kFirst + kCompared; i += 2) {
                const float sample = *inGoing.At(channel, i);
                const float* const coming = inComing.At(channel, i - SInt64(kHop + kMaxShift));
                float* const sums = likeness.data();
                for (UInt32 shift = 0; shift < 2 * kMaxShift; ++shift) sums[shift] += sample * coming[shift];
            }
        }
        // Of places that are alike, as the periods of a tone are, the nearest one.
        const auto judge = [&](UInt32 inShift) {
            return likeness[inShift] * (1 - 0.1f * std::abs(float(inShift) / kMaxShift - 1));
        };
        UInt32 best = kMaxShift;
        for (UInt32 shift = 0; shift < 2 * kMaxShift; ++shift)
            if (judge(shift) > judge(best)) best = shift;
        return SInt64(best) - kMaxShift;
    }

    void Fade(std::size_t inIndex, UInt32 inFirst, AudioBuffer& outBuffer) const
    {
        const UInt32 channels = std::min(mMedia.GetChannelCount(), outBuffer.GetChannelCount());
        for (UInt32 channel = 0; channel < channels; ++channel) {
            const float* const going = mGrains[inIndex].At(channel, inFirst);
            const float* const coming = mGrains[inIndex + 1].At(channel, SInt64(inFirst) - kHop);
            float* const samples = outBuffer.GetChannel(channel);
            for (UInt32 i = 0; i < outBuffer.GetFrameCount(); ++i)
                samples[i] = going[i] + (coming[i] - going[i]) * GetFade()[inFirst + i];
        }
    }

    static const std::array<float, kHop>& GetFade()
    {
        static const auto sFade = [] {
            std::array<float, kHop> fade;
            for (UInt32 i = 0; i < kHop; ++i) fade[i] = float(0.5 - 0.5 * std::cos(std::numbers::pi * i / kHop));
            return fade;
        }();
        return sFade;
    }

    FrameReader mMedia;
    const SInt64 mDirection;
    std::optional<SInt64> mRun;
    std::array<Grain, kRun + 1> mGrains;
};

} // namespace

std::unique_ptr<Retimer> CreateReverser(FrameSource inMedia) { return std::make_unique<Reverser>(std::move(inMedia)); }

std::unique_ptr<Retimer> CreateSpeedChanger(FrameSource inMedia, bool inIsBackwards)
{
    return std::make_unique<SpeedChanger>(std::move(inMedia), inIsBackwards);
}

std::unique_ptr<Retimer> CreateTimeStretcher(FrameSource inMedia, bool inIsBackwards)
{
    return std::make_unique<TimeStretcher>(std::move(inMedia), inIsBackwards);
}

} // namespace AR
