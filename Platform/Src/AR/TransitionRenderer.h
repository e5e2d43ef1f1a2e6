#pragma once
#include "Generator.h"

namespace AR {

// Fades from its first input to its second. Both are items of the same track, which play before and after it as well.
class TransitionRenderer final : public Generator {
    ORX_OBJECT(TransitionRenderer, Generator, TransitionRenderer)
    ORX_INTERFACE_ID(TransitionRenderer, "f07b3d61-95ce-4a82-bd14-6c29a8e5f730")

    struct Setup {
        IAudioTransitionRef curve;
        TickTime outgoingStart, incomingStart; // the time of each side when the transition begins
        TickTime duration;
    };
    TransitionRenderer(const Format& inFormat, Generators inSides, Setup inSetup)
        : Generator(inFormat, std::move(inSides)), mSetup(std::move(inSetup))
    {}

private:
    void Generate(const TickTime& inTime, AudioBuffer& outBuffer) override;
    GeneratorRef CreateCopy(Generators inInputs) const override;
    void OnRest() override;

    const AudioBuffer& GetGains(const TickTime& inTime, UInt32 inFrames);

    const Setup mSetup;
    Scratch mIncoming, mGains;
};

} // namespace AR
