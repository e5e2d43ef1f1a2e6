#pragma once
#include <map>

#include "Core/Archive.h"

namespace BE {

// A map from values to objects: numbered items, each with "First" and "Second". An empty map writes nothing.
template <class K, class T>
void SerializeMap(Archive& ar, Key inList, Key inItem, std::map<K, ORX::InterfaceRef<T>>& ioMap)
{
    if (ar.IsWriting() && ioMap.empty()) return;
    Archive list = ar.List(inList);
    if (!list) return;
    ORX::UInt32 index = 0;
    if (ar.IsWriting()) {
        for (auto& [first, second] : ioMap) {
            if (!second) continue; // the reader would refuse the whole document
            Archive item = list.Item(inItem, index++);
            K key = first;
            item.Value("First", key);
            item.Ref("Second", second);
        }
        return;
    }
    for (; Archive item = list.Item(inItem, index); ++index) {
        K first{};
        item.Value("First", first);
        const auto [entry, isNew] = ioMap.try_emplace(first);
        if (isNew) item.Ref("Second", entry->second);
        if (!ar.Reader()) continue;
        if (!isNew) throw exMapInsertionFailure(inList, index);
        ORX::ImmutableString key;
        if (!entry->second && !item.Reader()->GetKeyAt(1, key)) throw exObjectNotFound(index);
    }
    // The map is a member too. An object that the document lacks leaves no entry.
    ar.AfterRead([&ioMap] { std::erase_if(ioMap, [](const auto& entry) { return !entry.second; }); });
}

} // namespace BE
