#pragma once
#include <string_view>

#include "kelcore/String.h"

namespace BE {

// Splits a text, which must outlive it, at any of the separators. After the last token it gives empty ones.
class StringTokenizer {
public:
    // With inSkipRuns a run of the separator between two tokens counts as one.
    StringTokenizer(std::u16string_view inText, std::u16string_view inSeparators, bool inSkipRuns)
        : mText(inText), mSeparators(inSeparators), mSkipRuns(inSkipRuns)
    {}

    std::u16string_view GetNextToken()
    {
        if (mPosition == std::u16string_view::npos) return {};
        const std::size_t end = std::min(mText.find_first_of(mSeparators, mPosition), mText.size());
        const std::u16string_view token = mText.substr(mPosition, end - mPosition);
        mPosition = end + 1;
        if (mSkipRuns && mSeparators.size() == 1) mPosition = mText.find_first_not_of(mSeparators, mPosition);
        if (mPosition >= mText.size()) mPosition = std::u16string_view::npos;
        return token;
    }
    void GetNextToken(kelcore::UTF16String& outToken) { outToken = GetNextToken(); }

private:
    std::u16string_view mText, mSeparators;
    std::size_t mPosition = 0;
    bool mSkipRuns;
};

} // namespace BE
