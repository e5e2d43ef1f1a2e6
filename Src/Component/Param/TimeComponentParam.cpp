#include "BE/Component/ITimeComponentParam.h"

#include <optional>

#include "BE/Component/ControlTypes.h"
#include "Component/ControlledParam.h"
#include "Component/Keyframe/TimeRemappingInterpolator.h"
#include "Component/KeyframeBounds.h"
#include "Component/KeyframeInterpolator.h"
#include "Component/KeyframeSerializer.h"
#include "Component/TimeComponentParamClass.h"
#include "ORX/ClassFactory.h"

namespace BE {

namespace {

using kelmediatypes::kTime_Max, kelmediatypes::kTime_Min, kelmediatypes::kTime_Zero;
using Time = kelmediatypes::TickTime;
using Keyframe = MF::Keyframe<double>;

constexpr double kOneDay = 86400.0; // seconds; no clip and no media is longer

struct TimeParamFamily : ParamFamily<Keyframe> {
    using Bounds = KeyframeBounds<double>;
    using Interpolator = KeyframeInterpolator<double>; // the parameter has its own
    using Serializer = KeyframeSerializer<double, Decimals::kAll>;
    static constexpr bool kIsControl = true;
    static constexpr bool kKeepsMissingStart = true;
    static constexpr char kDebugSeparator = '\n';
    static constexpr const char kClassName[] = "TimeComponentParam";
    static constexpr StoredClass kClass{kelcore::utility::Guid("278ae1f9-ab7b-4dff-a53c-21029a399a9d"), kClassName, 8,
                                        3};

