#include "Project/ProjectItemMessagePoolers.h"

#include <algorithm>
#include <memory_resource>
#include <unordered_map>
#include <unordered_set>

#include "BE/Project/IProjectItemContainer.h"

namespace BE {

namespace {

using Placements = ProjectStructureChangedMessage::Placements;

using Identities = std::pmr::unordered_multiset<const void*>;
using PlacementKey = std::pair<const void*, const void*>;
struct HashOfItem {
    std::size_t operator()(const PlacementKey& inKey) const noexcept { return std::hash<const void*>()(inKey.first); }
};

const void* GetIdentity(const IProjectItemRef& inItem) { return dynamic_cast<const void*>(inItem.Get()); }
PlacementKey GetKey(const ProjectItemPlacement& inPlacement)
{
    return {GetIdentity(inPlacement.item), GetIdentity(inPlacement.parent)};
}

bool HoldsItems(const IProjectItemRef& inItem)
{
    const IProjectItemContainerRef bin(inItem);
    return bin && !bin->IsEmpty();
}

// Whether it is one of them, or below one.
template <class Items>
bool LiesIn(const Items& inBins, IProjectItemRef inItem)
{
    for (; inItem; inItem = inItem->GetParent())
        if (inBins.contains(GetIdentity(inItem))) return true;
    return false;
}

// What left a bin for another one that goes too has not gone with it.
template <class Items>
bool WentWith(const Items& inBins, const ProjectItemPlacement& inPlacement)
{
    return LiesIn(inBins, inPlacement.item->GetParent()) && LiesIn(inBins, inPlacement.parent);
}

// One of the lists of a message, and which items are in it: ten thousand may come in a single action.
class PlacementList {
public:
    explicit PlacementList(Placements& ioPlacements) : mPlacements(ioPlacements)
    {
        mItems.reserve(mPlacements.size());
        for (const ProjectItemPlacement& each : mPlacements) mItems.insert(GetKey(each));
    }

    // Takes out each of the opposite changes that is listed, and answers the others.
    Placements Cancel(const Placements& inOpposites)
    {
        if (mItems.empty()) return inOpposites;
        std::pmr::monotonic_buffer_resource memory;
        std::pmr::unordered_multiset<PlacementKey, HashOfItem> candidates(inOpposites.size(), &memory),
            cancelled(&memory);
        for (const ProjectItemPlacement& each : inOpposites)
            if (Find(each) != mItems.end()) candidates.insert(GetKey(each));
        if (candidates.empty()) return inOpposites;

        cancelled.reserve(candidates.size());
        RemoveIf([&](const ProjectItemPlacement& each) {
            return cancelled.insert(candidates.extract(GetKey(each))) != cancelled.end();
        });
        Placements others;
        for (const ProjectItemPlacement& each : inOpposites)
            if (!cancelled.extract(GetKey(each))) others.push_back(each);
        return others;
    }

    // Leaves out what came or left with a listed bin, be it new or not.
    void Add(const Placements& inNew)
    {
        Placements uncovered;
        Identities newBins;
        for (const ProjectItemPlacement& each : inNew) {
            if (!mItems.contains(GetIdentity(each.item)) && !WentWith(mItems, each)) uncovered.push_back(each);
            if (HoldsItems(each.item)) newBins.insert(GetIdentity(each.item));
        }
        if (!newBins.empty()) RemoveIf([&](const ProjectItemPlacement& each) { return WentWith(newBins, each); });
        for (ProjectItemPlacement& each : uncovered) {
            mItems.insert(GetKey(each));
            mPlacements.push_back(std::move(each));
        }
    }

private:
    using BinsByItem = std::pmr::unordered_multimap<const void*, const void*>;

    BinsByItem::const_iterator Find(const ProjectItemPlacement& inPlacement) const
    {
        const auto [first, end] = mItems.equal_range(GetIdentity(inPlacement.item));
        const auto found =
            std::ranges::find(first, end, GetIdentity(inPlacement.parent), &BinsByItem::value_type::second);
        return found == end ? mItems.end() : found;
    }

    template <class Predicate>
    void RemoveIf(Predicate inPredicate)
    {
        std::erase_if(mPlacements, [&](const ProjectItemPlacement& each) {
            return inPredicate(each) && mItems.extract(Find(each));
        });
    }

    Placements& mPlacements;
    std::pmr::monotonic_buffer_resource mMemory; // keeps the entries in the order of the list, which walks follow
    BinsByItem mItems{&mMemory};
};

// What a node keeps while more may come. Its clones are plain messages again.
struct GrowingMessage final : ProjectStructureChangedMessage {
    explicit GrowingMessage(ProjectStructureChangedMessage&& inFirst)
        : ProjectStructureChangedMessage(std::move(inFirst))
    {}
    PlacementList addedList{added}, removedList{removed};
};

} // namespace

MessagePtr ProjectStructureChangedMessagePooler::Prepare(MessagePtr inMessage) const
{
    return std::make_shared<GrowingMessage>(static_cast<ProjectStructureChangedMessage&&>(*inMessage));
}

void ProjectStructureChangedMessagePooler::Merge(ProjectStructureChangedMessage& ioKept,
                                                 const ProjectStructureChangedMessage& inSent) const
{
    auto& kept = dynamic_cast<GrowingMessage&>(ioKept);
    const Placements removed = kept.addedList.Cancel(inSent.removed);
    const Placements added = kept.removedList.Cancel(inSent.added);
    kept.addedList.Add(added);
    kept.removedList.Add(removed);
}

} // namespace BE
