#include "Content/AudioSequenceShim.h"

#include <unordered_map>

#include "kelcore/Contract.h"
#include "kelcore/ProcessWide.h"

namespace BE {

namespace {

struct Registry {
    std::mutex lock;
    std::unordered_map<const ISequence*, ORX::WeakReference> shims;
};

} // namespace

AudioSequenceShimRef AudioSequenceShim::GetForSequence(const ISequenceRef& inSequence)
{
    Registry& registry = kelcore::ProcessWide<Registry>();
    const std::lock_guard lock(registry.lock);
    ORX::WeakReference& entry = registry.shims[inSequence.Get()];
    AudioSequenceShimRef shim(ORX::LockedWeakReference(entry));
    if (shim) return shim;
    shim = ORX::NewInstance<AudioSequenceShim>(inSequence);
    entry = shim->GetWeakReference();
    return shim;
}

// Another thread may have found this one dying, and registered its successor.
AudioSequenceShim::~AudioSequenceShim()
{
    Registry& registry = kelcore::ProcessWide<Registry>();
    const std::lock_guard lock(registry.lock);
    const auto entry = registry.shims.find(mSequence.Get());
    if (entry != registry.shims.end() && entry->second == GetWeakReference()) registry.shims.erase(entry);
}

void AudioSequenceShim::SetMixWaveform(AR::IAudioWaveformGeneratorRef inWaveform)
{
    const std::lock_guard lock(mLock);
    std::swap(mMixWaveform, inWaveform);
}

void AudioSequenceShim::SetMulticamWaveform(ORX::UInt64 inIndex, AR::IAudioWaveformGeneratorRef inWaveform)
{
    KEL_REQUIRE(inIndex < mMulticamWaveforms.size());
    const std::lock_guard lock(mLock);
    std::swap(mMulticamWaveforms[inIndex], inWaveform);
}

} // namespace BE
