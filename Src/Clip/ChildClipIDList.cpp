#include "Clip/ChildClipIDList.h"

#include <algorithm>

namespace BE {

void ChildClipIDList::Append(const Guid& inID, const ORX::WeakReference& inClip)
{
    const std::lock_guard lock(mLock);
    mPlaces.emplace(inID, Place{mNextPlace++, inClip});
}

void ChildClipIDList::RemoveFirst(const Guid& inID)
{
    const std::lock_guard lock(mLock);
    if (const auto first = FindFirst(inID); first != mPlaces.end()) mPlaces.erase(first);
}

void ChildClipIDList::ReplaceFirst(const Guid& inOldID, const Guid& inNewID, const ORX::WeakReference& inClip)
{
    const std::lock_guard lock(mLock);
    const auto first = FindFirst(inOldID);
    if (first == mPlaces.end()) return;
    auto entry = mPlaces.extract(first);
    entry.key() = inNewID;
    entry.mapped().clip = inClip;
    mPlaces.insert(std::move(entry));
}

void ChildClipIDList::Clear()
{
    const std::lock_guard lock(mLock);
    mPlaces.clear();
}

bool ChildClipIDList::Contains(const Guid& inID) const
{
    const std::lock_guard lock(mLock);
    return mPlaces.contains(inID);
}

std::vector<ChildClipIDList::Guid> ChildClipIDList::GetAll() const
{
    std::vector<std::pair<ORX::UInt64, Guid>> ordered;
    {
        const std::lock_guard lock(mLock);
        for (const auto& [id, place] : mPlaces) ordered.emplace_back(place.number, id);
    }
    std::sort(ordered.begin(), ordered.end());
    std::vector<Guid> ids;
    ids.reserve(ordered.size());
    for (const auto& [place, id] : ordered) ids.push_back(id);
    return ids;
}

ORX::WeakReference ChildClipIDList::GetClip(const Guid& inID) const
{
    const std::lock_guard lock(mLock);
    const auto found = mPlaces.find(inID);
    return found == mPlaces.end() ? nullptr : found->second.clip;
}

ChildClipIDList::Places::iterator ChildClipIDList::FindFirst(const Guid& inID)
{
    const auto [begin, end] = mPlaces.equal_range(inID);
    if (begin == end) return mPlaces.end();
    return std::min_element(begin, end, [](const auto& a, const auto& b) { return a.second.number < b.second.number; });
}

} // namespace BE
