#include "RateConverter.h"

#include <cmath>
#include <limits>
#include <mutex>
#include <numbers>
#include <numeric>

#include "kelcore/Contract.h"

namespace AR {

using ORX::SInt64;
using ORX::UInt32;
using ORX::UInt64;

namespace {

constexpr double kHalfWidth = 32;       // of the filter, in frames of the lower rate
constexpr double kMaxRows = 512;        // of the filter, per frame of the lower rate
constexpr double kMaxWidening = 512;    // bounds the work for rates that lie absurdly far apart
constexpr double kCutoff = 0.95;        // of the lower rate's band
constexpr double kKaiserBeta = 9;       // puts what lies beyond the band at about -90 dB
constexpr UInt32 kFramesAhead = 512;    // read from the input at once
constexpr UInt32 kLanes = 8;            // sums side by side, which the compiler makes vectors
constexpr std::size_t kMaxFilters = 16; // kept for converters to come

double BesselI0(double x)
{
    double sum = 1, term = 1;
    for (double k = 1; term > sum * 1e-12; ++k) {
        term *= x * x / (4 * k * k);
        sum += term;
    }
    return sum;
}

double Sinc(double x) { return x == 0 ? 1 : std::sin(std::numbers::pi * x) / (std::numbers::pi * x); }

float Dot(const float* inSamples, const float* inCoefficients, UInt32 inCount)
{
    float sums[kLanes] = {};
    for (const float* end = inSamples + inCount; inSamples != end; inSamples += kLanes, inCoefficients += kLanes)
        for (UInt32 lane = 0; lane < kLanes; ++lane) sums[lane] += inSamples[lane] * inCoefficients[lane];
    return ((sums[0] + sums[4]) + (sums[1] + sums[5])) + ((sums[2] + sums[6]) + (sums[3] + sums[7]));
}

// One channel of the stream, counted from the start of a block: the inputs before it, the block, then silence.
struct ChannelInput {
    const std::vector<float>& history;
    const float* samples;
    SInt64 count;

    void Read(SInt64 inFirst, SInt64 inCount, float* outSamples) const
    {
        const SInt64 end = inFirst + inCount;
        const SInt64 blockStart = std::max<SInt64>(0, inFirst);
        const SInt64 blockEnd = std::clamp(count, blockStart, end);
        outSamples = std::copy_n(history.end() + (inFirst - blockStart), blockStart - inFirst, outSamples);
        if (blockEnd > blockStart) outSamples = std::copy(samples + blockStart, samples + blockEnd, outSamples);
        std::fill_n(outSamples, end - blockEnd, 0.0f);
    }
};

} // namespace

// A windowed sinc: a row of coefficients for each place that an output can have between two input frames. Where these
// are too many, the rows are spread evenly and an output mixes its two neighbours.
struct RateConverter::Filter {
    Filter(UInt64 inStep, UInt64 inPhases) : step(inStep), phases(inPhases)
    {
        const double widening = std::clamp(double(step) / double(phases), 1.0, kMaxWidening);
        const double halfWidth = std::ceil(kHalfWidth * widening * 2 / kLanes) * kLanes / 2;
        taps = UInt32(2 * halfWidth);
        rows = std::min(phases, UInt64(kMaxRows / widening));
        coefficients.reserve((rows + 1) * taps);

        std::vector<double> row(taps);
        for (UInt64 index = 0; index <= rows; ++index) {
            for (UInt32 tap = 0; tap < taps; ++tap) {
                const double distance = double(index) / double(rows) + halfWidth - 1 - tap;
                const double edge = distance / halfWidth;
                row[tap] = Sinc(distance * kCutoff / widening) * BesselI0(kKaiserBeta * std::sqrt(1 - edge * edge));
            }
            const double sum = std::accumulate(row.begin(), row.end(), 0.0);
            for (const double value : row) coefficients.push_back(float(value / sum));
        }
    }

