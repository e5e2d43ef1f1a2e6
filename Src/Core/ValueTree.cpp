#include "Core/ValueTree.h"

#include <algorithm>

#include "kelcore/Contract.h"

namespace BE {

// Up to this many keys a search from the start beats a table.
static constexpr std::size_t kMaxUnindexedKeys = 16;

void CompositeValue::AddValue(ORX::ImmutableString inKey, const StoredValue& inValue)
{
    if (!FindValue(inKey)) Add(inKey, mTree.Keep(inValue));
}

void CompositeValue::AddIndexedValue(std::size_t inIndex, ORX::ImmutableString inKey, const StoredValue& inValue)
{
    AddIndexed(inIndex, inKey, mTree.Keep(inValue));
}

CompositeValue& CompositeValue::CreateComposite(ORX::ImmutableString inKey)
{
    CompositeValue& composite = mTree.CreateComposite();
    if (!FindValue(inKey)) Add(inKey, &composite);
    return composite;
}

CompositeValue& CompositeValue::CreateIndexedComposite(ORX::ImmutableString inKey, std::size_t inIndex)
{
    CompositeValue& composite = mTree.CreateComposite();
    AddIndexed(inIndex, inKey, &composite);
    return composite;
}

void CompositeValue::Add(ORX::ImmutableString inKey, const StoredValue& inOwnValue)
{
    KEL_REQUIRE(!inKey.empty());
    mKeyed.push_back({inKey, inOwnValue});
    if (mPositions) {
        mPositions->emplace(inKey, mKeyed.size() - 1);
    } else if (mKeyed.size() > kMaxUnindexedKeys) {
        mPositions = std::make_unique<Positions>();
        for (const Child& child : mKeyed) mPositions->emplace(child.key, mPositions->size());
    }
}

void CompositeValue::AddIndexed(std::size_t inIndex, ORX::ImmutableString inKey, const StoredValue& inOwnValue)
{
    KEL_REQUIRE(inIndex != ~size_t(0));
    if (mIndexed.empty()) mFirstIndex = inIndex == 1;
    mIndexed.push_back({inKey, inOwnValue});
}

const StoredValue* CompositeValue::FindValue(ORX::ImmutableString inKey) const
{
    if (mPositions) {
        const auto found = mPositions->find(inKey);
        return found == mPositions->end() ? nullptr : &mKeyed[found->second].value;
    }
    const auto found = std::find_if(mKeyed.begin(), mKeyed.end(), [&](const Child& child) { return child.key == inKey; });
    return found == mKeyed.end() ? nullptr : &found->value;
}

const StoredValue* CompositeValue::GetIndexedValue(std::size_t inPosition) const
{
    return inPosition < mIndexed.size() ? &mIndexed[inPosition].value : nullptr;
}

void CompositeValue::CopyFrom(const CompositeValue& inSource)
{
    const auto copied = [this](std::vector<Child> children) {
        for (Child& child : children) child.value = mTree.Keep(child.value);
        return children;
    };
    std::vector<Child> keyed = copied(inSource.mKeyed), indexed = copied(inSource.mIndexed);
    auto positions = inSource.mPositions ? std::make_unique<Positions>(*inSource.mPositions) : nullptr;
    mKeyed.swap(keyed);
    mIndexed.swap(indexed);
    mPositions.swap(positions);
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
