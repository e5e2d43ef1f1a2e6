#pragma once
#include <array>

#include "Sequence/TrackItemGroup.h"

namespace BE {

class HolderList;

// A link or a persistent group: a group of clip items that know that it holds them.
class ItemHolder : public TrackItemGroup {
    ORX_PART(ItemHolder, TrackItemGroup)
public:
    enum class Role { kLink, kGroup };

    ~ItemHolder() override;
    Role GetRole() const { return mRole; }

    void Unsort(); // An item moved: the next sort of the container will look at this holder.
    void Touch();  // An item came or went, here or on its track: the next clean-up will look at it as well.

protected:
    explicit ItemHolder(Role inRole) : mRole(inRole) {}
    void CheckNewItem(const ITrackItemRef& inItem) const final;
    bool CanHold(const ITrackItemRef& inItem) const final;
    void OnItemAdded(const ITrackItemRef& inItem) final;
    void OnItemRemoved(const ITrackItemRef& inItem) final;

private:
    friend class HolderList;
    static constexpr ORX::UInt32 kNowhere = ~0u;

    const Role mRole;
    HolderList* mList = nullptr;
    std::array<ORX::UInt32, 3> mPositions{kNowhere, kNowhere, kNowhere}; // in each roll of the list
    ORX::UInt64 mAge = 0; // when it was first listed; it keeps that, so undo brings it back to its old place
};

// The links, or the groups, of a container. Edits move items all the time, so the list keeps no order: it is made when
// somebody asks for all. Nothing else here depends on how many there are.
class HolderList {
public:
    explicit HolderList(ItemHolder* inOwner = nullptr) : mOwner(inOwner) {} // told with each of its holders
    ~HolderList() { Clear(); }
    HolderList(const HolderList&) = delete;
    HolderList& operator=(const HolderList&) = delete;

    std::size_t GetCount() const { return mRolls[kAll].size(); }
    bool Contains(const ItemHolder& inHolder) const { return inHolder.mList == this; }
    void Add(ItemHolder& inHolder); // which no list has
    void Remove(ItemHolder& inHolder);
    void DissolveIfTooSmall(ItemHolder& inHolder); // removes and empties one with fewer than two items
    void Clear();

    // Adds one that has been read, unless the file has left it too few items or has it in another list as well.
    void AddRead(ItemHolder* inHolder);

    // Of those that hold this very item the last in order, or null.
    ItemHolder* FindHolderOf(const ITrackItemRef& inItem) const;
    // These two search.
    ItemHolder* FindByFirstItem(const ItemHolder& inModel) const;
    ITrackItemRef FindItem(const ITrackItemRef& inItem) const;

    // In no order; and by first item, then by age.
    template <class Holder> std::vector<ORX::InterfaceRef<Holder>> GetAll() const { return As<Holder>(mRolls[kAll]); }
    template <class Holder> std::vector<ORX::InterfaceRef<Holder>> GetSorted() const
    {
        return As<Holder>(Sorted(kAll));
    }

    // Sorts the items of those that were unsorted since the last time.
    void SortUnsorted();

    // Those that were touched since they were last checked, in order.
    template <class Holder> std::vector<ORX::InterfaceRef<Holder>> GetUnchecked() const
    {
        return As<Holder>(Sorted(kUnchecked));
    }
    void SetChecked(ItemHolder& inHolder) { Strike(kUnchecked, inHolder); }

private:
    friend class ItemHolder;
    enum Roll { kAll, kUnsorted, kUnchecked };

    static void Note(Roll inRoll, ItemHolder& inHolder); // and the owner of its list, and so on
    void Enter(Roll inRoll, ItemHolder& inHolder);
    void Strike(Roll inRoll, ItemHolder& inHolder);
    std::vector<ItemHolder*> Sorted(Roll inRoll) const;
    static bool Precedes(const ItemHolder* a, const ItemHolder* b);

    template <class Holder>
    static std::vector<ORX::InterfaceRef<Holder>> As(const std::vector<ItemHolder*>& inHolders)
    {
        std::vector<ORX::InterfaceRef<Holder>> result;
        result.reserve(inHolders.size());
        for (ItemHolder* const holder : inHolders) result.emplace_back(static_cast<Holder*>(holder));
        return result;
    }

    ItemHolder* const mOwner;
    std::array<std::vector<ItemHolder*>, 3> mRolls; // being in the first counts as a reference
};

} // namespace BE
