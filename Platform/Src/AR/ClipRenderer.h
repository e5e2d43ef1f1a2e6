#pragma once
#include "Generator.h"

namespace AR {

// Gathers the channels of a clip from its contents, which are its inputs.
class ClipRenderer final : public Generator {
    ORX_OBJECT(ClipRenderer, Generator, ClipRenderer)
    ORX_INTERFACE_ID(ClipRenderer, "8e5a02c7-d4b1-47f8-9c36-a1f7b0e4d258")

    struct Feed {
        UInt32 input, inputChannel, clipChannel;
    };
    struct Setup {
        std::vector<Feed> feeds; // in the order of the inputs
        TickTime start;
        float gain;
    };
    ClipRenderer(const Format& inFormat, Generators inContents, Setup inSetup);

    const TickTime& GetMediaStart() const { return mSetup.start; }

private:
    void Generate(const TickTime& inTime, AudioBuffer& outBuffer) override;
    GeneratorRef CreateCopy(Generators inInputs) const override;
    void OnRest() override { mContent.Free(); }

    bool IsWholeContent() const;
    void Gather(const TickTime& inMediaTime, AudioBuffer& outBuffer);

    const Setup mSetup;
    const bool mIsWholeContent;
    Scratch mContent;
};

} // namespace AR
