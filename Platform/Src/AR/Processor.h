#pragma once
#include "AR/AudioRendererFactory.h"
#include "Clock.h"
#include "Samples.h"

namespace AR {

class Processor;
class Panner;
using ProcessorRef = ORX::InterfaceRef<Processor>;
using PannerRef = ORX::InterfaceRef<Panner>;

// The base of our processors. Within the graph they get a clock, which tells more than a time.
class Processor : public IAudioProcessor {
    ORX_PART(Processor, IAudioProcessor, Processor)
    ORX_INTERFACE_ID(Processor, "1d7e94b2-c580-43af-9e61-f2a8c3b7d046")

    // Ours as it is, somebody else's wrapped up. Throws for none.
    static ProcessorRef From(const IAudioProcessorRef& inProcessor);

    explicit Processor(const FrameRate& inRate) : mRate(inRate) {}
    void Process(const TickTime& inTime, AudioBuffer& ioBuffer) final;
    UInt32 GetDelay() override { return 0; }

    virtual void Run(const Clock& inClock, AudioBuffer& ioBuffer) = 0;
    virtual bool CanClone() const = 0;
    virtual ProcessorRef Clone() const = 0;

protected:
    const FrameRate mRate;
};

// The same for panners.
class Panner : public IAudioPanProcessor {
    ORX_PART(Panner, IAudioPanProcessor, Panner)
    ORX_INTERFACE_ID(Panner, "a94c6f30-2b8d-4e17-85f9-0d63e1c7ba52")

    static PannerRef From(const IAudioPanProcessorRef& inPanner);

    explicit Panner(const FrameRate& inRate) : mRate(inRate) {}
    void Process(const TickTime& inTime, const AudioBuffer& inBuffer, AudioBuffer& outBuffer) final;
    UInt32 GetDelay() override { return 0; }

    virtual void Run(const Clock& inClock, const AudioBuffer& inBuffer, AudioBuffer& outBuffer) = 0;
    virtual UInt32 GetOutputChannels() const = 0;             // 0: not known
    virtual bool KeepsChannelsApart() const { return false; } // then it may write into the buffer that it reads
    virtual bool CanClone() const = 0;
    virtual PannerRef Clone() const = 0;

protected:
    const FrameRate mRate;
};

// A processor that keeps a copy of each block for an inlet.
struct ISend : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ISend, "6b20e8d9-74f3-4c51-b9a7-3e5d18f6c0a4")
    virtual const ORX::ORXUnknown* GetOwner() const = 0;
    virtual const AudioBuffer& GetLastBlock() const = 0;
};

// Processors, one after the other.
class ProcessorChain {
public:
    struct Send {
        const ISend* send;
        SInt64 delay; // of what comes before it
    };

    explicit ProcessorChain(const AudioProcessors& inProcessors);

    bool IsEmpty() const { return mStages.empty(); }
    SInt64 GetDelay() const { return mDelay; }
    std::vector<Send> GetSends() const;
    bool CanClone() const;
    ProcessorChain Clone() const;

    void Prepare();
    void Run(const Clock& inClock, AudioBuffer& ioBuffer);
    void Reset();
    void Finish();

private:
    struct Stage {
        ProcessorRef processor;
        SInt64 delayBefore;
    };

    std::vector<Stage> mStages;
    SInt64 mDelay = 0;
};

} // namespace AR
