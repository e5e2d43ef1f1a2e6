#pragma once
#include <span>
#include <variant>

#include "BE/Host/Plugins.h"
#include "ORX/Values.h"

// A video plug-in that is no more than the table of its parameters. The engine keeps their values and keyframes;
// drawing is the business of the host's renderer.
class VideoEffect final : public BE::IVideoFilter {
    ORX_OBJECT(VideoEffect, BE::IVideoFilter)
public:
    using Point = ORX::ParamPoint<double>;

    struct Param {
        std::u16string_view name;
        std::variant<float, ORX::SInt32, bool, Point, std::u16string_view> defaultValue; // gives the type, too
        double lowerBound = 0, upperBound = 1;
    };

    struct Definition {
        std::string_view matchName; // names the effect in project files
        std::u16string_view displayName;
        std::span<const Param> params;
    };

    explicit VideoEffect(const Definition& inDefinition) : mDefinition(inDefinition) {}

    ORX::ImmutableString GetMatchName() override { return ORX::ImmutableString::CreateDynamic(mDefinition.matchName); }
    kelcore::UTF16String GetDisplayName() override { return kelcore::UTF16String(mDefinition.displayName); }
    ORX::SInt32 GetVideoFilterType() override { return BE::kVideoFilterType_QX; }
    BE::IVideoFilterRef Clone() override { return ORX::NewInstance<VideoEffect>(mDefinition); }

    ORX::UInt32 GetParamCount() override { return ORX::UInt32(mDefinition.params.size()); }
    kelcore::UTF16String GetParamName(ORX::UInt32 inIndex) override;
    ORX::UInt32 GetParamType(ORX::UInt32 inIndex) override;
    ORX::UInt32 GetParamControlType(ORX::UInt32 inIndex) override;
    void GetParamDefaultValue(ORX::UInt32 inIndex, MF::ParamValueBase& outValue) override;
    void GetParamBounds(ORX::UInt32 inIndex, MF::ParamValueBase& outLower, MF::ParamValueBase& outUpper) override;
    void GetParamRange(ORX::UInt32 inIndex, MF::ParamValueBase& outLower, MF::ParamValueBase& outUpper) override;
    bool GetParamDiscontinuous(ORX::UInt32 inIndex) override;
    // By these a later version of the effect finds the values of this one. So it adds parameters at the end, and
    // removes none.
    ORX::SInt32 GetParamID(ORX::UInt32 inIndex) override { return ORX::SInt32(inIndex) + 1; }

    // What follows serves effects with data of their own, or that look at other tracks. One that keeps its sequence or
    // its item holds them weakly, since they hold it.
    bool QueryFilterFlag(ORX::UInt32) override { return false; }
    ORX::UInt32 GetParamControlSubType(ORX::UInt32) override { return 0; }
    ORX::ORXUnknownRef GetParamOwner(ORX::UInt32) override { return nullptr; }
    void SetParams(const std::vector<BE::IComponentParamRef>&) override {}
    void SetSequence(const BE::ISequenceRef&) override {}
    BE::IClipTrackItemRef GetClipTrackItem() override;
    void SetClipTrackItem(const BE::IClipTrackItemRef&) override {}
    void GetPrivateData(MF::BinaryData& outData) override { outData.clear(); }
    void SetPrivateData(const MF::BinaryData&) override {}

private:
    const Definition mDefinition;
};
