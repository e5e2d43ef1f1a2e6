#pragma once
#include <mutex>
#include <optional>

#include "BE/Audio/AudioHashAccumulator.h"

namespace BE {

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

    // inCollect takes an AudioHashAccumulator& and fills it.
    template <class Collect> Digest Get(bool inForce, Collect inCollect)
    {
        std::unique_lock lock(mLock);
        if (mIsValid && !inForce) return mDigest;
        const ORX::UInt32 changeCount = mChangeCount;
        lock.unlock();

        AudioHashAccumulator bytes;
        inCollect(bytes);
        const Digest digest = bytes.IsEmpty() ? Digest() : bytes.GetDigest();

        lock.lock();
        if (changeCount == mChangeCount) {
            mDigest = digest;
            mIsValid = true;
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
    ORX::UInt32 mChangeCount = 0;
    bool mIsValid = false;
};

} // namespace BE
