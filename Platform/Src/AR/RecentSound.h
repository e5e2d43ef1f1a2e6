#pragma once
#include "Samples.h"

namespace AR {

// The end of some sound, by the number of its frames: what the effects of a clip are filled with at a cut, and more.
class RecentSound {
public:
    explicit RecentSound(UInt32 inChannels) : mChannels(inChannels) {}

    void Add(SInt64 inFirst, AudioBuffer& inBlock);      // one that does not follow the last takes the place of all
    UInt32 Read(SInt64 inFirst, AudioBuffer& outBuffer); // as many frames as there are from there on
    void Forget();

private:
    static constexpr UInt32 kFrames = 1 << 16;

    template <class Use> void ForEachPart(SInt64 inFirst, AudioBuffer& ioBlock, const Use& inUse);

    const UInt32 mChannels;
    Scratch mRing;
    SInt64 mFirst = 0, mEnd = 0;
};

} // namespace AR