    // The media plays as it is.
    static void MakeStaticKeyframe(Keyframe& ioKeyframe, const Time& inTime, double /*inValue*/)
    {
        ParamFamily::MakeStaticKeyframe(ioKeyframe, inTime, inTime.ToSeconds());
        ioKeyframe.SetTemporalInterpolationMode(MF::kInterpolation_Time);
    }
    static void MakeLeadingKeyframe(Keyframe& ioKeyframe, const Keyframe& /*inStart*/)
    {
        ioKeyframe.SetPosition(kTime_Zero);
        ioKeyframe.SetValue(0.0);
    }
    static void MakeTrailingKeyframe(Keyframe& ioKeyframe)
    {
        ioKeyframe.SetPosition(Time(kOneDay));
        ioKeyframe.SetValue(kOneDay);
    }
    static ORX::UInt32 GetReach(const Keyframe& inPrevious)
    {
        return inPrevious.GetTemporalInterpolationMode() == MF::kInterpolation_Time ? 2 : 1;
    }
};

Time MediaTimeOf(const Keyframe& inKeyframe) { return Time(inKeyframe.GetValue()); }

// Where nothing lies in the whole, nothing lies in its part.
double GetRatio(const Time& inPart, const Time& inWhole) { return inWhole == kTime_Zero ? 0.0 : inPart / inWhole; }

// How much of the media a curve plays from one clip time to another, forwards or backwards.
Time MediaSpan(const std::vector<Keyframe>& inCurve, const Time& inStart, const Time& inEnd)
{
    Time span, clip, media; // the keyframe before: its clip time and media time
    for (const Keyframe& keyframe : inCurve) {
        const Time position = keyframe.GetPosition(), value = MediaTimeOf(keyframe);
        const Time played = value < media ? media - value : value - media;
        if (position > inEnd) {
            span += played * GetRatio(inEnd - std::max(clip, inStart), position - clip);
            clip = position;
            break;
        }
        if (position >= inStart)
            span += clip < inStart ? played * GetRatio(position - inStart, position - clip) : played;
        clip = position;
        media = value;
        if (position == inEnd) break;
    }
    if (clip < inEnd) span += inEnd - std::max(clip, inStart); // the media plays normally after the last keyframe
    return span;
}

// How long a curve takes to play a span of the media.
Time ClipSpan(const std::vector<Keyframe>& inCurve, const Time& inMediaStart, const Time& inMediaSpan)
{
    const Time mediaEnd = inMediaStart + inMediaSpan;
    std::optional<Time> start; // where the span begins
    Time played, clip, media;  // up to the keyframe before
    for (const Keyframe& keyframe : inCurve) {
        const Time position = keyframe.GetPosition(), value = MediaTimeOf(keyframe);
        if (position == clip) {
            media = value;
            continue;
        }
        const Time length = position - clip, step = value - media, next = played + step;
        if (next >= inMediaStart && played > inMediaStart) {
            if (next >= mediaEnd) return clip + length * GetRatio(mediaEnd - played, step) - start.value_or(kTime_Zero);
        } else if (next >= inMediaStart) {
            if (played == inMediaStart && step == inMediaSpan) return length;
            if (next > mediaEnd) return length * GetRatio(inMediaSpan, step);
            start = clip + length * GetRatio(inMediaStart - played, step);
        }
        played = next;
        clip = position;
        media = value;
    }
    // The media plays normally after the last keyframe.
    return clip - start.value_or(clip + (inMediaStart - played)) + std::max(kTime_Zero, mediaEnd - played);
}

class TimeComponentParam final : public ITimeComponentParam,
                                 public ControlledParam<TimeParamFamily>,
                                 public ORX::IWeakReferenceCapable {
    using Param = ControlledParam<TimeParamFamily>;
    // Known by its first face: that is what comes out when the root interface is asked for.
    ORX_BROKERED_OBJECT(TimeComponentParam, ITimeComponentParam, Param, ORX::IWeakReferenceCapable)
public:
    using Time = kelmediatypes::TickTime;

    TimeComponentParam() = default;
    TimeComponentParam(const TimeComponentParam& inSource)
        : ITimeComponentParam(), Param(inSource), ORX::IWeakReferenceCapable()
    {}

    IComponentParamRef Clone() override { return ORX::NewInstance<TimeComponentParam>(*this); }
    IComponentParamRef GetLightCopy() override { return this; }
    void GetValueAtTime(const Time& inTime, MF::KeyframeCacheBase* ioCache,
                        MF::KeyframeBase* outKeyframe) const override;
    bool IsInterpolationModeSupported(ORX::UInt32 inMode) const override;
    double GetSpeedAtTime(const Time& inTime) const override;
    void SetCurrentValue(const MF::ParamValueBase&) override {}

    bool IsIdentity() const override;
    Time ClipTimeFromMediaTime(const KeyframeRange& inRange, const Time& inMediaTime) const override
    {
        return ClipSpan(inRange.mKeyframes.mKeyframes, kTime_Zero, inMediaTime);
    }
    Time ClipTimeFromMediaTime(const Time& inMediaTime) const override
    {
        return ClipSpan(GetCurve(), kTime_Zero, inMediaTime);
    }
    void ConvertClipRange(const KeyframeRange& inTarget, const Time& inStart, Time& ioEnd, Time& ioInPoint,
                          Time& outDifference) const override;

protected:
    void InterpolateKeyframes(Keyframe* ioKeyframes, ORX::UInt32 inCount) const override
    {
        TimeRemappingInterpolator::Interpolate(ioKeyframes, inCount, ReadLock(mData)->keyframes);
    }

private:
    std::vector<Keyframe> GetCurve() const { return ReadLock(mData)->GetKeyframes(kTime_Min, kTime_Max); }
};

// A ramp looks at the keyframes once more. They have to be those of the same moment, or a frame jumps during an edit.
void TimeComponentParam::GetValueAtTime(const Time& inTime, MF::KeyframeCacheBase* ioCache,
                                        MF::KeyframeBase* outKeyframe) const
{
    const ReadLock data(mData);
    Param::GetValueAtTime(inTime, ioCache, outKeyframe);
}

bool TimeComponentParam::IsInterpolationModeSupported(ORX::UInt32 inMode) const
{
    if (GetParameterControlType() == kControlType_TimeRemapping) return inMode == MF::kInterpolation_Time;
    return Param::IsInterpolationModeSupported(inMode);
}

double TimeComponentParam::GetSpeedAtTime(const Time& inTime) const
{
    const ReadLock data(mData);
    if (inTime <= kTime_Min || inTime >= kTime_Max || data->isDiscontinuous) return 0.0;
    return data->isTimeVarying ? TimeRemappingInterpolator::GetSpeed(inTime, data->keyframes) : 1.0;
}

// After 18 hours a number of seconds is coarser than a tick, so the nearest one counts too.
bool TimeComponentParam::IsIdentity() const
{
    const ReadLock data(mData);
    return std::all_of(data->keyframes.begin(), data->keyframes.end(), [](const Keyframe& inKeyframe) {
        const Time position = inKeyframe.GetPosition();
        return inKeyframe.GetValue() == position.ToSeconds() ||
               std::abs((MediaTimeOf(inKeyframe) - position).GetTicks()) <= 1;
    });
}

void TimeComponentParam::ConvertClipRange(const KeyframeRange& inTarget, const Time& inStart, Time& ioEnd,
                                          Time& ioInPoint, Time& outDifference) const
{
    const std::vector<Keyframe> curve = GetCurve();
    const std::vector<Keyframe>& target = inTarget.mKeyframes.mKeyframes;
    const Time before = MediaSpan(curve, kTime_Zero, ioInPoint);
    const Time played = MediaSpan(curve, ioInPoint, ioInPoint + (ioEnd - inStart));
    const Time length = ClipSpan(target, before, played);
    ioInPoint = ClipSpan(target, kTime_Zero, before);
    ioEnd = inStart + length;
    outDifference = length - played;
}

} // namespace

IComponentParamRef CreateTimeComponentParam() { return ORX::NewInstance<TimeComponentParam>(); }

void RegisterTimeComponentParamClass()
{
    ORX::ClassFactory::RegisterORXClass(TimeParamFamily::kClass.id, "ParamClassID<Type>()", TimeParamFamily::kClassName,
                                        ORX::ClassFactory::CreateObject<TimeComponentParam>);
}

} // namespace BE
