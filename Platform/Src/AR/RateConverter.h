#pragma once
#include <vector>

#include "AR/AudioBuffer.h"
#include "SincFilter.h"

namespace AR {

// Brings a stream of sound from one rate to another, block by block. However the stream is cut into blocks, the
// samples are the same. Output frame n is the input at n * step - GetDelay().
class RateConverter {
public:
    // Each output frame takes the input on by inStep / inPhases frames.
    RateConverter(ORX::UInt64 inStep, ORX::UInt64 inPhases, ORX::UInt32 inChannels);

    ORX::UInt32 GetDelay() const; // in input frames

    // How many input frames the next output frames take in.
    ORX::UInt32 GetInputFrameCount(ORX::UInt32 inOutputFrames) const;

    // Takes in exactly as many frames as GetInputFrameCount says; those that the input lacks are silent.
    void Convert(const AudioBuffer& inInput, AudioBuffer& outOutput, ORX::UInt32 inInputFrames,
                 ORX::UInt32 inOutputFrames);

private:
    SincFilter::Ptr mFilter;
    ORX::UInt64 mStep, mPhases;
    ORX::UInt64 mPhase = 0;                   // how far the next output lies past an input frame
    std::vector<std::vector<float>> mHistory; // the last inputs of each channel
    std::vector<float> mWindow;               // the inputs under the filter and some that follow
};

} // namespace AR
