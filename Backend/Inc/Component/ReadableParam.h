/*
 * Answers questions about a parameter's settings, keyframes and values from one record, and makes
 * light copies that share that record. Queries lock the record one call at a time, so two calls in
 * a row may see different states of it. Values over time come from Evaluate, which gathers the
 * neighbouring keyframes under the lock and interpolates after letting it go. IsCurrent asks
 * whether two objects still share a record, and compares no keyframes. What differs between value
 * types comes from Family: keyframe, bounds, interpolator and serializer.
 */
#pragma once
#include <optional>

#include "Component/KeyframeData.h"
#include "ORX/Sharing.h"

namespace BE {

// What parameters of every family and their light copies have in common.
class KeyframedParamBase : public IComponentParam {
public:
    // Whether neither has changed since one was made from the other.
    virtual bool SharesDataWith(const IComponentParam& inOther) const = 0;

    // Whether a light copy still shows what its parameter does.
    static bool IsCurrent(const IComponentParamRef& inLightCopy, const IComponentParamRef& inParam)
    {
        // An empty reference gives a null pointer here, and so does a parameter of another base;
        // both count as out of date.
        const auto* const copy = dynamic_cast<const KeyframedParamBase*>(inLightCopy.Get());
        return copy && inParam && copy->SharesDataWith(*inParam);
    }
};

// The reading face of a parameter over its record.
template <class Family>
class ReadableParam : public KeyframedParamBase {
public:
    using Time = kelmediatypes::TickTime;
    using Keyframe = typename Family::Keyframe;
    using Value = typename Family::Value;
    using Data = KeyframeData<Family>;
    using Cache = MF::KeyframeCache<Keyframe>;
    using Range = MF::KeyframeRange<Value, Keyframe>;

    // The temporary lock lives until the end of the full expression, so the string is made before
    // the name can change.
    kelcore::UTF16String GetName() const override { return ORX::MakeString(ReadLock(mData)->name.View()); }
    // The static_casts to Keyframe and Range in this class rest on this code, so a derived class
    // must not answer with another one.
    ORX::UInt32 GetType() const final { return MF::ParamType<Value>::kCode; }
    bool IsTimeVarying() const override { return ReadLock(mData)->isTimeVarying; }
    bool IsLocked() const override { return ReadLock(mData)->isLocked; }
    bool IsInverted() const override { return false; }
    bool IsArbitraryDataType() const override { return false; }
    ORX::UInt32 GetParameterControlType() const override { return ReadLock(mData)->controlType; }
    ORX::UInt32 GetControlSubType() const override { return ReadLock(mData)->controlSubType; }

    // The start keyframe is kept apart from this list, so a parameter without keyframes still has
    // a value.
    bool HasNoKeyframes() const override { return ReadLock(mData)->keyframes.empty(); }
    bool HasKeyframeAt(const Time& inTime) const override;
    bool FindNearestKeyframe(const Time& inTime, const Time& inTolerance, Time& outTime) const override;
    void GetPreviousKeyframeTime(Time& ioTime) const override;
    void GetNextKeyframeTime(Time& ioTime) const override;
    void GetKeyframeTimes(const Time& inStart, const Time& inEnd, std::vector<Time>& outTimes) const override;
    void GetKeyframeList(const Time& inStart, const Time& inEnd, MF::KeyframeRangeBase& outRange) const override;
    void GetValueAtTime(const Time& inTime, MF::KeyframeCacheBase* ioCache,
                        MF::KeyframeBase* outKeyframe) const override
    {
        // The type code has to match before the static_cast below, which checks nothing itself. A
        // cache of another type becomes null in the dynamic_cast, and Evaluate then uses its own.
        KEL_REQUIRE(outKeyframe);
        KEL_REQUIRE(outKeyframe->GetType() == GetType());
        Evaluate(mData, inTime, dynamic_cast<Cache*>(ioCache), static_cast<Keyframe&>(*outKeyframe));
    }

    ORX::ObjectPtr<MF::KeyframeBase> GetKeyframeRefAtTime(const Time& inTime) const override;
    void GetKeyframeAtTime(const Time& inTime, MF::KeyframeBase& outKeyframe) const override;
    ORX::ObjectPtr<MF::KeyframeBase> GetStartKeyframe() const override;

    bool IsInterpolationModeSupported(ORX::UInt32 inMode) const override
    {
        return ReadLock(mData)->CanBeAnimated() && Family::SupportsMode(inMode);
    }
    void ApplyBinaryKeyframeInfo(const BinaryKeyframeInfo&) override {}
    void SetName(const ORX::ImmutableString& inName) override { ChangeLock(mData)->name = inName; }
    double GetSpeedAtTime(const Time& inTime) const override;
    void SetLightCopyIsSelf(bool) override {}
    std::string GetDebugString() const override;

