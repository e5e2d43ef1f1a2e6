#pragma once
#include <array>
#include <map>
#include <memory_resource>
#include <span>
#include <string_view>
#include <unordered_map>
#include <variant>

#include "ORX/Strings.h"
#include "ORX/Unknown.h"

namespace BE {

class CompositeValue;
class ValueTree;

struct ObjectRefValue {
    ORX::UInt32 objectID;
};
struct UniqueObjectRefValue {
    kelcore::utility::Guid uniqueID;
};

// What stands under a name in a document: a text (UTF-8), a block of bytes, a group of values, or a reference to an
// object of the document. It is a mere view; what it shows belongs to a tree.
struct StoredValue : std::variant<std::string_view, std::span<const ORX::UInt8>, const CompositeValue*, ObjectRefValue,
                                  UniqueObjectRefValue> {
    using variant::variant;
};

// A group of values: an object, the part of a base class, or a list. It has values under keys and values in a numbered
// list, both in the order in which they were added.
class CompositeValue {
public:
    struct Child {
        ORX::ImmutableString key;
        StoredValue value;
    };

    ORX::UInt32 version = 1;
    ORX::UInt32 objectID = 0;                 // 0 unless other values refer to it by this number
    kelcore::utility::Guid classID, uniqueID; // empty unless it is an object

    // Both keep a copy of the value with all that it holds. The first value of a key stays. Numbers count from 0, or
    // from 1 when the first value of the list asks for it; after that a value gets the next number, whatever it asks
    // for.
    void AddValue(ORX::ImmutableString inKey, const StoredValue& inValue);
    void AddIndexedValue(std::size_t inIndex, ORX::ImmutableString inKey, const StoredValue& inValue);

    // The same with a new group, to be filled by the caller.
    CompositeValue& CreateComposite(ORX::ImmutableString inKey);
    CompositeValue& CreateIndexedComposite(ORX::ImmutableString inKey, std::size_t inIndex);

    // Null when there is none. The position counts from 0 in every list.
    const StoredValue* FindValue(ORX::ImmutableString inKey) const;
    const StoredValue* GetIndexedValue(std::size_t inPosition) const;

    std::span<const Child> GetKeyedValues() const { return {mKeyed.first, mKeyed.size}; }
    std::span<const Child> GetIndexedValues() const { return {mIndexed.first, mIndexed.size}; }
    std::size_t GetFirstIndex() const { return mFirstIndex; } // the number of the first value in the list

    // Takes over fields and copies of the values; what it held before is gone.
    void CopyFrom(const CompositeValue& inSource);

    // Appends the values of another group of the same tree, without copies of them.
    void TakeValuesOf(const CompositeValue& inOther);

private:
    friend class ValueTree;
    struct Children {
        Child* first = nullptr;
        ORX::UInt32 size = 0, capacity = 0;
    };

    explicit CompositeValue(ValueTree& inTree) : mTree(inTree) {}
    void AddKeyed(ORX::ImmutableString inKey, const StoredValue& inOwnValue);
    void AddIndexed(std::size_t inIndex, ORX::ImmutableString inKey, const StoredValue& inOwnValue);

    ORX::UInt32 mFirstIndex = 0;
    Children mKeyed, mIndexed;
    ValueTree& mTree;
};

// An object with an identity of its own is written once per document, beside all others.
struct UniqueObjectValue {
    const CompositeValue* value; // null for one outside the document
    ORX::ImmutableString className;
    ORX::ORXUnknownRef object; // empty until a reader has made it
};

// The content of a document on its way to or from the objects. It belongs to one thread at a time, and owns the memory
// of all its values, which is given back at once.
class ValueTree {
public:
    CompositeValue root{*this};
    std::map<kelcore::utility::Guid, UniqueObjectValue> uniqueObjects;

    ValueTree();
    ValueTree(const ValueTree&) = delete;
    ValueTree& operator=(const ValueTree&) = delete;

    // A group that stands under no key, for an object in uniqueObjects.
    CompositeValue& CreateComposite();
    std::size_t GetCompositeCount() const { return mCompositeCount; } // without the root

    // The same value with its content in the memory of this tree.
    StoredValue Keep(const StoredValue& inValue);

private:
    friend class CompositeValue;
    using Positions = std::unordered_map<ORX::ImmutableString, ORX::UInt32>;
    struct Outgrown {
        Outgrown* next;
    };

    void Append(CompositeValue::Children& ioChildren, const CompositeValue::Child& inChild);

    std::pmr::monotonic_buffer_resource mMemory;
    std::size_t mCompositeCount = 0;
    std::array<Outgrown*, 32> mOutgrown{};                           // arrays to use again: of 1, 2, 4 ... values
    std::unordered_map<const CompositeValue*, Positions> mPositions; // of the keys in large groups
};

} // namespace BE
