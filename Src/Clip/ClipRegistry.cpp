/*
 * Finds living clips by ID across the whole process, either those in use or those cut from a given
 * master clip. Clips enter themselves and leave again, and the lists hold weak references, so
 * being listed keeps no clip alive. An entry is a snapshot of the clip's state and is filed under
 * its ID. A clip must therefore leave before its ID, its use or its master clip changes, and enter
 * again afterwards.
 */
#include <mutex>
#include <unordered_map>

#include "Clip/Clip.h"
#include "kelcore/ProcessWide.h"

namespace BE {

namespace {

// The cuts of all documents. Two have one ID while a project is open twice, so each keeps an entry of its own. No
// reference to a clip may die under the lock: its destructor comes here.
struct KnownClips {
    struct Entry {
        const Clip* clip;
        ORX::WeakReference reference;
        const IMasterClipPrivate* cutFrom; // only compared
        bool isInUse;
    };
    std::mutex lock;
    std::unordered_map<kelcore::utility::Guid, std::vector<Entry>> entries; // oldest first
};

template <class Predicate> IClipRef FindOldest(const kelcore::utility::Guid& inClipID, Predicate inFits)
{
    // Declared before the lock, so it is destroyed after the lock is released. Otherwise dropping
    // the last reference could run the clip's destructor, which would wait for a mutex that this
    // thread holds.
    ORX::ORXUnknownRef oldest;
    auto& clips = kelcore::ProcessWide<KnownClips>();
    const std::lock_guard lock(clips.lock);
    const auto found = clips.entries.find(inClipID);
    if (found == clips.entries.end()) return {};
    // An entry whose clip is already gone yields null, and the search goes on to the next oldest.
    for (const KnownClips::Entry& entry : found->second)
        if (inFits(entry) && (oldest = ORX::LockedWeakReference(entry.reference))) break;
    return IClipRef(oldest);
}

} // namespace

// A null inMasterClip accepts a clip in use from any master clip.
IClipRef Clip::FindInUseClip(const kelcore::utility::Guid& inClipID, const IMasterClipPrivate* inMasterClip)
{
    return FindOldest(inClipID, [&](const KnownClips::Entry& inEntry) {
        return inEntry.isInUse && (!inMasterClip || inEntry.cutFrom == inMasterClip);
    });
}

IClipRef Clip::FindCut(const kelcore::utility::Guid& inClipID, const IMasterClipPrivate& inMasterClip)
{
    // Unlike FindInUseClip, this also finds clips that are not in use.
    return FindOldest(inClipID, [&](const KnownClips::Entry& inEntry) { return inEntry.cutFrom == &inMasterClip; });
}

void Clip::SetCutFrom(const IMasterClipPrivate* inMasterClip)
{
    if (inMasterClip == mCutFrom) return;
    // Leaving must come first, because LeaveRegistry reads the old mCutFrom. If an unused clip had
    // it set to null before, the early return there would leave its entry behind.
    LeaveRegistry();
    mCutFrom = inMasterClip;
    EnterRegistry();
}

void Clip::EnterRegistry()
{
    if (!mIsInUse && !mCutFrom) return;
    auto& clips = kelcore::ProcessWide<KnownClips>();
    const std::lock_guard lock(clips.lock);
    clips.entries[mClipID].push_back({this, GetWeakReference(), mCutFrom, mIsInUse});
}

void Clip::LeaveRegistry()
{
    if (!mIsInUse && !mCutFrom) return;
    auto& clips = kelcore::ProcessWide<KnownClips>();
    const std::lock_guard lock(clips.lock);
    const auto found = clips.entries.find(mClipID);
    if (found == clips.entries.end()) return;
    // Matched by address and not by ID, since another clip with the same ID may have an entry in
    // this list.
    std::erase_if(found->second, [this](const KnownClips::Entry& inEntry) { return inEntry.clip == this; });
    if (found->second.empty()) clips.entries.erase(found);
}

} // namespace BE
