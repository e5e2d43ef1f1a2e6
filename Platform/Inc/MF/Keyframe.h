#pragma once
#include <algorithm>
#include <cstddef>

#include "MF/Types.h"
#include "ORX/Sharing.h"
#include "kelcore/Contract.h"
#include "kelmediatypes/TickTime.h"

namespace MF {

inline constexpr std::uint32_t kfDirection_Incoming = 0;
inline constexpr std::uint32_t kfDirection_Outgoing = 1;

template <class T>
T& ForDirection(std::uint32_t inDirection, T& inIncoming, T& inOutgoing)
{
    KEL_REQUIRE(inDirection == kfDirection_Incoming || inDirection == kfDirection_Outgoing);
    return inDirection == kfDirection_Incoming ? inIncoming : inOutgoing;
}

// How fast the value arrives at or leaves a keyframe, and how much of the segment that shapes. The handle of the curve
// lies at the end of that part, at the value that the speed gives there.
class TemporalEaseData {
public:
    double GetSpeed() const { return mSpeed; } // value units per second
    void SetSpeed(double inSpeed) { mSpeed = inSpeed; }
    double GetInfluence() const { return mInfluence; }
    void SetInfluence(double inInfluence)
    {
        KEL_REQUIRE(inInfluence >= 0.0 && inInfluence <= 1.0);
        mInfluence = inInfluence;
    }
    bool operator==(const TemporalEaseData&) const = default;

private:
    double mSpeed = 0.0;
    double mInfluence = 0.0;
};

// The curve that leaves a keyframe toward the next one. The one that leads to a Bezier keyframe is a Bezier curve, too,
// unless it holds.
inline constexpr std::uint32_t kInterpolation_Linear = 0;
inline constexpr std::uint32_t kInterpolation_EaseOut = 1;   // slows down before the next keyframe
inline constexpr std::uint32_t kInterpolation_EaseIn = 2;    // starts slowly
inline constexpr std::uint32_t kInterpolation_EaseInOut = 3; // both
inline constexpr std::uint32_t kInterpolation_Hold = 4;
inline constexpr std::uint32_t kInterpolation_Bezier = 5;     // shaped by TemporalEaseData, straight without any
inline constexpr std::uint32_t kInterpolation_Time = 6;       // linear; the time parameter's own
inline constexpr std::uint32_t kInterpolation_SpeedRamp = 7;  // time remapping only
inline constexpr std::uint32_t kInterpolation_TimeLinear = 8; // time remapping only

// The lowest bits of the mode flags hold the kind of a Bezier keyframe.
inline constexpr std::uint32_t kBezierKind_Mask = 7;
inline constexpr std::uint32_t kBezierKind_Automatic = 4; // computed anew whenever a neighbour changes

class KeyframeBase {
public:
    virtual ~KeyframeBase() = default;
    virtual std::uint32_t GetType() const = 0;
    virtual ORX::ObjectPtr<KeyframeBase> Clone() const = 0;

    // The same type, position, curve and value; velocity caches do not count.
    friend bool operator==(const KeyframeBase& a, const KeyframeBase& b)
    {
        return a.GetType() == b.GetType() && a.IsEqual(b);
    }

    const kelmediatypes::TickTime& GetPosition() const { return mPosition; }
    void SetPosition(const kelmediatypes::TickTime& inPosition) { mPosition = inPosition; }
    std::uint32_t GetTemporalInterpolationMode() const { return mTemporalMode; }
    void SetTemporalInterpolationMode(std::uint32_t inMode) { mTemporalMode = inMode; }
    std::uint32_t GetTemporalModeFlags() const { return mTemporalFlags; }
    void SetTemporalModeFlags(std::uint32_t inFlags) { mTemporalFlags = inFlags; }

    const TemporalEaseData& GetTemporalEase(std::uint32_t inDirection) const
    {
        return ForDirection(inDirection, mIncomingEase, mOutgoingEase);
    }
    TemporalEaseData& GetTemporalEase(std::uint32_t inDirection)
    {
        return ForDirection(inDirection, mIncomingEase, mOutgoingEase);
    }

    // Half the way to the handle, which lies twice as far from the keyframe.
    kelmediatypes::TickTime GetIncomingInfluenceTime(const kelmediatypes::TickTime& inPreviousKeyframePosition) const
    {
        KEL_REQUIRE(inPreviousKeyframePosition < mPosition);
        return mPosition - ((mPosition - inPreviousKeyframePosition) * mIncomingEase.GetInfluence()) / 2.0;
    }
    kelmediatypes::TickTime GetOutgoingInfluenceTime(const kelmediatypes::TickTime& inNextKeyframePosition) const
    {
        KEL_REQUIRE(inNextKeyframePosition > mPosition);
        return mPosition + ((inNextKeyframePosition - mPosition) * mOutgoingEase.GetInfluence()) / 2.0;
    }

protected:
    KeyframeBase() = default;
    KeyframeBase(const KeyframeBase&) = default;
    KeyframeBase& operator=(const KeyframeBase&) = default;

