/*
 * Evaluates the cubic curves between keyframes: values over time, the ease of a motion, and the
 * length of its path. For the first two, SegmentCurve::Solve turns a fraction of the segment into
 * the curve's parameter, from which ValueAt and SlopeAt get the result. MotionPath holds the four
 * points of a path, and InitializeVelocityCache adds up its speed into running lengths.
 * PointKeyframe::MeasurePath keeps those lengths for as long as the path and both positions stay
 * the same.
 */
#include "MF/Bezier.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace MF {

namespace {

using Time = kelmediatypes::TickTime;

// The change per unit of s, not of time, from the differences between neighbouring points. For the
// evenly spaced points 0, 1/3, 2/3 and 1 it is 1 everywhere.
double Derivative(double s, double a, double b, double c, double d)
{
    const double r = 1.0 - s;
    return 3.0 * (r * r * (b - a) + 2.0 * r * s * (c - b) + s * s * (d - c));
}

// A curve of values over the fraction of a segment. The fraction runs from 0 through x1 and x2 to 1 and never falls,
// since both lie between 0 and 1.
struct SegmentCurve {
    double x1, x2;
    double y0, y1, y2, y3;

    // The parameter at which the fraction is u: Newton's steps, and halving where they leave the bracket.
    double Solve(double u) const
    {
        if (u <= 0.0) return 0.0;
        if (u >= 1.0) return 1.0;
        // The fraction as a polynomial in s. For x1 = 0.25 and x2 = 0.75 these are -0.5, 0.75 and
        // 0.75, which add up to 1 at s = 1.
        const double a = 1.0 + 3.0 * (x1 - x2), b = 3.0 * (x2 - 2.0 * x1), c = 3.0 * x1;
        double low = 0.0, high = 1.0, s = u;
        for (int step = 0; step < 64; ++step) {
            const double miss = ((a * s + b) * s + c) * s - u;
            if (miss == 0.0) break;
            (miss < 0.0 ? low : high) = s;
            double next = s - miss / ((3.0 * a * s + 2.0 * b) * s + c);
            // A slope of zero makes the step infinite. The test is written as a negation so that a
            // NaN fails it too, and both end in halving.
            if (!(next > low && next < high)) next = 0.5 * (low + high);
            const double moved = std::abs(next - s);
            s = next;
            if (moved <= std::numeric_limits<double>::epsilon() * s) break;
        }
        return s;
    }

    double ValueAt(double s) const { return BezierCore::GetBezierValue(s, y0, y1, y2, y3); }

    // How much the value rises per whole segment. At an end that is the line to the nearest control point that lies
    // at another fraction; where the curve stands upright inside, a short chord.
    double SlopeAt(double s) const
    {
        if (s <= 0.0) return x1 > 0.0 ? (y1 - y0) / x1 : x2 > 0.0 ? (y2 - y0) / x2 : y3 - y0;
        if (s >= 1.0) return x2 < 1.0 ? (y3 - y2) / (1.0 - x2) : x1 < 1.0 ? (y3 - y1) / (1.0 - x1) : y3 - y0;
        const double dx = Derivative(s, 0.0, x1, x2, 1.0);
        // The rise of the value over that of the fraction, both per s. With x1 = 1 and x2 = 0 the
        // fraction stands still at s = 0.5, and the chord below is needed.
        if (dx > 0.0) return Derivative(s, y0, y1, y2, y3) / dx;
        const double before = s - 0.001, after = s + 0.001;
        const auto fractionAt = [this](double at) { return BezierCore::GetBezierValue(at, 0.0, x1, x2, 1.0); };
        return (ValueAt(after) - ValueAt(before)) / (fractionAt(after) - fractionAt(before));
    }
};

// Divides by the length of the segment, so p0 and p1 must differ; the callers see to that first.
double Fraction(const Time& t, const Time& p0, const Time& p1) { return (t - p0) / (p1 - p0); }

// The time curve of a motion, where 1 is the whole path.
SegmentCurve TemporalEase(const PointKeyframe& inPrevious, const PointKeyframe& inNext, double inAverageSpeed)
{
    const auto easeOf = [](const PointKeyframe& inKeyframe, std::uint32_t inDirection) {
        const std::uint32_t mode = inKeyframe.GetTemporalInterpolationMode();
        const bool hasHandle = mode == kInterpolation_Bezier || mode == kInterpolation_Linear;
        return hasHandle ? inKeyframe.GetTemporalEase(inDirection) : TemporalEaseData();
    };
    const TemporalEaseData out = easeOf(inPrevious, kfDirection_Outgoing), in = easeOf(inNext, kfDirection_Incoming);
    // The end points are (0, 0) and (1, 1). An influence of 0.25 at twice the average speed puts
    // the first control point at (0.25, 0.5), so the motion sets out with a slope of 2. The
    // incoming side is measured back from the end. The average speed must not be zero.
    return {out.GetInfluence(),
            1.0 - in.GetInfluence(),
            0.0,
            out.GetInfluence() * out.GetSpeed() / inAverageSpeed,
            1.0 - in.GetInfluence() * in.GetSpeed() / inAverageSpeed,
            1.0};
}

// The tangent is an offset from the keyframe's point: (10, 20) with (5, -5) gives (15, 15).
// Without a Bezier mode the handle falls on the point itself.
ORX::ParamPoint<double> HandleOf(const PointKeyframe& inKeyframe, std::uint32_t inDirection)
{
    const ORX::ParamPoint<double> point = inKeyframe.GetValue();
    if (inKeyframe.GetSpatialInterpolationMode() != kInterpolation_Bezier) return point;
    const auto& tangent = inKeyframe.GetSpatialTangent(inDirection);
    return {point.x + tangent.x, point.y + tangent.y};
}

} // namespace