    float Apply(const float* inWindow, UInt64 inPhase) const
    {
        if (rows == phases) return Dot(inWindow, GetRow(inPhase), taps);
        const double place = double(inPhase) * double(rows) / double(phases);
        const UInt64 row = std::min(UInt64(place), rows - 1); // rounding may have reached the end
        const float before = Dot(inWindow, GetRow(row), taps);
        const float after = Dot(inWindow, GetRow(row + 1), taps);
        return before + (after - before) * float(place - double(row));
    }

    const float* GetRow(UInt64 inIndex) const { return coefficients.data() + inIndex * taps; }

    UInt64 step, phases, rows;
    UInt32 taps;
    std::vector<float> coefficients;
};

// The filters used last, latest first. Making one takes longer than playing a second of sound through it.
std::shared_ptr<const RateConverter::Filter> RateConverter::FindFilter(UInt64 inStep, UInt64 inPhases)
{
    static std::mutex& sLock = *new std::mutex;
    static auto& sFilters = *new std::vector<std::shared_ptr<const Filter>>;

    const std::lock_guard lock(sLock);
    auto found =
        std::ranges::find_if(sFilters, [&](const auto& f) { return f->step == inStep && f->phases == inPhases; });
    if (found == sFilters.end()) {
        auto filter = std::make_shared<const Filter>(inStep, inPhases);
        if (sFilters.size() == kMaxFilters) sFilters.pop_back();
        found = sFilters.insert(sFilters.end(), std::move(filter));
    }
    std::rotate(sFilters.begin(), found, found + 1);
    return sFilters.front();
}

RateConverter::RateConverter(UInt64 inStep, UInt64 inPhases, UInt32 inChannels)
{
    KEL_REQUIRE(inStep > 0 && inPhases > 0);
    const UInt64 common = std::gcd(inStep, inPhases);
    mFilter = FindFilter(inStep / common, inPhases / common);
    mHistory.assign(inChannels, std::vector<float>(mFilter->taps));
    mWindow.resize(mFilter->taps + kFramesAhead);
}

UInt32 RateConverter::GetDelay() const { return mFilter->taps / 2 + 1; }

UInt32 RateConverter::GetInputFrameCount(UInt32 inOutputFrames) const
{
    using Wide = unsigned __int128;
    const Wide frames = (mPhase + Wide(inOutputFrames) * mFilter->step) / mFilter->phases;
    return UInt32(std::min<Wide>(frames, std::numeric_limits<UInt32>::max()));
}

void RateConverter::Convert(const AudioBuffer& inInput, AudioBuffer& outOutput, UInt32 inInputFrames,
                            UInt32 inOutputFrames)
{
    KEL_REQUIRE(outOutput.GetChannelCount() >= mHistory.size());
    KEL_REQUIRE(outOutput.GetFrameCount() >= inOutputFrames);
    const Filter& filter = *mFilter;
    const SInt64 taps = filter.taps;
    const auto wholeStep = SInt64(std::min<UInt64>(filter.step / filter.phases, 1u << 30)); // rates may be nonsense
    const UInt64 partStep = filter.step % filter.phases;

    UInt64 phase = mPhase;
    for (UInt32 channel = 0; channel < mHistory.size(); ++channel) {
        const bool hasInput = channel < inInput.GetChannelCount();
        const ChannelInput input{mHistory[channel], hasInput ? inInput.GetChannel(channel) : nullptr,
                                 hasInput ? std::min(inInputFrames, inInput.GetFrameCount()) : 0};
        float* const output = outOutput.GetChannel(channel);

        phase = mPhase;
        SInt64 first = -taps;                          // of the inputs under the filter
        SInt64 windowStart = first - kFramesAhead - 1; // nothing has been read
        for (UInt32 frame = 0; frame < inOutputFrames; ++frame) {
            if (first - windowStart > kFramesAhead)
                input.Read(windowStart = first, SInt64(mWindow.size()), mWindow.data());
            output[frame] = filter.Apply(&mWindow[std::size_t(first - windowStart)], phase);
            first += wholeStep;
            phase += partStep;
            if (phase >= filter.phases) {
                phase -= filter.phases;
                ++first;
            }
        }
        input.Read(first, taps, mWindow.data());
        std::copy_n(mWindow.begin(), taps, mHistory[channel].begin());
    }
    mPhase = phase;
}

} // namespace AR
