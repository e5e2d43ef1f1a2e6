#pragma once

namespace BE {

// A segment of a time remapping across which the speed changes smoothly from s1 to s2. u is the elapsed fraction of the
// segment and k the shape of the change, from 0, even all along, to 1, a step in the middle. Speeds of opposite signs
// meet at a standstill.
double SpeedRampSpeed(double u, double k, double s1, double s2);

// The integral of the speed up to u. Times the length of the segment it is the media time that was played.
double SpeedRampIntegral(double u, double k, double s1, double s2);

} // namespace BE
