/*
 * Implements the sets of overridden properties for audio and video. Setters pass through
 * MakeProperty, which makes a property either set with a value or entirely default. The Serialize
 * methods write the common part first and then their own, and leave out what isn't set, so that a
 * missing key on reading means that there is no override.
 */
#include "Stream/OverriddenProperties.h"

namespace BE {

using ImporterHost::SourceProperty;

namespace {

// With inIsSet false the value is dropped, so a setter called that way removes the override and
// leaves no stale value behind.
template <class T>
SourceProperty<T> MakeProperty(T inValue, bool inIsSet)
{
    if (!inIsSet) return {};
    return {std::move(inValue), ImporterHost::kSourceProperty_Set, true};
}

template <class T>
void SerializeProperty(Archive& ar, Key inKey, SourceProperty<T>& ioProperty)
{
    // An unset property leaves no key. On reading, a key that isn't found leaves the property as
    // it was, which is unset in a new object.
    if (ar.IsWriting() && !ioProperty.mIsSet) return;
    T value = ioProperty.mValue;
    if (ar.Value(inKey, value) && ar.IsReading()) ioProperty = MakeProperty(value, true);
}

// Stores a size as a point, with first as x and second as y: 1920 by 1080 becomes x 1920, y 1080.
// The call inside goes to the template above, since a point property doesn't match this overload.
void SerializeProperty(Archive& ar, Key inKey, SourceProperty<ISettableVideoSourceProperties::Size>& ioSize)
{
    auto point = MakeProperty(ORX::ParamPoint<ORX::SInt32>{ioSize.mValue.first, ioSize.mValue.second}, ioSize.mIsSet);
    SerializeProperty(ar, inKey, point);
    // If the key was missing, the point still carries the old value and set flag, so the size
    // comes back unchanged.
    if (ar.IsReading()) ioSize = MakeProperty(std::pair(point.mValue.x, point.mValue.y), point.mIsSet);
}

} // namespace

void OverriddenProperties::SetDuration(const kelmediatypes::TickTime& inDuration, bool inIsSet)
{
    mCommon.duration = MakeProperty(inDuration, inIsSet);
}
void OverriddenProperties::SetFrameCount(ORX::UInt64 inCount, bool inIsSet)
{
    mCommon.frameCount = MakeProperty(inCount, inIsSet);
}
void OverriddenProperties::SetFrameRate(const kelmediatypes::FrameRate& inRate, bool inIsSet)
{
    mCommon.frameRate = MakeProperty(inRate, inIsSet);
}

void OverriddenProperties::SerializePart(Archive& ar)
{
    SerializeProperty(ar, "Duration", mCommon.duration);
    SerializeProperty(ar, "FrameCount", mCommon.frameCount);
    SerializeProperty(ar, "FrameRate", mCommon.frameRate);
}

// Copies the groups as a whole, so a property added to one of the structs is cloned without a
// change here. The same goes for Clear.
OverriddenPropertiesRef OverriddenAudioProperties::Clone() const
{
    const auto clone = ORX::NewInstance<OverriddenAudioProperties>();
    clone->mCommon = mCommon;
    clone->mAudio = mAudio;
    return clone;
}

void OverriddenAudioProperties::Clear()
{
    mCommon = {};
    mAudio = {};
}

void OverriddenAudioProperties::SetChannelCount(ORX::UInt64 inCount, bool inIsSet)
{
    mAudio.channelCount = MakeProperty(inCount, inIsSet);
}
void OverriddenAudioProperties::SetChannelLayout(std::vector<ORX::UInt32> inLayout, bool inIsSet)
{
    mAudio.channelLayout = MakeProperty(std::move(inLayout), inIsSet);
}

void OverriddenAudioProperties::Serialize(Archive& ar)
{
    // The keys are part of the stored form: after a rename, values stored under the old key would
    // no longer be found.
    SerializePart(ar);
    SerializeProperty(ar, "ChannelCount", mAudio.channelCount);
}

OverriddenPropertiesRef OverriddenVideoProperties::Clone() const
{
    const auto clone = ORX::NewInstance<OverriddenVideoProperties>();
    clone->mCommon = mCommon;
    clone->mVideo = mVideo;
    return clone;
}

void OverriddenVideoProperties::Clear()
{
    mCommon = {};
    mVideo = {};
}

void OverriddenVideoProperties::SetFrameDimensions(const Size& inDimensions, bool inIsSet)
{
    mVideo.frameDimensions = MakeProperty(inDimensions, inIsSet);
}
void OverriddenVideoProperties::SetFrameAspect(const Size& inAspect, bool inIsSet)
{
    mVideo.frameAspect = MakeProperty(inAspect, inIsSet);
}
void OverriddenVideoProperties::SetPixelAspectRatio(const kelmediatypes::PixelAspectRatio& inRatio, bool inIsSet)
{
    mVideo.pixelAspectRatio = MakeProperty(inRatio, inIsSet);
}
void OverriddenVideoProperties::SetAlpha(ORX::SInt32 inAlpha, bool inIsSet)
{
    mVideo.alpha = MakeProperty(inAlpha, inIsSet);
}
void OverriddenVideoProperties::SetFields(ORX::SInt32 inFields, bool inIsSet)
{
    mVideo.fields = MakeProperty(inFields, inIsSet);
}

void OverriddenVideoProperties::Serialize(Archive& ar)
{
    SerializePart(ar);
    SerializeProperty(ar, "FDim", mVideo.frameDimensions);
    SerializeProperty(ar, "FAspect", mVideo.frameAspect);
    SerializeProperty(ar, "PAR", mVideo.pixelAspectRatio);
    SerializeProperty(ar, "Alpha", mVideo.alpha);
    SerializeProperty(ar, "Fields", mVideo.fields);
}

} // namespace BE
