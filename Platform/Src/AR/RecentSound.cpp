#include "RecentSound.h"

namespace AR {

// Calls inUse(part of the block, its place in the ring).
template <class Use>
void RecentSound::ForEachPart(SInt64 inFirst, AudioBuffer& ioBlock, const Use& inUse)
{
    AudioBuffer& ring = mRing.Get(mChannels, UInt32(mFrames));
    for (UInt32 done = 0; done < ioBlock.GetFrameCount();) {
        const SInt64 frame = inFirst + done, place = frame - DivideDown(frame, mFrames) * mFrames;
        const auto count = UInt32(std::min<SInt64>(ioBlock.GetFrameCount() - done, mFrames - place));
        inUse(Window(ioBlock, done, count), Window(ring, UInt32(place), count));
        done += count;
    }
}

void RecentSound::Add(SInt64 inFirst, AudioBuffer& inBlock)
{
    if (inFirst != mEnd) mFirst = inFirst;
    mEnd = inFirst + inBlock.GetFrameCount();
    mFirst = std::max(mFirst, mEnd - mFrames);
    ForEachPart(inFirst, inBlock, [](const AudioBuffer& inPart, AudioBuffer&& outKept) { Copy(inPart, outKept); });
}

UInt32 RecentSound::Read(SInt64 inFirst, AudioBuffer& outBuffer)
{
    if (inFirst < mFirst || inFirst >= mEnd) return 0;
    const auto count = UInt32(std::min<SInt64>(mEnd - inFirst, outBuffer.GetFrameCount()));
    Window known(outBuffer, 0, count);
    ForEachPart(inFirst, known, [](AudioBuffer&& outPart, const AudioBuffer& inKept) { Copy(inKept, outPart); });
    return count;
}

void RecentSound::Forget()
{
    mRing.Free();
    mFirst = mEnd = 0;
}

} // namespace AR
