/*
 * Offers the one shared AudioInput through an interface. Each handle holds the same input, so a
 * buffer set or a cycle advanced through one shows in the others. Besides passing calls on, a
 * handle makes the generators that record from the input, and shows the current cycle as a
 * sub-buffer.
 */
#include "Audio/AudioInput.h"
#include "Audio/InputAudioGenerator.h"
#include "BE/Audio/IAudioInputBuffer.h"

using kelmediatypes::FrameRate;
using ORX::UInt32;

namespace BE {

namespace {

// A handle on the one input.
class AudioInputBuffer final : public IAudioInputBuffer {
    ORX_OBJECT(AudioInputBuffer, IAudioInputBuffer)
public:
    IAudioRenderableRef CreateInputGenerator(UInt32 inFirstChannel, UInt32 inChannelCount,
                                             const FrameRate& inRate) override
    {
        KEL_REQUIRE_AS(inChannelCount <= 2, "inChannelInSource < mChannelMap.size()");
        const auto layout = inChannelCount == 1 ? MF::kAudioChannelType_Mono : MF::kAudioChannelType_Stereo;
        const auto generator = ORX::NewInstance<InputAudioGenerator>(mInput, inFirstChannel, layout, inRate);
        // Counted last, so that an exception while the generator is made leaves no channel taken.
        // The count stays up until ReleaseChannels gets the same range.
        mInput->TakeChannels(inFirstChannel, inChannelCount);
        return generator;
    }

    void ReleaseChannels(UInt32 inFirstChannel, UInt32 inChannelCount) override
    {
        mInput->ReleaseChannels(inFirstChannel, inChannelCount);
    }

    void GetChannels(std::vector<UInt32>& outChannels) const override { outChannels = mInput->GetChannels(); }

    void SetBuffer(const ORX::ObjectPtr<AR::AudioBuffer>& inBuffer, const FrameRate& inRate,
                   UInt32 inFramesPerCycle) override
    {
        mInput->SetBuffer(inBuffer, inRate, inFramesPerCycle);
    }

    void Advance(const kelmediatypes::TickTime& inTime) override { mInput->Advance(inTime); }

    bool GetCurrentCycle(AR::AudioSubBuffer& outCycle) override
    {
        constexpr UInt32 kAlignedFrames = 4;
        const AudioInput::Cycle cycle = mInput->GetCycle();
        if (cycle.buffer) {
            outCycle.Init(cycle.buffer->GetChannelCount());
            outCycle.Assign(*cycle.buffer, cycle.firstFrame);
        }
        outCycle.SetFrameCount(cycle.frameCount);
        // With 441 frames a cycle, the second place starts at frame 441, one past a multiple of 4,
        // and is unaligned. A result of false therefore does not mean that there is no input; a
        // frame count of 0 does.
        outCycle.SetAligned(cycle.buffer && cycle.firstFrame % kAlignedFrames == 0);
        return outCycle.IsAligned();
    }

private:
    const std::shared_ptr<AudioInput> mInput = AudioInput::Get();
};

} // namespace

IAudioInputBufferRef CreateAudioInputBufferRef() { return ORX::NewInstance<AudioInputBuffer>(); }

} // namespace BE
