#pragma once
#include "AR/AudioProcessor.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Host/Plugins.h"

// A transition of sound, where a hard cut can click.
class Crossfade final : public BE::ITransition, public AR::IAudioTransition {
    ORX_OBJECT(Crossfade, BE::ITransition, AR::IAudioTransition)
public:
    static constexpr std::string_view kMatchName = "Example Crossfade"; // all that a project keeps of it

    ORX::ImmutableString GetMatchName() override { return ORX::ImmutableString::CreateDynamic(kMatchName); }
    kelcore::UTF16String GetDisplayName() override { return u"Crossfade"; }
    kelcore::utility::Guid GetMediaType() override { return BE::kMediaType_Audio; }
    BE::ITransitionRef Clone() override { return ORX::NewInstance<Crossfade>(); }
    ORX::ORXUnknownRef GetSelf() override { return BE::ITransitionRef(this); }

    void GetGains(double inFraction, float& outOutgoing, float& outIncoming) override
    {
        outIncoming = float(inFraction);
        outOutgoing = 1 - outIncoming;
    }
};
