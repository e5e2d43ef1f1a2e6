#pragma once
#include "BE/Host/Plugins.h"
#include "Component/KeyframeText.h"
#include "Component/KeyframedParam.h"
#include "Component/ScalarInterpolation.h"

namespace BE {

struct ArbParamFamily : ParamFamily<MF::ArbKeyframe> {
    struct Bounds {
        const MF::BinaryData& Clamp(const MF::BinaryData& inValue) const { return inValue; }
    };
    using Interpolator = HoldInterpolator<MF::BinaryData>; // the parameter asks its owner instead

    using Serializer =
        KeyframeWriting<MF::ArbKeyframe, Decimals::kAll>; // to look at: files have keys for each keyframe
    static constexpr bool kIsControl = false;
    static constexpr const char kClassName[] = "ArbVideoComponentParam";
    static constexpr StoredClass kClass{kelcore::utility::Guid("313E54D4-6903-49ad-B0BF-8262CDD10F4E"), kClassName, 2,
                                        1};

    static bool SupportsMode(ORX::UInt32) { return false; }
    static void SerializeKeyframes(Archive& ar, KeyframeData<ArbParamFamily>& data);
};

// A parameter of a video effect whose values are blocks of bytes that only the effect understands. Between two
// keyframes the owner, which comes from the effect, blends them; while there is none, such a value cannot be had.
class ArbVideoComponentParam final : public KeyframedParam<ArbParamFamily> {
    using Param = KeyframedParam<ArbParamFamily>;
    ORX_OBJECT(ArbVideoComponentParam, Param)
public:
    ArbVideoComponentParam() = default;
    ArbVideoComponentParam(const ArbVideoComponentParam& inSource) : Param(inSource), mOwner(inSource.GetOwner()) {}

    IComponentParamRef Clone() override { return ORX::NewInstance<ArbVideoComponentParam>(*this); }
    IComponentParamRef GetLightCopy() override { return Clone(); }
    bool IsArbitraryDataType() const override { return true; }
    void ApplyBinaryKeyframeInfo(const BinaryKeyframeInfo& inInfo) override;
    void SetOwner(const ORX::ORXUnknownRef& inOwner) override;

protected:
    void InterpolateKeyframes(MF::ArbKeyframe* ioKeyframes, ORX::UInt32 inCount) const override;

private:
    IParamOwnerRef GetOwner() const;

    IParamOwnerRef mOwner; // under the lock of the record
};

extern template class KeyframedParam<ArbParamFamily>;

} // namespace BE
