#pragma once
#include <iterator>
#include <set>

#include "BE/Component/IComponentParamPrivate.h"
#include "Core/Archive.h"

namespace BE {

// Where one family of parameters answers differently from the others. A family derives from this, replaces what it
// must, and adds:
//
//     Bounds              what a value is clamped to
//     Interpolator        values and speeds between keyframes
//     Serializer          the text of keyframes
//     kIsControl          whether it answers MF::IControl, and stores its bounds
//     kClassName, kClass  how it is known in files
template <class K>
struct ParamFamily {
    using Keyframe = K;
    using Value = typename K::ValueType;
    using Time = kelmediatypes::TickTime;

    // The value at a time while no keyframe decides it. Leaves the ease alone.
    static void MakeStaticKeyframe(K& ioKeyframe, const Time& inTime, const Value& inValue)
    {
        ioKeyframe.SetPosition(inTime);
        ioKeyframe.SetValue(inValue);
        ioKeyframe.SetTemporalInterpolationMode(MF::kInterpolation_Hold);
        ioKeyframe.SetTemporalModeFlags(0);
    }

    // Marks the first keyframe as standing in for one before it, and the last one for one after it.
    static void MakeLeadingKeyframe(K& ioKeyframe, const K& /*inStart*/)
    {
        ioKeyframe.SetPosition(kelmediatypes::kTime_Min);
    }
    static void MakeTrailingKeyframe(K& ioKeyframe) { ioKeyframe.SetPosition(kelmediatypes::kTime_Max); }

    // How many keyframes on each side decide a value, by the keyframe before it. Two at most.
    static ORX::UInt32 GetReach(const K& /*inPrevious*/) { return 1; }

    // Told under the lock of the record before values between two of its keyframes are computed. A keyframe may note
    // what that takes, as long as it stays the same keyframe.
    static void PrepareSegment(const K& /*inPrevious*/, const K& /*inNext*/) {}

    // For the control types that can be animated.
    static bool SupportsMode(ORX::UInt32 /*inMode*/) { return true; }

    // The start keyframe and the others are stored as a text each.
    template <class Data> static void SerializeKeyframes(Archive& ar, Data& data);

    // Whether a file without a start keyframe leaves it alone.
    static constexpr bool kKeepsMissingStart = false;

    static constexpr char kDebugSeparator = '\t';
};

// What describes a parameter of any family.
struct ParamSettings {
    ORX::ImmutableString name, units;
    ORX::UInt32 controlType = 17, controlSubType = 0;
    ORX::SInt32 parameterID = kInvalidParameterID;
    bool isTimeVarying = true;
    bool isLocked = false;
    bool isDiscontinuous = false; // jumps from keyframe to keyframe
    bool isRangeLocked = false;
    bool isLightCopySelf = false;

    void SerializeSettings(Archive& ar); // name, flags and control type
    bool CanBeAnimated() const;          // by its control type

    // Beyond the limits of time no span would find a keyframe again, and no file could hold it.
    static void RequirePosition(const kelmediatypes::TickTime& inPosition,
                                const kelmediatypes::TickTime& inOffset = kelmediatypes::kTime_Zero);
};

// All that describes a parameter. The parameter, its clones and its light copies share one record until one of them
// changes, so that a copy costs a reference. Whoever calls this holds the lock of the record.
template <class AnyFamily>
struct KeyframeData : ParamSettings {
    using Family = AnyFamily;
    using Keyframe = typename Family::Keyframe;
    using Value = typename Family::Value;
    using Time = kelmediatypes::TickTime;
    using Set = std::set<Keyframe, MF::KeyframePositionLess>;
    using Iterator = typename Set::const_iterator;

    Set keyframes;
    Keyframe startKeyframe = [] {
        Keyframe start;
        start.SetPosition(kelmediatypes::kTime_Min);
        return start;
    }();
    Value currentValue{};           // what the control shows; decides nothing
    typename Family::Bounds bounds; // of the value
    typename Family::Bounds range;  // of the control; clamps nothing

