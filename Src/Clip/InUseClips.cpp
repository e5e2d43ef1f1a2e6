#include <mutex>
#include <unordered_map>

#include "Clip/Clip.h"
#include "kelcore/ProcessWide.h"

namespace BE {

namespace {

// The clips in use of all documents. Two have one ID while a project is open twice, so each keeps an entry of its own.
// No reference to a clip may die under the lock: its destructor comes here.
struct InUseClips {
    struct Entry {
        const Clip* clip;
        ORX::WeakReference reference;
    };
    std::mutex lock;
    std::unordered_map<kelcore::utility::Guid, std::vector<Entry>> entries; // oldest first
};

} // namespace

IClipRef Clip::FindInUseClip(const kelcore::utility::Guid& inClipID, const IMasterClipPrivate* inMasterClip)
{
    ORX::ORXUnknownRef oldest;
    auto& clips = kelcore::ProcessWide<InUseClips>();
    const std::lock_guard lock(clips.lock);
    const auto found = clips.entries.find(inClipID);
    if (found == clips.entries.end()) return {};
    for (const InUseClips::Entry& entry : found->second) {
        if (inMasterClip && entry.clip->mCutFrom != inMasterClip) continue;
        if ((oldest = ORX::LockedWeakReference(entry.reference))) break;
    }
    return IClipRef(oldest);
}

void Clip::EnterRegistry()
{
    if (!mIsInUse) return;
    auto& clips = kelcore::ProcessWide<InUseClips>();
    const std::lock_guard lock(clips.lock);
    clips.entries[mClipID].push_back({this, GetWeakReference()});
}

void Clip::LeaveRegistry()
{
    if (!mIsInUse) return;
    auto& clips = kelcore::ProcessWide<InUseClips>();
    const std::lock_guard lock(clips.lock);
    const auto found = clips.entries.find(mClipID);
    if (found == clips.entries.end()) return;
    std::erase_if(found->second, [this](const InUseClips::Entry& inEntry) { return inEntry.clip == this; });
    if (found->second.empty()) clips.entries.erase(found);
}

} // namespace BE