// Powers of s would fall a hair below a constant curve, which integer parameters then cut to the value beneath.
double BezierCore::GetBezierValue(double s, double a, double b, double c, double d)
{
    if (s <= 0.0) return a;
    if (s >= 1.0) return d;
    // Where p and q are equal this gives exactly p, whatever s is.
    const auto between = [s](double p, double q) { return p + (q - p) * s; };
    const double ab = between(a, b), bc = between(b, c), cd = between(c, d);
    return between(between(ab, bc), between(bc, cd));
}

double BezierCore::GetSingleBezierQuadraticRoot(double a, double b, double c)
{
    const auto limited = [](double s) { return std::clamp(s, 0.0, 1.0); };
    if (a == 0.0) return b == 0.0 ? 0.0 : limited(-c / b);
    const double root = std::sqrt(std::max(0.0, b * b - 4.0 * a * c));
    // Giving the root the sign of b avoids subtracting two nearly equal numbers. The second
    // solution then comes from c / q.
    const double q = -0.5 * (b + std::copysign(root, b));
    if (q == 0.0) return 0.0;
    const double one = q / a, other = c / q;
    // Takes the solution that lies nearer to the range from 0 to 1. For a = 1, b = -2.5 and c = 1
    // they are 2 and 0.5, and 0.5 is returned.
    return std::abs(one - limited(one)) <= std::abs(other - limited(other)) ? limited(one) : limited(other);
}

double BezierUtils::GetBezierTValue(const Time& t, const Time& p0, const Time& c0, const Time& c1, const Time& p1)
{
    if (t <= p0) return 0.0;
    if (t >= p1) return 1.0;
    // Solve does not look at the values, so zeros do. The returns above leave only times strictly
    // inside the segment.
    return SegmentCurve{Fraction(c0, p0, p1), Fraction(c1, p0, p1), 0, 0, 0, 0}.Solve(Fraction(t, p0, p1));
}

double BezierUtils::GetBezier1dDerivFromX(const Time& t, const Time& p0, double v0, const Time& c0, double w0,
                                          const Time& c1, double w1, const Time& p1, double v1)
{
    if (p1 <= p0) return 0.0;
    const SegmentCurve curve{Fraction(c0, p0, p1), Fraction(c1, p0, p1), v0, w0, w1, v1};
    // The slope is per whole segment: a rise of 10 over a segment of 2 seconds becomes 5 per
    // second.
    return curve.SlopeAt(curve.Solve(Fraction(t, p0, p1))) / (p1 - p0).ToSeconds();
}

