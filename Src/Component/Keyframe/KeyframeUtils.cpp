/*
 * Gives a keyframe the interpolation that fits its neighbours in the param, both over time and
 * along the path of a point. InterpolationAt makes the choice for both and leaves it to a callback
 * which kind of interpolation is read. The ease or the tangents are then set to match: worked out
 * automatically for Bezier, reset for other modes. ForceContinuousBezierTangent stands apart and
 * lines up the two tangents of a single keyframe.
 */
#include "BE/Component/KeyframeUtils.h"

#include <cmath>

#include "BE/Component/PointKeyframeUtils.h"
#include "Component/KeyframeEase.h"

namespace BE {

namespace {

using kelmediatypes::TickTime;
using Point = ORX::ParamPoint<double>;

// What suits the keyframe at inTime. inRead tells the interpolation of the keyframe that it finds at a time.
template <class Read>
Interpolation InterpolationAt(const IComponentParamRef& inParam, const TickTime& inTime, Interpolation inPresent,
                              Interpolation inWithoutNeighbours, Read inRead)
{
    // Both calls take the time to search from and replace it with the neighbour's time, or with
    // kTime_Invalid if there is none.
    TickTime previousTime = inTime, nextTime = inTime;
    inParam->GetPreviousKeyframeTime(previousTime);
    inParam->GetNextKeyframeTime(nextTime);
    const bool hasPrevious = previousTime != kelmediatypes::kTime_Invalid,
               hasNext = nextTime != kelmediatypes::kTime_Invalid;
    if (hasPrevious && hasNext) {
        const Interpolation chosen = ChooseInterpolationFromNeighbours(inRead(previousTime), inRead(nextTime));
        // Only the bits that tell the kind of Bezier come from the choice; the other flags of the
        // keyframe survive. With a single neighbour, its mode and flags are taken over whole.
        return {chosen.mode, (inPresent.flags & ~MF::kBezierKind_Mask) | chosen.flags};
    }
    return hasPrevious ? inRead(previousTime) : hasNext ? inRead(nextTime) : inWithoutNeighbours;
}

} // namespace

namespace KeyframeUtils {

// Both directions go back to a default ease, so that no handle of an earlier mode remains.
void ResetKeyframeTemporalEaseData(MF::KeyframeBase& ioKeyframe)
{
    ioKeyframe.GetTemporalEase(MF::kfDirection_Incoming) = {};
    ioKeyframe.GetTemporalEase(MF::kfDirection_Outgoing) = {};
}

void InitializeKeyframeTemporalEaseData(const IComponentParamRef& inParam, MF::KeyframeBase& ioKeyframe)
{
    InitializeAutoBezierEase(inParam, ioKeyframe);
}

// A keyframe without neighbours becomes linear and keeps its flags. The mode and flags are
// overwritten in each case, so a mode set by the caller beforehand is lost.
void InitializeKeyframeTemporalInterpolationMode(const IComponentParamRef& inParam, MF::KeyframeBase& ioKeyframe)
{
    const auto interpolationOf = [](const MF::KeyframeBase& inKeyframe) {
        return Interpolation{inKeyframe.GetTemporalInterpolationMode(), inKeyframe.GetTemporalModeFlags()};
    };
    const Interpolation present = interpolationOf(ioKeyframe);
    const Interpolation chosen = InterpolationAt(
        inParam, ioKeyframe.GetPosition(), present, {MF::kInterpolation_Linear, present.flags},
        [&](const TickTime& inTime) { return interpolationOf(*inParam->GetKeyframeRefAtTime(inTime)); });
    ioKeyframe.SetTemporalInterpolationMode(chosen.mode);
    ioKeyframe.SetTemporalModeFlags(chosen.flags);
    if (chosen.mode == MF::kInterpolation_Bezier)
        InitializeAutoBezierEase(inParam, ioKeyframe);
    else
        ResetKeyframeTemporalEaseData(ioKeyframe);
}

} // namespace KeyframeUtils

namespace PointKeyframeUtils {

void ResetKeyframeSpatialTangents(MF::PointKeyframe& ioKeyframe)
{
    ioKeyframe.SetSpatialTangent(MF::kfDirection_Incoming, {});
    ioKeyframe.SetSpatialTangent(MF::kfDirection_Outgoing, {});
}

void InitializeKeyframeSpatialTangents(const IComponentParamRef& inParam, MF::PointKeyframe& ioKeyframe)
{
    InitializeAutoSpatialTangents(inParam, ioKeyframe);
}

// Works like its temporal counterpart, except that a point without neighbours starts as an
// automatic Bezier and takes the flags for that in place of its own.
void InitializeKeyframeSpatialInterpolationMode(const IComponentParamRef& inParam, MF::PointKeyframe& ioKeyframe)
{
    const auto interpolationOf = [](const MF::PointKeyframe& inKeyframe) {
        return Interpolation{inKeyframe.GetSpatialInterpolationMode(), inKeyframe.GetSpatialModeFlags()};
    };
    const Interpolation chosen =
        InterpolationAt(inParam, ioKeyframe.GetPosition(), interpolationOf(ioKeyframe),
                        {MF::kInterpolation_Bezier, MF::kBezierKind_Automatic}, [&](const TickTime& inTime) {
                            MF::PointKeyframe neighbour;
                            inParam->GetKeyframeAtTime(inTime, neighbour);
                            return interpolationOf(neighbour);
                        });
    ioKeyframe.SetSpatialInterpolationMode(chosen.mode);
    ioKeyframe.SetSpatialModeFlags(chosen.flags);
    if (chosen.mode == MF::kInterpolation_Bezier)
        InitializeAutoSpatialTangents(inParam, ioKeyframe);
    else
        ResetKeyframeSpatialTangents(ioKeyframe);
}

// Turns the other tangent to point exactly away from the kept one while it keeps its own length.
// With (3, 4) kept and (0, 10) on the other side, the direction is (0.6, 0.8) and the other
// tangent becomes (-6, -8).
void ForceContinuousBezierTangent(ORX::UInt32 inDirectionToKeepIntact, MF::PointKeyframe& ioKeyframe)
{
    KEL_REQUIRE_AS(
        inDirectionToKeepIntact <= MF::kfDirection_Outgoing,
        "inDirectionToKeepIntact == MF::kfDirection_Incoming || inDirectionToKeepIntact == MF::kfDirection_Outgoing");
    // Swaps the two directions, which relies on incoming being 0. The check above also keeps this
    // unsigned subtraction from wrapping around.
    const ORX::UInt32 other = MF::kfDirection_Outgoing - inDirectionToKeepIntact;
    const Point kept = ioKeyframe.GetSpatialTangent(inDirectionToKeepIntact);
    const Point turned = ioKeyframe.GetSpatialTangent(other);
    const double keptLength = std::hypot(kept.x, kept.y), length = std::hypot(turned.x, turned.y);

    // A kept tangent without length counts as one that points up.
    const Point direction = keptLength == 0.0 ? Point{0.0, 1.0} : Point{kept.x / keptLength, kept.y / keptLength};
    // A tangent without length stays without length, whatever the direction.
    ioKeyframe.SetSpatialTangent(other, {-direction.x * length, -direction.y * length});
}

} // namespace PointKeyframeUtils

} // namespace BE
