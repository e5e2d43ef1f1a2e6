#pragma once
#include <array>
#include <memory>
#include <span>
#include <vector>

#include "ORX/Types.h"

namespace BE {

class Archive;
class ItemHolder;

// The links and groups that hold a clip item. Through them an item finds its link without a search, and an edit learns
// which of the many links of a sequence need its care. A holder keeps its items alive, and enters and leaves by itself.
class ItemHolders {
public:
    ItemHolders() = default;
    ItemHolders(const ItemHolders&) = delete; // nobody holds the copy of an item
    ItemHolders& operator=(const ItemHolders&) = delete;

    // Those of selections count, too.
    ORX::UInt32 GetLinkCount() const;
    ORX::UInt32 GetGroupCount() const;

    // For the item to call when its start or its track index has changed, and when it has come onto a track or left
    // one.
    void NotePlaceChanged() const;
    void NoteAttachmentChanged() const;

    // "GroupRefCount" and "LinkRefCount". They are never read: the links and groups of a file know better.
    void SerializeCounts(Archive& ar) const;

    std::span<ItemHolder* const> GetAll() const;
    void Add(ItemHolder& inHolder);
    void Remove(const ItemHolder& inHolder); // one that was added

private:
    // A link and its twin in a selection are the rule, and need no memory of their own.
    std::array<ItemHolder*, 2> mFew{};
    std::unique_ptr<std::vector<ItemHolder*>> mMany; // has all of them, while there are more
};

} // namespace BE