double BezierUtils::Get2dTemporalEaseFactor(const PointKeyframe& inPrevious, const PointKeyframe& inNext, double u,
                                            double inAverageSpeed)
{
    if (inAverageSpeed == 0.0) return u;
    const SegmentCurve curve = TemporalEase(inPrevious, inNext, inAverageSpeed);
    // High speeds can carry the curve past 0 or 1, and the motion must not leave its path.
    return std::clamp(curve.ValueAt(curve.Solve(u)), 0.0, 1.0);
}

double BezierUtils::Get2dTemporalEaseDeriv(const PointKeyframe& inPrevious, const PointKeyframe& inNext, double u,
                                           double inAverageSpeed)
{
    if (inAverageSpeed == 0.0) return 1.0;
    const SegmentCurve curve = TemporalEase(inPrevious, inNext, inAverageSpeed);
    const double s = curve.Solve(u), factor = curve.ValueAt(s);
    return factor < 0.0 || factor > 1.0 ? 0.0 : curve.SlopeAt(s); // a factor that is being limited stands still
}

MotionPath::MotionPath(const PointKeyframe& inFrom, const PointKeyframe& inTo)
    : mPoints{inFrom.GetValue(), HandleOf(inFrom, kfDirection_Outgoing), HandleOf(inTo, kfDirection_Incoming),
              inTo.GetValue()}
{}

ORX::ParamPoint<double> MotionPath::PointAt(double s) const
{
    const auto& [a, b, c, d] = mPoints;
    return {BezierCore::GetBezierValue(s, a.x, b.x, c.x, d.x), BezierCore::GetBezierValue(s, a.y, b.y, c.y, d.y)};
}

double MotionPath::SpeedAt(double s) const
{
    const auto& [a, b, c, d] = mPoints;
    return std::hypot(Derivative(s, a.x, b.x, c.x, d.x), Derivative(s, a.y, b.y, c.y, d.y));
}

// Five-point Gauss integration of the speed along the curve, step by step.
void InitializeVelocityCache(const PointKeyframe& inFrom, const PointKeyframe& inTo,
                             PointKeyframeVelocityCache& outCache)
{
    constexpr double kPlace[] = {0.0, -0.5384693101056831, 0.5384693101056831, -0.9061798459386640, 0.9061798459386640};
    constexpr double kWeight[] = {0.5688888888888889, 0.4786286704993665, 0.4786286704993665, 0.2369268850561891,
                                  0.2369268850561891};
    constexpr double kHalfStep = 0.5 / PointKeyframeVelocityCache::kSteps;

    const MotionPath path(inFrom, inTo);
    double length = 0.0;
    outCache.mLengths[0] = 0.0;
    for (std::uint32_t step = 0; step < PointKeyframeVelocityCache::kSteps; ++step) {
        double sum = 0.0;
        // The places run from -1 to 1 around the middle of the step, and the weights add up to 2,
        // so half a step scales both.
        for (int i = 0; i < 5; ++i) sum += kWeight[i] * path.SpeedAt((2 * step + 1 + kPlace[i]) * kHalfStep);
        length += sum * kHalfStep;
        // Entry i is the length from the start to s = i / kSteps; the last one is the whole path.
        outCache.mLengths[step + 1] = length;
    }
    outCache.mStart = inFrom.GetPosition();
    outCache.mEnd = inTo.GetPosition();
    std::ranges::copy(path.GetPoints(), outCache.mPath);
    outCache.mIsInitialized = true;
}

const PointKeyframeVelocityCache& PointKeyframe::MeasurePath(const PointKeyframe& inNext) const
{
    // Compares what the cache was built from, so a changed keyframe needs no call to drop it.
    // Temporal ease plays no part in the lengths.
    const bool isCurrent = mVelocityCache && mVelocityCache->mStart == GetPosition() &&
                           mVelocityCache->mEnd == inNext.GetPosition() &&
                           std::ranges::equal(mVelocityCache->mPath, MotionPath(*this, inNext).GetPoints());
    if (isCurrent) return *mVelocityCache;
    const auto cache = std::make_shared<PointKeyframeVelocityCache>();
    InitializeVelocityCache(*this, inNext, *cache);
    // The old cache is replaced, not rewritten, so others who share it keep their lengths. The
    // returned reference relies on this keyframe's cache staying in place.
    mVelocityCache = cache;
    return *cache;
}

} // namespace MF
