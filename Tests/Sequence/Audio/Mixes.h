/*
 * Supplies repeatable sounds, ready-made plans of mixes and the comparison of what was heard with
 * what should be. A plan is turned into expected samples by Reference, which computes each frame
 * through Plain::MixAt, and AreAlike sets these against rendered ones. The plans fit within
 * kLength frames, and distinct seeds and in-points let a wrong clip or a shift show up.
 */
#pragma once
#include <gtest/gtest.h>

#include "BE/Content/ISequenceContent.h"
#include "Sequence/Audio/PlainMix.h"
#include "Sequence/ClipTrackItem.h"

// Mixes to listen to, and how to judge what was heard.
namespace BE::Test {

using enum MF::AudioChannelType;
using ORX::SInt64;
using ORX::UInt32;

inline constexpr SInt64 kLength = 1200;
inline constexpr double kExactly = 0, kNearly = 1e-6;

// Small binary fractions, so that sums are exact, in no order, so that no shift goes unnoticed.
inline Sound Noise(UInt32 inSeed)
{
    // The sample depends on seed, frame and channel alone, so frames may be asked for in any
    // order. The shift by 59 keeps five bits, 0 to 31, which gives multiples of 1/128 from -0.125
    // to 0.1171875. Sixteen numbers per frame keep up to sixteen channels apart.
    return [=](SInt64 inFrame, UInt32 inChannel) {
        const auto mixed = (ORX::UInt64(inFrame) * 16 + inChannel + inSeed * 1000003ull) * 0x9E3779B97F4A7C15;
        return float(int((mixed ^ mixed >> 29) * 0xBF58476D1CE4E5B9 >> 59) - 16) / 128;
    };
}

inline ITrackItemRef ClipAt(const ISequenceRef& inSequence, ORX::UInt64 inTrack, SInt64 inFrame)
{
    return IClipTrackRef(TrackOf(inSequence, inTrack))->GetItemAt(kTrackItemType_Clip, AtFrame(inFrame));
}
inline ISequenceRef InnerOf(const ORX::ORXUnknownRef& inClip)
{
    // Only for a clip whose content is a sequence.
    return ISequenceContentRef(ClipTrackItemRef(inClip)->GetClip()->GetContent())->GetSequence();
}

inline testing::AssertionResult AreAlike(const Samples& inHeard, const Samples& inExpected,
                                         double inTolerance = kExactly)
{
    // Empty sound counts as a failure, which also protects the access to the first channel below.
    if (inHeard.empty() || inHeard.size() != inExpected.size())
        return testing::AssertionFailure() << inHeard.size() << " channels";
    // The expected length decides how far to compare: extra frames heard are ignored, and missing
    // ones make at() throw. The negated comparison also rejects NaN, which a plain "greater than"
    // would let through.
    for (std::size_t n = 0; n < inExpected[0].size(); ++n)
        for (std::size_t channel = 0; channel < inExpected.size(); ++channel)
            if (!(std::abs(inHeard[channel].at(n) - inExpected[channel][n]) <= inTolerance))
                return testing::AssertionFailure() << "frame " << n << ", channel " << channel << ": "
                                                   << inHeard[channel][n] << " in place of " << inExpected[channel][n];
    return testing::AssertionSuccess();
}

inline Samples Reference(const MixPlan& inPlan)
{
    Samples samples(AR::ChannelCountOf(inPlan.master.layout));
    for (SInt64 n = 0; n < kLength; ++n) {
        const Plain::Frame frame = Plain::MixAt(inPlan, n);
        for (std::size_t channel = 0; channel < samples.size(); ++channel)
            samples[channel].push_back(float(frame[channel]));
    }
    return samples;
}

// Keeps the settings of the given track but replaces its clips with a single one, which leaves
// gaps at both ends of the 1200 frames.
inline TrackPlan Playing(UInt32 inSeed, TrackPlan inTrack = {})
{
    inTrack.clips = {{10, 1100, 50, Noise(inSeed)}};
    return inTrack;
}

inline const std::vector<ClipPlan> kThreeClips = {
    {0, 400, 1000, Noise(1)}, {400, 800, 2000, Noise(2)}, {800, 1200, 3000, Noise(3)}};
inline const Curve kSwell{{100, 0.0f}, {333, 1.0f}, {700, 1.0f}, {1001, 0.25f}};
// Copies the two constants above when it is initialised, so it has to stay below them.
inline const MixPlan kInner{{{.clips = kThreeClips, .transitions = {{350, 400, 470}}, .volume = kSwell}, Playing(4)}};

// Something of everything.
inline const MixPlan kRichMix{
    .tracks = {{.clips = {{5, 400, 90, Noise(1), nullptr, 0.5f, kSwell},
                          {400, 700, 47000, Noise(2), nullptr, 1, kSwell, false, true},
                          {900, 1150, 0, Noise(3)}},
                .transitions = {{300, 400, 450}, {900, 900, 990}},
                .pan = {kSwell},
                .sends = {{0, true, 0.5f}, {1, false, 0.25f}}},
               Playing(5, {.layout = kAudioChannelType_Mono, .volume = kSwell, .output = 0}),
               {.clips = {{0, 500, 300, {}, &kInner}, {500, 800, 10, {}, &kInner}, {800, 1200, 700, {}, &kInner}},
                .transitions = {{480, 500, 600}}}},
    .submixes = {{.layout = kAudioChannelType_51, .output = 1}, {.volume = 0.5f}}};

} // namespace BE::Test