    // The keyframe at a time, exactly, or the one before or after it. The end of the set when there is none.
    Iterator FindAt(const Time& inTime) const { return keyframes.find(inTime); }
    Iterator FindAtOrAfter(const Time& inTime) const { return keyframes.lower_bound(inTime); }
    Iterator FindAfter(const Time& inTime) const { return keyframes.upper_bound(inTime); }
    Iterator FindBefore(const Time& inTime) const { return Preceding(FindAtOrAfter(inTime)); }
    Iterator FindAtOrBefore(const Time& inTime) const { return Preceding(FindAfter(inTime)); }

    // The nearest keyframe that is no further away; of two equally near ones the later.
    Iterator FindNear(const Time& inTime, const Time& inTolerance = kMinKeyframeDistance) const
    {
        const Iterator after = FindAfter(inTime), before = Preceding(after), end = keyframes.end();
        if (before != end && (after == end || inTime - before->GetPosition() < after->GetPosition() - inTime))
            return inTime - before->GetPosition() <= inTolerance ? before : end;
        return after != end && after->GetPosition() - inTime <= inTolerance ? after : end;
    }

    bool IsStatic() const { return !isTimeVarying || keyframes.empty(); }

    // Copies the keyframes around a time: half of them up to it, half of them after it, and nothing into the middle.
    // Answers how many there are on each side. There must be a keyframe.
    ORX::UInt32 FillWindow(const Time& inTime, MF::KeyframeCache<Keyframe>& outWindow) const
    {
        const Iterator first = keyframes.begin(), end = keyframes.end(), next = FindAfter(inTime);
        Iterator each = next == first ? first : std::prev(next);
        const ORX::UInt32 reach = Family::GetReach(*each);
        if (next != first && next != end && !isDiscontinuous) Family::PrepareSegment(*each, *next);
        if (outWindow.GetNumKeyframes() != 2 * reach + 1) outWindow.SetNumKeyframes(2 * reach + 1);

        Keyframe* const window = outWindow.GetKeyframes();
        for (ORX::UInt32 i = reach; i-- > 0;) {
            window[i] = *each;
            if (next == first)
                Family::MakeLeadingKeyframe(window[i], startKeyframe);
            else
                Clamp(window[i]);
            if (each != first) --each;
        }
        each = next;
        for (ORX::UInt32 i = reach + 1; i <= 2 * reach; ++i) {
            const bool isThere = each != end;
            window[i] = isThere ? *each++ : *std::prev(end);
            if (isThere)
                Clamp(window[i]);
            else
                Family::MakeTrailingKeyframe(window[i]);
        }
        return reach;
    }

    std::vector<Keyframe> GetKeyframes(const Time& inStart, const Time& inEnd) const
    {
        return inStart <= inEnd ? std::vector<Keyframe>(FindAtOrAfter(inStart), FindAfter(inEnd))
                                : std::vector<Keyframe>();
    }

    void Clamp(Keyframe& ioKeyframe) const { ioKeyframe.SetValue(bounds.Clamp(ioKeyframe.GetValue())); }

    // Other programs write another number for the least time.
    void ReadStartKeyframe(const Keyframe& inKeyframe)
    {
        startKeyframe = inKeyframe;
        if (startKeyframe.GetPosition() < kelmediatypes::kTime_Zero)
            startKeyframe.SetPosition(kelmediatypes::kTime_Min);
    }
    void SetStaticValue(const Value& inValue) { startKeyframe.SetValue(bounds.Clamp(inValue)); }

    static void RequirePositions(const std::vector<Keyframe>& inKeyframes)
    {
        for (const Keyframe& keyframe : inKeyframes) RequirePosition(keyframe.GetPosition());
    }

    // Takes the place of a keyframe near it. While the parameter is not time varying, the value becomes the static one.
    void AddKeyframe(const Keyframe& inKeyframe)
    {
        if (!isTimeVarying) return startKeyframe.SetValue(inKeyframe.GetValue());
        RequirePosition(inKeyframe.GetPosition());
        if (const Iterator near = FindNear(inKeyframe.GetPosition()); near != keyframes.end()) keyframes.erase(near);
        keyframes.insert(inKeyframe);
    }

