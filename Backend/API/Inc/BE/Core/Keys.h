#pragma once
#include <concepts>
#include <string_view>

#include "BE/Export.h"
#include "ORX/Strings.h"

namespace BE {

// The name of a stored value or a property: a literal, or a text made at run time. Constants of this type can be used
// before the library starts.
class Key {
public:
    consteval Key(const char* inLiteral) : mLiteral(inLiteral) {}
    constexpr Key(ORX::ImmutableString inText) : mText(inText) {}

    // Looked up by its text, not its address: a plug-in may be loaded where another one was.
    operator ORX::ImmutableString() const { return mLiteral ? ORX::ImmutableString::CreateStatic(mLiteral) : mText; }

    const char* c_str() const noexcept { return mLiteral ? mLiteral : mText.c_str(); }
    std::string_view View() const noexcept { return mLiteral ? mLiteral : mText.View(); }
    std::size_t size() const noexcept { return View().size(); }
    bool empty() const noexcept { return View().empty(); }

    // For two keys alone: a key and a text could be converted either way, and are compared as texts.
    template <std::same_as<Key> K>
    friend bool operator==(const K& a, const K& b) noexcept
    {
        return a.View() == b.View();
    }
    template <std::same_as<Key> K>
    friend bool operator<(const K& a, const K& b)
    {
        return ORX::ImmutableString(a) < ORX::ImmutableString(b);
    }

private:
    const char* mLiteral = nullptr;
    ORX::ImmutableString mText;
};

// Keys that depend on data. Equal texts give equal keys.
BE_EXPORT ORX::ImmutableString CreateKey(const kelcore::UTF16String& inText);
BE_EXPORT ORX::ImmutableString CreateKeyWithIndex(ORX::ImmutableString inKey, ORX::UInt32 inIndex); // "Track12"
BE_EXPORT ORX::ImmutableString CreateKeyWithSuffix(ORX::ImmutableString inKey, std::string_view inSuffix);

} // namespace BE
