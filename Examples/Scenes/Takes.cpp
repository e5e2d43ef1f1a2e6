#include "Takes.h"

#include <cmath>
#include <numbers>

#include "BE/Audio/IAudioFileWriter.h"
#include "Recipes/Expect.h"

using namespace Recipes;

namespace {

ORX::UInt32 FrameAt(double inSeconds) { return kelmediatypes::TickTime(inSeconds).ToFrame32(kAudioRate); }
double SecondsAt(ORX::UInt32 inFrame) { return inFrame / kAudioRate.GetValue(); }

} // namespace

float Take::GetSample(double inSeconds, ORX::UInt32 inChannel) const
{
    return float(std::sin(2 * std::numbers::pi * hertz * inSeconds) * (inChannel == 0 ? 0.5 : 0.25));
}

void Take::Shoot(const kelcore::UTF16String& inPath, double inStart, double inEnd) const
{
    AR::AudioBuffer sound;
    sound.Init(kChannelCount, FrameAt(inEnd - inStart));
    for (ORX::UInt32 channel = 0; channel < kChannelCount; ++channel) {
        float* const samples = sound.GetChannel(channel);
        for (ORX::UInt32 frame = 0; frame < sound.GetFrameCount(); ++frame)
            samples[frame] = GetSample(inStart + SecondsAt(frame), channel);
    }
    const auto file = BE::AudioFileFactory::CreateAudioFileWriter(inPath, kChannelCount, kAudioRate);
    Expect(file && file->Write(sound), "a file of footage");
}

void ExpectToHear(const Samples& inMix, const Passage& inPassage)
{
    const auto& [start, end, take, in, gain] = inPassage;
    for (ORX::UInt32 frame = FrameAt(start), last = FrameAt(end); frame < last; ++frame)
        for (ORX::UInt32 channel = 0; channel < kChannelCount; ++channel) {
            const float expected = take ? gain * take->GetSample(in + SecondsAt(frame) - start, channel) : 0;
            const float heard = inMix.at(frame * kChannelCount + channel);
            if (std::abs(heard - expected) < 1e-5) continue;
            Expect(false, std::to_string(expected) + " at " + std::to_string(SecondsAt(frame)) + " s, not " +
                              std::to_string(heard));
        }
}
