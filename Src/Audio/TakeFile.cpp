/*
 * Holds back the first second of a take until BeginAt tells how much of it to leave out, and then
 * writes straight through. In both states mLength is the length of the take so far, which places
 * the next samples. Finish gives up the writer, and later writes are only counted.
 */
#include "Audio/TakeFile.h"

using ORX::SInt64;
using ORX::UInt32;

namespace BE {

static constexpr UInt32 kSilentFrames = 1024;

TakeFile::TakeFile(const IAudioFileWriterRef& inWriter, UInt32 inChannelCount, const kelmediatypes::FrameRate& inRate)
    : mWriter(inWriter)
{
    mSilence.Init(inChannelCount, kSilentFrames);
    mBeginning.emplace().Init(inChannelCount, UInt32(kelmediatypes::TickTime(1.0).ToFrame64(inRate)));
}

void TakeFile::Write(const AR::AudioBuffer& inSamples)
{
    const UInt32 frames = inSamples.GetFrameCount();
    // With room for 48000 frames and 47616 waiting, 512 more do not fit, so all that waits is
    // written first and these go straight to the writer.
    if (mBeginning && mLength + frames > mBeginning->GetCapacity()) BeginAt(0);
    if (mBeginning) {
        for (UInt32 channel = 0; channel < mBeginning->GetChannelCount(); ++channel)
            std::copy_n(inSamples.GetChannel(channel), frames, mBeginning->GetChannel(channel) + mLength);
    } else if (mWriter) {
        mWriter->Write(inSamples);
    }
    mLength += frames;
}

void TakeFile::WriteSilence(SInt64 inLength)
{
    while (mLength < inLength) {
        // From 1000 to 4000 frames this writes 1024, 1024 and 952; Write moves mLength on, which
        // ends the loop.
        mSilence.SetFrameCount(UInt32(std::min<SInt64>(inLength - mLength, kSilentFrames)));
        Write(mSilence);
    }
}

void TakeFile::BeginAt(SInt64 inFrame)
{
    if (!mBeginning) return;
    const SInt64 first = std::min(inFrame, mLength);
    // Positions now count from the new beginning: with 3000 frames waiting, leaving out 500 makes
    // the length 2500.
    mLength -= first;
    AR::AudioSubBuffer rest;
    rest.Assign(*mBeginning, UInt32(first));
    rest.SetFrameCount(UInt32(mLength));
    mWriter->Write(rest);
    mBeginning.reset();
}

void TakeFile::Finish()
{
    // Still needs mWriter, so it comes before that is cleared.
    BeginAt(0);
    mWriter = nullptr;
}

} // namespace BE
