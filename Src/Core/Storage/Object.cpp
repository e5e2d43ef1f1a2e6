#include "BE/Core/Object.h"

#include <algorithm>
#include <charconv>
#include <span>

#include "Core/Storage/Numbers.h"
#include "MF/Base64.h"
#include "kelcore/Text.h"

using ORX::ImmutableString;
using ORX::ParamPoint;
using kelmediatypes::PixelAspectRatio;

namespace BE {

void Object::Reset(ImmutableString inName)
{
    mName = inName;
    mTexts.clear();
    mAttributes.clear();
    if (!mLaterAttributes.empty()) mLaterAttributes = decltype(mLaterAttributes)(); // clearing would visit every bucket
    mReferences.clear();
    mChildren.clear();
}

std::string_view Object::FindAttribute(ImmutableString inKey) const
{
    for (const auto& [name, text] : std::span(mAttributes).first(std::min(mAttributes.size(), kSearchedAttributes)))
        if (name == inKey) return View(text);
    const auto later = mLaterAttributes.find(inKey);
    return later == mLaterAttributes.end() ? std::string_view() : View(later->second);
}

bool Object::GetUTF8String(ImmutableString inKey, kelcore::UTF8String& outText) const
{
    const std::string_view text = FindAttribute(inKey);
    if (!text.empty()) outText = UnescapeXMLEntities(text);
    return !text.empty();
}

bool Object::GetString(ImmutableString inKey, kelcore::UTF16String& outText) const
{
    const std::string_view text = FindAttribute(inKey);
    if (text.empty()) return false;
    outText = text.find('&') == text.npos ? ORX::MakeString(text) : ORX::MakeString(UnescapeXMLEntities(text));
    return true;
}

bool Object::GetBinaryData(ImmutableString inKey, MF::BinaryData& outData) const
{
    std::string text;
    MF::BinaryData data;
    if (!GetStdString(inKey, text) || MF::DecodeBinaryDataFromUTF8String(text, data) != 0) return false;
    outData = std::move(data);
    return true;
}

bool Object::GetTickTime(ImmutableString inKey, kelmediatypes::TickTime& outTime) const
{
    const std::string_view text = FindAttribute(inKey);
    if (!text.empty()) outTime = TicksTextToTickTime(text);
    return !text.empty();
}

bool Object::GetFrameRate(ImmutableString inKey, kelmediatypes::FrameRate& outRate) const
{
    ORX::SInt64 ticksPerFrame = 0;
    if (!GetInt64(inKey, ticksPerFrame)) return false;
    outRate = kelmediatypes::FrameRate::Create(ticksPerFrame);
    return true;
}

bool Object::GetInt32AsInt64(ImmutableString inKey, ORX::SInt64& outValue) const
{
    ORX::SInt32 value = 0;
    if (!GetInt32(inKey, value)) return false;
    outValue = value;
    return true;
}

template <class T>
bool Object::GetNumbers(ImmutableString inKey, T& outValue) const
{
    return Numbers::FromText(inKey, ORX::MakeString(FindAttribute(inKey)), outValue);
}

bool Object::GetRect(ImmutableString inKey, ORX::ParamRect& outRect) const { return GetNumbers(inKey, outRect); }
bool Object::GetPoint(ImmutableString inKey, ParamPoint<ORX::SInt32>& outPoint) const
{
    return GetNumbers(inKey, outPoint);
}
bool Object::GetFPoint32(ImmutableString inKey, ParamPoint<float>& outPoint) const
{
    return GetNumbers(inKey, outPoint);
}
bool Object::GetFPoint64(ImmutableString inKey, ParamPoint<double>& outPoint) const
{
    return GetNumbers(inKey, outPoint);
}
bool Object::GetColor(ImmutableString inKey, ORX::ParamColor& outColor) const { return GetNumbers(inKey, outColor); }
bool Object::GetPAR(ImmutableString inKey, PixelAspectRatio& outRatio) const { return GetNumbers(inKey, outRatio); }
bool Object::GetDate(ImmutableString inKey, ORX::Date& outDate) const { return GetNumbers(inKey, outDate); }

// The references of a list mostly stand at their index, so the search begins there and goes round.
std::string_view Object::FindChildText(ImmutableString inKey, ORX::SInt32 inIndex) const
{
    const std::size_t count = mReferences.size(), start = std::min(std::size_t(inIndex), count);
    for (std::size_t i = 0; i < count; ++i) {
        const auto& [reference, id] = mReferences[(start + i) % count];
        if (reference.name == inKey && std::max(reference.index, 0) == inIndex) return View(id);
    }
    return {};
}

ObjectHandle Object::GetChild(ImmutableString inKey) const
{
    for (const auto& [name, object] : mChildren)
        if (name == inKey) return object;
    return {};
}

const Object* Object::FindChild(ImmutableString inKey) const
{
    const auto found = std::ranges::find(mChildren, inKey, &NamedChild::name);
    return found == mChildren.end() ? nullptr : found->object.get();
}

void Object::ForEachItem(ImmutableString inItem, const std::function<void(std::string_view)>& inVisitor) const
{
    const auto indexOf = [](const auto& entry) { return std::max(entry.first.index, 0); };
    decltype(mReferences) sorted;
    if (!std::ranges::is_sorted(mReferences, {}, indexOf)) std::ranges::stable_sort(sorted = mReferences, {}, indexOf);

    ORX::SInt32 next = 0;
    for (const auto& entry : sorted.empty() ? mReferences : sorted) {
        if (entry.first.name != inItem || indexOf(entry) != next) continue;
        inVisitor(View(entry.second));
        ++next;
    }
}

void Object::GetStringList(ImmutableString inChild, ImmutableString inItem, std::vector<std::string>& ioIDs) const
{
    if (const Object* const list = FindChild(inChild))
        list->ForEachItem(inItem, [&](std::string_view id) { ioIDs.emplace_back(id); });
}

void Object::GetStringPairMap(ImmutableString inChild, ImmutableString inItem,
                              std::map<std::string, std::string>& ioPairs) const
{
    static const auto kFirst = ImmutableString::CreateStatic("First"),
                      kSecond = ImmutableString::CreateStatic("Second");
    const ObjectHandle list = GetChild(inChild);
    if (!list) return;
    for (const auto& [name, item] : list->GetChildren())
        if (name == inItem) ioPairs.emplace(item->FindAttribute(kFirst), item->FindChildText(kSecond, 0));
}

namespace {

// The text of an entity given without "&" and ";", or nothing when it stands for no character.
kelcore::UTF8String EntityText(std::string_view inName)
{
    static constexpr std::pair<std::string_view, const char*> kNames[] = {
        {"lt", "<"}, {"gt", ">"}, {"amp", "&"}, {"quot", "\""}, {"apos", "'"}};
    for (const auto& [name, text] : kNames)
        if (name == inName) return text;

    if (!inName.starts_with('#')) return {};
    const bool isHexadecimal = inName.starts_with("#x");
    const std::string_view digits = inName.substr(isHexadecimal ? 2 : 1);
    const char* const last = digits.data() + digits.size();
    ORX::UInt32 code = 0;
    const auto [end, error] = std::from_chars(digits.data(), last, code, isHexadecimal ? 16 : 10);
    if (error != std::errc() || end != last) return {};
    if (code == 0 || code > 0x10FFFF || (code >= 0xD800 && code < 0xE000)) return {};
    if (code < 0x10000) return kelcore::utility::UTF16to8(std::u16string(1, char16_t(code)));
    return kelcore::utility::UTF16to8(
        std::u16string{char16_t(0xD7C0 + (code >> 10)), char16_t(0xDC00 + (code & 0x3FF))});
}

} // namespace

kelcore::UTF8String UnescapeXMLEntities(std::string_view inText)
{
    kelcore::UTF8String result;
    for (std::size_t start = inText.find('&'); start != std::string_view::npos; start = inText.find('&')) {
        result += inText.substr(0, start);
        inText.remove_prefix(start);
        const std::size_t length = inText.substr(0, 10).find(';'); // "&#x10FFFF;" is the longest
        const kelcore::UTF8String text = length < 10 ? EntityText(inText.substr(1, length - 1)) : kelcore::UTF8String();
        result += text.empty() ? "&" : text;
        inText.remove_prefix(text.empty() ? 1 : length + 1);
    }
    return result += inText;
}

kelmediatypes::TickTime TicksTextToTickTime(std::string_view inText)
{
    ORX::SInt64 ticks = 0;
    Conversion::Result(inText, ticks);
    return kelmediatypes::TickTime::TicksToTime(ticks);
}

} // namespace BE