    bool SharesDataWith(const IComponentParam& inOther) const final
    {
        // A parameter of another family fails the cast and shares nothing.
        const auto* const other = dynamic_cast<const ReadableParam*>(&inOther);
        return other && mData.SharesRecordWith(other->mData);
    }

protected:
    using Holder = ORX::SharedObject<Data>;
    using ReadLock = typename Holder::ReadLock;
    using ChangeLock = typename Holder::ChangeLock;

    ReadableParam() { mData.CreateTag(); }
    // Copies the holder alone, which shares the record; the base starts afresh.
    ReadableParam(const ReadableParam& inSource) : KeyframedParamBase(), mData(inSource.mData) {}

    // Fills the middle keyframe of a window from its neighbours. No lock is held: a plug-in may take part in it.
    virtual void InterpolateKeyframes(Keyframe* ioKeyframes, ORX::UInt32 inCount) const
    {
        Family::Interpolator::Interpolate(ioKeyframes, inCount);
    }

    // Shared with the light copies made from it. Reads go through ReadLock and changes through
    // ChangeLock.
    Holder mData;

private:
    // Takes the holder as an argument so that GetKeyframeList can evaluate its own copy instead of
    // mData.
    void Evaluate(const Holder& inData, const Time& inTime, Cache* ioCache, Keyframe& outKeyframe) const;
};

// Shows what a parameter showed when the copy was made. It costs one allocation, however many keyframes there are.
template <class Family>
class LightParam final : public ReadableParam<Family> {
    ORX_OBJECT(LightParam, IComponentParam)
public:
    explicit LightParam(const ReadableParam<Family>& inSource) : ReadableParam<Family>(inSource) {}
    LightParam(const LightParam& inSource) : ReadableParam<Family>(inSource) {}
    IComponentParamRef Clone() override { return ORX::NewInstance<LightParam>(*this); }
    // A copy of a copy shares the same record, so IsCurrent holds for it as long as for the first.
    IComponentParamRef GetLightCopy() override { return Clone(); }
};

template <class Family>
bool ReadableParam<Family>::HasKeyframeAt(const Time& inTime) const
{
    // A keyframe close to the time counts, not just one exactly at it.
    const ReadLock data(mData);
    return data->FindNear(inTime) != data->keyframes.end();
}

template <class Family>
bool ReadableParam<Family>::FindNearestKeyframe(const Time& inTime, const Time& inTolerance, Time& outTime) const
{
    const ReadLock data(mData);
    const auto near = data->FindNear(inTime, inTolerance);
    // When nothing is within the tolerance, outTime keeps what the caller had in it.
    if (near == data->keyframes.end()) return false;
    outTime = near->GetPosition();
    return true;
}

template <class Family>
void ReadableParam<Family>::GetPreviousKeyframeTime(Time& ioTime) const
{
    const ReadLock data(mData);
    const auto near = data->FindNear(ioTime), end = data->keyframes.end();
    // A keyframe near the time counts as the one we stand on, and the step starts from it.
    // Otherwise a time slightly after a keyframe would find that same keyframe again. With
    // keyframes at 10, 20 and 30, 20 leads to 10, 25 leads to 20, and 10 leads to kTime_Invalid.
    const auto found = near == end ? data->FindBefore(ioTime) : data->Preceding(near);
    ioTime = found == end ? kelmediatypes::kTime_Invalid : found->GetPosition();
}

template <class Family>
void ReadableParam<Family>::GetNextKeyframeTime(Time& ioTime) const
{
    const ReadLock data(mData);
    const auto near = data->FindNear(ioTime), end = data->keyframes.end();
    // The mirror of GetPreviousKeyframeTime: with keyframes at 10, 20 and 30, 20 leads to 30 and
    // 30 to kTime_Invalid.
    const auto found = near == end ? data->FindAfter(ioTime) : std::next(near);
    ioTime = found == end ? kelmediatypes::kTime_Invalid : found->GetPosition();
}

template <class Family>
void ReadableParam<Family>::GetKeyframeTimes(const Time& inStart, const Time& inEnd, std::vector<Time>& outTimes) const
{
    outTimes.clear();
    const ReadLock data(mData);
    // Both ends belong to the range: from 10 to 20, keyframes at 10 and at 20 are listed.
    for (auto each = data->FindAtOrAfter(inStart); each != data->keyframes.end() && each->GetPosition() <= inEnd;
         ++each)
        outTimes.push_back(each->GetPosition());
}

template <class Family>
void ReadableParam<Family>::GetKeyframeList(const Time& inStart, const Time& inEnd,
                                            MF::KeyframeRangeBase& outRange) const
{
    KEL_REQUIRE(outRange.GetParamType() == GetType());
    auto& range = static_cast<Range&>(outRange);
    const Holder now(mData); // keyframes and values of one moment
    Keyframe start, end;
    {
        // The lock ends with this block, since Evaluate takes its own lock on the same holder.
        const ReadLock data(now);
        range.mKeyframes.mKeyframes = data->GetKeyframes(inStart, inEnd);
        start = end = data->startKeyframe;
    }
    // At the start keyframe's own position its value is already right. An end of kTime_Max is not
    // evaluated either, and the end value is then that of the start keyframe.
    if (inStart != start.GetPosition()) Evaluate(now, inStart, nullptr, start);
    if (inEnd != kelmediatypes::kTime_Max) Evaluate(now, inEnd, nullptr, end);
    range.mStartTime = inStart;
    range.mStartValue = start.GetValue();
    range.mEndTime = inEnd;
    range.mEndValue = end.GetValue();
}

template <class Family>
void ReadableParam<Family>::Evaluate(const Holder& inData, const Time& inTime, Cache* ioCache,
                                     Keyframe& outKeyframe) const
{
    std::optional<Cache> ownCache; // most parameters are static and need none
    typename Family::Bounds bounds;
    ORX::UInt32 reach = 0;
    {
        const ReadLock data(inData);
        // A static parameter has one value for every time, so neither a window nor interpolation
        // is needed.
        if (data->IsStatic()) return Family::MakeStaticKeyframe(outKeyframe, inTime, data->startKeyframe.GetValue());
        if (!ioCache) ioCache = &ownCache.emplace();
        // Copies the neighbours into the cache, so that they outlast the lock. The cache is still
        // written after the lock has gone, so two threads must not pass the same one.
        reach = data->FillWindow(inTime, *ioCache);
        if (data->isDiscontinuous) {
            // The window has the wanted time in the middle, at index reach, and the keyframe
            // before it at reach - 1. That one holds its value until the next, and only its
            // position is replaced by the time asked for.
            outKeyframe = ioCache->GetKeyframes()[reach - 1];
            return outKeyframe.SetPosition(inTime);
        }
        // Copied because the record may change once the lock is released.
        bounds = data->bounds;
    }
    Keyframe& result = ioCache->GetKeyframes()[reach];
    // The caller's cache may still hold the result of an earlier call in this slot.
    result = Keyframe();
    result.SetPosition(inTime);
    // With a reach of 2 the window has 5 keyframes, and the interpolator finds its target at 5 / 2
    // = 2, which is result.
    InterpolateKeyframes(ioCache->GetKeyframes(), 2 * reach + 1);
    // Clamped last, since an interpolated value may leave the bounds even when its neighbours keep
    // them.
    result.SetValue(bounds.Clamp(result.GetValue()));
    outKeyframe = result;
}

template <class Family>
ORX::ObjectPtr<MF::KeyframeBase> ReadableParam<Family>::GetKeyframeRefAtTime(const Time& inTime) const
{
    // Never null: where no keyframe is near, the caller gets a default one.
    const auto keyframe = std::make_shared<Keyframe>();
    GetKeyframeAtTime(inTime, *keyframe);
    return keyframe;
}

template <class Family>
void ReadableParam<Family>::GetKeyframeAtTime(const Time& inTime, MF::KeyframeBase& outKeyframe) const
{
    KEL_REQUIRE(outKeyframe.GetType() == GetType());
    const ReadLock data(mData);
    const auto near = data->FindNear(inTime);
    // A found keyframe keeps its own position, which may differ slightly from inTime. A default
    // keyframe does not tell that none was found; HasKeyframeAt does.
    static_cast<Keyframe&>(outKeyframe) = near == data->keyframes.end() ? Keyframe() : *near;
}

template <class Family>
ORX::ObjectPtr<MF::KeyframeBase> ReadableParam<Family>::GetStartKeyframe() const
{
    return std::make_shared<Keyframe>(ReadLock(mData)->startKeyframe);
}

template <class Family>
double ReadableParam<Family>::GetSpeedAtTime(const Time& inTime) const
{
    const ReadLock data(mData);
    // There is no speed before the first keyframe, nor from the last one on, as one of the two is
    // missing there.
    const auto previous = data->FindAtOrBefore(inTime), next = data->FindAfter(inTime), none = data->keyframes.end();
    if (data->isDiscontinuous || previous == none || next == none) return 0.0;
    // Differs from previous only when the time is exactly at a keyframe. With keyframes at 10, 20
    // and 30, time 20 gives 20, 30 and 10 for previous, next and before, while time 25 gives 20,
    // 30 and 20. At 10 nothing lies before, and previous stands in.
    const auto before = data->FindBefore(inTime);
    return Family::Interpolator::GetSpeed(inTime, *previous, *next, before == none ? *previous : *before);
}

template <class Family>
std::string ReadableParam<Family>::GetDebugString() const
{
    // One lock for all three parts, so that they describe the same state. Each part ends with the
    // separator, the last one too.
    const ReadLock data(mData);
    const std::string end(1, Family::kDebugSeparator);
    return (data->isTimeVarying ? "true" : "false") + end +
           ORX::MakeStdString(Family::Serializer::KeyframeToString(data->startKeyframe)) + end +
           ORX::MakeStdString(Family::Serializer::KeyframesToString(data->keyframes)) + end;
}

} // namespace BE
