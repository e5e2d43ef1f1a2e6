#pragma once
#include "MF/Types.h"
#include "ORX/Types.h"

namespace AR {

inline constexpr ORX::Result kResult_WaveformNotReady = ORX::Result(0xA0070004);
inline constexpr ORX::Result kResult_TakesNoPart = ORX::Result(0xA0070006); // this processor is to be skipped

// 0 for a code that is no layout.
constexpr ORX::UInt32 ChannelCountOf(MF::AudioChannelType inType)
{
    switch (inType) {
    case MF::kAudioChannelType_Mono: return 1;
    case MF::kAudioChannelType_Stereo: return 2;
    case MF::kAudioChannelType_51: return 6; // left, right, centre, LFE, left and right surround
    case MF::kAudioChannelType_16: return 16;
    default: return 0;
    }
}

// How a panner leads one channel layout into another. Left and front are 0, right and rear 1.
enum PanProcessorType : ORX::UInt32 {
    kPan_Mono = 0, // the first four pass the sound through
    kPan_Stereo = 1,
    kPan_51 = 2,
    kPan_16Channel = 3,
    kPan_StereoToStereo = 4, // parameter: balance
    kPan_MonoToStereo = 5,   // parameter: pan; 0.7071 of the level on each side in the middle
    kPan_StereoToMono = 6,
    kPan_MonoTo51 = 7,   // parameters: left-right, front-rear, centre, LFE
    kPan_StereoTo51 = 8, // the same
    kPan_51ToMono = 9,
    kPan_51ToStereo = 10,
    kPan_MonoTo16 = 11, // the last three follow a channel map
    kPan_StereoTo16 = 12,
    kPan_51To16 = 13
};

// A path from one track into another, with what is known of its delay in samples.
struct DelayDependency {
    ORX::SInt32 mTargetTrackID;
    ORX::SInt32 mOffset;
    ORX::SInt32 mCompensation; // filled in by the track group
};

} // namespace AR
