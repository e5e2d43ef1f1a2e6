#pragma once
#include "BE/Core/MediaTypes.h"
#include "BE/Host/Plugins.h"

// A video transition. The engine keeps its place and its settings.
class Dissolve final : public BE::ITransition, public BE::IVideoTransition {
    ORX_OBJECT(Dissolve, BE::ITransition, BE::IVideoTransition)
public:
    static constexpr std::string_view kMatchName = "KT.Example Dissolve";

    ORX::ImmutableString GetMatchName() override { return ORX::ImmutableString::CreateDynamic(kMatchName); }
    kelcore::UTF16String GetDisplayName() override { return u"Dissolve"; }
    kelcore::utility::Guid GetMediaType() override { return BE::kMediaType_Video; }
    BE::ITransitionRef Clone() override { return ORX::NewInstance<Dissolve>(); }
    ORX::ORXUnknownRef GetSelf() override { return BE::ITransitionRef(this); }

    std::vector<ORX::UInt8> GetDirections() override { return {}; }
    MF::BinaryData GetPrivateData() override { return {}; }
    void SetSequence(const BE::ISequenceRef&) override {}
};
