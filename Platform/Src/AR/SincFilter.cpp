#include "SincFilter.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <numbers>
#include <numeric>

namespace AR {

namespace {

constexpr double kHalfWidth = 32;       // of the filter, in frames of the lower rate
constexpr double kMaxRows = 512;        // of the filter, per frame of the lower rate
constexpr double kCutoff = 0.95;        // of the lower rate's band
constexpr double kKaiserBeta = 9;       // puts what lies beyond the band at about -90 dB
constexpr UInt32 kLanes = 8;            // sums side by side, which the compiler makes vectors
constexpr std::size_t kMaxFilters = 16; // kept for readers to come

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

} // namespace

// A windowed sinc, the wider the further the rate goes down.
SincFilter::SincFilter(double inWidening, UInt64 inRows) : mWidening(inWidening), mRows(inRows)
{
    const double halfWidth = std::ceil(kHalfWidth * mWidening * 2 / kLanes) * kLanes / 2;
    mTaps = UInt32(2 * halfWidth);
    mCoefficients.reserve((mRows + 1) * mTaps);

    std::vector<double> row(mTaps);
    for (UInt64 index = 0; index <= mRows; ++index) {
        for (UInt32 tap = 0; tap < mTaps; ++tap) {
            const double distance = double(index) / double(mRows) + halfWidth - 1 - tap;
            const double edge = distance / halfWidth;
            row[tap] = Sinc(distance * kCutoff / mWidening) * BesselI0(kKaiserBeta * std::sqrt(1 - edge * edge));
        }
        const double sum = std::accumulate(row.begin(), row.end(), 0.0);
        for (const double value : row) mCoefficients.push_back(float(value / sum));
    }
}

SincFilter::Ptr SincFilter::Find(UInt64 inStep, UInt64 inPhases)
{
    return FindShared(double(inStep) / double(inPhases), inPhases);
}

// Speeds share a filter within an eighth of an octave, or a speed curve would make a new one every moment.
SincFilter::Ptr SincFilter::Find(double inStep)
{
    constexpr double kRounding = 1e-4;
    const double eighths = std::ceil(8 * std::log2(std::max(inStep, 1.0)) - kRounding);
    return FindShared(std::exp2(eighths / 8), UInt64(kMaxRows));
}

// The filters used last, latest first. Making one takes longer than playing a second of sound through it.
SincFilter::Ptr SincFilter::FindShared(double inWidening, UInt64 inMostRows)
{
    static std::mutex& sLock = *new std::mutex;
    static auto& sFilters = *new std::vector<Ptr>;

    const double widening = std::clamp(inWidening, 1.0, kMaxStep);
    const UInt64 rows = std::min(inMostRows, UInt64(kMaxRows / widening));
    const std::lock_guard lock(sLock);
    auto found =
        std::ranges::find_if(sFilters, [&](const Ptr& f) { return f->mWidening == widening && f->mRows == rows; });
    if (found == sFilters.end()) {
        auto filter = std::make_shared<const SincFilter>(widening, rows);
        if (sFilters.size() == kMaxFilters) sFilters.pop_back();
        found = sFilters.insert(sFilters.end(), std::move(filter));
    }
    std::rotate(sFilters.begin(), found, found + 1);
    return sFilters.front();
}

float SincFilter::Apply(const float* inWindow, UInt64 inPhase, UInt64 inPhases) const
{
    if (mRows == inPhases) return ApplyRow(inWindow, inPhase);
    return ApplyBetweenRows(inWindow, double(inPhase) * double(mRows) / double(inPhases));
}

float SincFilter::Apply(const float* inWindow, double inFraction) const
{
    return ApplyBetweenRows(inWindow, inFraction * double(mRows));
}

float SincFilter::ApplyRow(const float* inWindow, UInt64 inRow) const
{
    return Dot(inWindow, mCoefficients.data() + inRow * mTaps, mTaps);
}

float SincFilter::ApplyBetweenRows(const float* inWindow, double inPlace) const
{
    const UInt64 row = std::min(UInt64(inPlace), mRows - 1); // rounding may have reached the end
    const float before = ApplyRow(inWindow, row);
    const auto beyond = float(inPlace - double(row));
    return beyond == 0 ? before : before + (ApplyRow(inWindow, row + 1) - before) * beyond;
}

} // namespace AR
