#pragma once
#include "MF/Keyframe.h"

namespace MF {

struct BezierCore {
    // The cubic with control values a, b, c, d at the parameter s.
    static double GetBezierValue(double s, double a, double b, double c, double d);

    // The root of a s^2 + b s + c from 0 to 1, or the end nearest to a root.
    static double GetSingleBezierQuadraticRoot(double a, double b, double c);
};

struct BezierUtils {
    using Time = kelmediatypes::TickTime;

    // The parameter from 0 to 1 at which a curve of times reaches t. Its handles lie between its ends.
    static double GetBezierTValue(const Time& t, const Time& p0, const Time& c0, const Time& c1, const Time& p1);

    // How fast the curve of values over time rises at t, in value units per second.
    static double GetBezier1dDerivFromX(const Time& t, const Time& p0, double v0, const Time& c0, double w0,
                                        const Time& c1, double w1, const Time& p1, double v1);

    // The fraction of a path covered at the time fraction u, and its slope there. The average speed is that of the
    // path; the ease of the two keyframes makes the motion faster or slower than that.
    static double Get2dTemporalEaseFactor(const PointKeyframe& inPrevious, const PointKeyframe& inNext, double u,
                                          double inAverageSpeed);
    static double Get2dTemporalEaseDeriv(const PointKeyframe& inPrevious, const PointKeyframe& inNext, double u,
                                         double inAverageSpeed);
};

// The path from one point keyframe to the next. On a side that is no Bezier one it has no handle.
class MotionPath {
public:
    MotionPath(const PointKeyframe& inFrom, const PointKeyframe& inTo);
    ORX::ParamPoint<double> PointAt(double s) const;
    double SpeedAt(double s) const; // length per step of the parameter

    using ControlPoints = ORX::ParamPoint<double>[4];
    const ControlPoints& GetPoints() const { return mPoints; }

private:
    ControlPoints mPoints;
};

// Measures the path and notes it. A keyframe that is asked for its path does this by itself.
void InitializeVelocityCache(const PointKeyframe& inFrom, const PointKeyframe& inTo,
                             PointKeyframeVelocityCache& outCache);

} // namespace MF
