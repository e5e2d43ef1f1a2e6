/*
 * Stores a tree of keyed and indexed values whose text, bytes and child composites belong to the
 * tree. Added values pass through ValueTree::Keep, which copies what they refer to into the tree's
 * memory, so the source may go away afterwards. Composites are made by the tree, and their parents
 * hold pointers to them. Copying a composite goes from CopyFrom to Keep and back again, once for
 * each level of nesting.
 */
#include "Core/ValueTree.h"

#include <sys/mman.h>

#include <algorithm>

#include "kelcore/Contract.h"

namespace BE {

namespace {

// Large blocks come in large pages. A project is read into fresh memory, and the system takes longer to hand that out
// in small pages than the parser takes to read the file.
class LargePages final : public std::pmr::memory_resource {
    static constexpr std::size_t kPageSize = 2 * 1024 * 1024;
    // Depends only on size and alignment, which a memory_resource is given again on release, so
    // operator delete gets the same alignment that operator new had. A block of 3 MiB is aligned
    // to 2 MiB; one of 100 bytes keeps the alignment asked for.
    static std::align_val_t Alignment(std::size_t inSize, std::size_t inAlignment)
    {
        return std::align_val_t(inSize < kPageSize ? inAlignment : kPageSize);
    }

    void* do_allocate(std::size_t inSize, std::size_t inAlignment) override
    {
        void* const memory = ::operator new(inSize, Alignment(inSize, inAlignment));
        // Only a hint: the result is ignored, because the memory is just as usable in small pages.
        if (inSize >= kPageSize) madvise(memory, inSize, MADV_HUGEPAGE);
        return memory;
    }
    void do_deallocate(void* inMemory, std::size_t inSize, std::size_t inAlignment) override
    {
        ::operator delete(inMemory, Alignment(inSize, inAlignment));
    }
    bool do_is_equal(const memory_resource& inOther) const noexcept override { return this == &inOther; }
};

std::pmr::memory_resource* GetLargePages()
{
    static auto* const sPages = new LargePages;                     // for trees that are destroyed at exit
    return sPages;
}

} // namespace

ValueTree::ValueTree() : mMemory(GetLargePages()) {}

CompositeValue::CompositeValue(ValueTree& inTree) : mTree(inTree), mKeyed(inTree.GetMemory()), mIndexed(inTree.GetMemory()) {}

void CompositeValue::AddValue(ORX::ImmutableString inKey, const StoredValue& inValue)
{
    KEL_REQUIRE(!inKey.empty());
    // The first value of a key wins; a later one is not even copied.
    if (!FindValue(inKey)) mKeyed.Add(inKey, mTree.Keep(inValue));
}

void CompositeValue::AddIndexedValue(std::size_t inIndex, ORX::ImmutableString inKey, const StoredValue& inValue)
{
    AddIndexed(inIndex, inKey, mTree.Keep(inValue));
}

CompositeValue& CompositeValue::CreateComposite(ORX::ImmutableString inKey)
{
    KEL_REQUIRE(!inKey.empty());
    CompositeValue& composite = mTree.CreateComposite();
    mKeyed.Add(inKey, &composite);
    return composite;
}

CompositeValue& CompositeValue::CreateIndexedComposite(ORX::ImmutableString inKey, std::size_t inIndex)
{
    CompositeValue& composite = mTree.CreateComposite();
    AddIndexed(inIndex, inKey, &composite);
    return composite;
}

void CompositeValue::AddIndexed(std::size_t inIndex, ORX::ImmutableString inKey, const StoredValue& inOwnValue)
{
    KEL_REQUIRE(inIndex != ~size_t(0));
    // inIndex matters only for the first child, where 1 gives a first index of 1 and other numbers
    // give 0. Later children take the next position whatever their index.
    if (mIndexed.empty()) mFirstIndex = inIndex == 1;
    mIndexed.push_back({inKey, inOwnValue});
}

const StoredValue* CompositeValue::GetIndexedValue(std::size_t inPosition) const
{
    return inPosition < mIndexed.size() ? &mIndexed[inPosition].value : nullptr;
}

void CompositeValue::CopyFrom(const CompositeValue& inSource)
{
    // Both lists are built aside, so a throw leaves the old children in place, and a source that
    // is this very composite is read in full before it is replaced.
    Children keyed(mTree.GetMemory());
    std::pmr::vector<Child> indexed(mTree.GetMemory());
    for (const auto& [key, value] : inSource.GetKeyedValues()) keyed.Add(key, mTree.Keep(value));
    for (const auto& [key, value] : inSource.GetIndexedValues()) indexed.push_back({key, mTree.Keep(value)});
    mKeyed = std::move(keyed);
    mIndexed = std::move(indexed);
    mFirstIndex = inSource.mFirstIndex;
    version = inSource.version;
    objectID = inSource.objectID;
    classID = inSource.classID;
    uniqueID = inSource.uniqueID;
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
