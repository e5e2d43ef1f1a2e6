#include "Processor.h"

namespace AR {

namespace {

template <class Base, class Interface>
class Foreign : public Base {
public:
    explicit Foreign(Interface& inObject) : Base({}), mObject(&inObject) {}

    void Prepare() override { mObject->Prepare(); }
    UInt32 GetDelay() override { return mObject->GetDelay(); }
    void Reset() override { mObject->Reset(); }
    void Finish() override { mObject->Finish(); }
    bool CanClone() const override { return false; }
    ORX::InterfaceRef<Base> Clone() const override { return {}; }

protected:
    const ORX::InterfaceRef<Interface> mObject;
};

class ForeignProcessor final : public Foreign<Processor, IAudioProcessor> {
    ORX_OBJECT(ForeignProcessor, Processor)
public:
    using Foreign::Foreign;
    void Run(const Clock& inClock, AudioBuffer& ioBuffer) override { mObject->Process(inClock.GetTime(), ioBuffer); }
};

class ForeignPanner final : public Foreign<Panner, IAudioPanProcessor> {
    ORX_OBJECT(ForeignPanner, Panner)
public:
    using Foreign::Foreign;
    UInt32 GetOutputChannels() const override { return 0; }
    void Run(const Clock& inClock, const AudioBuffer& inBuffer, AudioBuffer& outBuffer) override
    {
        mObject->Process(inClock.GetTime(), inBuffer, outBuffer);
    }
};

} // namespace

ProcessorRef Processor::From(const IAudioProcessorRef& inProcessor)
{
    if (ProcessorRef ours{inProcessor}) return ours;
    return ORX::NewInstance<ForeignProcessor>(*inProcessor);
}

void Processor::Process(const TickTime& inTime, AudioBuffer& ioBuffer) { Run(Clock::At(inTime, mRate), ioBuffer); }

PannerRef Panner::From(const IAudioPanProcessorRef& inPanner)
{
    if (PannerRef ours{inPanner}) return ours;
    return ORX::NewInstance<ForeignPanner>(*inPanner);
}

void Panner::Process(const TickTime& inTime, const AudioBuffer& inBuffer, AudioBuffer& outBuffer)
{
    Run(Clock::At(inTime, mRate), inBuffer, outBuffer);
}

ProcessorChain::ProcessorChain(const AudioProcessors& inProcessors)
{
    mStages.reserve(inProcessors.size());
    for (const IAudioProcessorRef& processor : inProcessors) {
        mStages.push_back({Processor::From(processor), mDelay});
        mDelay += processor->GetDelay();
    }
}

std::vector<ProcessorChain::Send> ProcessorChain::GetSends() const
{
    std::vector<Send> sends;
    for (const auto& [processor, delayBefore] : mStages)
        if (const ORX::InterfaceRef<ISend> send{processor}) sends.push_back({send.Get(), delayBefore});
    return sends;
}

bool ProcessorChain::CanClone() const
{
    return std::ranges::all_of(mStages, [](const Stage& stage) { return stage.processor->CanClone(); });
}

ProcessorChain ProcessorChain::Clone() const
{
    ProcessorChain clone = *this;
    for (Stage& stage : clone.mStages) stage.processor = stage.processor->Clone();
    return clone;
}

void ProcessorChain::Prepare()
{
    for (const Stage& stage : mStages) stage.processor->Prepare();
}

// Behind an effect with a delay the sound is older, and so is the time at which its keyframes are read.
void ProcessorChain::Run(const Clock& inClock, AudioBuffer& ioBuffer)
{
    for (const Stage& stage : mStages)
        stage.processor->Run(inClock.From(inClock.firstFrame - stage.delayBefore), ioBuffer);
}

void ProcessorChain::Reset()
{
    for (const Stage& stage : mStages) stage.processor->Reset();
}

void ProcessorChain::Finish()
{
    for (const Stage& stage : mStages) stage.processor->Finish();
}

} // namespace AR
