/*
 * Declares a panner that is steered by a list of output numbers, one for each input channel, which
 * has to fit the layouts on both sides.
 */
#pragma once
#include "Component/AudioPanProcessor.h"

namespace BE {

// Leads each input channel to one of 16.
class DirectAudioPanProcessor final : public IDirectAudioPanProcessor, public AudioPanProcessor {
    ORX_OBJECT(DirectAudioPanProcessor, IDirectAudioPanProcessor, AudioPanProcessor)
public:
    using Assignment = std::vector<ORX::UInt32>;

    explicit DirectAudioPanProcessor(const PannerKind& inKind);

    // Returns a copy, so a list taken before a change stays as it was.
    Assignment GetChannelAssignment() const override { return mAssignment; }
    void SetChannelAssignment(const Assignment& inAssignment);
    IActionRef CreateSetChannelAssignAction(const Assignment& inAssignment) override;

    // Each channel then goes to its own number.
    void SetChannelTypes(MF::AudioChannelType inInput, MF::AudioChannelType inOutput) override;

    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioPanProcessorRef& outProcessor) override;
    void AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce) override;

    IComponentRef Clone() override;
    void SerializePart(Archive& outer) override;

private:
    bool IsValidMapping(const Assignment& inAssignment) const;
    void SerializeAssignment(Archive& ar);

    // The index is the input channel and the value its output: {1, 0} swaps the two channels of a
    // stereo input.
    Assignment mAssignment;
};

} // namespace BE