    // For a record of the same type.
    virtual bool IsEqual(const KeyframeBase& inOther) const
    {
        return mPosition == inOther.mPosition && mTemporalMode == inOther.mTemporalMode &&
               mTemporalFlags == inOther.mTemporalFlags && mIncomingEase == inOther.mIncomingEase &&
               mOutgoingEase == inOther.mOutgoingEase;
    }

private:
    kelmediatypes::TickTime mPosition;
    std::uint32_t mTemporalMode = kInterpolation_Linear;
    std::uint32_t mTemporalFlags = 0;
    TemporalEaseData mIncomingEase;
    TemporalEaseData mOutgoingEase;
};

template <class T>
class KeyframeWithValue : public KeyframeBase {
public:
    using ValueType = T;
    std::uint32_t GetType() const override { return ParamType<T>::kCode; }
    const T& GetValue() const { return mValue; }
    void SetValue(const T& inValue) { mValue = inValue; }

protected:
    bool IsEqual(const KeyframeBase& inOther) const override
    {
        return KeyframeBase::IsEqual(inOther) && mValue == static_cast<const KeyframeWithValue&>(inOther).mValue;
    }

private:
    T mValue{};
};

template <class T>
class Keyframe : public KeyframeWithValue<T> {
public:
    ORX::ObjectPtr<KeyframeBase> Clone() const override { return std::make_shared<Keyframe>(*this); }
};

// Abstract, because whatever has the type code of a point is taken for a PointKeyframe. Make one of those.
template <>
class Keyframe<ORX::ParamPoint<double>> : public KeyframeWithValue<ORX::ParamPoint<double>> {};

using ArbKeyframe = Keyframe<BinaryData>;

class PointKeyframe;

// The path lengths of the segment from one point keyframe to the next, and what path it was.
class PointKeyframeVelocityCache {
public:
    static constexpr std::uint32_t kSteps = 32;

    bool IsInitialized() const { return mIsInitialized; }
    double GetLength() const { return mLengths[kSteps]; }
    double GetCumulativeLength(std::uint32_t inSample) const
    {
        return mLengths[inSample];
    } // at Bezier parameter sample/32
    double GetAverageSpeed() const // per second
    {
        const double seconds = mEnd.ToSeconds() - mStart.ToSeconds();
        return seconds == 0.0 ? 0.0 : GetLength() / seconds;
    }

    // The i from 0 to 30 whose samples i, i + 1 and i + 2 lie around the distance.
    std::uint32_t FindDistanceIndex(double inDistance) const
    {
        const double* const found = std::lower_bound(mLengths + 1, mLengths + kSteps - 1, inDistance);
        return std::uint32_t(found - (mLengths + 1));
    }

private:
    friend PointKeyframe;
    friend void InitializeVelocityCache(const PointKeyframe&, const PointKeyframe&, PointKeyframeVelocityCache&);

    bool mIsInitialized = false;
    kelmediatypes::TickTime mStart, mEnd;
    ORX::ParamPoint<double> mPath[4];
    double mLengths[kSteps + 1] = {};
};

class PointKeyframe : public Keyframe<ORX::ParamPoint<double>> {
public:
    ORX::ObjectPtr<KeyframeBase> Clone() const override { return std::make_shared<PointKeyframe>(*this); }

    // New keyframes have the Bezier mode. Their tangents, offsets from the point, are computed until the flags are 0.
    // On such a path the temporal EaseOut, EaseIn and EaseInOut do nothing. They work between two keyframes of another
    // mode, where the path goes straight.
    std::uint32_t GetSpatialInterpolationMode() const { return mSpatialMode; }
    void SetSpatialInterpolationMode(std::uint32_t inMode) { mSpatialMode = inMode; }
    std::uint32_t GetSpatialModeFlags() const { return mSpatialFlags; }
    void SetSpatialModeFlags(std::uint32_t inFlags) { mSpatialFlags = inFlags; }

    const ValueType& GetSpatialTangent(std::uint32_t inDirection) const
    {
        return ForDirection(inDirection, mIncomingTangent, mOutgoingTangent);
    }
    void SetSpatialTangent(std::uint32_t inDirection, const ValueType& inTangent)
    {
        ForDirection(inDirection, mIncomingTangent, mOutgoingTangent) = inTangent;
    }

    // The lengths of the path to the next keyframe. They are kept, shared with copies, and measured anew when either
    // end has changed. Two threads must not ask one keyframe at the same time.
    const PointKeyframeVelocityCache& MeasurePath(const PointKeyframe& inNext) const;

protected:
    bool IsEqual(const KeyframeBase& inOther) const override
    {
        const auto& other = static_cast<const PointKeyframe&>(inOther);
        return Keyframe::IsEqual(other) && mSpatialMode == other.mSpatialMode && mSpatialFlags == other.mSpatialFlags &&
               mIncomingTangent == other.mIncomingTangent && mOutgoingTangent == other.mOutgoingTangent;
    }

private:
    std::uint32_t mSpatialMode = kInterpolation_Bezier;
    std::uint32_t mSpatialFlags = kBezierKind_Automatic;
    ValueType mIncomingTangent, mOutgoingTangent;
    mutable ORX::ObjectPtr<const PointKeyframeVelocityCache> mVelocityCache; // no part of what the keyframe is
};

// Orders a set of keyframes by position and finds them by time alone.
struct KeyframePositionLess {
    using is_transparent = void;

    template <class A, class B>
    bool operator()(const A& a, const B& b) const
    {
        return PositionOf(a) < PositionOf(b);
    }

private:
    static const kelmediatypes::TickTime& PositionOf(const KeyframeBase& inKeyframe)
    {
        return inKeyframe.GetPosition();
    }
    static const kelmediatypes::TickTime& PositionOf(const kelmediatypes::TickTime& inTime) { return inTime; }
};

} // namespace MF
