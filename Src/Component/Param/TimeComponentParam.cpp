#include "BE/Component/ITimeComponentParam.h"

#include <optional>

#include "BE/Component/ControlTypes.h"
#include "BE/Core/Action.h"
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

// Values that a host has read from a curve lie a trace late, and each further reading adds one.
bool IsNear(const Time& inOne, const Time& inOther) { return std::abs((inOne - inOther).ToSeconds()) < 0.001; }

// Whether the media plays as it is from one keyframe to the next.
bool IsNormal(const Keyframe& inFirst, const Keyframe& inSecond)
{
    return inFirst.GetTemporalInterpolationMode() == MF::kInterpolation_Time &&
           inSecond.GetTemporalInterpolationMode() == MF::kInterpolation_Time &&
           IsNear(inSecond.GetPosition() - inFirst.GetPosition(), MediaTimeOf(inSecond) - MediaTimeOf(inFirst));
}

// Both move on when the source grows.
struct CurveEnd {
    double bound;
    std::optional<Keyframe> last;
};

// By how much the end of a clip has moved, and where that of its source is now.
struct CurveGrowth {
    Time length, sourceEnd;
};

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

    CurveEnd GetEnd() const;
    Time GetClipEnd() const;
    void Grow(const CurveGrowth& inGrowth);
    std::optional<CurveGrowth> TakeGrowthBack(const CurveEnd& inThen);

protected:
    IActionRef Enclose(const IActionRef& inEdit) override;
    void InterpolateKeyframes(Keyframe* ioKeyframes, ORX::UInt32 inCount) const override
    {
        TimeRemappingInterpolator::Interpolate(ioKeyframes, inCount, ReadLock(mData)->keyframes);
    }

private:
    struct EditAction;

    std::vector<Keyframe> GetCurve() const { return ReadLock(mData)->GetKeyframes(kTime_Min, kTime_Max); }

    std::optional<CurveGrowth> mGrowth; // since the edit whose steps are being replayed
};
using TimeComponentParamRef = ORX::InterfaceRef<TimeComponentParam>;

// Between an edit and its undo the source may grow. So that the steps of the edit meet the end that they know, undo and
// redo take the growth back first, and make it again afterwards.
struct TimeComponentParam::EditAction {
    TimeComponentParamRef mCurve;
    IActionRef mEdit;

    void Commit(ITransaction& transaction) const
    {
        const auto goBackToHere = [this] {
            return [curve = mCurve, end = mCurve->GetEnd()] { curve->mGrowth = curve->TakeGrowthBack(end); };
        };
        const auto growAgain = [curve = mCurve] {
            if (curve->mGrowth) curve->Grow(*curve->mGrowth);
        };
        transaction.AddUndoable(goBackToHere(), growAgain);
        transaction.AddAction(mEdit);
        transaction.AddUndoable(growAgain, goBackToHere());
    }
};

IActionRef TimeComponentParam::Enclose(const IActionRef& inEdit)
{
    return CreateAction(EditAction{this, inEdit}, inEdit->GetDataLockFlag());
}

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

CurveEnd TimeComponentParam::GetEnd() const
{
    const ReadLock data(mData);
    CurveEnd end{data->bounds.upper, std::nullopt};
    if (!data->keyframes.empty()) end.last = *data->keyframes.rbegin();
    return end;
}

// Where a clip with this curve ends. While the curve changes nothing, that is the end of the source.
Time TimeComponentParam::GetClipEnd() const
{
    const CurveEnd end = GetEnd();
    const Time last = end.last ? end.last->GetPosition() : kTime_Zero, sourceEnd(end.bound);
    return last < sourceEnd && sourceEnd < kTime_Max && IsIdentity() ? sourceEnd : last;
}

// A last keyframe that stands at the end of the source moves on with it, or a file that grows all day would leave
// thousands of them behind.
void TimeComponentParam::Grow(const CurveGrowth& inGrowth)
{
    Time position = std::min(GetClipEnd() + inGrowth.length, kTime_Max);
    // After nine hours a number of seconds is coarser than a tick. What changes nothing must not begin to.
    if (std::abs((position - inGrowth.sourceEnd).GetTicks()) <= 2) position = inGrowth.sourceEnd;
    Keyframe end;
    end.SetPosition(position);
    end.SetValue(inGrowth.sourceEnd.ToSeconds());
    end.SetTemporalInterpolationMode(MF::kInterpolation_Time);
    MakeChange([&](Data& data) {
        const Time oldSourceEnd(std::exchange(data.bounds.upper, end.GetValue()));
        if (data.keyframes.empty()) return; // until a redo brings them back
        const auto last = std::prev(data.keyframes.end());
        const bool movesOn = last != data.keyframes.begin() && IsNear(MediaTimeOf(*last), oldSourceEnd) &&
                             IsNormal(*std::prev(last), *last) && IsNormal(*last, end);
        if (movesOn) data.keyframes.erase(last);
        data.AddKeyframes({end});
    });
    SendChange();
}

// Growth has left the last keyframe at the end of the source. Else somebody has changed the curve without undo.
std::optional<CurveGrowth> TimeComponentParam::TakeGrowthBack(const CurveEnd& inThen)
{
    const CurveEnd now = GetEnd();
    if (now.bound == inThen.bound || bool(now.last) != bool(inThen.last)) return {};
    if (now.last && now.last->GetValue() != now.bound) return {};
    const Time clipEnd = GetClipEnd(), lastThen = inThen.last ? inThen.last->GetPosition() : kTime_Zero;
    if (now.last && now.last->GetPosition() <= lastThen) return {};
    MakeChange([&](Data& data) {
        data.bounds.upper = inThen.bound;
        if (!inThen.last) return;
        data.keyframes.erase(data.FindAfter(lastThen), data.keyframes.end());
        data.keyframes.insert(*inThen.last);
    });
    SendChange();
    return CurveGrowth{clipEnd - GetClipEnd(), Time(now.bound)};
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

void ExtendTimeCurveAction::Commit(ITransaction& transaction) const
{
    const TimeComponentParamRef curve = &dynamic_cast<TimeComponentParam&>(*mCurve);
    const auto grow = [curve, sourceEnd = mSourceEnd] { // a redo may find that the source of before has grown
        const std::optional<Keyframe> last = curve->GetEnd().last;
        const Time clipEnd = last ? last->GetPosition() + sourceEnd - MediaTimeOf(*last) : sourceEnd;
        curve->Grow({clipEnd - curve->GetClipEnd(), sourceEnd});
    };
    transaction.AddUndoable(grow, [curve, end = curve->GetEnd()] { curve->TakeGrowthBack(end); });
}

void RegisterTimeComponentParamClass()
{
    ORX::ClassFactory::RegisterORXClass(TimeParamFamily::kClass.id, "ParamClassID<Type>()", TimeParamFamily::kClassName,
                                        ORX::ClassFactory::CreateObject<TimeComponentParam>);
}

} // namespace BE
