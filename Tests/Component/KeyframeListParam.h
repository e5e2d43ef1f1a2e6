/*
 * Supplies the tests with keyframes and with a parameter made of nothing else. ParamOf copies a
 * vector into a set ordered by position; the code under test walks it by asking for the time
 * before or after a given one and then fetching the keyframe there. Questions outside that path
 * throw, so a test shows when the tested code starts to lean on more of the interface.
 */
#pragma once
#include <set>

#include "BE/Component/IComponentParam.h"

// A parameter that is no more than its keyframes. Whoever needs another answer from it has no business with them.
template <class K>
class KeyframeListParam final : public BE::IComponentParam {
    ORX_OBJECT(KeyframeListParam, BE::IComponentParam)
public:
    explicit KeyframeListParam(const std::vector<K>& inKeyframes) : mKeyframes(inKeyframes.begin(), inKeyframes.end())
    {}

    // Asks a default keyframe, so an empty list has a type too.
    ORX::UInt32 GetType() const override { return K().GetType(); }
    bool HasNoKeyframes() const override { return mKeyframes.empty(); }
    void GetPreviousKeyframeTime(Time& ioTime) const override
    {
        // lower_bound finds the first keyframe not before ioTime, so the one in front of it is
        // strictly earlier. With none earlier, or no keyframes, the answer is kTime_Invalid.
        const auto found = mKeyframes.lower_bound(ioTime);
        ioTime = found == mKeyframes.begin() ? kelmediatypes::kTime_Invalid : std::prev(found)->GetPosition();
    }
    void GetNextKeyframeTime(Time& ioTime) const override
    {
        // Strictly later, so a keyframe exactly at ioTime is skipped.
        const auto found = mKeyframes.upper_bound(ioTime);
        ioTime = found == mKeyframes.end() ? kelmediatypes::kTime_Invalid : found->GetPosition();
    }
    ORX::ObjectPtr<MF::KeyframeBase> GetKeyframeRefAtTime(const Time& inTime) const override
    {
        // inTime must be the exact position of a keyframe, as the two searches above return it.
        // The caller gets a copy, and changes to it don't reach the set.
        return std::make_shared<K>(*mKeyframes.find(inTime));
    }
    void GetKeyframeAtTime(const Time& inTime, MF::KeyframeBase& outKeyframe) const override
    {
        // The cast is unchecked: outKeyframe has to be a K.
        static_cast<K&>(outKeyframe) = *mKeyframes.find(inTime);
    }

    kelcore::UTF16String GetName() const override { throw NotAsked(); }
    bool IsTimeVarying() const override { throw NotAsked(); }
    bool IsLocked() const override { throw NotAsked(); }
    bool IsInverted() const override { throw NotAsked(); }
    bool IsArbitraryDataType() const override { throw NotAsked(); }
    bool HasKeyframeAt(const Time&) const override { throw NotAsked(); }
    bool FindNearestKeyframe(const Time&, const Time&, Time&) const override { throw NotAsked(); }
    void GetKeyframeTimes(const Time&, const Time&, std::vector<Time>&) const override { throw NotAsked(); }
    void GetKeyframeList(const Time&, const Time&, MF::KeyframeRangeBase&) const override { throw NotAsked(); }
    BE::IComponentParamRef Clone() override { throw NotAsked(); }
    BE::IComponentParamRef GetLightCopy() override { throw NotAsked(); }
    void GetValueAtTime(const Time&, MF::KeyframeCacheBase*, MF::KeyframeBase*) const override { throw NotAsked(); }
    ORX::UInt32 GetParameterControlType() const override { throw NotAsked(); }
    ORX::UInt32 GetControlSubType() const override { throw NotAsked(); }
    ORX::ObjectPtr<MF::KeyframeBase> GetStartKeyframe() const override { throw NotAsked(); }
    bool IsInterpolationModeSupported(ORX::UInt32) const override { throw NotAsked(); }
    void ApplyBinaryKeyframeInfo(const BE::BinaryKeyframeInfo&) override { throw NotAsked(); }
    void SetName(const ORX::ImmutableString&) override { throw NotAsked(); }
    double GetSpeedAtTime(const Time&) const override { throw NotAsked(); }
    void SetLightCopyIsSelf(bool) override { throw NotAsked(); }
    std::string GetDebugString() const override { throw NotAsked(); }

private:
    struct NotAsked : ORX::Exception {
        NotAsked() : Exception("This parameter only knows its keyframes.") {}
    };

    // Of two keyframes that the order treats as equal, the set keeps the first.
    std::set<K, MF::KeyframePositionLess> mKeyframes;
};

template <class K>
BE::IComponentParamRef ParamOf(const std::vector<K>& inKeyframes)
{
    // A braced list needs the keyframe type spelled out, as in ParamOf<MF::PointKeyframe>, since K
    // can't be deduced from it.
    return ORX::NewInstance<KeyframeListParam<K>>(inKeyframes);
}

// A keyframe in one line: MakeKeyframe<double>(1.0, 10.0, MF::kInterpolation_Hold).
template <class T>
MF::Keyframe<T> MakeKeyframe(double inSeconds, T inValue, ORX::UInt32 inMode = 0, ORX::UInt32 inFlags = 0)
{
    MF::Keyframe<T> keyframe;
    keyframe.SetPosition(kelmediatypes::TickTime(inSeconds));
    keyframe.SetValue(inValue);
    keyframe.SetTemporalInterpolationMode(inMode);
    keyframe.SetTemporalModeFlags(inFlags);
    return keyframe;
}

inline MF::PointKeyframe MakePoint(double inSeconds, double inX, double inY, ORX::UInt32 inMode = 0)
{
    // Sets position, value and temporal mode; spatial mode and tangents keep their defaults until
    // a test sets them.
    MF::PointKeyframe keyframe;
    keyframe.SetPosition(kelmediatypes::TickTime(inSeconds));
    keyframe.SetValue({inX, inY});
    keyframe.SetTemporalInterpolationMode(inMode);
    return keyframe;
}
