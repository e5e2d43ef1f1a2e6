#pragma once
#include <memory>
#include <vector>

#include "Frames.h"

namespace AR {

// Reads sound between its frames. It has a row of coefficients for each of some places between two frames, evenly
// spread; any other place mixes its two neighbours.
class SincFilter {
public:
    using Ptr = std::shared_ptr<const SincFilter>;
    static constexpr double kMaxStep = 512; // bounds the work for rates that lie absurdly far apart

    // For a reader that goes on by inStep / inPhases frames, a reduced fraction, and by about inStep frames.
    static Ptr Find(UInt64 inStep, UInt64 inPhases);
    static Ptr Find(double inStep);

    SincFilter(double inWidening, UInt64 inRows);

    UInt32 GetTaps() const { return mTaps; }

    // The sound at a fraction of the way from inWindow[GetTaps() / 2 - 1] to the next frame.
    float Apply(const float* inWindow, UInt64 inPhase, UInt64 inPhases) const;
    float Apply(const float* inWindow, double inFraction) const;

private:
    static Ptr FindShared(double inWidening, UInt64 inMostRows);
    float ApplyRow(const float* inWindow, UInt64 inRow) const;
    float ApplyBetweenRows(const float* inWindow, double inPlace) const;

    double mWidening;
    UInt64 mRows;
    UInt32 mTaps;
    std::vector<float> mCoefficients;
};

} // namespace AR
