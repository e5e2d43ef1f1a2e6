/*
 * Supplies the method bodies of the parameter template for numbers, colours, texts and bools, and
 * instantiates it for eight value types. The data and their locks come from the base Param. What
 * is added is a flag that lets a parameter serve as its own light copy, set and read under a lock,
 * and a way to report the track that a control points at.
 */
#include "Component/Param/VideoComponentParam.h"

#include "BE/Component/ControlTypes.h"

namespace BE {

namespace {

constexpr ORX::UInt32 kNoTrack = 0xFFFFFFFF;

} // namespace

// Here, so that who makes a parameter needn't compile all of it again.
template <class T>
VideoComponentParam<T>::VideoComponentParam() = default;
template <class T>
VideoComponentParam<T>::VideoComponentParam(const VideoComponentParam& inSource) : Param(inSource)
{}
template <class T>
VideoComponentParam<T>::~VideoComponentParam() = default;

template <class T>
IComponentParamRef VideoComponentParam<T>::GetLightCopy()
{
    // The temporary lock ends with this statement, so Param::GetLightCopy runs without it.
    const bool isSelf = typename Param::ReadLock(this->mData)->isLightCopySelf;
    return isSelf ? IComponentParamRef(this) : Param::GetLightCopy();
}

template <class T>
void VideoComponentParam<T>::SetLightCopyIsSelf(bool inIsSelf)
{
    typename Param::ChangeLock(this->mData)->isLightCopySelf = inIsSelf;
}

// Such a control numbers the tracks from one.
template <class T>
void VideoComponentParam<T>::CollectTrackReference([[maybe_unused]] std::set<ORX::UInt64>& ioTracks) const
{
    if constexpr (std::is_integral_v<T>) {
        if (this->GetParameterControlType() != kControlType_Track) return;
        MF::Keyframe<T> value;
        this->GetValueAtTime(kelmediatypes::kTime_Zero, nullptr, &value);
        const auto track = static_cast<ORX::UInt32>(value.GetValue());
        // A stored 3 enters the set as 2. A signed -1 becomes kNoTrack in the cast and is left
        // out.
        if (track != kNoTrack) ioTracks.insert(track - 1);
    }
}

template class VideoComponentParam<ORX::SInt32>;
template class VideoComponentParam<ORX::UInt32>;
template class VideoComponentParam<ORX::SInt64>;
template class VideoComponentParam<ORX::UInt64>;
template class VideoComponentParam<float>;
template class VideoComponentParam<double>;
template class VideoComponentParam<bool>;
template class VideoComponentParam<kelcore::UTF16String>;

} // namespace BE
