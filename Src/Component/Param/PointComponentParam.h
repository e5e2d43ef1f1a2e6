#pragma once
#include "Component/KeyframeBounds.h"
#include "Component/KeyframeInterpolator.h"
#include "Component/KeyframeText.h"
#include "Component/KeyframedParam.h"

namespace BE {

struct PointKeyframeSerializer : KeyframeWriting<MF::PointKeyframe, Decimals::kAll> {
    static MF::PointKeyframe ParseKeyframe(std::u16string_view inText, ORX::UInt32 inVersion);
    static void ParseKeyframes(std::u16string_view inText, ORX::UInt32 inVersion, Set& ioKeyframes);
};

struct PointParamFamily : ParamFamily<MF::PointKeyframe> {
    using Bounds = PointBounds;
    using Interpolator = KeyframePointInterpolator;
    using Serializer = PointKeyframeSerializer;
    static constexpr bool kIsControl = false;
    static constexpr const char kClassName[] = "PointComponentParam";
    static constexpr StoredClass kClass{kelcore::utility::Guid("CA81D347-309B-44d2-ACC7-1C572EFB973C"), kClassName, 3,
                                        3};

    // The record keeps what the path measures, for all who share it.
    static void PrepareSegment(const MF::PointKeyframe& inPrevious, const MF::PointKeyframe& inNext)
    {
        if (KeyframePointInterpolator::IsCurved(inPrevious, inNext)) inPrevious.MeasurePath(inNext);
    }
};

// A parameter of a video effect whose value is a point. Its keyframes form a path.
class PointComponentParam final : public KeyframedParam<PointParamFamily> {
    using Param = KeyframedParam<PointParamFamily>;
    ORX_OBJECT(PointComponentParam, Param)
public:
    PointComponentParam() = default;
    PointComponentParam(const PointComponentParam& inSource) : Param(inSource) {}

    IComponentParamRef Clone() override { return ORX::NewInstance<PointComponentParam>(*this); }
    bool IsInterpolationModeSupported(ORX::UInt32) const override { return true; }
    void SetControlSubType(ORX::UInt32) override {} // points have none
};

extern template class KeyframedParam<PointParamFamily>;

} // namespace BE
