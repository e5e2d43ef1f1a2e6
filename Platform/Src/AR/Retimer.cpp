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
// often one stays where it is, so that a seek need not go back further than that.
class TimeStretcher final : public Retimer {
public:
    TimeStretcher(FrameSource inMedia, bool inIsBackwards)
        : mMedia(std::move(inMedia)), mDirection(inIsBackwards ? -1 : 1)
    {}

    void Render(const Clock& inClock, AudioBuffer& outBuffer) override
    {
        for (UInt32 done = 0; done < outBuffer.GetFrameCount();) {
            const SInt64 frame = inClock.firstFrame + done, hop = DivideDown(frame, SInt64(kHop));
            const auto first = UInt32(frame - hop * kHop);
            const UInt32 count = std::min(outBuffer.GetFrameCount() - done, kHop - first);
            Window part(outBuffer, done, count);
            Copy(Window(GetHop(inClock, hop), first, count), part);
            done += count;
        }
    }

private:
    static constexpr UInt32 kHop = 1024;
    static constexpr UInt32 kMaxShift = 256; // to either side: half a period of the lowest voices
    static constexpr UInt32 kCompared = 512; // frames in the middle of a fade
    static constexpr SInt64 kHopsPerAnchor = 32;

    AudioBuffer& GetHop(const Clock& inClock, SInt64 inHop)
    {
        const SInt64 anchor = DivideDown(inHop, kHopsPerAnchor) * kHopsPerAnchor;
        if (!mNextHop || *mNextHop < anchor || *mNextHop > inHop + 1) {
            mNextHop = anchor;
            mCenter = GetPlainCenter(inClock, anchor);
        }
        AudioBuffer& sound = mSound.Get(mMedia.GetChannelCount(), kHop);
        while (*mNextHop <= inHop) MakeNextHop(inClock, sound);
        return sound;
    }

    SInt64 GetPlainCenter(const Clock& inClock, SInt64 inGrain) const
    {
        return FrameFrom(inClock.GetTime(inGrain * kHop), inClock.rate) - (mDirection < 0);
    }

    void MakeNextHop(const Clock& inClock, AudioBuffer& outSound)
    {
        const SInt64 nextGrain = ++*mNextHop;
        const SInt64 earliest = GetPlainCenter(inClock, nextGrain) - mDirection * SInt64(kHop + kMaxShift);
        AudioBuffer& candidates = mCandidates.Get(mMedia.GetChannelCount(), kHop + 2 * kMaxShift);
        mMedia.Read(mCenter, mDirection < 0, outSound);
        mMedia.Read(earliest, mDirection < 0, candidates);

        const UInt32 start = nextGrain % kHopsPerAnchor == 0 ? kMaxShift : FindBestStart(outSound, candidates);
        mCenter = earliest + mDirection * SInt64(start + kHop);
        for (UInt32 channel = 0; channel < outSound.GetChannelCount(); ++channel) {
            float* const going = outSound.GetChannel(channel);
            const float* const coming = candidates.GetChannel(channel) + start;
            for (UInt32 i = 0; i < kHop; ++i) going[i] += (coming[i] - going[i]) * GetFade()[i];
        }
    }

    static UInt32 FindBestStart(const AudioBuffer& inGoing, const AudioBuffer& inCandidates)
    {
        constexpr UInt32 kFirst = (kHop - kCompared) / 2;
        std::array<float, 2 * kMaxShift> likeness{};
        for (UInt32 channel = 0; channel < inGoing.GetChannelCount(); ++channel) {
            for (UInt32 i = kFirst; i < kFirst + kCompared; i += 2) {
                const float sample = inGoing.GetChannel(channel)[i];
                const float* const coming = inCandidates.GetChannel(channel) + i;
                float* const sums = likeness.data();
                for (UInt32 start = 0; start < 2 * kMaxShift; ++start) sums[start] += sample * coming[start];
            }
        }
        const auto best = std::ranges::max_element(likeness);
        return *best > likeness[kMaxShift] ? UInt32(best - likeness.begin()) : kMaxShift;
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
    std::optional<SInt64> mNextHop; // mSound holds the one before
    SInt64 mCenter = 0;             // of the grain that goes in the next hop
    Scratch mSound, mCandidates;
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
