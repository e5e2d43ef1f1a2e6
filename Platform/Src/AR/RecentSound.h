#pragma once
#include "Samples.h"

namespace AR {

// The end of some sound, by the number of its frames: what the effects of a clip are filled with at a cut, and more.
class RecentSound {
public:
    RecentSound(UInt32 inChannels, SInt64 inFrames) : mChannels(inChannels), mFrames(inFrames) {}

    void Add(SInt64 inFirst, AudioBuffer& inBlock);      // one that does not follow the last takes the place of all
    UInt32 Read(SInt64 inFirst, AudioBuffer& outBuffer); // as many frames as there are from there on
    void Forget();

private:
    template <class Use> void ForEachPart(SInt64 inFirst, AudioBuffer& ioBlock, const Use& inUse);

    const UInt32 mChannels;
    const SInt64 mFrames; // that it keeps
    Scratch mRing;
    SInt64 mFirst = 0, mEnd = 0;
};

} // namespace AR
