#pragma once
#include <deque>
#include <map>
#include <memory_resource>
#include <string_view>
#include <variant>

#include "BE/Core/KeyedList.h"
#include "ORX/Strings.h"
#include "ORX/Unknown.h"

namespace BE {

class CompositeValue;
class ValueTree;

struct ObjectRefValue { ORX::UInt32 objectID; };
struct UniqueObjectRefValue { kelcore::utility::Guid uniqueID; };

// What stands under a name in a document: a text (UTF-8), a block of bytes, a group of values, or a reference to an
// object of the document. It is a mere view; what it shows belongs to a tree.
struct StoredValue : std::variant<std::string_view, std::span<const ORX::UInt8>, const CompositeValue*, ObjectRefValue, UniqueObjectRefValue> {
    using variant::variant;
};

// A group of values: an object, the part of a base class, or a list. It has values under keys and values in a numbered
// list, both in the order in which they were added.
class CompositeValue {
public:
    using Children = KeyedList<ORX::ImmutableString, StoredValue, std::pmr::polymorphic_allocator>;
    using Child = Children::Entry;

    explicit CompositeValue(ValueTree& inTree);

    ORX::UInt32 version = 1;
    ORX::UInt32 objectID = 0;                                       // 0 unless other values refer to it by this number
    kelcore::utility::Guid classID, uniqueID;                       // empty unless it is an object

    // Both keep a copy of the value with all that it holds. The first value of a key stays. Numbers count from 0, or
    // from 1 when the first value of the list asks for it; after that a value gets the next number, whatever it asks for.
    void AddValue(ORX::ImmutableString inKey, const StoredValue& inValue);
    void AddIndexedValue(std::size_t inIndex, ORX::ImmutableString inKey, const StoredValue& inValue);

    // The same with a new group, to be filled by the caller.
    CompositeValue& CreateComposite(ORX::ImmutableString inKey);
    CompositeValue& CreateIndexedComposite(ORX::ImmutableString inKey, std::size_t inIndex);

    // Null when there is none. The position counts from 0 in every list.
    const StoredValue* FindValue(ORX::ImmutableString inKey) const { return mKeyed.Find(inKey); }
    const StoredValue* GetIndexedValue(std::size_t inPosition) const;

    std::span<const Child> GetKeyedValues() const { return mKeyed.GetEntries(); }
    std::span<const Child> GetIndexedValues() const { return mIndexed; }
    std::size_t GetFirstIndex() const { return mFirstIndex; }       // the number of the first value in the list

    // Takes over fields and copies of the values; what it held before is gone.
    void CopyFrom(const CompositeValue& inSource);

private:
    void AddIndexed(std::size_t inIndex, ORX::ImmutableString inKey, const StoredValue& inOwnValue);

    ValueTree& mTree;
    Children mKeyed;
    std::pmr::vector<Child> mIndexed;
    ORX::UInt32 mFirstIndex = 0;
};

// An object with an identity of its own is written once per document, beside all others.
struct UniqueObjectValue {
    const CompositeValue* value;
    ORX::ImmutableString className;
    ORX::ORXUnknownRef object;                                      // empty until a reader has made it
};

// The content of a document on its way to or from the objects. It belongs to one thread at a time, and owns the memory
// of all its values.
class ValueTree {
    std::pmr::monotonic_buffer_resource mMemory;                    // outlives the values in it
    std::pmr::deque<CompositeValue> mComposites{&mMemory};

public:
    CompositeValue root{*this};
    std::map<kelcore::utility::Guid, UniqueObjectValue> uniqueObjects;

    ValueTree();
    ValueTree(const ValueTree&) = delete;
    ValueTree& operator=(const ValueTree&) = delete;

    // A group that stands under no key, for an object in uniqueObjects.
    CompositeValue& CreateComposite() { return mComposites.emplace_back(*this); }

    // The same value with its content in the memory of this tree.
    StoredValue Keep(const StoredValue& inValue);

    std::pmr::memory_resource* GetMemory() { return &mMemory; }
};

} // namespace BE
