#pragma once
#include "Audio/SilentRenderable.h"

namespace BE {

class AudioInput;

// One or two neighbouring channels of the host's input. Each of its renderers is a take with a file of its own, and
// answers AR::IAudioRecordCompletion.
class InputAudioGenerator final : public SilentRenderable {
    ORX_OBJECT(InputAudioGenerator, SilentRenderable, InputAudioGenerator)
    ORX_INTERFACE_ID(InputAudioGenerator, "c47d0e92-5f13-4a6b-8d08-e1b6a3f97c25")

    InputAudioGenerator(std::shared_ptr<AudioInput> inInput, ORX::UInt32 inFirstChannel,
                        MF::AudioChannelType inChannelType, const kelmediatypes::FrameRate& inRate);

    void SetTrackIndex(ORX::UInt64 inIndex) { mTrackIndex = inIndex; } // which the next take is reported for

    MF::AudioChannelType GetChannelType() const override { return mChannelType; }
    void GetFrameRate(kelmediatypes::FrameRate& outRate) const override { outRate = mFrameRate; }
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioGeneratorRef& outGenerator) override; // fails when there can be no file

private:
    class Take;

    const std::shared_ptr<AudioInput> mInput;
    const ORX::UInt32 mFirstChannel;
    const MF::AudioChannelType mChannelType;
    const kelmediatypes::FrameRate mFrameRate;
    std::atomic<ORX::UInt64> mTrackIndex = 0;
};
using InputAudioGeneratorRef = ORX::InterfaceRef<InputAudioGenerator>;

} // namespace BE
