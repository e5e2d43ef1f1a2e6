#pragma once
#include <charconv>
#include <cmath>
#include <string>

#include "AR/AudioProcessor.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Host/Plugins.h"
#include "BE/Sequence/ISequence.h"

// A crossfade that the user can shape: 100 is straight, and above that the new sound comes in later. A project keeps
// only the match name of an audio transition, so the shape is part of it: "Example Crossfade 250". It is a whole
// number, because the user's language can write a comma into any other.
class Crossfade final : public BE::ITransition, public AR::IAudioTransition {
    ORX_OBJECT(Crossfade, BE::ITransition, AR::IAudioTransition)
public:
    explicit Crossfade(int inShape) : mShape(inShape) {}

    // For a load. Empty for the name of something else.
    static BE::ITransitionRef Create(std::string_view inMatchName)
    {
        if (!inMatchName.starts_with(kPrefix)) return nullptr;
        int shape = 0;
        std::from_chars(inMatchName.data() + kPrefix.size(), inMatchName.data() + inMatchName.size(), shape);
        return shape > 0 ? ORX::NewInstance<Crossfade>(shape) : nullptr;
    }

    ORX::ImmutableString GetMatchName() override
    {
        return ORX::ImmutableString::CreateDynamic(std::string(kPrefix) + std::to_string(mShape));
    }
    kelcore::UTF16String GetDisplayName() override { return u"Crossfade"; }
    kelcore::utility::Guid GetMediaType() override { return BE::kMediaType_Audio; }
    BE::ITransitionRef Clone() override { return ORX::NewInstance<Crossfade>(mShape); }
    ORX::ORXUnknownRef GetSelf() override { return BE::ITransitionRef(this); }

    void GetGains(double inFraction, float& outOutgoing, float& outIncoming) override
    {
        outIncoming = float(std::pow(inFraction, mShape / 100.0));
        outOutgoing = 1 - outIncoming;
    }

private:
    static constexpr std::string_view kPrefix = "Example Crossfade ";

    const int mShape;
};

// At a cut of sound, where a hard one can click.
BE::IActionRef AddCrossfade(const BE::ISequenceRef& inFilm, const kelmediatypes::TickTime& inCut,
                            const kelmediatypes::TickTime& inLength, ORX::UInt64 inTrack = 0, int inShape = 100);