    // Keyframes whose place is taken are left out.
    void AddKeyframes(const std::vector<Keyframe>& inKeyframes)
    {
        RequirePositions(inKeyframes);
        Iterator next = keyframes.end(); // a run of neighbours needs one search
        for (const Keyframe& keyframe : inKeyframes) next = std::next(keyframes.insert(next, keyframe));
    }
    void RemoveKeyframes(const std::vector<Keyframe>& inKeyframes) // those at their positions
    {
        Iterator next = keyframes.end();
        for (const Keyframe& keyframe : inKeyframes) {
            const Time& position = keyframe.GetPosition();
            if (next == keyframes.end() || next->GetPosition() != position) next = FindAt(position);
            if (next != keyframes.end()) next = keyframes.erase(next);
        }
    }
    void AddKeyframeRange(const MF::KeyframeRange<Value, Keyframe>& inRange)
    {
        AddKeyframes(inRange.mKeyframes.mKeyframes);
        if (inRange.mStartTime >= startKeyframe.GetPosition()) return;
        startKeyframe.SetPosition(inRange.mStartTime);
        startKeyframe.SetValue(inRange.mStartValue);
    }

    // Takes the place of the keyframe at the same position, if there is one.
    void UpdateKeyframe(Keyframe inKeyframe)
    {
        Clamp(inKeyframe);
        if (!isTimeVarying) return startKeyframe.SetValue(inKeyframe.GetValue());
        RequirePosition(inKeyframe.GetPosition());
        RemoveAt(inKeyframe.GetPosition());
        keyframes.insert(inKeyframe);
    }

    // Takes the place of a keyframe near the new time, but only when there is one at the old. A new value alone leaves
    // the others where they are.
    void MoveKeyframe(Keyframe inKeyframe, const Time& inNewTime)
    {
        RequirePosition(inNewTime);
        if (RemoveAt(inKeyframe.GetPosition()) && inNewTime != inKeyframe.GetPosition()) RemoveNear(inNewTime);
        inKeyframe.SetPosition(inNewTime);
        keyframes.insert(inKeyframe);
    }

    void OffsetKeyframes(const Time& inOffset)
    {
        for (const Keyframe& keyframe : keyframes) RequirePosition(keyframe.GetPosition(), inOffset);
        Set moved;
        while (!keyframes.empty()) {
            auto keyframe = keyframes.extract(keyframes.begin());
            keyframe.value().SetPosition(keyframe.value().GetPosition() + inOffset);
            moved.insert(moved.end(), std::move(keyframe));
        }
        keyframes.swap(moved);
    }

    bool RemoveAt(const Time& inTime)
    {
        const Iterator found = FindAt(inTime);
        if (found == keyframes.end()) return false;
        keyframes.erase(found);
        return true;
    }
    void RemoveNear(const Time& inTime)
    {
        if (const Iterator near = FindNear(inTime); near != keyframes.end()) keyframes.erase(near);
    }

    // Both ends included. Does nothing while the parameter is not time varying.
    void RemoveKeyframeRange(const Time& inStart, const Time& inEnd)
    {
        if (isTimeVarying) keyframes.erase(FindAtOrAfter(inStart), FindAfter(inEnd));
    }

    Iterator Preceding(Iterator inPosition) const
    {
        return inPosition == keyframes.begin() ? keyframes.end() : std::prev(inPosition);
    }
};

template <class K>
template <class Data>
void ParamFamily<K>::SerializeKeyframes(Archive& ar, Data& data)
{
    using Serializer = typename Data::Family::Serializer;
    kelcore::UTF16String start, keyframes;
    if (ar.IsWriting()) {
        start = Serializer::KeyframeToString(data.startKeyframe);
        keyframes = Serializer::KeyframesToString(data.keyframes);
    }
    const bool hasStart = ar.Value("StartKeyframe", start);
    ar.Value("Keyframes", keyframes);
    if (ar.IsWriting()) return;

    if (hasStart || !Data::Family::kKeepsMissingStart)
        data.ReadStartKeyframe(Serializer::ParseKeyframe(start, ar.Version()));
    Serializer::ParseKeyframes(keyframes, ar.Version(), data.keyframes);
}

} // namespace BE
