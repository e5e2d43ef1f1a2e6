#include "Project/ProjectItemMessagePoolers.h"

#include <unordered_set>

namespace BE {

namespace {

using Placements = ProjectStructureChangedMessage::Placements;

const void* GetIdentity(const IProjectItemRef& inItem) { return dynamic_cast<const void*>(&*inItem); }

bool IsBin(const IProjectItem& inItem)
{
    return inItem.GetType() == kProjectItemType_Bin || inItem.GetType() == kProjectItemType_Root;
}

// One of the lists of a message, and which items are in it: ten thousand may come in a single action.
class PlacementList {
public:
    explicit PlacementList(Placements& ioPlacements) : mPlacements(ioPlacements)
    {
        for (const ProjectItemPlacement& each : mPlacements) mItems.insert(GetIdentity(each.item));
    }

    // Takes out each of the opposite changes that is listed, and answers the others.
    Placements Cancel(const Placements& inOpposites)
    {
        Placements others;
        for (const ProjectItemPlacement& each : inOpposites)
            if (!Remove(each)) others.push_back(each);
        return others;
    }

    // Leaves out what lies in a listed bin, be it new or not.
    void Add(const Placements& inNew)
    {
        Placements uncovered;
        for (const ProjectItemPlacement& each : inNew)
            if (!IsCovered(each.item)) uncovered.push_back(each);
        for (const ProjectItemPlacement& each : inNew)
            if (IsBin(*each.item)) RemoveContents(each.item);
        for (ProjectItemPlacement& each : uncovered) {
            mItems.insert(GetIdentity(each.item));
            mPlacements.push_back(std::move(each));
        }
    }

private:
    bool Remove(const ProjectItemPlacement& inPlacement)
    {
        const auto item = mItems.find(GetIdentity(inPlacement.item));
        if (item == mItems.end()) return false;
        const auto found = std::find(mPlacements.begin(), mPlacements.end(), inPlacement);
        if (found == mPlacements.end()) return false;
        mItems.erase(item);
        mPlacements.erase(found);
        return true;
    }

    bool IsCovered(IProjectItemRef inItem) const
    {
        for (; inItem; inItem = inItem->GetParent())
            if (mItems.contains(GetIdentity(inItem))) return true;
        return false;
    }

    void RemoveContents(const IProjectItemRef& inBin)
    {
        std::erase_if(mPlacements, [&](const ProjectItemPlacement& each) {
            if (each.item == inBin || !inBin->Contains(each.item)) return false;
            mItems.erase(mItems.find(GetIdentity(each.item)));
            return true;
        });
    }

    Placements& mPlacements;
    std::unordered_multiset<const void*> mItems;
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
