#include "Component/Param/ArbVideoComponentParam.h"

#include "BE/Component/BinaryKeyframeInfo.h"
#include "kelcore/Text.h"

namespace BE {

namespace {

using kelmediatypes::TickTime;

constexpr ORX::UInt32 kVersionWithSeconds = 1;

MF::ArbKeyframe MakeKeyframe(const TickTime& inPosition, const MF::BinaryData& inValue)
{
    MF::ArbKeyframe keyframe;
    keyframe.SetPosition(inPosition);
    keyframe.SetValue(inValue);
    return keyframe;
}

TickTime ParsePosition(std::u16string_view inText, ORX::UInt32 inVersion)
{
    double seconds = 0.0;
    ORX::SInt64 ticks = 0;
    if (inVersion == kVersionWithSeconds) {
        kelcore::utility::ReadNumber(inText, seconds);
        return TickTime(seconds);
    }
    kelcore::utility::ReadNumber(inText, ticks);
    return TickTime::TicksToTime(ticks);
}

// Only position and value are stored. Answers whether there is anything of it.
bool SerializeKeyframe(Archive& ar, Key inPositionKey, Key inValueKey, MF::ArbKeyframe& ioKeyframe)
{
    kelcore::UTF16String position = kelcore::utility::NumberToString(ioKeyframe.GetPosition().GetTicks()) + u' ';
    MF::BinaryData value = ioKeyframe.GetValue();
    if (ar.IsReading()) {
        position.clear();
        value.clear();
    }
    const bool hasPosition = ar.Value(inPositionKey, position), hasValue = ar.Value(inValueKey, value);
    if (ar.IsReading()) ioKeyframe = MakeKeyframe(ParsePosition(position, ar.Version()), value);
    return hasPosition || hasValue;
}

} // namespace

void ArbParamFamily::SerializeKeyframes(Archive& ar, KeyframeData<ArbParamFamily>& data)
{
    MF::ArbKeyframe start = data.startKeyframe;
    SerializeKeyframe(ar, "StartKeyframePosition", "StartKeyframeValue", start);
    if (ar.IsReading()) data.ReadStartKeyframe(start);

    auto count = ORX::UInt32(data.keyframes.size());
    ar.Value("KeyframeSetSize", count);
    auto next = data.keyframes.begin();
    for (ORX::UInt32 i = 0; i < count; ++i) {
        MF::ArbKeyframe keyframe = ar.IsWriting() ? *next++ : MF::ArbKeyframe();
        const ORX::ImmutableString key = CreateKeyWithIndex(Key("kf."), i);
        const bool isThere =
            SerializeKeyframe(ar, CreateKeyWithSuffix(key, ".position"), CreateKeyWithSuffix(key, ".value"), keyframe);
        if (!isThere) return; // the count of a damaged file can be any number
        if (ar.IsReading()) data.keyframes.insert(data.keyframes.end(), keyframe);
    }
}

void ArbVideoComponentParam::ApplyBinaryKeyframeInfo(const BinaryKeyframeInfo& inInfo)
{
    SetValue(MakeKeyframe(inInfo.startTime, inInfo.startValue));
    for (const auto& [time, value] : inInfo.keyframes) AddKeyframe(MakeKeyframe(time, value), true);
}

IParamOwnerRef ArbVideoComponentParam::GetOwner() const
{
    const ReadLock lock(mData);
    return mOwner;
}

// The record counts as changed: copies made before have the old owner.
void ArbVideoComponentParam::SetOwner(const ORX::ORXUnknownRef& inOwner)
{
    IParamOwnerRef owner(inOwner);
    const ChangeLock lock(mData);
    std::swap(mOwner, owner);
}

void ArbVideoComponentParam::InterpolateKeyframes(MF::ArbKeyframe* ioKeyframes, ORX::UInt32 inCount) const
{
    const MF::ArbKeyframe& previous = ioKeyframes[inCount / 2 - 1];
    const MF::ArbKeyframe& next = ioKeyframes[inCount / 2 + 1];
    MF::ArbKeyframe& target = ioKeyframes[inCount / 2];
    if (previous.GetPosition() == next.GetPosition()) return target.SetValue(previous.GetValue());

    const double ratio =
        (target.GetPosition() - previous.GetPosition()) / (next.GetPosition() - previous.GetPosition());
    MF::BinaryData value;
    GetOwner()->InterpolateArbitraryData(previous.GetValue(), next.GetValue(), ratio, value);
    target.SetValue(value);
}

template class KeyframedParam<ArbParamFamily>;

} // namespace BE
