#include "Core/ValueTree.h"

#include <algorithm>

#include "kelcore/Contract.h"

namespace BE {

void CompositeValue::AddValue(ORX::ImmutableString inKey, const StoredValue& inValue)
{
    KEL_REQUIRE(!inKey.empty());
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
    if (mIndexed.empty()) mFirstIndex = inIndex == 1;
    mIndexed.push_back({inKey, inOwnValue});
}

const StoredValue* CompositeValue::GetIndexedValue(std::size_t inPosition) const
{
    return inPosition < mIndexed.size() ? &mIndexed[inPosition].value : nullptr;
}

void CompositeValue::CopyFrom(const CompositeValue& inSource)
{
    Children keyed;
    std::vector<Child> indexed;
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
