#include "Component/Keyframe/SpeedRamp.h"

#include <cmath>

namespace BE {

namespace {

bool HaveOppositeSigns(double s1, double s2) { return (s1 > 0.0 && s2 < 0.0) || (s1 < 0.0 && s2 > 0.0); }

// How much of the change has happened at u.
double Ease(double u, double k)
{
    if (k == 0.0) return u;
    if (u == 0.5) return 0.5;
    const double exponent = 1.0 / (1.0 - k);
    return u < 0.5 ? 0.5 * std::pow(2.0 * u, exponent) : 1.0 - 0.5 * std::pow(2.0 * (1.0 - u), exponent);
}

// The powers below are taken of ratios up to 1, so that a shape just under 1, whose exponent is huge, cannot overflow.

double IntegralOfFirstHalf(double u, double e, double s1, double s2)
{
    return u * s1 + (s2 - s1) * 0.5 * u * std::pow(2.0 * u, e) / (e + 1.0);
}

double IntegralOfSecondHalf(double u, double e, double s1, double s2)
{
    const double rest = 2.0 - 2.0 * u;
    return (u - 0.5) * s2 - (s2 - s1) * 0.25 * (1.0 - rest * std::pow(rest, e)) / (e + 1.0);
}

// From s1 at 0 to a standstill at z.
double IntegralToZero(double u, double e, double s1, double z)
{
    return u * s1 * (1.0 - std::pow(u / z, e) / (e + 1.0));
}

// From the standstill at z to s2 at 1.
double IntegralFromZero(double u, double e, double s2, double z)
{
    const double left = 1.0 - z, rest = 1.0 - u;
    return (u - z) * s2 - s2 * (left - rest * std::pow(rest / left, e)) / (e + 1.0);
}

} // namespace

double SpeedRampSpeed(double u, double k, double s1, double s2)
{
    if (!HaveOppositeSigns(s1, s2)) return Ease(u, k) * (s2 - s1) + s1;
    constexpr double kStep = 0.0001;
    if (u <= kStep) return s1;
    if (u >= 1.0 - kStep) return s2;
    return (SpeedRampIntegral(u + kStep, k, s1, s2) - SpeedRampIntegral(u, k, s1, s2)) / kStep;
}

double SpeedRampIntegral(double u, double k, double s1, double s2)
{
    const double exponent = 1.0 / (1.0 - k);
    if (HaveOppositeSigns(s1, s2)) {
        const double z = s2 / (s2 - s1);
        if (k == 1.0) return u <= z ? u * s1 : (u - z) * s2 + z * s1;
        if (u <= z) return IntegralToZero(u, exponent, s1, z);
        return IntegralToZero(z, exponent, s1, z) + IntegralFromZero(u, exponent, s2, z);
    }
    if (k == 0.0) return ((s2 - s1) * u + 2.0 * s1) * 0.5 * u;
    if (k == 1.0) return u <= 0.5 ? u * s1 : (u - 0.5) * s2 + 0.5 * s1;
    if (u <= 0.5) return IntegralOfFirstHalf(u, exponent, s1, s2);
    return IntegralOfFirstHalf(0.5, exponent, s1, s2) + IntegralOfSecondHalf(u, exponent, s1, s2);
}

} // namespace BE
