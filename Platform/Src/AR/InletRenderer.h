#pragma once
#include "Generator.h"

namespace AR {

// The sum of what feeds a mix track: the paths that a mix connects, in that order, then its own inputs.
class InletRenderer final : public Generator {
    ORX_OBJECT(InletRenderer, Generator, InletRenderer)
    ORX_INTERFACE_ID(InletRenderer, "37d9a1f5-08e6-4b2c-a753-c4e0f92b68d1")

    // The block that a track or a send made last; null for silence.
    using Signal = std::function<const AudioBuffer*()>;

    InletRenderer(const Format& inFormat, Generators inInputs, std::vector<ORX::ORXUnknownRef> inOwners)
        : Generator(inFormat, std::move(inInputs)), mOwners(std::move(inOwners))
    {}

    const std::vector<ORX::ORXUnknownRef>& GetOwners() const
    {
        return mOwners;
    } // of the tracks and sends that it takes
    void Connect(Signal inSignal, UInt32 inDelay) { mPaths.push_back({std::move(inSignal), DelayLine(inDelay)}); }
    void Disconnect() { mPaths.clear(); }

private:
    struct Path {
        Signal signal;
        DelayLine delayLine;
    };

    void Generate(const TickTime& inTime, AudioBuffer& outBuffer) override;
    GeneratorRef CreateCopy(Generators inInputs) const override;
    void OnRest() override;

    const std::vector<ORX::ORXUnknownRef> mOwners;
    std::vector<Path> mPaths;
    Scratch mSummand;
};
using InletRendererRef = ORX::InterfaceRef<InletRenderer>;

} // namespace AR
