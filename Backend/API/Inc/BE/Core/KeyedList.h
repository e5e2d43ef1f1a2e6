#pragma once
#include <algorithm>
#include <memory>
#include <span>
#include <unordered_map>
#include <vector>

namespace BE {

// Values under keys, in the order in which they came. The first value of a key stays.
template <class Key, class T, template <class> class Allocator = std::allocator>
class KeyedList {
public:
    struct Entry {
        Key key;
        T value;
    };

    explicit KeyedList(const Allocator<Entry>& inAllocator = {}) : mEntries(inAllocator) {}
    KeyedList(KeyedList&&) = default;
    KeyedList& operator=(KeyedList&&) = default;

    // False when the key is taken.
    bool Add(const Key& inKey, const T& inValue)
    {
        if (Find(inKey)) return false;
        mEntries.push_back({inKey, inValue});
        if (mPositions) mPositions->emplace(inKey, mEntries.size() - 1);
        else if (mEntries.size() > kMaxUnindexed) MakePositions();
        return true;
    }

    // Null when there is none.
    const T* Find(const Key& inKey) const
    {
        if (mPositions) {
            const auto found = mPositions->find(inKey);
            return found == mPositions->end() ? nullptr : &mEntries[found->second].value;
        }
        const auto found = std::find_if(mEntries.begin(), mEntries.end(), [&](const Entry& entry) { return entry.key == inKey; });
        return found == mEntries.end() ? nullptr : &found->value;
    }

    std::span<const Entry> GetEntries() const { return mEntries; }

private:
    static constexpr std::size_t kMaxUnindexed = 16;                // up to here a search from the start beats a table

    void MakePositions()
    {
        mPositions = std::make_unique<std::unordered_map<Key, std::size_t>>();
        for (const Entry& entry : mEntries) mPositions->emplace(entry.key, mPositions->size());
    }

    std::vector<Entry, Allocator<Entry>> mEntries;
    std::unique_ptr<std::unordered_map<Key, std::size_t>> mPositions;
};

} // namespace BE
