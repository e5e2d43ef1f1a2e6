#include "XML/TagLimit.h"

namespace BE {

// No tag holds a "<", so only what stands before the first of a block and behind its last needs a look.
bool TagLimit::Admits(std::string_view inBlock)
{
    if (!Follow(inBlock.substr(0, inBlock.find('<')))) return false;
    const std::size_t last = inBlock.rfind('<');
    if (last == std::string_view::npos) return true;
    *this = {};
    mIsInTag = true;
    return Follow(inBlock.substr(last + 1));
}

bool TagLimit::Follow(std::string_view inBytes)
{
    for (const char byte : inBytes) {
        if (!mIsInTag) break;
        if (++mLength > kMaxBytes) return false;
        if (mQuote) {
            if (byte == mQuote) mQuote = 0;
        } else if (byte == '"' || byte == '\'') {
            mQuote = byte;
        } else if (byte == '>' || (mLength == 1 && (byte == '!' || byte == '?'))) {
            mIsInTag = false;
        }
    }
    return true;
}

} // namespace BE
