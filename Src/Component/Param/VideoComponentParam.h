/*
 * Defines the parameter class for single values and, through ScalarParamFamily, tells the
 * ControlledParam base how to treat each value type. The family picks bounds, interpolator and
 * serializer for T, names the stored class and says which interpolation modes T allows.
 * VideoComponentParam adds cloning, light copies and track references on top. Most of its bodies
 * stay out of the header: the source file instantiates them, and the extern declarations at the
 * end keep users from doing so again.
 */
#pragma once
#include "Component/ControlledParam.h"
#include "Component/KeyframeBounds.h"
#include "Component/KeyframeSerializer.h"
#include "Component/ScalarInterpolation.h"

namespace BE {

// The class of each value type in project files.
template <class T> inline constexpr kelcore::utility::Guid kParamClassID;
// A new value type needs its own ID here, since ScalarParamFamily builds its stored class from it.
template <> inline constexpr kelcore::utility::Guid kParamClassID<ORX::SInt32>{"6E02E8BB-2569-46b2-8AB1-4AB11C43E9C8"};
template <> inline constexpr kelcore::utility::Guid kParamClassID<ORX::UInt32>{"2F2EB0A3-318C-4a93-99FC-F1D319EDC864"};
template <> inline constexpr kelcore::utility::Guid kParamClassID<ORX::SInt64>{"25B40229-9F98-4b57-B5EA-4C6F1F03E7B0"};
template <> inline constexpr kelcore::utility::Guid kParamClassID<ORX::UInt64>{"0FDE4E9F-F895-4ba3-B0FE-9A6FEAFDA583"};
template <> inline constexpr kelcore::utility::Guid kParamClassID<float>{"FE47129E-6C94-4fc0-95D5-C056A517AAF3"};
template <> inline constexpr kelcore::utility::Guid kParamClassID<double>{"A4FF2D6E-7AC2-44f8-9D52-17D9CA50E542"};
template <> inline constexpr kelcore::utility::Guid kParamClassID<bool>{"CC12343E-F113-4d3b-AE05-B287DB77D461"};
template <> inline constexpr kelcore::utility::Guid kParamClassID<kelcore::UTF16String>{
    "4c435adc-a10e-48c1-af42-0e8775c7e53d"};

template <class T>
struct ScalarParamFamily : ParamFamily<MF::Keyframe<T>> {
    using Bounds = KeyframeBounds<T>;
    using Interpolator = KeyframeInterpolator<T>;
    using Serializer = KeyframeSerializer<T>;
    static constexpr bool kIsControl = true;
    static constexpr const char kClassName[] = "VideoComponentParam";
    static constexpr StoredClass kClass{kParamClassID<T>, kClassName, 8, 3};

    // Colours take linear and hold; float, double and the 32-bit integers take whatever mode is
    // asked for. For SInt64, bool and text the answer is false, even for hold.
    static bool SupportsMode(ORX::UInt32 inMode)
    {
        if constexpr (std::is_same_v<T, ORX::UInt64>) // a colour
            return inMode == MF::kInterpolation_Linear || inMode == MF::kInterpolation_Hold;
        else
            return std::is_floating_point_v<T> || std::is_same_v<T, ORX::SInt32> || std::is_same_v<T, ORX::UInt32>;
    }
};

// A parameter of a video effect whose value is a number, a colour, a text or a bool.
template <class T>
class VideoComponentParam final : public ControlledParam<ScalarParamFamily<T>> {
    using Param = ControlledParam<ScalarParamFamily<T>>;
    ORX_OBJECT(VideoComponentParam, Param)
public:
    VideoComponentParam();
    VideoComponentParam(const VideoComponentParam& inSource);
    ~VideoComponentParam() override;

    IComponentParamRef Clone() override { return ORX::NewInstance<VideoComponentParam>(*this); }
    IComponentParamRef GetLightCopy() override;
    void SetLightCopyIsSelf(bool inIsSelf) override;
    void CollectTrackReference(std::set<ORX::UInt64>& ioTracks) const override;
};

// Each type here needs its twin among the explicit instantiations in the source file, or its users
// fail to link.
extern template class VideoComponentParam<ORX::SInt32>;
extern template class VideoComponentParam<ORX::UInt32>;
extern template class VideoComponentParam<ORX::SInt64>;
extern template class VideoComponentParam<ORX::UInt64>;
extern template class VideoComponentParam<float>;
extern template class VideoComponentParam<double>;
extern template class VideoComponentParam<bool>;
extern template class VideoComponentParam<kelcore::UTF16String>;

} // namespace BE
