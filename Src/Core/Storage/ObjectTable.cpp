#include "BE/Core/ObjectTable.h"

#include <charconv>

namespace BE {

// 0 unless the text is a number as the writer spells it.
static std::size_t ToPlainNumber(std::string_view inID)
{
    const char* const last = inID.data() + inID.size();
    std::size_t number = 0;
    return !inID.starts_with('0') && std::from_chars(inID.data(), last, number).ptr == last ? number : 0;
}

bool ObjectTable::Register(std::string_view inID, const ORX::ORXUnknownRef& inObject)
{
    const std::size_t number = ToPlainNumber(inID);
    if (number != 0 && number <= mNumbered.size()) return false;
    if (number == mNumbered.size() + 1 && !mHasOtherNumbers) {
        mNumbered.push_back(mObjects.size());
    } else {
        if (!mOthers.emplace(inID, mObjects.size()).second) return false;
        mHasOtherNumbers |= number != 0;
    }
    mObjects.push_back(inObject);
    return true;
}

void ObjectTable::Find(std::string_view inID, ORX::ORXUnknownRef& outObject) const
{
    if (const auto position = FindPosition(inID)) outObject = mObjects[*position];
}

std::optional<std::size_t> ObjectTable::FindPosition(std::string_view inID) const
{
    const std::size_t number = ToPlainNumber(inID);
    if (number != 0 && number <= mNumbered.size()) return mNumbered[number - 1];
    const auto found = inID.empty() ? mOthers.end() : mOthers.find(inID);
    return found == mOthers.end() ? std::nullopt : std::optional(found->second);
}

} // namespace BE
