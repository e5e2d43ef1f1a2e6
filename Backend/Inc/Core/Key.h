#pragma once
#include "ORX/Strings.h"

namespace BE {

// The name of a stored value: a literal, or a text made at run time (BE::CreateKeyWithIndex).
class Key {
public:
    consteval Key(const char* inLiteral) : mLiteral(inLiteral) {}
    constexpr Key(ORX::ImmutableString inText) : mText(inText) {}
    operator ORX::ImmutableString() const { return mLiteral ? Interned(mLiteral) : mText; }

private:
    static ORX::ImmutableString Interned(const char* inLiteral);    // a look-up by address
    const char* mLiteral = nullptr;
    ORX::ImmutableString mText;
};

} // namespace BE
