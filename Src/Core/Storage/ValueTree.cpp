#include "Core/ValueTree.h"

#include <algorithm>
#include <bit>
#include <memory>
#include <new>
#include <utility>

#include "Core/Storage/LargePages.h"
#include "kelcore/Contract.h"
#include "kelcore/ProcessWide.h"

using ORX::ImmutableString;

namespace BE {

namespace {

// Large blocks come in large pages.
class LargePages final : public std::pmr::memory_resource {
    static std::align_val_t Alignment(std::size_t inSize, std::size_t inAlignment)
    {
        return std::align_val_t(inSize < kLargePageSize ? inAlignment : kLargePageSize);
    }

    void* do_allocate(std::size_t inSize, std::size_t inAlignment) override
    {
        void* const memory = ::operator new(inSize, Alignment(inSize, inAlignment));
        AskForLargePages(memory, inSize);
        return memory;
    }
    void do_deallocate(void* inMemory, std::size_t inSize, std::size_t inAlignment) override
    {
        ::operator delete(inMemory, Alignment(inSize, inAlignment));
    }
    bool do_is_equal(const memory_resource& inOther) const noexcept override { return this == &inOther; }
};

} // namespace

ValueTree::ValueTree() : mMemory(&kelcore::ProcessWide<LargePages>()) {}

// Up to this many keys a search from the start beats a table.
static constexpr ORX::UInt32 kMaxUnindexedKeys = 16;

void CompositeValue::AddValue(ImmutableString inKey, const StoredValue& inValue)
{
    KEL_REQUIRE(!inKey.empty());
    if (!FindValue(inKey)) AddKeyed(inKey, mTree.Keep(inValue));
}

void CompositeValue::AddIndexedValue(std::size_t inIndex, ImmutableString inKey, const StoredValue& inValue)
{
    AddIndexed(inIndex, inKey, mTree.Keep(inValue));
}

CompositeValue& CompositeValue::CreateComposite(ImmutableString inKey)
{
    KEL_REQUIRE(!inKey.empty());
    CompositeValue& composite = mTree.CreateComposite();
    if (!FindValue(inKey)) AddKeyed(inKey, &composite);
    return composite;
}

CompositeValue& CompositeValue::CreateIndexedComposite(ImmutableString inKey, std::size_t inIndex)
{
    CompositeValue& composite = mTree.CreateComposite();
    AddIndexed(inIndex, inKey, &composite);
    return composite;
}

void CompositeValue::AddKeyed(ImmutableString inKey, const StoredValue& inOwnValue)
{
    mTree.Append(mKeyed, {inKey, inOwnValue});
    if (mKeyed.size <= kMaxUnindexedKeys) return;
    auto& positions = mTree.mPositions[this];
    while (positions.size() < mKeyed.size) positions.emplace(mKeyed.first[positions.size()].key, positions.size());
}

void CompositeValue::AddIndexed(std::size_t inIndex, ImmutableString inKey, const StoredValue& inOwnValue)
{
    KEL_REQUIRE(inIndex != ~size_t(0));
    if (mIndexed.size == 0) mFirstIndex = inIndex == 1;
    mTree.Append(mIndexed, {inKey, inOwnValue});
}

void CompositeValue::TakeValuesOf(const CompositeValue& inOther)
{
    for (const auto& [key, value] : inOther.GetKeyedValues())
        if (!FindValue(key)) AddKeyed(key, value);
    for (const auto& [key, value] : inOther.GetIndexedValues()) AddIndexed(inOther.mFirstIndex, key, value);
}

const StoredValue* CompositeValue::FindValue(ImmutableString inKey) const
{
    if (mKeyed.size > kMaxUnindexedKeys) {
        const auto& positions = mTree.mPositions.find(this)->second;
        const auto found = positions.find(inKey);
        return found == positions.end() ? nullptr : &mKeyed.first[found->second].value;
    }
    for (const Child& child : GetKeyedValues())
        if (child.key == inKey) return &child.value;
    return nullptr;
}

const StoredValue* CompositeValue::GetIndexedValue(std::size_t inPosition) const
{
    return inPosition < mIndexed.size ? &mIndexed.first[inPosition].value : nullptr;
}

void CompositeValue::CopyFrom(const CompositeValue& inSource)
{
    const auto keyed = inSource.GetKeyedValues(), indexed = inSource.GetIndexedValues();
    const std::size_t firstIndex = inSource.mFirstIndex;
    mTree.mPositions.erase(this);
    mKeyed = mIndexed = {};
    for (const auto& [key, value] : keyed) AddKeyed(key, mTree.Keep(value));
    for (const auto& [key, value] : indexed) AddIndexed(firstIndex, key, mTree.Keep(value));
    version = inSource.version;
    objectID = inSource.objectID;
    classID = inSource.classID;
    uniqueID = inSource.uniqueID;
}

// Nothing in the tree has a destructor to run.
static_assert(std::is_trivially_destructible_v<CompositeValue>);

CompositeValue& ValueTree::CreateComposite()
{
    ++mCompositeCount;
    return *new (mMemory.allocate(sizeof(CompositeValue), alignof(CompositeValue))) CompositeValue(*this);
}

// Arrays grow by doubling. What one leaves behind serves the next group.
void ValueTree::Append(CompositeValue::Children& ioChildren, const CompositeValue::Child& inChild)
{
    auto& [first, size, capacity] = ioChildren;
    if (size == capacity) {
        const ORX::UInt32 larger = std::max(1u, capacity * 2);
        Outgrown*& free = mOutgrown[std::countr_zero(larger)];
        void* const memory =
            free ? std::exchange(free, free->next) : mMemory.allocate(larger * sizeof(inChild), alignof(void*));
        auto* const moved = static_cast<CompositeValue::Child*>(memory);
        std::uninitialized_copy_n(first, size, moved);
        if (first) {
            Outgrown*& outgrown = mOutgrown[std::countr_zero(capacity)];
            outgrown = new (first) Outgrown{outgrown};
        }
        first = moved;
        capacity = larger;
    }
    new (first + size++) CompositeValue::Child(inChild);
}

StoredValue ValueTree::Keep(const StoredValue& inValue)
{
    const auto copied = [this]<class T>(const T* inData, std::size_t inSize) {
        T* const memory = static_cast<T*>(mMemory.allocate(inSize, 1));
        std::copy_n(inData, inSize, memory);
        return memory;
    };
    if (const auto* text = std::get_if<std::string_view>(&inValue))
        return std::string_view(copied(text->data(), text->size()), text->size());
    if (const auto* bytes = std::get_if<std::span<const ORX::UInt8>>(&inValue))
        return std::span<const ORX::UInt8>(copied(bytes->data(), bytes->size()), bytes->size());
    if (const auto* composite = std::get_if<const CompositeValue*>(&inValue)) {
        KEL_REQUIRE_AS(*composite, "inValue != NULL");
        CompositeValue& kept = CreateComposite();
        kept.CopyFrom(**composite);
        return &kept;
    }
    return inValue;
}

} // namespace BE
