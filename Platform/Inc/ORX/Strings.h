#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "ORX/Types.h"
#include "kelcore/String.h"

namespace ORX {

// A text that exists once per process. Copying and comparing it costs what a pointer costs; it is never freed.
class ImmutableString {
public:
    constexpr ImmutableString() = default; // the empty text

    // The one handle of a text. Equal texts give equal handles, however they were made.
    static ImmutableString CreateStatic(const char* inText) { return CreateDynamic(std::string_view(inText)); }
    static ImmutableString CreateDynamic(std::string_view inText);
    static ImmutableString CreateDynamic(const kelcore::UTF16String& inText);

    constexpr bool empty() const noexcept { return !mText; }
    const char* c_str() const noexcept { return mText ? mText->characters : ""; }
    std::size_t size() const noexcept { return mText ? mText->size : 0; }
    std::string_view View() const noexcept { return {c_str(), size()}; }

    // Of the bytes: 0 for the same text, else negative or positive.
    int Compare(const ImmutableString& inOther) const noexcept;

    friend constexpr bool operator==(ImmutableString a, ImmutableString b) noexcept { return a.mText == b.mText; }

    // The order in which the texts were first used, which is the same in every run with the same steps.
    friend bool operator<(ImmutableString a, ImmutableString b) noexcept { return a.Order() < b.Order(); }

private:
    friend struct std::hash<ImmutableString>;
    friend class InternTable;

    struct Text {
        UInt32 order; // from 1
        UInt32 size;
        std::size_t hash;
        char characters[1]; // and the rest, ended by a zero
    };

    constexpr explicit ImmutableString(const Text* inText) : mText(inText) {}
    UInt32 Order() const noexcept { return mText ? mText->order : 0; }

    const Text* mText = nullptr;
};

using ConstString = kelcore::UTF16String;
using StdConstString = std::string;

#define ORX_STR(text) u##text

kelcore::UTF16String MakeString(std::string_view inText);
std::string MakeStdString(const kelcore::UTF16String& inText);

namespace StringUtils {

// Without the trailing zeros of the fraction, and without the point when nothing is left after it.
template <class String>
String TrimTrailingZeros(String inText)
{
    using Char = typename String::value_type;
    if (inText.find(Char('.')) == String::npos) return inText;
    inText.resize(inText.find_last_not_of(Char('0')) + 1);
    if (inText.back() == Char('.')) inText.pop_back();
    return inText;
}

} // namespace StringUtils

// The user's language, such as "en_US".
kelcore::UTF16String GetLanguageString();

} // namespace ORX

template <>
struct std::hash<ORX::ImmutableString> {
    std::size_t operator()(ORX::ImmutableString inText) const noexcept
    {
        return inText.Order() * std::size_t(0x9E3779B97F4A7C15u);
    }
};
