#pragma once
#include <atomic>
#include <mutex>
#include <optional>

#include "BE/Audio/AudioHashAccumulator.h"

namespace BE {

// The making of a forced hash, from the outermost digest to all that it is made of.
class ForcedWalk {
public:
    explicit ForcedWalk(bool inIsForced) : mOuter(sNumber)
    {
        if (inIsForced && mOuter == kNone) sNumber = ++sCount;
    }
    ~ForcedWalk() { sNumber = mOuter; }
    static ORX::UInt32 GetNumber() { return sNumber; }

private:
    static constexpr ORX::UInt32 kNone = 0;
    inline static std::atomic<ORX::UInt32> sCount = kNone;
    inline static thread_local ORX::UInt32 sNumber = kNone;
    const ORX::UInt32 mOuter;
};

// The digest of what a renderable collects for its render hash, kept until the renderable changes. For any thread: the
// collecting runs without the lock, and its result is kept only if no change came meanwhile.
class CachedDigest {
public:
    using Digest = std::optional<ORX::HashValue>; // none when nothing was collected

    void Invalidate()
    {
        const std::lock_guard lock(mLock);
        mIsValid = false;
        ++mChangeCount;
    }

    // inCollect takes an AudioHashAccumulator& and fills it. A forced walk makes each digest once, however many cuts of
    // a nested sequence lead to it.
    template <class Collect> Digest Get(bool inForce, Collect inCollect)
    {
        const ForcedWalk walk(inForce);
        std::unique_lock lock(mLock);
        if (mIsValid && (!inForce || mWalk == walk.GetNumber())) return mDigest;
        const ORX::UInt32 changeCount = mChangeCount;
        lock.unlock();

        AudioHashAccumulator bytes;
        inCollect(bytes);
        const Digest digest = bytes.IsEmpty() ? Digest() : bytes.GetDigest();

        lock.lock();
        if (changeCount == mChangeCount) {
            mDigest = digest;
            mIsValid = true;
            mWalk = walk.GetNumber();
        }
        return digest;
    }

    template <class Collect> void AppendTo(AudioHashAccumulator& ioHash, bool inForce, Collect inCollect)
    {
        if (const Digest digest = Get(inForce, inCollect)) ioHash.AddValue(*digest);
    }

private:
    std::mutex mLock;
    Digest mDigest;
    ORX::UInt32 mChangeCount = 0, mWalk = 0;
    bool mIsValid = false;
};

} // namespace BE
