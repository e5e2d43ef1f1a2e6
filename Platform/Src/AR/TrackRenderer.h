#pragma once
#include "Generator.h"
#include "Processor.h"

namespace AR {

using Recorders = std::vector<IAudioRecordCompletionRef>;

// Leads its only input, a list of items or an inlet, through processors and a panner.
class TrackRenderer final : public Generator, public IAudioRecordCompletion {
    ORX_OBJECT(TrackRenderer, Generator, IAudioRecordCompletion, TrackRenderer)
    ORX_INTERFACE_ID(TrackRenderer, "94e6c82b-3f07-41da-8b95-e17a50d3c6f9")

    struct Setup {
        ORX::ORXUnknownRef owner;
        SharedValue mutedBySolo;
        UInt32 channels; // before the panner
        bool hasItems;
        Recorders recorders = {};
        std::vector<IAudioLateRecordRef> lateRecords = {};
    };
    TrackRenderer(const Format& inFormat, Generators inInput, Setup inSetup, ProcessorChain inChain,
                  PannerRef inPanner);

    const ORX::ORXUnknown* GetOwner() const override { return mSetup.owner.Get(); }
    void Complete(std::vector<IAudioRecordRef>& ioRecords) override;

    // For a mix, which aligns its tracks itself. What Run delivers is late by the delay of the chain.
    const ProcessorChain& GetChain() const { return mChain; }
    bool HasItems() const { return mSetup.hasItems; }
    bool IsRecording() const { return !mSetup.recorders.empty(); }
    void Seek(SInt64 inFrame); // items before that frame are not heard
    void Run(SInt64 inFrame, AudioBuffer& outBuffer);
    bool WasMuted() const { return mWasMuted; } // by solo, in the last block

private:
    void Generate(const TickTime& inTime, AudioBuffer& outBuffer) override;
    GeneratorRef CreateCopy(Generators inInputs) const override;
    void OnPrepare() override;
    void OnFinish() override;
    void OnRest() override;

    void ReadInput(SInt64 inFrame, AudioBuffer& outBuffer);

    const Setup mSetup;
    ProcessorChain mChain;
    const PannerRef mPanner;
    Continuity mContinuity;
    std::optional<SInt64> mFirstHeard;
    bool mWasMuted = false;
    Scratch mSound;
};
using TrackRendererRef = ORX::InterfaceRef<TrackRenderer>;

} // namespace AR
